// Cards that change the coming move without moving the piece: each sets a counter that the movement reads.
// And those that turn the direction of travel.
#include "cards/PlayerCardService.h"
#include "engine/core/Log.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/GameEventMgr.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerData.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/cards/UICardSpinePresentation.h"
#include "ui/panels/cards/UILongJuanFengParam.h"
#include "ui/panels/property/UIAllTipsParam.h"

namespace Zantor {
namespace {

constexpr int DefaultGuanXingRound = 1, DefaultSuiXinRound = 1, DefaultStepDoubleRound = 1;
constexpr int DefaultSprintAddStep = 7, DefaultCollisionRestRound = 1;
constexpr int DefaultFanZhuanActiveRound = 1, DefaultTornadoRound = 1;

}  // namespace

void PlayerCardService::ModifyMove(CardType card, int& counter, int defaultValue) {
    counter += GetCardEffectParam(card, defaultValue);
    MarkMoveCardUsedThisRound();
    EndWith(card, [this] { UseCardDone(); });
}

void PlayerCardService::GuanXingChongFeng() {
    ModifyMove(CardType::GuanXing, _player->GuanXingRound, DefaultGuanXingRound);
}
void PlayerCardService::ChooseDestination() {
    ModifyMove(CardType::SuiXin, _player->ChooseDistinationRound, DefaultSuiXinRound);
}
void PlayerCardService::StepDouble() {
    ModifyMove(CardType::StepDouble, _player->DoubleStepRound, DefaultStepDoubleRound);
}
void PlayerCardService::Sprint() {
    ModifyMove(CardType::Sprint, _player->nextDiceAddStep, DefaultSprintAddStep);
}

void PlayerCardService::Collision() {
    const int rounds = GetCardEffectParam(CardType::Collision, DefaultCollisionRestRound);
    _player->nextMoveCollisionRestRound = std::max(_player->nextMoveCollisionRestRound, rounds);
    EndWith(CardType::Collision, [this] { UseCardDone(); });
}

// --- The direction of travel. Whoever goes backwards already is turned back.

void PlayerCardService::FanZhuan() {
    ShowRoleCardSelect(CardType::FanZhuan, GetFanZhuanTargetPlayers(),
                       [this](const PlayerPtr& target) { SelectedFanZhuan(target); });
}

void PlayerCardService::SelectedFanZhuan(const PlayerPtr& target) {
    if (target->FanZhuanRound >= 1)
        target->FanZhuanRound = 0;
    else if (target == _player)
        target->FanZhuanRound += GetCardEffectParam(CardType::FanZhuan, DefaultFanZhuanActiveRound);
    else
        target->FanZhuanRound += GetOtherPlayerEffectRound(CardType::FanZhuan, DefaultFanZhuanActiveRound);
    UICardSpinePresentation::Show(CardType::FanZhuan, [this] { UseCardDone(); });
    CoroutineCaller::Instance()->Call(LedSequenceRunner::UseFanZhuanCard(_player, target));
}

int PlayerCardService::GetTornadoReverseRounds(int currentRounds, bool isCaster, int effectRounds) {
    if (currentRounds > 0) return 0;
    return std::max(1, effectRounds) + (isCaster ? 0 : 1);
}

void PlayerCardService::Tornado() {
    const int rounds = GetCardEffectParam(CardType::Tornado, DefaultTornadoRound);
    for (auto& player : GetSelectablePlayers(true)) {
        player->FanZhuanRound = GetTornadoReverseRounds(player->FanZhuanRound, player == _player, rounds);
        engine::LogInfo("[龙卷风] 角色{0}转向：{1}", player->roleId,
                        player->FanZhuanRound > 0 ? "逆时针" : "顺时针");
    }
    GameEventMgr::BroadcastNow(PlayerBuffChangedEvent(0));

    auto param = std::make_shared<UILongJuanFengParam>();
    param->player = _player;
    param->onClose = [this] {
        auto tips = std::make_shared<UIAllTipsParam>();
        tips->tips = Localization::GetText("PlayerCardService.tornadoAllTurn");
        tips->isBad = true;
        tips->durationSeconds = 4.0f / 3;
        tips->onClose = [this] { UseCardDone(); };
        GameUIMgr::Instance()->ShowPanel("UIAllBadTips", tips);
    };
    GameUIMgr::Instance()->ShowPanel("UILongJuanFeng", param);
}

}  // namespace Zantor
