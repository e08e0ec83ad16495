// A tree of objects written down as XML. README.md says how to write one.
//
// A template is parsed once and makes any number of copies. What is wrong with it is told in lines that name
// template, object and field; the rest of it is still built.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/ui/TemplateNode.h"

namespace engine {

class Scene;
class SceneObject;
class Text;

class Template {
public:
    static constexpr const char* PiecesFolder = "Assets/Prefabs/Pieces/";

    static std::shared_ptr<Template> Parse(const std::string& xml, const std::string& address);

    const std::string& Address() const { return address_; }

    // Each problem is logged as an error. None when there is nothing to build at all.
    SceneObject* Instantiate(Scene& scene, SceneObject* parent = nullptr) const;

    // Builds it aside, without running any of its callbacks, and tells everything that is wrong.
    std::vector<std::string> Check() const;
    static std::vector<std::string> Check(const std::string& address);

    // How a text that is given by its key, text="@UIBuyPlot.text01", comes to be shown. The game adds its
    // component that follows the language. Without a handler the key itself is shown.
    using TextKeyHandler = std::function<void(Text& text, const std::string& key)>;
    static void OnTextKey(TextKeyHandler handler);
    static void ShowKey(Text& text, const std::string& key);

private:
    std::string address_;
    std::vector<TemplateNode> nodes_;
    std::vector<std::string> problems_;  // of the file itself
};

}  // namespace engine
