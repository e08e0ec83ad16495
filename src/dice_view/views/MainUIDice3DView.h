// The two dice of the main screen. They shake while the players hold the real ones, fly when those are let
// go, and come to rest on the faces that the board reports.
//
//     view.Initialize("Assets/Prefabs/Dice/WhiteDie.prefab", "Assets/Prefabs/Dice/BlackDie.prefab",
//                     *rollingState, *resultFirst, *resultSecond, wenHao1, wenHao2);
//     view.SetTraceContext("roll 12");   a new throw begins
//     view.StartRolling();
//     view.PlayReleased();
//     view.StopAt(3, 5, 0.7f, [] { ... });
//
// Each die lies where its "?" is, above the graphics of the template whose places it takes. StopAt shakes and
// throws by itself when nobody did before. While neither of the two groups is shown the dice stand still, and
// so does what waits for them.
#pragma once
#include <array>
#include <functional>
#include <string>

#include "dice_view/roller/SmartDiceRoller.h"
#include "dice_view/views/DiePicture.h"

namespace engine {
class SkeletonGraphic;
}

namespace Zantor {

class UpDownAnim;

class MainUIDice3DView : public engine::Component {
public:
    using Node = engine::Ref<engine::SceneObject>;
    using Action = std::function<void()>;

    // Once. The group for rolling dice holds two skeletons, whose places the dice take, as they take those of
    // the results. A question that isn't given leaves its die where the result is. Throws std::runtime_error.
    void Initialize(const std::string& whiteDie, const std::string& blackDie,
                    engine::SceneObject& rollingState, engine::SkeletonGraphic& resultFirst,
                    engine::SkeletonGraphic& resultSecond, Node questionFirst = nullptr,
                    Node questionSecond = nullptr);

    void SetTraceContext(std::string context);  // also ends the block of ResetForRetry
    void StartRolling();
    void PlayReleased();
    // The faces that both lie on in the end; it always takes 0.7 s.
    void StopAt(int first, int second, float duration, Action onComplete);
    void ShowResult(int first, int second);
    bool BothSettled() const;
    void CancelCompletion() { completed = nullptr; }
    void Hide();
    // Hides them, and hears nothing until the next throw has its context.
    void ResetForRetry();

    // What shows a die now: its middle is the die's, which is so much smaller. None while it is hidden.
    const engine::Transform* PictureOf(int die) const { return dice.at(die).picture.Shown(); }
    static constexpr float PictureSize = DiePicture::Size;

    // The middle of a rectangle in the world, where it is in the middle of its bob.
    static engine::Vector3 GetSlotCenter(engine::SceneObject& reference, const UpDownAnim* floating);

    void OnLateUpdate() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    struct Die {
        engine::Ref<SmartDiceRoller> roller;
        DiePicture picture;
        Node reference;  // where it lies
        engine::Ref<UpDownAnim> floating;
        std::array<Node, 2> images;  // while it rolls, and as a result
        bool impactPlayed = false;
        double lastContactSoundTime = 0;
    };

    void CreateDie(int index, const std::string& prefab);
    Node AddImage(int index, engine::SkeletonGraphic& graphic);
    void UpdateSlotPositions();
    void UpdateLandingLimits();
    void PlayHit(int index, float strength);
    void UpdateLandingRoll();
    void CheckSettled();
    void StopRollingSound();
    void Trace(int die, const std::string& event) const;

    Node rig, rollingRoot, resultRoot;
    std::array<Die, 2> dice;  // white, black
    Action completed;
    bool rolling = false, settling = false, dirty = false;
    float resultAge = 0;  // since both have settled
    int result1 = 0, result2 = 0;
    bool landingRollAudioActive = false;
    double lastLandingSoundTime = 0;
    std::string traceContext = "local";
    int presentationVersion = 0;
    bool retryPending = false;
};

}  // namespace Zantor
