// What players win: shown for a while, and theirs from the first moment.
#include "engine/core/Clock.h"
#include "engine/media/Loudspeaker.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "PanelTest.h"
#include "samples/PanelSamples.h"
#include "ui/panels/property/UIAssetAllocatParam.h"
#include "ui/panels/property/UIPassStartParams.h"
#include "ui/panels/property/UIReardParam.h"

namespace Zantor {
namespace {

// Checks the panels for rewards, for passing the start and for investing. Each test fills a param,
// shows the panel and compares the player's cash or pending reward with the configured amounts.
// Counted hooks the shared counter answers to onClose, and StaysOpen steps until the panel has
// closed by itself. Money is checked apart from the show, because it may be credited long before
// the panel goes.
class Rewards : public PanelTest {
protected:
    Rewards() {
        sample.StartGame();
        player = sample.Player();
    }

    // Returns the same param, not a copy, so a test can change it later and the counter stays
    // attached.
    template <class Param>
    std::shared_ptr<Param> Counted(std::shared_ptr<Param> param) {
        param->onClose = [this] { ++answers; };
        return param;
    }
    // Measures from this call, so it has to follow ShowPanel directly. Unscaled time keeps running
    // when a test sets the clock's scale to 0.
    double StaysOpen(const std::string& panel) {
        const double opened = engine::Clock::UnscaledTime();
        EXPECT_TRUE(StepUntil(20, [&] { return !Panels().IsActive(panel); }));
        return engine::Clock::UnscaledTime() - opened;
    }
    void Press(int button) { PanelTest::Press(button, 0.4); }

    PanelSample sample;
    std::shared_ptr<PlayerData> player;
    int answers = 0;
};

TEST_F(Rewards, AreShownUntilTheVoiceHasSaidIt) {
    auto param = Counted(std::make_shared<UIReardParam>());
    param->rewardDatas = {RewardData::GiveCash(player, 300)};
    Panels().ShowPanel("UIReward", param);
    EXPECT_GT(StaysOpen("UIReward"), 1.4);
    EXPECT_EQ(answers, 1);

    // The param is used again with its onClose. This reward closes the panel before a single step,
    // yet still gives the second answer.
    param->rewardDatas = {RewardData()};
    param->rewardDatas[0].rewardId = 1001;
    Panels().ShowPanel("UIReward", param);
    EXPECT_FALSE(Panels().IsActive("UIReward")) << "ultimate cards have a show of their own";
    EXPECT_EQ(answers, 2);
}

TEST_F(Rewards, TheStartPaysOnceAndAtOnce) {
    const auto config = ConfigMgr::Instance()->GetPassStartRewardConfig(1);
    const int before = player->cash;
    player->pendingPassStartInvestReward = 120;
    auto param = Counted(std::make_shared<UIPassStartParams>());
    param->passStartRewardCount = 1;
    engine::Clock::SetScale(0);  // nor does it wait for the game
    Panels().ShowPanel("UIPassStart", param);
    // No step has been made since ShowPanel, so the configured cash and the pending 120 are
    // credited while it opens. The same sum after closing shows that nothing is paid twice.
    EXPECT_EQ(player->cash, before + config.cash + 120);
    EXPECT_GE(StaysOpen("UIPassStart"), 2.9);
    engine::Clock::SetScale(1);
    EXPECT_EQ(player->cash, before + config.cash + 120);
    EXPECT_EQ(answers, 1);
}

TEST_F(Rewards, WhoCannotInvestChoosesAgain) {
    const auto config = ConfigMgr::Instance()->GetPassStartInvestConfig(1);
    // With a cost of 0, the cash set below would be -1 and the case of too little money would mean
    // nothing.
    ASSERT_GT(config.cost, 0);
    auto param = Counted(std::make_shared<UIAssetAllocatParam>());
    param->passStartRewardCount = 1;

    player->cash = config.cost - 1;
    Panels().ShowPanel("UIAssetAllocation", param);
    StepFor(0.5);
    // One short of the cost, so the choice is refused and the panel stays open. Button 4 then
    // closes it without an investment.
    Press(1);
    EXPECT_TRUE(Panels().IsActive("UIAssetAllocation"));
    Press(4);
    EXPECT_FALSE(Panels().IsActive("UIAssetAllocation"));
    EXPECT_EQ(player->pendingPassStartInvestReward, 0);

    // Exactly the cost is enough and leaves 0. The pending reward is larger than the stake and is
    // not yet part of the cash.
    player->cash = config.cost;
    Panels().ShowPanel("UIAssetAllocation", param);
    StepFor(0.5);
    Press(1);
    EXPECT_EQ(player->cash, 0);
    EXPECT_GT(player->pendingPassStartInvestReward, config.cost);
    EXPECT_EQ(answers, 2);
}

TEST_F(Rewards, WhatToInvestIsAskedAloudAlsoWhenASkillsNewsGoesMeanwhile) {
    Panels().ShowPanel("UIPassiveActive", sample.For("UIPassiveActive"));
    SoundMgr::Instance()->PlaySystemVoice(SystemVoice::DiceSame);
    auto param = std::make_shared<UIAssetAllocatParam>();
    param->passStartRewardCount = 1;
    Panels().ShowPanel("UIAssetAllocation", param);
    // Closing the older panel must not take the newer one's question with it.
    Panels().ClosePanel("UIPassiveActive");
    // Looks through the sounds played so far at each step, as the question may have to wait for
    // the voice already speaking.
    EXPECT_TRUE(StepUntil(5, [] {
        return std::ranges::any_of(engine::Loudspeaker::Played(), [](auto& sound) {
            return sound.address.ends_with("pleaseAssetAllocation.mp3");
        });
    }));
}

}  // namespace
}  // namespace Zantor
