// The requests to the board, on a link that only notes what is sent.
#include "board_link/BoardRequests.h"
#include "engine/scene/Scene.h"
#include "support/Harness.h"

namespace Zantor {
namespace {

using namespace Protocol;

// Stands in for the link. Transmit notes what would be sent or refuses it, and the tests play the
// board by handing answers to HandleResponseMessage. By changing accepts and session they make the
// link refuse or be replaced.
class Requests : public engine::Component, public BoardRequests {
public:
    // Component has to stay first among the bases: it is then already constructed when
    // BoardRequests gets its reference.
    Requests() : BoardRequests(static_cast<engine::Component&>(*this)) {}

    std::vector<Request> sent;
    bool accepts = true;
    int session = 0;

private:
    bool Transmit(const std::string& bytes) override {
        // Parsed back from the bytes, so the tests see what went over the wire and not the object
        // that was handed in. A refused request leaves no trace here.
        if (accepts) sent.emplace_back().ParseFromString(bytes);
        return accepts;
    }
    int LinkSession() const override { return session; }
};
ZANTOR_CLASS(Requests, "Requests");

class RequestsTest : public engine::EngineTest {
protected:
    using Commands = std::vector<int>;

    // Answers are noted by their request's name.
    bool Ask(CmdID command, const std::string& name, int timeoutMs = 1000) {
        // A new object for each call, because a queued request is sent later and must not be
        // changed by the next one. The callback takes name by value, since it runs after Ask has
        // returned.
        auto request = std::make_shared<Request>();
        request->set_cmd(command);
        return requests.SendRequest(
            request, [this, name](const Response&) { answered += name; }, false, timeoutMs);
    }
    void Answer(int id, CmdID command, Status status = OK) {
        Response response;
        response.set_id(id);
        response.set_cmd(command);
        response.set_status(status);
        requests.HandleResponseMessage(response.SerializeAsString());
    }
    // Answers the newest request that was sent, which need not be the newest that was asked: a
    // queued one is not in the list yet.
    void AnswerLast() { Answer(requests.sent.back().id(), requests.sent.back().cmd()); }
    Commands Sent() const {
        Commands commands;
        for (auto& request : requests.sent) commands.push_back(request.cmd());
        return commands;
    }

