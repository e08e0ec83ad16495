#include "ui/widgets/TMPProjectionShadow.h"

#include <glm/trigonometric.hpp>

#include "engine/core/Clock.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/Text.h"
#include "ui/widgets/TextLayerEffect.h"

namespace Zantor {

ZANTOR_CLASS(TMPProjectionShadow, "TMPProjectionShadow");

namespace {

// Two nets of waves that drift over each other; where their ridges meet there is light.
const bool registered = engine::Shader::Add("UIEffects/TMPProjectionShadow", R"(
    uniform vec4 _CausticColor = vec4(1.0);
    uniform float _CausticStrength;
    uniform float _CausticScale = 2.0;
    uniform float _CausticTime;
    float Ridge(vec2 at, float time) {
        vec2 bent = at + vec2(sin(at.y * 1.7 + time), cos(at.x * 1.3 - time)) * 0.6;
        return 1.0 - abs(sin(bent.x) * cos(bent.y));
    }
    vec4 Paint() {
        vec4 shadow = Picture(uv.xy) * color;
        vec2 at = world * 0.05 * _CausticScale;
        float light = Ridge(at, _CausticTime) * Ridge(at.yx * 1.2 + 3.0, -_CausticTime * 0.8);
        light = pow(light, 4.0) * _CausticStrength;
        return vec4(mix(shadow.rgb, _CausticColor.rgb, clamp(light, 0.0, 1.0)), shadow.a);
    }
)");

}  // namespace

void TMPProjectionShadow::OnEnabled() {
    beforeDrawing_ = engine::Canvas::AddBeforeDrawing([this] { Refresh(); });
}

void TMPProjectionShadow::OnDisabled() {
    engine::Canvas::RemoveBeforeDrawing(std::exchange(beforeDrawing_, 0));
    if (shadowText) shadowText->Object().Destroy();
    shadowText = nullptr;
}

void TMPProjectionShadow::Refresh() {
    auto* source = Object().Get<engine::Text>();
    const bool hasText = source && source->IsEnabled() && Object().Parent();
    if (hasText && !shadowText) CreateShadow();
    if (!shadowText) return;
    shadowText->Object().SetActive(hasText);
    if (!hasText) return;
    FollowPlace(*source);
    FollowText(*source);
    ApplyCaustics();
}

void TMPProjectionShadow::CreateShadow() {
    auto& shadow = Object().GetScene().CreateRect("TMP Projection Shadow Preview", Object().Parent());
    shadow.Add<engine::LayoutElement>().SetIgnoreLayout(true);
    auto& group = shadow.Add<engine::CanvasGroup>();
    group.SetBlocksTouches(false);
    group.SetInteractable(false);
    shadowText = &shadow.Add<engine::Text>();
    shadowText->SetTakesTouches(false);
    shadowText->SetShowsFace(false);
    if (!shadowMaterial) shadowMaterial = engine::Material::Create("UIEffects/TMPProjectionShadow");
    shadowText->SetMaterial(shadowMaterial);
}

void TMPProjectionShadow::FollowPlace(engine::Text& source) {
    engine::SceneObject& shadow = shadowText->Object();
    if (shadow.Parent() != Object().Parent()) shadow.SetParent(Object().Parent(), false);
    const int before = shadow.SiblingIndex() < Object().SiblingIndex() ? 1 : 0;
    if (const int index = Object().SiblingIndex() - before; index != shadow.SiblingIndex())
        shadow.SetSiblingIndex(index);
    shadow.SetLayer(Object().Layer());

    const engine::Transform& from = GetTransform();
    engine::Transform& to = shadow.GetTransform();
    to.SetAnchors(from.AnchorMin(), from.AnchorMax());
    to.SetPivot(from.Pivot());
    to.SetSizeDelta(from.SizeDelta());
    to.SetLocalRotation(from.LocalRotation());
    to.SetLocalScale(from.LocalScale());
    const float angle = glm::radians(direction);
    const float reach = distance * (scaleDistanceWithFontSize ? source.FontSize() / 100 : 1);
    const engine::Vector3 offset =
        engine::Vector3(std::cos(angle), std::sin(angle), 0) * reach * from.LocalScale();
    to.SetAnchoredPosition3(from.AnchoredPosition3() + from.LocalRotation() * offset);
}

void TMPProjectionShadow::FollowText(engine::Text& source) {
    engine::Text& shadow = *shadowText;
    shadow.SetFont(source.Font());
    shadow.SetText(source.GetText());
    shadow.SetRich(source.Rich());
    shadow.SetFontSize(source.FontSize());
    shadow.SetWrap(source.Wrap());
    shadow.SetOverflow(source.Overflow());
    shadow.SetAlignment(source.Alignment());
    shadow.SetLineSpacing(source.LineSpacing());
    shadow.SetMargins(source.Margins());
    shadow.SetMaskable(source.Maskable());
    shadow.SetColor({1, 1, 1, source.Color().a});
    const float widest = TextLayerEffect::WidestEdge * source.FontSize();
    shadow.SetLayers({{{0, 0}, shadowColor, spread * widest, softness * widest}});

    const auto* own = Object().Get<engine::CanvasGroup>();
    const bool hasGroup = own && own->IsEnabled();
    auto& group = *shadow.Object().Get<engine::CanvasGroup>();
    group.SetAlpha(source.DrawnAlpha() * (hasGroup ? own->Alpha() : 1));
    if (const bool alone = hasGroup && own->IgnoreParents(); alone != group.IgnoreParents())
        group.SetIgnoreParents(alone);
}

void TMPProjectionShadow::ApplyCaustics() {
    shadowMaterial->SetColor("_CausticColor", causticColor);
    shadowMaterial->SetFloat("_CausticStrength", enableCaustics ? causticStrength : 0);
    shadowMaterial->SetFloat("_CausticScale", causticScale);
    shadowMaterial->SetFloat("_CausticTime",
                             static_cast<float>(engine::Clock::UnscaledTime()) * causticSpeed);
}

void TMPProjectionShadow::Bind(engine::Binder& bind) {
    bind("shadowColor", shadowColor);
    bind("direction", direction);
    bind("distance", distance);
    bind("scaleDistanceWithFontSize", scaleDistanceWithFontSize);
    bind("softness", softness);
    bind("spread", spread);
    bind("enableCaustics", enableCaustics);
    bind("causticColor", causticColor);
    bind("causticStrength", causticStrength);
    bind("causticScale", causticScale);
    bind("causticSpeed", causticSpeed);
}

}  // namespace Zantor
