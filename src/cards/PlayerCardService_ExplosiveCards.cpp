// Thrown bomb, mine, missile, meteor and explosive pack.
#include "cards/PlayerCardService.h"
#include "engine/core/Lists.h"
#include "engine/core/Log.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/GameEventMgr.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "game/model/Ring.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/cards/UIBombAnimParam.h"
#include "ui/panels/cards/UIDaoDanAnimParam.h"
#include "ui/panels/cards/UITouZhiZhaDanParam.h"
#include "ui/panels/cards/UIYunShiAnimParam.h"
#include "ui/panels/property/UIPlotChangeParam.h"

namespace Zantor {
namespace {

constexpr int DefaultYunShiRestRound = 2, DingShiZhaDanCountdownTurns = 4;
constexpr int StreetCount = 8;

int StreetOf(int square) {
    const PlotItem* config = ConfigMgr::Instance()->GetPlotItem(square);
    return config ? config->contry : 0;
}

}  // namespace

// --- A bomb for one player, wherever he stands.

void PlayerCardService::TouZhiZhaDan() {
    ShowRoleCardSelect(CardType::TouZhiZhaDan, GetOtherPlayers(), [this](const PlayerPtr& target) {
        auto param = std::make_shared<UITouZhiZhaDanParam>();
        param->casterSquare = _player->curPos;
        param->targetSquare = target->curPos;
        param->clockwise = IsSelectPlotSortClockwise();
        param->onClose = [this, target] { ShowTouZhiZhaDanResult(target); };
        GameUIMgr::Instance()->ShowPanel("UITouZhiZhaDan", param);
    });
}

void PlayerCardService::ShowTouZhiZhaDanResult(const PlayerPtr& target) {
    Players damaged, shielded;
    Hit(target, &PlayerData::restRoundByZhaDan, GetExplosionRestRound(CardType::TouZhiZhaDan), damaged,
        shielded);
    UIPanelMgr::ShowBaoZhaPanel(GetExplosionRestTips(CardType::TouZhiZhaDan), damaged, shielded,
                                [this] { UseCardDone(); });
}

// --- What waits on the square for somebody.

void PlayerCardService::DiLei() {
    const Plot plot = LayTrap(&PlotData::isHasDilei);
    UIPanelMgr::ShowBombCardAnimPanel("mine_appear", "", [this] { UseCardDone(); });
    CoroutineCaller::Instance()->Call(LedSequenceRunner::DileiBury(plot->id));
}

void PlayerCardService::ZhaYaoBao() {
    const Plot plot = LayTrap(&PlotData::isHasZhaYaoBao);
    UIPanelMgr::ShowBombCardAnimPanel("TNT_appear", "TNT_idle", [this] { UseCardDone(); }, true);
    CoroutineCaller::Instance()->Call(LedSequenceRunner::DeployZhaYaoBao(plot->id));
}

// A player takes it along. No card asks for it now.
void PlayerCardService::DingShiZhaDan() {
    Players candidates = GetOtherPlayers();
    std::erase_if(candidates, [](auto& player) { return player->DingShiZhaDanRemainStep > 0; });
    ShowRoleCardSelect(CardType::DingShiZhaDan, candidates, [this](const PlayerPtr& target) {
        target->DingShiZhaDanRemainStep = DingShiZhaDanCountdownTurns;
        GameEventMgr::BroadcastNow(PlayerBuffChangedEvent(target->roleId));
        engine::LogInfo("[定时炸弹] 投递给角色{0}，剩余{1}回合", target->roleId, DingShiZhaDanCountdownTurns);
        auto param = std::make_shared<UIBombAnimParam>();
        param->cardType = CardType::DingShiZhaDan;
        param->givePlayer = _player;
        param->getPlayer = target;
        param->onClose = [this] { UseCardDone(); };
        UIPanelMgr::ShowBombTransferAnim(param);
    });
}

// --- The missile hits a whole side of the board, from a corner both, but never who has fired it.

PlayerCardService::Squares PlayerCardService::GetDaoDanLineSquares(int targetSquare) const {
    Squares line;
    for (const int corner : Ring::Corners)
        if (Ring::IsOnSide(corner, targetSquare))
            for (int i = 0; i <= Ring::SideLength; ++i) engine::AddOnce(line, NormalizePlotPos(corner + i));
    return line;
}

void PlayerCardService::DaoDan() {
    ShowRoleCardSelect(CardType::DaoDan, GetOtherPlayers(), [this](const PlayerPtr& target) {
        auto param = std::make_shared<UIDaoDanAnimParam>();
        param->target = target;
        param->sourceSquare = _player->curPos;
        param->clockwise = IsSelectPlotSortClockwise();
        param->onClose = [this, target] { DaoDan(target); };
        GameUIMgr::Instance()->ShowPanel("UIDaoDanAnim", param);
    });
}

void PlayerCardService::DaoDan(const PlayerPtr& target) {
    Players damaged, shielded, detonationDamaged, detonationShielded;
    _ignoredExplosionRoleId = _player->roleId;
    for (int square : GetDaoDanLineSquares(target->curPos))
        ApplyDamageOnPlot(CardType::DaoDan, square, damaged, shielded, &detonationDamaged,
                          &detonationShielded, "直接伤害");
    _ignoredExplosionRoleId = 0;
    MergeDetonation(damaged, shielded, detonationDamaged, detonationShielded);
    UIPanelMgr::ShowBaoZhaPanel(GetExplosionRestTips(CardType::DaoDan), damaged, shielded,
                                [this] { UseCardDone(); });
}

// --- The meteor hits the next street, with the special square in its middle.

int PlayerCardService::GetYunShiStreetCountry() const {
    const bool clockwise = IsSelectPlotSortClockwise();
    int street = StreetOf(_player->curPos);
    if (street == PlotMgr::SpecialStreetCountry) street = GetSpecialPlotStreetCountry(_player->curPos);
    if (street > 0)
        return clockwise ? (street < StreetCount ? street + 1 : 1) : (street > 1 ? street - 1 : StreetCount);
    // From a corner it is the first one ahead.
    for (int step = 1; step < ConfigMgr::PlotCount; ++step) {
        const int ahead = StreetOf(Ring::Step(_player->curPos, step, clockwise));
        if (ahead >= 1 && ahead <= StreetCount) return ahead;
    }
    return 0;
}

PlayerCardService::Plots PlayerCardService::GetYunShiStreetPlots() const {
    const int street = GetYunShiStreetCountry();
    Plots plots = GameControlMgr::Instance()->PlotMgr().PlotDatas();
    std::erase_if(plots, [](auto& plot) { return !plot || !plot->CanUpOrDownType(); });
    int first = ConfigMgr::PlotCount, last = -1;
    for (auto& plot : plots)
        if (plot->Config()->contry == street) {
            first = std::min(first, plot->id);
            last = std::max(last, plot->id);
        }
    std::erase_if(plots, [=](auto& plot) {
        const int country = plot->Config()->contry;
        return country != street &&
               (country != PlotMgr::SpecialStreetCountry || plot->id < first || plot->id > last);
    });
    std::sort(plots.begin(), plots.end(), [](auto& a, auto& b) { return a->id < b->id; });
    return plots;
}

void PlayerCardService::YunShi() {
    auto param = std::make_shared<UIYunShiAnimParam>();
    param->streetPlots = GetYunShiStreetPlots();
    param->casterSquare = _player->curPos;
    param->clockwise = IsSelectPlotSortClockwise();
    param->onClose = [this] { ShowYunShiPlotChange(); };
    GameUIMgr::Instance()->ShowPanel("UIYunShiAnim", param);
}

void PlayerCardService::ShowYunShiPlotChange() {
    Plots built = GetYunShiStreetPlots();
    std::erase_if(built, [](auto& plot) { return plot->level < 1; });
    if (built.empty()) return YunShiAttack();
    auto param = std::make_shared<UIPlotChangeParam>();
    param->tips = Localization::GetText("PlayerCardService.text08");
    param->plots = built;
    param->changeType = UIPlotChangeType::DownToZero;
    param->playLevelLedEffect = false;
    param->onClose = [this] { YunShiAttack(); };
    UIPanelMgr::ShowPlotsChangePanel(param);
}

void PlayerCardService::YunShiAttack() {
    const int rounds = GetCardEffectParam(CardType::YunShi, DefaultYunShiRestRound);
    Players damaged, shielded;
    for (auto& plot : GetYunShiStreetPlots())
        for (auto& player : GameControlMgr::Instance()->PlayerMgr().GetPlayerListByPos(plot->id))
            Hit(player, &PlayerData::restRoundByYunShi, rounds, damaged, shielded);
    UIPanelMgr::ShowBaoZhaPanel(Localization::GetText("PlayerCardService.text09", rounds), damaged, shielded,
                                [this] { UseCardDone(); });
}

}  // namespace Zantor
