#include "engine/render/Shader.h"

#include <map>
#include <regex>

namespace engine {
namespace {

std::map<std::string, std::shared_ptr<const Shader>, std::less<>>& Shaders() {
    static auto* shaders = new std::map<std::string, std::shared_ptr<const Shader>, std::less<>>;
    return *shaders;
}

const bool registered = Shader::Add("UI/Default", R"(
    uniform float _Saturation = 1.0;
    vec4 Paint() {
        vec4 picture = Picture(uv.xy) * color;
        return vec4(mix(vec3(Grey(picture.rgb)), picture.rgb, _Saturation), picture.a);
    }
)");

}  // namespace

bool Shader::Add(std::string name, std::string text) {
    Shaders()[name] = std::make_shared<const Shader>(name, std::move(text));
    return true;
}

std::shared_ptr<const Shader> Shader::Find(std::string_view name) {
    auto found = Shaders().find(name);
    return found == Shaders().end() ? nullptr : found->second;
}

std::shared_ptr<const Shader> Shader::Default() {
    static const auto shader = Find("UI/Default");
    return shader;
}

// Takes the uniforms out of the text with their starting values, which GLSL itself does not allow.
Shader::Shader(std::string name, std::string text) : name_(std::move(name)) {
    static const std::regex uniform(
        R"(uniform\s+(?:(?:low|medium|high)p\s+)?(float|vec2|vec3|vec4|mat4|sampler2D)\s+(\w+)\s*(?:\[\s*(\d+)\s*\])?\s*(=[^;]*)?;)");
    static const std::regex number(R"([-+]?\d*\.?\d+(?:[eE][-+]?\d+)?)");

    std::size_t end = 0;
    for (std::sregex_iterator it(text.begin(), text.end(), uniform), none; it != none; ++it) {
        const std::smatch& match = *it;
        std::string type = match[1], array = match[3], initial = match[4];
        Property property{match[2], Type::Vector, array.empty() ? 1 : std::stoi(array), 4, Vector4(0)};
        if (type == "float") {
            property.type = Type::Float;
            property.components = 1;
        } else if (type == "mat4") {
            property.type = Type::Matrix;
        } else if (type == "sampler2D") {
            property.type = Type::Texture;
        } else {
            property.components = type[3] - '0';
        }
        if (auto bracket = initial.find('('); bracket != std::string::npos) initial.erase(0, bracket);
        int component = 0;
        for (std::sregex_iterator value(initial.begin(), initial.end(), number);
             value != none && component < 4; ++value)
            property.initial[component++] = std::stof(value->str());
        // vec4(1) means all four.
        if (component == 1 && property.type == Type::Vector) property.initial = Vector4(property.initial.x);

        text_.append(text, end, static_cast<std::size_t>(match.position()) - end);
        text_ += "uniform " + type + " " + property.name + (array.empty() ? "" : "[" + array + "]") + ";";
        end = static_cast<std::size_t>(match.position() + match.length());
        properties_.push_back(std::move(property));
    }
    text_.append(text, end);
    usesTime_ = std::regex_search(text_, std::regex(R"(\b_Time\b)"));
}

const Shader::Property* Shader::FindProperty(std::string_view name) const {
    for (const Property& property : properties_)
        if (property.name == name) return &property;
    return nullptr;
}

}  // namespace engine
