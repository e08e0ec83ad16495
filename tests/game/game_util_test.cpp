#include "game/GameUtil.h"

#include "engine/assets/Catalogue.h"
#include "engine/core/Preferences.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Art.h"
#include "support/GameTest.h"
#include "ui/widgets/UIImageCover.h"

namespace Zantor {
namespace {

class GameUtilTest : public GameTest {
protected:
    static void AddPicture(const char* address) { engine::Catalogue::Add<engine::Sprite>(address, nullptr); }
};

TEST_F(GameUtilTest, SquaresAreDrawnInTwoStyles) {
    // Pictures of a square that the game does not have, so that only these exist.
    AddPicture("Assets/Arts/UI/plots/plot_first.png");
    AddPicture("Assets/Arts/UI/plots/plot_both.png");
    AddPicture("Assets/Arts/UI/plots2/plot_both.png");
    struct {
        bool second;
        const char *name, *path;
    } const cases[] = {{false, "plot_both", "Assets/Arts/UI/plots/plot_both.png"},
                       {true, "plot_both", "Assets/Arts/UI/plots2/plot_both.png"},
                       {true, "plot_first", "Assets/Arts/UI/plots/plot_first.png"},
                       {true, "plot_none", "Assets/Arts/UI/plots2/plot_none.png"}};
    for (auto& test : cases) {
        engine::GamePreferences::SetBool("UseAlternatePlotBackground", test.second);
        EXPECT_EQ(GameUtil::GetPlotIconPath(test.name), test.path);
    }
}

class Card : public engine::Component, public PlotArtView {
public:
    void PlotArtChanged(engine::Image& image, const std::string& address) override { told = address; }
    std::string told;
};

TEST_F(GameUtilTest, AnotherStyleChangesTheScreenAtOnce) {
    auto sprite = [](const char* name) {
        engine::Sprite::Parts parts;
        parts.name = name;
        return engine::Sprite::Create(std::move(parts));
    };
    for (auto [address, name] : {std::pair("Assets/Arts/UI/plots2/plot_x.png", "plot_x"),
                                 {"Assets/Arts/UI/plotBg2/bg_x.png", "bg_x"},
                                 {"Assets/Arts/UI/plotBg/bg_x.png", "bg_x"}})
        engine::Catalogue::Add(address, sprite(name));

    auto& scene = engine::Scene::App();
    auto& parent = scene.CreateRect("card");
    auto& card = parent.Add<Card>();
    auto add = [&](const char* name) -> engine::Image& {
        auto& image = scene.CreateRect(name, &parent).Add<engine::Image>();
        image.SetSprite(sprite(name));
        return image;
    };
    engine::Image &icon = add("plot_x"), &cover = add("bg_x"), &plain = add("bg_x"), &other = add("plot_y");
    UIImageCover::Apply(&cover);
    parent.SetActive(false);

    const auto before = plain.GetSprite(), unknown = other.GetSprite();
    auto load = [](const char* address) { return engine::Catalogue::Load<engine::Sprite>(address).Result(); };
    GameUtil::SetAlternatePlotBackground(true);
    EXPECT_TRUE(GameUtil::UseAlternatePlotBackground());
    EXPECT_EQ(icon.GetSprite(), load("Assets/Arts/UI/plots2/plot_x.png"));
    EXPECT_EQ(cover.GetSprite(), load("Assets/Arts/UI/plotBg2/bg_x.png"));
    EXPECT_EQ(plain.GetSprite(), before);
    EXPECT_EQ(other.GetSprite(), unknown);
    EXPECT_EQ(card.told, "Assets/Arts/UI/plotBg2/bg_x.png");

    GameUtil::ApplyPlotBackgroundStyle(&plain, "Assets/Arts/UI/plotBg/bg_x.png");
    EXPECT_EQ(plain.GetSprite(), load("Assets/Arts/UI/plotBg/bg_x.png"));
    EXPECT_TRUE(plain.Object().Get<UIImageCover>());
    GameUtil::ApplyPlotBackgroundStyle(&plain);
    EXPECT_EQ(plain.GetSprite(), load("Assets/Arts/UI/plotBg2/bg_x.png"));
    GameUtil::ApplyPlotBackgroundStyle(nullptr);
}

TEST_F(GameUtilTest, CountsANumberDown) {
    auto& object = engine::Scene::App().CreateRect("cash");
    engine::Ref<engine::Text> text = &object.Add<engine::Text>();
    int done = 0;
    GameUtil::PlayTextNumAnim(text, 100, 0, 1, [&] { ++done; });
    EXPECT_EQ(text->GetText(), "100");
    Step(0.125);
    EXPECT_EQ(text->GetText(), "88");  // 87.5, to the even neighbour
    Step(0.25);
    EXPECT_EQ(text->GetText(), "62");
    Step(0.75);
    EXPECT_EQ(text->GetText(), "0");
    EXPECT_EQ(done, 1);
    GameUtil::PlayTextNumAnim(text, 5, 7, 0, [&] { ++done; });
    EXPECT_EQ(text->GetText(), "7");
    EXPECT_EQ(done, 2);

    GameUtil::PlayTextNumAnim(text, 5, 7, 1, [&] { ++done; });
    object.Destroy();
    StepFor(2);
    EXPECT_EQ(done, 2);
}

TEST_F(GameUtilTest, KnowsWhereThePicturesLie) {
    GameControlMgr::Instance();
    auto save = GameSaveMgr::Instance()->gameSave = std::make_shared<GameSave>();
    save->playerDatas.push_back(std::make_shared<PlayerData>());
    Localization::SetLanguage(TextLanguage::EN);
    const std::pair<std::string, const char*> cases[] = {
        {GameUtil::GetPlotBgPathById(27), "plotBg/bg_jianyu.png"},
        {GameUtil::GetPlotIocnPathById(15), "plots/plot_manila.png"},
        {GameUtil::GetCardIconPathById(1), "cards/dache.png"},
        {GameUtil::GetSelectRoleBgIconPathById(2), "charge/charge_bg_dandanya.png"},
        {GameUtil::GetRoleIconPathById(2), "common/role_dandanya.png"},
        {GameUtil::GetRoleIdleIconPathById(2), "common/role_dandanya_idle.png"},
        {GameUtil::GetRoleBgIconNameById(2, true), "common/bg_role_small_dandanya.png"},
        {GameUtil::GetDiceIconPathByCount(5, 0), "common/dice0_5.png"}};
    for (auto& [path, expected] : cases) EXPECT_EQ(path, std::string("Assets/Arts/UI/") + expected);

    save->playerDatas[0]->needStayPrisonRound = 1;
    EXPECT_EQ(GameUtil::GetPlotBgPathById(27), "Assets/Arts/UI/plotBg2/bg_jianyu2.png")
        << "there is no other";
    EXPECT_EQ(GameUtil::GetPlotBgPathById(9), "Assets/Arts/UI/plotBg/bg_caipiao.png");
    for (auto& path : {GameUtil::GetPlotBgPathById(36), GameUtil::GetCardIconPathById(0),
                       GameUtil::GetRoleIconPathById(0), GameUtil::GetRoleBgIconNameById(9, false)})
        EXPECT_EQ(path, "");
}

TEST_F(GameUtilTest, SmallThings) {
    const std::pair<int, float> bars[] = {{-1, 0}, {45, 0.5f}, {90, 1}, {120, 1}, {255, 0}};
    for (auto& [power, progress] : bars) EXPECT_EQ(GameUtil::GetBatteryChargeProgress(power), progress);
    const std::pair<int, bool> full[] = {{89, false}, {90, true}, {255, false}};
    for (auto& [power, isFull] : full) EXPECT_EQ(GameUtil::IsBatteryPowerMax(power), isFull);

    const std::pair<int, const char*> numbers[] = {{0, "零"},      {10, "十"},     {11, "十一"}, {20, "二十"},
                                                   {35, "三十五"}, {99, "九十九"}, {100, "100"}, {-1, "-1"}};
    for (auto& [number, text] : numbers) EXPECT_EQ(GameUtil::NumberToChinese(number), text);

    const std::pair<int, int> lights[] = {{0, 81}, {1, 79}, {2, 80}, {3, 82}, {4, 83}, {5, -1}, {-1, -1}};
    for (auto& [index, light] : lights) EXPECT_EQ(GameUtil::GetLedID(3, 1, index), light);
    EXPECT_EQ(GameUtil::GetLedID(3, 0, 9), 3);

    EXPECT_EQ(GameUtil::PrintAll(std::vector{1, 2, 3}), "[1,2,3]");
    EXPECT_EQ(GameUtil::PrintAll(std::vector<int>()), "[]");
    EXPECT_EQ(GameUtil::GetCardParam(CardType::Sprint, 7), 7);
    EXPECT_EQ(GameUtil::GetLocalTimeStamp(), engine::Clock::UnixSeconds() + 8 * 3600);
}

}  // namespace
}  // namespace Zantor
