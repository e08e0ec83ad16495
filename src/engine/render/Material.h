// A shader with values for its properties. Graphics without one share the default: texture times colour.
// Materials are compared by identity; a graphic that wants values of its own gets a clone.
#pragma once
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/core/Vectors.h"
#include "engine/render/Shader.h"
#include "engine/render/Texture.h"

namespace engine {

class Material {
public:
    // None, and an error line, when there is no such shader.
    static std::shared_ptr<Material> Create(std::string_view shaderName);
    static std::shared_ptr<Material> Create(std::shared_ptr<const Shader> shader);
    static std::shared_ptr<Material> Default();
    std::shared_ptr<Material> Clone() const;

    explicit Material(std::shared_ptr<const Shader> shader);

    const std::string& Name() const { return name_; }
    void SetName(std::string name) { name_ = std::move(name); }
    const std::shared_ptr<const Shader>& GetShader() const { return shader_; }
    void SetShader(std::shared_ptr<const Shader> shader);  // values stay, under their names

    // Whether its shader has such a property. Setting one that it doesn't have is remembered, and harmless.
    bool Has(std::string_view property) const { return shader_->FindProperty(property) != nullptr; }

    // A value that was never set is the shader's starting value, or 0.
    float GetFloat(std::string_view name) const;
    engine::Color GetColor(std::string_view name) const;
    Vector4 GetVector(std::string_view name) const;
    Matrix4 GetMatrix(std::string_view name) const;
    std::shared_ptr<Texture> GetTexture(std::string_view name) const;
    void SetFloat(std::string_view name, float value);
    void SetColor(std::string_view name, const engine::Color& value);
    void SetVector(std::string_view name, const Vector4& value);
    void SetVectors(std::string_view name, const std::vector<Vector4>& values);
    void SetMatrix(std::string_view name, const Matrix4& value);
    void SetTexture(std::string_view name, std::shared_ptr<Texture> value);

    // Rises with every change of a value.
    unsigned Version() const { return version_; }

private:
    friend class Renderer;

    struct Value {
        std::vector<Vector4> vectors;
        std::shared_ptr<Texture> texture;
    };
    const Value* Find(std::string_view name) const;
    Value& At(std::string_view name);
    void Set(std::string_view name, std::span<const Vector4> values);

    std::string name_;
    std::shared_ptr<const Shader> shader_;
    std::vector<std::pair<std::string, Value>> values_;
    unsigned version_ = 0;
};

}  // namespace engine
