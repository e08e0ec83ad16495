// News for everybody: all players stand on a plank, and hop or turn round.
#pragma once
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/property/UIAllTipsParam.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace Zantor {

class RoleSpinePlayer;

class UIAllBadTips : public PanelAbout<UIAllTipsParam> {
public:
    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Hide() override;
    void Replaced(UIAllTipsParam& earlier) override { Answer(earlier); }

private:
    void ShowFigures();
    void Hop(engine::Transform& figure, std::size_t place);
    void TurnRound(engine::Transform& figure, std::size_t place);

    engine::Ref<engine::Image> bg;
    engine::Ref<engine::Text> desc;
    std::vector<engine::Ref<RoleSpinePlayer>> figures;  // as many as can play
};

}  // namespace Zantor
