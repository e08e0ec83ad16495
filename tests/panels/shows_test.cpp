// What cards do, shown on the screen and on the board at once.
#include "engine/animation/SkeletonData.h"
#include "engine/animation/SkeletonGraphic.h"
#include "engine/assets/AssetEntry.h"
#include "engine/media/AudioSource.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlotMgr.h"
#include "led/engine/LedBoardEffectAdapter.h"
#include "PanelTest.h"
#include "samples/PanelSamples.h"
#include "ui/panels/cards/CuedPresentation.h"
#include "ui/panels/cards/TeleportLights.h"
#include "ui/panels/cards/UIAddCardAnimParam.h"
#include "ui/panels/cards/UIBaoFengParam.h"
#include "ui/panels/cards/UIBaoZhaParam.h"
#include "ui/panels/cards/UIBombUseAnimParam.h"
#include "ui/panels/cards/UIDanDanYaExplodeParam.h"
#include "ui/panels/cards/UIDaoDanAnim.h"
#include "ui/panels/cards/UIFateCoinParam.h"
#include "ui/panels/cards/UITouZhiZhaDan.h"
#include "ui/panels/cards/UIUseCardAnimParam.h"
#include "ui/panels/cards/UIYunShiAnimParam.h"
#include "ui/panels/cards/UseCardParam.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {
namespace {

using engine::Catalogue;
using engine::SkeletonData;

class Shows : public PanelTest {
protected:
    PanelSample sample;
    int answers = 0;

    Shows() {
        SoundMgr::Instance()->Init();
        sample.StartGame();
    }

