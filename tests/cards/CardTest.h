// Uses cards in a running game, as the main screen does it, and plays the turn on.
#pragma once
#include "cards/PlayerCardService.h"
#include "flow/Match.h"
#include "ui/panels/main_screen/CardUseRules.h"

namespace Zantor {

class CardTest : public FlowTest {
protected:
    using Player = std::shared_ptr<PlayerData>;
    using State = PlayGameProcedure;

    Player player;                // whose turn it is
    std::vector<Player> players;  // all, by seat
    int callbacks = 0;            // how often the last use has ended

    // A game in its fifth round, in which the first seat may use a card. Nobody holds one, nobody's passive
    // fires.
    void BeginGame(int people = 3) {
        Begin(people);
        players = control.PlayerMgr().PlayerDatas();
        player = players[0];
        ASSERT_TRUE(
            StepUntil(20, [&] { return control.GetCurrentState() == State::WaitUsePropOrThrowDice; }, Frame));
        Data().curRound = 5;
        for (auto& seat : players) {
            seat->cards.clear();
            seat->acquiredCardIds.clear();
        }
        engine::Random::Seed(1);
    }

    // Somebody else in the place of the first seat.
    void Play(int roleId) { player = control.PlayerMgr().GetPlayerDataByRoleId(roleId); }

    void Stand(const Player& who, int square) {
        control.PlotMgr().MovePlayer(*who, square);
        who->nextPos = square;
    }
    std::shared_ptr<PlotData> Plot(int square) const { return control.PlotMgr().GetPlotData(square); }
    void Own(const Player& who, int square, int level = 0) {
        control.PlotMgr().BuyPlot(who->roleId, square, false, false);
        who->FinanceService().BuyPlot(square);
        Plot(square)->level = level;
    }

    int Count(int card, const Player& who = nullptr) const {
        return (who ? who : player)->FinanceService().GetCardCount(card);
    }

    // Holds the card, takes it out of the hand and lets it take effect, up to the first panel.
    bool Start(int card) {
        if (Count(card) == 0) player->cards.push_back({card, 1});
        callbacks = 0;
        if (!CardUseRules::TakeFromHand(card)) return false;
        CardUseRules::TakeEffect(card, [this] { ++callbacks; });
        return true;
    }
    // To the end of the use. False when it can't be used, or never ends.
    bool Use(int card) {
        return Start(card) && StepUntil(60, [&] { return callbacks > 0; }, Frame);
    }
    bool Use(CardType card) { return Use(static_cast<int>(card)); }

    State Now() const { return control.GetCurrentState(); }

    // The turn must come to its end, whatever the card has left behind.
    bool PlayTurnOn() {
        const int version = Data().curRound * 10 + Data().curPlayerIndex;
        return PlayUntil(
            200, [&] { return HasEnded() || Data().curRound * 10 + Data().curPlayerIndex != version; });
    }
};

}  // namespace Zantor
