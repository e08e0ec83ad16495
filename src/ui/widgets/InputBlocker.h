// Keeps touches from the app's own user interface, or from its lower panels: while a developers' panel is
// open, or a bot is asked something. It can't be seen and lies over all canvases below its order; developers'
// panels are drawn above them all.
#pragma once
#include "engine/scene/Ref.h"

namespace engine {
class Component;
class SceneObject;
}  // namespace engine

namespace Zantor {

class InputBlocker {
public:
    static constexpr int AboveAllCanvases = 0x7fff;

    explicit InputBlocker(const char* name, int order = AboveAllCanvases) : name_(name), order_(order) {}
    void Set(const engine::Component& owner, bool blocks);  // with an object below the owner

private:
    const char* name_;
    int order_;
    engine::Ref<engine::SceneObject> object_;
};

}  // namespace Zantor
