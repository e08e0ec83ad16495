// The sign above money that changes hands: a title, and under it an amount or some words. It prints a receipt
// about a payer who is short of cash. The piece of the same name.
//
//     sign->SetTitle(param->title);
//     sign->ShowAmount(0, false)->CountTo(600);
//     sign->Print(Localization::GetText("UIGiveMoney.text02"), false);
#pragma once
#include <string>

#include "engine/core/Vectors.h"
#include "engine/scene/Component.h"

namespace engine {
class Text;
}

namespace Zantor {

class MoneyCounter;

class MoneySign : public engine::Component {
public:
    engine::Color color;  // of an amount that can be paid

    void SetTitle(const std::string& text);
    MoneyCounter* ShowAmount(int amount, bool isTooMuch);
    void ShowWords(const std::string& text, const engine::Color& textColor);
    void ShowNothing();

    void Print(const std::string& text, bool isBad);  // it comes out slowly, from under the sign
    void TearOff();

    void Bind(engine::Binder& bind) override;

private:
    engine::Ref<engine::Text> title, words, receiptText;
    engine::Ref<MoneyCounter> count;
    engine::Ref<engine::SceneObject> receipt;
};

}  // namespace Zantor
