/*
 * Takes one die through its phases. The Notify methods choose phase, clip and timers; Advance adds
 * time on each update and calls the step of the current phase, which may move on to the next. A
 * face that comes before the roll waits in pendingResult_. Clip and branch pointers lead into the
 * library that lib_ holds, so Initialize has to succeed before any notification.
 */
#include "dice_view/roller/SmartDiceRoller.h"

#include <stdexcept>

#include "dice_view/roller/DiceMath.h"
#include "engine/assets/TextAsset.h"
#include "engine/core/Clock.h"
#include "engine/core/Json.h"
#include "engine/render/Solid.h"

namespace Zantor {

using enum SmartDiceRoller::Phase;

namespace {

ZANTOR_CLASS(SmartDiceRoller, "DiceThrow.SmartDiceRoller");

bool IsFace(int face) {
    return face >= 1 && face <= 6;
}

std::shared_ptr<DiceSyncLibrary> LoadSyncLibrary(const std::shared_ptr<engine::TextAsset>& asset) {
    static std::shared_ptr<engine::TextAsset> last;
    static std::shared_ptr<DiceSyncLibrary> library;
    if (!asset) throw std::runtime_error("A die has no sync library.");
    if (asset == last && library) return library;
    auto read = std::make_shared<DiceSyncLibrary>(
        engine::FromJson<DiceSyncLibrary>(engine::Json::Parse(asset->text)));
    // A hand loop takes the place of the shake and its hover, so an asset with either one passes
    // the test in Initialize.
    if (read->hand) {
        read->shake = read->hand;
        read->hover = read->hand->hover;
    }
    bool complete = !read->clips.empty();
    for (SyncClip& clip : read->clips) {
        if (clip.fps < 1) clip.fps = read->fps;
        // StartSettle takes the last branch when none fits, so a clip without branches cannot be
        // played.
        complete &= !clip.branches.empty();
    }
    if (!complete) throw std::runtime_error("Invalid dice sync library: " + asset->name);
    last = asset;
    return library = std::move(read);
}

}  // namespace

engine::RandomGenerator& SmartDiceRoller::Draws() {
    // One generator with a fixed seed serves all dice, so the draws depend on the order in which
    // the dice ask.
    static engine::RandomGenerator draws(1);
    return draws;
}

void SmartDiceRoller::Initialize() {
    // lib_ is set only after both libraries have passed, so a call that threw can be repeated, and
    // later calls do nothing.
    if (lib_) return;
    const auto library = LoadSyncLibrary(syncLibraryJson);
    shakeLibrary_ = DiceShakeLibrary::Load(shakeLibraryJson);
    if (!shakeLibrary_ && !library->shake)
        throw std::runtime_error("A die has no way to shake: " + syncLibraryJson->name);
    lib_ = library;
    // Replaces the liftTime that was set: 12 frames at 60 a second give 0.2 seconds.
    if (lib_->hand)
        liftTime = static_cast<float>(lib_->hand->liftFrames) / static_cast<float>(std::max(lib_->fps, 1));
    // Its alpha is this die's alone.
    if (shadowRenderer && shadowRenderer->Material())
        shadowRenderer->SetMaterial(shadowRenderer->Material()->Clone());
    fromRot_ = restRot_ = Dice::Turn(45, Dice::Up);
    Pose(restPos_, restRot_, 1);
}

void SmartDiceRoller::NotifyMotion(int shakeVariant) {
    if (state_ != Idle && state_ != Phase::Result) return;
    const int count = shakeLibrary_ ? static_cast<int>(shakeLibrary_->variants.size()) : 0;
    // A number outside the library counts as a request for the next one. Without a library that
    // gives -1.
    shakeVariant_ = shakeVariant < 0 || shakeVariant >= count ? PickNextShakeVariant() : shakeVariant;
    CapturePose();
    branch_ = nullptr;
    state_ = Shake;
    pendingResult_ = 0;
    t_ = 0;
    playbackSpeed = 1;
}

// Each variant once before any comes again, and never the same one twice running.
int SmartDiceRoller::PickNextShakeVariant() {
    if (!shakeLibrary_) return -1;
    const int count = static_cast<int>(shakeLibrary_->variants.size());
    // Hands out what is left of the shuffled round before a new one is made.
    if (shakeCursor_ < shakeOrder_.size()) return shakeOrder_[shakeCursor_++];
    shakeOrder_.resize(count);
    for (int i = 0; i < count; ++i) shakeOrder_[i] = i;
    for (int i = count - 1; i > 0; --i) std::swap(shakeOrder_[i], shakeOrder_[Draws().Range(0, i + 1)]);
    // shakeVariant_ still holds the variant used last, because NotifyMotion stores the new one
    // only after this returns. If the new round begins with it, a random later entry changes
    // places with it.
    if (count >= 2 && shakeOrder_[0] == shakeVariant_)
        std::swap(shakeOrder_[0], shakeOrder_[Draws().Range(1, count)]);
    shakeCursor_ = 1;
    return shakeOrder_[0];
}

void SmartDiceRoller::NotifyThrown() {
    if (state_ == Roll || state_ == Settle || state_ == Throw) return;
    CapturePose();
    loopBlendAge_ = 1;
    const int count = static_cast<int>(lib_->clips.size());
    int clip = Draws().Range(0, count);
    // A clip drawn twice running gives way to the one after it: with 3 clips, 2 becomes 0.
    if (count >= 2 && clip == lastClip_) clip = (clip + 1) % count;
    lastClip_ = clip;
    clip_ = &lib_->clips[clip];
    branch_ = nullptr;
    waitElapsed_ = t_ = frame_ = 0;
    state_ = Throw;
    timeoutReported_ = false;
    nextHit_ = 0;
    ShowDie(false);
}

// While rolling, the face settles the die at once; during a throw it is only kept. From Idle or
// Shake it starts the throw itself, which leaves pendingResult_ alone. After a result it is
// ignored until a new motion or throw.
void SmartDiceRoller::NotifyResult(int face) {
    if (!IsFace(face) || state_ == Settle || state_ == Phase::Result) return;
    if (state_ == Roll) return StartSettle(face);
    pendingResult_ = face;
    if (state_ != Throw) NotifyThrown();
}

void SmartDiceRoller::StartSettle(int face) {
    // Once a branch is chosen, a second face changes nothing.
    if (branch_) return;
    // At frame 10 of a 30 fps clip, a wait of 0.5 seconds gives frame 25. Of branches starting at
    // 12, 24 and 36 the third is taken. The list has to be in order of start for this to be the
    // earliest fit.
    const float earliest = frame_ + minSettleWait * static_cast<float>(clip_->fps);
    const int start = std::max(static_cast<int>(std::ceil(earliest)), 1);
    branch_ = &clip_->branches.back();
    for (const SyncBranch& branch : clip_->branches)
        if (branch.start >= start) {
            branch_ = &branch;
            break;
        }
    pendingResult_ = face;
    EnterBranch();
}

void SmartDiceRoller::SettleWithin(float seconds) {
    // Progress is t_ divided by this length, so a change after the settle has begun would make the
    // die jump. The lower limit keeps the divisor above zero.
    if (state_ == Phase::Result || (state_ == Settle && t_ > 0)) return;
    settleSeconds_ = std::max(seconds, 0.1f);
}

void SmartDiceRoller::StopSmoothly(int face, float seconds) {
    // A different face is taken even during a settle or after a result; the same one is not
    // started again.
    if (!IsFace(face) || ((state_ == Settle || state_ == Phase::Result) && result_ == face)) return;
    Initialize();
    CapturePose();
    const Quaternion shown = ShownRotation();
    restPos_ = {0, 0.5f, 0};
    restRot_ = Dice::Turn(45, Dice::Up);
    ApplyRemap(face, restRot_);
    // The new remapping applies at once, so the body starts with its inverse worked in: body times
    // remap is still the rotation that was shown. Hence ShownRotation is read before ApplyRemap.
    fromRot_ = shown * glm::inverse(remap->GetTransform().LocalRotation());
    branch_ = nullptr;
    pendingResult_ = 0;
    result_ = face;
    settleSeconds_ = std::max(seconds, 0.1f);
    smoothStopping_ = true;
    state_ = Settle;
    playbackSpeed = 1;
    t_ = frame_ = 0;
    ShowDie(true);
    Pose(fromPos_, fromRot_, 1);
    OnSettling.Tell();
}

void SmartDiceRoller::ResetRoll() {
    Initialize();
    loopBlendAge_ = 1;
    smoothStopping_ = false;
    ShowDie(true);
    branch_ = nullptr;
    pendingResult_ = result_ = 0;
    state_ = Idle;
    waitElapsed_ = t_ = frame_ = 0;
    // Drops a length given by SettleWithin, which must therefore be called after a reset.
    settleSeconds_ = 0.4f;
    playbackSpeed = 1;
    timeoutReported_ = false;
    restPos_ = {0, 0.5f, 0};
    restRot_ = Dice::Turn(45, Dice::Up);
    remap->GetTransform().SetLocalRotation(Dice::NoTurn);
    Pose(restPos_, restRot_, 1);
}

float SmartDiceRoller::SettleProgress() const {
    if (state_ == Phase::Result) return 1;
    return state_ == Settle ? Dice::Clamp01(t_ / settleSeconds_) : 0;
}

void SmartDiceRoller::OnUpdate() {
    Advance((useUnscaledTime ? engine::Clock::UnscaledDelta() : engine::Clock::Delta()) * playbackSpeed);
}

void SmartDiceRoller::Advance(float seconds) {
    // Written this way round, the test also stops a time that is not a number.
    if (!(seconds > 0)) return;
    const bool slowed = state_ == Roll || (state_ == Shake && !shakeLibrary_);
    const float step = slowed ? seconds * rollingSpeed : seconds;
    // The wait leaves rollingSpeed out: at half speed, a timeout of 6 still comes after 6 seconds,
    // with 3 seconds of motion played.
    if (state_ == Roll) waitElapsed_ += seconds;
    t_ += step;
    loopBlendAge_ += step;
    switch (state_) {
        case Idle:
            break;
        case Shake:
            shakeLibrary_ ? ShakeStep() : HandLoopStep();
            break;
        case Throw:
            ThrowStep();
            break;
        case Roll:
            RollStep();
            if (waitElapsed_ < rollTimeout || timeoutReported_) break;
            // Told once for a throw; NotifyThrown and ResetRoll clear the mark.
            timeoutReported_ = true;
            OnRollTimeout.Tell();
            break;
        case Settle:
            // A smooth stop has no branch, so it must be told apart before branch_ is used.
            if (smoothStopping_) {
                SmoothStopStep();
            } else {
                // Stretches the branch over settleSeconds_, whatever its recorded rate: halfway
                // through 31 frames is frame 15.
                frame_ = Dice::Clamp01(t_ / settleSeconds_) * static_cast<float>(branch_->frames - 1);
                SettleStep();
            }
            break;
        case Phase::Result:
            PopStep();
            break;
    }
}

void SmartDiceRoller::Settled() {
    playbackSpeed = 1;
    t_ = 0;
    state_ = Phase::Result;
    branch_ = nullptr;
    smoothStopping_ = popped_ = false;
    // Told last, when the phase and timers are already those of the result, so a listener may
    // start the next motion from here.
    OnSettled.Tell(result_);
}

// LandingXLimits is not bound, and stays without limits unless code sets it.
void SmartDiceRoller::Bind(engine::Binder& bind) {
    bind("syncLibraryJson", syncLibraryJson);
    bind("shakeLibraryJson", shakeLibraryJson);
    bind("shakeDieIndex", shakeDieIndex);
    bind("squashPivot", squashPivot);
    bind("body", body);
    bind("remap", remap);
    bind("faceAnchors", faceAnchors);
    bind.Optional("shadow", shadow);
    bind.Optional("shadowRenderer", shadowRenderer);
    bind("useUnscaledTime", useUnscaledTime);
    bind("playbackSpeed", playbackSpeed);
    bind("rollingSpeed", rollingSpeed);
    bind("rollingRotationSpeed", rollingRotationSpeed);
    bind("shakePlaybackSpeed", shakePlaybackSpeed);
    bind("rollingPhaseOffset", rollingPhaseOffset);
    bind("throwStartDelay", throwStartDelay);
    bind("throwDuration", throwDuration);
    bind("liftTime", liftTime);
    bind("popDelay", popDelay);
    bind("popTime", popTime);
    bind("popScale", popScale);
    bind("rollTimeout", rollTimeout);
    bind("minSettleWait", minSettleWait);
    bind("preserveLandingPose", preserveLandingPose);
    bind("shadowLightDir", shadowLightDir);
    bind("shadowRadius", shadowRadius);
    bind("shadowAlpha", shadowAlpha);
}

}  // namespace Zantor
