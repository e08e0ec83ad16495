// Keeps touches from the app's own user interface while a developers' panel is open. It can't be seen and
// lies over all canvases; the panels are drawn above those.
#pragma once
#include "engine/scene/Ref.h"

namespace engine {
class Component;
class SceneObject;
}  // namespace engine

namespace Zantor {

class InputBlocker {
public:
    explicit InputBlocker(const char* name) : name_(name) {}
    void Set(const engine::Component& panel, bool blocks);  // made below the panel when first needed

private:
    const char* name_;
    engine::Ref<engine::SceneObject> object_;
};

}  // namespace Zantor
