// What two dice have brought: luck or bad luck.
#pragma once
#include "foundation/panels/PanelFrame.h"
#include "game/model/PanelRecords.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace Zantor {

class UIDiceResult : public PanelAbout<DiceResultData> {
public:
    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Replaced(DiceResultData& earlier) override { Answer(earlier); }

private:
    engine::Ref<engine::Image> bg, bg1, dice1, dice2;
    engine::Ref<engine::Text> tips1, tips2;
    std::shared_ptr<engine::Sprite> SmielBg, SadBg, Smielbg1, Sadbg1;
};

}  // namespace Zantor
