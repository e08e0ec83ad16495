// Plain objects of which there is one, made on first use. Main thread only.
#pragma once
#include <memory>

#include "engine/core/Reset.h"

namespace Zantor {

template <class T>
class Singleton {
public:
    static T& Instance() {
        if (!_Instance) {
            static const bool reset = engine::Reset::Also([] { DestroyInstance(); });
            (void)reset;
            _Instance = std::make_unique<T>();
        }
        return *_Instance;
    }
    static T& GetInstance() { return Instance(); }

    // The next Instance is a new object.
    static void DestroyInstance() { _Instance.reset(); }

private:
    static inline std::unique_ptr<T> _Instance;
};

}  // namespace Zantor
