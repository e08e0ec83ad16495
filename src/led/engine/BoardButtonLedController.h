// The lights of the board's three buttons: 0 left, 1 middle, 2 right. Whoever waits for an answer lights the
// buttons that mean something to him, and puts them out when he has it.
//
// Who set a light last while naming himself owns them all, so that a panel that closes late doesn't put out
// what a newer one has lit.
#pragma once
#include "engine/core/Vectors.h"
#include "engine/scene/Ref.h"
#include "game/GameTypes.h"

namespace Zantor {

class BoardButtonLedController {
public:
    // Dark when it isn't visible or the colour is transparent. Throws for a button that isn't there.
    static void SetLight(int buttonIndex, const engine::Color& color, bool visible = true,
                         engine::Managed* owner = nullptr);

    static void TurnOffAll();
    static void TurnOffAll(engine::Managed* owner);  // only if he owns them

    static void WriteAgain();  // to a board that has forgotten them

    static engine::Managed* CurrentOwner();  // none also when he is gone

    static RGBColor ToLedColor(const engine::Color& color);

private:
    static void TurnOffAllInternal();
};

}  // namespace Zantor
