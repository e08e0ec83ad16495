#include "engine/animation/SkeletonData.h"
#include "engine/animation/SkeletonGraphic.h"
#include "engine/media/AudioSource.h"
#include "foundation/sound/SoundMgr.h"
#include "PanelTest.h"
#include "ui/panels/cards/UICardSpinePresentation.h"
#include "ui/panels/cards/UIDogParam.h"
#include "ui/panels/cards/UIMagicParam.h"
#include "ui/panels/cards/UIQiangMaiAnimParam.h"

namespace Zantor {
namespace {

const std::string Name = "UICardSpinePresentation";

class CardPresentationPanel : public PanelTest {
protected:
    int answers = 0;

    CardPresentationPanel() { SoundMgr::Instance()->Init(); }

    // Seconds until the panel is gone; more than the limit when it stays.
    double ShownFor(const std::string& panel, double limit = 12) {
        const double start = engine::Clock::Time();
        StepUntil(limit, [&] { return !Panels().IsLoadingOrActive(panel); });
        return engine::Clock::Time() - start;
    }
    // Goes on when the card would.
    double Show(const std::shared_ptr<UICardSpinePresentationParam>& param, const std::string& panel = Name) {
        param->onClose = [this, panel] {
            ++answers;
            EXPECT_FALSE(Panels().IsActive(panel));
        };
        Panels().ShowPanel(panel, param);
        return ShownFor(panel);
    }
    static std::shared_ptr<UICardSpinePresentationParam> Card(int id) {
        auto param = std::make_shared<UICardSpinePresentationParam>();
        param->cardType = static_cast<CardType>(id);
        return param;
    }

