#include "dice_view/views/MainUIQuestionDice3DView.h"

#include <algorithm>
#include <stdexcept>

#include "dice_view/roller/DiceMath.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/Log.h"
#include "engine/render/Solid.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Template.h"

namespace Zantor {

using engine::Color;
using engine::LogError;
using engine::Vector3;

namespace {

ZANTOR_CLASS(MainUIQuestionDice3DView, "MainUIQuestionDice3DView");

constexpr float HalfHeight = 1.8f;  // of the picture, in which a die is 2 wide
constexpr int PictureSize = 512;    // pixels for one die

struct Look {
    Color lit, mid, shadow, glint;
    float specular;
    Color ring;
    float ringStrength;
    Color outline;
};
constexpr Color Rgb(int r, int g, int b) {
    return {static_cast<float>(r) / 255, static_cast<float>(g) / 255, static_cast<float>(b) / 255, 1};
}
constexpr Look White{Rgb(236, 233, 228),
                     Rgb(210, 206, 202),
                     Rgb(153, 150, 150),
                     Rgb(255, 255, 255),
                     0.6f,
                     Rgb(255, 255, 255),
                     0.42f,
                     Rgb(4, 4, 5)};
constexpr Look Black{Rgb(56, 54, 50), Rgb(43, 41, 38),  Rgb(29, 28, 26), Rgb(210, 206, 200),
                     0.45f,           Rgb(104, 99, 93), 0.85f,           Rgb(3, 3, 3)};

struct Bounds {
    Vector3 low{1e9f}, high{-1e9f};
    void Add(Vector3 point) {
        low = glm::min(low, point);
        high = glm::max(high, point);
    }
};

}  // namespace

std::string MainUIQuestionDice3DView::ModelAssets::MissingResources() const {
    const std::pair<bool, const char*> parts[] = {
        {!whiteModelPath.empty(), "White Model Path"},
        {!blackModelPath.empty(), "Black Model Path"},
        {engine::Shader::Find(bodyShader) != nullptr, "Shaders/QuestionToon.shader"},
        {engine::Shader::Find(outlineShader) != nullptr, "Shaders/QuestionOutline.shader"},
        {whiteTexture != nullptr, "Textures/Question_White_RGBA.png (Texture2D)"},
        {blackTexture != nullptr, "Textures/Question_Black_RGBA.png (Texture2D)"}};
    std::string missing;
    for (auto& [there, name] : parts)
        if (!there) missing.append(missing.empty() ? "" : ", ").append(name);
    return missing;
}

void MainUIQuestionDice3DView::ModelAssets::Bind(engine::Binder& bind) {
    bind("whiteModelPath", whiteModelPath);
    bind("blackModelPath", blackModelPath);
    bind("bodyShader", bodyShader);
    bind("outlineShader", outlineShader);
    bind("whiteTexture", whiteTexture);
    bind("blackTexture", blackTexture);
}

void MainUIQuestionDice3DView::Initialize(const ModelAssets& assets, Node firstSlot, Node secondSlot,
                                          float scale) {
    SetUp(assets, {firstSlot, secondSlot}, false, scale);
}
void MainUIQuestionDice3DView::InitializeSingle(const ModelAssets& assets, Node slot, bool black) {
    SetUp(assets, {slot}, black, 1);
}

void MainUIQuestionDice3DView::SetUp(const ModelAssets& assets, std::vector<Node> slots, bool black,
                                     float scale) {
    if (rig || initializing) return;
    displayScale = shownScale = std::max(scale, 0.01f);
    pendingAssets = assets;
    dice.clear();
    bool complete = assets.IsValid();
    for (const Node& slot : slots) {
        Die& die = dice.emplace_back();
        die.slot = slot;
        die.original = slot ? slot->Get<engine::Image>() : nullptr;
        die.black = slots.size() == 1 ? black : dice.size() == 2;
        complete &= static_cast<bool>(die.original);
    }
    if (complete) return BeginBuild();
    auto hasImage = [&](std::size_t i) { return i < dice.size() && dice[i].original ? "true" : "false"; };
    LogError("[QuestionDice] Missing setup: {0}, firstImage={1}, secondImage={2}", assets.MissingResources(),
             hasImage(0), hasImage(1));
}

void MainUIQuestionDice3DView::BeginBuild() {
    const bool ready = !dice.empty() && pendingAssets.IsValid() &&
                       std::ranges::all_of(dice, [](auto& die) { return static_cast<bool>(die.original); });
    if (!ready || !IsActiveAndEnabled() || rig || initializing) return;
    initializing = true;
    StartRoutine(LoadModels());
}

engine::Routine MainUIQuestionDice3DView::LoadModels() {
    co_await engine::NextFrame();
    for (Die& die : dice)
        die.model = engine::Catalogue::LoadAsync<engine::Template>(die.black ? pendingAssets.blackModelPath
                                                                             : pendingAssets.whiteModelPath);
    for (std::size_t i = 0; i < dice.size(); ++i) {
        co_await dice[i].model.Done();
        if (dice[i].model.Succeeded()) continue;
        LogError("[QuestionDice] Model load failed: {0}", dice[i].model.Address());
        Release();
        initializing = false;
        co_return;
    }
    try {
        Build();
    } catch (const std::exception& error) {
        Release();
        LogError("[问号骰子] 初始化失败：{0}", std::string(error.what()));
    }
    initializing = false;
}

void MainUIQuestionDice3DView::Build() {
    const int count = static_cast<int>(dice.size());
    rig = &Object().GetScene().Create("Main UI Question Dice Render Rig");
    rig->SetActive(false);
    stage = std::make_unique<engine::Stage>(PictureSize * count, PictureSize);
    for (int i = 0; i < count; ++i) MakeModel(dice[i], count == 1 ? 0 : (i == 0 ? -HalfHeight : HalfHeight));
    for (Die& die : dice) AddImage(die);
    PlaceImages();
}

// Two units across, a question mark on top and an edge towards the viewer.
void MainUIQuestionDice3DView::MakeModel(Die& die, float x) {
    engine::SceneObject& holder =
        rig->GetScene().Create(die.black ? "Black Question Die" : "White Question Die", rig.Get());
    engine::SceneObject* model = die.model.Result()->Instantiate(rig->GetScene(), &holder);
    const auto solids = model ? model->GetAllInChildren<engine::Solid>(true) : std::vector<engine::Solid*>();
    if (solids.empty()) throw std::runtime_error("骰子模型没有网格：" + die.model.Address());

    const Look& look = die.black ? Black : White;
    const auto body = engine::Material::Create(pendingAssets.bodyShader);
    body->SetName(die.black ? "Question Black Body" : "Question White Body");
    body->SetColor("_ColLit", look.lit);
    body->SetColor("_ColMid", look.mid);
    body->SetColor("_ColShadow", look.shadow);
    body->SetColor("_GlintColor", look.glint);
    body->SetFloat("_SpecStr", look.specular);
    body->SetColor("_RingColor", look.ring);
    body->SetFloat("_RingStr", look.ringStrength);
    body->SetTexture("_QuestionTex", die.black ? pendingAssets.blackTexture : pendingAssets.whiteTexture);
    const auto outline = engine::Material::Create(pendingAssets.outlineShader);
    outline->SetName(die.black ? "Question Black Outline" : "Question White Outline");
    outline->SetColor("_Color", look.outline);

    Bounds bounds;
    for (engine::Solid* solid : solids) {
        for (auto& corner : solid->Mesh()->corners) bounds.Add(solid->GetTransform().ToWorld(corner.place));
        const bool isOutline = solid->Object().Name().find("Outline") != std::string::npos;
        solid->SetMaterial(isOutline ? outline : body);
    }
    const Vector3 extent = bounds.high - bounds.low;
    const float size = std::max({extent.x, extent.y, extent.z});
    if (size <= 0) throw std::runtime_error("骰子模型尺寸无效：" + die.model.Address());
    engine::Transform &place = holder.GetTransform(), &inner = model->GetTransform();
    inner.SetLocalPosition(inner.LocalPosition() - place.ToLocal((bounds.low + bounds.high) / 2.0f));
    place.SetLocalScale(Vector3(2 / size));

    auto marker = [&](const char* name) {
        const engine::SceneObject* found = nullptr;
        model->Visit(true, [&](engine::SceneObject& object) {
            if (object.Name() == name) found = &object;
            return true;
        });
        if (!found)
            throw std::runtime_error("Question die is missing face orientation markers: " + model->Name());
        return place.ToLocal(found->GetTransform().Position());
    };
    const Vector3 up = Dice::DirectionOf(marker("Face1") - marker("Face6"));
    const Vector3 away = Dice::DirectionOf(marker("Face3") - marker("Face2"));
    place.SetLocalRotation(glm::inverse(Dice::LookAlong(away, up)));
    place.SetLocalPosition({x, 0, 0});
}

void MainUIQuestionDice3DView::AddImage(Die& die) {
    die.originalEnabled = die.original->IsEnabled();
    die.image = &die.slot->GetScene().CreateRect("Question Dice 3D", die.slot.Get());
    die.image->GetTransform().Stretch();
    auto& image = die.image->Add<engine::RawImage>();
    image.SetTexture(stage->Picture());
    image.SetTakesTouches(false);
    die.original->SetEnabled(false);
}

void MainUIQuestionDice3DView::Spread(float scale, float apart, float seenAt) {
    displayScale = std::max(scale, 0.01f);
    shownScale = std::max(seenAt, 0.01f);
    displayDistance = apart;
    PlaceImages();
}

void MainUIQuestionDice3DView::PlaceImages() {
    for (std::size_t i = 0; i < dice.size(); ++i) {
        if (!dice[i].image) continue;
        engine::Transform& place = dice[i].image->GetTransform();
        place.SetLocalScale(Vector3(displayScale));
        place.SetAnchoredPosition({i == 0 ? -displayDistance : displayDistance, 0});
    }
}

void MainUIQuestionDice3DView::OnLateUpdate() {
    const bool isSeen = std::ranges::any_of(
        dice, [](const Die& die) { return die.image && die.image->IsActiveInHierarchy(); });
    if (!rig || renderedScale == shownScale || !isSeen) return;
    const float wide = HalfHeight * static_cast<float>(dice.size());
    // As large as they lie there, whatever makes them grow and shrink at this moment.
    const float shownSize = dice[0].slot->GetTransform().Size().x * shownScale;
    engine::Canvas* canvas = dice[0].original->GetCanvas();
    const float unit = std::max(shownSize, 1.0f) / (2 * HalfHeight);
    engine::Rect shown = stage->Draw(*rig, {.pitch = 52,
                                            .part = {-wide, -HalfHeight, 2 * wide, 2 * HalfHeight},
                                            .density = unit * (canvas ? canvas->Root().ScaleFactor() : 1),
                                            .line = 1 / unit,
                                            .depth = 12});
    shown.width /= static_cast<float>(dice.size());
    for (Die& die : dice) {
        if (die.image) die.image->Get<engine::RawImage>()->SetTextureRect(shown);
        shown.x += shown.width;
    }
    renderedScale = shownScale;
}

void MainUIQuestionDice3DView::OnDisabled() {
    if (!initializing) return;
    StopAllRoutines();
    Release();
    initializing = false;
}

void MainUIQuestionDice3DView::Release() {
    for (Die& die : dice) {
        if (die.image && die.original) die.original->SetEnabled(die.originalEnabled);
        if (die.image) die.image->Destroy();
        die.model.Release();
    }
    if (rig) rig->Destroy();
    rig = nullptr;
    stage = nullptr;
    renderedScale = 0;
}

}  // namespace Zantor