    Requests& requests = engine::Scene::App().Create("requests").Add<Requests>();
    std::string answered;
};

// Four requests may be out at once, and only one of each command. So b waits behind a, f and g
// wait for a place. The answer to c frees one, but b is still blocked by a, and f goes ahead. The
// failed answer to a still reaches its callback and lets b go, and the answer to b makes room for
// g. That leaves d, e, f and g out and "cab" heard.
TEST_F(RequestsTest, WaitForAPlaceAndForTheirCommand) {
    EXPECT_TRUE(Ask(DEVICE_INFO, "a"));
    EXPECT_TRUE(Ask(DEVICE_INFO, "b"));
    EXPECT_TRUE(Ask(EFFECT_QUERY, "c") && Ask(FACTORY_STATUS, "d") && Ask(DFU_STATUS, "e"));
    EXPECT_TRUE(Ask(DFU_START, "f") && Ask(DFU_WRITE, "g"));
    EXPECT_EQ(Sent(), (Commands{DEVICE_INFO, EFFECT_QUERY, FACTORY_STATUS, DFU_STATUS}));
    EXPECT_EQ(requests.GetQueuedRequestCount(), 3);

    // Nobody waits behind one whose command is still out.
    Answer(requests.sent[1].id(), EFFECT_QUERY);
    EXPECT_EQ(Sent().back(), DFU_START);
    Answer(requests.sent[0].id(), DEVICE_INFO, ERROR_FAIL);
    EXPECT_EQ(Sent().back(), DEVICE_INFO);
    AnswerLast();
    EXPECT_EQ(answered, "cab");
    EXPECT_EQ(requests.GetPendingRequestCount(), 4);
    EXPECT_EQ(requests.GetQueuedRequestCount(), 0);
}

TEST_F(RequestsTest, ARefusedOneMakesRoomForTheNext) {
    Ask(DEVICE_INFO, "a");
    Ask(DEVICE_INFO, "b");
    requests.accepts = false;
    // The answer to a would send b, but the link refuses. b must then be dropped from both lists,
    // or its command would stay blocked.
    AnswerLast();
    EXPECT_EQ(requests.GetPendingRequestCount() + requests.GetQueuedRequestCount(), 0);
    EXPECT_FALSE(Ask(DEVICE_INFO, "c"));
    requests.accepts = true;
    EXPECT_TRUE(Ask(DEVICE_INFO, "d"));
    AnswerLast();
    // Neither the dropped b nor the refused c is ever called back.
    EXPECT_EQ(answered, "ad");
}

TEST_F(RequestsTest, NobodyIsToldOfALateAnswer) {
    Ask(DEVICE_INFO, "a", 500);
    // Waits behind a, as both have the same command.
    Ask(DEVICE_INFO, "b", 5000);
    const int first = requests.sent[0].id();
    StepFor(0.4);
    EXPECT_EQ(requests.sent.size(), 1u);
    // Now 0.6 seconds have passed, more than the 500 ms of a, so a is given up and b is sent.
    StepFor(0.2);
    ASSERT_EQ(requests.sent.size(), 2u) << "the time-out makes room";
    // The command fits the waiting b but the id is that of a, so nobody may be told.
    Answer(first, DEVICE_INFO);
    EXPECT_EQ(answered, "");
    AnswerLast();
    EXPECT_EQ(answered, "b");
}

TEST_F(RequestsTest, IdsGoRoundAndLeaveOutThoseThatWait) {
    // The time-out is so long that this request keeps its id, 1, through the whole loop.
    Ask(DEVICE_INFO, "a", 1'000'000);
    auto light = std::make_shared<Request>();
    light->set_cmd(LED_CTRL);
    std::vector<int> ids;
    // 300 numbers are enough to run past the end and start again, so the id that is still waiting
    // comes up and has to be left out.
    for (int i = 0; i < 300; ++i) {
        light->set_id(requests.GetNextRequestId());
        // Sending adds the flag to the id of the object itself, which is why it is read
        // afterwards. The same object can be used again, as each round gives it a new id.
        requests.SendNoResponseRequest(light);
        ids.push_back(light->id());
        EXPECT_NE(light->id(), NO_RESPONSE | 1);
        EXPECT_TRUE(light->id() & NO_RESPONSE);
    }
    EXPECT_TRUE(std::count(ids.begin(), ids.end(), NO_RESPONSE | 0)) << "0 is an id, too";
    // Requests without an answer don't wait, so the first one is still alone in the list.
    EXPECT_EQ(requests.GetPendingRequestCount(), 1);
    // The answer names another command: the id decides.
    Answer(1, EFFECT_QUERY);
    EXPECT_EQ(answered, "a");
    EXPECT_TRUE(Ask(DEVICE_INFO, "b"));
    EXPECT_EQ(requests.GetPendingRequestCount(), 1);
}

TEST_F(RequestsTest, NothingOutlivesItsLink) {
    Ask(DEVICE_INFO, "a");
    Ask(DEVICE_INFO, "b");
    // The link was replaced while a was out and b was queued. The old answer is ignored, and b is
    // not sent in its place.
    requests.session = 1;
    AnswerLast();
    EXPECT_EQ(answered, "");
    EXPECT_EQ(requests.sent.size(), 1u);
    EXPECT_TRUE(Ask(DEVICE_INFO, "c"));
    EXPECT_EQ(requests.sent.size(), 2u);

    // Waits behind c, which is still out on the second link.
    Ask(DEVICE_INFO, "d");
    requests.session = 2;
    // Any lists left from the old session are dropped before the cancelling makes room; otherwise
    // d would move up and go out on the new link.
    requests.CancelFirmwareRequests();
    EXPECT_EQ(requests.sent.size(), 2u) << "a request of the dead link was sent on the new one";
}

TEST_F(RequestsTest, FirmwareRequestsAreTimedAndCancelledTogether) {
    const auto timing = std::make_shared<FirmwareRequestTiming>();
    const auto write = requests.CreateDFUWriteRequest(MAIN, 0, 112, std::string(112, 'x'));
    const auto callback = [this](const Response&) { answered += "w"; };
    EXPECT_FALSE(requests.SendFirmwareRequest(nullptr, callback, timing));
    // This tenth of a second shows up in QueueMs, though the request has not been handed over yet.
    StepFor(0.1);
    EXPECT_TRUE(requests.SendFirmwareRequest(write, callback, timing));
    EXPECT_EQ(write->id(), 2) << "numbered when it was made, and again when it was sent";
    EXPECT_NEAR(timing->QueueMs, 100, 20);
    EXPECT_EQ(timing->WireBytes, static_cast<int>(requests.sent[0].ByteSizeLong()));
    // Has the same command as the first write and therefore stays in the queue.
    EXPECT_TRUE(
        requests.SendFirmwareRequest(requests.CreateDFUWriteRequest(MAIN, 0, 224, "y"), callback, timing));
    Ask(DEVICE_INFO, "i");
    // Ends the write that is out and the queued one, though it returns 1. The ordinary request
    // keeps its place, and no callback of the writes is run.
    EXPECT_EQ(requests.CancelFirmwareRequests(), 1);
    EXPECT_EQ(requests.GetPendingRequestCount(), 1);
    EXPECT_EQ(requests.GetQueuedRequestCount(), 0);
    AnswerLast();
    EXPECT_EQ(answered, "i");
}

TEST_F(RequestsTest, BadAnswersAndAddressesAreRefused) {
    ExpectLog("解析响应数据失败");
    // The tag of a field whose value is missing, so it can't be parsed.
    requests.HandleResponseMessage("\x08");
    // Empty, partly in small letters, one group short, and with a line break at the end: the
    // address has to match as a whole.
    for (const char* mac : {"", "aa:BB:CC:DD:EE:FF", "AA:BB:CC:DD:EE", "AA:BB:CC:DD:EE:FF\n"})
        EXPECT_THROW(requests.RequestFactoryComplete(mac, nullptr, 0), std::invalid_argument) << mac;
    EXPECT_TRUE(requests.RequestFactoryComplete("AA:BB:CC:DD:EE:0F", nullptr, 0));
    EXPECT_EQ(requests.sent.back().factory_complete().expected_mac(), "AA:BB:CC:DD:EE:0F");

    ExpectLog("执行回调异常: bad");
    auto request = std::make_shared<Request>();
    request->set_cmd(EFFECT_QUERY);
    // An exception from a callback is caught and logged. If it got out, the queue would not move
    // on.
    requests.SendRequest(request, [](const Response&) { throw std::runtime_error("bad"); }, false, 1000);
    Ask(EFFECT_QUERY, "a");
    // The first answer runs into the exception and lets a go out, the second one is for a.
    AnswerLast();
    AnswerLast();
    EXPECT_EQ(answered, "a") << "the next one is sent all the same";
}

}  // namespace
}  // namespace Zantor
