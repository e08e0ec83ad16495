// Each event as the players see it, on boards where it finds much to do and where it finds nothing.
#include <functional>
#include <iostream>

#include "engine/core/Clock.h"
#include "engine/core/EnumName.h"
#include "engine/core/Random.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotMgr.h"
#include "led/engine/LedBoardOwners.h"
#include "PanelTest.h"
#include "samples/PanelSamples.h"
#include "ui/panels/events/EventEffect.h"
#include "ui/panels/events/UIEventGenerateParam.h"

namespace Zantor {
namespace {

using enum RandomEventType;

constexpr int EventSquare = 4;
constexpr double Readable = 3.8;

class EventPanel : public PanelTest {
protected:
    using State = PlayGameProcedure;

    GameControlMgr& control = *GameControlMgr::Instance();
    PanelSample sample;

    EventPanel() { GuideUtil::SetGuideEnabled(false); }

    // All that the table has.
    static std::vector<RandomEventType> Events() {
        std::vector<RandomEventType> events;
        for (auto& event : ConfigMgr::Instance()->mRandomEventList->RandomEvents)
            events.push_back(static_cast<RandomEventType>(event.id));
        return events;
    }
    const std::vector<std::shared_ptr<PlayerData>>& Players() { return control.PlayerMgr().PlayerDatas(); }

