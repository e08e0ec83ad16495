// Loading for an owner, localised art, sprites by name, and the shared font.
#include "engine/assets/TextAsset.h"
#include "engine/core/Files.h"
#include "engine/platform/Device.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Image.h"
#include "engine/ui/RawImage.h"
#include "foundation/assets/LocalizedSpriteLoader.h"
#include "foundation/assets/ResourceMgr.h"
#include "foundation/assets/SharedChineseFont.h"
#include "foundation/assets/SpriteAtlasMgr.h"
#include "foundation/CoroutineCaller.h"
#include "support/Harness.h"

namespace Zantor {
namespace {

using engine::AssetHandle;
using engine::AssetKind;
using engine::Catalogue;
using engine::Files;
using engine::Scene;
using engine::SceneObject;
using engine::Sprite;
using engine::TextAsset;
using engine::Texture;

class ResourceTest : public engine::EngineTest {
public:
    static void AddText(const std::string& address, const std::string& text) {
        const std::string file = engine::JoinPath(Files::MemoryFolder, address);
        Files::Write(file, text);
        Catalogue::AddFile(address, AssetKind::Text, file);
    }
    static std::shared_ptr<Sprite> AddSprite(const std::string& address) {
        auto sprite = Sprite::FromTexture(Texture::Create(4, 2), address);
        Catalogue::Add(address, sprite);
        return sprite;
    }
    static void Run(engine::Routine routine) { CoroutineCaller::Instance()->Call(std::move(routine)); }

