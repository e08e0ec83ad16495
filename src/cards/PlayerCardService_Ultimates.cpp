// The roles' ultimate cards. The duck's has a presentation like other cards; the other three play a film, and
// a light in their player's colour runs round the board meanwhile.
#include <filesystem>

#include "cards/PlayerCardService.h"
#include "engine/core/Lists.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/config/GameConst.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/GameEventMgr.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Cards.h"
#include "game/model/GameEvents.h"
#include "game/model/PanelRecords.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "game/model/Ring.h"
#include "game/model/RoleChargeUtil.h"
#include "game/model/RolePassiveUtil.h"
#include "led/engine/LedEffect.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/cards/UICardSpinePresentation.h"
#include "ui/panels/cards/UICollectCardParam.h"
#include "ui/panels/cards/UIGiveCardParam.h"
#include "ui/panels/cards/UISelectPlotParam.h"
#include "ui/panels/cards/UseCardParam.h"
#include "ui/panels/property/UIPlotChange.h"
#include "ui/panels/property/UIPlotChangeParam.h"
#include "ui/panels/setup/UIPlayVideo.h"
#include "ui/panels/setup/UISelectDiceCountParam.h"

namespace Zantor {
namespace {

using engine::LogInfo;
using engine::LogWarning;
using Plot = PlayerCardService::Plot;
using Plots = PlayerCardService::Plots;

constexpr const char* SkillParachuteOwnedPlotVideoPath = "Assets/Arts/video/dazhao_tiaotiaowa.mp4";
constexpr const char* SkillCrazyOctopusTentaclesVideoPath = "Assets/Arts/video/dazhao_fengzhangyu.mp4";
constexpr const char* SkillStealAllVideoPath = "Assets/Arts/video/dazhao_haiketu.mp4";

constexpr int RoleSkillVideoLedSpeedMs = 65, RoleSkillVideoLedAccelMs = 0, RoleSkillVideoLedLightWidth = 4;
constexpr int CrazyOctopusStreetStart = 1, CrazyOctopusStreetEnd = 8;
constexpr const char* SuperJumpAddCashConfigKey = "SuperJumpAddCash";
constexpr int SuperJumpCount = 3;
constexpr RGBColor JumpFrogSkillCandidateGreen = {0, 255, 0};

PlotMgr& Board() {
    return GameControlMgr::Instance()->PlotMgr();
}

// The films are silent; what is heard with one has its name.
std::string SoundOf(const std::string& film) {
    return "Assets/Sounds/short/" + std::filesystem::path(film).stem().string() + ".wav";
}

std::string Text(const char* name) {
    return Localization::GetText(std::string("PlayerCardService.") + name);
}

}  // namespace

// --- The film.

void PlayerCardService::PreloadRoleSkillVideos() {
    for (auto* video :
         {SkillParachuteOwnedPlotVideoPath, SkillCrazyOctopusTentaclesVideoPath, SkillStealAllVideoPath})
        UIPlayVideo::PreloadVideoClip(video);
}

bool PlayerCardService::TryGetRoleSkillVideoPath(int cardId, std::string& path) {
    switch (cardId) {
        case SkillParachuteOwnedPlotCardId:
            path = SkillParachuteOwnedPlotVideoPath;
            return true;
        case SkillCrazyOctopusTentaclesCardId:
            path = SkillCrazyOctopusTentaclesVideoPath;
            return true;
        case SkillStealAllCardId:
            path = SkillStealAllVideoPath;
            return true;
        default:
            path.clear();
            return false;
    }
}

bool PlayerCardService::UseRoleSkillCard(int cardId) {
    if (cardId == SkillNextMoveMineCardId) {
        UICardSpinePresentation::Show(static_cast<CardType>(cardId),
                                      [this, cardId] { ExecuteRoleSkillCard(cardId); });
        return true;
    }
    std::string video;
    if (!TryGetRoleSkillVideoPath(cardId, video)) return false;
    PlayRoleSkillVideoThenUse(cardId, video, nullptr, nullptr);
    return true;
}

void PlayerCardService::PlayRoleSkillVideoThenUse(int cardId, const std::string& videoPath, const Clip& clip,
                                                  Action onVideoReadyToShow) {
    const LedEffect light = StartRoleSkillVideoLed();
    const auto waiting = std::make_shared<Action>(std::move(onVideoReadyToShow));
    const auto ready = [waiting] {
        if (Action once = std::exchange(*waiting, nullptr)) once();
    };
    const auto begin = [ready, sound = SoundOf(videoPath)] {
        SoundMgr::Instance()->PlayShortSound(sound);
        ready();
    };
    const auto use = [this, cardId, light, ready] {
        ready();
        light.Stop(true);
        ExecuteRoleSkillCard(cardId);
    };
    try {
        if (clip)
            UIPanelMgr::ShowPlayVideoPanel(clip, use, false, true, begin);
        else
            UIPanelMgr::ShowPlayVideoPanel(videoPath, use, false, true, begin);
    } catch (const std::exception& error) {
        LogWarning("[RoleSkill] Show video failed. cardId={0}, videoPath={1}, error={2}", cardId, videoPath,
                   error.what());
        use();
    }
}

LedEffect PlayerCardService::StartRoleSkillVideoLed() const {
    return LedBoardEffectAdapter::Instance().StartMarqueePath(
        _player->curPos, ConfigMgr::PlotCount, GetRoleSkillVideoLedColor(), RoleSkillVideoLedSpeedMs,
        RoleSkillVideoLedAccelMs, RoleSkillVideoLedLightWidth, true);
}

RGBColor PlayerCardService::GetRoleSkillVideoLedColor() const {
    const auto& colors = GameConst::PlayerLEDRGBColors;
    const auto index = static_cast<std::size_t>(_player->roleId - 1);
    return index < std::size(colors) ? colors[index] : LedColorPalette::Path::WarmWhite;
}

// The film loads while the panel shows the card, and begins when both are ready.
void PlayerCardService::ShowRoleSkillUseCardPanel(const CardItem* card, const std::string& videoPath) {
    struct Start {
        bool loaded = false, begun = false;
        Clip clip;
        Action closePanel;
    };
    const auto start = std::make_shared<Start>();
    const auto begin = [this, start, videoPath, id = card->id] {
        if (!std::exchange(start->begun, true))
            PlayRoleSkillVideoThenUse(id, videoPath, start->clip, std::exchange(start->closePanel, nullptr));
    };
    auto param = std::make_shared<UseCardParam>();
    param->cardItem = card;
    param->onShow = [start, begin, videoPath] {
        UIPlayVideo::PreloadVideoClip(videoPath, [start, begin](const Clip& clip) {
            start->clip = clip;
            start->loaded = true;
            if (start->closePanel) begin();
        });
    };
    param->onAutoCloseReady = [start, begin](Action close) {
        start->closePanel = std::move(close);
        if (start->loaded) begin();
    };
    param->onClose = begin;  // closed by somebody else
    UIPanelMgr::ShowUseCardPanle(param);
}

void PlayerCardService::ExecuteRoleSkillCard(int cardId) {
    switch (cardId) {
        case SkillParachuteOwnedPlotCardId:
            return RoleSkillSkipThreeRound();
        case SkillNextMoveMineCardId:
            return RoleSkillPlaceLineDilei();
        case SkillCrazyOctopusTentaclesCardId:
            return RoleSkillCrazyOctopusTentacles();
        case SkillStealAllCardId:
            return RoleSkillStealAllPlayers();
        default:
            return;
    }
}

// --- The frog hops three times, as far as it likes.

void PlayerCardService::RoleSkillSkipThreeRound() {
    const auto highlighted = std::make_shared<Squares>();
    const auto restore = [highlighted] {
        LedSequenceRunner::StopSelectPlotCandidateBlink(false);
        LedSequenceRunner::SetPathSquares(std::exchange(*highlighted, {}), LedColorPalette::Off);
    };
    auto param = std::make_shared<UISelectDiceCountParam>();
    param->switchSelected = [this, highlighted, restore](int index) {
        restore();
        for (int hop = 1; hop <= SuperJumpCount; ++hop)
            highlighted->push_back(
                Ring::Step(_player->curPos, hop * (index + 1), IsSelectPlotSortClockwise()));
        LedSequenceRunner::ShowChoice(*highlighted, JumpFrogSkillCandidateGreen);
    };
    param->conformSelected = [this, restore](int index) {
        restore();
        _player->SuperSkipStep = index + 1;
        _player->SuperSkipRemainRound = SuperJumpCount;
        _player->FinanceService().AddCash(
            ConfigMgr::Instance()->GetMisconfigIntValue(SuperJumpAddCashConfigKey));
        GameControlMgr::Instance()->ChangeGameState(PlayGameProcedure::SuperSkip);
        NotifyUseCardDoneCallback();
    };
    GameUIMgr::Instance()->ShowPanel("UISelectDiceCount", param);
}

// --- The duck mines its side of the board.

// A corner belongs to the side that ends there.
PlayerCardService::Squares PlayerCardService::GetBombDuckLineSquares(int square) {
    const int corner = Ring::Wrap(square - 1) / Ring::SideLength * Ring::SideLength;
    Squares line;
    for (int i = 1; i < Ring::SideLength; ++i) line.push_back(corner + i);
    return line;
}

bool PlayerCardService::CanPlaceBombDuckLineMine(const Plot& plot) {
    return plot && plot->CanPlaceBombDuckSpecialTrap();
}

PlayerCardService::Plots PlayerCardService::GetBombDuckLineMinePlots(int square) const {
    Plots plots;
    for (int line : GetBombDuckLineSquares(square))
        if (const Plot plot = Board().GetPlotData(line); CanPlaceBombDuckLineMine(plot))
            plots.push_back(plot);
    return plots;
}

// From a corner, so that the next charge takes longer. One line is never on both sides of it.
bool PlayerCardService::HasBombDuckMinesOnBothLines(int square, const Plots& minePlots) {
    if (!Ring::IsCorner(square)) return false;
    bool behind = false, ahead = false;
    for (auto& plot : minePlots) {
        if (Ring::Wrap(plot->id) == Ring::Wrap(square)) continue;
        ahead |= Ring::IsOnSide(square, plot->id);
        behind |= Ring::IsOnSide(square - Ring::SideLength, plot->id);
    }
    return ahead && behind;
}

void PlayerCardService::RoleSkillPlaceLineDilei() {
    _player->roleSkillNextMoveMine = false;
    int& uses = _player->bombDuckSkillUseCount;
    if (uses < std::numeric_limits<int>::max()) uses = std::max(0, uses) + 1;

    const Plots plots = GetBombDuckLineMinePlots(_player->curPos);
    for (auto& plot : plots) {
        plot->bombDuckDileiOwnerRoleId = _player->roleId;
        GameEventMgr::BroadcastNow(PlotInfoChange(plot->id));
    }
    if (HasBombDuckMinesOnBothLines(_player->curPos, plots)) {
        _player->bombDuckNextChargeDoubleLinePenalty = true;
        GameEventMgr::BroadcastNow(UpdateRoleChargeEvent(_player->roleId));
    }
    GameEventMgr::BroadcastNow(PlayerBuffChangedEvent(_player->roleId));
    if (plots.empty()) return UseCardDone();
    FinishCardUseWithAfterEffect(LedSequenceRunner::BombDuckLineMineBury(_player->curPos, plots));
}

// --- The octopus raises one square of every street: its own if it can, or else anybody's.

Plots PlayerCardService::GetStreetPlots(int street) {
    Plots plots = Board().PlotDatas();
    std::erase_if(plots, [street](auto& plot) {
        return !plot || !plot->Config() || plot->Config()->contry != street || !PlotMgr::IsStreetPlot(plot);
    });
    return plots;
}

Plots PlayerCardService::GetCrazyOctopusTentaclePlots() const {
    Plots targets;
    for (int street = CrazyOctopusStreetStart; street <= CrazyOctopusStreetEnd; ++street) {
        const Plots all = GetStreetPlots(street);
        Plots own, others;
        for (auto& plot : all)
            if (plot->owner > 0 && plot->level < PlotData::MaxLevel)
                (plot->owner == _player->roleId ? own : others).push_back(plot);
        const Plots& candidates = !own.empty() ? own : !others.empty() ? others : all;
        if (!candidates.empty()) targets.push_back(engine::Random::AnyOf(candidates));
    }
    return targets;
}

int PlayerCardService::GetSpecialPlotStreetCountry(int plotId) {
    for (int id = plotId - 1; id >= 0; --id) {
        const PlotItem* config = ConfigMgr::Instance()->GetPlotItem(id);
        if (config && config->contry > 0 && config->contry != PlotMgr::SpecialStreetCountry)
            return config->contry;
    }
    return 0;
}

int PlayerCardService::GetCrazyOctopusTentacleStartStreetCountry() const {
    const PlotItem* config = _player->CurPosPlotConfig();
    int street = config ? config->contry : 0;
    if (street == PlotMgr::SpecialStreetCountry) street = GetSpecialPlotStreetCountry(_player->curPos);
    return street >= CrazyOctopusStreetStart && street <= CrazyOctopusStreetEnd ? street
                                                                                : CrazyOctopusStreetStart;
}

// What the tentacles reach, and how each square was before.
struct PlayerCardService::Tentacles {
    struct Raised {
        Plot plot, before;
        bool passiveFired = false;
    };
    std::vector<CrazyOctopusTentacleLedTarget> targets;
    std::vector<Raised> raised;
    int startStreet = 1;

