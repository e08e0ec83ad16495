// How dice are coloured: three flat tones, one for each way a face can look, and an even line around the
// whole. Rounded edges have the middle tone, so that each face stands out as a square with soft corners.
#include "engine/render/Shader.h"

namespace Zantor {
namespace {

using engine::Shader;

// The colour of lines; and how much of each tone a place has: lit, middle, shadow.
const std::string Tones = R"(
    const vec3 Ink = vec3(0.106, 0.082, 0.22);
    vec3 Tones() {
        vec3 size = abs(facing);
        float face = max(size.x, max(size.y, size.z));
        vec3 out1 = normalize(mat3(place) * (sign(facing) * step(face, size)));
        float lit = dot(out1, light), soft = fwidth(face) * 0.7;
        vec3 tones = vec3(smoothstep(0.3, 0.4, lit), 0.0, 1.0 - smoothstep(-0.4, -0.3, lit));
        tones *= smoothstep(0.86 - soft, 0.86 + soft, face);
        return tones + vec3(0.0, 1.0 - tones.x - tones.z, 0.0);
    }
)";

const bool registered = Shader::Add("Dice/Body", R"(
    uniform vec4 _ColLit = vec4(1.0);
    uniform vec4 _ColMid = vec4(0.8);
    uniform vec4 _ColShadow = vec4(0.5);
    uniform sampler2D _MainTex;
)" + Tones + R"(
    vec4 Paint() {
        vec3 tones = Tones();
        vec3 ground = _ColLit.rgb * tones.x + _ColMid.rgb * tones.y + _ColShadow.rgb * tones.z;
        vec4 pips = texture(_MainTex, uv);
        return vec4(ground * (1.0 - pips.a) + pips.rgb, 1.0);
    }
)") && Shader::Add("Dice/Question", R"(
    uniform vec4 _ColLit = vec4(1.0);
    uniform vec4 _ColMid = vec4(0.8);
    uniform vec4 _ColShadow = vec4(0.5);
    uniform sampler2D _QuestionTex;
)" + Tones + R"(
    vec4 Paint() {
        vec3 tones = Tones();
        vec3 grey = _ColLit.rgb * tones.x + _ColMid.rgb * tones.y + _ColShadow.rgb * tones.z;
        vec3 warmth = _ColLit.r > 0.5 ? vec3(0.4, 0.8, 1.7) : vec3(1.1, 1.1, 0.85);
        vec4 picture = texture(_QuestionTex, uv);
        vec3 shade = mix(pow(grey / _ColLit.rgb, warmth), vec3(1.0), clamp(picture.a * 2.0 - 1.0, 0.0, 1.0));
        return vec4(picture.rgb / picture.a * shade, 1.0);
    }
)") && Shader::Add("Dice/Outline", Tones + R"(
    uniform vec4 _Color = vec4(0.0);
    uniform float _Grow = 6.0;
    uniform float _Inside = 1.0;
    vec4 Paint() { return vec4(Ink + _Color.rgb, 1.0); }
)") && Shader::Add("Dice/Shadow", R"(
    uniform float _Alpha = 0.55;
    uniform float _Blend = 1.0;
    vec4 Paint() {
        float far = length(uv - 0.5) * 2.0;
        return vec4(0.043, 0.059, 0.2, _Alpha * 0.75 * (1.0 - smoothstep(0.2, 0.75, far)));
    }
)");

}  // namespace
}  // namespace Zantor