    ResourceMgr& resources = *ResourceMgr::Instance();
    SceneObject& owner = Scene::App().CreateRect("owner");
};

TEST_F(ResourceTest, TheOwnersEndReleasesWhatWasLoadedForIt) {
    AddText("Assets/a.txt", "A");
    AddText("Assets/b.txt", "B");
    std::weak_ptr<TextAsset> first = resources.LoadSync<TextAsset>("Assets/a.txt", &owner);
    AssetHandle<TextAsset> second;
    Run(resources.LoadAsync<TextAsset>("Assets/b.txt", &owner, [&](auto handle) { second = handle; }));
    EXPECT_FALSE(second.IsValid());
    Step();
    ASSERT_TRUE(second.Succeeded());
    EXPECT_EQ(owner.GetAllInChildren<AssetWatcher>().size(), 1u);
    Catalogue::UnloadUnused();
    EXPECT_FALSE(first.expired());

    owner.Destroy();
    EXPECT_FALSE(second.IsValid());
    Catalogue::UnloadUnused();
    EXPECT_TRUE(first.expired());
}

TEST_F(ResourceTest, ALoadWithoutAnOwnerCallsBackEmptyHanded) {
    AddText("Assets/a.txt", "A");
    int calls = 0;
    const auto expectEmpty = [&](AssetHandle<TextAsset> handle) {
        ++calls;
        EXPECT_FALSE(handle.IsValid());
    };
    SceneObject& shortLived = Scene::App().Create("shortLived");
    Run(resources.LoadAsync<TextAsset>("Assets/a.txt", &shortLived, expectEmpty));
    shortLived.Destroy();
    Step();
    EXPECT_EQ(calls, 1) << "destroyed while it was loading";

    ExpectLog("LoadAsync has no owner for Assets/a.txt");
    Run(resources.LoadAsync<TextAsset>("Assets/a.txt", nullptr, expectEmpty));
    EXPECT_EQ(calls, 2) << "at once";
    ExpectLog("LoadSync has no owner for Assets/a.txt");
    EXPECT_FALSE(resources.LoadSync<TextAsset>("Assets/a.txt", nullptr));

    ExpectLog("LoadASync Fail --> Assets/none.txt status : Failed");
    ExpectLog("loader fail Assets/none.txt ");
    Run(resources.LoadAsync<TextAsset>("Assets/none.txt", &owner, expectEmpty));
    Step();
    EXPECT_EQ(calls, 3);
    EXPECT_FALSE(resources.LoadSync<TextAsset>("").IsValid());
}

TEST_F(ResourceTest, AnInstanceHoldsItselfAndGoesWithItsHandle) {
    AddText("Assets/a.txt", "A");
    const std::string file = engine::JoinPath(Files::MemoryFolder, "thing.xml");
    Files::Write(file, "<Node/>");
    Catalogue::AddFile("Assets/thing.prefab", AssetKind::Template, file);

    engine::Ref<SceneObject> byObject = resources.InstantiateSyncSceneObject("Assets/thing.prefab");
    ASSERT_TRUE(byObject);
    ASSERT_TRUE(byObject->Get<AssetWatcher>());
    resources.LoadSync<TextAsset>("Assets/a.txt", byObject);
    EXPECT_TRUE(resources.ReleaseInstance(byObject.Get()));
    EXPECT_FALSE(byObject);

    engine::InstanceHandle handle;
    Run(resources.InstantiateAsyncSceneObjectHandle("Assets/thing.prefab",
                                                    [&](auto made) { handle = made; }));
    StepUntil(1, [&] { return handle.IsValid(); });
    ASSERT_TRUE(handle.Result());
    handle.Result()->Destroy();
    EXPECT_FALSE(handle.IsValid()) << "the object's end releases its handle";

    ExpectLog("ReleaseInstance Fail owner");
    EXPECT_FALSE(resources.ReleaseInstance(&owner));
    ExpectLog("ReleaseInstance Fail2 Assets/thing.prefab");
    EXPECT_FALSE(resources.ReleaseInstance(handle));
    ExpectLog("loader fail Assets/none.prefab ");
    EXPECT_FALSE(resources.InstantiateSyncSceneObject("Assets/none.prefab"));
}

TEST_F(ResourceTest, EnglishSquaresHaveArtOfTheirOwn) {
    AddSprite("Assets/Arts/UI/plots/plot_jilongpo.png");
    const auto english = AddSprite("Assets/Arts/UI/plots/plot_manila.png");
    Localization::SetLanguage(TextLanguage::EN);
    EXPECT_EQ(resources.LoadSync<Sprite>("Assets/Arts/UI/plots/plot_jilongpo.png", &owner), english);
}

TEST_F(ResourceTest, ARawImageKeepsItsTextureWhenTheNewOneFails) {
    auto texture = Texture::Create(30, 20);
    Catalogue::Add("Assets/a.png", texture);
    auto& image = owner.Add<engine::RawImage>();
    resources.SetTextureSync("Assets/a.png", &image, &owner, true);
    EXPECT_EQ(image.GetTexture(), texture);
    EXPECT_EQ(owner.GetTransform().Size(), engine::Vector2(30, 20));

    ExpectLog("loader fail Assets/none.png ");
    resources.SetTextureSync("Assets/none.png", &image, &owner);
    ExpectLog("GetTextureAsync load Assets/none.png failure");
    std::optional<bool> done;
    ExpectLog("LoadASync Fail");
    resources.SetTextureAsync("Assets/none.png", &image, &owner, false,
                              [&](bool arrived) { done = arrived; });
    Step();
    EXPECT_EQ(done, false);
    EXPECT_EQ(image.GetTexture(), texture);
    ExpectLog("SetTextureSync textureName is Assets/a.png but rawImage is null");
    resources.SetTextureSync("Assets/a.png", nullptr, &owner);
}

TEST_F(ResourceTest, SpritesAreFoundByNameOnceTheMapIsLoaded) {
    auto& image = owner.Add<engine::Image>();
    std::shared_ptr<Sprite> got = Sprite::FromTexture(Texture::White());
    const auto keep = [&](std::shared_ptr<Sprite> sprite) { got = sprite; };

    // An address needs no map.
    const auto hat = AddSprite("Assets/hat.png");
    resources.SetSpriteSync("Assets/hat.png", &image, &owner);
    EXPECT_EQ(image.GetSprite(), hat);
    EXPECT_EQ(resources.GetSpriteSync("Assets/hat.png").Result(), hat);
    resources.GetSpriteAsync("Assets/hat.png", &owner, keep);
    Step();
    EXPECT_EQ(got, hat);

    ExpectLog("GetSpriteAsync spriteToAtlas is null");
    resources.GetSpriteAsync("coin", &owner, keep);
    EXPECT_FALSE(got);
    EXPECT_FALSE(resources.GetSpriteSync("coin").IsValid());

    const auto coin = AddSprite("Assets/atlas[coin]");
    AddText("spritetoatlas", R"({"spritesState": {"coin": "Assets/atlas[coin]"}})");
    SpriteAtlasMgr::Instance()->Load();
    resources.SetSpriteSync("coin", &image, &owner, true);
    EXPECT_EQ(image.GetSprite(), coin);
    EXPECT_EQ(owner.GetTransform().Size(), engine::Vector2(4, 2));
    resources.GetSpriteAsync("coin", &owner, keep);
    Step();
    EXPECT_EQ(got, coin);

    ExpectLog("no sprite to atlas get:hat");
    ExpectLog("SetSpriteSync load hat failure,spriteToAtlas not had !!!");
    resources.SetSpriteSync("hat", &image, &owner);
    EXPECT_EQ(image.GetSprite(), coin);

    auto& map = SpriteAtlasMgr::Instance()->spriteToAtlas.value();
    map.AddAtlasName("coin", "Assets/other");
    EXPECT_TRUE(HasLogged("AddAtlasName -> coin already add"));
    map.AddAtlasName("hat", "Assets/other");
    EXPECT_EQ(map.GetAtlasName("coin"), "Assets/atlas[coin]");
    EXPECT_EQ(map.GetAtlasName("hat"), "Assets/other[hat]");
}

TEST_F(ResourceTest, EnglishArtLiesInAFolderOfItsOwn) {
    const std::pair<const char*, const char*> cases[] = {
        {"Assets/Arts/UI/guide/step1.png", "Assets/Arts/UI/guide/EN/step1.png"},
        {" Assets\\Arts\\UI\\a.png\n", "Assets/Arts/UI/EN/a.png"},
        {"a.png", "EN/a.png"},
        {"Assets/Arts/UI/EN/a.png", "Assets/Arts/UI/EN/a.png"},
        {"Assets/GREEN/a.png", "Assets/GREEN/a.png"},
        {" \t", ""},
    };
    for (auto& [chinese, english] : cases) EXPECT_EQ(LocalizedSpriteLoader::GetEnglishPath(chinese), english);
}

TEST_F(ResourceTest, LoadsTheSpriteThatSuitsTheLanguage) {
    const auto both = AddSprite("Assets/both.png"), bothEnglish = AddSprite("Assets/EN/both.png");
    const auto chinese = AddSprite("Assets/chinese.png"), fallback = Sprite::FromTexture(Texture::White());
    const struct {
        const char* path;
        TextLanguage language;
        std::shared_ptr<Sprite> fallback, expected;
    } cases[] = {
        {"Assets/both.png", TextLanguage::CN, nullptr, both},
        {"Assets/both.png", TextLanguage::CN, fallback, fallback},
        {"Assets/both.png", TextLanguage::EN, fallback, bothEnglish},
        {"Assets/chinese.png", TextLanguage::EN, nullptr, chinese},
        {"Assets/chinese.png", TextLanguage::EN, fallback, fallback},
        {"Assets/none.png", TextLanguage::EN, nullptr, nullptr},
        {"  ", TextLanguage::EN, fallback, fallback},
    };
    for (auto& test : cases) {
        int calls = 0;
        const auto check = [&](std::shared_ptr<Sprite> sprite) {
            ++calls;
            EXPECT_EQ(sprite, test.expected) << test.path;
        };
        Run(LocalizedSpriteLoader::LoadAsync(test.path, &owner, test.language, check, test.fallback));
        StepFor(0.1);
        EXPECT_EQ(calls, 1) << test.path;
    }

    Run(LocalizedSpriteLoader::LoadAsync("Assets/both.png", &owner, TextLanguage::CN,
                                         [](auto) { ADD_FAILURE() << "the owner is gone"; }));
    owner.Destroy();
    StepFor(0.1);
}

TEST_F(ResourceTest, TheSharedFontIsTheDefaultUntilTheAppQuits) {
    SharedChineseFont::ResetForPlay();
    const auto before = engine::Font::Default();
    Run(SharedChineseFont::Initialize());
    EXPECT_FALSE(SharedChineseFont::IsReady());
    ASSERT_TRUE(StepUntil(1, [] { return SharedChineseFont::IsReady(); }));
    EXPECT_NE(engine::Font::Default(), before);
    EXPECT_GT(engine::Font::Default()->Get(U'骰').advance, 0);
    EXPECT_THROW(SharedChineseFont::InstallDefault(nullptr), std::invalid_argument);

    engine::Device::Quit();
    EXPECT_EQ(engine::Font::Default(), before);
}

TEST_F(ResourceTest, ServesPicturesOfTheTree) {
    auto panel = Catalogue::Load<Sprite>("Assets/Arts/UI/kit/panel.png").Result();
    ASSERT_TRUE(panel);
    EXPECT_EQ(panel->Name(), "panel");
    EXPECT_EQ(panel->Size(), engine::Vector2(200, 200));
    EXPECT_EQ(panel->Border(), (engine::Edges{84, 96, 84, 84}));
    EXPECT_EQ(panel->PixelAt(100, 100), (engine::Color32{255, 244, 220, 255}));

    auto texture = Catalogue::Load<Texture>("Assets/Arts/UI/kit/panel.png").Result();
    ASSERT_TRUE(texture);
    EXPECT_EQ(texture->Width(), 200);
    EXPECT_EQ(texture->PixelAt(100, 100), (engine::Color32{255, 244, 220, 255}));

    // One that fills its drawing has its clear edge outside.
    const std::string card = "Assets/Arts/UI/plots/plot_bali.png";
    auto sprite = Catalogue::Load<Sprite>(card).Result();
    texture = Catalogue::Load<Texture>(card).Result();
    ASSERT_TRUE(sprite && texture);
    EXPECT_LT(sprite->TrimmedMargins().left, 0);
    EXPECT_EQ(sprite->Size(), engine::Vector2(texture->Width(), texture->Height()));
    for (const int y : {0, 8, 700, 1603}) EXPECT_EQ(sprite->PixelAt(400, y), texture->PixelAt(400, y)) << y;
}

}  // namespace
}  // namespace Zantor