    // A figure without pictures, with these animations, and a record that plays it.
    static void AddFigure(const std::string& animations) {
        const std::string json =
            R"({"parts": [{"name": "stage", "joint": [0, 0]}], "animations": {)" + animations + "}}";
        engine::Catalogue::Add("Assets/figure.asset", engine::SkeletonData::Parse(json, nullptr));
    }
    static void AddRecord(CardPresentation record) {
        record.skeletonData = "Assets/figure.asset";
        record.cardType = CardType::Copy;
        auto asset = std::make_shared<CardPresentationAsset>();
        asset->presentation = std::move(record);
        engine::Catalogue::Add(CardPresentationAsset::Address(CardType::Copy, false), asset);
    }
    static std::size_t SoundsPlaying() {
        std::size_t playing = 0;
        for (auto* source : SoundMgr::Instance()->Object().GetAllInChildren<engine::AudioSource>())
            playing += source->IsPlaying();
        return playing;
    }
};

TEST_F(CardPresentationPanel, GoesOnWhenPictureAndSoundHaveEnded) {
    for (int card : {1, 4, 8, 47, 1002}) {
        answers = 0;
        const double seconds = Show(Card(card));
        EXPECT_GT(seconds, 2.3) << card;
        EXPECT_LT(seconds, 4) << card;
        EXPECT_EQ(answers, 1) << card;
        EXPECT_EQ(SoundsPlaying(), 0) << card;
    }
    EXPECT_TRUE(HasLogged("card=1002,")) << "ultimates have a number only";
    UICardSpinePresentation::Show(CardType::Wish, nullptr);
    EXPECT_TRUE(Panels().IsLoadingOrActive(UICardSpinePresentation::WishPanel));
    EXPECT_GT(ShownFor(UICardSpinePresentation::WishPanel), 2.5);
}

// The board draws the destination meanwhile.
TEST_F(CardPresentationPanel, TeleportingWaitsForTheLights) {
    auto param = Card(33);
    param->teleportCandidateSquares = {3, 9, 40};
    Panels().ShowPanel(Name, param);
    EXPECT_TRUE(StepUntil(1, [] { return AdventureBoardLights::Active(); }));
    EXPECT_GT(ShownFor(Name), 3);
    EXPECT_FALSE(AdventureBoardLights::Active());
}

TEST_F(CardPresentationPanel, TheSoundHoldsItOpen) {
    AddFigure(R"("short": {"seconds": 0.5})");
    AddRecord({.animationName = "short", .soundPath = "Assets/Sounds/short/copy.wav"});
    const double sound =
        engine::Catalogue::Load<engine::AudioClip>("Assets/Sounds/short/copy.wav").Result()->Length();
    EXPECT_NEAR(Show(Card(54)), sound, 0.15);
}

TEST_F(CardPresentationPanel, WhatIsMissingOnlySkipsThePicture) {
    auto chase = Card(37);
    chase->chasingRoleId = chase->chasedRoleId = 2;
    AddFigure(R"("other": {"seconds": 3})");
    AddRecord({.animationName = "none"});
    for (const auto& param : {Card(9), Card(54), chase}) {
        answers = 0;
        ExpectLog("[卡牌动画] 缺少");
        if (param->cardType == CardType::PlotDown) ExpectLog("Card_9");
        EXPECT_LT(Show(param), 0.5);
        EXPECT_EQ(answers, 1);
    }
}

TEST_F(CardPresentationPanel, PlaysWhatFollows) {
    AddFigure(
        R"("first": {"seconds": 1, "events": [{"time": 0.4, "name": "go", "text": "now"}]}, "second": {"seconds": 1})");
    struct Case {
        std::vector<std::string> following, cues;
        double seconds;
        const char* log;
    } const cases[] = {
        {{"second"}, {}, 2, nullptr},
        {{"second"}, {"now"}, 1.4, nullptr},
        {{"second"}, {"never"}, 2, "缺少衔接事件 never"},
        {{"missing", "second"}, {}, 2, "后续动画 missing"},
    };
    for (const Case& c : cases) {
        if (c.log) ExpectLog(c.log);
        AddRecord({.animationName = "first",
                   .followingAnimations = c.following,
                   .followingAnimationStartCues = c.cues});
        EXPECT_NEAR(Show(Card(54)), c.seconds, 0.15);
    }
}

// An event that comes again has a sound for each time, or none; both languages share them.
TEST_F(CardPresentationPanel, HearsItsEvents) {
    AddFigure(R"("hits": {"seconds": 4, "events": [
        {"time": 0.5, "name": "sfx", "text": "hit", "number": 1}, {"time": 1, "name": "x", "text": "hit", "number": 1},
        {"time": 1.5, "name": "sfx", "text": "hit", "number": 1}, {"time": 2.5, "name": "sfx", "text": "hit", "number": 1}]})");
    const char* tick = "Assets/Sounds/short/diceStop.mp3";
    AddRecord({.animationName = "plain",
               .englishAnimationName = "hits",
               .eventSounds = {
                   {"plain", "hit", 1, 0, tick}, {"plain", "hit", 1, 2, tick}, {"hits", "hit", 1, 1, tick}}});
    Localization::SetLanguage(TextLanguage::EN);
    Panels().ShowPanel(Name, Card(54));
    StepUntil(1, [] { return Panels().IsActive(Name); });
    const auto* spine = Panels().GetPanel(Name)->Object().GetInChildren<engine::SkeletonGraphic>(true);
    StepUntil(1, [&] { return spine->Tracks().Current(0) != nullptr; });
    for (auto [second, sounds] : {std::pair(0.4, 0), {0.6, 1}, {1.1, 0}, {1.6, 0}, {2.6, 1}}) {
        StepUntil(2, [&] { return spine->Tracks().Current(0)->TrackTime() >= second; });
        EXPECT_EQ(SoundsPlaying(), sounds) << second;
    }
    Panels().ClosePanel(Name);
    EXPECT_EQ(SoundsPlaying(), 0);
}

TEST_F(CardPresentationPanel, AnswersWhoComesWhileItStillLoads) {
    Panels().ShowPanel(Name, Card(1));
    int late = 0;
    UICardSpinePresentation::Show(CardType::WuGui, [&] { ++late; });
    StepFor(0.2);
    EXPECT_EQ(late, 1);
    EXPECT_TRUE(Panels().IsLoadingOrActive(Name));
}

TEST_F(CardPresentationPanel, ClosedEarlyItIsSilentAndAnswersOnce) {
    auto param = Card(5);
    param->onClose = [this] { ++answers; };
    Panels().ShowPanel(Name, param);
    StepFor(0.6);
    EXPECT_GT(SoundsPlaying(), 0);
    Panels().ShowPanel(Name, Card(6));  // anew: the first one is not answered
    StepFor(0.3);
    Panels().ClosePanel(Name);
    StepFor(3);
    EXPECT_EQ(answers, 0);
    EXPECT_EQ(SoundsPlaying(), 0);
}