    std::shared_ptr<ClosingParam> ParamOf(const std::string& panel) {
        auto param = std::dynamic_pointer_cast<ClosingParam>(sample.For(panel));
        param->onClose = [this] { ++answers; };
        return param;
    }
    template <class Param>
    std::shared_ptr<Param> Make() {
        auto param = std::make_shared<Param>();
        param->onClose = [this] { ++answers; };
        return param;
    }
    double ShownFor(const std::string& panel) {
        const double start = engine::Clock::Time();
        StepUntil(12, [&] { return !Panels().IsLoadingOrActive(panel); });
        return engine::Clock::Time() - start;
    }
    double Show(const std::string& panel, const std::shared_ptr<PanelParam>& param) {
        answers = 0;
        Panels().ShowPanel(panel, param);
        return ShownFor(panel);
    }
    static engine::SkeletonGraphic& Figure(const std::string& panel) {
        return *Panels().GetPanel(panel)->Object().GetInChildren<engine::SkeletonGraphic>(true);
    }
};

// --- All of them

struct Shown {
    const char *panel, *figure, *sound;
    double seconds;
};
constexpr Shown All[] = {
    {"UIDaoDanAnim", "missile/missile", "short/missile.wav", 4},
    {"UITouZhiZhaDan", "bomb/bomb", "short/bomb.wav", 2.1},
    {"UIYunShiAnim", "meteor/meteor", "short/meteor.wav", 4.3},
    {"UILongJuanFeng", "tornado/tornado", "short/tornado.wav", 6.98 / 1.5},
    {"UIDanGong", "slingshot/slingshot", "short/slingshot.wav", 3.8},
    {"UIBaoFeng", "blizzard/blizzard", "short/blizzard.wav", 6.6},
    {"UIBaoZang", "treasure_map/treasure_map", "short/treasure_map.wav", 5},
    {"UIFateCoin", "fate_coin/fate_coin", "short/fate_coin.wav", 4},
    {"UICompass", "compass/compass", "short/compass.wav", 3.4},
    {"UIMagic", "magic/magic", "short/magic.wav", 3.6},
    {"UIDog", "alert/alert", "short/dog_alert_sfx.wav", 4.1},
    {"UIQiangMaiAnim", "stamp/stamp", "short/stamp.wav", 1.6},
    {"UIUseCardAnim2", "use_card/use_card", "short/block.wav", 2},
    {"UIUseCardAnim", "wugui/turtle_card", "cards/wugui.mp3", 2.6},
    {"UIBombAnim", "bomb_use/bomb_use", "cards/dingshizhadan3.mp3", 4},
    {"UIBombUseAnim", "bomb_use/bomb_use", "short/mine_idle.wav", 3},
    {"UIDanDanYaExplode", "duck_barrel/duck_barrel", "short/duck_barrel_appear.wav", 2.8},
    {"UIBaoZha", "Role/tiaotiaowa/spineAnim", "short/failed.mp3", 1},
    {"UICardSpinePresentation", "airdrop/airdrop", "short/airdrop.wav", 2.4},
    {"UIUseCard", nullptr, "short/useCard.mp3", 1.4},
};

enum class Missing { Nothing, Figures, Animations, Sounds };

class ShowsWithout : public Shows, public testing::WithParamInterface<Missing> {
protected:
    static std::string FigureOf(const Shown& show) {
        const std::string name = std::string("Assets/Arts/Animation/Spine/") + show.figure;
        return name + (name.ends_with("spineAnim") ? ".asset" : "_SkeletonData.asset");
    }
    void Remove(const std::string& address) {
        Catalogue::AddFile(address, Catalogue::Find(address)->kind, "nowhere");
        ExpectLog(address);
    }
    void RemoveFrom(const Shown& show) {
        if (GetParam() == Missing::Sounds) Remove(std::string("Assets/Sounds/") + show.sound);
        if (GetParam() == Missing::Figures && show.figure) Remove(FigureOf(show));
        if (GetParam() == Missing::Animations && show.figure)
            Catalogue::Add(FigureOf(show),
                           SkeletonData::Parse(R"({"parts": [{"name": "a", "joint": [0, 0]}]})", nullptr));
    }
};
INSTANTIATE_TEST_SUITE_P(, ShowsWithout,
                         testing::Values(Missing::Nothing, Missing::Figures, Missing::Animations,
                                         Missing::Sounds));

TEST_P(ShowsWithout, TheTurnGoesOn) {
    for (const Shown& show : All) RemoveFrom(show);
    if (GetParam() == Missing::Figures || GetParam() == Missing::Animations)
        for (const char* told : {"[DanDanYa] Missing", "[卡牌动画] 缺少"}) ExpectLog(told);
    for (const Shown& show : All) {
        const double seconds = Show(show.panel, ParamOf(show.panel));
        EXPECT_EQ(answers, 1) << show.panel;
        EXPECT_LT(seconds, show.seconds + 2.1) << show.panel;
        if (GetParam() == Missing::Nothing) EXPECT_NEAR(seconds, show.seconds, 0.35) << show.panel;
    }
}

TEST_F(Shows, ClosedEarlyTheyAnswerOnceAndAreSilent) {
    for (const Shown& show : All) {
        answers = 0;
        Panels().ShowPanel(show.panel, ParamOf(show.panel));
        StepFor(0.5);
        Panels().GetPanel(show.panel)->OnBack();
        EXPECT_TRUE(Panels().IsActive(show.panel)) << show.panel;
        Panels().ClosePanel(show.panel);
        EXPECT_EQ(answers, 1) << show.panel;
        StepFor(show.seconds + 0.5);
        EXPECT_EQ(answers, 1) << show.panel;
    }
}

TEST_F(Shows, TakePlaceWhereThePlayerStands) {
    const auto expectAt = [](const char* panel, int square) {
        ASSERT_TRUE(Panels().IsActive(panel));
        const auto* picture = Panels().GetPanel(panel)->Object().FindBelow("picture")->Get<engine::Image>();
        EXPECT_TRUE(GameUtil::GetPlotBgPathById(square).ends_with(picture->GetSprite()->Name() + ".png"));
        Panels().ClosePanel(panel);
    };
    const auto player = sample.Player();
    for (const int square : {5, 1}) {
        player->curPos = square;
        Panels().ShowPanel("UIMagic", ParamOf("UIMagic"));
        expectAt("UIMagic", square);
    }

    // He has put his piece down, and those whom he has run over are shown before the move is over.
    GameControlMgr::Instance()->PlotMgr().MovePlayer(*sample.Other(), 3);
    player->nextMoveCollisionRestRound = 1;
    player->MovementService().SetNextPos(2, 2, true, true, true, true, false);
    player->MovementService().PutdownPiece();
    EXPECT_EQ(player->curPos, 1);
    expectAt("UIBaoZha", 5);
}

// --- Strikes

// What the lights are told is what one sees.
TEST_F(Shows, HitWhenTheLightsDo) {
    struct Case {
        const char* panel;
        std::function<bool(UIPanelBase&)> hasHit;
    } const cases[] = {
        {"UIDaoDanAnim", [](auto& panel) { return dynamic_cast<UIDaoDanAnim&>(panel).HasImpacted(); }},
        {"UITouZhiZhaDan", [](auto& panel) { return dynamic_cast<UITouZhiZhaDan&>(panel).HasImpacted(); }},
        {"UIYunShiAnim",
         [](auto& panel) {
             const auto& meteor = dynamic_cast<LedSequenceRunner::MeteorAnimation&>(panel);
             return meteor.PresentationTime() >= meteor.ImpactTime;
         }},
    };
    for (const Case& c : cases) {
        Panels().ShowPanel(c.panel, ParamOf(c.panel));
        auto& panel = *Panels().GetPanel(c.panel);
        const engine::Skeleton& figure = *Figure(c.panel).Figure();
        const int bang = figure.Data().FindPart("boom_1");
        int seen = -1, told = -1;
        for (int frame = 0; frame < 300 && (seen < 0 || told < 0); ++frame) {
            Step();
            if (seen < 0 && figure.At(bang).shows >= 0) seen = frame;
            if (told < 0 && c.hasHit(panel)) told = frame;
        }
        EXPECT_GT(seen, 30) << c.panel;
        EXPECT_LE(std::abs(seen - told), 2) << c.panel;
        Panels().ClosePanel(c.panel);
        if (const auto* missile = dynamic_cast<UIDaoDanAnim*>(&panel))
            EXPECT_EQ(missile->PresentationTime(), 0);
    }
}

// The missile is in the air as long as the lights are, and its sound with it.
TEST_F(Shows, TheMissileFliesAsLongAsItsLights) {
    for (const double flight : {2.0, 0.7}) {
        Panels().ShowPanel("UIDaoDanAnim", ParamOf("UIDaoDanAnim"));
        auto& panel = *Panels().GetPanel<UIDaoDanAnim>();
        panel.BeginSynchronizedFlight(static_cast<float>(flight));
        auto pitch = [] {
            float found = 0;
            for (auto* source : SoundMgr::Instance()->Object().GetAllInChildren<engine::AudioSource>())
                if (source->IsPlaying()) found = source->Pitch();
            return found;
        };
        StepUntil(3, [&] { return panel.PresentationTime() >= panel.LaunchTime; });
        const double launched = engine::Clock::Time();
        StepFor(0.1);
        EXPECT_NEAR(pitch(), 1.4 / flight, 0.01);
        StepUntil(3, [&] { return panel.HasImpacted(); });
        EXPECT_NEAR(engine::Clock::Time() - launched, flight, 0.05);
        StepFor(0.1);
        EXPECT_FLOAT_EQ(pitch(), 1);
        Panels().ClosePanel("UIDaoDanAnim");
    }
}

// --- Shows that lead the lights

// Notes when it is told what.
class CuedTest : public CuedPresentation<ClosingParam> {
public:
    struct Notes : LedSequenceRunner::LightPresentation {
        void OnAnimationEvent(const std::string& name) override {
            heard.push_back({name, engine::Clock::Time() - shownAt});
        }
        void Dispose() override { heard.push_back({"end", engine::Clock::Time() - shownAt}); }
    };
    static inline std::vector<std::pair<std::string, double>> heard;
    static inline double shownAt = 0;

