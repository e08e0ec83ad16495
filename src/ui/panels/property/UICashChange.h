// Money comes or goes for several players at once: each one's change is read first, then it happens.
#pragma once
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/property/UICashChangeParam.h"

namespace engine {
class Text;
}

namespace Zantor {

class RoleSpinePlayer;

// One player and his change.
class GeMingItem : public engine::Component {
public:
    void Init(const UICashChangeData& change);
    static void Apply(const UICashChangeData& change);

    void Bind(engine::Binder& bind) override;

private:
    engine::Ref<RoleSpinePlayer> roleIcon;
    engine::Ref<engine::Text> cashChange;
};

class UICashChange : public PanelAbout<UICashChangeParam> {
public:
    static constexpr float DisplaySeconds = 3;

    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Answer(UICashChangeParam& last) override;
    void Replaced(UICashChangeParam& earlier) override { Answer(earlier); }

private:
    engine::Ref<engine::Text> title;
    std::vector<engine::Ref<GeMingItem>> items;
};

}  // namespace Zantor
