// Makes the objects of a template: first all objects with their components, then the fields, which may refer
// to any of them, then the rectangles, which may depend on pictures.
#pragma once
#include <string>
#include <vector>

#include "engine/scene/Scene.h"
#include "engine/ui/TemplateNode.h"

namespace engine {

class TemplateBuilder {
public:
    // With keys the texts that are given by key get the game's component for them.
    TemplateBuilder(Scene& scene, std::vector<std::string>& problems, bool withKeys)
        : scene_(scene), problems_(problems), withKeys_(withKeys) {}

    SceneObject& Build(const TemplateNode& root, SceneObject* parent);

private:
    friend class NodeSource;

    struct Built {
        const TemplateNode* node;
        SceneObject* object;
        int parent;  // its place in the list
        Vector2 size{0, 0};
    };

    void Create(const TemplateNode& node, SceneObject* parent, int parentIndex);
    void AddComponents(const TemplateNode& node, SceneObject& object);
    void FillFields(const Built& built);
    void Place(Built& built);
    void Report(const TemplateNode& node, const SceneObject& object, std::string_view problem);

    // Reads the fields of a component, or of a record when className is empty, and notes the names it took.
    using Names = std::vector<std::string>;
    void Fill(Binder& fields, const TemplateNode& node, SceneObject& object, std::string_view className,
              Names& taken);
    void ReportUnknown(const TemplateNode& node, const SceneObject& object, const Names& taken,
                       const Names& known);

    // The nearest object below that has this path, or when there is none the nearest in the whole template.
    std::vector<Managed*> Find(SceneObject& from, std::string_view path, bool onlyBelow,
                               bool (*fits)(Managed&)) const;

    Scene& scene_;
    std::vector<std::string>& problems_;
    const bool withKeys_;
    std::vector<Built> built_;
};

}  // namespace engine
