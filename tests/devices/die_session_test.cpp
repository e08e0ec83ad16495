// One smart die's firmware against the session that speaks with it, without any radio between them.
#include "devices/SpecialDiceProtocolSession.h"
#include "simulator/SmartDie.h"
#include "support/Harness.h"

namespace Zantor {
namespace {

using namespace Dice::Protocol;
using Words = std::vector<std::string>;
using DieStatus = Dice::Protocol::DiceStatus;
using BoardStatus = Zantor::Protocol::DiceStatus;

DieStatus Status(DieStatus::State state, unsigned face = 0, int confidence = 900) {
    DieStatus status;
    status.set_status(state);
    status.set_face(face);
    status.set_face_confidence(confidence);
    return status;
}

class DieSessionTest : public engine::EngineTest {
protected:
    DieSessionTest() {
        SpecialDiceProtocolSession::Callbacks callbacks;
        callbacks.send = [this](const std::string& bytes) {
            Request request;
            EXPECT_TRUE(request.ParseFromString(bytes));
            ids.insert(request.id());
            sent.push_back(request.cmd());
            die.Receive(bytes);
            return linkTakes;
        };
        callbacks.fail = [this](const std::string& reason) { failures.push_back(reason); };
        callbacks.ready = [this] { ++readyCount; };
        callbacks.report = [this](const BoardStatus& report) {
            reports.emplace_back(report.status(), static_cast<int>(report.face()));
        };
        callbacks.battery = [this](unsigned percent) { battery = static_cast<int>(percent); };
        callbacks.trace = [this](const std::string& text) { traces += text + "\n"; };
        session = std::make_unique<SpecialDiceProtocolSession>(std::move(callbacks));
        die.sendResponse = [this](const std::string& bytes) { session->ReceiveResponse(bytes, Now()); };
        die.sendNotification = [this](const std::string& bytes) { session->ReceiveNotification(bytes); };
    }

    double Now() const { return schedule.Now(); }
    void Pass(double seconds) {
        for (double until = Now() + seconds; Now() < until;) {
            schedule.AdvanceTo(Now() + FrameTime);
            time->Advance(FrameTime);
            session->Tick(Now());
        }
    }
    void GetReady() {
        session->Start(Now());
        Pass(1);
        ASSERT_TRUE(session->MotionPrepared());
        sent.clear();
    }

    simulator::Schedule schedule{1};
    simulator::SmartDie die{schedule, "dice-\nA17C", "E0"};
    std::unique_ptr<SpecialDiceProtocolSession> session;

