// Set-up at the simulated table, by hands that do anything at any moment: they charge things, take them off
// too early and swap them, wrong ones among them, press buttons, throw dice and lose the link. What is bound
// when stands here a second time, as people would put it, and the screen has to agree in every frame.
// Wherever the hands have got to, a family that reads what it is asked for comes to its first turn.
#include "board_link/TableTest.h"
#include "engine/core/EnumName.h"
#include "engine/core/Format.h"
#include "engine/core/Lists.h"
#include "engine/ui/Text.h"
#include "foundation/Localization.h"
#include "protocol/board/Zantor.pb.h"
#include "support/Rounds.h"
#include "thin_panels/ThinPanel.h"
#include "ui/panels/setup/UIPieceChargeTipsParam.h"
#include "ui/panels/setup/UIRoleSkill.h"

namespace Zantor {
namespace {

// What lies on the charger, as far as the board has told.
struct Charger {
    bool isTouched = false;  // by something that isn't known yet, or hasn't told its level
    bool isDie = false;
    int id = -1, level = 0;
    int contact = 0;  // rises with each thing that comes

    // Takes over one report from the board. A thing that is connected but sends level 255 has its
    // id already and still counts as touched.
    void Hear(const Protocol::ChargerStatus& status) {
        const bool isKnown = status.state() == Protocol::ChargerStatus::CONNECTED;
        const auto before = std::pair(isDie, id);
        isTouched = status.state() == Protocol::ChargerStatus::DETECTED || status.battery_level() == 255;
        isDie = isKnown && status.dev_type() == Protocol::DICE;
        id = isKnown ? static_cast<int>(status.dev_id()) : -1;
        level = static_cast<int>(status.battery_level());
        // Kind and id are compared together, so a die and a piece with the same number are two
        // contacts. A die reported at 20 and then at 95 is one contact; taken off and put back it
        // is a second, because the id was -1 in between.
        contact += id >= 0 && before != std::pair(isDie, id);
    }
    // 86 isn't enough, 95 is, and the upper bound keeps out 255, the level that hasn't been told.
    bool IsFull() const { return level >= 90 && level <= 100; }
};

// Each die counts once it was full. When it comes again, the other one is asked for.
struct DiceRules {
    using enum BindDiceProcedure;

    BindDiceProcedure now = WaitDiceCharge;
    std::vector<int> done;
    double until = 0;            // then the check mark has been seen
    int asked = 0, settled = 0;  // how often, and for which contact there is nothing more to say

    // Runs for each report and again in each frame, so it has to give the same result when nothing
    // has changed. The frames are what ends the check mark, since no report need come then.
    void Look(const Charger& charger, double time) {
        if (now == DiceChargeDone && time >= until) now = done.size() == 2 ? StartTestDice : WaitDiceCharge;
        if (now != WaitDiceCharge && now != DiceCharging) return;
        const bool charges = charger.isDie && !engine::Contains(done, charger.id);
        now = charges ? DiceCharging : WaitDiceCharge;
        // A die that was full before is complained about once for each contact. Without settled,
        // one that stays on the charger would raise asked in every frame.
        if (charger.isDie && !charges && settled != charger.contact) {
            settled = charger.contact;
            ++asked;
        }
        if (!charges || !charger.IsFull()) return;
        // The die that has just become full usually still lies there when the check mark goes. Its
        // contact is settled here, so that it isn't taken for a repeated one; lifted and put back,
        // it is.
        settled = charger.contact;
        done.push_back(charger.id);
        now = DiceChargeDone;
        until = time + 0.5;
    }
};

// The piece on the charger is that of the seat that waits, unless it has an owner. Once it was full it stays
// his.
struct PieceRules {
    using enum BindPieceProcedure;

    // bound counts the seats at the front of the list that have their piece for good.
    int bots = 0, bound = 0;
    std::vector<int> seats;     // their roles; the last one may still have none
    bool isIntroduced = false;  // he who was bound last

