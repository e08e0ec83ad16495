// What always agrees between two turns.
#pragma once
#include <algorithm>

#include "foundation/config/ConfigMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"

namespace Zantor {

inline void ExpectBooksBalance() {
    auto& control = *GameControlMgr::Instance();
    const auto& players = control.PlayerMgr().PlayerDatas();
    for (auto& player : players) {
        EXPECT_GE(player->cash, 0);
        ASSERT_GE(player->curPos, 0);
        ASSERT_LT(player->curPos, ConfigMgr::PlotCount);
        EXPECT_EQ(players[static_cast<std::size_t>(player->index)], player);
        for (const int square : player->plots)
            EXPECT_EQ(control.PlotMgr().GetPlotOwner(square), player->roleId) << "square " << square;
    }
    for (auto& plot : control.PlotMgr().PlotDatas()) {
        std::vector<int> standing;
        for (auto& player : players)
            if (player->curPos == plot->id) standing.push_back(player->roleId);
        EXPECT_THAT(plot->playerRoles, testing::UnorderedElementsAreArray(standing)) << "square " << plot->id;
        EXPECT_TRUE(plot->level >= 0 && plot->level <= 4) << "square " << plot->id;
        if (plot->owner == 0) continue;
        const auto owner = control.PlayerMgr().GetPlayerDataByRoleId(plot->owner);
        ASSERT_TRUE(owner) << "square " << plot->id << " belongs to nobody in the game";
        EXPECT_EQ(std::count(owner->plots.begin(), owner->plots.end(), plot->id), 1);
    }
}

}  // namespace Zantor
