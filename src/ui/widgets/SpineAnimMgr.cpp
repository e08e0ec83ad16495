/*
 * Plays animations through the SpineAnimPlayer of a target object, adding one where there is none,
 * and keeps a cache entry for each target with its player and whether it plays. Queued requests go
 * through the same PlayAnim, one at a time: the completion callback of one fetches the next. The
 * playing flag in the cache also tells ProcessQueue whether a request took hold.
 */
#include "ui/widgets/SpineAnimMgr.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "ui/widgets/SpineAnimPlayer.h"

namespace Zantor {

ZANTOR_CLASS(SpineAnimMgr, "SpineAnimMgr");

// Null finds nothing, even when an entry's own Target has become empty.
const SpineCacheData* SpineAnimMgr::Find(const engine::SceneObject* target) const {
    const auto found =
        std::ranges::find_if(_animCache, [=](auto& data) { return target && data.Target == target; });
    return found == _animCache.end() ? nullptr : &*found;
}

void SpineAnimMgr::SetPlaying(const engine::SceneObject* target, bool isPlaying) {
    for (auto& data : _animCache)
        if (data.Target == target) data.IsPlaying = isPlaying;
}

SpineAnimPlayer* SpineAnimMgr::PlayAnim(engine::SceneObject* target, const std::string& animName, bool loop,
                                        Action onComplete, float timeScale) {
    if (!target) {
        engine::LogError("[SpineAnimMgr] 目标物体为空");
        return nullptr;
    }
    if (!Find(target)) {
        // Entries whose object is gone are dropped as a new target comes in, so they don't pile
        // up.
        std::erase_if(_animCache, [](auto& data) { return !data.Target; });
        _animCache.push_back({target, {}, &target->GetOrAdd<SpineAnimPlayer>()});
    }
    // Looked up after the push_back, which may have moved the entries.
    SpineAnimPlayer* player = Find(target)->Player.Get();
    player->StopAll();
    player->OnAnimComplete = [this, target, loop, onComplete = std::move(onComplete)](const std::string&) {
        // The flag falls before onComplete runs, so an animation that onComplete starts on this
        // target stays marked as playing.
        if (!loop) SetPlaying(target, false);
        if (onComplete) onComplete();
    };
    // Play gives -1 without a figure or for an unknown animation. The flag is then false, and
    // ProcessQueue goes on to the next request.
    SetPlaying(target, player->Play(animName, loop, timeScale) == 0);
    return player;
}

// Anything but Loop plays once, Sequence too.
SpineAnimPlayer* SpineAnimMgr::PlayAnim(engine::SceneObject* target, const SpineAnimConfig& config) {
    return PlayAnim(target, config.animName, config.animType == SpineAnimType::Loop, config.onComplete,
                    config.timeScale);
}

void SpineAnimMgr::QueuePlayAnim(engine::SceneObject* target, const std::string& animName, bool loop,
                                 Action onComplete, float timeScale) {
    _playQueue.push_back({target, animName, loop, std::move(onComplete), timeScale});
    if (!_isProcessingQueue) ProcessQueue();
}

void SpineAnimMgr::ProcessQueue() {
    _isProcessingQueue = true;
    while (!_playQueue.empty()) {
        const SpinePlayRequest request = std::move(_playQueue.front());
        _playQueue.pop_front();
        PlayAnim(
            request.Target.Get(), request.AnimName, request.Loop,
            [this, number = ++_request, done = request.OnComplete] {
                if (done) done();
                // A looped request holds the queue only until its first end. If loop 1 on one
                // object has let request 2 start on another, its next end finds 1 != 2 and leaves
                // the queue alone.
                if (number == _request) ProcessQueue();
            },
            request.TimeScale);
        // Returns with _isProcessingQueue still true, so that new requests wait for the callback
        // above.
        if (IsPlaying(request.Target.Get())) return;
    }
    _isProcessingQueue = false;
}

void SpineAnimMgr::StopAnim(const engine::SceneObject* target) {
    const SpineCacheData* data = Find(target);
    if (data && data->Player) data->Player->StopAll();
    SetPlaying(target, false);
}

void SpineAnimMgr::StopAll() {
    for (auto& data : _animCache) StopAnim(data.Target.Get());
}

// The animation under way plays on. A request queued after this starts at once under a new number,
// so the old one's end no longer moves the queue.
void SpineAnimMgr::ClearQueue() {
    _playQueue.clear();
    _isProcessingQueue = false;
}

bool SpineAnimMgr::IsPlaying(const engine::SceneObject* target) const {
    const SpineCacheData* data = Find(target);
    return data && data->IsPlaying;
}

bool SpineAnimMgr::RemoveCache(const engine::SceneObject* target) {
    if (!Find(target)) return false;
    StopAnim(target);
    std::erase_if(_animCache, [=](auto& data) { return data.Target == target; });
    return true;
}

void SpineAnimMgr::ClearCache() {
    // Must come before the clear, as StopAnim finds the players through the cache.
    StopAll();
    _animCache.clear();
}

}  // namespace Zantor
