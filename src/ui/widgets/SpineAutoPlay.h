// Plays an animation of the Skeleton on the same object whenever that is shown, and perhaps another one after
// it.
#pragma once
#include <string>

#include "ui/widgets/LayoutEvent.h"

namespace Zantor {

class SpineAnimPlayer;

class SpineAutoPlay : public engine::Component {
public:
    std::string animName;
    bool loop = false;
    float timeScale = 1;
    float delay = 0;  // seconds
    bool playOnEnable = true, stopOnDisable = true;
    bool hideOnComplete = false;  // unless it loops
    std::string nextAnimName;     // follows the first completion, once
    LayoutEvent onAnimationStart, onAnimationComplete;

    void Play();
    void Stop();
    void Pause();
    void Resume();
    void PlayAnim(const std::string& name, bool loops = false);
    void SetTimeScale(float scale);
    bool HasPlayed() const { return _hasPlayed; }

    void Bind(engine::Binder& bind) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    engine::Routine PlayLater();
    void Completed();

    engine::Ref<SpineAnimPlayer> _player;
    bool _hasPlayed = false;
    engine::RoutineHandle later_;
};

}  // namespace Zantor
