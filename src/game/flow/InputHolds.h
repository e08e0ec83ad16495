// Who holds the game up: a role that introduces itself in its turn, or one that is asked for its card. Until
// it is done nobody throws, uses cards or opens the menu, and bots wait. The two panels say so here, and
// everybody else asks here.
#pragma once

namespace Zantor {

class InputHolds {
public:
    static bool Any() { return IsIntroducing() || IsRoleCardAwaited(); }
    // Also for the rest of the frame in which it ended: whatever ended it does nothing else.
    static bool IsIntroducing();
    static bool IsRoleCardAwaited();

    static void BeginIntroduction();
    static void EndIntroduction();
    static void ForgetIntroduction();  // as if there had been none
    static void AwaitRoleCard(bool isAwaited);
};

}  // namespace Zantor
