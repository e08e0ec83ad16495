#include "ui/widgets/ChoiceFrame.h"

#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "foundation/panels/GameUIMgr.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

ZANTOR_CLASS(ChoiceFrame, "ChoiceFrame");

void ChoiceFrame::Ask(const std::shared_ptr<PlayerData>& player, const std::string& text) {
    asker->SetPlayerData(player, RoleSpineAnimation::Idle);
    Say(text);
    OnUpdate();
}

// The news that his skill has worked shows him in the same place: he makes way for it.
void ChoiceFrame::OnUpdate() {
    who->SetActive(!GameUIMgr::Instance()->IsLoadingOrActive("UIPassiveActive"));
}

// As large as it can be without another line. The bubble grows with it, and stays on the screen.
void ChoiceFrame::Say(const std::string& text) {
    constexpr float Usual = 46, Smallest = 34;
    question->SetText(text);
    engine::Layout::RebuildNow(*question->Object().Parent());
    const auto heightAt = [&](float size) {
        question->SetFontSize(size);
        return question->PreferredHeight(question->GetTransform().Size().x);
    };
    const float usual = std::min(Usual, largest), lines = heightAt(usual) / usual;
    for (float size = largest; size >= Smallest; size -= 2) {
        const float height = heightAt(size);
        if (height <= tallest && height / size < lines + 0.5f) break;
    }
}

void ChoiceFrame::Bind(engine::Binder& bind) {
    bind("who", who);
    bind("asker", asker);
    bind("question", question);
    bind("largest", largest);
    bind("tallest", tallest);
}

}  // namespace Zantor
