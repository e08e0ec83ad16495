/*
 * Runs a list of steps on the player of the same object, where the completion callback of one step
 * starts the next. A start, a jump and the passage to the next step all go through PlayStep, which
 * tells onStepStart, waits out the delay and then plays. _currentStepIndex holds the chain
 * together: a completion is ignored when its step is no longer the current one, and stopping or
 * finishing sets the index to -1.
 */
#include "ui/widgets/SpineAnimSequence.h"

#include "engine/scene/SceneObject.h"
#include "ui/widgets/SpineAnimPlayer.h"

namespace Zantor {

ZANTOR_CLASS(SpineAnimSequence, "SpineAnimSequence");

void SpineAnimSequence::OnCreated() {
    _player = &Object().GetOrAdd<SpineAnimPlayer>();
}

void SpineAnimSequence::OnEnabled() {
    if (autoPlay && !animSteps.empty()) PlaySequence();
}

void SpineAnimSequence::PlaySequence() {
    if (animSteps.empty())
        return engine::LogWarning("[SpineAnimSequence] 动画序列为空: {0}", Object().Name());
    Begin(0);
}

void SpineAnimSequence::PlayFromStep(int stepIndex) {
    if (Check(stepIndex)) Begin(stepIndex);
}

// Moves to a step without onSequenceStart, and leaves _isPlaying as it is.
void SpineAnimSequence::JumpToStep(int stepIndex) {
    if (Check(stepIndex)) PlayStep(stepIndex);
}

bool SpineAnimSequence::Check(int step) const {
    if (!Has(step)) engine::LogError("[SpineAnimSequence] 步骤索引越界: {0}", step);
    return Has(step);
}

void SpineAnimSequence::Begin(int step) {
    _currentStepIndex = step;
    _isPlaying = true;
    onSequenceStart.Tell();
    PlayStep(step);
}

void SpineAnimSequence::PlayStep(int step) {
    // Drops a start that is still waiting out its delay, which would otherwise play the new step
    // too early.
    later_.Stop();
    if (!Has(step)) return Complete();
    _currentStepIndex = step;
    onStepStart.Tell();
    if (_currentStepIndex != step) return;  // whoever heard it went elsewhere
    _player->OnAnimComplete = [this, step](const std::string&) { StepCompleted(step); };
    if (const float delay = animSteps[step].delay; delay > 0)
        later_ = StartRoutine(PlayLater(delay));
    else
        PlayCurrentStep();
}

// Needs no step index: PlayStep and StopSequence both stop this routine before the current step
// changes.
engine::Routine SpineAnimSequence::PlayLater(float delay) {
    co_await engine::Seconds(delay);
    PlayCurrentStep();
}

void SpineAnimSequence::PlayCurrentStep() {
    // The step's delay has been waited out already, so it isn't handed to the player.
    if (const AnimStep* step = CurrentStep()) _player->Play(step->animName, step->loop, step->timeScale);
}

void SpineAnimSequence::StepCompleted(int step) {
    if (step != _currentStepIndex || !Has(step)) return;
    // Read before the events, whose handlers may change the steps.
    const bool goesOn = animSteps[step].continueNext;
    animSteps[step].onComplete.Tell();
    onStepComplete.Tell();
    // A handler may have jumped or stopped. With continueNext off the step stays current, so a
    // looping one tells its events at each end.
    if (!goesOn || step != _currentStepIndex) return;
    const int next = step + 1;
    // With three steps, 3 follows step 2 and doesn't exist: loopSequence turns it into 0,
    // otherwise PlayStep(3) completes the sequence. Starting over tells neither onSequenceComplete
    // nor onSequenceStart.
    PlayStep(!Has(next) && loopSequence ? 0 : next);
}

void SpineAnimSequence::Complete() {
    // Reset before the event, so that a handler can start the sequence again. The player isn't
    // stopped: a looping last step plays on, its further ends ignored.
    _currentStepIndex = -1;
    _isPlaying = false;
    onSequenceComplete.Tell();
}

// Doesn't tell onSequenceComplete.
void SpineAnimSequence::StopSequence() {
    _currentStepIndex = -1;
    _isPlaying = false;
    later_.Stop();
    if (_player) _player->StopAll();
}

void SpineAnimSequence::PauseSequence() {
    _player->Pause();
    _isPlaying = false;
}

void SpineAnimSequence::ResumeSequence() {
    _player->Resume(1);
    _isPlaying = true;
}

void SpineAnimSequence::AnimStep::Bind(engine::Binder& bind) {
    bind("animName", animName);
    bind("loop", loop);
    bind("timeScale", timeScale);
    bind("delay", delay);
    bind("continueNext", continueNext);
    bind("onComplete", onComplete.wired);
}

void SpineAnimSequence::Bind(engine::Binder& bind) {
    bind("animSteps", animSteps);
    bind("autoPlay", autoPlay);
    bind("loopSequence", loopSequence);
    bind("onSequenceStart", onSequenceStart.wired);
    bind("onSequenceComplete", onSequenceComplete.wired);
    bind("onStepStart", onStepStart.wired);
    bind("onStepComplete", onStepComplete.wired);
}

}  // namespace Zantor
