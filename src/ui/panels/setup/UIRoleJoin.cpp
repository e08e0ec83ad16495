// A role joins the game: its picture before turning rays, and its name.
#include "engine/animation/Tween.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/config/GameConst.h"
#include "foundation/panels/PanelFrame.h"
#include "game/GameUtil_Art.h"
#include "ui/panels/setup/UIRoleJoinParam.h"

namespace Zantor {

class UIRoleJoin : public PanelAbout<UIRoleJoinParam> {
public:
    void Bind(engine::Binder& bind) override {
        bind("bg1", bg1);
        bind("roleName", roleName);
        bind("roleIcon", roleIcon);
    }

protected:
    std::shared_ptr<UIRoleJoinParam> Otherwise() override { return std::make_shared<UIRoleJoinParam>(); }

    void Show() override {
        if (const RoleItem* role = param->role) {
            roleName->SetText(role->LocalizedName());
            SetSpriteSync(GameUtil::GetRoleIconPathById(role->id), roleIcon.Get());
        }
        engine::Tween::Turn(bg1->GetTransform(), 360, 10).SetEase(engine::Ease::Linear).SetLoops(-1);
        CloseWithDelay(static_cast<float>(GameConst::CommonWaitTime()));
    }

private:
    engine::Ref<engine::SceneObject> bg1;
    engine::Ref<engine::Text> roleName;
    engine::Ref<engine::Image> roleIcon;
};
ZANTOR_CLASS(UIRoleJoin, "UIRoleJoin");

}  // namespace Zantor
