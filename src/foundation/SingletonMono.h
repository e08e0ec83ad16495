// The managers that live in the scene: components on children of one persistent root, made on first use.
//
//     class SoundMgr : public SingletonMono<SoundMgr> { ... };
//     SoundMgr::Instance()->PlayMusic(...);
//
// Once the app has begun to quit none is made any more; living ones are still handed out. A T must not ask
// for its own Instance while it is being created: that would make a second one.
#pragma once
#include <cassert>

#include "engine/scene/Scene.h"
#include "foundation/RuntimeShutdown.h"

namespace Zantor {

// The root "SingletonMono", found or made.
engine::SceneObject& SingletonRoot();

template <class T>
class SingletonMono : public engine::Component {
public:
    // Tests as none only when none lives and the app is quitting; using it then throws. A test that wants to
    // see what is asked of a T asks first, and names its own kind of it.
    template <class Kind = T>
    static const engine::Ref<T>& Instance() {
        if (!_Instance && !RuntimeShutdown::IsStopping()) {
            assert(!creating_ && "a singleton asked for itself while it was being created");
            creating_ = true;
            engine::SceneObject& root = SingletonRoot();
            _Instance = &root.GetScene().Create(engine::ClassOf<T>().name, &root).template Add<Kind>();
            creating_ = false;
        }
        return _Instance;
    }
    static const engine::Ref<T>& GetInstance() { return Instance(); }

    // Never makes one; false while quitting, even if one lives.
    static bool haveInstance() { return !RuntimeShutdown::IsStopping() && _Instance; }
    static bool TryGetExisting(engine::Ref<T>& instance) {
        instance = haveInstance() ? _Instance : engine::Ref<T>();
        return static_cast<bool>(instance);
    }

private:
    static inline engine::Ref<T> _Instance;
    static inline bool creating_ = false;
};

}  // namespace Zantor
