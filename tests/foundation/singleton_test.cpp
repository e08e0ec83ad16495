/*
 * Checks when singletons are created, found and destroyed, for components under a shared root
 * object and for plain classes. Engine references become false once their object is gone, which
 * lets the cases observe destruction directly.
 */
#include "foundation/Singleton.h"

#include "engine/platform/Device.h"
#include "foundation/AndroidTools.h"
#include "foundation/SingletonMono.h"
#include "support/Harness.h"

namespace Zantor {
namespace {

class One : public SingletonMono<One> {};
class Two : public SingletonMono<Two> {};
// Gives the object its name, checked below as Mgr.Two.
ZANTOR_CLASS(Two, "Mgr.Two");

class SingletonTest : public engine::EngineTest {
protected:
    // One case quits the device, and that state must not keep later cases from creating instances.
    void SetUp() override { RuntimeShutdown::Reset(); }
};

TEST_F(SingletonTest, LiveUnderOneRootThatSurvivesASceneChange) {
    EXPECT_FALSE(One::haveInstance());
    engine::Ref<One> one = One::Instance();
    Two::Instance();
    EXPECT_EQ(one->Object().Parent()->Name(), "SingletonMono");
    EXPECT_EQ(one->Object().Parent()->Children().size(), 2u);
    EXPECT_EQ(Two::Instance()->Object().Name(), "Mgr.Two");

    engine::Scene::App().Clear();
    EXPECT_TRUE(one);
    // Destroying the root takes its children along, so the next call to Instance builds a new
    // object.
    one->Object().Parent()->Destroy();
    EXPECT_FALSE(One::haveInstance());
    EXPECT_NE(One::Instance(), one);
}

TEST_F(SingletonTest, NoneIsMadeWhileQuitting) {
    engine::Ref<One> one = One::Instance(), found;
    engine::Device::Quit();
    // During shutdown Instance still hands out the object it has, while haveInstance and
    // TryGetExisting report none. One not yet created stays a null reference, and using it throws.
    EXPECT_EQ(One::Instance(), one);
    EXPECT_FALSE(One::haveInstance());
    EXPECT_FALSE(One::TryGetExisting(found));
    EXPECT_FALSE(Two::Instance());
    EXPECT_THROW(Two::Instance()->Object(), engine::DeadReference);
}

TEST_F(SingletonTest, PlainOnesAreMadeAnewAfterDestroyInstance) {
    struct Counter : Singleton<Counter> {
        int value = 0;
    };
    Counter::Instance().value = 5;
    EXPECT_EQ(Counter::GetInstance().value, 5);
    Counter::DestroyInstance();
    EXPECT_EQ(Counter::Instance().value, 0);
}

TEST_F(SingletonTest, ThePhoneNamesTheFilesFolder) {
    auto& settings = engine::Device::Settings();
    EXPECT_EQ(AndroidTools::instance().GetAndroidResPath(), settings.filesFolder);
    settings.filesFolder = "";
    EXPECT_EQ(AndroidTools::instance().GetAndroidResPath(), "/data/data/zantor/files/");
    settings.refuses = true;
    // An error from the device reaches the caller and is not replaced by the fixed path.
    EXPECT_THROW(AndroidTools::instance().GetAndroidResPath(), engine::DeviceError);
}

}  // namespace
}  // namespace Zantor
