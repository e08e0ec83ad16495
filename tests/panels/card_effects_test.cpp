#include "engine/animation/SkeletonGraphic.h"
#include "foundation/sound/SoundMgr.h"
#include "game/model/PlayerFinanceService.h"
#include "PanelTest.h"
#include "support/ModelTest.h"
#include "ui/panels/cards/UIExchangeCardParam.h"
#include "ui/panels/cards/UIUseCardAnimParam2.h"
#include "ui/panels/property/UIReardParam.h"
#include "ui/widgets/RewardItem.h"

namespace Zantor {
namespace {

class CardEffects : public ModelTest {
protected:
    int answers = 0;
    std::vector<Player> seats = Seat({RoleId::JumpFrog, RoleId::HackerRabbit});

    CardEffects() {
        ThinPanel::StandInForAll(false);
        SoundMgr::Instance()->Init();
    }

    static GameUIMgr& Panels() { return *GameUIMgr::Instance(); }
    template <class Param>
    std::shared_ptr<Param> Answering() {
        auto param = std::make_shared<Param>();
        param->onClose = [this] { ++answers; };
        return param;
    }
    double ShownFor(const std::string& panel, double limit = 12) {
        const double start = engine::Clock::Time();
        StepUntil(limit, [&] { return !Panels().IsActive(panel); });
        return engine::Clock::Time() - start;
    }
};

TEST_F(CardEffects, LastAsLongAsTheirAnimation) {
    struct Case {
        const char* animation;
        double seconds;
    } const cases[] = {{"block", 2}, {"money_bag", 2.2}, {"free_car", 2.6}, {"", 2}, {"nothing", 2}};
    for (const Case& c : cases) {
        answers = 0;
        auto param = Answering<UIUseCardAnimParam2>();
        param->animName = c.animation;
        Panels().ShowPanel("UIUseCardAnim2", param);
        EXPECT_NEAR(ShownFor("UIUseCardAnim2"), c.seconds, 0.1) << c.animation;
        EXPECT_EQ(answers, 1);
    }
}

TEST_F(CardEffects, TheTaxiDrivesAcross) {
    auto param = Answering<UIUseCardAnimParam2>();
    param->animName = "free_car";
    Panels().ShowPanel("UIUseCardAnim2", param);
    const auto& car = Panels()
                          .GetPanel("UIUseCardAnim2")
                          ->Object()
                          .GetInChildren<engine::SkeletonGraphic>()
                          ->GetTransform();
    EXPECT_FLOAT_EQ(car.AnchoredPosition().x, -1000);
    StepFor(1.3);
    EXPECT_NEAR(car.AnchoredPosition().x, 0, 30);
    Panels().ClosePanel("UIUseCardAnim2");
    EXPECT_FLOAT_EQ(car.AnchoredPosition().x, 0);
}

TEST_F(CardEffects, LostCardsFlyAndTheTurnGoesOn) {
    for (std::size_t lost : {3, 1, 0}) {
        answers = 0;
        auto param = Answering<UIReardParam>();
        for (std::size_t i = 0; i < lost; ++i) {
            RewardData& line = param->rewardDatas.emplace_back();
            line.rewardId = static_cast<int>(i) + 1;
            line.player = seats[0];
            line.isLose = true;
        }
        Panels().ShowPanel("UILoseCard", param);
        std::size_t cells = 0;
        if (Panels().IsActive("UILoseCard"))
            cells = Panels().GetPanel("UILoseCard")->Object().GetAllInChildren<RewardItem>().size();
        EXPECT_EQ(cells, lost);
        const double seconds = ShownFor("UILoseCard");
        EXPECT_EQ(seconds > 1, lost > 0);
        EXPECT_LT(seconds, 8);
        EXPECT_EQ(answers, 1);
    }
}

// The queue of voices may drop one without a word.
TEST_F(CardEffects, LostCardsWaitForNoVoiceThatNeverComes) {
    auto param = Answering<UIReardParam>();
    param->rewardDatas.emplace_back().rewardId = 1;
    param->rewardDatas.back().player = seats[0];
    Panels().ShowPanel("UILoseCard", param);
    SoundMgr::Instance()->ResetVoiceRuntimeState();
    EXPECT_NEAR(ShownFor("UILoseCard"), 7, 0.3);
    EXPECT_EQ(answers, 1);
}

TEST_F(CardEffects, CardsAreSwappedOnce) {
    struct Case {
        const char* what;
        int first, second;
        double closedAfter;
        bool isSwapped;
    } const cases[] = {
        {"to the end", 1, 4, 10, true},
        {"closed early", 1, 4, 0.5, true},
        {"a great card stays", 1001, 4, 10, false},
        {"one that he has no more", 7, 4, 10, false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        answers = 0;
        for (auto& player : seats) player->cards.clear();
        seats[0]->FinanceService().UpdateCard(1, 1, false);
        seats[1]->FinanceService().UpdateCard(4, 1, false);
        if (!c.isSwapped) ExpectLog("Exchange skipped because protected card is involved.");
        auto param = std::make_shared<UIExchangeCardParam>();
        param->cardId1 = c.first;
        param->cardId2 = c.second;
        param->player1 = seats[0];
        param->player2 = seats[1];
        param->OnClose = [this] { ++answers; };
        Panels().ShowPanel("UIExchangeCard", param);
        StepUntil(c.closedAfter, [] { return !Panels().IsActive("UIExchangeCard"); });
        Panels().ClosePanel("UIExchangeCard");
        EXPECT_EQ(answers, 1);
        EXPECT_EQ(seats[0]->FinanceService().HasCard(4), c.isSwapped);
        EXPECT_EQ(seats[1]->FinanceService().HasCard(1), c.isSwapped);
        EXPECT_EQ(seats[0]->FinanceService().GetCardCount() + seats[1]->FinanceService().GetCardCount(), 2);
    }
}

}  // namespace
}  // namespace Zantor
