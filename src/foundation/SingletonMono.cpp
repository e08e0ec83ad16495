/*
 * Looks for the persistent root by name among the scene's roots, makes it when missing, and marks
 * it as kept each time.
 */
#include "foundation/SingletonMono.h"

namespace Zantor {

engine::SceneObject& SingletonRoot() {
    auto& scene = engine::Scene::App();
    engine::SceneObject* root = nullptr;
    for (engine::SceneObject* candidate : scene.Roots())
        if (candidate->Name() == "SingletonMono") root = candidate;
    if (!root) root = &scene.Create("SingletonMono");
    scene.KeepAlways(*root);
    return *root;
}

}  // namespace Zantor
