// A role's passive skill worked: its player rides in on the news, and out again.
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/Localization.h"
#include "foundation/panels/Arrival.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/PanelFrame.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "ui/panels/main_screen/UIMainUI.h"
#include "ui/panels/setup/UIPassiveActiveParam.h"
#include "ui/widgets/RoleInfoItem.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

class UIPassiveActive : public PanelAbout<UIPassiveActiveParam> {
public:
    void Bind(engine::Binder& bind) override {
        bind("tipsText", tipsText);
        bind("roleSpinePlayer", roleSpinePlayer);
        bind("parents", parents);
        bind("tipsBg", tipsBg);
        bind("jokes", jokes);
        bind("perch", perch);
    }
    void OnUpdate() override {  // the turn may go on meanwhile, or the window change
        if (!param) return;
        Perch(0.3);
        HideCovered(true);
    }

    // Nothing in the game calls this. 0 between two showings.
    int GetRoleId() const { return param ? param->roleId : 0; }

protected:
    void Show() override {
        const RoleItem* role = GetPlayer() ? GetPlayer()->RoleConfig() : nullptr;
        if (!role) return CloseSelf();
        tipsText->SetText(GetAcquiredCardName().empty()
                              ? role->LocalizedPassiveEffct()
                              : Localization::GetText("UIPassiveActive.text01", GetAcquiredCardName()));
        roleSpinePlayer->SetPlayerData(GetPlayer());
        SetSpriteSync("Assets/Arts/UI/common/passive_" + role->icon + ".png", tipsBg.Get());
        for (auto& joke : jokes) joke->SetActive(joke->Name() == role->icon);
        place = perch->GetTransform().AnchoredPosition();
        raised = 0;
        Perch(0);
        Object().GetOrAdd<Arrival>().Come(true);  // he rides in as he is
        StartRoutine(Ride());
        if (param->playVoice) SoundMgr::Instance()->PlayRolePassiveVoice(param->player);
    }
    void Hide() override { HideCovered(false); }

private:
    const std::shared_ptr<PlayerData>& GetPlayer() const { return param->player; }
    const std::string& GetAcquiredCardName() const { return param->acquiredCardName; }

    // His cash is looked at just now: on the large card of whoever is in turn, or in the purse he pays from.
    bool IsLowInTurn() const {
        constexpr float Room = 0.3f;  // of the screen's height, for the news below his card
        if (GameUIMgr::Instance()->IsActive("UIPassExpense")) return true;
        const auto* screen = GameUIMgr::Instance()->GetPanel<UIMainUI>();
        const auto current = GameControlMgr::Instance()->CurPlayerData();
        const auto* card = screen && !screen->FindCover() ? screen->GetRoleItem(current) : nullptr;
        return card && card->Object().IsActiveInHierarchy() &&
               HeightAt(card->GetTransform(), 0) < HeightAt(GetTransform(), Room);
    }
    void Perch(double seconds) {
        constexpr float FromEdges = 450;  // to the middles of the two perches, together
        const float above = IsLowInTurn() ? GetTransform().Size().y - FromEdges : 0;
        if (std::exchange(raised, above) == above) return;
        engine::Tween::MoveAnchored(perch->GetTransform(), place + engine::Vector2(0, above), seconds)
            .SetEase(engine::Ease::InOutSine);
    }

    // Half an amount of cash is another amount. A card comes back also when its player has gone broke
    // meanwhile: in the next game it is somebody else's.
    void HideCovered(bool hidden) {
        const auto* screen = GameUIMgr::Instance()->GetPanel<UIMainUI>();
        if (!screen) return;
        for (const auto& card : screen->RoleItems()) card->GiveWay(hidden && Covers(*card));
    }
    static float HeightAt(const engine::Transform& of, float part) {
        const engine::Rect rect = of.LocalRect();
        return of.ToWorld({0, rect.y + part * rect.height, 0}).y;
    }
    // More than its edge.
    bool Covers(const RoleInfoItem& card) const {
        constexpr float Edge = 0.1f;
        const engine::Transform &own = perch->GetTransform(), &other = card.GetTransform();
        return HeightAt(own, Edge) < HeightAt(other, 1 - Edge) &&
               HeightAt(own, 1 - Edge) > HeightAt(other, Edge);
    }

    // He leans back as long as it moves, and tips over when it stops.
    engine::Routine Ride() {
        constexpr float Hidden = -400, MoveSeconds = 0.5f, ShowSeconds = 2;
        engine::Transform& banner = parents->GetTransform();
        engine::Transform& rider = roleSpinePlayer->GetTransform();
        const engine::Vector2 home = banner.AnchoredPosition();
        banner.SetAnchoredPosition(home + engine::Vector2(Hidden, 0));
        engine::Tween::Rotate(rider, 15.0f, 0.15);
        co_await engine::Tween::MoveAnchoredX(banner, home.x, MoveSeconds)
            .SetEase(engine::Ease::OutCubic)
            .Done();
        engine::Tween::Rotate(rider, -14.0f, 0.15).OnComplete([figure = roleSpinePlayer] {
            if (figure)
                engine::Tween::Rotate(figure->GetTransform(), 0.0f, 0.3).SetEase(engine::Ease::OutBack);
        });
        co_await engine::Seconds(ShowSeconds);
        engine::Tween::Rotate(rider, -10.0f, 0.15);
        co_await engine::Tween::MoveAnchoredX(banner, home.x + Hidden, MoveSeconds)
            .SetEase(engine::Ease::InCubic)
            .Done();
        CloseSelf();
    }

    engine::Ref<engine::Text> tipsText;
    engine::Ref<RoleSpinePlayer> roleSpinePlayer;
    engine::Ref<engine::SceneObject> parents, perch;
    engine::Ref<engine::Image> tipsBg;
    engine::Vector2 place{0, 0};                          // of the low perch
    float raised = 0;                                     // above it
    std::vector<engine::Ref<engine::SceneObject>> jokes;  // each role has one
};
ZANTOR_CLASS(UIPassiveActive, "UIPassiveActive");

}  // namespace Zantor