TEST_F(CardPresentationPanel, PreparesTenWhileLoading) {
    engine::RoutineHandle loading = GameUIMgr::Instance()->StartRoutine(Panels().PrewarmCardPresentations());
    EXPECT_TRUE(StepUntil(10, [&] { return !loading.IsRunning(); }));
    EXPECT_EQ(Panels().cardPresentationCache.size(), 10);
    EXPECT_TRUE(HasLogged("selected=10, ready=10"));
}

TEST(CardPresentation, NamesTheChase) {
    struct Case {
        int chaser, chased;
        const char* animation;
    } const cases[] = {
        {1, 3, "chase_frog_octopus"}, {4, 2, "chase_rabbit_duck"}, {2, 2, ""}, {0, 1, ""}, {1, 5, ""}};
    for (const Case& c : cases)
        EXPECT_EQ(UICardSpinePresentation::GetChaseAnimationName(c.chaser, c.chased), c.animation);
}

TEST(CardPresentation, FitsIntoThePanel) {
    engine::Scene scene("test");
    engine::SceneObject& panel = scene.CreateRect("panel");
    panel.GetTransform().SetSize({2400, 1080});
    auto& spine = scene.CreateRect("spine", &panel).Add<engine::SkeletonGraphic>();
    // 400 x 200, standing on its lower left corner.
    spine.SetData(engine::SkeletonData::Parse(
        R"({"stands": [0, 200], "parts": [{"name": "a", "box": [0, 0, 400, 200]}]})", [](auto& file) {
            return engine::Sprite::FromTexture(
                engine::Texture::FromPixels(1, 1, std::vector<std::uint8_t>(4, 255)), file);
        }));
    UICardSpinePresentation::FitSpineToPanel(&spine, panel.GetTransform());
    EXPECT_FLOAT_EQ(spine.GetTransform().LocalScale().x, 5.4f);
    EXPECT_EQ(spine.GetTransform().AnchoredPosition(), engine::Vector2(-1080, -540));
}

TEST_F(CardPresentationPanel, AlertsLastAsLongAsTheyMust) {
    struct Case {
        const char* panel;
        std::shared_ptr<ClosingParam> param;
        double atLeast, atMost;
    } const cases[] = {{"UIMagic", std::make_shared<UIMagicParam>(), 3.6, 3.7},
                       {"UIDog", std::make_shared<UIDogParam>(), 4.08, 4.2},
                       {"UIQiangMaiAnim", std::make_shared<UIQiangMaiAnimParam>(), 1.6, 3}};
    for (const Case& c : cases) {
        answers = 0;
        c.param->onClose = [this] { ++answers; };
        Panels().ShowPanel(c.panel, c.param);
        const double seconds = ShownFor(c.panel);
        EXPECT_GE(seconds, c.atLeast) << c.panel;
        EXPECT_LE(seconds, c.atMost) << c.panel;
        EXPECT_EQ(answers, 1) << c.panel;
        EXPECT_EQ(SoundsPlaying(), 0) << c.panel;
    }
}

TEST_F(CardPresentationPanel, AlertsWithoutAPictureStillGoOn) {
    AddTemplate("UIDog", R"(<UIDog.Canvas><Skeleton name="spine"/></UIDog.Canvas>)");
    AddTemplate("UIQiangMaiAnim",
                R"(<UIQiangMaiAnim.Canvas><Skeleton name="spine"/></UIQiangMaiAnim.Canvas>)");
    ExpectLog("[宠物卡] 缺少 alert 动画");
    ExpectLog("[强买动画] 缺少动画 stamp");
    Panels().ShowPanel("UIDog", std::make_shared<UIDogParam>());
    EXPECT_NEAR(ShownFor("UIDog"), 4.081, 0.05);
    auto stamp = std::make_shared<UIQiangMaiAnimParam>();
    stamp->onClose = [this] { ++answers; };
    Panels().ShowPanel("UIQiangMaiAnim", stamp);
    EXPECT_EQ(answers, 1);
}

}  // namespace
}  // namespace Zantor