    void Look(const Charger& charger, bool introduces) {
        if (seats.empty() || isIntroduced || AllThere()) return;
        // Piece id 2 is role 3. An empty charger has id -1 and gives 0, the same as a die, which
        // means nobody.
        const int role = charger.isDie ? 0 : charger.id + 1;
        // Only bound seats are searched. The open seat holds the role of the piece that is
        // charging, and would otherwise find itself taken in the next frame.
        const bool isTaken = std::find(seats.begin(), seats.begin() + bound, role) != seats.begin() + bound;
        seats.back() = isTaken ? 0 : role;
        if (seats.back() == 0 || !charger.IsFull()) return;
        ++bound;
        isIntroduced = introduces;
        // With two bots, the second bound piece makes four players and no further seat is opened.
        // Before that, seats {2, 3} with both bound become {2, 3, 0}.
        if (!AllThere()) seats.push_back(0);
    }
    bool AllThere() const { return bound > 0 && bound + bots >= 4; }
    BindPieceProcedure Now() const {
        if (seats.empty()) return None;
        // Comes before AllThere, so the last player is introduced too before the state becomes
        // AllSelectRole.
        if (isIntroduced) return PieceChargeDone;
        if (AllThere()) return AllSelectRole;
        return seats.back() ? PieceCharging : WaitPiecePlacedCharge;
    }
    // One bound player and one bot may start, a single player without bots may not. While a piece
    // is charging or being introduced, the state is another one and the start has to wait.
    bool CanStart() const {
        return (Now() == WaitPiecePlacedCharge || Now() == AllSelectRole) && bound > 0 && bound + bots >= 2;
    }
};

// When a saved game goes on, both dice are charged in any order, then a piece for each player. A die that
// comes while the first one is shown full counts afterwards, and if it was full itself even when it has left.
struct PromptRules {
    std::vector<int> roles;  // whose pieces are still to be charged
    std::vector<int> dice;   // those that were full
    bool charges = false, isDieShown = false, isPieceShown = false;
    double until = 0;  // then what is full has been shown
    Charger meanwhile;

    // The second die still belongs to the dice while it is shown full, although the list already
    // has two entries. The first piece is asked for after that.
    bool AsksForDice() const { return dice.size() < 2 || isDieShown; }
    bool IsOver() const { return !AsksForDice() && roles.empty(); }

    void Look(const Charger& charger, double time) {
        // Once something full is kept here, reports with another id no longer replace it. So a die
        // at 95 survives the empty charger, whose id is -1, until its turn comes.
        if (isDieShown && !(meanwhile.IsFull() && charger.id != meanwhile.id))
            if (charger.isDie || !meanwhile.IsFull()) meanwhile = charger;
        if ((isDieShown || isPieceShown) && time < until) return;
        // The role is dropped when its piece has been shown long enough, not when it is full,
        // because the prompt still names it until then.
        if (std::exchange(isPieceShown, false)) roles.erase(roles.begin());
        // What was kept goes first. If it isn't a full die, what lies on the charger now is looked
        // at in the next line.
        if (std::exchange(isDieShown, false)) Take(std::exchange(meanwhile, {}), time);
        if (!isDieShown) Take(charger, time);
    }

private:
    void Take(const Charger& charger, double time) {
        // Either die will do as long as it hasn't been full, but a piece must belong to the first
        // role in the list.
        charges = AsksForDice() ? charger.isDie && !engine::Contains(dice, charger.id)
                                : !roles.empty() && !charger.isDie && charger.id + 1 == roles.front();
        charges = charges && charger.level != 255;
        if (!charges || !charger.IsFull()) return;
        (AsksForDice() ? isDieShown : isPieceShown) = true;
        // Has to follow the choice of the flag above. With the second die added first,
        // AsksForDice() would turn false and the piece would be marked as shown.
        if (isDieShown) dice.push_back(charger.id);
        until = time + 0.8;
    }
};

class LongSetUp : public TableTest {
protected:
    static constexpr double Frame = 0.05;
    static constexpr double Tolerance = 0.3;  // for what takes a frame or two

    LongSetUp() {
        ThinPanel::StandInForAll(false);
        ExpectLog("[Dice]");  // one of them is thrown alone
        Connect();
        BleConnectMgr::Instance()->onNotificationReceived.Add([this](const std::string& bytes) {
            Protocol::Notification notification;
            if (!notification.ParseFromString(bytes) || !notification.has_charger_status()) return;
            // The link is looked at before the report is used. The other way round, the first
            // report after a break would be wiped by the reset.
            NoticeLink();
            charger.Hear(notification.charger_status());
            // Several reports can arrive within one frame, so the rules look at each of them and
            // not just at the last state.
            if (IsIn(GameMainProcedure::BindDice)) dice.Look(charger, Time());
            prompts.Look(charger, Time());
        });
    }

