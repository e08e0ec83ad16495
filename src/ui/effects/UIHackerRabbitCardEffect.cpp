#include "ui/effects/UIHackerRabbitCardEffect.h"

#include "engine/animation/SkeletonGraphic.h"
#include "engine/core/Clock.h"
#include "engine/ui/Image.h"
#include "engine/ui/MeshGraphic.h"
#include "ui/effects/EffectLayer.h"
#include "ui/effects/EffectMath.h"

namespace Zantor {

ZANTOR_CLASS(UIHackerRabbitCardEffect, "UIHackerRabbitCardEffect");

using engine::Vector2;
using engine::Vector4;

// The card's picture once more, of which only the glow is drawn.
class CardGlow : public engine::MeshGraphic {
public:
    void SetShape(const std::shared_ptr<engine::Sprite>& sprite, const CardCorners& quad) {
        SetTexture(sprite->GetTexture());
        if (sprite == picture && quad == corners) return;
        picture = sprite;
        corners = quad;
        MarkVerticesDirty();
    }
    void BuildMesh(engine::Mesh& mesh) override {
        if (picture)
            AddPicture(mesh, corners, *picture, {0, 0, picture->Size().x, picture->Size().y}, Color());
    }

private:
    std::shared_ptr<engine::Sprite> picture;
    CardCorners corners{};
};
ZANTOR_CLASS(CardGlow, "CardGlow");

namespace {

// A point of the frame: its place, how far along it lies, and how long the way to the next one is, all of it
// as shares. A star: its place, size and alpha.
const bool registered = engine::Shader::Add("UIEffects/HackerRabbitCardGlow", R"(
    uniform vec4 _BorderPoints[24];
    uniform vec4 _InnerStars[10];
    uniform vec4 _Head;
    uniform float _PointCount;
    uniform float _Aspect = 1.0;
    uniform float _Phase;
    uniform float _Intensity = 1.05;
    uniform float _GlowWidth = 0.0331;
    uniform float _TrailLength = 0.393;
    uniform float _Sparkle;
    uniform vec4 _BorderColor = vec4(0.15, 0.7, 1.0, 1.0);
    uniform float _SoftSweepProgress;
    uniform float _SoftSweepStrength = 0.97;
    uniform float _SoftSweepWidth = 0.384;
    uniform vec4 _SoftSweepColor = vec4(1.0, 1.0, 0.902, 0.608);
    uniform float _QuestionFlow;
    uniform float _QuestionFlowIntensity = 1.2;
    float Soft(float distance, float width) { return exp(-distance * distance / (width * width)); }
    vec4 Paint() {
        vec2 place = uv.zw, wide = vec2(_Aspect, 1.0);
        float nearest = 9.0, along = 0.0;
        int count = int(_PointCount);
        for (int i = 0; i < count; ++i) {
            vec2 from = _BorderPoints[i].xy * wide, way = _BorderPoints[(i + 1) % count].xy * wide - from;
            float part = clamp(dot(place * wide - from, way) / dot(way, way), 0.0, 1.0);
            float away = distance(place * wide, from + way * part);
            if (away < nearest) along = _BorderPoints[i].z + part * _BorderPoints[i].w;
            nearest = min(nearest, away);
        }
        float trail = max(1.0 - fract(_Phase - along) / _TrailLength, 0.0);
        trail *= 1.0 + _Sparkle * sin(400.0 * along) * sin(170.0 * along + 60.0 * _Phase);
        float head = Soft(distance(place * wide, _Head.xy * wide), _GlowWidth);
        vec3 light = _BorderColor.rgb * Soft(nearest, _GlowWidth) * trail * trail + vec3(head);
        // Light that flows up through the picture, in drops.
        float drops = Soft(fract(place.x * 9.0) - 0.5, 0.12) * Soft(place.y - _QuestionFlow, 0.07);
        light += _BorderColor.rgb * drops * 0.5 * _QuestionFlowIntensity * sin(3.1416 * _QuestionFlow);
        float band = mix(-_SoftSweepWidth, 1.0 + _SoftSweepWidth, _SoftSweepProgress);
        float sweep = 1.0 - smoothstep(0.0, _SoftSweepWidth, abs(0.5 * (place.x + 1.0 - place.y) - band));
        light += _SoftSweepColor.rgb * _SoftSweepColor.a * sweep * _SoftSweepStrength * 0.35;
        for (int i = 0; i < 10; ++i) {
            vec2 away = abs(place - _InnerStars[i].xy) * wide / max(_InnerStars[i].z, 0.001);
            light += vec3(max(1.0 - sqrt(away.x) - sqrt(away.y), 0.0) * 2.0 * _InnerStars[i].w);
        }
        light *= _Intensity;
        float alpha = clamp(max(light.r, max(light.g, light.b)), 0.0, 1.0);
        return vec4(light / max(alpha, 0.001), alpha * Picture(uv.xy).a) * color;
    }
)");

// The middle of the frame, from its upper left corner on.
constexpr std::array<Vector2, 8> BorderPath{{{0.17f, 0.925f},
                                             {0.107f, 0.88f},
                                             {0.107f, 0.13f},
                                             {0.17f, 0.085f},
                                             {0.83f, 0.085f},
                                             {0.893f, 0.13f},
                                             {0.893f, 0.88f},
                                             {0.83f, 0.925f}}};
constexpr std::array<Vector2, 10> StarAnchors{{{0.23f, 0.675f},
                                               {0.54f, 0.68f},
                                               {0.54f, 0.205f},
                                               {0.82f, 0.32f},
                                               {0.175f, 0.52f},
                                               {0.18f, 0.34f},
                                               {0.3f, 0.18f},
                                               {0.43f, 0.275f},
                                               {0.635f, 0.64f},
                                               {0.82f, 0.685f}}};

// From 0 to 1 in so many seconds, then a pause.
float Crossing(float time, float seconds, float pause) {
    return std::min(Repeat(time, seconds + pause) / seconds, 1.0f);
}

bool isDesigning = false;

}  // namespace

void UIHackerRabbitCardEffect::SetDesigning(bool designing) {
    isDesigning = designing;
}
bool UIHackerRabbitCardEffect::IsTarget(const engine::Sprite* sprite) {
    return isDesigning && sprite && sprite->Name() == "card_systembug";
}

void UIHackerRabbitCardEffect::Sync(engine::Image* image) {
    if (image) Show(*image, ShownCard(*image));
}

void UIHackerRabbitCardEffect::SyncSpine(engine::SkeletonGraphic* graphic,
                                         std::shared_ptr<engine::Sprite> sprite, std::string_view picture) {
    if (graphic) Show(*graphic, ShownCard(*graphic, picture, std::move(sprite)));
}

void UIHackerRabbitCardEffect::Show(engine::Graphic& graphic, ShownCard shown) {
    const bool glows = IsTarget(shown.Sprite().get());
    auto* effect = graphic.Object().Get<UIHackerRabbitCardEffect>();
    if (!effect && !glows) return;
    if (!effect) effect = &graphic.Object().Add<UIHackerRabbitCardEffect>();
    effect->SetEnabled(false);
    effect->source = std::move(shown);
    effect->SetEnabled(glows);
}

void UIHackerRabbitCardEffect::Bind(engine::Binder& bind) {
    bind("loopSeconds", loopSeconds);
    bind("intensity", intensity);
    bind("glowWidth", glowWidth);
    bind("trailLength", trailLength);
    bind("sparkle", sparkle);
    bind("borderColor", borderColor);
    bind("softSweepSeconds", softSweepSeconds);
    bind("softSweepInterval", softSweepInterval);
    bind("softSweepStrength", softSweepStrength);
    bind("softSweepWidth", softSweepWidth);
    bind("softSweepColor", softSweepColor);
    bind("innerStarIntensity", innerStarIntensity);
    bind("questionFlowIntensity", questionFlowIntensity);
    bind("questionFlowSeconds", questionFlowSeconds);
}

void UIHackerRabbitCardEffect::OnEnabled() {
    startedAt = engine::Clock::RealTime();
}

void UIHackerRabbitCardEffect::OnDisabled() {
    if (overlay) overlay->Object().Destroy();
}

void UIHackerRabbitCardEffect::OnLateUpdate() {
    const auto corners = IsTarget(source.Sprite().get()) ? source.FindCorners() : std::nullopt;
    if (overlay) overlay->Object().SetActive(corners.has_value());
    if (!corners) return;
    if (!overlay) {
        overlay = &AddEffectLayer<CardGlow>(Object(), "HackerRabbitGlow");
        overlay->SetMaterial(engine::Material::Create("UIEffects/HackerRabbitCardGlow"));
    }
    overlay->SetShape(source.Sprite(), *corners);
    overlay->SetAlpha(source.Color().a);

    const auto time = static_cast<float>(engine::Clock::RealTime() - startedAt);
    engine::Material& glow = *overlay->Material();
    glow.SetFloat("_Intensity", intensity);
    glow.SetFloat("_GlowWidth", glowWidth);
    glow.SetFloat("_TrailLength", trailLength);
    glow.SetFloat("_Sparkle", sparkle);
    glow.SetColor("_BorderColor", borderColor);
    glow.SetFloat("_SoftSweepProgress",
                  Crossing(time, std::max(softSweepSeconds, 0.1f), std::max(softSweepInterval, 0.0f)));
    glow.SetFloat("_SoftSweepStrength", softSweepStrength);
    glow.SetFloat("_SoftSweepWidth", softSweepWidth);
    glow.SetColor("_SoftSweepColor", softSweepColor);
    glow.SetFloat("_QuestionFlow", Crossing(time, std::max(questionFlowSeconds, 0.3f), 0.55f));
    glow.SetFloat("_QuestionFlowIntensity", questionFlowIntensity);
    const float height = glm::distance((*corners)[0], (*corners)[1]);
    ApplyFrame(glow, time, glm::distance((*corners)[0], (*corners)[3]) / std::max(height, 1.0f));
    ApplyStars(glow, time);
}

// Each point of the frame with its place, how far along it lies, and how long the way to the next one is.
void UIHackerRabbitCardEffect::ApplyFrame(engine::Material& glow, float time, float aspect) const {
    const auto next = [](std::size_t i) { return BorderPath[(i + 1) % BorderPath.size()]; };
    std::vector<Vector4> points;
    float total = 0;
    for (std::size_t i = 0; i < BorderPath.size(); ++i) {
        const float length = glm::length((next(i) - BorderPath[i]) * Vector2(aspect, 1));
        points.emplace_back(BorderPath[i], total, length);
        total += length;
    }
    const float phase = Repeat(time / std::max(loopSeconds, 0.1f));
    Vector2 head = BorderPath[0];
    for (std::size_t i = 0; i < points.size(); ++i) {
        points[i].z /= total;
        points[i].w /= total;
        const float share = (phase - points[i].z) / points[i].w;
        if (share >= 0 && share <= 1) head = glm::mix(BorderPath[i], next(i), share);
    }
    glow.SetVectors("_BorderPoints", points);
    glow.SetFloat("_PointCount", static_cast<float>(points.size()));
    glow.SetVector("_Head", {head, 0, 0});
    glow.SetFloat("_Aspect", aspect);
    glow.SetFloat("_Phase", phase);
}

// One after the other, each time a little elsewhere.
void UIHackerRabbitCardEffect::ApplyStars(engine::Material& glow, float time) const {
    constexpr float Cycle = 1.7f;
    std::vector<Vector4> stars;
    for (std::size_t i = 0; i < StarAnchors.size(); ++i) {
        const auto number = static_cast<float>(i);
        const float own = std::max(time - 0.13f * number, 0.0f), now = Repeat(own, Cycle);
        const float seed = 17.17f * std::floor(own / Cycle) + 31.71f * number;
        const float first = Repeat(std::sin(seed + 1.3f) * 43758.5f);
        const float second = Repeat(std::sin(seed + 7.1f) * 23421.6f);
        const float gone = SmoothStep((now - 0.04f) / (0.14f + 0.12f * first));
        const float size = i == 0 ? 0.03105f : i < 4 ? 0.0184f : 0.01035f;
        stars.emplace_back(StarAnchors[i] + (Vector2(first, second) - 0.5f) * 0.025f,
                           size * (0.9f + 0.2f * second),
                           SmoothStep(now / 0.035f) * (1 - gone) * innerStarIntensity);
    }
    glow.SetVectors("_InnerStars", stars);
}

}  // namespace Zantor
