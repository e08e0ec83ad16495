/*
 * Checks the scene tree: the order of component callbacks, destruction, cloning, lookup and
 * transforms. Recorder components append their object's name and the callback to one shared
 * string, which the tests compare with the expected sequence. Several tests change the tree from
 * within callbacks, where it is already being walked. Destroy and SetActive take effect inside the
 * call, while starting and updating wait for Step.
 */
#include "engine/scene/Scene.h"

#include "engine/scene/Frame.h"
#include "support/Harness.h"

namespace engine {
namespace {

// Shared by the recorders of a test and alive across tests, so SetUp empties it.
std::string calls;

struct Recorder : Component {
    int number = 0;
    Ref<Recorder> friendly;
    Ref<SceneObject> place;

    // Names the three fields that the clone test expects to find copied or redirected.
    void Bind(Binder& bind) override {
        bind("number", number);
        bind("friendly", friendly);
        bind("place", place);
    }
    void Say(const char* what) { calls += Object().Name() + what + " "; }
    void OnCreated() override { Say(":created"); }
    void OnEnabled() override { Say(":enabled"); }
    void OnStarted() override { Say(":started"); }
    void OnUpdate() override { Say(":update"); }
    void OnDisabled() override { Say(":disabled"); }
    void OnDestroyed() override { Say(":destroyed"); }
};
// Registers the class under the name by which Add("Test.Recorder") finds it and which ClassName
// returns.
ZANTOR_CLASS(Recorder, "Test.Recorder");

struct First : Component {
    // A lower order updates earlier: "first " precedes "c:update " although this component is
    // added later.
    static constexpr int UpdateOrder = -1;
    void OnUpdate() override { calls += "first "; }
};

class SceneTest : public EngineTest {
protected:
    Scene& scene = Scene::App();
    void SetUp() override { calls.clear(); }
};

TEST_F(SceneTest, CallbacksComeInOrder) {
    SceneObject& parent = scene.Create("p");
    parent.SetActive(false);
    SceneObject& child = scene.Create("c", &parent);
    child.Add<Recorder>();
    // Below an inactive parent a component is created but not enabled; that follows when the
    // parent becomes active.
    EXPECT_EQ(calls, "c:created ");
    parent.SetActive(true);
    scene.Create("late").Add<First>();
    Step();
    // OnStarted waits for the step and comes before the updates, even before that of a component
    // with a lower order.
    EXPECT_EQ(calls, "c:created c:enabled c:started first c:update ");
    calls.clear();
    parent.Destroy();
    // No step is needed: both callbacks run inside Destroy.
    EXPECT_EQ(calls, "c:disabled c:destroyed ");
}

TEST_F(SceneTest, DestroyedObjectsTestAsNoneAtOnce) {
    SceneObject& parent = scene.Create("parent");
    Ref<SceneObject> child = &scene.Create("child", &parent);
    Ref<Recorder> component = &child->Add<Recorder>();
    child->Destroy();
    // The references turn empty at once, and using one throws DeadReference instead of reaching
    // into a dead object.
    EXPECT_FALSE(child);
    EXPECT_FALSE(component);
    EXPECT_THROW(component->Say("x"), DeadReference);
    EXPECT_TRUE(parent.Children().empty());
    EXPECT_EQ(scene.Find("child", true), nullptr);
}

TEST_F(SceneTest, WhatIsAddedToADestroyedObjectGoesWithIt) {
    SceneObject &gone = scene.Create("gone"), &late = scene.Create("late"), &other = scene.Create("other");
    // The plain reference is still used after this, so the test relies on the object's memory
    // outliving Destroy.
    gone.Destroy();
    gone.Add<Recorder>();
    scene.Create("child", &gone).Add<Recorder>();
    late.SetParent(&gone);
    gone.SetParent(&other);
    gone.SetAsLastSibling();
    Step();
    Step();
    // Not even ":created" is logged for components added below a destroyed object.
    EXPECT_EQ(calls, "");
    EXPECT_EQ(scene.Find("late", true), nullptr);
    EXPECT_TRUE(other.Children().empty());
}

TEST_F(SceneTest, CallbacksMayChangeTheTreeThatTheyAreCalledFor) {
    // Changes the tree while it is being walked: it creates a child while being disabled, and
    // switches its parent off while that parent is being switched on.
    struct Hostile : Component {
        void OnDisabled() override { Scene::App().Create("heir", &Object()).Add<Recorder>(); }
        void OnEnabled() override {
            if (Object().Parent()) Object().Parent()->SetActive(false);
        }
    };
    SceneObject& parent = scene.Create("parent");
    parent.SetActive(false);
    SceneObject& child = scene.Create("child", &parent);
    child.Add<Hostile>();
    scene.Create("next", &parent).Add<Recorder>();
    parent.SetActive(true);
    // The child's OnEnabled has reversed the activation before SetActive(true) returned.
    EXPECT_FALSE(parent.IsActiveInHierarchy());
    parent.Destroy();
    EXPECT_EQ(scene.Find("heir", true), nullptr);
    Step();
    // Looks only for updates, which leaves open which of the other callbacks the siblings
    // received.
    EXPECT_EQ(calls.find("update"), std::string::npos);
}

TEST_F(SceneTest, WhatIsBeingDestroyedMayTakeItsParentAlongButNotLeave) {
    // Destroys the parent during the child's own destruction, so the child is reached a second
    // time while the first pass is under way.
    struct Vengeful : Component {
        void OnDisabled() override {
            if (SceneObject* parent = Object().Parent()) parent->Destroy();
        }
    };
    // Tries to become a root while its tree is being destroyed; if it succeeded, Roots would not
    // be empty at the end.
    struct Fugitive : Component {
        void OnDisabled() override { Object().SetParent(nullptr); }
    };
    SceneObject& parent = scene.Create("parent");
    SceneObject& child = scene.Create("child", &parent);
    child.Add<Vengeful>();
    child.Add<Recorder>();
    scene.Create("runs", &parent).Add<Fugitive>();
    calls.clear();
    child.Destroy();
    // Each callback comes once, despite the nested destruction.
    EXPECT_EQ(calls, "child:disabled child:destroyed ");
    Step();
    EXPECT_TRUE(scene.Roots().empty());
}

TEST_F(SceneTest, ACloneRefersToItsOwnParts) {
    SceneObject& outside = scene.Create("outside");
    SceneObject& original = scene.Create("original");
    SceneObject& part = scene.Create("part", &original);
    auto& a = original.Add<Recorder>();
    auto& b = part.Add<Recorder>();
    a.number = 7;
    a.friendly = &b;
    a.place = &outside;
    calls.clear();
    SceneObject& clone = scene.Clone(original, &outside);
    // The clone keeps the names, and its whole tree is created before its first component is
    // enabled.
    EXPECT_EQ(calls, "original:created part:created original:enabled part:enabled ");
    auto* copy = clone.Get<Recorder>();
    EXPECT_EQ(copy->number, 7);
    // A reference into the original tree points to the matching part of the clone, whereas one to
    // an outside object stays as it is.
    EXPECT_EQ(&copy->friendly->Object(), clone.Find("part"));
    EXPECT_EQ(copy->place.Get(), &outside);
    // The clone goes below a part of its own original. The copied part must have no children, or
    // the clone would contain itself.
    EXPECT_EQ(scene.Clone(original, &part).Find("part")->Children().size(), 0u);
}

TEST_F(SceneTest, FindsByNamePathAndClass) {
    SceneObject& root = scene.Create("root");
    SceneObject& anchor = scene.Create("Anchor", &root);
    SceneObject& mask = scene.Create("mask", &anchor);
    anchor.SetActive(false);
    // Searching from an object also finds inactive ones; Scene::Find skips them unless its second
    // argument is true.
    EXPECT_EQ(root.Find("Anchor/mask"), &mask);
    EXPECT_EQ(root.FindBelow("mask"), &mask);
    EXPECT_EQ(scene.Find("mask"), nullptr);
    EXPECT_EQ(scene.Find("mask", true), &mask);
    ASSERT_NE(mask.Add("Test.Recorder"), nullptr);
    EXPECT_EQ(mask.Get<Recorder>()->ClassName(), "Test.Recorder");
    EXPECT_EQ(root.GetInChildren<Recorder>(), nullptr);
    EXPECT_EQ(root.GetInChildren<Recorder>(true), mask.Get<Recorder>());
    ExpectLog("there is no component class Nobody to add to mask");
    EXPECT_EQ(mask.Add("Nobody"), nullptr);
}

TEST_F(SceneTest, ANewParentKeepsThePlaceInTheWorld) {
    SceneObject& parent = scene.Create("parent");
    parent.GetTransform().SetLocalPosition({10, 0, 0});
    parent.GetTransform().SetLocalScale({2, 2, 2});
    SceneObject& child = scene.Create("child");
    child.GetTransform().SetLocalPosition({14, 6, 0});
    child.SetParent(&parent);
    // The world place stays (14, 6), so the local one is (14 - 10) / 2 = 2 and 6 / 2 = 3, and the
    // scale 1 / 2.
    EXPECT_EQ(child.GetTransform().LocalPosition(), Vector3(2, 3, 0));
    EXPECT_EQ(child.GetTransform().LocalScale(), Vector3(0.5f, 0.5f, 0.5f));
    parent.GetTransform().SetLocalPosition({0, 0, 0});
    // With the parent at the origin only its scale is left: 2 * 2 = 4 and 3 * 2 = 6.
    EXPECT_EQ(child.GetTransform().Position(), Vector3(4, 6, 0));
}

TEST_F(SceneTest, RectanglesFollowTheirParent) {
    struct Watcher : Component {
        int changes = 0;
        void OnRectChanged() override { ++changes; }
    };
    SceneObject& parent = scene.CreateRect("parent");
    Transform& outer = parent.GetTransform();
    outer.SetSize({400, 200});
    Transform& inner = scene.CreateRect("child", &parent).GetTransform();
    Watcher& watcher = parent.Find("child")->Add<Watcher>();

    // The left half, 10 free on each side.
    inner.SetAnchors({0, 0}, {0.5f, 1});
    inner.SetOffsets({10, 10}, {-10, -10});
    // The parent spans -200 to 200 across, its left half -200 to 0. Less 10 on each side that is
    // -190 to -10, so 180 wide with its middle at -100.
    EXPECT_EQ(inner.Size(), Vector2(180, 180));
    EXPECT_EQ(inner.LocalPosition(), Vector3(-100, 0, 0));
    EXPECT_EQ(inner.WorldCorners()[0], Vector3(-190, -90, 0));

    watcher.changes = 0;
    outer.SetSize({600, 200});
    EXPECT_EQ(watcher.changes, 1);
    // Half of 600 less 20 is 280. The height has not changed.
    EXPECT_EQ(inner.Size(), Vector2(280, 180));
    outer.SetSize({600, 200});
    inner.SetAnchoredPosition({5, 0});
    // Neither setting the same size again nor moving without resizing counts as a change.
    EXPECT_EQ(watcher.changes, 1);

    inner.SetLocalPosition({0, 0, 0});
    // The anchors now span -300 to 0, with their middle at -150, so local 0 lies 150 to the right
    // of it.
    EXPECT_EQ(inner.AnchoredPosition(), Vector2(150, 0));
    inner.SetPivot({0, 0});
    // The local rectangle is measured from the pivot, so a pivot in the lower left corner puts its
    // origin at 0, 0.
    EXPECT_EQ(inner.LocalRect(), (Rect{0, 0, 280, 180}));
}

TEST_F(SceneTest, AnExceptionInACallbackIsLoggedAndTheOthersGoOn) {
    struct Thrower : Component {
        void OnUpdate() override { throw std::runtime_error("trouble"); }
    };
    scene.Create("bad").Add<Thrower>();
    scene.Create("good").Add<Recorder>();
    calls.clear();
    ExpectLog("trouble");
    Step();
    // The exception stays with the component that threw: "good" is still started and updated in
    // the same step.
    EXPECT_EQ(calls, "good:started good:update ");
}

}  // namespace
}  // namespace engine
