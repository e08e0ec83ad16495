/*
 * Sets up the dice views once and then keeps them moving through two endless routines. One throws
 * the pair of main dice, the other rolls the single die in its slot and turns it back into a
 * question mark. The routines start last, because they use views that must be initialized by then.
 * The question dice and charging dice are only set up here.
 */
#include "dice_view/DiceGallery.h"

#include "dice_view/views/LuckyWheelDice3DView.h"
#include "dice_view/views/TestDiceItem.h"
#include "engine/animation/SkeletonGraphic.h"
#include "engine/ui/Image.h"

namespace Zantor {
namespace {
ZANTOR_CLASS(DiceGallery, "DiceGallery");
}

void DiceGallery::Bind(engine::Binder& bind) {
    bind("mainDicePrefab", mainDicePrefab);
    bind("mainBlackDicePrefab", mainBlackDicePrefab);
    bind("questionDiceAssets", questionDiceAssets);
    bind("rollingState", rollingState);
    bind("result1", result1);
    bind("result2", result2);
    bind("question1", question1);
    bind("question2", question2);
    bind("slot", slot);
    bind("charging", charging);
}

void DiceGallery::OnStarted() {
    mainDice = &Object().Add<MainUIDice3DView>();
    mainDice->Initialize(mainDicePrefab, mainBlackDicePrefab, *rollingState, *result1, *result2);
    Object().Add<MainUIQuestionDice3DView>().Initialize(questionDiceAssets, question1, question2);
    oneDie = &Object().Add<LuckyWheelDice3DView>();
    oneDie->Initialize(mainBlackDicePrefab, slot);
    charging[0]->BindChargingDice(0, 40);
    charging[1]->BindChargingDice(1, 80);
    charging[1]->CompleteCharging(nullptr);
    StartRoutine(ThrowAgainAndAgain());
    StartRoutine(StopAgainAndAgain());
}

engine::Routine DiceGallery::ThrowAgainAndAgain() {
    // face % 6 + 1 is the next face, with 1 after 6. The pair shows 5 and 6, then 6 and 1, then 1
    // and 2.
    for (int face = 5;; face = face % 6 + 1) {
        mainDice->SetTraceContext("gallery");
        mainDice->StartRolling();
        co_await engine::Seconds(0.6);
        mainDice->PlayReleased();
        co_await engine::Seconds(0.4);
        mainDice->StopAt(face, face % 6 + 1, 0.7f, nullptr);
        co_await engine::Seconds(2);
    }
}

engine::Routine DiceGallery::StopAgainAndAgain() {
    for (int face = 1;; face = face % 6 + 1) {
        // The slot's own picture is off while the die rolls and stops, and comes back together
        // with the question mark.
        slot->Get<engine::Image>()->SetEnabled(false);
        oneDie->StartRolling();
        co_await engine::Seconds(0.8);
        oneDie->StopAt(face, 1);
        co_await engine::Seconds(1.4);
        oneDie->ShowQuestion();
        slot->Get<engine::Image>()->SetEnabled(true);
        co_await engine::Seconds(0.3);
    }
}

}  // namespace Zantor
