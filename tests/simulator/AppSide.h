// The app's end of the plug-in: it notes whatever comes, on whichever thread.
#pragma once
#include <algorithm>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "engine/platform/BlePlugin.h"
#include "protocol/board/Zantor.pb.h"
#include "protocol/dice/dice.pb.h"
#include "protocol/Messages.h"
#include "simulator/Simulator.h"
#include "support/Harness.h"

class AdapterNotes : public engine::BleAdapterCallback {
public:
    void onStateChanged(int state) override {
        std::lock_guard lock(mutex);
        states.push_back(state);
    }
    void onScanResult(const std::string& address, const std::optional<std::string>& name, int) override {
        std::lock_guard lock(mutex);
        ++results;
        if (name) found[*name] = address;
    }
    void onScanError(int code, const std::string&) override {
        std::lock_guard lock(mutex);
        errors.push_back(code);
    }

    std::mutex mutex;
    int results = 0;
    std::map<std::string, std::string> found;  // addresses by name
    std::vector<int> states, errors;
};

template <class Response, class Notification>
class LinkNotes : public engine::BleConnectionCallback {
public:
    void onConnectionStateChanged(const std::string& state) override {
        std::lock_guard lock(mutex);
        states.push_back(state);
    }
    void onResponseReceived(const std::string& bytes) override {
        std::lock_guard lock(mutex);
        EXPECT_TRUE(responses.emplace_back().ParseFromString(bytes));
    }
    void onNotificationReceived(const std::string& bytes) override {
        std::lock_guard lock(mutex);
        EXPECT_TRUE(notifications.emplace_back().ParseFromString(bytes));
    }
    void onError(const std::string&) override {}

    std::mutex mutex;
    std::vector<std::string> states;
    std::vector<Response> responses;
    std::vector<Notification> notifications;
};
using BoardNotes = LinkNotes<Zantor::Protocol::Response, Zantor::Protocol::Notification>;
using DieNotes = LinkNotes<Dice::Protocol::Response, Dice::Protocol::Notification>;

constexpr char BoardAddress[] = "C4:7F:0E:51:A2:10";

// An app that is connected to the board, on the stepped clock.
class TableTest : public engine::EngineTest {
protected:
    void SetUp() override { Connect(); }

    void Connect() {
        notes = std::make_shared<BoardNotes>();
        board = adapter->connect(BoardAddress, notes);
        ASSERT_TRUE(StepUntil(2, [&] { return board->getConnectionState() == "CONNECTED"; }));
    }

    void Do(const std::string& command) { EXPECT_EQ(simulator.Do(command), "") << command; }

    // Sends a request and waits for its answer; an empty one when none came.
    Zantor::Protocol::Response Ask(Zantor::Protocol::Request request) {
        request.set_id(++lastId & 127);
        std::size_t before = notes->responses.size();
        EXPECT_TRUE(board->queueRequestMessage(request.SerializeAsString()));
        if (!StepUntil(3, [&] { return notes->responses.size() > before; })) return {};
        EXPECT_EQ(notes->responses.back().id(), request.id());
        return notes->responses.back();
    }

    simulator::Simulator simulator{time};
    std::shared_ptr<AdapterNotes> adapterNotes = std::make_shared<AdapterNotes>();
    std::shared_ptr<engine::BleAdapter> adapter = engine::BleAdapter::newInstance(adapterNotes);
    std::shared_ptr<BoardNotes> notes;
    std::shared_ptr<engine::BleConnection> board;
    int lastId = 0;
};
