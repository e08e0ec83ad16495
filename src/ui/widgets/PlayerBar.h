// A bar in a player's colour that grows with what he has, and carries him, his amount and in the end his
// medal along with its tip. It grows upwards, or to the right when it lies.
#pragma once
#include <functional>
#include <memory>

#include "engine/animation/Tween.h"
#include "engine/scene/Component.h"

namespace engine {
class Image;
}

namespace Zantor {

class MoneyCounter;
struct PlayerData;
class RoleSpinePlayer;

class PlayerBar : public engine::Component {
public:
    enum class Rank { First = 1, Between = 2, Last = 3 };
    using Action = std::function<void()>;

    void Bind(engine::Binder& bind) override;
    void OnDisabled() override { growing_.Kill(); }

protected:
    // A longer way takes longer.
    float GetAnimDuration(float length) const;
    void PlaySliderAnim(const std::shared_ptr<PlayerData>& player, float length, int amount, Rank rank,
                        Action onComplete);

    bool lies = false;
    float sliderFillWidth = 280;  // the longest

private:
    void SetLength(float length);
    void Finish(int amount, Rank rank);

    engine::Ref<RoleSpinePlayer> role;
    engine::Ref<engine::Image> sliderImg, medal;
    engine::Ref<engine::SceneObject> tip;  // what rides on its end
    engine::Ref<MoneyCounter> count;
    engine::Tween growing_;
    float shortest_ = 0;
    engine::Vector2 tipPlace_{0, 0};
};

// What a player has, against the richest and the poorest.
class AssetsRankItem : public PlayerBar {
public:
    void Init(const std::shared_ptr<PlayerData>& player, int topAsset, int lastAsset,
              Action onSliderComplete);
};

// What his investment has brought him, against the highest gain.
class InvestSeetmentItem : public PlayerBar {
public:
    void Init(const std::shared_ptr<PlayerData>& player, int topInvest);
};

}  // namespace Zantor
