// Whose turn begins: his picture sweeps across the screen, and is gone again.
#pragma once
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/property/UIEnterRoundTipsParam.h"

namespace engine {
class Image;
}

namespace Zantor {

class UIEnterRoundTips : public PanelAbout<UIEnterRoundTipsParam> {
public:
    void OnBack() override {}
    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Hide() override;
    std::shared_ptr<UIEnterRoundTipsParam> Otherwise() override {
        return std::make_shared<UIEnterRoundTipsParam>();
    }

private:
    void RefreshRoleImage();
    void TakeRoleImage(std::shared_ptr<engine::Sprite> sprite);
    engine::Routine PlayEnterAnimation();

    std::string roleImagePath;
    int imageRequestVersion = 0;  // late pictures of an earlier request are dropped
    bool hasStartedAnimation = false;
    int listening = 0;

    float enterDuration = 0.228f, bounceHalfDuration = 0.0765f, bounceScale = 1.08f,
          centerHoldDuration = 0.8f, anticipationDuration = 0.069f, anticipationDistance = 50,
          exitDuration = 0.235f, screenEdgeMargin = 64;
    engine::Ref<engine::Image> roleImage, backgroundMask;
    float maskAlpha = 0;  // as it was drawn
};

}  // namespace Zantor
