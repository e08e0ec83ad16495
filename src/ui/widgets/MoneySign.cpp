/*
 * Switches a sign between an amount, some words and nothing, and slides a receipt out of it. The
 * amount and the words share one place, so showing one hides the other. The receipt is independent
 * of both and stays until TearOff or the next Print.
 */
#include "ui/widgets/MoneySign.h"

#include "engine/animation/Tween.h"
#include "engine/ui/Text.h"
#include "foundation/config/GameConst.h"
#include "ui/widgets/MoneyCounter.h"

namespace Zantor {

ZANTOR_CLASS(MoneySign, "MoneySign");

namespace {
constexpr float ReceiptLength = 167;
}

void MoneySign::Bind(engine::Binder& bind) {
    bind("color", color);
    bind("title", title);
    bind("count", count);
    bind("words", words);
    bind("receipt", receipt);
    bind("receiptText", receiptText);
}

void MoneySign::SetTitle(const std::string& text) {
    title->SetText(text);
}

// Hands back the counter, so that the caller can go on counting from the amount just written.
MoneyCounter* MoneySign::ShowAmount(int amount, bool isTooMuch) {
    words->Object().SetActive(false);
    count->Object().SetActive(true);
    count->Show(amount);
    // This red is a dark one: on the dark sign it needs a light edge.
    count->Number()->SetColor(isTooMuch ? GameConst::HexToColor("#B82500") : color);
    // A width of 0 takes away the edge that an earlier amount may have left.
    count->Number()->SetOutline(isTooMuch ? 5 : 0, GameConst::HexToColor("#FFF4DC"));
    return count.Get();
}

void MoneySign::ShowWords(const std::string& text, const engine::Color& textColor) {
    count->Object().SetActive(false);
    words->Object().SetActive(true);
    words->SetText(text);
    words->SetColor(textColor);
}

void MoneySign::ShowNothing() {
    count->Object().SetActive(false);
    words->Object().SetActive(false);
}

void MoneySign::Print(const std::string& text, bool isBad) {
    // Puts the paper back to y = 0 first, so each receipt slides from 0 to -167, however far the
    // last one got.
    TearOff();
    receiptText->SetText(text);
    receiptText->SetColor(GameConst::HexToColor(isBad ? "#B82500" : "#1B1538"));
    receipt->SetActive(true);
    engine::Transform& paper = receipt->GetTransform();
    engine::Tween::MoveAnchoredY(paper, paper.AnchoredPosition().y - ReceiptLength, 1);
}

void MoneySign::TearOff() {
    receipt->SetActive(false);
    engine::Transform& paper = receipt->GetTransform();
    // The slide has to end before the paper is put back, or it would go on moving it.
    engine::Tween::KillOn(paper);
    paper.SetAnchoredPosition({paper.AnchoredPosition().x, 0});
}

}  // namespace Zantor
