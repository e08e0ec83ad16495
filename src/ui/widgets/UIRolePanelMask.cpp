#include "ui/widgets/UIRolePanelMask.h"

#include <algorithm>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/StencilMask.h"

namespace Zantor {

ZANTOR_CLASS(UIRolePanelMask, "UIRolePanelMask");

namespace {

// The shape is looked up around each point, at the edge's two borders: what has nothing of the shape on one
// side is cut. A sliced picture keeps its corners, so its place in the texture is found for each axis by its
// borders: in units of the rectangle, and in parts of the picture.
const bool registered = engine::Shader::Add("UIRoleSoftMask", R"(
    uniform sampler2D _MaskTex;
    uniform vec4 _MaskUV = vec4(0.0, 0.0, 1.0, 1.0);
    uniform vec4 _MaskRect = vec4(0.0, 0.0, 1.0, 1.0);
    uniform vec4 _MaskBorder;
    uniform vec4 _MaskBorderUV;
    uniform mat4 _WorldToMask;
    uniform float _Inset;
    uniform float _Feather = 1.5;
    uniform float _Points = 8.0;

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
    float Around(vec2 at, float radius, float points) {
        float least = 1.0;
        for (float i = 0.0; i < points; ++i) {
            float angle = i * 0.7853982;
            least = min(least, Shape(at + radius * vec2(cos(angle), sin(angle))));
        }
        return least;
    }
    vec4 Paint() {
        vec4 picture = Picture(uv.xy) * color;
        vec2 at = (_WorldToMask * vec4(world, 0.0, 1.0)).xy - _MaskRect.xy;
        float points = picture.a > 0.0 ? _Points : 0.0;  // most of it is empty
        float shape = Around(at, _Inset, points) + Around(at, _Inset + _Feather, points);
        return vec4(picture.rgb, picture.a * 0.5 * shape);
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
    _material->SetTexture("_MaskTex", sprite ? sprite->GetTexture() : engine::Texture::White());
    _material->SetVector("_MaskUV", uv);
    _material->SetVector("_MaskRect",
                         {rect.x, rect.y, std::max(rect.width, 1.0f), std::max(rect.height, 1.0f)});
    _material->SetVector("_MaskBorder", border);
    _material->SetVector("_MaskBorderUV", part);
    _material->SetMatrix("_WorldToMask", GetTransform().WorldToLocal());
    _material->SetFloat("_Inset", std::max(inset, 0.0f));
    _material->SetFloat("_Feather", std::max(feather, 0.1f));
}

void UIRolePanelMask::OnDisabled() {
    if (_quan && _material && _quan->Material() == _material) _quan->SetMaterial(_original);
    _material = nullptr;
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
