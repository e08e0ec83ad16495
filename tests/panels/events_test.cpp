// Each event as the players see it, on boards where it finds much to do and where it finds nothing.
#include <functional>
#include <iostream>

#include "diagnostics/PanelSamples.h"
#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Text.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotMgr.h"
#include "led/engine/LedBoardOwners.h"
#include "PanelTest.h"
#include "ui/panels/events/EventEffect.h"
#include "ui/panels/events/UIEventGenerateParam.h"

namespace Zantor {
namespace {

constexpr int EventSquare = 4;
constexpr double Readable = 3.8;

class EventPanel : public PanelTest {
protected:
    using State = PlayGameProcedure;

    GameControlMgr& control = *GameControlMgr::Instance();
    PanelSample sample;

    EventPanel() { GuideUtil::SetGuideEnabled(false); }

    // All that the table has, by their ids.
    static std::vector<int> Events() {
        std::vector<int> ids;
        for (auto& event : ConfigMgr::Instance()->mRandomEventList->RandomEvents) ids.push_back(event.id);
        return ids;
    }
    const std::vector<std::shared_ptr<PlayerData>>& Players() { return control.PlayerMgr().PlayerDatas(); }

    // The frog has come to the event square, with three steps.
    void Begin(int seed) {
        Panels().UnLoadAll();
        engine::Random::Seed(seed);
        sample.StartGame();
        control.ChangeGameState(State::WaitUsePropOrThrowDice);
        StepUntil(10, [] { return !Panels().IsActive("UIEnterRoundTips"); });
        sample.Player()->curPos = sample.Player()->nextPos = EventSquare;
        sample.Player()->curMoveStep = 3;
        for (auto& player : Players()) player->invest = 500;
        control.PlotMgr().RebuildPlayerRolesOnPlots(Players());
    }
    void Open(int event) {
        sample.event = event;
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
    using enum RandomEventType;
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
        for (const int id : Events()) {
            Begin(id);
            prepare();
            control.PlotMgr().RebuildPlayerPlotReferences(Players());
            const std::string money = Money(), belongings = Belongings();
            const double start = engine::Clock::Time();
            Open(id);
            std::string order, shown;
            bool wasOpen = true;
            ASSERT_TRUE(StepUntil(60,
                                  [&] {
                                      std::string now;
                                      for (auto* panel : Panels().GetAllActivePanel()) {
                                          const std::string& name = panel->Object().Name();
                                          if (name != "UIMainUI" && name != "UIEventGenerate") now = name;
                                      }
                                      const double time = engine::Clock::Time() - start;
                                      const bool isOpen = Panels().IsActive("UIEventGenerate");
                                      if (isOpen && now != shown && !now.empty()) {
                                          order += engine::Format(" {0:F1} {1}", time, now);
                                          EXPECT_GE(time, Readable - 0.01) << id << " shows " << now;
                                      }
                                      shown = now;
                                      if (isOpen)
                                          EXPECT_EQ(Money(), money) << id << " pays before it has been seen";
                                      if (wasOpen && !isOpen) {
                                          order += engine::Format(" {0:F1} closed", time);
                                          EXPECT_GE(time, Readable - 0.01) << id;
                                      }
                                      wasOpen = isOpen;
                                      return IsOver();
                                  }))
                << board << ", event " << id << ":" << order << ", then in "
                << engine::EnumName(control.GetCurrentState());
            const bool moves = control.GetCurrentState() == State::WaitMovePiece;
            std::cout << id << ":" << order << "," << money << " ->" << Money() << "," << belongings << " ->"
                      << Belongings()
                      << (moves ? ", moves to " + std::to_string(sample.Player()->nextPos) : "") << "\n";
            const auto type = static_cast<RandomEventType>(id);
            const bool canMove = type == Forward12 || type == Forward6 || type == RandomTransmit ||
                                 type == ForcedConsumption ||
                                 (type == TimeRewind && board != boards[2].first);
            EXPECT_EQ(moves, canMove) << board << ", event " << id;
        }
    }
}

// Closed by somebody while it is read, or with a board whose lights somebody else has: nothing is lost, and
// nothing happens twice.
TEST_F(EventPanel, WhatWasAnnouncedHappensInAnyCase) {
    for (const int id : {1, 23, 25, 26, 39, 46, 49, 50, 51, 52, 53, 55, 56, 57}) {
        std::string ends[3];
        for (int way = 0; way < 3; ++way) {
            Begin(id);
            const std::string before = Money() + Belongings();
            if (way == 2)
                LedBoardOwners::MysteryConsortiumActive = LedBoardOwners::SkyDeedActive =
                    LedBoardOwners::ChargeConvergenceActive = LedBoardOwners::AlienAbductionActive = true;
            Open(id);
            StepFor(1);
            if (way == 1) Panels().ClosePanel("UIEventGenerate");
            EXPECT_TRUE(StepUntil(60, [this] { return IsOver(); })) << id << ", way " << way;
            ends[way] = Money() + Belongings();
            EXPECT_NE(ends[way], before) << id;
            LedBoardOwners::MysteryConsortiumActive = LedBoardOwners::SkyDeedActive =
                LedBoardOwners::ChargeConvergenceActive = LedBoardOwners::AlienAbductionActive = false;
        }
        EXPECT_EQ(ends[0], ends[1]) << "event " << id << ", closed early";
        EXPECT_EQ(ends[0], ends[2]) << "event " << id << ", without lights";
    }
}

TEST_F(EventPanel, ThePageIsNotSeenAgainAfterItsResult) {
    for (const auto& [id, result] : {std::pair(28, "UIPlotChange"), std::pair(37, "UIReward")}) {
        Begin(id);
        Open(id);
        const auto& page = *Panels().GetPanel("UIEventGenerate")->Object().Get<engine::CanvasGroup>();
        EXPECT_EQ(page.Alpha(), 1);
        ASSERT_TRUE(StepUntil(8, [&] { return Panels().IsActive(result); }));
        ASSERT_TRUE(StepUntil(8, [&] { return !Panels().IsActive(result); }));
        EXPECT_TRUE(page.Alpha() == 0 || !Panels().IsActive("UIEventGenerate")) << id;
    }
}

// A page has room for two lines, in both languages.
TEST_F(EventPanel, EveryTextFitsItsPage) {
    for (const TextLanguage language : {TextLanguage::EN, TextLanguage::CN}) {
        Localization::SetLanguage(language);
        for (const int id : Events()) {
            Begin(id);
            Open(id);
            Step(0.01);
            auto& panel = Panels().GetPanel("UIEventGenerate")->Object();
            auto* text = panel.FindBelow("desc")->Get<engine::Text>();
            EXPECT_LE(text->LineCount(), 2) << id << ": " << text->GetText();
            EXPECT_LE(text->TextBounds().width, 1010) << id << ": " << text->GetText();
            EXPECT_EQ(text->GetText().find('{'), std::string::npos) << text->GetText();
            EXPECT_LE(panel.FindBelow("title")->Get<engine::Text>()->PreferredWidth(), 900) << id;
        }
    }
}

}  // namespace
}  // namespace Zantor
