/*
 * Parses template XML once into nodes and builds objects from them on demand. Two registrations
 * made during static initialisation tie it to the Catalogue: one loads through Parse, the other
 * instantiates by address. Problems from parsing stay with the template and come first in the list
 * of each Instantiate or Check, after which the builder appends its own.
 */
#include "engine/ui/Template.h"

#include "engine/assets/Catalogue.h"
#include "engine/core/Files.h"
#include "engine/core/Reset.h"
#include "engine/ui/TemplateBuilder.h"
#include "engine/ui/Text.h"

namespace engine {
namespace {

// Made on first use, so it is ready even for static initialisers elsewhere.
Template::TextKeyHandler& KeyHandler() {
    static Template::TextKeyHandler handler;
    return handler;
}

const bool loads = Catalogue::RegisterType<Template>(AssetKind::Template, [](const AssetEntry& entry) {
    return Template::Parse(Files::Read(entry.file), entry.address);
});
const bool instantiates =
    Catalogue::RegisterInstantiator([](const std::string& address, SceneObject* parent) -> SceneObject* {
        auto found = Catalogue::Load<Template>(address).Result();
        // Without a parent the copy goes into Scene::App().
        return found ? found->Instantiate(parent ? parent->GetScene() : Scene::App(), parent) : nullptr;
    });

}  // namespace

std::shared_ptr<Template> Template::Parse(const std::string& xml, const std::string& address) {
    auto result = std::make_shared<Template>();
    result->address_ = address;
    result->nodes_ = ParseTemplate(xml, address, result->problems_);
    return result;
}

SceneObject* Template::Instantiate(Scene& scene, SceneObject* parent) const {
    SceneObject* object = nullptr;
    // A copy, because the builder appends to it while the template itself stays unchanged for the
    // next use.
    std::vector<std::string> problems = problems_;
    if (!nodes_.empty()) {
        Scene::Assembly assembly;
        object = &TemplateBuilder(scene, problems, true).Build(nodes_[0], parent);
    }
    for (auto& problem : problems) LogError("[Template] {0}", problem);
    return object;
}

std::vector<std::string> Template::Check() const {
    std::vector<std::string> problems = problems_;
    if (nodes_.empty()) return problems;
    Scene aside("Template check");
    Scene::Assembly assembly;
    // The object is destroyed while the assembly still stands; locals then end in reverse order,
    // the assembly before its scene.
    TemplateBuilder(aside, problems, false).Build(nodes_[0], nullptr).Destroy();
    return problems;
}

std::vector<std::string> Template::Check(const std::string& address) {
    auto found = Catalogue::Load<Template>(address).Result();
    return found ? found->Check() : std::vector<std::string>{address + ": there is no such template"};
}

void Template::OnTextKey(TextKeyHandler handler) {
    KeyHandler() = std::move(handler);
}

void Template::ShowKey(Text& text, const std::string& key) {
    // Set first, so the key stays when there is no handler.
    text.SetText(key);
    if (KeyHandler()) KeyHandler()(text, key);
}

}  // namespace engine
