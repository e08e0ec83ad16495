// An amount of money that can count up and down. The pieces Amount and Payer have one.
//
//     cash->Show(player->cash);
//     cash->CountTo(player->cash + 300);
#pragma once
#include "engine/animation/Tween.h"
#include "engine/scene/Component.h"

namespace engine {
class Text;
}

namespace Zantor {

class MoneyCounter : public engine::Component {
public:
    int Shown() const { return shown_; }
    void Show(int amount);  // at once; ends a counting
    // From what it shows, and then one pulse, in which it is over. The same amount again does nothing.
    engine::Tween CountTo(int amount, double seconds = 0.5);

    engine::Text* Number() const { return number.Get(); }

    void Bind(engine::Binder& bind) override;

private:
    void Write(int amount);

    engine::Ref<engine::Text> number;
    engine::Tween counting_;
    int shown_ = 0, target_ = 0;
};

}  // namespace Zantor
