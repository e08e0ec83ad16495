#include "simulator/window/Fixtures.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Clock.h"
#include "engine/ui/Image.h"
#include "engine/ui/Input.h"
#include "engine/ui/Text.h"

namespace simulator {

using namespace engine;
using Zantor::Protocol::ChargerStatus;

// Squares

void TableSquare::Bind(Binder& bind) {
    bind("rim", rim_);
    bind("inside", inside_);
    bind("picture", picture_);
    bind("caption", caption_);
    bind("lights", lights_);
}

void TableSquare::SetTitle(const std::string& name, float fontSize, const std::shared_ptr<Sprite>& icon) {
    constexpr float Room = 169, IconRoom = 51;
    picture_->Object().SetActive(icon != nullptr);
    if (icon) picture_->SetSprite(icon);
    caption_->SetText(name);
    caption_->SetFontSize(fontSize);
    const float room = icon ? Room - IconRoom : Room;
    if (const float width = caption_->PreferredWidth(); width > room)
        caption_->SetFontSize(fontSize * room / width);
}

void TableSquare::OnUpdate() {
    const TableView& view = Screen().View();
    const int square = Object().SiblingIndex();
    const Rgb color = view.Seen(square);
    Shine(*rim_, color);
    Shine(*inside_, color);
    if (const Color& full = inside_->Color(); full.a > 0) {
        auto pale = [](float channel) { return 0.3f * channel + 0.7f; };
        inside_->SetColor({pale(full.r), pale(full.g), pale(full.b), full.a});
    }
    for (std::size_t i = 0; i < lights_.size(); ++i)
        Shine(*lights_[i], view.Seen(PropertyBegin + square * PropertiesPerSquare + static_cast<int>(i)));

    // It comes a little towards the piece that is held above it.
    const float size = GetTransform().LocalScale().x, wanted = Screen().aimedAt == square ? 1.07f : 1;
    if (std::abs(size - wanted) < 0.001f) return;
    const float next = size + (wanted - size) * std::min(Clock::UnscaledDelta() * 16, 1.0f);
    GetTransform().SetLocalScale({next, next, 1});
}

// Buttons

void TableButtons::Bind(Binder& bind) {
    bind("row", row_);
    bind("both", both_);
}

void TableButtons::OnPress(const PointerEvent& event) {
    touched_ = event.hit == both_.Get() ? 0b101 : 0;
    for (SceneObject* button : row_->Children())
        if (event.hit->IsBelow(*button)) touched_ = 1 << button->SiblingIndex();
}

void TableButtons::OnUpdate() {
    int held = touched_;
    const Input& input = Input::Of(Object().GetScene());
    for (int i = 0; i < 3; ++i) {
        const auto key = static_cast<KeyCode>(static_cast<int>(KeyCode::Digit1) + i);
        if (input.KeyHeld(key) || input.KeyPressed(key)) held |= 1 << i;  // a tap may be over already
    }
    if (held == held_) return;
    held_ = held;
    Screen().With([&](Table& table) { table.HoldButtons(held); });
}

void TableButton::Bind(Binder& bind) {
    bind("cap", cap_);
    bind("glow", glow_);
    bind("dark", dark_);
}

void TableButton::OnUpdate() {
    constexpr float ShortestTime = 0.1f, Depth = 9;
    const int number = Object().SiblingIndex();
    shownFor_ -= Clock::UnscaledDelta();
    if (Screen().View().buttonsHeld >> number & 1) shownFor_ = ShortestTime;
    const float wanted = shownFor_ > 0 ? 1 : 0;
    pressed_ += (wanted - pressed_) * std::min(Clock::UnscaledDelta() * 40, 1.0f);
    if (std::abs(pressed_ - wanted) < 0.01f) pressed_ = wanted;
    cap_->GetTransform().SetAnchoredPosition({0, -Depth * pressed_});
    const float size = 1 - 0.08f * pressed_;
    cap_->GetTransform().SetLocalScale({size, size, 1});

    Shine(*glow_, Screen().View().Seen(ButtonBegin + number));
    const Color& lit = glow_->Color();
    const float shade = 1 - 0.2f * pressed_;
    auto mixed = [&](float from, float to) { return shade * std::lerp(from, to, lit.a); };
    const Color shown{mixed(dark_.r, lit.r), mixed(dark_.g, lit.g), mixed(dark_.b, lit.b), 1};
    if (cap_->Color() != shown) cap_->SetColor(shown);
}

// Charger

void TableCharger::Bind(Binder& bind) {
    bind("ring", ring_);
    bind("battery", battery_);
    bind("level", level_);
    bind("charging", charging_);
    bind("broken", broken_);
}

void TableCharger::OnUpdate() {
    const TableView& view = Screen().View();
    const TableView::Thing* charged = nullptr;
    for (auto& piece : view.pieces)
        if (piece.place == Place::Charger) charged = &piece;
    for (auto& die : view.dice)
        if (die.place == Place::Charger) charged = &die;

    const bool broken =
        view.charger == ChargerStatus::STALLED || view.charger == ChargerStatus::SHORT_CIRCUIT;
    const bool charging = charged && !broken;
    Color color{0, 0, 0, 0};
    if (broken) color = broken_;
    if (charging) {
        const auto swing = static_cast<float>(std::sin(Clock::UnscaledTime() * 3));
        color = charging_.WithAlpha(charged->battery < 100 ? 0.8f + 0.2f * swing : 1);
    }
    if (ring_->Color() != color) ring_->SetColor(color);

    battery_->Object().SetActive(charging);
    const bool known = charged && charged->battery <= 100;
    const std::string level = known ? std::to_string(charged->battery) + "%" : "";
    if (level_->GetText() != level) level_->SetText(level);
}

// Throws

void TableFaces::Bind(Binder& bind) {
    bind("marks", marks_);
    bind.Method("Choose", [this](const std::string& face) { Choose(std::stoi(face)); });
}

void TableFaces::Choose(int face) {
    if (first_ == 0)
        first_ = face;
    else
        Throw(face);
}

// A die that still charges stays where it is.
void TableFaces::Throw(int secondFace) {
    constexpr int Charged = 90;  // percent: the app asks for no more
    const int faces[DieCount] = {std::exchange(first_, 0), secondFace};
    const auto& dice = Screen().View().dice;
    Screen().With([&](Table& table) {
        for (int i = 0; i < DieCount; ++i) {
            const auto& die = dice[static_cast<std::size_t>(i)];
            const bool charged = die.place == Place::Charger && die.battery >= Charged;
            if (die.place == Place::Away || charged) table.ThrowOne(i, faces[i]);
        }
    });
}

void TableFaces::OnUpdate() {
    for (std::size_t i = 0; i < marks_.size(); ++i)
        marks_[i]->Object().SetActive(static_cast<int>(i) + 1 == first_);
}

ZANTOR_CLASS(TableSquare, "TableSquare");
ZANTOR_CLASS(TableButtons, "TableButtons");
ZANTOR_CLASS(TableButton, "TableButton");
ZANTOR_CLASS(TableCharger, "TableCharger");
ZANTOR_CLASS(TableFaces, "TableFaces");

}  // namespace simulator
