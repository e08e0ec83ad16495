// When the tutorial speaks, and what the players must not do meanwhile. Bots are never taught and never held
// up.
#pragma once
#include <functional>
#include <memory>

namespace Zantor {

struct GuideItem;
struct PlayerData;

class GuideUtil {
public:
    using Action = std::function<void()>;

    static bool IsGuideEnabled();  // the players' choice; on by default
    static void SetGuideEnabled(bool isEnabled);
    static bool IsGameplayGuideEnabled(const std::shared_ptr<PlayerData>& player);

    // A step is current until it is completed or cancelled, and done for the rest of the game once completed.
    // None of these saves the game.
    static void StartGuide(const GuideItem* guideItem);
    static void CompleteGuide(const GuideItem* guideItem);
    static void CheckCompletedGuide(const GuideItem* guideItem);
    static void CancelGuide(const GuideItem* guideItem);

    static bool TryShowGuide(int guideId, Action onClose, bool allowCompleted = false);
    static bool TryCompleteCurrentGuide(int guideId);
    static bool CheckGuideCondition(
        const GuideItem* guideItem);  // whether the moment of steps 1 to 3 has come

    static bool IsRoundIntroductionActive();
    static bool IsDiceInputBlockedByGuide();
    static bool IsCardInputBlockedByGuide();
};

}  // namespace Zantor
