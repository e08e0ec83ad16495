#include "engine/render/Solid.h"

#include "engine/core/Palette.h"

namespace engine {
namespace {
ZANTOR_CLASS(Solid, "Solid");
}

void Solid::Look::Read(const FieldSource& source) {
    for (auto& part : source.List()) {
        const std::string& text = part->Text();
        if (!material) {
            if (!Shader::Find(text)) throw FieldError("there is no shader '" + text + "'");
            material = engine::Material::Create(text);
            continue;
        }
        const std::string name = text.substr(0, text.find(' '));
        if (!material->Has(name)) throw FieldError("the shader has no property '" + name + "'");
        const std::string value = text.substr(std::min(name.size() + 1, text.size()));
        if (const auto color = Palette::Parse(value)) {
            material->SetColor(name, *color);
        } else {
            const std::vector<float> numbers = ParseNumbers(value, 4);
            material->SetVector(name, {numbers[0], numbers[1], numbers[2], numbers[3]});
        }
    }
}

const std::shared_ptr<engine::Material>& Solid::Material() {
    if (look_.material && picture_) look_.material->SetTexture("_MainTex", std::exchange(picture_, nullptr));
    return look_.material;
}

void Solid::Bind(Binder& bind) {
    bind("cube", cube_);
    bind("look", look_);
    bind("picture", picture_);
}

}  // namespace engine
