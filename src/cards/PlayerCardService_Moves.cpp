// One card a turn may move the piece. Four cards do it without dice, at once: the move has begun when their
// use ends, so none of them gives the turn back.
#include "cards/PlayerCardService.h"
#include "foundation/GameEventMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerData.h"

namespace Zantor {
namespace {

constexpr int DefaultWuGuiActiveRound = 3, DefaultBananaActiveRound = 1, DefaultReturnWallActiveRound = 1;

int PlayerData::* ForcedMoveRounds(CardType card) {
    switch (card) {
        case CardType::WuGui:
            return &PlayerData::WuGuiRound;
        case CardType::ReturnWall:
            return &PlayerData::ReturnWallRound;
        case CardType::Banana:
            return &PlayerData::BananaRound;
        case CardType::TingLiu:
            return &PlayerData::StayRound;
        default:
            return nullptr;
    }
}

}  // namespace

bool PlayerCardService::IsForcedMoveCard(CardType card) {
    return ForcedMoveRounds(card) != nullptr;
}

bool PlayerCardService::IsMoveCard(CardType card) {
    switch (card) {
        case CardType::DaChe:
        case CardType::GuanXing:
        case CardType::SuiXin:
        case CardType::StepDouble:
        case CardType::RandomChuanSong:
        case CardType::Sprint:
        case CardType::Follow:
        case CardType::Adventure:
        case CardType::AirDropQiangMai:
        case CardType::Slingshot:
        case CardType::FateCoin:
            return true;
        default:
            return IsForcedMoveCard(card);
    }
}

bool PlayerCardService::HasForcedMoveCardBuff(const PlayerPtr& player) {
    return player && (player->WuGuiRound > 0 || player->BananaRound > 0 || player->ReturnWallRound > 0 ||
                      player->StayRound > 0);
}

bool PlayerCardService::IsCasterForcedMoveCardBlocked() const {
    return HasForcedMoveCardBuff(_player) || _player->ForceMoveCardBlockedThisRound;
}

void PlayerCardService::MarkMoveCardUsedThisRound() {
    _player->UsedMoveCardThisRound = true;
}

// The tortoise adds up, the others don't.
void PlayerCardService::ApplyPendingForcedMoveCardBuff(const PlayerPtr& target, CardType card, int round) {
    const auto rounds = ForcedMoveRounds(card);
    if (!rounds) return;
    int& due = (*target).*rounds;
    due = card == CardType::WuGui ? due + round : std::max(due, round);
}

void PlayerCardService::ApplyEnterRoundForcedMoveCard(const PlayerPtr& target, CardType card,
                                                      int activeRound) {
    if (target != _player || _player->IsMoveCardBlocked()) return UseCardDone();
    ApplyPendingForcedMoveCardBuff(target, card, std::max(1, activeRound));
    GameSaveMgr::TrySaveGameData();
    GameEventMgr::BroadcastNow(PlayerBuffChangedEvent(target->roleId));
    EndWith(card, [this, card] { StartSelfForcedMove(card); });
}

void PlayerCardService::StartSelfForcedMove(CardType card) {
    GameControlMgr::Instance()->StartSelfForcedMoveCard(card, [this] { NotifyUseCardDoneCallback(); });
}

void PlayerCardService::SelectedWuGui(const PlayerPtr& target) {
    const int rounds = GameUtil::GetCardParam(CardType::WuGui, DefaultWuGuiActiveRound);
    ApplyEnterRoundForcedMoveCard(target, CardType::WuGui, rounds);
}
void PlayerCardService::ReturnWall() {
    ApplyEnterRoundForcedMoveCard(_player, CardType::ReturnWall, DefaultReturnWallActiveRound);
}
void PlayerCardService::SelectedBanana(const PlayerPtr& target) {
    ApplyEnterRoundForcedMoveCard(target, CardType::Banana, DefaultBananaActiveRound);
}
void PlayerCardService::SelectedTingLiu(const PlayerPtr& target) {
    ApplyEnterRoundForcedMoveCard(target, CardType::TingLiu, 1);
}

}  // namespace Zantor