    CuedTest() : CuedPresentation({"Assets/Sounds/short/stamp.wav", 2, {{"one", 1}, {"two", 1}}, 3}) {}

protected:
    void Show() override {
        heard.clear();
        shownAt = engine::Clock::Time();
        Play("moves", "no picture", std::make_unique<Notes>(), "start");
    }
};

ZANTOR_CLASS(CuedTest, "CuedTest");

TEST_F(Shows, TellTheLightsTheSameWithoutAPicture) {
    UIPanelMgr::Instance()->RegisterPanel<CuedTest>(PanelDepth::Depth_1);
    Catalogue::Add(
        "Assets/figure.asset",
        SkeletonData::Parse(R"({"parts": [{"name": "a", "joint": [0, 0]}], "animations": {"moves": {
                       "seconds": 3, "events": [{"time": 1, "name": "one"}, {"time": 1, "name": "two"}]}}})",
                            nullptr));
    for (const char* data : {"Assets/figure.asset", ""}) {
        AddTemplate("CuedTest", std::string(R"(<Canvas><Skeleton data=")") + data + R"("/></Canvas>)");
        EXPECT_NEAR(Show("CuedTest", Make<ClosingParam>()), 1.5, 0.05);
        ASSERT_EQ(CuedTest::heard.size(), 4);
        const std::pair<const char*, double> expected[] = {
            {"start", 0}, {"one", 0.5}, {"two", 0.5}, {"end", 1.5}};
        for (std::size_t i = 0; i < 4; ++i) {
            EXPECT_EQ(CuedTest::heard[i].first, expected[i].first);
            EXPECT_NEAR(CuedTest::heard[i].second, expected[i].second, 0.04);
        }
        Panels().UnLoadAll();
    }
    EXPECT_TRUE(HasLogged("no picture"));
}

