#include "foundation/config/ConfigMgr.h"

#include <random>
#include <stdexcept>

#include "engine/assets/Catalogue.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "foundation/config/SettingText.h"
#include "foundation/save/GameSaveMgr.h"

namespace Zantor {
namespace {

constexpr std::string_view EntrySeparators = ";；";
constexpr std::string_view FieldSeparators = ",，";
constexpr std::string_view ShortListSeparators = ",;| ";

template <class Row>
const Row* FindById(const std::vector<Row>& rows, int id) {
    auto found = std::find_if(rows.begin(), rows.end(), [&](auto& row) { return row.id == id; });
    return found == rows.end() ? nullptr : &*found;
}

const Misconfig* FindSetting(const MisconfigList& settings, std::string_view name) {
    for (auto& row : settings.Misconfigs)
        if (row.name == name) return &row;
    return nullptr;
}

// "600,1;500,1": entries of up to two numbers. What is no number, or missing, counts as 0.
template <class Entry>
std::vector<Entry> ParsePairs(std::string_view text, int Entry::* first, int Entry::* second) {
    std::vector<Entry> entries;
    for (auto item : Split(text, EntrySeparators)) {
        auto fields = Split(item, FieldSeparators);
        Entry& entry = entries.emplace_back();
        if (!fields.empty()) entry.*first = std::max(0, ParseInt(fields[0]).value_or(0));
        if (fields.size() > 1) entry.*second = std::max(0, ParseInt(fields[1]).value_or(0));
    }
    return entries;
}

// The n-th entry, counted from 1 and clamped into the list, which is not empty.
template <class Entry>
const Entry& Nth(const std::vector<Entry>& entries, int n) {
    return entries[static_cast<std::size_t>(std::clamp(n, 1, static_cast<int>(entries.size()))) - 1];
}

int StartPlayerCount() {
    if (!GameSaveMgr::haveInstance()) return 0;
    auto save = GameSaveMgr::Instance()->gameSave;
    return save && save->gameControlData ? save->gameControlData->startPlayerCount : 0;
}

}  // namespace

void ConfigMgr::Load() {
    StartRoutine(LoadTables());
}

engine::Routine ConfigMgr::LoadTables() {
    const double start = engine::Clock::RealTime();
    isConfigLoaded = hasLoadFailed = false;
    loadingConfigCount = 0;
    PlotCount = 0;
    try {
        co_await LoadConfig(&mTextList);
        Localization::Initialize(mTextList ? *mTextList : TextList());
        engine::LogInfo("[Startup] Text config and localization ready, elapsed={0:F3}s",
                        engine::Clock::RealTime() - start);

        co_await LoadConfig(&mFirewareVersionList);
        co_await LoadConfig(&mPlotItemList);
        PlotCount = mPlotItemList ? static_cast<int>(mPlotItemList->PlotItems.size()) : 0;
        if (PlotCount == 0)
            throw std::runtime_error("PlotItemList is empty, PlotCount cannot be initialized.");

        co_await LoadConfig(&mMisconfigList);
        co_await LoadConfig(&mRoleList);
        co_await LoadConfig(&mCardList);
        co_await LoadConfig(&mRandomEventList);
        co_await LoadConfig(&mLuckyWheelConfig);
        co_await LoadConfig(&mPrisonDataList);
        co_await LoadConfig(&mRandomTipsList);
        co_await LoadConfig(&mGuideList);

        BuildProcedureGuideDict();
        BombDuckPassiveTrapRate = GetRequiredNumbers(BombDuckPassiveTrapRateKey);
        luckyWheelConfig = GetRequiredNumbers(LuckyWheelConfigKey);
        prisonDataConfig = GetRequiredNumbers(PrisonDataConfigKey);
        BuildPassStartRewardConfigs(StartPlayerCount());
        BuildPassStartInvestConfigs();
        BuildMoveCardPool();
        isConfigLoaded = true;
        engine::LogInfo("[Startup] Config loading complete, elapsed={0:F3}s",
                        engine::Clock::RealTime() - start);
    } catch (const std::exception& error) {
        hasLoadFailed = true;
        engine::LogError("加载配置出错：{0}", error.what());
    }
}

template <class Table>
engine::Routine ConfigMgr::LoadConfig(std::shared_ptr<const Table>* table) {
    ++loadingConfigCount;
    auto load = engine::Catalogue::LoadAsync<Table>(Table::Address);
    co_await load.Done();
    *table = load.Result();
    --loadingConfigCount;
    if (!load.Succeeded()) engine::LogError("Failed to load path: {0}", load.Error());
}

const PlotItem* ConfigMgr::GetPlotItem(int id) const {
    return mPlotItemList ? FindById(mPlotItemList->PlotItems, id) : nullptr;
}
const RoleItem* ConfigMgr::GetRoleItem(int id) const {
    return mRoleList ? FindById(mRoleList->Roles, id) : nullptr;
}
const CardItem* ConfigMgr::GetCardItem(int id) const {
    return mCardList ? FindById(mCardList->Cards, id) : nullptr;
}

const GuideItem* ConfigMgr::GetGuideItem(int guideId) const {
    static const GuideItem first = [] {
        GuideItem guide;
        guide.id = 1;
        guide.sound = "guide_1_1";
        guide.icon = "guide_1";
        guide.showMask = 1;
        guide.completedWay = {};
        guide.startProcedure = PlayGameProcedure::WaitUsePropOrThrowDice;
        return guide;
    }();
    if (guideId == 1) return &first;
    return guideId >= 2 && guideId <= 6 && mGuideList ? FindById(mGuideList->Guides, guideId) : nullptr;
}

PlotType ConfigMgr::GetPlotTypeByPos(int pos) const {
    if (auto square = GetPlotItem(pos)) return square->type;
    throw std::out_of_range("no square " + std::to_string(pos));
}

const RandomTip* ConfigMgr::GetRandomTip() const {
    if (!mRandomTipsList || mRandomTipsList->RandomTips.empty()) return nullptr;
    auto& tips = mRandomTipsList->RandomTips;
    // The game's own chance stays as it is, whatever is read.
    static engine::RandomGenerator chance(std::random_device{}());
    return &tips[static_cast<std::size_t>(chance.Range(0, static_cast<int>(tips.size())))];
}

std::optional<std::string> ConfigMgr::GetMisconfigStrValue(std::string_view key) const {
    if (!mMisconfigList) return std::nullopt;
    if (auto setting = FindSetting(*mMisconfigList, key)) return setting->value;
    engine::LogError("Misconfig key not found: {0}", key);
    return std::nullopt;
}

int ConfigMgr::GetMisconfigIntValue(std::string_view key) const {
    return ParseInt(GetMisconfigStrValue(key).value_or("")).value_or(0);
}

int ConfigMgr::GetResumeChargeIntervalMinutes() const {
    auto setting = mMisconfigList ? FindSetting(*mMisconfigList, "resumeChargeIntervalMinutes") : nullptr;
    const int minutes = setting ? ParseInt(setting->value).value_or(0) : 0;
    return minutes >= 1 ? minutes : 15;
}

// One amount for all, or three: for four players, for three and for two.
int ConfigMgr::GetStartCash(int playerCount) const {
    const std::string value = GetMisconfigStrValue("startCash").value_or("");
    if (Trimmed(value).empty()) return 0;
    auto amounts = Split(value, EntrySeparators, EmptyItems::Keep);
    std::optional<int> cash;
    if (amounts.size() == 1) cash = ParseInt(amounts[0]);
    if (amounts.size() == 3) cash = ParseInt(amounts[playerCount >= 4 ? 0 : playerCount == 3 ? 1 : 2]);
    if (cash && *cash >= 0) return *cash;
    engine::LogError("Invalid startCash config: {0}, playerCount={1}", value, playerCount);
    return 0;
}

PassStartRewardConfig ConfigMgr::GetPassStartRewardConfig(int passStartCount) {
    const int playerCount = StartPlayerCount();
    if (passStartRewardConfigs.empty() || playerCount != cachedPassStartRewardPlayerCount)
        BuildPassStartRewardConfigs(playerCount);
    if (passStartRewardConfigs.empty()) return {GetMisconfigIntValue(FixedSalaryConfigKey), 1};
    return Nth(passStartRewardConfigs, passStartCount);
}

PassStartInvestConfig ConfigMgr::GetPassStartInvestConfig(int passStartCount) {
    if (passStartInvestConfigs.empty()) BuildPassStartInvestConfigs();
    if (passStartInvestConfigs.empty()) return {};
    return Nth(passStartInvestConfigs, passStartCount);
}

bool ConfigMgr::HasPassStartInvestConfig(int passStartCount) {
    if (passStartInvestConfigs.empty()) BuildPassStartInvestConfigs();
    return passStartCount >= 1 && passStartCount <= static_cast<int>(passStartInvestConfigs.size());
}

const std::vector<const CardItem*>& ConfigMgr::GetMoveCardPool() {
    if (moveCardPool.empty()) BuildMoveCardPool();
    return moveCardPool;
}

void ConfigMgr::BuildProcedureGuideDict() {
    ProcedureGuideDict.clear();
    ProcedureGuideDict[PlayGameProcedure::WaitUsePropOrThrowDice] = {1};
    if (!mGuideList) return;
    for (auto& guide : mGuideList->Guides)
        if (guide.id >= 2 && guide.id <= 5 && guide.startProcedure > PlayGameProcedure::None)
            ProcedureGuideDict[guide.startProcedure].push_back(guide.id);
}

std::vector<int> ConfigMgr::GetRequiredNumbers(const char* key) const {
    auto value = GetMisconfigStrValue(key);
    if (!value) throw std::runtime_error(std::string("setting is missing: ") + key);
    std::vector<int> numbers;
    for (auto item : Split(*value, ShortListSeparators)) {
        auto number = ParseInt(item);
        if (!number) throw std::runtime_error(std::string(key) + " has no number: " + std::string(item));
        numbers.push_back(*number);
    }
    return numbers;
}

void ConfigMgr::BuildPassStartRewardConfigs(int playerCount) {
    cachedPassStartRewardPlayerCount = playerCount;
    const char* key = playerCount == 2   ? PassStartReward2ConfigKey
                      : playerCount == 3 ? PassStartReward3ConfigKey
                                         : PassStartRewardConfigKey;
    std::string value = GetMisconfigStrValue(key).value_or("");
    if (Trimmed(value).empty() && key != PassStartRewardConfigKey)
        value = GetMisconfigStrValue(PassStartRewardConfigKey).value_or("");
    passStartRewardConfigs.clear();
    if (!Trimmed(value).empty())
        passStartRewardConfigs =
            ParsePairs(value, &PassStartRewardConfig::cash, &PassStartRewardConfig::cardCount);
}

void ConfigMgr::BuildPassStartInvestConfigs() {
    passStartInvestConfigs = ParsePairs(GetMisconfigStrValue(PassStartInvestConfigKey).value_or(""),
                                        &PassStartInvestConfig::cost, &PassStartInvestConfig::rewardRate);
}

void ConfigMgr::BuildMoveCardPool() {
    moveCardPool.clear();
    if (!mCardList) return;
    const std::string value = GetMisconfigStrValue(MoveCardPoolConfigKey).value_or("");
    std::vector<int> seen;
    for (auto item : Split(value, ShortListSeparators)) {
        auto id = ParseInt(item);
        if (!id) {
            engine::LogWarning("Invalid moveCardPool card id: {0}", item);
            continue;
        }
        if (std::find(seen.begin(), seen.end(), *id) != seen.end()) continue;
        seen.push_back(*id);
        if (auto card = GetCardItem(*id))
            moveCardPool.push_back(card);
        else
            engine::LogWarning("moveCardPool card id not found: {0}", *id);
    }
}

}  // namespace Zantor
