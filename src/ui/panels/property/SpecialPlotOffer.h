// What both panels show of a square of the special street: where it lies in its quarter, and what it gives
// besides.
#pragma once
#include "ui/panels/property/PlotOffer.h"

namespace Zantor {

class SpecialPlotOffer : public PlotOffer {
public:
    void Bind(engine::Binder& bind) override;

protected:
    static void Breathe(engine::Transform& part, float size, double seconds);

    void InitView() override;

private:
    void SetCurrentPlotIndicator();

    engine::Ref<engine::Image> cur;                        // the square in question, in colour
    std::vector<engine::Ref<engine::SceneObject>> curPos;  // its place, in the order of the special squares
    engine::Ref<engine::Text> extraDesc;
};

}  // namespace Zantor