    static double Time() { return engine::Clock::RealTime(); }
    bool IsIn(GameMainProcedure procedure) const { return control.MainProcedure() == procedure; }

    // --- What is on the screen, and in the same words what should be.

    static bool Shows(const char* panel) { return GameUIMgr::Instance()->IsActive(panel); }
    // A name with a slash is a path from the panel's root; a plain name is searched at any depth.
    static engine::SceneObject& Part(const char* panel, const std::string& name) {
        auto& all = GameUIMgr::Instance()->GetPanel(panel)->Object();
        return name.find('/') == std::string::npos ? *all.FindBelow(name) : *all.Find(name);
    }
    static bool IsSeen(const char* panel, const std::string& name) {
        return Part(panel, name).IsActiveInHierarchy();
    }
    static std::string Words(const char* panel, const char* name) {
        return Part(panel, name).GetInChildren<engine::Text>()->GetText();
    }

    std::string ShownDice() const {
        // States beyond StartTestDice are shown as that one, since DiceRules goes no further.
        std::string all(engine::EnumName(std::min(control.BindDiceProcedure(), DiceRules::StartTestDice)));
        // The same condition stands in DueDice, so both strings end at the same place. If one is
        // changed, the other must follow.
        if (charger.isTouched || dice.now == DiceRules::DiceChargeDone ||
            dice.now == DiceRules::StartTestDice)
            return all;
        for (const char* slot : {"chargers/white/", "chargers/black/"})
            all += IsSeen("UIBindDice", slot + std::string("gou"))    ? " full"
                   : IsSeen("UIBindDice", slot + std::string("fill")) ? " charges"
                                                                      : " waits";
        return all + " " + Words("UIBindDice", "tips") + std::to_string(repeated.Count());
    }
    std::string DueDice() const {
        std::string all(engine::EnumName(dice.now));
        if (charger.isTouched || dice.now == DiceRules::DiceChargeDone ||
            dice.now == DiceRules::StartTestDice)
            return all;
        const bool charges = dice.now == DiceRules::DiceCharging, isSecond = !dice.done.empty();
        // The first slot is the white one, whichever die comes first. With one die full and the
        // other charging this gives " full charges"; with the first one charging, " charges
        // waits".
        all += isSecond ? " full" : charges ? " charges" : " waits";
        all += isSecond && charges ? " charges" : " waits";
        return all + " " +
               Localization::GetText(charges    ? "UIBindDice.text01"
                                     : isSecond ? "UIBindDice.text05"
                                                : "UIBindDice.text02") +
               std::to_string(dice.asked);
    }

    // Then just the state and the roles are compared, as the cards need time to follow. It also
    // makes sure that seats[0] exists for the code in DuePieces.
    bool IsInMotion() const { return charger.isTouched || pieces.seats.empty() || Time() < boundAt + 0.8; }
    std::string ShownPieces() const {
        std::string all(engine::EnumName(control.BindPieceProcedure()));
        for (auto& player : control.PlayerMgr().PlayerDatas()) all += " " + std::to_string(player->roleId);
        if (IsInMotion()) return all;
        if (Shows("UIBindRole")) return all + " " + Words("UIBindRole", "sign");
        // A card without a visible state adds nothing, so the number of open cards is compared as
        // well.
        for (const std::string card : {"row/card1", "row/card2", "row/card3", "row/card4"})
            all += IsSeen("UIBindPiece", card + "/state1")   ? " waits"
                   : IsSeen("UIBindPiece", card + "/state2") ? " charges"
                   : IsSeen("UIBindPiece", card + "/state3") ? " full"
                                                             : "";
        return all + (IsSeen("UIBindPiece", "btnGreen") ? " start" : "");
    }
    std::string DuePieces() const {
        std::string all(engine::EnumName(pieces.Now()));
        for (int role : pieces.seats) all += " " + std::to_string(role);
        if (IsInMotion()) return all;
        // With nobody bound and no piece charging, the text follows the dice: a total of 8 leads
        // to UIBindRole.extra09.
        if (Shows("UIBindRole"))
            return all + " " +
                   Localization::GetText(pieces.bound      ? "UIBindRole.extra02"
                                         : pieces.seats[0] ? "UIBindRole.extra01"
                                                           : engine::Format("UIBindRole.extra{0:D2}",
                                                                            Data().bindOrderDiceTotal + 1));
        // The open seat is left out while the player before it is introduced, although it is in
        // the list already.
        for (int seat = 0; seat < static_cast<int>(pieces.seats.size()); ++seat)
            if (seat < pieces.bound)
                all += " full";
            else if (!pieces.isIntroduced)
                all += pieces.seats[seat] ? " charges" : " waits";
        return all + (pieces.CanStart() ? " start" : "");
    }

