// Notices say one thing and go by themselves; the game waits for each of them.
#include "engine/core/Clock.h"
#include "foundation/Localization.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerMgr.h"
#include "PanelTest.h"
#include "samples/PanelSamples.h"
#include "ui/panels/property/UIAllTipsParam.h"
#include "ui/panels/property/UIGoBrokeParam.h"
#include "ui/panels/property/UITipsParam.h"
#include "ui/panels/property/UUIPriceUpParam.h"

namespace Zantor {
namespace {

class Notices : public PanelTest {
protected:
    Notices() { sample.StartGame(); }

    // How long it stays open, in seconds of game time.
    template <class Param>
    double Show(const std::string& panel, std::shared_ptr<Param> param) {
        param->onClose = [this] { ++answers; };
        const double opened = engine::Clock::Time();
        Panels().ShowPanel(panel, param);
        EXPECT_TRUE(StepUntil(10, [&] { return !Panels().IsActive(panel); }));
        return engine::Clock::Time() - opened;
    }

    PanelSample sample;
    int answers = 0;
};

TEST_F(Notices, StayAsLongAsTheyAreRead) {
    auto tip = std::make_shared<UITipsParam>();
    tip->tips = "news";
    tip->playerData = sample.Player();
    for (const char* panel : {"UIGoodTips", "UIBadTips"}) EXPECT_NEAR(Show(panel, tip), 2, 0.1) << panel;
    EXPECT_NEAR(Show("UIPriceUp", std::make_shared<UUIPriceUpParam>()), 2, 0.1);
    auto storm = std::make_shared<UIAllTipsParam>();
    storm->durationSeconds = 4 / 3.f;
    EXPECT_NEAR(Show("UIAllBadTips", storm), 4 / 3.0, 0.1);
    EXPECT_EQ(answers, 4);
}

TEST_F(Notices, AReplacedOneIsAnsweredFirst) {
    std::string heard;
    auto make = [&](const std::string& name) {
        auto param = std::make_shared<UIAllTipsParam>();
        param->onHide = [&heard, name] { heard += name + " hidden, "; };
        param->onClose = [&heard, name] { heard += name + " answered, "; };
        return param;
    };
    Panels().ShowPanel("UIAllBadTips", make("first"));
    StepFor(0.5);
    Panels().ShowPanel("UIAllBadTips", make("second"));
    EXPECT_EQ(heard, "first hidden, first answered, ");
    StepFor(1.8);
    EXPECT_TRUE(Panels().IsActive("UIAllBadTips")) << "the first one's end closes nothing";
    StepFor(0.5);
    EXPECT_EQ(heard, "first hidden, first answered, second hidden, second answered, ");
}

TEST_F(Notices, WhoIsBrokeLeavesAlsoWhileTheGameStandsStill) {
    const std::size_t players = GameControlMgr::Instance()->PlayerMgr().PlayerDatas().size();
    auto param = std::make_shared<UIGoBrokeParam>();
    param->playerData = sample.Other();
    engine::Clock::SetScale(0);
    Panels().ShowPanel("UIGoBroke", param);
    StepFor(1.8);
    EXPECT_TRUE(Panels().IsActive("UIGoBroke"));
    StepFor(0.4);
    engine::Clock::SetScale(1);
    EXPECT_FALSE(Panels().IsActive("UIGoBroke"));
    EXPECT_EQ(GameControlMgr::Instance()->PlayerMgr().PlayerDatas().size(), players - 1);
}

}  // namespace
}  // namespace Zantor
