#include "foundation/save/GameSaveMgr.h"

#include <tuple>

#include "devices/BleConnectMgr.h"
#include "engine/core/Clock.h"
#include "engine/core/EnumName.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/core/Lists.h"
#include "engine/core/Log.h"
#include "engine/platform/Device.h"
#include "foundation/AndroidTools.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/config/SettingText.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlotMgr.h"
#include "game/model/Ring.h"

namespace Zantor {
namespace {

using engine::Clock;
using engine::Device;
using engine::Files;
using engine::Json;

constexpr const char* FileName = "gamesave.json";
constexpr double TimestampRefreshInterval = 60;
constexpr int LeastOfAnything = -1;        // stands for none
constexpr int MostOfOneCard = 99;          // more than any hand holds
constexpr int MostOfAnything = 1'000'000;  // more than any game brings
constexpr int MostAhead = 19;              // more than cards and events add up to

std::string Temporary(const std::string& path) {
    return path + ".tmp";
}
std::string Backup(const std::string& path) {
    return path + ".bak";
}

bool IsReturningToGameSelection() {
    return GameControlMgr::haveInstance() && GameControlMgr::Instance()->IsReturningToGameSelection();
}

bool IsSavingOff() {
    if (!GameControlMgr::haveInstance()) return false;
    auto& control = *GameControlMgr::Instance();
    return control.IsReturningToGameSelection() || control.IsPreparingResume() ||
           control.MainProcedure() == GameMainProcedure::GameEnded;
}

// What a save changes in the record itself.
auto StampOf(GameSave& save) {
    return std::tie(save.lastSavedUtcSeconds, save.appVersion, save.appBuild, save.saveCompatibilityVersion,
                    save.boardId);
}

bool Has(const Json& root, std::string_view key, Json::Type type) {
    const Json* value = root.Find(key);
    return value && value->Is(type);
}

// Files from before the stamp are of the first format.
std::int64_t ReadFormat(const Json& root) {
    constexpr const char* key = "saveCompatibilityVersion";
    if (!root.Find(key)) return GameSaveCompatibility::LegacyVersion;
    return Has(root, key, Json::Type::Integer) ? root[key].AsInteger() : -1;
}

// A plot was once kept as an object, in which the id may lie deeper still.
std::optional<int> ReadPlotId(const Json* node) {
    while (node && node->Is(Json::Type::Object)) node = node->Find("id");
    if (!node || !node->Is(Json::Type::Integer)) return std::nullopt;
    return static_cast<int>(node->AsInteger());
}

void MigrateLegacyPlayerPlots(Json& root) {
    if (!Has(root, "playerDatas", Json::Type::Array)) return;
    for (Json& player : root["playerDatas"].AsArray()) {
        if (!Has(player, "plots", Json::Type::Array)) continue;
        Json::Array ids;
        for (const Json& plot : player["plots"].AsArray())
            if (auto id = ReadPlotId(&plot)) ids.push_back(*id);
        player["plots"] = ids;
    }
}

// A flipped letter in the name of a key must not take a player's money or role: the backup has them.
bool HaveTheirKeys(const Json& root) {
    if (!Has(root, "playerDatas", Json::Type::Array)) return true;
    const auto& players = root["playerDatas"].AsArray();
    return std::all_of(players.begin(), players.end(), [](const Json& player) {
        return !player.Is(Json::Type::Object) || (player.Find("cash") && player.Find("roleId"));
    });
}

// An entry that is null in the file is none: the counts that make a save valid are of what is there.
void DropEmptyEntries(GameSave& save) {
    std::erase(save.plotDatas, nullptr);
    std::erase(save.playerDatas, nullptr);
    if (save.gameControlData) std::erase(save.gameControlData->goBrokePlayers, nullptr);
}

// Every square of the board once. Nothing is known about the board before its table is loaded.
bool IsWholeBoard(const std::vector<std::shared_ptr<PlotData>>& plots) {
    const auto count = static_cast<std::size_t>(ConfigMgr::PlotCount);
    if (count == 0) return true;
    std::vector<bool> seen(count);
    for (auto& plot : plots) {
        const auto id = static_cast<std::size_t>(plot->id);
        if (id >= count || seen[id]) return false;
        seen[id] = true;
    }
    return plots.size() == count;
}

// Nobody's role is missing, unknown or another's. Who has none has no piece, and his turn would never end.
bool HaveTheirOwnRoles(const std::vector<std::shared_ptr<PlayerData>>& players) {
    std::vector<int> roles;
    for (auto& player : players) {
        if (!RoleId::IsRole(player->roleId) || engine::Contains(roles, player->roleId)) return false;
        roles.push_back(player->roleId);
    }
    return true;
}

void KeepOnBoard(int& square) {
    square = Ring::Wrap(square);
}

// Rounds and steps that are still to come. Those that have been grow all game long.
bool CountsWhatIsAhead(std::string_view name) {
    if (name == "curRound" || name.ends_with("MoveStep")) return false;
    return name.find("Round") != name.npos || name.ends_with("Step");
}

// So that nothing overflows when the game adds to it, and nothing lasts for the rest of the game.
template <class Record>
void KeepNumbersSmall(Record& record) {
    auto keepSmall = [](std::string_view name, auto& member) {
        if constexpr (std::same_as<decltype(member), int&>)
            member =
                std::clamp(member, LeastOfAnything, CountsWhatIsAhead(name) ? MostAhead : MostOfAnything);
    };
    record.Members(keepSmall);
}

void RepairPlayer(PlayerData& player) {
    KeepOnBoard(player.curPos);
    KeepOnBoard(player.nextPos);
    if (player.hasPetBarrier) KeepOnBoard(player.petBarrierPos);
    for (int& square : player.treasureSquares) KeepOnBoard(square);
    KeepNumbersSmall(player);
    // A jump of no steps would never end: a piece that stays where it is can't arrive.
    if (player.SuperSkipStep < 1) player.SuperSkipRemainRound = 0;
    player.cash = std::max(0, player.cash);
    for (auto& held : player.cards) held.count = std::min(held.count, MostOfOneCard);
    // A card table that can't be read must cost nobody his hand.
    const bool knowsCards = ConfigMgr::Instance()->mCardList != nullptr;
    std::erase_if(player.cards, [knowsCards](auto& held) {
        return held.count < 1 || (knowsCards && !ConfigMgr::Instance()->GetCardItem(held.id));
    });
}

void DeleteLogged(const std::string& path) {
    try {
        Files::Delete(path);
    } catch (const std::exception& exception) {
        engine::LogWarning("[GameSave] 不兼容存档清理失败：{0}，{1}", path, exception.what());
    }
}

void DiscardIncompatibleGameSave(const std::string& path) {
    for (auto& file : {path, Temporary(path), Backup(path)}) DeleteLogged(file);
    engine::LogWarning("[GameSave] 已放弃不兼容存档，返回新游戏入口，path={0}", path);
}

}  // namespace

void GameSaveMgr::SaveGameData() {
    if (!gameSave || IsSavingOff()) return;
    if (isHalfTurn_) {
        savesHeldBack_ = true;
        return;
    }
    const auto save = gameSave;
    const std::tuple before(save->lastSavedUtcSeconds, save->appVersion, save->appBuild,
                            save->saveCompatibilityVersion, save->boardId);
    try {
        save->lastSavedUtcSeconds = Clock::UnixSeconds();
        GameSaveCompatibility::Stamp(*save, Device::VersionName(),
                                     GameSaveCompatibility::CurrentBuildNumber());
        if (auto board = ConnectedBoardId()) save->boardId = board;
        WriteAllBytesAtomic(GetPath(), engine::WriteJson(*save), IsValidGameSave(save.get()));
    } catch (...) {
        StampOf(*save) = before;
        throw;
    }
}

bool GameSaveMgr::TrySaveGameData() {
    try {
        if (auto& saves = Instance()) saves->SaveGameData();
        return true;
    } catch (const std::exception& exception) {
        engine::LogWarning("[GameSave] 保存失败，下次再试：{0}", exception.what());
        return false;
    }
}

void GameSaveMgr::WriteAllBytesAtomic(const std::string& path, const std::string& text, bool valid) {
    // A damaged file must not take the place of a backup that is whole.
    Files::WriteDurably(path, text, HoldsValidSave(path) ? Backup(path) : "");
    written_ = {path, Files::LastWriteTime(path), valid};
}

bool GameSaveMgr::HoldsValidSave(const std::string& path) const {
    if (!Files::Exists(path)) return false;
    if (written_.path == path && written_.time == Files::LastWriteTime(path)) return written_.valid;
    return IsValidGameSave(TryLoadGameSave(Files::Read(path)).get());
}

bool GameSaveMgr::LoadGameData() {
    EndHalfTurn();
    const std::string path = GetPath();
    for (auto& candidate : {path, Temporary(path), Backup(path)}) {
        try {
            if (!Files::Exists(candidate)) continue;
            bool incompatible = false;
            auto save = TryLoadGameSave(Files::Read(candidate), &incompatible);
            if (incompatible) {
                DiscardIncompatibleGameSave(path);
                break;
            }
            if (!IsValidGameSave(save.get())) {
                engine::LogWarning("[GameSave] 存档内容无效，尝试下一份：{0}", candidate);
                continue;
            }
            if (save->lastSavedUtcSeconds <= 0)
                save->lastSavedUtcSeconds = Files::LastWriteTime(candidate).utcTicks / 10'000'000;
            engine::LogInfo(
                "[GameSave] "
                "加载成功：{0}，回合={1}，玩家数={2}，存档App={3}({4})，当前App={5}({6})，存档兼容标记={7}",
                candidate, save->gameControlData->curRound, save->playerDatas.size(),
                save->appVersion.value_or(""), save->appBuild, Device::VersionName(),
                GameSaveCompatibility::CurrentBuildNumber(), save->saveCompatibilityVersion);
            gameSave = save;
            NormalizeGameSave();
            return true;
        } catch (const std::exception& exception) {
            engine::LogWarning("[GameSave] 读取失败，尝试下一份：{0}，{1}", candidate, exception.what());
        }
    }
    engine::LogWarning("[GameSave] 主文件、临时文件和备份均无有效存档，path={0}", path);
    gameSave = std::make_shared<GameSave>();
    return false;
}

void GameSaveMgr::RemoveLocalFile() {
    const std::string path = GetPath();
    for (auto& file : {path, Temporary(path), Backup(path)}) Files::Delete(file);
}

std::shared_ptr<GameSave> GameSaveMgr::TryLoadGameSave(std::string_view json, bool* incompatible) {
    if (incompatible) *incompatible = false;
    if (Trimmed(json).empty()) return nullptr;
    try {
        Json root = Json::Parse(json);
        const std::int64_t format = ReadFormat(root);
        if (format != GameSaveCompatibility::CurrentVersion) {
            if (incompatible) *incompatible = true;
            engine::LogWarning(
                "[GameSave] 存档兼容标记变化：存档标记={0}，当前标记={1}，存档App={2}({3})，清除旧存档。",
                format, GameSaveCompatibility::CurrentVersion,
                Has(root, "appVersion", Json::Type::Text) ? root["appVersion"].AsText() : "未记录",
                Has(root, "appBuild", Json::Type::Integer) ? root["appBuild"].AsInteger() : -1);
            return nullptr;
        }
        if (!HaveTheirKeys(root)) return nullptr;
        MigrateLegacyPlayerPlots(root);
        auto save = engine::FromJson<std::shared_ptr<GameSave>>(root);
        if (save) DropEmptyEntries(*save);
        return save;
    } catch (const std::exception& exception) {
        engine::LogError("{0}", exception.what());
        return nullptr;
    }
}

bool GameSaveMgr::IsValidGameSave(const GameSave* save) {
    if (!save || !GameSaveCompatibility::CanLoadVersion(save->saveCompatibilityVersion)) return false;
    if (!save->gameControlData || save->plotDatas.empty() || !IsWholeBoard(save->plotDatas)) return false;
    const int seat = save->gameControlData->curPlayerIndex;
    return seat >= 0 && seat < static_cast<int>(save->playerDatas.size()) &&
           HaveTheirOwnRoles(save->playerDatas);
}

void GameSaveMgr::NormalizeGameSave() {
    if (!gameSave) gameSave = std::make_shared<GameSave>();
    if (!gameSave->gameControlData) gameSave->gameControlData = std::make_shared<GameControlData>();
    DropEmptyEntries(*gameSave);

    auto& control = *gameSave->gameControlData;
    if (engine::EnumName(control.playGameProcedure).empty())
        control.playGameProcedure = PlayGameProcedure::None;
    KeepNumbersSmall(control);
    control.priceIndex = std::max(control.priceIndex, 100);  // without rents hardly anybody goes broke
    for (int& square : control.publicTreasureSquares) KeepOnBoard(square);
    std::erase_if(control.goBrokePlayers, [](auto& player) { return !RoleId::IsRole(player->roleId); });
    for (auto& player : control.goBrokePlayers) RepairPlayer(*player);

    std::vector<int> roles;
    for (std::size_t seat = 0; seat < gameSave->playerDatas.size(); ++seat) {
        auto& player = *gameSave->playerDatas[seat];
        player.index = static_cast<int>(seat);
        roles.push_back(player.roleId);
        RepairPlayer(player);
    }
    for (auto& plot : gameSave->plotDatas) {
        KeepNumbersSmall(*plot);
        plot->level = std::clamp(plot->level, 0, PlotData::MaxLevel);
        if (!engine::Contains(roles, plot->owner)) plot->owner = 0;
        for (int* trapOwner : {&plot->bombDuckDileiOwnerRoleId, &plot->bombDuckZhaYaoBaoOwnerRoleId})
            if (!RoleId::IsRole(*trapOwner)) *trapOwner = 0;
    }

    auto& plots = GameControlMgr::Instance()->PlotMgr();
    plots.RebuildPlayerPlotReferences(gameSave->playerDatas);
    plots.RebuildPlayerRolesOnPlots(gameSave->playerDatas);
}

void GameSaveMgr::ConfirmResumeBoard(const std::optional<std::string>& boardId) {
    if (auto id = GameSave::NormalizeBoardId(boardId)) Refresh(id);
}

std::optional<std::string> GameSaveMgr::ConnectedBoardId() {
    if (!BleConnectMgr::haveInstance()) return std::nullopt;
    return GameSave::NormalizeBoardId(BleConnectMgr::Instance()->ConnectedBoardAddress());
}

// The state in the file stays as it was saved, even when the game has moved on since. Only the dice belong to
// the board.
void GameSaveMgr::Refresh(const std::optional<std::string>& confirmedBoardId) {
    if (!gameSave || IsReturningToGameSelection()) return;
    try {
        const std::string path = GetPath();
        if (!Files::Exists(path)) return;
        const std::string text = Files::Read(path);
        if (!IsValidGameSave(TryLoadGameSave(text).get())) return;

        const std::int64_t now = Clock::UnixSeconds();
        const int build = GameSaveCompatibility::CurrentBuildNumber();
        Json root = Json::Parse(text);
        root["lastSavedUtcSeconds"] = now;
        root["appVersion"] = Device::VersionName();
        root["appBuild"] = build;
        root["saveCompatibilityVersion"] = GameSaveCompatibility::CurrentVersion;
        if (confirmedBoardId) {
            root["boardId"] = *confirmedBoardId;
            // The next start asks this board for no charge, which would bind its dice.
            root["gameControlData"]["diceIds"] = engine::ToJson(gameSave->gameControlData->diceIds);
        }
        WriteAllBytesAtomic(path, root.Write(), true);

        gameSave->lastSavedUtcSeconds = now;
        if (confirmedBoardId) gameSave->boardId = confirmedBoardId;
        GameSaveCompatibility::Stamp(*gameSave, Device::VersionName(), build);
        engine::LogInfo("[GameSave] 在线时间刷新：UTC秒={0}，保留原回合快照。", now);
    } catch (const std::exception& exception) {
        engine::LogWarning("[GameSave] 在线时间刷新失败：{0}", exception.what());
    }
}

void GameSaveMgr::OnUpdate() {
    if (_applicationPaused) return;
    const double now = Clock::RealTime();
    if (_nextTimestampRefreshAt <= 0) _nextTimestampRefreshAt = now + TimestampRefreshInterval;
    if (now < _nextTimestampRefreshAt) return;
    _nextTimestampRefreshAt = now + TimestampRefreshInterval;
    RefreshSavedActivityTime();
}

void GameSaveMgr::OnAppPause(bool paused) {
    _applicationPaused = paused;
    _nextTimestampRefreshAt = Clock::RealTime() + TimestampRefreshInterval;
}

std::string GameSaveMgr::GetGameSaveDirectory() {
    auto ask = [](const char* failure, auto question) -> std::string {
        try {
            return question();
        } catch (const std::exception& exception) {
            engine::LogWarning("{0}{1}", failure, exception.what());
            return {};
        }
    };
    std::string folder = ask("Get Android files dir failed: ", Device::FilesFolder);
    if (folder.empty())
        folder = ask("Get AndroidTools res path failed: ",
                     [] { return AndroidTools::instance().GetAndroidResPath(); });
    if (folder.empty()) folder = Device::DataFolder();
    return folder.empty() ? "/data/data/" + Device::Settings().appIdentifier + "/files/" : folder;
}

std::string GameSaveMgr::GetPath() {
    return engine::JoinPath(GetGameSaveDirectory(), FileName);
}

// --- Nothing in the game starts this.

engine::Routine GameSaveMgr::CoSaveGameDataAfterFrameEnd() {
    co_await engine::FrameEnd();
    _SaveDataRoutine = {};
    SaveGameData();
}

}  // namespace Zantor
