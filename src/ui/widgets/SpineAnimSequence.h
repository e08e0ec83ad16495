// Plays a list of animations one after the other on the Skeleton of the same object:
//
//     <Skeleton.SpineAnimSequence data="..." autoPlay="true">
//         <animSteps animName="arrive"/>
//         <animSteps animName="wait" loop="true" continueNext="false"/>
//     </Skeleton.SpineAnimSequence>
#pragma once
#include <string>
#include <vector>

#include "ui/widgets/LayoutEvent.h"

namespace Zantor {

class SpineAnimPlayer;

class SpineAnimSequence : public engine::Component {
public:
    struct AnimStep {
        std::string animName;
        bool loop = false;  // it ends with its first loop all the same
        float timeScale = 1;
        float delay = 0;           // seconds before it starts
        bool continueNext = true;  // else the sequence stays on it
        LayoutEvent onComplete;

        void Bind(engine::Binder& bind);
    };

    std::vector<AnimStep> animSteps;
    bool autoPlay = false;  // whenever it is enabled
    bool loopSequence = false;
    LayoutEvent onSequenceStart, onSequenceComplete, onStepStart, onStepComplete;

    bool IsPlaying() const { return _isPlaying; }
    int CurrentStepIndex() const { return _currentStepIndex; }  // -1: none
    const AnimStep* CurrentStep() const {
        return Has(_currentStepIndex) ? &animSteps[_currentStepIndex] : nullptr;
    }

    void PlaySequence();
    void StopSequence();
    void PlayFromStep(int stepIndex);
    void JumpToStep(int stepIndex);
    void PauseSequence();
    void ResumeSequence();

    void Bind(engine::Binder& bind) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override { StopSequence(); }

private:
    bool Has(int step) const { return step >= 0 && step < static_cast<int>(animSteps.size()); }
    bool Check(int step) const;
    void Begin(int step);
    void PlayStep(int step);
    void PlayCurrentStep();
    engine::Routine PlayLater(float delay);
    void StepCompleted(int step);
    void Complete();

    engine::Ref<SpineAnimPlayer> _player;
    int _currentStepIndex = -1;
    bool _isPlaying = false;
    engine::RoutineHandle later_;
};

}  // namespace Zantor
