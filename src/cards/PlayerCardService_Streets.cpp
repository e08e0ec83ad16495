// Rents of streets and players, cash made equal, and the wire that trips.
#include <numeric>

#include "cards/PlayerCardService.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/cards/UIBaoZhaParam.h"
#include "ui/panels/main_screen/UICashChangeData.h"
#include "ui/panels/main_screen/UIMainUI.h"
#include "ui/panels/property/UIPlotChangeParam.h"

namespace Zantor {
namespace {

constexpr int DefaultXieYeRound = 3, DefaultBaoLiRound = 3, DefaultChaFengActiveRound = 2;
constexpr int DefaultRentIncreasePercent = 30;

}  // namespace

// --- Streets that bring nothing, or twice as much, for some rounds. The event square beside a street belongs
// to it.

PlayerCardService::Plots PlayerCardService::GetCurrentStreetPlots() const {
    return GetStreetPlots(_player->CurPosPlotConfig()->contry);
}

engine::Routine PlayerCardService::XieYe() {
    const Plots street = GetCurrentStreetPlots();
    UIPanelMgr::ShowUseCardAnim2Panel("close", [this] {
        ShowStreetEffect(&PlotData::xieYeRound, GetCardEffectParam(CardType::XieYe, DefaultXieYeRound),
                         UIPlotChangeType::XieYe, "PlayerCardService.text07");
    });
    co_await LedSequenceRunner::XieYeUseCard(street);
}

engine::Routine PlayerCardService::BaoLi() {
    const Plots street = GetCurrentStreetPlots();
    UIPanelMgr::ShowUseCardAnim2Panel("money_bag", [this] {
        ShowStreetEffect(&PlotData::streetDoubleRound, GetCardEffectParam(CardType::BaoLi, DefaultBaoLiRound),
                         UIPlotChangeType::StreetDouble, "PlayerCardService.text16");
    });
    co_await LedSequenceRunner::StreetDoubleUseCard(street);
}

void PlayerCardService::ShowStreetEffect(int PlotData::* counter, int rounds, UIPlotChangeType type,
                                         const char* tips) {
    auto param = std::make_shared<UIPlotChangeParam>();
    param->plots = GetCurrentStreetPlots();
    for (auto& plot : param->plots) (*plot).*counter = rounds;
    LedSequenceRunner::RefreshPlotAndPropertyStates(param->plots);
    param->tips = Localization::GetText(tips, rounds);
    param->changeType = type;
    param->onClose = [this] { UseCardDone(); };
    UIPanelMgr::ShowPlotsChangePanel(param);
}

// --- Everybody gets the same cash. What can't be shared is lost.

void PlayerCardService::PingFen() {
    const Players players = GetSelectablePlayers(true);
    const auto sum = std::accumulate(players.begin(), players.end(), std::int64_t{0},
                                     [](std::int64_t cash, auto& player) { return cash + player->cash; });
    const int mean = static_cast<int>(sum / static_cast<std::int64_t>(players.size()));
    std::vector<UICashChangeData> changes;
    for (auto& player : players) changes.push_back({player, mean - player->cash});
    UIPanelMgr::ShowUseCardAnim2Panel("balance", [this, changes] {
        UseCardDone();  // the money moves while the turn goes on
        auto* screen = GameUIMgr::Instance()->GetPanel<UIMainUI>();
        if (screen && screen->IsActiveAndEnabled())
            screen->PlayCashChangesAnim(changes);
        else
            for (auto& change : changes)
                if (change.change != 0) change.playerData->FinanceService().UpdateCash(change.change);
        GameSaveMgr::TrySaveGameData();
    });
    CoroutineCaller::Instance()->Call(LedSequenceRunner::PingFenCard(_player->curPos, players, 0));
}

// --- Somebody collects no rent for some rounds. One more than he is told: his next turn begins with one
// less.

void PlayerCardService::ChaFeng() {
    Players owners = GetOtherPlayers();
    std::erase_if(owners, [](auto& player) { return !HasOwnedPlot(player); });
    ShowRoleCardSelect(CardType::ChaFeng, owners, [this](const PlayerPtr& target) { ChaFeng(target); });
}

void PlayerCardService::ChaFeng(const PlayerPtr& target) {
    const auto seal = [this, target] {
        Players sealedPlayers, shieldedPlayers;
        Hit(target, &PlayerData::chaFengRound,
            GetOtherPlayerEffectRound(CardType::ChaFeng, DefaultChaFengActiveRound), sealedPlayers,
            shieldedPlayers);
        const int rounds = GetCardEffectParam(CardType::ChaFeng, DefaultChaFengActiveRound);
        UIPanelMgr::ShowBaoZhaPanel(
            Localization::GetText("PlayerCardService.text07", rounds), sealedPlayers, shieldedPlayers,
            [this] { UseCardDone(); }, BaoZhaCause::Seal);
        LedSequenceRunner::RefreshChaFengActors(*target);
    };
    UIPanelMgr::ShowUseCardAnim2Panel("block", seal, target, RoleSpineAnimation::Sad, {0, -215});
    CoroutineCaller::Instance()->Call(LedSequenceRunner::ChaFengUseCard(_player, target));
}

// --- The player's own next rent.

void PlayerCardService::RentIncrease() {
    int& percent = _player->nextRentIncreasePercent;
    percent = std::max(percent, GetCardEffectParam(CardType::RentIncrease, DefaultRentIncreasePercent));
    EndWith(CardType::RentIncrease, [this] { UseCardDone(); });
}

void PlayerCardService::BanDao() {
    LayTrap(&PlotData::isHasBanDao);
    CoroutineCaller::Instance()->Call(LedSequenceRunner::UseLuZhangCard(_player));
    EndWith(CardType::BanDao, [this] { UseCardDone(); });
}

}  // namespace Zantor
