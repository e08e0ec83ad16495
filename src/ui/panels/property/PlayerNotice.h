// "UIGoodTips" and "UIBadTips": news for one player, who has his own weather. They close by themselves.
#pragma once
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/property/UITipsParam.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace Zantor {

class RoleSpinePlayer;

class PlayerNotice : public PanelAbout<UITipsParam> {
public:
    static constexpr float DisplaySeconds = 2;

    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    // Somebody waits for each piece of news.
    void Replaced(UITipsParam& earlier) override { Answer(earlier); }

private:
    virtual void ShowWeather() = 0;

    bool isGood = false;
    engine::Ref<engine::Text> desc;
    engine::Ref<RoleSpinePlayer> roleSpine;
};

class UIGoodTips : public PlayerNotice {
public:
    void Bind(engine::Binder& bind) override;

private:
    void ShowWeather() override;

    engine::Ref<engine::Image> rainbow;
};

class UIBadTips : public PlayerNotice {
public:
    void Bind(engine::Binder& bind) override;

private:
    void ShowWeather() override;

    std::vector<engine::Ref<engine::Image>> rain;
};

}  // namespace Zantor
