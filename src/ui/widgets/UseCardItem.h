// A card that can be chosen, in a row of them. It can't be seen nor touched until it has come in. The piece
// of the same name:
//
//     item->Init(card, index, selectedIndex);
//     item->onSelected = [this](int index) { Select(index); };      // a touch
//     item->PlayAnim();
//     item->FinishOpening(selectedIndex);                           // after item->OpeningDuration() seconds
//     item->Refresh(selectedIndex);                                 // whenever another one is selected
#pragma once
#include <algorithm>
#include <functional>

#include "engine/core/Vectors.h"
#include "engine/scene/Component.h"
#include "engine/ui/Pointer.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace Zantor {

struct CardItem;

class UseCardItem : public engine::Component, public engine::ClickReceiver {
public:
    static constexpr const char* AnimationState = "UseCardItem";

    bool IsCanUse = false;                      // false covers it, from the next refresh on
    std::function<void(int index)> onSelected;  // until it is hidden

    void Init(const CardItem* card, int itemIndex, int selectedIndex);  // without a card an empty cell
    // The most room that it may take in its row, also when it is selected.
    void ConfigureCell(float maximumWidth);
    void Refresh(int selectedIndex);
    const CardItem* Config() const { return config; }

    void PlayAnim();
    void FinishOpening(int selectedIndex);
    void StopAnim();
    float OpeningDuration() const { return openingDuration; }

    void Bind(engine::Binder& bind) override;
    void OnDisabled() override;
    void OnClick(const engine::PointerEvent& event) override;

private:
    void PrepareAnim();
    void ShowSelection(float seconds = 0);
    void Breathe();
    float HalfDuration() const { return std::max(selectedMotionHalfDuration, 0.1f); }

    engine::Ref<engine::Image> cardIcon;
    engine::Ref<engine::Text> name;
    engine::Ref<engine::SceneObject> mask, content;
    std::vector<engine::Ref<engine::SceneObject>> selectedMarks;
    float selectedScale = 1.2f;
    float selectionDuration = 0;  // seconds in which it grows and shrinks
    // The selected one floats, and grows by this part of its size and back.
    float selectedFloatHeight = 6, selectedBreathAmount = 0, selectedMotionHalfDuration = 0.8f;

    const CardItem* config = nullptr;
    int index = 0;
    float fit = 1;  // smaller in a crowded row
    float openingDuration = 0;
    bool selected = false, presentationReady = false;
};

}  // namespace Zantor