    engine::RoutineHandle lights;
    bool lightsHaveEnded = false;
    UIPlotChange* panel = nullptr;

    const Raised* Find(const Plot& plot) const {
        const auto found =
            std::find_if(raised.begin(), raised.end(), [&](auto& r) { return r.plot == plot; });
        return found == raised.end() ? nullptr : &*found;
    }
};

void PlayerCardService::RaiseByTentacle(const Plot& plot, Tentacles& tentacles) {
    using enum CrazyOctopusTentacleLedChangeType;
    const int level = plot->level, street = plot->Config()->contry;
    if (plot->owner < 1 || level >= PlotData::MaxLevel) {
        tentacles.targets.push_back({plot, street, plot->owner, level, level, None});
        return;
    }
    const auto before = std::make_shared<PlotData>(*plot);
    ++plot->level;
    bool passiveFired = false;
    if (plot->owner == _player->roleId) {
        RoleChargeUtil::AddBuyOrUpgradeCharge(_player);
        passiveFired = RolePassiveUtil::TryTriggerCrazyOctopusPassive(_player, plot, false, false);
    }
    tentacles.raised.push_back({plot, before, passiveFired});
    tentacles.targets.push_back({plot, street, plot->owner, level, plot->level, Upgrade});
}

void PlayerCardService::RoleSkillCrazyOctopusTentacles() {
    const auto tentacles = std::make_shared<Tentacles>();
    tentacles->startStreet = GetCrazyOctopusTentacleStartStreetCountry();
    for (auto& plot : GetCrazyOctopusTentaclePlots()) RaiseByTentacle(plot, *tentacles);
    if (tentacles->targets.empty()) {
        UIPanelMgr::ShowGoodTipsPanle(Text("text01"), _player, [this] { UseCardDone(); });
        return;
    }
    for (auto& raised : tentacles->raised) GameEventMgr::BroadcastNow(PlotInfoChange(raised.plot->id));
    if (tentacles->raised.empty())
        FinishCardUseWithAfterEffect(
            LedSequenceRunner::CrazyOctopusTentacles(tentacles->targets, tentacles->startStreet, nullptr));
    else
        ShowTentacles(tentacles);
}

// The panel shows each square when the light has reached it, and stays until the light has ended.
void PlayerCardService::ShowTentacles(const std::shared_ptr<Tentacles>& tentacles) {
    auto param = std::make_shared<UIPlotChangeParam>();
    param->tips = Text("text02");
    param->changeType = UIPlotChangeType::Up;
    param->manualPlotReveal = true;
    param->applyBuyOrUpgradeRoleProgress = false;
    param->playLevelLedEffect = false;
    param->refreshLevelLedWhenEffectDisabled = false;
    param->canAutoClose = [tentacles] { return tentacles->lightsHaveEnded; };
    param->onShow = [this, tentacles] {
        tentacles->panel = GameUIMgr::Instance()->GetPanel<UIPlotChange>();
        tentacles->lights = CoroutineCaller::Instance()->Call(PlayTentacles(tentacles));
    };
    param->onClose = [this, tentacles] {
        tentacles->panel = nullptr;
        CoroutineCaller::Instance()->Call(EndTentacles(tentacles));
    };
    UIPanelMgr::ShowPlotsChangePanel(param);
}

engine::Routine PlayerCardService::PlayTentacles(std::shared_ptr<Tentacles> tentacles) {
    co_await engine::NextFrame();
    const std::function<void(const CrazyOctopusTentacleLedTarget&)> reveal =
        [this, tentacles](const CrazyOctopusTentacleLedTarget& target) {
            const auto* raised = tentacles->Find(target.Plot);
            if (!tentacles->panel || !raised) return;
            Action showPassive;
            if (raised->passiveFired)
                showPassive = [player = _player, id = target.Plot->id] {
                    RolePassiveUtil::ShowCrazyOctopusPassivePanel(player, id);
                };
            tentacles->panel->AddManualPlotItem(raised->before, true, target.ToLevel - target.FromLevel,
                                                showPassive);
        };
    co_await LedSequenceRunner::CrazyOctopusTentacles(tentacles->targets, tentacles->startStreet, reveal);
    tentacles->lightsHaveEnded = true;
    if (tentacles->panel) tentacles->panel->CompleteManualPlotReveal();
}

engine::Routine PlayerCardService::EndTentacles(std::shared_ptr<Tentacles> tentacles) {
    co_await tentacles->lights;
    for (auto& raised : tentacles->raised) LedSequenceRunner::RefreshPlotAndPropertyState(raised.plot);
    UseCardDone();
}

// --- The rabbit takes a card from everybody. When few play, the bank adds some.

void PlayerCardService::RoleSkillStealAllPlayers() {
    StealTargets targets;
    for (auto& player : GetOtherPlayers())
        if (const int card = GetRandomTransferableCardId(player)) targets.push_back({player, card});
    if (targets.empty())
        UIPanelMgr::ShowGoodTipsPanle(Text("text03"), _player, [this] { UseCardDone(); });
    else
        ShowRoleSkillCollectCardPanel(targets);
}

void PlayerCardService::ShowRoleSkillCollectCardPanel(const StealTargets& targets) {
    const int opponents = static_cast<int>(GetOtherPlayers().size());
    const int systemCards = std::clamp(3 - opponents, 0, 2);
    LogInfo("[骇客兔大招] 在场对手={0}, 偷卡目标={1}, 系统补卡={2}", opponents, targets.size(), systemCards);
    auto param = std::make_shared<UICollectCardParam>();
    param->GetRole = _player;
    for (auto& target : targets) param->targets.push_back({target.Player, target.CardId});
    param->title = Text("text04");
    param->OnClose = [this, systemCards] { GrantHackerRabbitMissingPlayerCards(systemCards); };
    GameUIMgr::Instance()->ShowPanel("UICollectCard", param);
}

void PlayerCardService::GrantHackerRabbitMissingPlayerCards(int count) {
    std::vector<RewardData> rewards;
    Cards drawn;
    for (int i = 0; i < count; ++i) {
        if (RewardData::IsCardFullBeforeAdd(_player, 0)) {
            LogInfo("[骇客兔大招] 背包已满，取消剩余{0}张系统补卡", count - i);
            break;
        }
        const CardItem* card = GameUtil::RandomGetOneCardForPlayer(GetCardType::Haiketu, _player, 0, drawn);
        if (!card) {
            LogWarning("[骇客兔大招] 系统补卡失败：没有可用的随机道具。");
            continue;
        }
        drawn.push_back(card);
        rewards.push_back(RewardData::GiveCard(_player, card->id));
        LogInfo("[骇客兔大招] 系统补卡 cardId={0}", card->id);
    }
    GameSaveMgr::TrySaveGameData();
    if (rewards.empty()) return UseCardDone();
    UIPanelMgr::ShowRewardPanle(rewards, [this] { UseCardDone(); });
}

// The same one by one, as long as there is room.
void PlayerCardService::StealRoleSkillCardAtIndex(const StealTargets& targets, std::size_t index) {
    if (index >= targets.size() || RewardData::IsCardFullBeforeAdd(_player, 0)) return UseCardDone();
    const CardItem* card = ConfigMgr::Instance()->GetCardItem(targets[index].CardId);
    auto param = std::make_shared<UIGiveCardParam>();
    param->title = Text("text05");
    param->endTips = card ? card->LocalizedName() : "";
    param->cardId = targets[index].CardId;
    param->GiveRole = targets[index].Player;
    param->GetRole = _player;
    param->OnClose = [this, targets, index] { StealRoleSkillCardAtIndex(targets, index + 1); };
    GameUIMgr::Instance()->ShowPanel("UIGiveCard", param);
}

// --- What other cards share.

void PlayerCardService::SortSelectPlotsByMoveDirection(Plots& plots) const {
    UISelectPlotParam::SortPlotsByPhysicalDirection(plots, _player->curPos, IsSelectPlotSortClockwise());
}

void PlayerCardService::AddUseUpgradeCardCharge(const Plots& plots) {
    for (auto& plot : plots)
        if (plot && plot->owner == _player->roleId && plot->level < PlotData::MaxLevel)
            RoleChargeUtil::AddBuyOrUpgradeCharge(_player);
}

}  // namespace Zantor