TEST_F(Shows, TheHailHitsEachSquareOnce) {
    for (const double closedAfter : {0.0, 0.5, 10.0}) {
        std::vector<int> hit;
        auto param = Make<UIBaoFengParam>();
        param->player = sample.Player();
        param->squares = {3, 9, 3, param->player->curPos, 14};
        param->onImpact = [&](int square) {
            hit.push_back(square);
            return true;
        };
        answers = 0;
        Panels().ShowPanel("UIBaoFeng", param);
        StepUntil(closedAfter, [] { return !Panels().IsActive("UIBaoFeng"); });
        Panels().ClosePanel("UIBaoFeng");
        std::erase(hit, param->player->curPos);
        EXPECT_EQ(hit, (std::vector{3, 9, 14}));
        EXPECT_EQ(answers, 1);
    }
}

TEST_F(Shows, TheCoinBorrowsTwoSquares) {
    auto& effects = LedBoardEffectAdapter::Instance();
    for (const int target : {9, 27, 12}) {
        answers = 0;
        auto param = Make<UIFateCoinParam>();
        param->player = sample.Player();
        param->targetSquare = target;
        param->onClose = [&] {
            ++answers;
            EXPECT_FALSE(effects.IsLedAnimated(9) || effects.IsLedAnimated(27));
        };
        Panels().ShowPanel("UIFateCoin", param);
        StepFor(1);
        EXPECT_EQ(effects.IsLedAnimated(9) && effects.IsLedAnimated(27), target != 12);
        if (target == 9) Panels().ClosePanel("UIFateCoin");
        ShownFor("UIFateCoin");
        EXPECT_EQ(answers, 1);
    }
}

TEST(TeleportLightsTest, TakeWholeStepsOfTheBoard) {
    struct Case {
        float seconds;
        int target;
        std::vector<int> candidates;
        int stepMs, steps;
    } const cases[] = {
        {1.44f, -1, {}, 20, 72}, {2.16f, -1, {}, 40, 72}, {600, 36, {}, 5000, 72},
        {0, 0, {}, 20, 37},      {2.8f, 5, {}, 40, 41},   {2.8f, 20, {12, 3, 12, 40, -1}, 40, 48},
    };
    for (const Case& c : cases) {
        const TeleportLights lights(c.seconds, c.target, c.candidates);
        EXPECT_EQ(lights.stepMs, c.stepMs) << c.seconds;
        EXPECT_EQ(lights.steps, c.steps) << c.seconds;
    }
}

