/*
 * Fills the players' cards with differing states and then keeps them changing for as long as its
 * routines run. OnStarted writes straight into the shared player data before it binds each card.
 * Two independent routines follow: one passes misfortune from card to card, the other changes cash
 * and charge.
 */
#include "ui/widgets/PlayerCardGallery.h"

#include <algorithm>

#include "engine/scene/SceneObject.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/RoleChargeUtil.h"
#include "ui/panels/main_screen/MisfortuneMarkers.h"
#include "ui/widgets/RoleInfoItem.h"

namespace Zantor {

ZANTOR_CLASS(PlayerCardGallery, "PlayerCardGallery");

void PlayerCardGallery::OnStarted() {
    const auto& players = GameControlMgr::Instance()->PlayerMgr().PlayerDatas();
    constexpr const char* Signs[][2] = {{"xiangjiao", "UIMainUI.text02"},
                                        {"pause", "UIMainUI.text04"},
                                        {"huitan", "UIMainUI.text03"},
                                        {"zhuanxiang", "UIMainUI.text05"}};
    for (std::size_t i = 0; i < std::min(cards.size(), players.size()); ++i) {
        PlayerData& player = *players[i];
        player.isBot = i % 3 == 0;
        player.BaoHuZhaoRound = i != 2;
        player.FreePassRound = i != 1;
        player.restRoundByEvent = i == 2;
        // The charge rises by a fifth of the limit from card to card: with a limit of 10, the
        // third card gets 10 * 3 / 5 = 6.
        player.roleChargeProgress = RoleChargeUtil::GetChargeLimit(players[i]) * static_cast<int>(i + 1) / 5;
        cards[i]->Init(players[i]);
        cards[i]->HangSign(Signs[i % 4][0], Signs[i % 4][1]);  // by itself only before a throw
    }
    // Both routines read the players bound to the cards, so they start after the loop.
    StartRoutine(ChangeValues());
    StartRoutine(PassMisfortune());
}

// Bad luck goes round.
engine::Routine PlayerCardGallery::PassMisfortune() {
    for (std::size_t owner = 0;; owner = (owner + 1) % cards.size()) {
        const auto &giver = cards[owner]->BoundPlayer(),
                   &receiver = cards[(owner + 1) % cards.size()]->BoundPlayer();
        // Ends the round for good at the first pair with a card that has no player.
        if (!giver || !receiver) co_return;
        giver->misfortuneRemainRound = 3;
        co_await engine::Seconds(1);
        // The rounds change hands before the transfer is played. The receiver is the owner of the
        // next turn and gets a fresh 3 there.
        std::swap(giver->misfortuneRemainRound, receiver->misfortuneRemainRound);
        Object().Get<MisfortuneMarkers>()->TryPlayTransfer(giver, receiver, nullptr);
        co_await engine::Seconds(1);
    }
}

engine::Routine PlayerCardGallery::ChangeValues() {
    // The sign flips every 4 seconds. The first card goes against the others: it loses 350 while
    // they gain 350, then the other way round.
    for (int amount = 350;; amount = -amount) {
        co_await engine::Seconds(0.5);
        for (auto& card : cards) {
            const auto& player = card->BoundPlayer();
            if (!player) continue;
            card->PlayCashChangeAnim(card == cards[0] ? -amount : amount);
            // Full on a positive turn and empty on a negative one, which replaces the fifths set
            // at the start.
            player->roleChargeProgress = amount > 0 ? RoleChargeUtil::GetChargeLimit(player) : 0;
        }
        co_await engine::Seconds(3.5);
    }
}

void PlayerCardGallery::Bind(engine::Binder& bind) {
    bind("cards", cards);
}

}  // namespace Zantor
