// Lets the picture of a role's great card live: a figure covers it, with a soft shadow beneath, in the
// language of the player. The name that a panel writes over the picture stays where it is.
#pragma once
#include "engine/scene/Routine.h"
#include "engine/ui/MeshModifier.h"
#include "ui/effects/ShownCard.h"

namespace Zantor {

class UIUltimateCardShadow;

class UIUltimateCardSpine : public engine::MeshModifier {
public:
    // To be called after a card's picture was set; any other picture is left alone.
    static void Sync(engine::Image* image);
    // The same for a card that was laid into a picture of the part "card" of a figure.
    static void SyncSpine(engine::SkeletonGraphic* graphic, std::shared_ptr<engine::Sprite> sprite,
                          std::string_view picture = "card");

    // Loads all of them for an owner, one after the other, so that none has to be waited for.
    static engine::Routine Prewarm(engine::Ref<engine::SceneObject> owner);

    void OnEnabled() override;
    void OnLateUpdate() override;
    void OnDisabled() override;
    void ModifyMesh(engine::Mesh& mesh) override;

private:
    static void Show(engine::Graphic& source, ShownCard shown);
    bool EnsureSpine(const std::string& path);
    void ApplyCardLanguage();
    void SetHasCardVertices(bool has);

    ShownCard source;
    std::string loadedPrefabPath;
    engine::Ref<engine::SkeletonGraphic> cardSpine;
    engine::Ref<UIUltimateCardShadow> cardShadow;
    bool hasCardVertices = false;  // the picture gives way only to a card that can be seen
    float animationElapsed = 0;
    int listening = 0;
};

}  // namespace Zantor
