// The name on a card: <Text.CardName>. In a language all names have one size, at which the longest of them
// fits.
#include <algorithm>
#include <map>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Text.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/config/ConfigTables.h"
#include "foundation/Localization.h"

namespace Zantor {
namespace {

constexpr float Largest = 48;
constexpr float NarrowerPlate = 1.11f;  // an ultimate card's name has so much less room

// As wide as so many times the font size.
float LongestName(engine::Text& text) {
    static std::map<TextLanguage, float> known;
    float& longest = known[Localization::Language()];
    if (longest > 0 || !ConfigMgr::Instance()->mCardList) return longest;
    const std::string own = text.GetText();
    for (const CardItem& card : ConfigMgr::Instance()->mCardList->Cards) {
        text.SetText(card.LocalizedName());
        const float width = text.PreferredWidth() / text.FontSize();
        longest = std::max(longest, card.level == 0 ? width * NarrowerPlate : width);
    }
    text.SetText(own);
    return longest;
}

}  // namespace

class CardName : public engine::Component {
public:
    void OnEnabled() override {
        listening_ = Localization::AddLanguageChanged([this] { Fit(); });
        Fit();
    }
    void OnDisabled() override { Localization::RemoveLanguageChanged(listening_); }

private:
    void Fit() {
        auto& text = *Object().Get<engine::Text>();
        const float longest = LongestName(text), room = text.GetTransform().Size().x;
        text.SetFontSize(longest > 0 ? std::min(Largest, room / longest) : Largest);
    }

    int listening_ = -1;
};
ZANTOR_CLASS(CardName, "CardName");

}  // namespace Zantor
