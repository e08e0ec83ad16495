// A square that can be chosen, in a row of them. The piece of the same name:
//
//     item->Init(index, square);
//     item->PlayAnim();
//     item->Refresh(selectedIndex);     // whenever another one is selected
#pragma once
#include <memory>
#include <vector>

#include "game/GameUtil_Art.h"
#include "ui/widgets/PlotOverlayLayout.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace Zantor {

struct PlotData;

class SelectPlotItem : public engine::Component, public PlotArtView {
public:
    static constexpr const char* AnimationState = "SelectPlotItem";
    static constexpr float SelectedScale = 1.24f;

    // A square may be there to rise or to fall; then some can't be chosen.
    void Init(int itemIndex, const std::shared_ptr<PlotData>& plot, bool toRise = false, bool toFall = false,
              bool showPassiveWa = false);
    void SetPassiveWaOffset(int offset);  // the frog's skill: one step less (-1) or more (1)
    bool IsCanSelect() const;
    void Refresh(int selectedIndex);

    void PlayAnim();
    void StopAnim();
    bool IsAnimationPlaying() const;
    void OnClose();  // gives the square its own light back

    void PlotArtChanged(engine::Image& image, const std::string& address) override;

    void Bind(engine::Binder& bind) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnRectChanged() override { ApplyPlotLayout(); }

private:
    void Select(bool selected);
    void ShowSquare();
    void RefreshPassiveWaTips();
    void ApplyPlotLayout();

    engine::Ref<engine::Image> plotImage, light;
    engine::Ref<engine::Text> plotName, passive_wa_tips;
    engine::Ref<engine::SceneObject> warningImg, passive_wa, passive_dandanya, mask;
    std::vector<engine::Ref<engine::SceneObject>> selectedMarks;

    std::shared_ptr<PlotData> plotData;
    int index = 0;
    bool isQianFangUp = false, isQianFangDown = false;
    bool _showPassiveWa = false;
    int _passiveWaOffset = 0;
    bool _usePlotsLayout = false;
    PlotOverlayLayout waLayout{{0, 0}, {0.5f, 0}, {0, 0}}, duckLayout{{0, 0}, {0.5f, 0}, {0, 0}};
    int languageListener = 0;
};

}  // namespace Zantor