    static std::string ShownPrompt() {
        if (Shows("UIDiceChargeTips")) {
            int waiting = 0, charging = 0;
            for (const std::string die : {"1", "2"}) {
                waiting += IsSeen("UIDiceChargeTips", "waits" + die);
                charging += IsSeen("UIDiceChargeTips", "charges" + die);
            }
            return engine::Format("{0} dice wait, {1} charges", waiting, charging);
        }
        if (!Shows("UIPieceChargeTips")) return "";
        const auto about = std::dynamic_pointer_cast<UIPieceChargeTipsParam>(
            GameUIMgr::Instance()->GetPanel("UIPieceChargeTips")->BotParameters());
        return engine::Format("role {0} {1}", about->roleId,
                              IsSeen("UIPieceChargeTips", "panel/state1") ? "waits" : "charges");
    }
    std::string DuePrompt() const {
        if (prompts.IsOver()) return "";
        if (!prompts.AsksForDice())
            return engine::Format("role {0} {1}", prompts.roles.front(),
                                  prompts.charges ? "charges" : "waits");
        // A die shown full still counts as charging, not as done. For the second die that is 2
        // entries minus 1 shown, hence "0 dice wait, 1 charges".
        const int charging = prompts.charges,
                  done = static_cast<int>(prompts.dice.size()) - prompts.isDieShown;
        return engine::Format("{0} dice wait, {1} charges", 2 - done - charging, charging);
    }

    // --- Time passes.

    void Live(double seconds) {
        // Moves time on frame by frame, lets the rules look at the charger and compares them with
        // the screen. Steps made with StepFor aren't compared.
        for (const double end = Time() + seconds; Time() < end && !HasFailure();) {
            // Asked before the step, because the step itself may start the game and close the
            // panel.
            const bool couldStart = pieces.CanStart() && Time() > readyAt - Tolerance;
            const bool wasBinding = Shows("UIBindPiece");
            Step(Frame);
            NoticeLink();
            if (IsIn(GameMainProcedure::BindDice)) dice.Look(charger, Time());
            if (IsIn(GameMainProcedure::BindPiece)) LookAtPieces(wasBinding);
            prompts.Look(charger, Time());

            std::string shown, due;
            if (isResumed) {
                shown = ShownPrompt();
                due = DuePrompt();
            } else if (Shows("UIBindDice")) {
                shown = ShownDice();
                due = DueDice();
            } else if ((Shows("UIBindRole") || Shows("UIBindPiece")) && !UIRoleSkill::IsShowing()) {
                shown = ShownPieces();
                due = DuePieces();
            } else if (wasBinding && Shows("UIPlaceStart")) {
                // The start must have been allowed just before. Moves made earlier don't count for
                // placing the pieces, so the record is emptied here.
                EXPECT_TRUE(couldStart) << journal;
                moved.clear();
            } else if (Shows("UILoading")) {
                // By the time the loading screen shows, each human player's piece must have been
                // named in a move since then.
                for (auto& player : control.PlayerMgr().PlayerDatas())
                    EXPECT_TRUE(player->isBot || moved.find(Pieces[player->roleId - 1]) != std::string::npos)
                        << player->roleId << " isn't on Start" << journal;
            }
            // Any agreement renews the time, so the two may differ for less than 0.3 s, about six
            // frames. Screens that aren't compared leave both strings empty, which counts as
            // agreement.
            if (shown == due || (isResumed && charger.isTouched)) agreedAt = Time();
            EXPECT_LT(Time() - agreedAt, Tolerance) << "shown: " << shown << "\ndue:   " << due << journal;
        }
    }
    // After a break nobody knows what lies there until the board tells it again.
    void NoticeLink() {
        const bool had = std::exchange(hasLink, BleConnectMgr::Instance()->IsConnected());
        // Hearing a blank status keeps the contact number, which a new Charger would set back to
        // 0. The thing that is reported again then counts as a new contact.
        if (hasLink && !had) charger.Hear(Protocol::ChargerStatus());
    }
    void LookAtPieces(bool wasBinding) {
        if (pieces.seats.empty() && !control.PlayerMgr().PlayerDatas().empty()) pieces.seats = {0};
        // Moves along until the panel has been seen, and then stays at about three seconds after
        // it appeared.
        if (!wasBinding) readyAt = Time() + 3;
        // How long an introduction lasts isn't modelled. After 0.5 s its end is taken from the
        // game, and the wait for the start begins anew.
        if (pieces.isIntroduced && Time() > boundAt + 0.5 &&
            control.BindPieceProcedure() != PieceRules::PieceChargeDone) {
            pieces.isIntroduced = false;
            readyAt = Time() + 3;
        }
        const int bound = pieces.bound;
        const bool wasHeld = std::exchange(isHeld, UIRoleSkill::IsBindingInputBlocked());
        // Nothing is bound while the input is blocked. A bound player is introduced if the piece
        // panel was already up, or is up when the block ends.
        if (!isHeld) pieces.Look(charger, wasBinding || (wasHeld && Shows("UIBindPiece")));
        if (pieces.bound != bound) boundAt = Time();
    }

