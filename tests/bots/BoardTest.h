// A game in its fifth round, laid out by the test, for bots to think about. Nobody holds a card or owns a
// square.
#pragma once
#include "bots/BotModel.h"
#include "support/ModelTest.h"

namespace Zantor {

class BoardTest : public ModelTest {
protected:
    BoardTest() {
        state.curRound = 5;
        state.priceIndex = 100;
    }

    void Begin(std::vector<int> roles) {
        Seat(std::move(roles));
        for (auto& player : save->playerDatas) {
            player->cash = 2000;
            player->isBot = true;
        }
        bot = save->playerDatas[0];
        BotModel::Invalidate();
    }

    PlotData& Plot(int square) { return *plots.GetPlotData(square); }
    void Own(const Player& who, std::vector<int> squares, int level = 0) {
        for (const int square : squares) {
            Plot(square).owner = who->roleId;
            Plot(square).level = level;
        }
        plots.RebuildPlayerPlotReferences(save->playerDatas);
        BotModel::Invalidate();
    }
    static void Hold(const Player& who, std::vector<CardType> cards) {
        who->cards.clear();
        for (const CardType card : cards) who->cards.push_back({static_cast<int>(card), 1});
    }

    Player bot;  // the first seat, whose turn it is
};

}  // namespace Zantor
