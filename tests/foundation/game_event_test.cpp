/*
 * Checks how typed events reach member functions, either at once through BroadcastNow or from a
 * queue that OnUpdate works off. Listeners append their mark and the event's role id to one shared
 * log, so a single string shows who heard what and in which order. Components stand in for
 * listeners whose lifetime ends while they are subscribed.
 */
#include "foundation/GameEventMgr.h"

#include "engine/scene/Scene.h"
#include "game/model/GameEvents.h"
#include "support/Harness.h"

namespace Zantor {
namespace {

struct Listener {
    std::string& log;
    char mark;
    // When set, this listener is unsubscribed in the middle of a delivery.
    Listener* drops = nullptr;

    void OnCash(const UpdateCashEvent& event) {
        log += mark;
        log += std::to_string(event.roleId);
        if (drops) GameEventMgr::RemoveListener<UpdateCashEvent>(drops, &Listener::OnCash);
    }
    void OnRound(const UpdateRoundEvent&) { throw std::runtime_error("no round"); }
};

struct View : engine::Component {
    // Static, so the count can be read after the view is gone; it also carries over between cases.
    static inline int heard = 0;
    void OnCash(const UpdateCashEvent&) { ++heard; }
};

class GameEventTest : public engine::EngineTest {
protected:
    std::string log;
    Listener a{log, 'a'}, b{log, 'b'};
    void Subscribe(Listener& listener) {
        GameEventMgr::AddListener<UpdateCashEvent>(&listener, &Listener::OnCash);
    }
};

TEST_F(GameEventTest, DeliversAtOnceInTheOrderOfSubscribing) {
    Subscribe(a);
    Subscribe(b);
    // Subscribing the same object and method twice has no effect: a hears the event once and keeps
    // its first place.
    Subscribe(a);
    GameEventMgr::BroadcastNow(UpdateCashEvent(3));
    EXPECT_EQ(log, "a3b3");
    GameEventMgr::RemoveListener<UpdateCashEvent>(&a, &Listener::OnCash);
    // Removing a listener that is no longer subscribed is allowed.
    GameEventMgr::RemoveListener<UpdateCashEvent>(&a, &Listener::OnCash);
    GameEventMgr::BroadcastNow(UpdateInvestEvent(1));
    GameEventMgr::BroadcastNow(UpdateCashEvent(4));
    EXPECT_EQ(log, "a3b3b4");
}

TEST_F(GameEventTest, ABroadcastKeepsTheListenersItBeganWith) {
    Subscribe(a);
    Subscribe(b);
    a.drops = &b;
    GameEventMgr::BroadcastNow(UpdateCashEvent(1));
    GameEventMgr::BroadcastNow(UpdateCashEvent(2));
    // b still hears event 1, although a removed it during that delivery, and misses event 2.
    EXPECT_EQ(log, "a1b1a2");
}

TEST_F(GameEventTest, AnExceptionReachesTheSenderButNotTheFrame) {
    GameEventMgr::AddListener<UpdateRoundEvent>(&a, &Listener::OnRound);
    Subscribe(b);
    EXPECT_THROW(GameEventMgr::BroadcastNow(UpdateRoundEvent()), std::runtime_error);

    GameEventMgr::Broadcast(UpdateRoundEvent());
    GameEventMgr::Broadcast(UpdateCashEvent(1));
    EXPECT_TRUE(GameEventMgr::HasActiveEvent<UpdateCashEvent>());
    ExpectLog("ProcessEvent OnUpdate failed! id: UpdateRoundEvent, msg: no round");
    GameEventMgr::OnUpdate();
    GameEventMgr::OnUpdate();
    // The cash event queued behind the failing one does not reach b in either update.
    EXPECT_EQ(log, "");
}

TEST_F(GameEventTest, ADestroyedViewHearsNothing) {
    View& view = engine::Scene::App().Create("view").Add<View>();
    GameEventMgr::AddListener<UpdateCashEvent>(&view, &View::OnCash);
    GameEventMgr::BroadcastNow(UpdateCashEvent(1));
    view.Destroy();
    GameEventMgr::BroadcastNow(UpdateCashEvent(1));
    EXPECT_EQ(View::heard, 1);
}

TEST_F(GameEventTest, AViewInADestroyedOnesPlaceIsHeard) {
    std::optional<View> place;
    for (int i = 0; i < 2; ++i) {
        // The second round destroys the first view and builds another at the same address.
        // Matching subscriptions by address alone would take the new one for a duplicate and leave
        // it deaf.
        place.emplace();
        GameEventMgr::AddListener<UpdateCashEvent>(&*place, &View::OnCash);
    }
    View::heard = 0;
    GameEventMgr::BroadcastNow(UpdateCashEvent(1));
    EXPECT_EQ(View::heard, 1);
}

}  // namespace
}  // namespace Zantor