    static std::string OpenPanels() {
        std::string names;
        for (auto* panel : GameUIMgr::Instance()->GetAllActivePanel()) names += panel->Object().Name() + " ";
        return names;
    }

    // --- Hands.

    void Act(const std::string& command) {
        journal += engine::Format("\n{0:F2} ", Time()) + command;
        Do(command);
        if (command.starts_with("move ")) moved += command;
    }
    void DoAnything() {
        static const std::vector<std::string> things = {"die1", "die2", "frog", "duck", "octopus", "rabbit"};
        // Entries that stand here twice are drawn more often.
        static const std::vector<std::string> others = {
            "button 1",    "button 2",    "button 2",       "button 3",      "throw",      "throw die1",
            "charge none", "charge none", "charger stall",  "charger short", "charger ok", "cut link",
            "board off",   "move frog 0", "move octopus 5", "lift duck",     "smart dice"};
        const std::string other = chance.AnyOf(others);
        if (chance.Range(0, 5) > 1)
            Act(engine::Format("charge {0} {1}", chance.AnyOf(things),
                               chance.AnyOf<int>({20, 60, 86, 95, 100, 255})));
        else if (other != "smart dice")
            Act(other);
        else if (Shows("UIBindDice"))
            TrySmartDice();
        Live(chance.Range(0.0f, 3.0f));
        // The link comes back before the next deed, so the hands can't stay cut off.
        if (!hasLink) Act("board on");
    }
    // Somebody switches to smart dice and back. All begins anew.
    void TrySmartDice() {
        journal += engine::Format("\n{0:F2} smart dice", Time());
        SpecialDiceMgr::SetEnabled(true);
        StepFor(chance.Range(0.0f, 3.0f));
        SpecialDiceMgr::SetEnabled(false);
        // Rules, events and charger are emptied together: asked is compared with the number of
        // events, and settled with the contact number.
        dice = {};
        repeated.events.clear();
        charger = {};
        // agreedAt has stood still meanwhile. After a longer stay with smart dice the first
        // compared frame must agree, and this gives the panel time to return.
        StepFor(0.1);
    }
    void Charge(const std::string& thing) {
        // Full, and left for longer than the 0.5 or 0.8 s for which it is shown.
        Act("charge " + thing + " 95");
        Live(2);
        Act("charge none");
        Live(1);
    }
    // What the screen asks for. What it can't know by sight the family tries one after the other.
    void DoAsAsked() {
        // One count serves both: 1 gives die1 and Pieces[1], 2 gives die2 and Pieces[2]. Four
        // calls in a row try all four pieces.
        const std::string piece = Pieces[++tried % 4], die = tried % 2 ? "die1" : "die2";
        // Must come before the charging below, which also covers UIBindPiece. Otherwise the family
        // would go on binding pieces instead of starting.
        if (UIRoleSkill::IsShowing() || (Shows("UIBindPiece") && pieces.CanStart())) {
            Act("button 2");
        } else if (Shows("UIDiceChargeTips") ||
                   (Shows("UIBindDice") && dice.now != DiceRules::StartTestDice)) {
            Charge(die);
        } else if (Shows("UIBindDice")) {
            Act("throw 3 5");
            Live(5);
        } else if (Shows("UIPlaceStart")) {
            for (auto& player : control.PlayerMgr().PlayerDatas())
                if (!player->isBot) Act(std::string("move ") + Pieces[player->roleId - 1] + " 0");
        } else if (Shows("UIPieceChargeTips") || Shows("UIBindRole") || Shows("UIBindPiece")) {
            Charge(piece);
        }
        Live(1);
    }
    // First a random number of deeds, mostly wild ones, then nothing but what the screen asks for.
    // A charger that was made to stall is put right in between, since from there on the first turn
    // has to be reached within 240 simulated seconds.
    void PlayToTheFirstTurn() {
        for (int deeds = chance.Range(0, 40);
             deeds > 0 && !HasFailure() && !IsIn(GameMainProcedure::PlayGame); --deeds)
            chance.Range(0, 8) == 0 ? DoAsAsked() : DoAnything();
        Act("charger ok");
        const double since = Time();
        // Relies on the order of the states: those before the first turn have smaller values.
        while (!HasFailure() && Now() < State::WaitUsePropOrThrowDice) {
            DoAsAsked();
            ASSERT_LT(Time() - since, 240) << journal << "\nbehind " << OpenPanels();
        }
        control.ReturnToGameSelection();
        Do("charge none");
        StepFor(1);
        GameUIMgr::Instance()->ClosePanel("UISelectGame");  // the next choice is the test's own
        charger = {};
        // The steps above weren't compared, so the old time would lie too far back and the first
        // frame that differs would fail.
        agreedAt = Time();
    }