    bool linkTakes = true;
    std::set<int> ids;
    std::vector<int> sent;
    Words failures;
    std::string traces;
    std::vector<std::pair<int, int>> reports;  // state, face
    int readyCount = 0, battery = -1;
};

TEST_F(DieSessionTest, GreetsADieAndKeepsTheLinkAlive) {
    session->Start(Now());
    Pass(1);
    EXPECT_EQ(sent, (std::vector<int>{HELLO, DEVICE_INFO, ACCEL_SLEEP, DICE_STATUS}));
    EXPECT_EQ(readyCount, 1);
    EXPECT_EQ(session->DeviceName(), "dice-A17C");
    EXPECT_EQ(battery, 80);

    sent.clear();
    Pass(25);
    EXPECT_EQ(sent, (std::vector<int>{DICE_STATUS, READ_DOCK_STATE, DICE_STATUS, READ_DOCK_STATE}));
    Pass(700);
    EXPECT_EQ(failures, Words{});
    EXPECT_EQ(ids.size(), 127u) << "they come round";
    EXPECT_EQ(*ids.begin(), 1);
    EXPECT_EQ(*ids.rbegin(), 127);
}

TEST_F(DieSessionTest, ManagesWithoutWhatOlderDiceLack) {
    const struct {
        std::vector<int> lacks, heartbeat;
    } cases[] = {{{ACCEL_SLEEP}, {DICE_STATUS, READ_DOCK_STATE}},
                 {{DICE_STATUS}, {READ_DOCK_STATE}},
                 {{DICE_STATUS, ACCEL_SLEEP}, {READ_DOCK_STATE}},
                 {{READ_DOCK_STATE}, {DICE_STATUS}},
                 {{DICE_STATUS, READ_DOCK_STATE}, {DEVICE_INFO}}};
    for (auto& [lacks, heartbeat] : cases) {
        for (int command : lacks) die.faults.refused[command] = ERROR_UNSUPPORTED;
        session->Start(Now());
        Pass(25);
        EXPECT_TRUE(session->MotionPrepared());
        sent.clear();
        Pass(10.5);
        EXPECT_EQ(sent, heartbeat);
        EXPECT_EQ(failures, Words{});
        die.faults.refused.clear();
    }
}

TEST_F(DieSessionTest, FailsOnceAndSaysWhy) {
    const struct {
        std::function<void()> fault;
        std::string reason;
    } cases[] = {
        {[&] { die.faults.lostAnswers = 1; }, "Dice request timed out: Hello"},
        {[&] { die.faults.refused[HELLO] = ERROR_BUSY; }, "Hello: ErrorBusy"},
        {[&] { die.faults.refused[DICE_STATUS] = ERROR_FAIL; }, "DiceStatus: ErrorFail"},
        {[&] { linkTakes = false; }, "Dice request queue rejected Hello"},
        {[&] { session->ReceiveResponse("\xFF", Now()); }, "Invalid dice response: no valid message"},
        {[&] {
             Response answer;
             answer.set_id(*ids.rbegin());
             answer.set_cmd(HELLO);
             session->ReceiveResponse(answer.SerializeAsString(), Now());
         },
         "Unsupported dice HELLO response"},
    };
    for (auto& [fault, reason] : cases) {
        SCOPED_TRACE(reason);
        failures.clear();
        ids.clear();
        const bool afterStart = &fault >= &cases[4].fault;
        if (!afterStart) fault();
        session->Start(Now());
        if (afterStart) fault();
        Pass(20);
        EXPECT_EQ(failures, Words{reason});
        EXPECT_FALSE(session->Ready());
        EXPECT_FALSE(session->SetConfirmationLight(true, [](bool, const std::string&) {}));
        die.faults = {};
        linkTakes = true;
    }
}

TEST_F(DieSessionTest, ReportsAThrowOnceAndOnlyWhenItIsSure) {
    GetReady();
    die.ReportMotion(Status(DieStatus::HOLD));
    die.ReportMotion(Status(DieStatus::ROLL));
    for (int i = 0; i < 3; ++i) die.ReportMotion(Status(DieStatus::RESULT, 6));
    die.ReportMotion(Status(DieStatus::RESULT, 3, 699));
    die.ReportMotion(Status(DieStatus::RESULT, 3, 700));
    die.ReportMotion(Status(DieStatus::RESULT, 3, 900));
    const std::vector<std::pair<int, int>> expected = {
        {BoardStatus::PRE_CAST, 10}, {BoardStatus::PRE_CAST, 10}, {BoardStatus::RESOLVED, 3}};
    EXPECT_EQ(reports, expected);
    EXPECT_EQ(traces.find("invalid_face"), traces.rfind("invalid_face")) << "said once in five seconds";

    // While the motion sensor is woken again nothing counts.
    session->PrepareMotion();
    die.ReportMotion(Status(DieStatus::HOLD));
    EXPECT_EQ(reports.size(), 3u);
    Pass(1);
    die.ReportMotion(Status(DieStatus::HOLD));
    EXPECT_EQ(reports.size(), 4u);
}

TEST_F(DieSessionTest, FetchesAResultThatWasLost) {
    GetReady();
    const auto loseResult = [&](DieStatus::State state) {
        die.ReportMotion(Status(DieStatus::ROLL));
        auto link = std::exchange(die.sendNotification, nullptr);
        die.ReportMotion(Status(state, 4));
        die.sendNotification = link;
        reports.clear();
    };
    const std::vector<std::pair<int, int>> five = {{BoardStatus::RESOLVED, 4}};

    loseResult(DieStatus::RESULT);
    EXPECT_FALSE(session->RequestResultRecovery(7)) << "another roll";
    EXPECT_TRUE(session->RequestResultRecovery(1));
    EXPECT_FALSE(session->RequestResultRecovery(1)) << "it is being asked already";
    Pass(0.5);
    EXPECT_EQ(reports, five);

    loseResult(DieStatus::IDLE);
    EXPECT_TRUE(session->RequestResultRecovery(2));
    Pass(0.5);
    EXPECT_EQ(reports, five);

    // A die that doesn't answer is asked again later, and the link lives on.
    loseResult(DieStatus::RESULT);
    die.faults.lostAnswers = 1;
    EXPECT_TRUE(session->RequestResultRecovery(3));
    Pass(2.5);
    EXPECT_TRUE(reports.empty());
    EXPECT_TRUE(session->RequestResultRecovery(3));
    Pass(0.5);
    EXPECT_EQ(reports, five);

    // The roll was given up while the question was under way.
    loseResult(DieStatus::RESULT);
    EXPECT_TRUE(session->RequestResultRecovery(4));
    session->Tick(Now());
    session->ResetInput();
    Pass(0.5);
    EXPECT_TRUE(reports.empty());
    EXPECT_EQ(failures, Words{});
}

TEST_F(DieSessionTest, LightsUpForTheConfirmation) {
    GetReady();
    Words answers;
    auto light = [&](bool on) {
        EXPECT_TRUE(session->SetConfirmationLight(on, [&](bool success, const std::string& reason) {
            answers.push_back(reason + (success ? "+" : "-"));
        }));
        EXPECT_FALSE(session->SetConfirmationLight(on, [](bool, const std::string&) {})) << "one at a time";
        Pass(0.5);
        return die.Light();
    };
    EXPECT_EQ(light(true), (simulator::Rgb{64, 64, 64}));
    EXPECT_EQ(light(false), simulator::Rgb{});
    EXPECT_EQ(light(true), (simulator::Rgb{64, 64, 64}));
    EXPECT_EQ(sent, (std::vector<int>{LED_POWER_CTRL, LED_CTRL, LED_CTRL, LED_CTRL}));

    die.faults.refused[LED_CTRL] = ERROR_BUSY;
    light(false);
    die.faults.refused.clear();
    die.faults.lostAnswers = 1;
    light(false);
    Pass(8);
    EXPECT_EQ(answers, (Words{"Ok+", "Ok+", "Ok+", "ErrorBusy-", "timeout-"}));
    EXPECT_TRUE(session->Ready());
}

// What a throw was must be told from the lines alone.
TEST_F(DieSessionTest, RemembersItsLatestLines) {
    DiceDiagnosticHistory history;
    EXPECT_EQ(history.BuildChunks("x"),
              Words{"[Dice][Diagnostics] x part=1/1 retained=0 total=0 olderDropped=0\n"});
    for (int i = 1; i <= 97; ++i) history.Record("line " + std::to_string(i) + ".");
    const Words chunks = history.BuildChunks("x");
    ASSERT_EQ(chunks.size(), 8u);
    EXPECT_TRUE(
        chunks[0].starts_with("[Dice][Diagnostics] x part=1/8 retained=96 total=97 olderDropped=1\n#2 utc="));
    EXPECT_EQ(std::ranges::count(chunks[0], '\n'), 12);
    EXPECT_TRUE(chunks[7].ends_with(" line 97."));
}

}  // namespace
}  // namespace Zantor
