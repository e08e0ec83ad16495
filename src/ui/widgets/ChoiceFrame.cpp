#include "ui/widgets/ChoiceFrame.h"

#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

ZANTOR_CLASS(ChoiceFrame, "ChoiceFrame");

void ChoiceFrame::Ask(const std::shared_ptr<PlayerData>& player, const std::string& text) {
    asker->SetPlayerData(player, RoleSpineAnimation::Idle);
    Say(text);
}

// Long words are smaller, so that the bubble, which grows with them, stays on the screen.
void ChoiceFrame::Say(const std::string& text) {
    question->SetText(text);
    engine::Layout::RebuildNow(*question->Object().Parent());
    const float width = question->GetTransform().Size().x;
    for (const float size : {60.0f, 48.0f, 40.0f, 34.0f}) {
        question->SetFontSize(size);
        if (question->PreferredHeight(width) <= tallest) break;
    }
}

void ChoiceFrame::Bind(engine::Binder& bind) {
    bind("asker", asker);
    bind("question", question);
    bind("tallest", tallest);
}

}  // namespace Zantor