    engine::RandomGenerator chance{11};
    Charger charger;
    DiceRules dice;
    Heard<DuplicateDiceChargeEvent> repeated;
    PieceRules pieces;
    PromptRules prompts;
    bool isResumed = false, hasLink = true, isHeld = false;
    // Far enough back that the start of the test doesn't pass for a piece just bound.
    double boundAt = -10, readyAt = 0, agreedAt = 0;
    int tried = 0;
    std::string journal, moved;
};

TEST_F(LongSetUp, ANewGameBegins) {
    const int games = Rounds(200);
    for (int game = 0; game < games && !HasFailure(); ++game) {
        // The dice of the last game needn't be charged again.
        const bool keepsDice = Data().diceIds.size() == 2 && chance.Range(0, 8) == 0;
        // Kept dice skip the charging, so the rules begin at the test throw with an empty list.
        dice = {.now = keepsDice ? DiceRules::StartTestDice : DiceRules::WaitDiceCharge};
        repeated.events.clear();
        pieces = {.bots = chance.Range(0, 4)};
        journal = engine::Format("\ngame {0} with {1} bots", game, pieces.bots);
        GuideUtil::SetGuideEnabled(chance.Range(0, 30) == 0);  // only then are the roles introduced
        // The dice are kept through NewGame, which is given no bots, so the rules mustn't count
        // any either.
        if (keepsDice) pieces.bots = 0;
        pieces.bots ? control.NewRobotGame(pieces.bots) : control.NewGame(keepsDice);
        PlayToTheFirstTurn();
    }
}

TEST_F(LongSetUp, ASavedGameGoesOn) {
    Begin(3);
    control.ReturnToGameSelection();
    StepFor(1);
    isResumed = true;
    const int games = Rounds(200);
    for (int game = 0; game < games && !HasFailure(); ++game) {
        GameSaveMgr::Instance()->gameSave->boardId = "another";
        // The rules never look at these ids: any two different dice are accepted in either order,
        // so the same prompts are due for all five pairs.
        Data().diceIds =
            chance.AnyOf<std::vector<std::uint32_t>>({{21, 34}, {34, 21}, {1, 2}, {21, 2}, {1, 34}});
        // The three roles of the match begun above, in the order in which their pieces are asked
        // for.
        prompts = {.roles = {1, 2, 3}};
        journal =
            engine::Format("\ngame {0} with dice {1} and {2}", game, Data().diceIds[0], Data().diceIds[1]);
        control.LoadOldGame();
        PlayToTheFirstTurn();
    }
}

}  // namespace
}  // namespace Zantor
