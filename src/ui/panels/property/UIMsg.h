// Somebody may swap one of his squares for another one: two choices, a handshake or a hand that refuses.
#pragma once
#include <vector>

#include "foundation/panels/PanelFrame.h"
#include "ui/panels/property/UIMsgParam.h"

namespace engine {
class Button;
class Text;
}  // namespace engine

namespace Zantor {

class PlotInfoItem;

class UIMsg : public PanelAbout<UIMsgParam> {
public:
    static constexpr int AcceptIndex = 0, RejectIndex = 1, OptionCount = 2;

    void BotStep(const std::shared_ptr<PlayerData>& bot) override;

    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Answer(UIMsgParam& last) override;
    void Replaced(UIMsgParam& earlier) override { Answer(earlier); }

private:
    static void ShowPlot(PlotInfoItem& item, const std::shared_ptr<PlotData>& plot);
    void ShowSelection(double seconds);
    void OnSwitchClick();
    void OnConfirmClick();

    int selection = AcceptIndex;
    bool isDone = false;
    float handshakeY = 0;  // at rest

    engine::Ref<engine::Text> title;
    engine::Ref<PlotInfoItem> own, offered;
    engine::Ref<engine::Button> btn_blue, btn_green, btn_red;
    std::vector<engine::Ref<engine::SceneObject>> options, markers, hands;  // of yes and no
};

}  // namespace Zantor
