// Whether the app has begun to quit. From then on no singleton is made and no light is written.
#pragma once

namespace Zantor {

class RuntimeShutdown {
public:
    static bool IsStopping() { return isStopping_; }

    // The app is being started: nothing stops, and the next quitting is heard once.
    static void Reset();
    static void OnQuitting() { isStopping_ = true; }

private:
    static inline bool isStopping_ = false;
};

}  // namespace Zantor
