// Hail falls on random squares and freezes who stands there.
#include "cards/PlayerCardService.h"
#include "engine/core/Lists.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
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
#include "ui/panels/cards/UIBaoFengParam.h"
#include "ui/panels/cards/UIBaoZhaParam.h"

namespace Zantor {
namespace {

constexpr std::size_t FreezeHailPlotCount = 20;
constexpr int DefaultFreezeRestRound = 2;

}  // namespace

void PlayerCardService::Freeze() {
    EndWith(CardType::Freeze, [this] { FreezePlayers(); });
}

void PlayerCardService::FreezePlayers() {
    Squares squares;
    for (auto& plot : GameControlMgr::Instance()->PlotMgr().PlotDatas())
        if (plot && plot->id != _player->curPos) squares.push_back(plot->id);
    engine::Random::Shuffle(squares);
    if (squares.size() > FreezeHailPlotCount) squares.resize(FreezeHailPlotCount);
    PlayFreezeHail(squares, GetCardEffectParam(CardType::Freeze, DefaultFreezeRestRound));
}

// Everybody is hit at most once: nobody moves meanwhile, and no square is hit twice.
void PlayerCardService::PlayFreezeHail(const Squares& squares, int freezeRound) {
    const auto damaged = std::make_shared<Players>(), shielded = std::make_shared<Players>();
    auto param = std::make_shared<UIBaoFengParam>();
    param->player = _player;
    param->squares = squares;
    param->onImpact = [=](int square) {
        const Players there = GameControlMgr::Instance()->PlayerMgr().GetPlayerListByPos(square);
        for (auto& player : there) {
            Hit(player, &PlayerData::restRoundByFreeze, freezeRound, *damaged, *shielded);
            GameEventMgr::BroadcastNow(PlayerBuffChangedEvent(player->roleId));
            engine::LogInfo("[冻结卡] 冰雹命中角色{0}，地块{1}，护盾抵挡={2}", player->roleId, square,
                            engine::Contains(*shielded, player));
        }
        return !there.empty();
    };
    param->onClose = [=, this] {
        UIPanelMgr::ShowBaoZhaPanel(
            Localization::GetText("PlayerCardService.text06", freezeRound), *damaged, *shielded,
            [this] { UseCardDone(); }, BaoZhaCause::Hail);
    };
    GameUIMgr::Instance()->ShowPanel("UIBaoFeng", param);
}

}  // namespace Zantor
