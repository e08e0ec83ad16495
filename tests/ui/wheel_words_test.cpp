// Where the words on the lucky wheel's panel stand.
#include "engine/scene/Scene.h"
#include "engine/ui/Template.h"
#include "engine/ui/Text.h"
#include "foundation/Localization.h"
#include "support/Harness.h"

namespace Zantor {
namespace {

class WheelWordsTest : public engine::EngineTest {
protected:
    // The language is global and would otherwise reach the tests that follow.
    ~WheelWordsTest() override { Localization::SetLanguage(TextLanguage::CN); }
};

TEST_F(WheelWordsTest, HangUnderTheTitleInChineseOnly) {
    Localization::SetLanguage(TextLanguage::EN);
    engine::SceneObject& panel = *engine::Template::Parse(R"(
        <Node name="panel" size="1000 1000">
            <Node name="headline" center="500 100" size="400 100"/>
            <Text.UIWheelPromptLayout name="words" at="100 300" size="200 80" title="headline" chineseTitleGap="30" align="Right"/>
        </Node>)",
                                                          "panel")
                                      ->Instantiate(engine::Scene::App());
    engine::Transform &title = panel.Find("headline")->GetTransform(),
                      &words = panel.Find("words")->GetTransform();
    const auto& text = *panel.Find("words")->Get<engine::Text>();
    const engine::Vector2 drawn = words.AnchoredPosition();
    Step();
    // In English the layout leaves the words where the template put them.
    EXPECT_EQ(words.AnchoredPosition(), drawn);

    // Both are measured from the panel's middle.
    Localization::SetLanguage(TextLanguage::CN);
    // The title's middle is 400 above the panel's and its lower edge 50 below that, at 350. Take
    // off the gap of 30 and half the words' height, 40, and their middle is at 280. No step comes
    // before this: a new language takes effect at once.
    EXPECT_EQ(engine::Vector2(words.LocalPosition()), engine::Vector2(0, 350 - 30 - 40));
    EXPECT_EQ(text.Alignment(), engine::TextAlignment::TopRight);
    title.SetLocalPosition({50, 300, 0});
    Step();
    // A title that moves is followed after a step, sideways too: its lower edge is now at 250.
    EXPECT_EQ(engine::Vector2(words.LocalPosition()), engine::Vector2(50, 250 - 30 - 40));

    Localization::SetLanguage(TextLanguage::EN);
    // Both the place and the alignment return to what the template gave.
    EXPECT_EQ(words.AnchoredPosition(), drawn);
    EXPECT_EQ(text.Alignment(), engine::TextAlignment::Right);
}

}  // namespace
}  // namespace Zantor
