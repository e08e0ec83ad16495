// How pixels are coloured. A shader is the text of one GLSL function (OpenGL ES 3.0) and the uniforms it
// reads, which are the properties of its materials. Unlike plain GLSL a uniform may have a starting value:
//
//     uniform float _Saturation = 1.0;
//     vec4 Paint() {
//         vec4 picture = Picture(uv.xy);
//         return vec4(mix(vec3(Grey(picture.rgb)), picture.rgb, _Saturation), picture.a) * color;
//     }
//
// Paint() gives the colour with straight alpha. It may use:
//     vec4 uv            the vertex's texture coordinates, all four
//     vec4 color         the vertex's colour, group alpha included
//     vec2 world         the place in the scene; screen pixels, y up
//     vec4 Picture(vec2) the graphic's own texture at a coordinate; for texts white with the glyph's coverage
//     float Grey(vec3)   how bright a colour is
//     float _Time        unscaled seconds
//
// Properties named _SrcBlend, _DstBlend and _BlendOp change how the result is joined with what is there.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Vectors.h"

namespace engine {

class Shader {
public:
    enum class Type { Float, Vector, Matrix, Texture };
    struct Property {
        std::string name;
        Type type;
        int count;       // more than 1 for an array
        int components;  // of a vector
        Vector4 initial;
    };

    // Adds a shader, or replaces the one of that name. Stands once, at file level or in the code of its user:
    //     static const bool registered = Shader::Add("UI/Image Sweep Light", R"(...)");
    static bool Add(std::string name, std::string text);

    // By name; none when there is no such shader.
    static std::shared_ptr<const Shader> Find(std::string_view name);
    static std::shared_ptr<const Shader> Default();  // "UI/Default"

    const std::string& Name() const { return name_; }
    const std::string& Text() const { return text_; }  // as the graphics card takes it
    const std::vector<Property>& Properties() const { return properties_; }
    const Property* FindProperty(std::string_view name) const;
    bool UsesTime() const { return usesTime_; }  // it may look different in every frame

    Shader(std::string name, std::string text);

private:
    std::string name_, text_;
    std::vector<Property> properties_;
    bool usesTime_;
};

}  // namespace engine
