// Notices about a square, which close by themselves: "UIPlotDown" lost a level, on "UILuZhang" lay a road
// block, and "UIPlotAnim" plays an animation by its name.
#pragma once
#include "foundation/panels/PanelFrame.h"
#include "game/model/PanelRecords.h"
#include "ui/panels/cards/PresentationFigure.h"
#include "ui/panels/property/PlotDownParam.h"
#include "ui/panels/property/UIPlotAnimParam.h"

namespace engine {
class Image;
class Sprite;
class Text;
}  // namespace engine

namespace Zantor {

class UIPlotDown : public PanelAbout<PlotDownParam> {
public:
    static constexpr float DisplaySeconds = 4;

    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Replaced(PlotDownParam& earlier) override { Answer(earlier); }

private:
    engine::Ref<engine::Image> bg;
    engine::Ref<engine::Text> title, caption;
    std::vector<engine::Ref<engine::Image>> stars;
    std::shared_ptr<engine::Sprite> ownedStar, emptyStar;
    std::vector<engine::Ref<engine::Text>> tolls;         // with 0 to 4 levels
    std::vector<engine::Ref<engine::SceneObject>> masks;  // over those that the square has no longer
};

class UILuZhang : public PanelAbout<PassExpenseData> {
public:
    static constexpr float DisplaySeconds = 2;

protected:
    void Show() override;
    void Hide() override { figure.Stop(); }
    void Replaced(PassExpenseData& earlier) override { Answer(earlier); }

private:
    PresentationFigure figure{*this};
};

class UIPlotAnim : public PanelAbout<UIPlotAnimParam> {
protected:
    void Show() override;
    void Hide() override { figure.Stop(); }
    void Replaced(UIPlotAnimParam& earlier) override { Answer(earlier); }

private:
    PresentationFigure figure{*this};
};

}  // namespace Zantor
