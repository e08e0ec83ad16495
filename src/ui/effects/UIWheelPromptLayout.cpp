/*
 * Moves a text between its English and its Chinese place and keeps a bubble round it. CacheLayout
 * has to note the place and alignment before Refresh first changes them, as RestoreEnglishLayout
 * has nothing else to go back to. Both ways end in PlaceBubble.
 */
#include "ui/effects/UIWheelPromptLayout.h"

#include "foundation/Localization.h"

namespace Zantor {

ZANTOR_CLASS(UIWheelPromptLayout, "UIWheelPromptLayout");

using engine::TextAlignment;
using engine::Vector2;

namespace {

constexpr Vector2 BubbleAir{68, 41};  // around the words, with the room for its shadow
constexpr Vector2 BubbleLip{0, 3};    // makes its face begin a little higher

// In the space of the parent: the middle of its lower edge, 0, or of its upper one, 1.
Vector2 EdgeOf(const engine::Transform& transform, float height, const engine::Transform& parent) {
    const engine::Rect rect = transform.LocalRect();
    return parent.ToLocal(transform.ToWorld({rect.Center().x, rect.y + rect.height * height, 0}));
}

TextAlignment AtTop(TextAlignment alignment) {
    // Counts on three alignments to a row with the top row first: 7 becomes 1, the same column at
    // the top.
    return static_cast<TextAlignment>(static_cast<int>(alignment) % 3);
}

}  // namespace

void UIWheelPromptLayout::Bind(engine::Binder& bind) {
    bind("title", title);
    bind("chineseTitleGap", chineseTitleGap);
    bind.Optional("bubble", bubble);
}

void UIWheelPromptLayout::CacheLayout() {
    // A text that is set means that its layout is noted; noting it again could take the Chinese
    // place for the English one.
    if (text) return;
    text = Object().Get<engine::Text>();
    if (!text) return;
    englishPosition = GetTransform().AnchoredPosition();
    englishAlignment = text->Alignment();
}

void UIWheelPromptLayout::OnCreated() {
    CacheLayout();
}

void UIWheelPromptLayout::OnEnabled() {
    CacheLayout();
    listening = Localization::AddLanguageChanged([this] { Refresh(); });
    Refresh();
}

void UIWheelPromptLayout::OnDisabled() {
    Localization::RemoveLanguageChanged(listening);
    RestoreEnglishLayout();
}

void UIWheelPromptLayout::OnLateUpdate() {
    // The title can move without a word to this component, so its place is looked up in every
    // frame.
    if (Localization::Language() == TextLanguage::CN) Refresh();
}

void UIWheelPromptLayout::Refresh() {
    if (Localization::Language() == TextLanguage::EN) return RestoreEnglishLayout();
    if (!title || !text || !Object().Parent()) return;
    const engine::Transform& parent = Object().Parent()->GetTransform();
    // The way still to go, not the goal. With the title's lower edge at 200, the words' top at 150
    // and a gap of 24 it is 26, which brings the top to 176. Once there it is about 0 and nothing
    // is set.
    const Vector2 way = EdgeOf(title->GetTransform(), 0, parent) - EdgeOf(GetTransform(), 1, parent) -
                        Vector2(0, chineseTitleGap);
    if (glm::dot(way, way) > 0.0001f)
        GetTransform().SetAnchoredPosition(GetTransform().AnchoredPosition() + way);
    text->SetAlignment(AtTop(englishAlignment));
    PlaceBubble();
}

void UIWheelPromptLayout::RestoreEnglishLayout() {
    if (!text) return;
    GetTransform().SetAnchoredPosition(englishPosition);
    text->SetAlignment(englishAlignment);
    PlaceBubble();
}

void UIWheelPromptLayout::OnRectChanged() {
    PlaceBubble();
}

void UIWheelPromptLayout::PlaceBubble() {
    if (!bubble) return;
    const engine::Transform& words = GetTransform();
    engine::Transform& frame = bubble->GetTransform();
    frame.SetAnchors(words.AnchorMin(), words.AnchorMax());
    frame.SetPivot(words.Pivot());
    // The frame is larger by the air on both sides, and this shift keeps it centred for any pivot:
    // with a pivot of 1 in height it moves up by 41.
    frame.SetAnchoredPosition(words.AnchoredPosition() + (words.Pivot() - 0.5f) * 2.0f * BubbleAir -
                              BubbleLip);
    frame.SetSize(words.Size() + 2.0f * BubbleAir);
}

}  // namespace Zantor
