/*
 * Writes an amount of money at once, or counts to it and ends with a pulse. shown_ follows each
 * number written, while target_ holds the goal, so a second call for the same goal leaves a
 * running count alone.
 */
#include "ui/widgets/MoneyCounter.h"

#include "engine/ui/Text.h"

namespace Zantor {

ZANTOR_CLASS(MoneyCounter, "MoneyCounter");

void MoneyCounter::Show(int amount) {
    counting_.Kill();
    target_ = amount;
    number->GetTransform().SetLocalScale({1, 1, 1});
    Write(amount);
}

engine::Tween MoneyCounter::CountTo(int amount, double seconds) {
    if (amount == target_) return {};
    // Ends a running count where it stands and undoes a half-done pulse. It also sets target_ to
    // the shown number, so the new goal has to be stored after it.
    Show(shown_);
    target_ = amount;
    using engine::Ease, engine::Tween;
    engine::Transform& transform = number->GetTransform();
    engine::Sequence counting;
    counting.Append(Tween::Of<&MoneyCounter::shown_, &MoneyCounter::Write>(*this, amount, seconds)
                        .SetEase(Ease::OutQuad));
    counting.Append(Tween::Scale(transform, 1.15f, 0.12).SetEase(Ease::OutQuad));
    counting.Append(Tween::Scale(transform, 1, 0.18).SetEase(Ease::OutQuad));
    return counting_ = counting.SetTarget(*this);
}

void MoneyCounter::Write(int amount) {
    shown_ = amount;
    number->SetText(std::to_string(amount));
}

void MoneyCounter::Bind(engine::Binder& bind) {
    bind("number", number);
}

}  // namespace Zantor
