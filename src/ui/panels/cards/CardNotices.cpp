// Four short notices: a shield holds, somebody becomes a turtle, somebody charges, a bomb finds somebody.
#include "engine/animation/Tween.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/PanelFrame.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/PanelRecords.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "ui/effects/UIHackerRabbitCardEffect.h"
#include "ui/effects/UIUltimateCardSpine.h"
#include "ui/panels/cards/ChangeWuGuiData.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {
namespace {

// Runs against what stands beside it, again and again.
void Swing(engine::Image& arrow) {
    const engine::Vector3 from = arrow.GetTransform().LocalPosition();
    engine::Tween::MoveLocal(arrow.GetTransform(), from + engine::Vector3(80, 0, 0), 0.5)
        .SetEase(engine::Ease::InOutSine)
        .SetLoops(-1, engine::Loops::BackAndForth);
}

}  // namespace

class UIBaoHuZhao : public PanelAbout<BaoHuZhaoData> {
public:
    void Bind(engine::Binder& bind) override {
        bind("arrowIcon", arrowIcon);
        bind("icon", icon);
        bind("caption", caption);
    }

protected:
    void Show() override {
        Swing(*arrowIcon);
        if (!param->icon.empty()) {
            SetSpriteSync("Assets/Arts/UI/cards/" + param->icon + ".png", icon.Get());
            UIHackerRabbitCardEffect::Sync(icon.Get());
            UIUltimateCardSpine::Sync(icon.Get());
        }
        const auto& cards = ConfigMgr::Instance()->mCardList->Cards;
        const auto card = std::ranges::find(cards, param->icon, &CardItem::icon);
        caption->SetText(card == cards.end() ? "" : card->LocalizedName());
        CloseWithDelay(5);
    }

private:
    engine::Ref<engine::Image> arrowIcon, icon;
    engine::Ref<engine::Text> caption;
};
ZANTOR_CLASS(UIBaoHuZhao, "UIBaoHuZhao");

class UIChangeWuGui : public PanelAbout<ChangeWuGuiData> {
public:
    void Bind(engine::Binder& bind) override {
        bind("roleIcon", roleIcon);
        bind("arrowIcon", arrowIcon);
    }

protected:
    void Show() override {
        const auto player = GameControlMgr::Instance()->PlayerMgr().GetPlayerData(param->roleIndex);
        if (param->onShow) param->onShow();
        if (player) SetSpriteSync(GameUtil::GetRoleIconPathById(player->roleId), roleIcon.Get());
        Swing(*arrowIcon);
        CloseWithDelay(5);
    }

private:
    engine::Ref<engine::Image> roleIcon, arrowIcon;
};
ZANTOR_CLASS(UIChangeWuGui, "UIChangeWuGui");

class UIChongFeng : public PanelAbout<> {
public:
    void Bind(engine::Binder& bind) override { bind("role", role); }

protected:
    void Show() override {
        role->SetPlayerData(GameControlMgr::Instance()->CurPlayerData());
        CloseWithDelay(2);
    }

private:
    engine::Ref<RoleSpinePlayer> role;
};
ZANTOR_CLASS(UIChongFeng, "UIChongFeng");

class UIZhaDan : public PanelAbout<PassExpenseData> {
public:
    void Bind(engine::Binder& bind) override {
        bind("roleIcon", roleIcon);
        bind("arrowIcon", arrowIcon);
    }

protected:
    void Show() override {
        SoundMgr::Instance()->PlaySystemVoice(SystemVoice::Failed);
        if (const auto player = GameControlMgr::Instance()->CurPlayerData())
            SetSpriteSync(GameUtil::GetRoleIconPathById(player->roleId), roleIcon.Get());
        Swing(*arrowIcon);
        CloseWithDelay(5);
    }

private:
    engine::Ref<engine::Image> roleIcon, arrowIcon;
};
ZANTOR_CLASS(UIZhaDan, "UIZhaDan");

}  // namespace Zantor
