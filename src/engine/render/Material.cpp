/*
 * Holds named values beside a shader: a read looks in the stored values first, and a vector that
 * was never set comes from the shader's property. Floats, colours, vectors and matrices are all
 * stored as vectors and pass through Set, which compares before it writes. At makes a missing
 * entry and raises the version, so an equal value costs a comparison and leaves the version alone.
 */
#include "engine/render/Material.h"

#include <algorithm>
#include <array>

#include "engine/core/Log.h"

namespace engine {

std::shared_ptr<Material> Material::Create(std::string_view shaderName) {
    auto shader = Shader::Find(shaderName);
    if (shader) return Create(std::move(shader));
    LogError("there is no shader {0}", shaderName);
    return nullptr;
}

std::shared_ptr<Material> Material::Create(std::shared_ptr<const Shader> shader) {
    return std::make_shared<Material>(std::move(shader));
}

std::shared_ptr<Material> Material::Default() {
    static const auto material = Create(Shader::Default());
    return material;
}

// The copy takes the name, the version and the values along; shader and textures are shared, as
// their pointers are copied.
std::shared_ptr<Material> Material::Clone() const {
    return std::make_shared<Material>(*this);
}

Material::Material(std::shared_ptr<const Shader> shader)
    : shader_(shader ? std::move(shader) : Shader::Default()) {
    name_ = shader_->Name();
}

void Material::SetShader(std::shared_ptr<const Shader> shader) {
    shader_ = shader ? std::move(shader) : Shader::Default();
    ++version_;
}

const Material::Value* Material::Find(std::string_view name) const {
    for (auto& [known, value] : values_)
        if (known == name) return &value;
    return nullptr;
}

Material::Value& Material::At(std::string_view name) {
    // Counted before the caller has written, so At is for writing alone. The reference it returns
    // holds until the next entry is added.
    ++version_;
    for (auto& [known, value] : values_)
        if (known == name) return value;
    return values_.emplace_back(std::string(name), Value{}).second;
}

Vector4 Material::GetVector(std::string_view name) const {
    const Value* value = Find(name);
    if (value && !value->vectors.empty()) return value->vectors[0];
    const Shader::Property* property = shader_->FindProperty(name);
    return property ? property->initial : Vector4(0);
}

float Material::GetFloat(std::string_view name) const {
    return GetVector(name).x;
}

Color Material::GetColor(std::string_view name) const {
    Vector4 value = GetVector(name);
    return {value.x, value.y, value.z, value.w};
}

Matrix4 Material::GetMatrix(std::string_view name) const {
    const Value* value = Find(name);
    // A matrix doesn't fall back on the shader's property: with fewer than four columns stored, it
    // is the identity.
    if (!value || value->vectors.size() < 4) return Matrix4(1.0f);
    auto& columns = value->vectors;
    return {columns[0], columns[1], columns[2], columns[3]};
}

std::shared_ptr<Texture> Material::GetTexture(std::string_view name) const {
    const Value* value = Find(name);
    return value ? value->texture : nullptr;
}

// The same value again changes nothing, so that nothing is drawn for it.
void Material::Set(std::string_view name, std::span<const Vector4> values) {
    // Find and not At, since At would raise the version even for an equal value.
    const Value* known = Find(name);
    if (!known || !std::ranges::equal(known->vectors, values))
        At(name).vectors.assign(values.begin(), values.end());
}

void Material::SetFloat(std::string_view name, float value) {
    // 0.5 is stored as (0.5, 0, 0, 0), and GetFloat gives back x.
    SetVector(name, {value, 0, 0, 0});
}
void Material::SetColor(std::string_view name, const engine::Color& value) {
    SetVector(name, {value.r, value.g, value.b, value.a});
}
void Material::SetVector(std::string_view name, const Vector4& value) {
    Set(name, {&value, 1});
}
void Material::SetVectors(std::string_view name, const std::vector<Vector4>& values) {
    Set(name, values);
}
void Material::SetMatrix(std::string_view name, const Matrix4& value) {
    Set(name, std::array{value[0], value[1], value[2], value[3]});
}
void Material::SetTexture(std::string_view name, std::shared_ptr<Texture> value) {
    const Value* known = Find(name);
    // Vectors under the same name stay as they are, as an entry has room for both.
    if (!known || known->texture != value) At(name).texture = std::move(value);
}

}  // namespace engine
