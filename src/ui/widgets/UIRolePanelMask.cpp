#include "ui/widgets/UIRolePanelMask.h"

#include <algorithm>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/StencilMask.h"

namespace Zantor {

ZANTOR_CLASS(UIRolePanelMask, "UIRolePanelMask");

namespace {

const bool registered = engine::Shader::Add("UIRoleSoftMask", R"(
    uniform sampler2D _Cut;
    uniform vec4 _MaskRect = vec4(0.0, 0.0, 1.0, 1.0);
    uniform mat4 _WorldToMask;
    vec4 Paint() {
        vec2 place = ((_WorldToMask * vec4(world, 0.0, 1.0)).xy - _MaskRect.xy) / _MaskRect.zw;
        float inside = place == clamp(place, 0.0, 1.0) ? 1.0 : 0.0;
        return Picture(uv.xy) * color * vec4(1.0, 1.0, 1.0, inside * texture(_Cut, place).a);
    }
)");

// What is left of the panel's rectangle. The shape is looked up around each point, at the edge's two borders:
// what has nothing of the shape on one side is cut. A sliced picture keeps its corners, so its place in the
// texture is found for each axis by its borders: in units of the rectangle, and in parts of the picture.
const bool cutRegistered = engine::Shader::Add("UIRoleSoftMaskCut", R"(
    uniform sampler2D _MaskTex;
    uniform vec4 _MaskUV = vec4(0.0, 0.0, 1.0, 1.0);
    uniform vec4 _MaskRect = vec4(0.0, 0.0, 1.0, 1.0);
    uniform vec4 _MaskBorder;
    uniform vec4 _MaskBorderUV;
    uniform float _Inset;
    uniform float _Feather = 1.5;

    float Along(float at, float size, vec2 border, vec2 part) {
        if (at < border.x) return at / border.x * part.x;
        if (at > size - border.y) return 1.0 - (size - at) / border.y * part.y;
        float middle = (at - border.x) / max(size - border.x - border.y, 0.0001);
        return mix(part.x, 1.0 - part.y, middle);
    }
    float Shape(vec2 at) {
        if (at.x < 0.0 || at.y < 0.0 || at.x > _MaskRect.z || at.y > _MaskRect.w) return 0.0;
        vec2 place = vec2(Along(at.x, _MaskRect.z, _MaskBorder.xz, _MaskBorderUV.xz),
                          Along(at.y, _MaskRect.w, _MaskBorder.yw, _MaskBorderUV.yw));
        vec2 pixel = mix(_MaskUV.xy, _MaskUV.zw, place);
        if (pixel.x < 0.0 || pixel.y < 0.0 || pixel.x > 1.0 || pixel.y > 1.0) return 0.0;
        return clamp(texture(_MaskTex, pixel).a * 2.0 - 1.0, 0.0, 1.0);  // a shadow is no part of it
    }
    float Around(vec2 at, float radius) {
        float least = 1.0;
        for (int i = 0; i < 8; ++i) {
            float angle = float(i) * 0.7853982;
            least = min(least, Shape(at + radius * vec2(cos(angle), sin(angle))));
        }
        return least;
    }
    vec4 Paint() {
        vec2 at = uv.xy * _MaskRect.zw;
        return vec4(1.0, 1.0, 1.0, 0.5 * (Around(at, _Inset) + Around(at, _Inset + _Feather)));
    }
)");

}  // namespace

void UIRolePanelMask::OnEnabled() {
    MeshModifier::OnEnabled();
    _mask = Object().Get<engine::StencilMask>();
    _maskWasEnabled = _mask && _mask->IsEnabled();
    _showWasEnabled = _mask && _mask->ShowGraphic();
    Refresh();
}

void UIRolePanelMask::Refresh() {
    const auto* shape = Object().Get<engine::Image>();
    if (!shape) return;
    if (!_quan)
        if (const auto* child = Object().Find("quan")) _quan = child->Get<engine::Image>();
    if (!_quan) return;
    if (!_material) {
        _material = engine::Material::Create("UIRoleSoftMask");
        _cut = engine::Material::Create("UIRoleSoftMaskCut");
        _original = _quan->Material();
        _quan->SetMaterial(_material);
        _quan->SetMaskable(true);
    }
    if (!_mask) _mask = Object().Get<engine::StencilMask>();
    if (_mask) {
        _mask->SetShowGraphic(true);
        _mask->SetEnabled(false);
    }
    DescribeShape(*shape);
}

void UIRolePanelMask::DescribeShape(const engine::Image& shape) {
    const auto& sprite = shape.ActiveSprite();
    const engine::Rect rect = GetTransform().LocalRect();
    engine::Vector4 uv{0, 0, 1, 1}, border(0), part(0);
    if (sprite) {
        // The whole picture, also the transparent margins that its texture leaves out.
        const engine::Rect& pixels = sprite->TextureRect();
        const engine::Edges& trimmed = sprite->TrimmedMargins();
        const engine::Vector2 texture(sprite->GetTexture()->Width(), sprite->GetTexture()->Height());
        uv = {(engine::Vector2(pixels.x, pixels.y) - engine::Vector2(trimmed.left, trimmed.bottom)) / texture,
              (engine::Vector2(pixels.Right(), pixels.Top()) + engine::Vector2(trimmed.right, trimmed.top)) /
                  texture};
        if (shape.Type() == engine::ImageType::Sliced) {
            const engine::Edges& edges = sprite->Border();
            const engine::Vector4 inPixels{edges.left, edges.bottom, edges.right, edges.top};
            border = inPixels * shape.BorderScale();
            part = inPixels / engine::Vector4(sprite->Size(), sprite->Size());
        }
    }
    const engine::Vector2 size = glm::max(rect.Size(), engine::Vector2(1));
    const unsigned before = _cut->Version();
    for (engine::Material* material : {_material.get(), _cut.get()}) {
        material->SetTexture("_MaskTex", sprite ? sprite->GetTexture() : engine::Texture::White());
        material->SetVector("_MaskUV", uv);
        material->SetVector("_MaskRect", {rect.x, rect.y, size});
        material->SetFloat("_Inset", std::max(inset, 0.0f));
        material->SetFloat("_Feather", std::max(feather, 0.1f));
    }
    _cut->SetVector("_MaskBorder", border);
    _cut->SetVector("_MaskBorderUV", part);
    // Sixteen looks for each pixel, which only another shape needs anew; half as many pixels each way will
    // do.
    if (_cut->Version() != before) {
        const engine::Vector2 pixels = glm::ceil(size / 2.0f);
        _material->SetTexture("_Cut", engine::Texture::FromMaterial(static_cast<int>(pixels.x),
                                                                    static_cast<int>(pixels.y), _cut));
    }
    _material->SetMatrix("_WorldToMask", GetTransform().WorldToLocal());
}

void UIRolePanelMask::OnDisabled() {
    if (_quan && _material && _quan->Material() == _material) _quan->SetMaterial(_original);
    _material = _cut = nullptr;
    if (_mask) {
        _mask->SetShowGraphic(_showWasEnabled);
        _mask->SetEnabled(_maskWasEnabled);
    }
    MeshModifier::OnDisabled();
}

void UIRolePanelMask::Bind(engine::Binder& bind) {
    bind("inset", inset);
    bind("feather", feather);
}

}  // namespace Zantor
