// A square changes hands: "UIQiangMaiPlot" takes it from its owner and pays him, "UITransforPlot" says that
// it has happened.
#pragma once
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/property/UIQiangMaiPlotParam.h"
#include "ui/panels/property/UIUITransforPlotParam.h"

namespace Zantor {

class PlotTrade;

class UIQiangMaiPlot : public PanelAbout<UIQiangMaiPlotParam> {
public:
    static constexpr float CashMoveSeconds = 0.5f, StartDelaySeconds = 1, VoiceFallbackSeconds = 6;

    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Answer(UIQiangMaiPlotParam& last) override;
    void Replaced(UIQiangMaiPlotParam& earlier) override { Answer(earlier); }

private:
    engine::Routine Buy();
    engine::Routine MoveCash();

    bool isPaid = false;
    engine::Ref<PlotTrade> trade;
};

class UITransforPlot : public PanelAbout<UIUITransforPlotParam> {
public:
    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Replaced(UIUITransforPlotParam& earlier) override { Answer(earlier); }

private:
    engine::Routine Tell();

    engine::Ref<PlotTrade> trade;
};

}  // namespace Zantor
