#include "led/engine/LedBoardOwners.h"

#include "engine/core/Reset.h"
#include "led/engine/LedAddressing.h"

namespace Zantor {
namespace {

bool IsSquare(int led) {
    return LedAddressing::GetKind(led) == LedLightKind::Path;
}

bool IsSquareOrAll(int led) {
    return led == LedAddressing::All || IsSquare(led);
}

int SquareOfProperty(int led) {
    return (led - LedAddressing::PropertyBegin) / LedAddressing::PropertyGroupSize;
}

[[maybe_unused]] const bool reset = engine::Reset::Also([] {
    using Owners = LedBoardOwners;
    Owners::FreezeHailActive = Owners::MysteryConsortiumActive = Owners::AlienAbductionActive = false;
    Owners::SkyDeedActive = Owners::ChargeConvergenceActive = false;
    Owners::TornadoActive = Owners::TreasureRevealActive = Owners::PetBarrierFollowActive = false;
    Owners::MysteryConsortiumKeepPropertyLights = Owners::ChargeConvergenceIncludesProperties = false;
    Owners::MysteryConsortiumUpgradeSquares.clear();
    Owners::ChargeConvergenceSquares.clear();
    Owners::WheelFill = Owners::AdventureShow = {};
});

}  // namespace

bool LedSquaresOwner::BlocksBackgroundWrite(int led) const {
    return Active && WriteDepth == 0 && IsSquareOrAll(led);
}

bool LedBoardOwners::IsFreezeHailBackgroundLight(int led) {
    return FreezeHailActive && IsSquareOrAll(led);
}

bool LedBoardOwners::IsMysteryConsortiumBackgroundLight(int led) {
    if (!MysteryConsortiumActive) return false;
    if (IsSquareOrAll(led)) return true;
    return LedAddressing::IsPlayerColorAllowed(led) && !MysteryConsortiumKeepPropertyLights &&
           !MysteryConsortiumUpgradeSquares.contains(SquareOfProperty(led));
}

bool LedBoardOwners::IsAlienAbductionBackgroundLight(int led) {
    return AlienAbductionActive && IsSquareOrAll(led);
}

bool LedBoardOwners::IsSkyDeedBackgroundLight(int led) {
    return SkyDeedActive && IsSquareOrAll(led);
}

bool LedBoardOwners::IsChargeConvergenceBackgroundLight(int led) {
    if (!ChargeConvergenceActive) return false;
    if (led == LedAddressing::All) return true;
    return IsSquare(led) ? ChargeConvergenceSquares.contains(led)
                         : ChargeConvergenceIncludesProperties && LedAddressing::IsPlayerColorAllowed(led);
}

}  // namespace Zantor
