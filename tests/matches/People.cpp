#include "matches/People.h"

#include "board_link/MessageProcessor.h"
#include "bots/BotTurnRunner.h"
#include "devices/SpecialDiceMgr.h"
#include "engine/core/Clock.h"
#include "engine/core/Format.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Pointer.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelBase.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "ui/panels/setup/UIPieceChargeTipsParam.h"

namespace Zantor {
namespace {

constexpr const char* Pieces[] = {"frog", "duck", "octopus", "rabbit"};

GameControlMgr& Control() {
    return *GameControlMgr::Instance();
}

// The name of the panel that covers all others; empty when only the game's screen is open.
std::string TopPanel() {
    std::string top;
    int highest = -1;
    for (const UIPanelBase* panel : GameUIMgr::Instance()->GetAllActivePanel()) {
        const std::string& name = panel->Object().Name();
        const auto* canvas = panel->Object().Get<engine::Canvas>();
        if (!canvas || canvas->SortingOrder() <= highest || name == "UIMainUI" || name == "UISetting")
            continue;
        highest = canvas->SortingOrder();
        top = panel->Object().Name();
    }
    return top;
}

std::string PieceOf(const PlayerData& player) {
    return Pieces[player.roleId - 1];
}

}  // namespace

void People::Do(const std::string& command, double after) {
    if (command.starts_with("silence"))
        silentUntil_ = std::max(silentUntil_, engine::Clock::RealTime() + after + 10);
    deeds_.push_back(engine::Format("{0:F2} {1}", engine::Clock::RealTime() + after, command));
    table_.Play(engine::Format("{0} {1}", after, command));
}

void People::HoldStill(double seconds) {
    nextAt_ = std::max(nextAt_, engine::Clock::RealTime() + seconds);
}

void People::GoOn() {
    nextAt_ = 0;
}

void People::OnFrame() {
    if (hasSmartDice && engine::Clock::RealTime() >= smartDiceAt_) SpecialDiceMgr::SetEnabled(true);
    if (engine::Clock::RealTime() < nextAt_) return;
    if (deeds_.size() > 60) deeds_.erase(deeds_.begin(), deeds_.begin() + 30);
    // Most answer within a second or two; some are in the kitchen.
    HoldStill(Happens(2) ? chance_.Range(5.0f, 25.0f) : chance_.Range(0.3f, 2.2f));
    if (Happens(troublePercent)) MakeTrouble();
    if (hasSmartDice && Happens(troublePercent)) TroubleSmartDice();
    // Bots wait while the menu is open.
    if (!BotTurnRunner::IsBotTurn() || TopPanel() == "UIMenu" || Happens(5)) Act();
}

void People::Act() {
    using enum PlayGameProcedure;
    const std::string panel = TopPanel();
    const auto state = Control().GetCurrentState();
    // The tutorial talks while they play.
    const bool isDecision = panel.empty() || panel == "UIEnterRoundTips" ||
                            (panel == "UIGuide" && (state == WaitMovePiece || Happens(30)));
    if (!isDecision) return Answer(panel);
    if (state == WaitMovePiece || state == PickUpPiece) return MovePiece();
    ThrowOrUseCard();
}

void People::Answer(const std::string& panel) {
    if (SetUp(panel)) return;
    if (panel == "UIMenu") return UseMenu();
    if (panel == "UIDiceChargeTips") return ChargeDie();
    if (panel == "UIPieceChargeTips") {
        const auto* tips = GameUIMgr::Instance()->GetPanel(panel);
        const auto param = std::dynamic_pointer_cast<UIPieceChargeTipsParam>(tips->BotParameters());
        return ChargePiece(param ? param->roleId - 1 : 0);
    }
    if (panel == "UISwipeCardTips" && !Happens(10))
        return Do("swipe " + PieceOf(*Control().CurPlayerData()), 0.5);
    if (panel == "UIPrison" && !Happens(10)) {
        Do("throw");
        return HoldStill(3);
    }
    Press(chance_.Range(1, 4));
    if (Happens(10)) Press(chance_.Range(1, 4), 0.2);  // impatient
}

// --- From the menu to the first turn. Whoever left a game by mistake goes on with it.

bool People::SetUp(const std::string& panel) {
    const auto& players = Control().PlayerMgr().PlayerDatas();
    const int bound = static_cast<int>(
        std::ranges::count_if(players, [](auto& player) { return player->roleId > 0 && !player->isBot; }));
    if (panel == "UISelectGame") {
        ChooseGame();
    } else if (panel == "UIGuideSwitch") {
        Press(Happens(30) ? 1 : 3);
    } else if (panel == "UISelectRobot") {
        Press(Happens(50) ? 2 : 3);
    } else if (panel == "UIBindDice") {
        if (Control().BindDiceProcedure() < BindDiceProcedure::StartTestDice) {
            SpecialDiceMgr::IsEnabled() ? ConfirmSmartDice() : ChargeDie();
        } else {
            Do("throw");
            HoldStill(4);
        }
    } else if (panel == "UIBindRole" || panel == "UIBindPiece") {
        // Whoever has chosen a game without bots by mistake needs a rival.
        const int wanted = Control().GameControlData()->robotCount > 0 ? seats : std::max(seats, 2);
        bound < wanted ? ChargePiece((bound + seats) % 4) : Press(2);
    } else if (panel == "UIPlaceStart") {
        const int piece = chance_.Range(0, 4);
        Do(engine::Format("move {0} 0", Pieces[piece]));
    } else {
        return false;
    }
    return true;
}

void People::ChooseGame() {
    const engine::SceneObject& menu = GameUIMgr::Instance()->GetPanel("UISelectGame")->Object();
    const bool goesOn = menu.FindBelow("continueGame")->IsActiveSelf();
    const char* wanted = goesOn ? "continueGame" : wantBots ? "robot" : "newGame";
    Press(menu.FindBelow(wanted)->Find("frame")->IsActiveSelf() ? 2 : 3);
    HoldStill(1);
}

void People::ChargePiece(int piece) {
    Do(engine::Format("charge {0} 95", Pieces[piece]));
    const auto player = Control().PlayerMgr().GetPlayerDataByRoleId(piece + 1);
    Do(engine::Format("put {0} {1}", Pieces[piece], player ? player->curPos : 0), 3);
    HoldStill(4);
}

// "Go on" is the one that is chosen first. Some look at a page before.
void People::UseMenu() {
    const int page = Happens(40) ? chance_.Range(1, 6) : 0;
    double after = 0;
    const auto press = [&](int button) { Press(button, after += 0.6); };
    for (int i = 0; i < page; ++i) press(3);
    if (page > 0) {
        press(2);
        if (Happens(50)) press(1);
        press(page == 2 ? 3 : 2);
        for (int i = 0; i < page; ++i) press(1);
    }
    press(2);
    HoldStill(after + 1);
}

void People::ChargeDie() {
    Do(engine::Format("charge die{0} 95", 1 + die_));
    Do("charge none", 2.5);
    die_ = 1 - die_;
    HoldStill(3.5);
}

void People::ConfirmSmartDice() {
    const auto& panel = GameUIMgr::Instance()->GetPanel("UIBindDice")->Object();
    if (const auto* question = panel.FindBelow("SpecialDiceConfirmation"))
        engine::Pointer::Click(*question->FindBelow("Continue"));
}

void People::ThrowOrUseCard() {
    const int what = chance_.Range(0, 100);
    const auto player = Control().CurPlayerData();
    if (what < 50) {
        Do(Happens(3) ? "throw die1" : "throw");
        HoldStill(Happens(10) ? 0.5 : 3);
    } else if (what < 85) {
        Press(chance_.Range(0, 3) == 0 ? 1 : 2);
    } else if (what < 90) {
        Press(3);
    } else if (what < 95 && player) {
        Do("swipe " + PieceOf(*player));
    } else if (what < 97) {
        Do(engine::Format("swipe {0}", chance_.Range(16, 60)));
    } else {
        Do("button 1 3");
        HoldStill(1);
    }
}

// Wherever it is put down, it has arrived; so some put it down a square off.
void People::MovePiece() {
    const auto player = Control().CurPlayerData();
    if (!player) return;
    const int square = Happens(5) ? chance_.Range(0, 36) : player->nextPos;
    if (Happens(10)) {
        Do("lift " + PieceOf(*player));
        Do(engine::Format("put {0} {1}", PieceOf(*player), square), chance_.Range(0.1f, 4.0f));
        return HoldStill(5);
    }
    Do(engine::Format("move {0} {1}", PieceOf(*player), square));
    HoldStill(1.5);
}

void People::MakeTrouble() {
    static const std::vector<std::string> troubles = {
        "cut link",          "board off",      "silence die1",   "silence die2",
        "throw die1",        "jolt frog",      "jolt duck",      "battery die1 4",
        "battery die2 4",    "battery frog 4", "battery duck 4", "battery rabbit 4",
        "battery octopus 4", "overflow",       "button 1 3",     "button 2",
        "button 1",          "button 3",       "swipe 16",       "swipe 2",
        "lift frog",         "throw",          "lose 2",         "delay 0.4",
        "charge frog",       "move duck 7"};
    const std::string& what = chance_.AnyOf(troubles);
    const double after = chance_.Range(0.0f, 3.0f);
    Do(what, after);
    if (what == "board off") Do("board on", after + 4);
    if (what == "lift frog") Do("put frog 0", after + 2);
    if (what == "charge frog") Do("put frog 0", after + 3);
    if (what == "delay 0.4") Do("delay 0", after + 5);
    if (what.starts_with("silence")) Do("silence none", after + 8);
}

void People::TroubleSmartDice() {
    const std::string die = Happens(50) ? "die1" : "die2", other = die == "die1" ? "die2" : "die1";
    // Much of it happens while they roll.
    if (Happens(60)) Do("throw");
    const double after = chance_.Range(0.0f, 3.0f), until = after + chance_.Range(0.5f, 30.0f);
    const auto both = [&](const std::string& begin, const std::string& end) {
        Do(begin, after);
        Do(end, until);
    };
    switch (chance_.Range(0, 14)) {
        case 0:
        case 1:
            return Do("cut " + die, after);
        case 2:
            both(other + " off", other + " on");
            return both(die + " off", die + " on");
        case 3:
            return both(die + " off", die + " on");
        case 4:
            return Do("throw", after);  // once more
        case 5:
            return both("throw " + die, "throw " + other);
        case 6:
            return Do("battery " + die + " " + std::to_string(chance_.Range(0, 12)), after);
        case 7:
            return both("charge " + die + " 95", "charge none");
        case 8:
            return Do("lose " + die + " 1", after);
        case 9:
            return both("delay " + die + " 1.5", "delay " + die + " 0");
        case 10:
            return both("refuse " + die + " DICE_STATUS ERROR_BUSY", "refuse " + die + " none");
        case 11:
            return both("silence " + die, "silence none");
        case 12:
            return both("bluetooth off", "bluetooth on");
        default:  // somebody tries the board's own dice, and may stay with them
            SpecialDiceMgr::SetEnabled(false);
            hasSmartDice = !Happens(10);
            smartDiceAt_ = engine::Clock::RealTime() + until;
    }
}

}  // namespace Zantor