TEST_F(Shows, ATeleportEndsWithItsLights) {
    auto& effects = LedBoardEffectAdapter::Instance();
    struct Case {
        int target, coin;
        std::vector<int> candidates;
        int lit;  // shortly before the end
        double seconds;
    } const cases[] = {
        {-1, -1, {}, 30, 2.88}, {20, -1, {}, 20, 2.24}, {-1, -1, {12, 3}, 3, 1.92}, {20, 27, {}, 9, 2.8}};
    for (const bool early : {false, true}) {
        for (const Case& c : cases) {
            answers = 0;
            auto param = Make<UIUseCardAnimParam>();
            param->animName = "transfer_appear";
            param->Players = {sample.Player()};
            param->syncTeleportMarquee = true;
            param->teleportTargetSquare = c.target;
            param->fateCoinTargetSquare = c.coin;
            param->teleportCandidateSquares = c.candidates;
            Panels().ShowPanel("UIUseCardAnim", param);
            auto* role = Panels().GetPanel("UIUseCardAnim")->Object().GetInChildren<RoleSpinePlayer>();
            EXPECT_EQ(role->View()->Color().a, 1);
            StepFor(c.seconds - 0.1);
            EXPECT_TRUE(effects.IsLedAnimated(c.lit)) << c.lit;
            EXPECT_EQ(role->View()->Color().a, 0);
            if (early) Panels().ClosePanel("UIUseCardAnim");
            EXPECT_NEAR(ShownFor("UIUseCardAnim"), early ? 0 : 0.1, 0.08) << c.seconds;
            EXPECT_FALSE(effects.IsLedAnimated(c.lit)) << c.lit;
            EXPECT_EQ(answers, 1);
        }
    }
}

// A card that comes is collected shortly before the end, also when it is told backwards how one leaves.
TEST_F(Shows, ACardIsGained) {
    struct Case {
        const char* animation;
        double seconds;
        float start;  // how large the card is at first
    } const cases[] = {{"", 0.6, 0}, {"card_use", 0.5, 0.8f}};
    for (const Case& c : cases) {
        int collected = 0;
        auto param = Make<UIAddCardAnimParam>();
        param->cardItem = sample.Card();
        param->animName = c.animation;
        param->timeScale = 2;
        param->onCardCollected = [&] { ++collected; };
        answers = 0;
        Panels().ShowPanel("UIAddCardAnim", param);
        const auto& card = Panels().GetPanel("UIAddCardAnim")->Object().FindBelow("added")->GetTransform();
        EXPECT_NEAR(card.LocalScale().x, c.start, 0.1);
        StepFor(c.seconds * 0.8);
        EXPECT_EQ(collected, 0);
        StepFor(c.seconds * 0.15);
        EXPECT_EQ(collected, 1);
        EXPECT_EQ(answers, 0);
        StepFor(c.seconds * 0.2);
        EXPECT_EQ(answers, 1);
    }
}

// --- What came of it

TEST_F(Shows, AnExplosionShowsWhomItHit) {
    const auto one = sample.Player(), other = sample.Other();
    struct Case {
        std::vector<std::shared_ptr<PlayerData>> damaged, shielded;
        std::size_t rows, lines;
        double seconds;
    } const cases[] = {
        {{one, one, other}, {other}, 2, 1, 2},
        {{}, {one}, 1, 1, 0.8},
        {{one}, {nullptr, other}, 2, 2, 1},
        {{nullptr}, {}, 0, 0, 0},
    };
    for (const Case& c : cases) {
        auto param = Make<UIBaoZhaParam>();
        param->tips = "blown away";
        param->damagePlayers = c.damaged;
        param->baohuzhaoPlayers = c.shielded;
        answers = 0;
        Panels().ShowPanel("UIBaoZha", param);
        auto& panel = Panels().GetPanel("UIBaoZha")->Object();
        std::size_t rows = 0;
        for (auto* role : panel.GetAllInChildren<RoleSpinePlayer>()) rows += role->PlayerData() != nullptr;
        EXPECT_EQ(rows, c.rows);
        if (c.rows > 0) {
            const std::string& text = panel.FindBelow("tips")->Get<engine::Text>()->GetText();
            EXPECT_EQ(1 + std::ranges::count(text, '\n'), c.lines) << text;
        }
        EXPECT_NEAR(ShownFor("UIBaoZha"), c.seconds, 0.1);
        EXPECT_EQ(answers, 1);
    }
}

