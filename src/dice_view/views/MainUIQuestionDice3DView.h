// Solid dice with question marks in the place of flat pictures. They are drawn once for each size at which
// they lie; until their models are loaded, and when something is missing, the flat pictures stay.
//
//     view.Initialize(questionDiceAssets, *whiteSlot, *blackSlot);
#pragma once
#include <array>
#include <memory>
#include <string>

#include "engine/assets/AssetHandle.h"
#include "engine/render/Material.h"
#include "engine/render/Stage.h"
#include "engine/scene/SceneObject.h"

namespace engine {
class Image;
class RawImage;
class Solid;
class Template;
}  // namespace engine

namespace Zantor {

class MainUIQuestionDice3DView : public engine::Component {
public:
    using Node = engine::Ref<engine::SceneObject>;

    // On the user's template: <questionDiceAssets whiteModelPath="..." .../>
    struct ModelAssets {
        std::string whiteModelPath, blackModelPath;
        std::string bodyShader, outlineShader;
        std::shared_ptr<engine::Texture> whiteTexture, blackTexture;

        bool IsValid() const { return MissingResources().empty(); }
        std::string MissingResources() const;
        void Bind(engine::Binder& bind);
    };

    // Both slots carry an image each. The picture may be larger than its slot.
    void Initialize(const ModelAssets& assets, Node firstSlot, Node secondSlot, float displayScale = 1);
    void InitializeSingle(const ModelAssets& assets, Node slot, bool black);
    // So much larger than their slots, and each so much further out. They are drawn for the scale at which
    // they are seen in the end, with all that makes the slots larger.
    void Spread(float scale, float apart, float seenAt);

    void OnEnabled() override { BeginBuild(); }
    void OnDisabled() override;
    void OnDestroyed() override { Release(); }
    void OnLateUpdate() override;

private:
    struct Die {
        Node slot, image;
        engine::Ref<engine::Image> original;
        bool originalEnabled = false;
        bool black = false;
        engine::AssetHandle<engine::Template> model;
    };

    void SetUp(const ModelAssets& assets, std::vector<Node> slots, bool black, float displayScale);
    void BeginBuild();
    engine::Routine LoadModels();
    void Build();
    void MakeModel(Die& die, float x);
    void AddImage(Die& die);
    void PlaceImages();
    void Release();

    ModelAssets pendingAssets;
    std::vector<Die> dice;
    float displayScale = 1, displayDistance = 0;
    Node rig;
    std::unique_ptr<engine::Stage> stage;
    float shownScale = 1, renderedScale = 0;
    bool initializing = false;
};

}  // namespace Zantor
