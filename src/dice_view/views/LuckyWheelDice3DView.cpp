/*
 * Shows one die over a slot of a panel, as an image fed by a die that lives in an inactive rig.
 * StartRolling, StopAt and ShowStaticChargingPose change the state of the die and mark the picture
 * dirty; OnLateUpdate then places the image, advances the die and draws it. A die at rest is drawn
 * again only when dirty, while its image goes on following the slot. Initialize has to succeed
 * first, as without a die the other calls have nothing to show.
 */
#include "dice_view/views/LuckyWheelDice3DView.h"

#include <algorithm>
#include <cmath>

#include "dice_view/roller/DiceMath.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/Clock.h"
#include "engine/scene/Scene.h"
#include "foundation/sound/SoundMgr.h"
#include "ui/widgets/UpDownAnim.h"

namespace Zantor {

using engine::Vector3;
using Phase = SmartDiceRoller::Phase;

namespace {

ZANTOR_CLASS(LuckyWheelDice3DView, "LuckyWheelDice3DView");

constexpr DiePicture::View Flying{.pitch = 56, .width = 8.6f}, Still{.pitch = 35, .width = 1.7f};
constexpr float FlyingSize = 4.777778f;  // of the picture, against the slot

}  // namespace

void LuckyWheelDice3DView::Initialize(const std::string& prefab,
                                      engine::Ref<engine::SceneObject> questionSlot,
                                      engine::Ref<engine::SceneObject> displayParent,
                                      std::optional<float> neutralY) {
    // A failed attempt leaves rig empty, so it can be tried again; after a success further calls
    // do nothing.
    if (rig || prefab.empty() || !questionSlot) return;
    engine::Scene& scene = questionSlot->GetScene();
    engine::SceneObject& made = scene.Create("Lucky Wheel Dice Render Rig");
    // Switched off before the die is put in: it is seen through its picture, not in the scene
    // itself.
    made.SetActive(false);
    engine::SceneObject* object = engine::Catalogue::Instantiate(prefab, &made);
    SmartDiceRoller* roller = object ? object->Get<SmartDiceRoller>() : nullptr;
    if (!roller) return made.Destroy();

    rig = &made;
    die = roller;
    reference = questionSlot;
    neutralAnchoredY = neutralY;
    floating = questionSlot->Get<UpDownAnim>();
    roller->SetEnabled(false);  // the view advances it
    roller->shakePlaybackSpeed = 1.25f;
    roller->popScale = 0;
    roller->throwStartDelay = 0;
    roller->ResetRoll();
    roller->OnSettled.Add([this](int) {
        dirty = true;
        if (SoundMgr::haveInstance()) SoundMgr::Instance()->PlayShortSound(ShortSound::DiceStop, 1);
    });
    picture.Show(*roller);

    engine::SceneObject* parent = displayParent ? displayParent.Get() : questionSlot->Parent();
    image = &scene.CreateRect("Wheel Dice 3D", parent);
    // The index of the slot means something only among its own siblings.
    if (parent == questionSlot->Parent()) image->SetSiblingIndex(questionSlot->SiblingIndex() + 1);
    picture.AddImage(*image);
    image->SetActive(false);
}

bool LuckyWheelDice3DView::IsSettled() const {
    return die && die->State() == Phase::Result;
}

void LuckyWheelDice3DView::ShowQuestion() {
    if (die) die->ResetRoll();
    // Lets StartRolling work again, which refuses while a face is requested.
    requestedFace = 0;
    if (image) image->SetActive(false);
}

void LuckyWheelDice3DView::SetPositionReference(engine::Ref<engine::SceneObject> slot, float offsetX,
                                                float offsetY) {
    positionReference = slot;
    positionOffset = {offsetX, offsetY};
}

void LuckyWheelDice3DView::StartRolling() {
    if (!die || requestedFace != 0) return;
    image->SetActive(true);
    // A shake under way goes on and isn't started afresh.
    if (die->State() == Phase::Shake) return;
    die->ResetRoll();
    die->NotifyMotion(-1);
    dirty = true;
}

void LuckyWheelDice3DView::StopAt(int face, float displayDuration) {
    if (!die) return;
    face = std::clamp(face, 1, 6);
    image->SetActive(true);
    // A repeated request shows the image but doesn't begin the stop again.
    if (face == requestedFace) return;
    requestedFace = face;
    constexpr float Longest = 0.78f, Shortest = 0.2f, AtRest = 0.1f;
    // 0.7 seconds give a stop of 0.6 and a rest of 0.1; 0.25 gives 0.2, 2 gives 0.78, and so does
    // 0.
    die->StopSmoothly(
        face, displayDuration > 0 ? std::clamp(displayDuration - AtRest, Shortest, Longest) : Longest);
    dirty = true;
}

void LuckyWheelDice3DView::ShowStaticChargingPose() {
    if (!die) return;
    die->ResetRoll();
    engine::Transform& body = die->body->GetTransform();
    auto wayTo = [&](int face) {
        return Dice::DirectionOf(body.ToLocal(die->faceAnchors.at(face - 1)->GetTransform().Position()));
    };
    const engine::Quaternion towards = Dice::LookAlong({-1, 0, -1}, Dice::Up);
    // The inverse brings face 1 to the front and face 2 to the top, whatever way the model is
    // built; then the front is turned to the left and towards the viewer.
    body.SetLocalRotation(towards * glm::inverse(Dice::LookAlong(wayTo(1), wayTo(2))));
    if (die->shadow) die->shadow->SetActive(false);
    // Nothing takes this back: from here on OnLateUpdate doesn't advance the die, even after
    // StartRolling.
    staticPose = true;
    image->SetActive(true);
    dirty = true;
}

// False while the slot is too small to be seen.
bool LuckyWheelDice3DView::PlaceImage() {
    const engine::Transform& slot = reference->GetTransform();
    const engine::SceneObject& anchor = positionReference ? *positionReference : *reference;
    const engine::Transform& place = anchor.GetTransform();
    Vector3 centre = place.ToWorld(Vector3(place.LocalRect().Center(), 0));
    if (const engine::SceneObject* parent = anchor.Parent()) {
        std::optional<float> neutral = neutralAnchoredY;
        // A slot that bobs from 10 to 30 and is now at 26 has its middle at 20: the offset of -6
        // cancels the bobbing.
        if (!neutral && floating) neutral = (floating->startPos + floating->endPos) / 2;
        Vector3 offset(positionOffset, 0);
        if (!positionReference) offset = {0, neutral ? *neutral - slot.AnchoredPosition().y : 0, 0};
        centre += parent->GetTransform().VectorToWorld(offset);
    }
    const Vector3 above = image->Parent() ? image->Parent()->GetTransform().Scale() : Vector3(1);
    // The scale is divided by below. A picture still due stays dirty until there is a size.
    if (std::min({std::abs(above.x), std::abs(above.y), std::abs(above.z)}) < 0.0001f) return false;
    engine::Transform& shown = image->GetTransform();
    shown.SetPosition(centre);
    shown.SetRotation(slot.Rotation());
    shown.SetLocalScale(slot.Scale() / above);
    // An edge of the die is nearly as large in both views: 4.78 / 8.6 = 0.56 of the slot in
    // flight, 1 / 1.7 = 0.59 standing still.
    shown.SetSizeDelta(slot.Size() * (staticPose ? 1 : FlyingSize));
    return true;
}

void LuckyWheelDice3DView::OnLateUpdate() {
    // PlaceImage comes before the test for rest, so that a finished picture moves along with its
    // slot.
    if (!die || !image || !reference || !image->IsActiveInHierarchy() || !PlaceImage()) return;
    const bool still = staticPose || die->State() == Phase::Result;
    if (still && !dirty) return;
    if (!still) die->Advance(engine::Clock::Delta());
    picture.Draw(staticPose ? Still : Flying);
    dirty = false;
}

void LuckyWheelDice3DView::OnDestroyed() {
    // The image hangs on a parent outside the rig and has to be destroyed on its own.
    if (image) image->Destroy();
    if (rig) rig->Destroy();
}

}  // namespace Zantor
