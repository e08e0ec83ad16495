/*
 * Lays an animated figure over a card whose picture has a name in a short table. Sync and
 * SyncSpine both end in Show, which adds the component when needed, switches it off, changes its
 * source and switches it on again if the figure could be loaded. While it is on, OnLateUpdate
 * follows the source: it places, colours and advances the figure, covers the picture once the
 * figure has vertices, and hands the shape on to the shadow. Prewarm loads the data of the figures
 * ahead of all this.
 */
#include "ui/effects/UIUltimateCardSpine.h"

#include <array>

#include "engine/animation/SkeletonGraphic.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/ui/Image.h"
#include "engine/ui/Template.h"
#include "foundation/assets/ResourceMgr.h"
#include "foundation/Localization.h"
#include "ui/effects/EffectLayer.h"
#include "ui/effects/UIUltimateCardShadow.h"

namespace Zantor {

ZANTOR_CLASS(UIUltimateCardSpine, "UIUltimateCardSpine");

using engine::Clock;
using engine::Vector2;

namespace {

constexpr float ShortestStep = 1 / 30.0f;  // often enough for its quiet moves
constexpr float FrameTop = 0.94f;          // whoever looks over the frame in the picture doesn't stand still
constexpr const char* CardsPath = "Assets/Arts/Animation/Spine/cards/";

// By the name of the picture.
constexpr std::array<std::pair<const char*, const char*>, 4> CardPrefabs{{
    {"card_superskip", "chaonengtantiao/ChaoNengTanTiaoCard"},
    {"card_movezhadan", "yidongzhadan/YiDongZhaDanCard"},
    {"card_laicai", "bafanglaicai/BaFangLaiCaiCard"},
    {"card_systembug", "xitongruqin/XiTongRuQinCard"},
}};

std::string PathOf(const char* prefab) {
    return CardsPath + std::string(prefab) + ".prefab";
}

// Empty for a picture that doesn't live.
std::string GetPrefabPath(const engine::Sprite* sprite) {
    for (const auto& [picture, prefab] : CardPrefabs)
        if (sprite && sprite->Name() == picture) return PathOf(prefab);
    return "";
}

// Stretches the figure of the same object from corner to corner. uv.zw is the place within the card: whatever
// shines on the picture shines on the card.
class CardOnCorners : public engine::MeshModifier {
public:
    void SetCorners(const CardCorners& value) {
        // The figure's mesh is marked only for new corners, as this is called in each frame in
        // which the card is shown.
        if (value == corners) return;
        corners = value;
        GetGraphic()->MarkVerticesDirty();
    }
    void ModifyMesh(engine::Mesh& mesh) override {
        // The cast isn't checked. It holds because EnsureSpine adds this modifier only to an
        // object on which it has found a SkeletonGraphic.
        const auto& figure = static_cast<engine::SkeletonGraphic&>(*GetGraphic());
        const engine::Rect box = figure.Data()->Box();
        for (engine::Vertex& vertex : mesh.vertices) {
            // Takes back the figure's own offset and scale, so that the place is in the units of
            // its box; the next line makes a share of it. In a box from -100 to 100, a place of 50
            // becomes 0.75.
            const Vector2 place = (vertex.position - figure.FigureOffset()) / figure.FigureScale();
            const Vector2 share = (place - Vector2(box.x, box.y)) / box.Size();
            vertex.position = PointOn(corners, share);
            // Only the uv is clamped here: a vertex at 1.1 keeps that share for its position but
            // counts as 1 for the shine.
            vertex.uv.z = std::clamp(share.x, 0.0f, 1.0f);
            vertex.uv.w = std::clamp(share.y, 0.0f, 1.0f);
        }
    }

private:
    CardCorners corners{};
};
ZANTOR_CLASS(CardOnCorners, "CardOnCorners");

}  // namespace

void UIUltimateCardSpine::Sync(engine::Image* image) {
    if (image) Show(*image, ShownCard(*image));
}

void UIUltimateCardSpine::SyncSpine(engine::SkeletonGraphic* graphic, std::shared_ptr<engine::Sprite> sprite,
                                    std::string_view picture) {
    if (graphic) Show(*graphic, ShownCard(*graphic, picture, std::move(sprite)));
}

void UIUltimateCardSpine::Show(engine::Graphic& graphic, ShownCard shown) {
    const std::string path = GetPrefabPath(shown.Sprite().get());
    auto* living = graphic.Object().Get<UIUltimateCardSpine>();
    // A picture without a figure adds nothing to its object. A component that is already there
    // goes on, because it must be switched off.
    if (!living && path.empty()) return;
    if (!living) living = &graphic.Object().Add<UIUltimateCardSpine>();
    // This has to come before the new source is set, since OnDisabled uncovers the picture through
    // the old one.
    living->SetEnabled(false);  // gives back the picture that it covers
    living->source = std::move(shown);
    // The figure is made before the switch, as OnEnabled at once needs it for its skin and its
    // first place.
    living->SetEnabled(!path.empty() && living->EnsureSpine(path));
}

// Keeps the figure if the path is the same, otherwise destroys it and makes another. On false,
// Show leaves the component off and the plain picture stays.
bool UIUltimateCardSpine::EnsureSpine(const std::string& path) {
    if (cardSpine && path == loadedPrefabPath) return true;
    if (cardSpine) cardSpine->Object().Destroy();
    const auto prefab = ResourceMgr::Instance()->LoadSync<engine::Template>(path, &Object());
    engine::SceneObject* card = prefab ? prefab->Instantiate(Object().GetScene(), &Object()) : nullptr;
    if (!card) return false;
    cardSpine = card->Get<engine::SkeletonGraphic>();
    if (!cardSpine) {
        card->Destroy();
        return false;
    }
    loadedPrefabPath = path;
    card->SetLayer(Object().Layer(), true);
    card->GetTransform().SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    card->GetTransform().SetLocalPosition({0, 0, 0});
    card->Add<engine::LayoutElement>().SetIgnoreLayout(true);
    card->Add<CardOnCorners>();
    cardSpine->SetTakesTouches(false);
    // OnLateUpdate advances it by hand, in steps of its own.
    cardSpine->SetManual(true);
    // The shadow outlives a change of figure, so it is made only once. It comes first and the
    // figure second, which puts both beneath the object's other children.
    if (!cardShadow) cardShadow = &AddEffectLayer<UIUltimateCardShadow>(Object(), "UltimateCardShadow");
    cardShadow->Object().SetAsFirstSibling();
    card->SetSiblingIndex(1);
    return true;
}

// A card may have other pictures for English, that of its title above all.
void UIUltimateCardSpine::ApplyCardLanguage() {
    engine::Skeleton* figure = cardSpine ? cardSpine->Figure() : nullptr;
    if (!figure) return;
    // The skin "en" is tried only in English; a figure that doesn't have it falls back to its
    // first one.
    if (Localization::Language() != TextLanguage::EN || !figure->SetSkin("en"))
        figure->SetSkin(figure->Data().Skins().front());
    figure->SetPicture("title", "title");
    cardSpine->MarkVerticesDirty();
}

void UIUltimateCardSpine::OnEnabled() {
    MeshModifier::OnEnabled();
    listening = Localization::AddLanguageChanged([this] { ApplyCardLanguage(); });
    animationElapsed = 0;
    ApplyCardLanguage();
    // Places the figure at once rather than leaving it where the prefab or the last card had it.
    OnLateUpdate();
}

// Figure and shadow are only hidden, so that the same card can come back without being loaded
// again.
void UIUltimateCardSpine::OnDisabled() {
    MeshModifier::OnDisabled();
    Localization::RemoveLanguageChanged(listening);
    SetHasCardVertices(false);
    if (cardSpine) cardSpine->Object().SetActive(false);
    if (cardShadow) cardShadow->Object().SetActive(false);
}

void UIUltimateCardSpine::SetHasCardVertices(bool has) {
    // The exchange yields the old value, so the source is told only of a change.
    if (std::exchange(hasCardVertices, has) != has) source.SetCovered(has);
}

// It rests while its picture can't be seen.
void UIUltimateCardSpine::OnLateUpdate() {
    if (!cardSpine) return;
    const auto corners = source.FindCorners();
    cardSpine->Object().SetActive(corners.has_value());
    // Leaving here also stops the count of time: the figure later goes on from where it stood.
    if (!corners) return cardShadow->Object().SetActive(false);

    const engine::Color color = source.Color();
    cardSpine->SetColor(color);
    if (const engine::Image* image = source.GetImage()) cardSpine->SetMaterial(image->Material());
    animationElapsed += static_cast<float>(cardSpine->IsUnscaled() ? Clock::UnscaledDelta() : Clock::Delta());
    // Saves up time until a step is due and then spends all of it. With frames of 0.01 s it moves
    // in every fourth, by 0.04 s.
    if (animationElapsed >= ShortestStep) cardSpine->Advance(std::exchange(animationElapsed, 0.0f));
    cardSpine->Object().Get<CardOnCorners>()->SetCorners(*corners);
    // A figure that has no mesh yet leaves the picture uncovered, so the card doesn't blink out in
    // between.
    SetHasCardVertices(!cardSpine->DrawnMesh().IsEmpty());

    cardShadow->Object().SetActive(hasCardVertices);
    // Corners and picture are cut at the same height, or the shadow would be stretched. Of a
    // picture 1000 high, the lower 940 go onto the lower 0.94 of the card.
    const CardCorners frame{(*corners)[0], PointOn(*corners, {0, FrameTop}), PointOn(*corners, {1, FrameTop}),
                            (*corners)[3]};
    cardShadow->SetShape(source.Sprite(), frame, color.a, source.Sprite()->Size() * Vector2(1, FrameTop));
}

void UIUltimateCardSpine::ModifyMesh(engine::Mesh& mesh) {
    // Without an image the card is one part of a figure, whose mesh holds more than the card and
    // is left alone here.
    if (source.GetImage() && hasCardVertices) mesh.Clear();
}

engine::Routine UIUltimateCardSpine::Prewarm(engine::Ref<engine::SceneObject> owner) {
    for (const auto& [picture, prefab] : CardPrefabs) {
        const std::string path = PathOf(prefab);
        const double start = Clock::RealTime();
        std::shared_ptr<engine::SkeletonData> figure;
        co_await ResourceMgr::Instance()->LoadAsync<engine::SkeletonData>(
            CardsPath + std::string(prefab) + "_SkeletonData.asset", owner,
            [&](auto handle) { figure = handle.Result(); });
        const double loaded = Clock::RealTime();
        if (figure) engine::Texture::SendAhead(figure->GetTexture());
        engine::LogInfo("[LoadingTiming.UltimateCard] path={0}, asset={1:F3}s, skeleton={2:F3}s", path,
                        loaded - start, Clock::RealTime() - loaded);
        // One figure a frame, so that the work for all of them doesn't fall into a single one.
        co_await engine::NextFrame();
    }
}

}  // namespace Zantor