    // The frog has come to the event square, with three steps.
    void Begin(RandomEventType event) {
        Panels().UnLoadAll();
        engine::Random::Seed(static_cast<int>(event));
        sample.StartGame();
        control.ChangeGameState(State::WaitUsePropOrThrowDice);
        StepUntil(10, [] { return !Panels().IsActive("UIEnterRoundTips"); });
        sample.Player()->curPos = sample.Player()->nextPos = EventSquare;
        sample.Player()->curMoveStep = 3;
        for (auto& player : Players()) player->invest = 500;
        control.PlotMgr().RebuildPlayerRolesOnPlots(Players());
    }
    void Open(RandomEventType event) {
        sample.event = static_cast<int>(event);
        Panels().ShowPanel("UIEventGenerate", sample.For("UIEventGenerate"));
    }
    std::string Money() {
        std::string all;
        for (auto& player : Players()) all += engine::Format(" {0}+{1}", player->cash, player->invest);
        return all;
    }
    std::string Belongings() {
        std::string all;
        for (auto& player : Players()) {
            int levels = 0;
            for (auto& plot : player->PlotDatas()) levels += plot->level;
            all += engine::Format(" {0}/{1}/{2}", player->FinanceService().GetCardCount(),
                                  player->plots.size(), levels);
        }
        return all;
    }
    bool IsOver() {
        return !Panels().IsActive("UIEventGenerate") && (control.CurPlayerData() != sample.Player() ||
                                                         control.GetCurrentState() == State::WaitMovePiece);
    }
};

TEST_F(EventPanel, EveryEventIsReadThenShownThenPaid) {
    const std::pair<const char*, std::function<void()>> boards[] = {
        {"as it is", [] {}},
        {"full hands",
         [&] {
             for (auto& player : Players()) player->cards = {{16, 2}, {30, 1}, {25, 1}};
         }},
        {"nobody has anything",
         [&] {
             for (auto& player : Players()) {
                 player->cash = player->invest = player->curMoveStep = 0;
                 player->cards.clear();
             }
             for (auto& plot : control.PlotMgr().PlotDatas()) plot->owner = plot->level = 0;
         }},
        {"a street but for one square",
         [&] {
             for (int square : {1, 2, 3}) {
                 const auto plot = control.PlotMgr().GetPlotData(square);
                 plot->owner = square == 3 ? 0 : sample.role;
                 plot->level = square == 3 ? 0 : 1;
             }
         }},
    };
    for (const auto& [board, prepare] : boards) {
        std::cout << "\n" << board << ": cash+investment, then cards/squares/levels\n";
        for (const RandomEventType event : Events()) {
            const std::string_view name = engine::EnumName(event);
            Begin(event);
            prepare();
            control.PlotMgr().RebuildPlayerPlotReferences(Players());
            const std::string money = Money(), belongings = Belongings();
            const double start = engine::Clock::Time();
            Open(event);
            std::string order, shown;
            bool wasOpen = true;
            ASSERT_TRUE(StepUntil(60,
                                  [&] {
                                      std::string now;
                                      for (auto* panel : Panels().GetAllActivePanel()) {
                                          const std::string& open = panel->Object().Name();
                                          if (open != "UIMainUI" && open != "UIEventGenerate") now = open;
                                      }
                                      const double time = engine::Clock::Time() - start;
                                      const bool isOpen = Panels().IsActive("UIEventGenerate");
                                      if (isOpen && now != shown && !now.empty()) {
                                          order += engine::Format(" {0:F1} {1}", time, now);
                                          EXPECT_GE(time, Readable - 0.01) << name << " shows " << now;
                                      }
                                      shown = now;
                                      if (isOpen)
                                          EXPECT_EQ(Money(), money)
                                              << name << " pays before it has been seen";
                                      if (wasOpen && !isOpen) {
                                          order += engine::Format(" {0:F1} closed", time);
                                          EXPECT_GE(time, Readable - 0.01) << name;
                                      }
                                      wasOpen = isOpen;
                                      return IsOver();
                                  }))
                << board << ", " << name << ":" << order << ", then in "
                << engine::EnumName(control.GetCurrentState());
            const bool moves = control.GetCurrentState() == State::WaitMovePiece;
            std::cout << name << ":" << order << "," << money << " ->" << Money() << "," << belongings
                      << " ->" << Belongings()
                      << (moves ? ", moves to " + std::to_string(sample.Player()->nextPos) : "") << "\n";
            const bool canMove = event == Forward12 || event == Forward6 || event == RandomTransmit ||
                                 event == ForcedConsumption ||
                                 (event == TimeRewind && board != boards[2].first);
            EXPECT_EQ(moves, canMove) << board << ", " << name;
        }
    }
}

TEST_F(EventPanel, NobodyIsSaidToHaveGotWhatHisHandCantHold) {
    for (const bool isFull : {true, false}) {
        Begin(GetOneCard);
        sample.Player()->cards = {{16, isFull ? 4 : 1}};
        Open(GetOneCard);
        EXPECT_TRUE(StepUntil(60, [this] { return IsOver(); }));
        EXPECT_EQ(HasLogged("获取到1张"), !isFull);
    }
}

// Closed by somebody while it is read, or with a board whose lights somebody else has: nothing is lost, and
// nothing happens twice.
TEST_F(EventPanel, WhatWasAnnouncedHappensInAnyCase) {
    for (const RandomEventType event :
         {IllegalFundraising, GetPlot, AllOwnPlotUp, NearestPlotDown, BirthdayGift, AllPlayersGetRandomPlot,
          AllPlayersRandomPlotUp, CityCard, StreetRevival, MiracleBuilding, FundsFreeze, EstateCensus,
          ConstructionBoom, EndgameDevelopment}) {
        const std::string_view name = engine::EnumName(event);
        std::string ends[3];
        for (int way = 0; way < 3; ++way) {
            Begin(event);
            const std::string before = Money() + Belongings();
            if (way == 2)
                LedBoardOwners::MysteryConsortiumActive = LedBoardOwners::SkyDeedActive =
                    LedBoardOwners::ChargeConvergenceActive = LedBoardOwners::AlienAbductionActive = true;
            Open(event);
            StepFor(1);
            if (way == 1) Panels().ClosePanel("UIEventGenerate");
            EXPECT_TRUE(StepUntil(60, [this] { return IsOver(); })) << name << ", way " << way;
            ends[way] = Money() + Belongings();
            EXPECT_NE(ends[way], before) << name;
            LedBoardOwners::MysteryConsortiumActive = LedBoardOwners::SkyDeedActive =
                LedBoardOwners::ChargeConvergenceActive = LedBoardOwners::AlienAbductionActive = false;
        }
        EXPECT_EQ(ends[0], ends[1]) << name << ", closed early";
        EXPECT_EQ(ends[0], ends[2]) << name << ", without lights";
    }
}

TEST_F(EventPanel, ThePageIsNotSeenAgainAfterItsResult) {
    for (const auto& [event, result] :
         {std::pair(RecoverNearestPlot, "UIPlotChange"), std::pair(GetOneCard, "UIReward")}) {
        Begin(event);
        Open(event);
        const auto& page = *Panels().GetPanel("UIEventGenerate")->Object().Get<engine::CanvasGroup>();
        EXPECT_EQ(page.Alpha(), 1);
        ASSERT_TRUE(StepUntil(8, [&] { return Panels().IsActive(result); }));
        ASSERT_TRUE(StepUntil(8, [&] { return !Panels().IsActive(result); }));
        EXPECT_TRUE(page.Alpha() == 0 || !Panels().IsActive("UIEventGenerate")) << result;
    }
}

TEST_F(EventPanel, AnEventWithoutAPictureShowsThatOfItsBenefit) {
    Begin(GetOneCard);
    RandomEvent added = *EventEffect::Find(static_cast<int>(GetOneCard));
    added.id = 64;
    added.beneficial = RandomEventBenefit::Negative;
    auto param = std::make_shared<UIEventGenerateParam>();
    param->randomEvent = &added;
    Panels().ShowPanel("UIEventGenerate", param);
    const auto& icon =
        *Panels().GetPanel("UIEventGenerate")->Object().FindBelow("eventIcon")->Get<engine::Image>();
    ASSERT_TRUE(icon.GetSprite());
    EXPECT_EQ(icon.GetSprite()->Name(), "icon_event_2");
    Panels().ClosePanel("UIEventGenerate");
}

// A page has room for two lines, in both languages.
TEST_F(EventPanel, EveryTextFitsItsPage) {
    for (const TextLanguage language : {TextLanguage::EN, TextLanguage::CN}) {
        Localization::SetLanguage(language);
        for (const RandomEventType event : Events()) {
            const std::string_view name = engine::EnumName(event);
            Begin(event);
            Open(event);
            Step(0.01);
            auto& panel = Panels().GetPanel("UIEventGenerate")->Object();
            auto* text = panel.FindBelow("desc")->Get<engine::Text>();
            EXPECT_LE(text->LineCount(), 2) << name << ": " << text->GetText();
            EXPECT_LE(text->TextBounds().width, 1010) << name << ": " << text->GetText();
            EXPECT_EQ(text->GetText().find('{'), std::string::npos) << text->GetText();
            EXPECT_LE(panel.FindBelow("title")->Get<engine::Text>()->PreferredWidth(), 900) << name;
        }
    }
}

}  // namespace
}  // namespace Zantor
