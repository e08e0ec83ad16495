/*
 * Moves the weather over a square's picture on a child layer of that picture. OnUpdate compares
 * the sprite's name and look with those in artwork; a change brings new settings, a new start time
 * and the right water mask. After that it renews material and mesh only a limited number of times
 * a second, and only while the picture is seen. BuildMesh and the sunlight layer, through
 * PopulateSunlight, both hand artwork and Time() to a PlotWeatherPainter, so the two layers stay
 * in step.
 */
#include "ui/effects/UIPlotWeather.h"

#include "engine/assets/Catalogue.h"
#include "engine/core/Clock.h"
#include "engine/ui/DrawList.h"
#include "engine/ui/Image.h"
#include "game/GameUtil_Art.h"
#include "ui/effects/EffectLayer.h"
#include "ui/effects/PlotSunlightSettings.h"
#include "ui/effects/UIPlotSunlight.h"
#include "ui/effects/UIPlotWaterMask.h"

namespace Zantor {

ZANTOR_CLASS(UIPlotWeather, "UIPlotWeather");

using Settings = PlotWeatherSettings;

namespace {

// Some pictures have one look only.
bool IsAlternate(const std::string& name) {
    if (name == "bg_jianyu2") return true;
    return GameUtil::UseAlternatePlotBackground() && name != "bg_wutai" && name != "bg_zhangjia";
}

// The water is the picture's own, drawn again where the waves have moved it to. uv.z, the KIND, says what a
// vertex belongs to: 0 a plain shape, 1 the water, 2 hot air, 3 a shape on the water. uv.w is how far away
// water or air is. _WaveMotion: how far waves reach across and up, how fast they are, and how much they shade
// it.
const bool registered = engine::Shader::Add("UIEffects/PlotWater", R"(
    uniform float _EffectTime;
    uniform vec4 _SpriteUV = vec4(0.0, 0.0, 1.0, 1.0);
    uniform vec4 _WaveMotion;
    uniform vec4 _WaterBounds;
    uniform float _Caustics;
    uniform sampler2D _WaterMask;
    vec2 Artwork(vec2 place) { return (place - _SpriteUV.xy) / (_SpriteUV.zw - _SpriteUV.xy); }
    float Water(vec2 place) { return texture(_WaterMask, Artwork(place)).r; }
    // As good as a sine for waves, and takes a processor a fraction of its time.
    float Wave(float angle) {
        float part = abs(2.0 * fract(angle * 0.15915494 - 0.25) - 1.0);
        return 2.0 * part * part * (3.0 - 2.0 * part) - 1.0;
    }
    vec4 Paint() {
        if (KIND == 0) return color;
        // Flat and with clear edges, as the picture is painted.
        if (KIND == 3) return vec4(color.rgb, 0.55 * smoothstep(0.16, 0.3, color.a) * color.a * Water(uv.xy));
        vec2 place = Artwork(uv.xy), size = _SpriteUV.zw - _SpriteUV.xy;
        if (KIND == 2) {
            float rise = 70.0 * place.y - 5.0 * _EffectTime;
            vec2 shift = vec2(Wave(rise + 3.0 * Wave(17.0 * place.x)), 0.4 * Wave(1.7 * rise)) * 0.0009;
            return Picture(uv.xy + shift * Wave(3.1416 * uv.w) * size) * color;
        }
        float time = _EffectTime * _WaveMotion.z, rows = uv.w * (16.0 + 14.0 * uv.w);
        float slow = Wave(rows + 5.0 * place.x + 1.1 * time), quick = Wave(1.9 * rows - 11.0 * place.x + 1.7 * time);
        vec2 shift = vec2(slow + 0.5 * quick, quick) * _WaveMotion.xy * (1.0 - 0.6 * uv.w);
        vec2 from = uv.xy + shift * size * Water(uv.xy + shift * size);  // never from the land
        vec3 water = Picture(from).rgb * (1.0 + _WaveMotion.w * slow * quick);
        // Light gathers where two trains of waves cancel each other.
        vec2 part = (place - _WaterBounds.xy) / _WaterBounds.zw;
        float bend = 0.7 * _EffectTime + 1.4 * Wave(0.7 * _EffectTime + 9.0 * part.y);
        float waves = Wave(bend + 18.0 * part.x) + Wave(24.0 * part.y - 7.0 * part.x - 0.56 * _EffectTime);
        float band = smoothstep(0.35, 0.25, abs(waves));
        water = mix(water, vec3(0.85, 1.0, 0.97), _Caustics * 0.5 * band);
        return vec4(water, Water(uv.xy)) * color;
    }
)");

// Weather fills the whole picture anew, which is much work without a graphics card. Water and dust move by
// two pixels from one of these moments to the next; what flies or falls is faster.
int MomentsPerSecond(int weather) {
    // The weather is a set of flags. Water with Sun makes 20 moments; one flag outside this set is
    // enough for 30.
    constexpr int Slow = Settings::Water | Settings::Sun | Settings::Dust;
    return weather & ~Slow ? 30 : 20;
}

engine::Vector4 WaveMotion(Settings::SunnyWaterKind kind) {
    switch (kind) {
        case Settings::SunnyWaterKind::Harbour:
            return {0.0055f, 0.0024f, 1.25f, 0.1f};
        case Settings::SunnyWaterKind::Pool:
            return {0.0034f, 0.0018f, 0.85f, 0.13f};
        case Settings::SunnyWaterKind::Distant:
            return {0.0016f, 0.00065f, 0.9f, 0.08f};
        default:
            return {0.0038f, 0.0015f, 0.9f, 0.085f};
    }
}

}  // namespace

UIPlotWeather::UIPlotWeather() = default;
UIPlotWeather::~UIPlotWeather() = default;

// May be called again for the same image: the layer found there is used again, even if it was
// switched off.
void UIPlotWeather::Attach(engine::Image* image) {
    if (!image) return;
    auto* weather = image->Object().GetInChildren<UIPlotWeather>(true);
    if (!weather) {
        weather = &AddEffectLayer<UIPlotWeather>(image->Object(), "PlotWeather");
        // First among the children, so that the picture's other children are drawn over the
        // weather.
        weather->Object().SetAsFirstSibling();
    }
    // Set before the layer is switched on and updated, as both OnEnabled and OnUpdate read it.
    weather->background = image;
    weather->SetEnabled(true);
    weather->Object().SetActive(true);
    // Takes over the picture now instead of in the next frame.
    weather->OnUpdate();
}

void UIPlotWeather::OnEnabled() {
    MeshGraphic::OnEnabled();
    if (!background && Object().Parent()) background = Object().Parent()->Get<engine::Image>();
    // Forgetting the picture makes the next OnUpdate treat it as new, so its time starts again
    // from 0. The water mask and its key are kept.
    artwork = {};
}

void UIPlotWeather::OnDisabled() {
    // The light is a component of its own on a child, so it would go on shining when only this
    // component is disabled. OnUpdate enables it again.
    if (sunlightLayer) sunlightLayer->SetEnabled(false);
    MeshGraphic::OnDisabled();
}

void UIPlotWeather::OnUpdate() {
    const auto sprite = background ? background->ActiveSprite() : nullptr;
    const std::string name = sprite ? sprite->Name() : "";
    const bool alternate = IsAlternate(name);
    if (name != artwork.name || alternate != artwork.alternate) {
        // Replaces everything, also the size, uv, colour and water of the picture before. The
        // lines below fill them in again.
        artwork = {.name = name, .alternate = alternate, .settings = Settings::Of(name, alternate)};
        startedAt = engine::Clock::UnscaledTime();
        PrepareSunnyWaterMask();
        // No real moment is -1, so the check below can't take the new picture for one already
        // shown.
        shownMoment = -1;
        // Needed here as well, because a picture without weather returns early below; its empty
        // mesh then clears away the old shapes.
        MarkVerticesDirty();
    }
    if (sprite) {
        artwork.size = sprite->Size();
        artwork.uv = sprite->Uv();
        artwork.color = background->Color();
    }
    // Stands before the early return, so that the light also goes out when the new picture has no
    // weather.
    RefreshSunlightLayer();
    // Whole steps of the common clock: at 20 a second, 12.34 seconds is moment 246 and 12.35 is
    // 247. Frames in between change nothing.
    const auto moment =
        static_cast<long long>(engine::Clock::UnscaledTime() * MomentsPerSecond(artwork.settings.weather));
    if (moment == shownMoment || artwork.settings.weather == Settings::None ||
        !engine::DrawList::IsSeen(*background))
        return;
    // Noted only when something is drawn, so a picture that comes into view again is renewed at
    // once.
    shownMoment = moment;
    PrepareSunnyWaterMaterial();
    MarkVerticesDirty();
    if (sunlightLayer) sunlightLayer->MarkVerticesDirty();
}

// Making one takes some milliseconds, so it outlasts a panel that is closed and opened over the same water.
void UIPlotWeather::PrepareSunnyWaterMask() {
    const bool wet = artwork.UsesRegionalLayers() && artwork.Has(Settings::Water);
    // The look is part of the key, since bg_maiami has water in both looks but with different
    // shores. Dry pictures share the empty key.
    const std::string masked = !wet ? "" : artwork.alternate ? artwork.name + " (plotBg2)" : artwork.name;
    if (masked != sunnyWaterMaskArtwork)
        sunnyWaterMask = wet ? UIPlotWaterMask::Create(artwork.name, artwork.alternate) : nullptr;
    // Remembered also when no mask was found, so a picture without one isn't looked up again and
    // again.
    sunnyWaterMaskArtwork = masked;
    // Only borrowed: sunnyWaterMask owns it, so this has to be set anew whenever that one is
    // replaced.
    artwork.water = sunnyWaterMask.get();
}

void UIPlotWeather::PrepareSunnyWaterMaterial() {
    // Without a mask there is no water to move, and the shapes are drawn without this shader.
    if (!artwork.water) return SetMaterial(nullptr);
    if (!sunnyWaterMaterial) sunnyWaterMaterial = engine::Material::Create("UIEffects/PlotWater");
    const engine::Rect& uv = artwork.uv;
    sunnyWaterMaterial->SetFloat("_EffectTime", Time());
    // Two corners, as the shader subtracts one from the other: x 0.25 with width 0.5 is passed as
    // 0.25 and 0.75. _WaterBounds below is different, a corner and a size.
    sunnyWaterMaterial->SetVector("_SpriteUV", {uv.x, uv.y, uv.Right(), uv.Top()});
    sunnyWaterMaterial->SetVector("_WaveMotion", WaveMotion(artwork.settings.sunnyWaterKind));
    const engine::Rect& bounds = artwork.water->Bounds();
    sunnyWaterMaterial->SetVector("_WaterBounds", {bounds.x, bounds.y, bounds.width, bounds.height});
    const bool pool = artwork.settings.sunnyWaterKind == Settings::SunnyWaterKind::Pool;
    sunnyWaterMaterial->SetFloat("_Caustics", pool ? 0.32f : 0.2f);
    sunnyWaterMaterial->SetTexture("_WaterMask", artwork.water->Texture());
    SetMaterial(sunnyWaterMaterial);
}

// The layer is made when light is first needed, and later only enabled or disabled. If it shines,
// CanDrawSunlight has already seen to it that sunlightSettings isn't null.
void UIPlotWeather::RefreshSunlightLayer() {
    const bool shines = CanDrawSunlight();
    if (shines && !sunlightLayer) {
        sunlightLayer = &AddEffectLayer<UIPlotSunlight>(Object(), "PlotSunlight");
        sunlightLayer->Initialize(*this);
    }
    if (!sunlightLayer) return;
    sunlightLayer->SetEnabled(shines);
    if (shines) sunlightLayer->Refresh(*sunlightSettings);
}

const std::shared_ptr<PlotSunlightSettings>& UIPlotWeather::SunlightSettings() {
    if (!sunlightSettings)
        sunlightSettings =
            engine::Catalogue::Load<PlotSunlightSettings>("UIEffects/PlotSunlightSettings").Result();
    return sunlightSettings;
}

// Null goes back to the settings from the catalogue, which are loaded when light is next asked
// for.
void UIPlotWeather::SetSunlightSettings(std::shared_ptr<PlotSunlightSettings> settings) {
    sunlightSettings = std::move(settings);
    RefreshSunlightLayer();
}

bool UIPlotWeather::CanDrawSunlight() {
    // These checks come first, so that settings are loaded only for a picture that has sun.
    if (!artwork.UsesRegionalLayers() || !artwork.Has(Settings::Sun) || !IsActiveAndEnabled()) return false;
    const auto& settings = SunlightSettings();
    return settings && settings->effectEnabled && settings->intensity > 0 && settings->Tint().a > 0;
}

// The water takes its pixels from the picture. All other shapes need none.
std::shared_ptr<engine::Texture> UIPlotWeather::MainTexture() const {
    const auto sprite = artwork.water && background ? background->ActiveSprite() : nullptr;
    return sprite ? sprite->GetTexture() : nullptr;
}

float UIPlotWeather::Time() const {
    // Subtracted before it becomes a float, so the steps stay fine however long the program has
    // run.
    return static_cast<float>(engine::Clock::UnscaledTime() - startedAt);
}

void UIPlotWeather::BuildMesh(engine::Mesh& mesh) {
    const engine::Rect area = GetTransform().LocalRect();
    if (CanDraw(area)) PlotWeatherPainter(mesh, area, artwork, Time()).DrawWeather();
}

void UIPlotWeather::PopulateSunlight(engine::Mesh& mesh, const engine::Rect& area) const {
    if (CanDraw(area)) PlotWeatherPainter(mesh, area, artwork, Time()).DrawSunnyLight();
}

// Asked by both layers. A picture that is hidden or disabled, or an area without size, leaves the
// mesh empty.
bool UIPlotWeather::CanDraw(const engine::Rect& area) const {
    return artwork.settings.weather != Settings::None && background && background->IsActiveAndEnabled() &&
           area.width > 0 && area.height > 0;
}

}  // namespace Zantor
