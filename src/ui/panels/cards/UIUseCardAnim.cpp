// A card's effect with up to two players in it. Nothing in the game opens this panel while the cards show
// themselves.
#include "foundation/panels/PanelFrame.h"
#include "foundation/sound/SoundMgr.h"
#include "ui/panels/cards/UIUseCardAnimParam.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

class UIUseCardAnim : public PanelAbout<UIUseCardAnimParam> {
public:
    static constexpr double TransferRoleFadeFallbackDuration = 2;

    void OnBack() override {}
    void Bind(engine::Binder& bind) override { bind("spinePlayers", spinePlayers); }

protected:
    std::shared_ptr<UIUseCardAnimParam> Otherwise() override {
        return std::make_shared<UIUseCardAnimParam>();
    }
    void Show() override {
        const std::string& name = param->animName;
        const bool alone = name == "parachute" || name == "turtle_appear" || name == "jelly_appear";
        for (std::size_t i = 0; i < spinePlayers.size(); ++i) {
            const auto player = !alone && i < param->Players.size() ? param->Players[i] : nullptr;
            spinePlayers[i]->Object().SetActive(player != nullptr);
            if (player) spinePlayers[i]->SetPlayerData(player);
        }
        if (name == "turtle_appear") SoundMgr::Instance()->PlaySound("Assets/Sounds/cards/wugui.mp3");
        if (name == "jelly_appear") SoundMgr::Instance()->PlaySound("Assets/Sounds/cards/huitan.mp3");
        CloseWithDelay(TransferRoleFadeFallbackDuration * (param->animName2.empty() ? 1 : 2));
    }

private:
    std::vector<engine::Ref<RoleSpinePlayer>> spinePlayers;
};
ZANTOR_CLASS(UIUseCardAnim, "UIUseCardAnim");

}  // namespace Zantor
