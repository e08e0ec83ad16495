// Who has taken the board's lights for a while. The presentations set this, and everything that writes lights
// asks it: while somebody owns lights, the colours of all others are remembered but not sent. An owner writes
// through a scope of LedTransport.
#pragma once
#include <set>

namespace Zantor {

// A light show that has all squares.
struct LedSquaresOwner {
    bool Active = false;
    int WriteDepth = 0;  // above 0 while it writes itself
    bool BlocksBackgroundWrite(int led) const;
};

class LedBoardOwners {
public:
    static inline bool FreezeHailActive = false;         // the squares
    static inline bool MysteryConsortiumActive = false;  // the squares, and the properties but those below
    static inline std::set<int> MysteryConsortiumUpgradeSquares;
    static inline bool MysteryConsortiumKeepPropertyLights = false;  // it has no property at all
    static inline bool AlienAbductionActive = false;                 // the squares
    static inline bool SkyDeedActive = false;                        // the squares
    static inline bool ChargeConvergenceActive = false;              // the squares below
    static inline std::set<int> ChargeConvergenceSquares;
    static inline bool ChargeConvergenceIncludesProperties = false;

    // These hold no write back. Bots, pets and the duck's mines give way to them, breaths to the first two.
    static inline bool TornadoActive = false;
    static inline bool TreasureRevealActive = false;
    static inline bool PetBarrierFollowActive = false;

    static inline LedSquaresOwner WheelFill, AdventureShow;

    static bool IsFreezeHailBackgroundLight(int led);
    static bool IsMysteryConsortiumBackgroundLight(int led);
    static bool IsAlienAbductionBackgroundLight(int led);
    static bool IsSkyDeedBackgroundLight(int led);
    static bool IsChargeConvergenceBackgroundLight(int led);

    // One of the seven presentations at the top runs.
    static bool IsBoardPresentationActive() {
        return FreezeHailActive || TornadoActive || TreasureRevealActive || MysteryConsortiumActive ||
               AlienAbductionActive || SkyDeedActive || ChargeConvergenceActive;
    }
    static bool IsLightShowActive() { return WheelFill.Active || AdventureShow.Active; }
};

}  // namespace Zantor
