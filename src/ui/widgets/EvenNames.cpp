// Gives all names in a row one size, the largest at which each of them fits: <Node.EvenNames>. Names are the
// texts below it that are called so, or as "names" says.
#include <algorithm>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Text.h"

namespace Zantor {

class EvenNames : public engine::Component {
public:
    void Bind(engine::Binder& bind) override { bind("names", names_); }
    void OnLateUpdate() override {
        std::vector<engine::Text*> texts = Object().GetAllInChildren<engine::Text>();
        std::erase_if(texts, [this](auto* text) { return text->Object().Name() != names_; });
        std::string words;
        for (auto* text : texts) words += text->GetText() + '\n';
        if (texts.empty() || words == words_) return;
        words_ = words;
        float size = texts[0]->MaxSize();
        for (auto* text : texts) {
            text->SetAutoSize(true);
            size = std::min(size, text->FontSize());
        }
        for (auto* text : texts) {
            text->SetAutoSize(false);
            text->SetFontSize(size);
        }
    }

private:
    std::string names_ = "name";
    std::string words_;  // those that have their size
};
ZANTOR_CLASS(EvenNames, "EvenNames");

}  // namespace Zantor