TEST_F(Shows, ALongTextHasRoomAlsoAfterAShortOne) {
    std::vector<float> widths;
    for (const char* text :
         {"blown away by what lay on the square", "gone", "blown away by what lay on the square"}) {
        auto param = Make<UIBaoZhaParam>();
        param->tips = text;
        param->damagePlayers = {sample.Player()};
        Panels().ShowPanel("UIBaoZha", param);
        auto& panel = Panels().GetPanel("UIBaoZha")->Object();
        widths.push_back(panel.FindBelow("plate")->GetTransform().Size().x);
        Panels().ClosePanel("UIBaoZha");
    }
    EXPECT_LT(widths[1], widths[0]);
    EXPECT_EQ(widths[2], widths[0]);
}

TEST_F(Shows, BombsTakeTheirTime) {
    struct Case {
        const char *first, *second;
        bool loop;
        double seconds;
    } const cases[] = {
        {"mine_appear", "", false, 2},
        {"TNT_appear", "TNT_idle", true, 1.2 + 2},
        {"timing_idle", "explode", false, 1 + 2},  // it ticks five times as fast
        {"nothing", "explode", false, 3 + 2},
    };
    for (const Case& c : cases) {
        auto param = Make<UIBombUseAnimParam>();
        param->animName = c.first;
        param->animName2 = c.second;
        param->anim2Loop = c.loop;
        EXPECT_NEAR(Show("UIBombUseAnim", param), c.seconds, 0.08) << c.first;
        EXPECT_EQ(answers, 1);
    }
}

TEST_F(Shows, TheBarrelBringsBothInWhenItBursts) {
    auto param = std::dynamic_pointer_cast<UIDanDanYaExplodeParam>(ParamOf("UIDanDanYaExplode"));
    param->getCash = 120;
    param->giveCash = -5;
    Panels().ShowPanel("UIDanDanYaExplode", param);
    auto& panel = Panels().GetPanel("UIDanDanYaExplode")->Object();
    auto x = [&](const char* place) { return panel.FindBelow(place)->GetTransform().AnchoredPosition().x; };
    EXPECT_EQ(panel.FindBelow("getCash")->GetInChildren<engine::Text>()->GetText(), "+120");
    EXPECT_EQ(panel.FindBelow("giveCash")->GetInChildren<engine::Text>()->GetText(), "-0");
    StepFor(0.95);
    EXPECT_FLOAT_EQ(x("getRoleRect"), -400);
    StepFor(0.3);
    EXPECT_FLOAT_EQ(x("getRoleRect"), -126);
    EXPECT_FLOAT_EQ(x("giveRoleRect"), -126);
    ShownFor("UIDanDanYaExplode");

    param->hideGetRole = true;
    Panels().ShowPanel("UIDanDanYaExplode", param);
    EXPECT_FALSE(panel.FindBelow("getRoleRect")->IsActiveSelf());
    EXPECT_TRUE(panel.FindBelow("giveRoleRect")->IsActiveSelf());
}

// Whoever takes over the closing decides when the card goes.
TEST_F(Shows, AHeldCardWaitsForWhoTakesOver) {
    Action close;
    auto param = std::dynamic_pointer_cast<UseCardParam>(ParamOf("UIUseCard"));
    param->onAutoCloseReady = [&](Action closes) { close = std::move(closes); };
    Panels().ShowPanel("UIUseCard", param);
    StepFor(5);
    ASSERT_TRUE(close);
    EXPECT_EQ(answers, 0);
    close();
    close();
    EXPECT_EQ(answers, 1);
    EXPECT_FALSE(Panels().IsActive("UIUseCard"));
}

}  // namespace
}  // namespace Zantor
