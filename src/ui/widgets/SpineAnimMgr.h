// Plays animations of any object's figure, at once or one after the other in a queue.
#pragma once
#include <deque>
#include <functional>
#include <string>
#include <vector>

#include "foundation/SingletonMono.h"
#include "ui/widgets/SpineAnimConfig.h"

namespace Zantor {

class SpineAnimPlayer;

struct SpineCacheData {
    engine::Ref<engine::SceneObject> Target;
    SpineAnimConfig Config;
    engine::Ref<SpineAnimPlayer> Player;
    bool IsPlaying = false;
};

struct SpinePlayRequest {
    engine::Ref<engine::SceneObject> Target;
    std::string AnimName;
    bool Loop = false;
    std::function<void()> OnComplete;
    float TimeScale = 1;
};

class SpineAnimMgr : public SingletonMono<SpineAnimMgr> {
public:
    using Action = std::function<void()>;

    // None, and an error line, without a target.
    SpineAnimPlayer* PlayAnim(engine::SceneObject* target, const std::string& animName, bool loop = false,
                              Action onComplete = {}, float timeScale = 1);
    SpineAnimPlayer* PlayAnim(engine::SceneObject* target, const SpineAnimConfig& config);
    // When all that was queued before has ended. A request that can't be played is passed over.
    void QueuePlayAnim(engine::SceneObject* target, const std::string& animName, bool loop = false,
                       Action onComplete = {}, float timeScale = 1);

    void StopAnim(const engine::SceneObject* target);
    void StopAll();
    void ClearQueue();
    bool IsPlaying(const engine::SceneObject* target) const;
    bool RemoveCache(const engine::SceneObject* target);
    void ClearCache();

    void OnDestroyed() override { ClearCache(); }

private:
    const SpineCacheData* Find(const engine::SceneObject* target) const;
    void SetPlaying(const engine::SceneObject* target, bool isPlaying);
    void ProcessQueue();

    std::vector<SpineCacheData> _animCache;  // one for each target
    std::deque<SpinePlayRequest> _playQueue;
    bool _isProcessingQueue = false;
    int _request = 0;  // the one that plays; a loop of an earlier one leads nowhere
};

}  // namespace Zantor
