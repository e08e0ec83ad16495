// A square on the developers' map of the board: its name, and what lies on it. The piece of the same name.
#pragma once
#include <memory>
#include <string>

#include "engine/scene/Component.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace Zantor {

struct PlayerMoveEvent;
struct PlotData;
struct PlotInfoChange;
struct PlotLedEvent;
struct RGBColor;

class UIPlotItem : public engine::Component {
public:
    void Init(const std::shared_ptr<PlotData>& plot);
    void UpdateView();
    void LedTest(const RGBColor& color);

    void Bind(engine::Binder& bind) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnMove(const PlayerMoveEvent& event) { UpdateView(); }
    void OnPlot(const PlotInfoChange& event) { UpdateView(); }
    void OnLed(const PlotLedEvent& event);
    static std::string Describe(const PlotData& plot);

    engine::Ref<engine::Image> mBg;
    engine::Ref<engine::Text> mName, plotInfo;
    std::shared_ptr<PlotData> plotData;
};

}  // namespace Zantor
