#include "ui/effects/UIUltimateCardSpine.h"

#include <map>

#include "engine/animation/SkeletonGraphic.h"
#include "engine/core/Clock.h"
#include "engine/ui/Image.h"
#include "foundation/assets/ResourceMgr.h"
#include "ui/effects/EffectLayer.h"
#include "ui/effects/EffectMesh.h"

namespace Zantor {

ZANTOR_CLASS(UIUltimateCardSpine, "UIUltimateCardSpine");

namespace {

constexpr float ShortestStep = 1 / 30.0f;  // often enough for its quiet moves
constexpr float FrameTop = 0.94f;          // of the picture's height

// Stretched over its whole rectangle, as the picture is. uv.zw is the place within it: whatever shines on the
// picture shines on the card.
class LivingCard : public engine::SkeletonGraphic {
public:
    void BuildMesh(engine::Mesh& mesh) override {
        if (!Figure()) return;
        Figure()->Build(mesh, Color());
        const engine::Rect rect = GetTransform().LocalRect(), box = Data()->Box();
        for (engine::Vertex& vertex : mesh.vertices) {
            const engine::Vector2 share = (vertex.position - engine::Vector2(box.x, box.y)) / box.Size();
            vertex.position = engine::Vector2(rect.x, rect.y) + share * rect.Size();
            vertex.uv.z = std::clamp(share.x, 0.0f, 1.0f);
            vertex.uv.w = std::clamp(share.y, 0.0f, 1.0f);
        }
    }
};
ZANTOR_CLASS(LivingCard, "LivingCard");

// None for a picture that doesn't live.
std::string FigureOf(const engine::Image& image) {
    static const std::map<std::string, std::string> figures{
        {"card_superskip", "chaonengtantiao/ChaoNengTanTiaoCard"},
        {"card_movezhadan", "yidongzhadan/YiDongZhaDanCard"},
        {"card_laicai", "bafanglaicai/BaFangLaiCaiCard"},
        {"card_systembug", "xitongruqin/XiTongRuQinCard"},
    };
    const auto found = image.ActiveSprite() ? figures.find(image.ActiveSprite()->Name()) : figures.end();
    if (found == figures.end()) return "";
    return "Assets/Arts/Animation/Spine/cards/" + found->second + "_SkeletonData.asset";
}

}  // namespace

void UIUltimateCardSpine::Sync(engine::Image* image) {
    if (!image) return;
    const std::string figure = FigureOf(*image);
    auto* living = image->Object().Get<UIUltimateCardSpine>();
    if (!living && figure.empty()) return;
    if (!living) living = &image->Object().Add<UIUltimateCardSpine>();
    living->picture = image;
    living->SetEnabled(!figure.empty() && living->Load(figure));
}

bool UIUltimateCardSpine::Load(const std::string& address) {
    const auto data = ResourceMgr::Instance()->LoadSync<engine::SkeletonData>(address, &Object());
    if (!data) return false;
    if (!card) {
        card = &AddEffectLayer<LivingCard>(Object(), "UltimateCard");
        card->Object().SetAsFirstSibling();
        card->SetManual(true);
        card->SetStartingAnimation("idle", true);
    }
    card->SetData(data);
    CoverPicture();
    return true;
}

void UIUltimateCardSpine::CoverPicture() {
    const engine::Rect rect = GetTransform().LocalRect(), drawn = picture->DrawnRect();
    card->GetTransform().SetOffsets({drawn.x - rect.x, drawn.y - rect.y},
                                    {drawn.Right() - rect.Right(), drawn.Top() - rect.Top()});
}

void UIUltimateCardSpine::OnRectChanged() {
    if (card) CoverPicture();
}

void UIUltimateCardSpine::OnEnabled() {
    MeshModifier::OnEnabled();
    OnLateUpdate();
}

void UIUltimateCardSpine::OnDisabled() {
    MeshModifier::OnDisabled();
    if (card) card->Object().SetActive(false);
}

void UIUltimateCardSpine::OnLateUpdate() {
    if (!card) return;
    card->Object().SetActive(picture->IsEnabled());
    card->SetColor(picture->Color());
    card->SetDrawnAlpha(picture->DrawnAlpha());
    if (card->Material() != picture->Material()) card->SetMaterial(picture->Material());
    animationElapsed += engine::Clock::Delta();
    if (animationElapsed < ShortestStep) return;
    card->Advance(std::exchange(animationElapsed, 0.0f));
}

void UIUltimateCardSpine::ModifyMesh(engine::Mesh& mesh) {
    if (!card || mesh.VertexCount() != 4) return;
    // What looks over the frame in the picture isn't there in the living card.
    for (const auto& [foot, top] : {std::pair(0, 1), std::pair(3, 2)}) {
        const engine::Vertex& from = mesh.vertices[foot];
        engine::Vertex& to = mesh.vertices[top];
        to.position = glm::mix(from.position, to.position, FrameTop);
        to.uv = glm::mix(from.uv, to.uv, FrameTop);
    }
    TurnIntoShadow(mesh, {.offset = {10, -16}, .softness = 20, .opacity = 0.58f},
                   picture->DrawnRect().height);
}

}  // namespace Zantor
