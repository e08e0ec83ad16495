#include "engine/assets/Catalogue.h"

#include "engine/assets/TextAsset.h"
#include "engine/core/Files.h"
#include "engine/scene/Scene.h"
#include "support/Harness.h"

namespace engine {
namespace {

class CatalogueTest : public EngineTest {
public:
    static void AddText(const std::string& address, const std::string& text) {
        const std::string file = JoinPath(Files::MemoryFolder, address);
        Files::Write(file, text);
        Catalogue::AddFile(address, AssetKind::Text, file);
    }
};

TEST_F(CatalogueTest, ServesTheTablesOfTheTree) {
    auto table = Catalogue::Load<TextAsset>("Assets/Configs/PlotItemList.asset").Result();
    ASSERT_TRUE(table);
    EXPECT_NE(table->text.find("jilongpo"), std::string::npos);
    EXPECT_FALSE(Catalogue::Exists<TextAsset>("Assets/Configs/plotItemList.asset"));
}

TEST_F(CatalogueTest, AsynchronousLoadsEndInALaterFrame) {
    AddText("Assets/a.txt", "A");
    auto handle = Catalogue::LoadAsync<TextAsset>("Assets/a.txt");
    EXPECT_TRUE(handle.IsValid());
    EXPECT_FALSE(handle.IsDone());
    EXPECT_FALSE(handle.Result());
    Step();
    ASSERT_TRUE(handle.Succeeded());
    EXPECT_EQ(handle.Result()->text, "A");

    auto hurried = Catalogue::LoadAsync<TextAsset>("Assets/a.txt");
    hurried.WaitForCompletion();
    EXPECT_EQ(hurried.Result(), handle.Result());
}

TEST_F(CatalogueTest, AtLowPriorityLongLoadsAreSharedOutOverFrames) {
    struct Slow {};
    Catalogue::RegisterType<Slow>(AssetKind::Text, [clock = time](const AssetEntry&) {
        clock->Advance(0.01);
        return std::make_shared<Slow>();
    });
    const auto framesFor = [&](LoadingPriority priority) {
        Catalogue::SetPriority(priority);
        std::vector<AssetHandle<Slow>> handles;
        for (const char* address : {"Assets/a.txt", "Assets/b.txt", "Assets/c.txt"}) {
            AddText(address, "");
            handles.push_back(Catalogue::LoadAsync<Slow>(address));
        }
        int frames = 0;
        for (; !std::ranges::all_of(handles, &AssetHandle<Slow>::Succeeded); ++frames) Step();
        handles.clear();
        Catalogue::UnloadUnused();
        return frames;
    };
    EXPECT_EQ(framesFor(LoadingPriority::Normal), 1);
    EXPECT_EQ(framesFor(LoadingPriority::Low), 3);
}

TEST_F(CatalogueTest, AFailedLoadSaysWhy) {
    struct Strange {};
    AddText("Assets/a.txt", "A");
    auto missing = Catalogue::Load<TextAsset>("Assets/b.txt");
    EXPECT_TRUE(missing.IsValid());
    EXPECT_TRUE(missing.IsDone());
    EXPECT_FALSE(missing.Succeeded());
    EXPECT_EQ(missing.Error(), "Assets/b.txt: there is no such asset");
    EXPECT_TRUE(HasLogged("Assets/b.txt: there is no such asset"));
    EXPECT_EQ(Catalogue::Load<Strange>("Assets/a.txt").Error(), "Assets/a.txt: nothing loads this type");
    EXPECT_EQ(Catalogue::Instantiate("Assets/b.prefab"), nullptr);
}

TEST_F(CatalogueTest, ReleasingOneCopyReleasesAll) {
    AddText("Assets/a.txt", "A");
    auto handle = Catalogue::Load<TextAsset>("Assets/a.txt");
    std::weak_ptr<TextAsset> asset = handle.Result();
    AnyAssetHandle copy = handle;
    copy.Release();
    copy.Release();
    EXPECT_FALSE(handle.IsValid());
    EXPECT_FALSE(handle.Result());
    EXPECT_FALSE(asset.expired()) << "kept for the next load";
    Catalogue::UnloadUnused();
    EXPECT_TRUE(asset.expired());

    asset = Catalogue::Load<TextAsset>("Assets/a.txt").Result();
    Catalogue::UnloadIdle();
    auto owner = Catalogue::Load<TextAsset>("Assets/a.txt").Result();
    Catalogue::UnloadIdle();
    Catalogue::UnloadIdle();
    EXPECT_EQ(owner, asset.lock()) << "somebody holds it";
    owner.reset();
    Catalogue::UnloadIdle();
    EXPECT_FALSE(asset.expired()) << "the owner may come back";
    Catalogue::UnloadIdle();
    EXPECT_TRUE(asset.expired());

    auto running = Catalogue::LoadAsync<TextAsset>("Assets/a.txt");
    running.Release();
    Step();
    EXPECT_FALSE(running.Succeeded());
}

}  // namespace
}  // namespace engine
