// The card of a square that rises, falls or changes hands. It is the change, too: the square's level changes
// when the card is refreshed, so squares change in the order in which their cards do. The piece of the same
// name:
//
//     item->Init(square, *param);       // invisible yet
//     item->PlayAnim();                 // it comes in
//     item->Refresh();                  // the level changes, with its lights and the star
#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "engine/animation/Tween.h"
#include "game/GameUtil_Art.h"
#include "ui/panels/property/UIPlotChangeParam.h"
#include "ui/widgets/PlotOverlayLayout.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace Zantor {

class PlotInfoItem : public engine::Component, public PlotArtView {
public:
    static constexpr const char* AnimationState = "PlotItem";

    // Without a level change of its own it makes that of the options' kind.
    void Init(const std::shared_ptr<PlotData>& plot, const PlotChangeOptions& options,
              std::optional<int> levelChange = {});
    void Refresh();  // each call changes the level once more
    void ShowOwnerAvatar();
    const std::shared_ptr<PlotData>& Plot() const { return plot; }

    void PlayAnim();
    void StopAnim();
    bool IsAppearanceComplete() const;
    void OnClose();  // gives the square its own light back

    void PlotArtChanged(engine::Image& image, const std::string& address) override;

    void Bind(engine::Binder& bind) override;
    void OnRectChanged() override { ApplyPlotLayout(); }
    void OnDisabled() override;

private:
    void PrepareAnim();
    void ShowStars();
    void LandStar(int level);
    void ApplyPlotLayout();

    engine::Ref<engine::Image> bg, roleImage;
    engine::Ref<engine::Text> name;
    engine::Ref<engine::SceneObject> levels;
    std::vector<engine::Ref<engine::Image>> starFills;

    std::shared_ptr<PlotData> plot;
    PlotChangeOptions options;
    int changeLevel = 0;
    bool _appearanceStarted = false;
    bool _usePlotsLayout = false;
    std::optional<PlotOverlayLayout> plotsRoleLayout;
    float plotsRoleInsetInCardWidths = 0.0105f;
};

}  // namespace Zantor
