// One square of the running game, as the saved game holds it. Every field below is saved under its name and
// in this order. A square's id is its position on the board.
#pragma once
#include <vector>

#include "game/GameTypes.h"

namespace Zantor {

struct PlotItem;

struct PlotData {
    static constexpr int MaxLevel = 4;

    PlotData() = default;
    explicit PlotData(int id) : id(id) {}

    int id = 0;     // square id
    int owner = 0;  // role id of the owner; 0 = unowned
    int level = 0;  // property level 0 to 4
    // the square was taken back from an owner and is unowned since; cleared by the next purchase
    bool isRecovered = false;
    std::vector<int> playerRoles;          // role ids of the pieces standing on the square, without repeats
    bool isHasDilei = false;               // a mine (DiLei) lies on the square
    int bombDuckDileiOwnerRoleId = 0;      // role id of the BombDuck whose special mine lies here; 0 = none
    bool isHasZhaYaoBao = false;           // an explosive pack lies on the square
    int bombDuckZhaYaoBaoOwnerRoleId = 0;  // kept for the file's form
    bool isHasZhaDanMaiRu = false;         // a buried time bomb; only a saved game brings one
    bool isHasLuZhang = false;             // a roadblock (LuZhang) stands on the square
    bool isHasBanDao = false;              // a trip wire (BanDao) lies on the square

    // Only a saved game brings these five.
    int teamMineRound = 0;               // rounds left of a team mine
    int teamFogRound = 0;                // rounds left of a team fog
    int teamGuidedBombTargetRoleId = 0;  // role id targeted by a guided bomb on the square; 0 = none
    int teamGuidedFogTargetRoleId = 0;   // role id targeted by a guided fog; 0 = none
    bool isHasTeamDrunkFogBomb = false;  // a drunk-fog bomb lies on the square

    int tourismSeasonRound = 0;     // rounds left of tourist season (rent doubled)
    int tourismOffSeasonRound = 0;  // rounds left of off-season (rent halved)
    int streetDoubleRound = 0;      // rounds left of street double rent
    int xieYeRound = 0;             // rounds left of XieYe

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("id", id);
        visit("owner", owner);
        visit("level", level);
        visit("isRecovered", isRecovered);
        visit("playerRoles", playerRoles);
        visit("isHasDilei", isHasDilei);
        visit("bombDuckDileiOwnerRoleId", bombDuckDileiOwnerRoleId);
        visit("isHasZhaYaoBao", isHasZhaYaoBao);
        visit("bombDuckZhaYaoBaoOwnerRoleId", bombDuckZhaYaoBaoOwnerRoleId);
        visit("isHasZhaDanMaiRu", isHasZhaDanMaiRu);
        visit("isHasLuZhang", isHasLuZhang);
        visit("isHasBanDao", isHasBanDao);
        visit("teamMineRound", teamMineRound);
        visit("teamFogRound", teamFogRound);
        visit("teamGuidedBombTargetRoleId", teamGuidedBombTargetRoleId);
        visit("teamGuidedFogTargetRoleId", teamGuidedFogTargetRoleId);
        visit("isHasTeamDrunkFogBomb", isHasTeamDrunkFogBomb);
        visit("tourismSeasonRound", tourismSeasonRound);
        visit("tourismOffSeasonRound", tourismOffSeasonRound);
        visit("streetDoubleRound", streetDoubleRound);
        visit("xieYeRound", xieYeRound);
    }

    const PlotItem* Config() const;

    void EnterPlot(int roleId);
    void LeavePlot(int roleId);
    void CleanTrap();  // every trap and timed effect; owner and level stay
    void ClearBombDuckSpecialTrap();

    bool CanUpOrDownType() const;  // a square that can be owned and raised
    bool IsHasTrap() const;
    bool HasBoardEffect() const;
    bool HasPetBarrier() const;
    bool IsHasPlaceTrap() const;
    bool IsHasNonBombDuckPlaceTrap() const;
    bool IsHasBombDuckDiLei() const { return bombDuckDileiOwnerRoleId >= 1; }
    bool IsHasBombDuckSpecialTrap() const { return IsHasBombDuckDiLei(); }
    bool CanPlaceBombDuckSpecialTrap() const { return !IsHasPlaceTrap(); }
    bool CanPlaceTrapOverBombDuckSpecial(CardType trap) const { return !IsHasNonBombDuckPlaceTrap(); }

private:
    bool HasTeamEffect() const;
};

}  // namespace Zantor
