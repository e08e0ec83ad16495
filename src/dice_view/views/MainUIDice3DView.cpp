/*
 * Shows the two dice of the main screen through a throw: shake, release, landing on given faces,
 * and the sounds to it. The calls set rolling, then settling, and pass orders to both rollers;
 * OnLateUpdate places the images, advances the rollers and draws them. The rollers report hits and
 * rest through callbacks, and the second to settle ends the throw and runs the callback of StopAt.
 * Each die has one picture in two frames, one for the rolling group and one for the result. After
 * ResetForRetry new throws are refused until SetTraceContext or Hide.
 */
#include "dice_view/views/MainUIDice3DView.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "dice_view/roller/DiceMath.h"
#include "engine/animation/SkeletonGraphic.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/scene/Scene.h"
#include "foundation/sound/SoundMgr.h"
#include "ui/widgets/UpDownAnim.h"

namespace Zantor {

using engine::Clock;
using engine::Vector2;
using engine::Vector3;
using Phase = SmartDiceRoller::Phase;

namespace {

ZANTOR_CLASS(MainUIDice3DView, "MainUIDice3DView");

constexpr float SettleDuration = 0.7f;
constexpr float LandingClearance = 1;          // edges of a die
constexpr double ContactSoundInterval = 0.07;  // seconds
constexpr float LandingRollVolume = 0.4f;
constexpr DiePicture::View View{.pitch = 56, .width = 8.6f};
// Shared among the 8.6 edges of the room this makes an edge 279 units long, before the scale of
// the slot.
constexpr float FrameSize = 2397;  // of what shows the whole room of one die

}  // namespace

// --- Building.

void MainUIDice3DView::Initialize(const std::string& whiteDie, const std::string& blackDie,
                                  engine::SceneObject& rollingState, engine::SkeletonGraphic& resultFirst,
                                  engine::SkeletonGraphic& resultSecond, Node questionFirst,
                                  Node questionSecond) {
    if (rig) return;
    rollingRoot = &rollingState;
    resultRoot = resultFirst.Object().Parent();
    const auto slots = rollingState.GetAllInChildren<engine::SkeletonGraphic>(true);
    // Thrown before there is a rig, so that nothing has to be undone.
    if (slots.size() != 2) throw std::runtime_error("The main UI requires two rolling dice slots.");

    rig = &Object().GetScene().Create("Main UI Dice Render Rig");
    rig->SetActive(false);
    try {
        CreateDie(0, whiteDie);
        CreateDie(1, blackDie);
    } catch (...) {
        // Without both dice there is no view.
        std::exchange(rig, nullptr)->Destroy();
        throw;
    }
    engine::SkeletonGraphic* const results[] = {&resultFirst, &resultSecond};
    const Node questions[] = {questionFirst, questionSecond};
    for (int i = 0; i < 2; ++i) {
        Die& die = dice[i];
        // A result graphic serves as the reference even though AddImage switches it off: only its
        // place is read.
        die.reference = questions[i] ? questions[i] : Node(&results[i]->Object());
        die.floating = questions[i] ? questions[i]->Get<UpDownAnim>() : nullptr;
        // The order matters: UpdateLandingLimits compares the images of both dice that have the
        // same index.
        die.images = {AddImage(i, *slots[i]), AddImage(i, *results[i])};
    }
    dirty = true;
}

void MainUIDice3DView::CreateDie(int index, const std::string& prefab) {
    engine::SceneObject* object = engine::Catalogue::Instantiate(prefab, rig.Get());
    SmartDiceRoller* roller = object ? object->Get<SmartDiceRoller>() : nullptr;
    if (!roller) throw std::runtime_error("There is no die at " + prefab);
    roller->SetEnabled(false);  // the view advances it
    roller->rollingSpeed = 0.5f;
    roller->rollingRotationSpeed = 1.5f;
    roller->shakePlaybackSpeed = 1.25f;
    roller->popScale = 0;
    // The second die is a quarter of a phase off and leaves 0.1 seconds later, so that the two
    // don't move as one.
    roller->rollingPhaseOffset = 0.25f * static_cast<float>(index);
    roller->throwStartDelay = 0.1f * static_cast<float>(index);
    roller->throwDuration = 0.38f;
    roller->preserveLandingPose = true;
    roller->ResetRoll();
    // Each die reports for itself; CheckSettled waits until both are at rest.
    roller->OnSettled.Add([this, index](int face) {
        Trace(index, "settled:" + std::to_string(face));
        CheckSettled();
    });
    roller->OnHit.Add([this, index](float strength, Vector3) { PlayHit(index, strength); });
    roller->OnSettling.Add([this, index] { Trace(index, "settle-start"); });
    roller->OnWaiting.Add([this, index] { Trace(index, "waiting-for-result"); });
    dice[index].roller = roller;
    dice[index].picture.Show(*roller);
}

// Takes the place of a graphic of the template.
MainUIDice3DView::Node MainUIDice3DView::AddImage(int index, engine::SkeletonGraphic& graphic) {
    engine::SceneObject& replaced = graphic.Object();
    const engine::Transform& from = replaced.GetTransform();
    engine::SceneObject& slot = replaced.GetScene().CreateRect("Dice3D Slot", replaced.Parent());
    engine::Transform& place = slot.GetTransform();
    // Anchors and pivot come first, because size and position are measured against them.
    place.SetAnchors(from.AnchorMin(), from.AnchorMax());
    place.SetPivot(from.Pivot());
    place.SetSizeDelta(from.SizeDelta());
    place.SetAnchoredPosition3(from.AnchoredPosition3());
    place.SetLocalRotation(from.LocalRotation());
    place.SetLocalScale(from.LocalScale());
    slot.SetSiblingIndex(replaced.SiblingIndex() + 1);
    // The graphic stays in the scene, out of sight; its slot takes over place, size and scale.
    graphic.SetEnabled(false);
    replaced.SetActive(false);

    engine::SceneObject& image = slot.GetScene().CreateRect("Dice3D", &slot);
    image.GetTransform().SetSizeDelta(Vector2(FrameSize));
    dice[index].picture.AddImage(image);
    return &image;
}

// --- Places.

Vector3 MainUIDice3DView::GetSlotCenter(engine::SceneObject& reference, const UpDownAnim* floating) {
    const engine::Transform& place = reference.GetTransform();
    Vector3 centre = place.ToWorld(Vector3(place.LocalRect().Center(), 0));
    if (floating && reference.Parent()) {
        // With a way from 0 to 20 and the slot now at 14, this is 10 - 14 = -4: the die stays in
        // the middle while the slot bobs.
        const float rest = (floating->startPos + floating->endPos) / 2 - place.AnchoredPosition().y;
        centre += reference.Parent()->GetTransform().VectorToWorld({0, rest, 0});
    }
    return centre;
}

void MainUIDice3DView::UpdateSlotPositions() {
    for (Die& die : dice) {
        if (!die.reference) continue;
        const Vector3 centre = GetSlotCenter(*die.reference, die.floating.Get());
        // Both frames get the same centre, so the die doesn't jump when the rolling group gives
        // way to the result.
        for (Node& image : die.images) {
            const Vector3 scale = glm::abs(image->Parent()->GetTransform().Scale());
            // Under a parent scaled to nothing a place in the world has no local counterpart; the
            // image keeps its old one.
            if (std::min({scale.x, scale.y, scale.z}) >= 0.0001f) image->GetTransform().SetPosition(centre);
        }
    }
    UpdateLandingLimits();
}

// A die comes to rest on its own side of the middle between the two.
void MainUIDice3DView::UpdateLandingLimits() {
    const Vector3 right = GetTransform().Right();
    for (int d = 0; d < 2; ++d) {
        constexpr float Infinity = std::numeric_limits<float>::infinity();
        // Without limits until a pair of frames gives one. Of two pairs the narrower limit holds.
        Vector2 limits(-Infinity, Infinity);
        for (int k = 0; k < 2; ++k) {
            const engine::Transform& own = dice[d].images[k]->GetTransform();
            const engine::Transform& other = dice[1 - d].images[k]->GetTransform();
            // The length of one edge of the die in the world, measured along the right of this
            // view.
            const float unit =
                std::abs(glm::dot(right, own.VectorToWorld({own.Size().x / View.width, 0, 0})));
            if (unit < 0.0001f) continue;
            const float half = glm::dot(right, other.Position() - own.Position()) / 2 / unit;
            // If the other die lies 6 edges to the right, half is 3 and this one may land up to 2;
            // the other gets -2 as its lower limit. If both lie on the same spot, the first is
            // kept below -1 and the second above 1, so they still come apart.
            if (half > 0 || (d == 0 && std::abs(half) < 0.0001f))
                limits.y = std::min(limits.y, half - LandingClearance);
            else
                limits.x = std::max(limits.x, half + LandingClearance);
        }
        dice[d].roller->LandingXLimits = limits;
    }
}

// --- A throw.

void MainUIDice3DView::SetTraceContext(std::string context) {
    traceContext = std::move(context);
    // The new context releases what ResetForRetry had blocked.
    retryPending = false;
}

void MainUIDice3DView::StartRolling() {
    // A throw in progress is never restarted, so repeated calls do no harm to it.
    if (!rig || retryPending || rolling || settling) return;
    completed = nullptr;
    resultAge = 0;
    // Faces run from 1 to 6, so 0 matches no result that StopAt can get.
    result1 = result2 = 0;
    ++presentationVersion;
    landingRollAudioActive = false;
    // Both are in one hand.
    const int variant = dice[0].roller->PickNextShakeVariant();
    for (Die& die : dice) {
        die.impactPlayed = false;
        // So long ago that the interval can't silence the first contact.
        die.lastContactSoundTime = -std::numeric_limits<double>::infinity();
        die.roller->ResetRoll();
        die.roller->NotifyMotion(variant);
    }
    rolling = dirty = true;
    Trace(-1, "rolling-start");
}

void MainUIDice3DView::PlayReleased() {
    if (!rig || retryPending || settling) return;
    // A release without a shake before it starts one, so that the dice have a motion to be thrown
    // from.
    if (!rolling) StartRolling();
    const Phase phase = dice[0].roller->State();
    // Both dice are told in the same loop, so the first one speaks for the two.
    if (phase == Phase::Throw || phase == Phase::Roll) return;
    Trace(-1, "throw-start");
    for (Die& die : dice) die.roller->NotifyThrown();
    dirty = true;
}

// The time passed in isn't used: settling takes SettleDuration. Faces outside 1 to 6 are brought
// to the nearest.
void MainUIDice3DView::StopAt(int first, int second, float, Action onComplete) {
    if (!rig || retryPending) return;
    first = std::clamp(first, 1, 6);
    second = std::clamp(second, 1, 6);
    const bool same = first == result1 && second == result2;
    // Already lying there: the caller is told at once, and nothing moves.
    if (same && BothSettled()) {
        if (onComplete) onComplete();
        return;
    }
    // Has to come before the results and the callback are stored, because StartRolling clears
    // them.
    if (!rolling && !settling) StartRolling();
    // The same result again, while the dice are on their way: a new callback replaces the old one,
    // and an empty one leaves it in place.
    if (settling && same) {
        if (onComplete) completed = std::move(onComplete);
        return;
    }
    // With another result the callback still waiting is dropped without being called.
    completed = std::move(onComplete);
    result1 = first;
    result2 = second;
    Trace(-1, engine::Format("both-results:{0},{1}", first, second));
    const Phase phase = dice[0].roller->State();
    if (phase == Phase::Shake || phase == Phase::Idle) PlayReleased();
    // Sets the landing limits too, which the dice need before they settle.
    UpdateSlotPositions();
    // Before the dice hear of it: they may be at rest at once.
    dirty = settling = true;
    rolling = false;
    for (int i = 0; i < 2; ++i) {
        SmartDiceRoller& die = *dice[i].roller;
        const int face = i == 0 ? first : second;
        // If 3 and 4 are settling and 5 and 4 arrive, the first die is led over to 5, while the
        // second goes the usual way below with the face it has.
        if ((die.State() == Phase::Settle || die.State() == Phase::Result) && die.Result() != face) {
            die.StopSmoothly(face, SettleDuration);  // it is on its way to another one
            continue;
        }
        die.SettleWithin(SettleDuration);
        die.NotifyResult(face);
    }
}

void MainUIDice3DView::ShowResult(int first, int second) {
    if (first == result1 && second == result2 && (settling || BothSettled())) return;
    // No callback is passed on, so a different result also drops one that still waits.
    StopAt(first, second, 0, nullptr);
}

bool MainUIDice3DView::BothSettled() const {
    return rig && std::ranges::all_of(dice, [](auto& die) { return die.roller->State() == Phase::Result; });
}

void MainUIDice3DView::CheckSettled() {
    // The first die to settle ends here; the other one gets through.
    if (!BothSettled()) return;
    Trace(-1, "both-settled");
    StopRollingSound();
    resultAge = 0;
    settling = false;
    // The flags are cleared and the callback is taken out before it runs, so that it can start the
    // next throw itself.
    if (Action done = std::exchange(completed, nullptr)) done();
}

void MainUIDice3DView::Hide() {
    // Whoever waited for the result isn't called any more.
    completed = nullptr;
    retryPending = rolling = settling = false;
    resultAge = 0;
    result1 = result2 = 0;
    StopRollingSound();
    if (!rig) return;
    for (Die& die : dice) {
        die.roller->ResetRoll();
        die.roller->squashPivot->SetActive(false);
        if (die.roller->shadow) die.roller->shadow->SetActive(false);
        die.picture.Hide();
    }
    // Otherwise the next OnLateUpdate would draw once more, and so switch the images on again.
    dirty = false;
}

void MainUIDice3DView::ResetForRetry() {
    Trace(-1, "reset-for-retry");
    Hide();
    // After Hide, which clears this flag.
    retryPending = true;
}

// --- Every frame.

void MainUIDice3DView::OnLateUpdate() {
    auto shown = [](const Node& group) { return group && group->IsActiveInHierarchy(); };
    if (!rig || !(shown(rollingRoot) || shown(resultRoot))) return;
    // Before the test for rest, so that resting dice follow their slots as well.
    UpdateSlotPositions();
    // A result is still advanced and drawn for half a second after both have settled; then the
    // picture stays as it is. Without a result there is nothing to draw unless something is dirty.
    if (!rolling && !settling && !dirty && (result1 == 0 || resultAge > 0.5f)) return;
    const float passed = Clock::Delta();
    for (Die& die : dice)
        if (passed > 0) die.roller->Advance(passed * die.roller->playbackSpeed);
    UpdateLandingRoll();
    if (BothSettled()) resultAge += passed;
    for (Die& die : dice) die.picture.Draw(View);
    dirty = false;
}

void MainUIDice3DView::OnDisabled() {
    Hide();
}

void MainUIDice3DView::OnDestroyed() {
    completed = nullptr;
    if (rig) rig->Destroy();
}

// --- What is heard: each die's first impact, softer ones after it, and a rolling that fades as they come to
// rest.

void MainUIDice3DView::PlayHit(int index, float strength) {
    constexpr float First = 0.99f;
    Die& die = dice[index];
    // A hit of at least 0.99 counts as the impact, once in a throw for each die. Softer ones
    // before it are silent, strong ones after it too, and soft ones that follow within 0.07
    // seconds of the last sound.
    const bool first = !die.impactPlayed && strength >= First;
    const double now = Clock::RealTime();
    if (first) {
        die.impactPlayed = true;
        Trace(index, "first-impact");
    } else if (strength >= First || !die.impactPlayed ||
               now - die.lastContactSoundTime < ContactSoundInterval) {
        return;
    }
    if (!SoundMgr::haveInstance()) return;
    const auto sound = SoundMgr::Instance();
    die.lastContactSoundTime = now;
    if (!first) {
        // Quieter towards the end: a hit of 0.5 halfway through settling sounds at 0.5 * 0.8 *
        // 0.65 = 0.26.
        const float calm = 1 - 0.7f * die.roller->SettleProgress();
        return sound->PlayShortSound(ShortSound::DiceLanding, strength * 0.8f * calm);
    }
    // Both dice share one loop. It starts silent, and UpdateLandingRoll raises it.
    if (!landingRollAudioActive) {
        sound->StopLoopShortSound(ShortSound::DiceRolling);
        sound->PlayLoopShortSound(ShortSound::DiceRolling, 0);
        landingRollAudioActive = true;
    }
    // The second die's impact sets this anew, so the rolling dips and rises again behind the
    // louder sound.
    lastLandingSoundTime = now;
    sound->SetLoopShortSoundSpeed(ShortSound::DiceRolling, 1, 0);
    sound->PlayShortSound(ShortSound::DiceLanding, 1);
}

void MainUIDice3DView::UpdateLandingRoll() {
    if (!landingRollAudioActive || !SoundMgr::haveInstance()) return;
    float motion = 0;
    for (const Die& die : dice)
        if (die.impactPlayed) motion = std::max(motion, 1 - die.roller->SettleProgress());
    const auto since = static_cast<float>(Clock::RealTime() - lastLandingSoundTime);
    // Silent for 0.09 seconds after an impact, then rising to full at 0.17.
    const float fade = Dice::Smooth((since - 0.09f) / 0.08f);
    // Halfway through settling the motion is 0.5: the loop runs at 0.825 of its speed, and its
    // volume is 0.4 * 0.25 = 0.1. The square makes it fade faster than it slows.
    SoundMgr::Instance()->SetLoopShortSoundSpeed(ShortSound::DiceRolling,
                                                 0.65f + 0.35f * std::min(motion, 1.0f),
                                                 LandingRollVolume * fade * motion * motion);
}

void MainUIDice3DView::StopRollingSound() {
    // Cleared even without a sound manager, so that the next impact starts the loop anew.
    landingRollAudioActive = false;
    if (SoundMgr::haveInstance()) SoundMgr::Instance()->StopLoopShortSound(ShortSound::DiceRolling);
}

// A die of -1 means an event of both. The real and the scaled time stand side by side, so that a
// pause or slow motion can be told from a delay.
void MainUIDice3DView::Trace(int die, const std::string& event) const {
    engine::LogInfo(
        "[Dice][Animation][{0:yyyy-MM-dd HH:mm:ss.fff}] {1}, presentation={2}, die={3}, event={4}, "
        "scaledTime={5:F3}, timeScale={6:F2}",
        Clock::LocalNow(), traceContext, presentationVersion, die, event, Clock::Time(), Clock::Scale());
}

}  // namespace Zantor
