// A card's effect with up to two players in it, and the board's lights in step. Nothing in the game opens
// this panel while the cards show themselves.
#include "engine/animation/UiTweens.h"
#include "engine/core/Clock.h"
#include "foundation/panels/PanelFrame.h"
#include "foundation/sound/SoundMgr.h"
#include "ui/panels/cards/FateCoinLights.h"
#include "ui/panels/cards/PresentationFigure.h"
#include "ui/panels/cards/TeleportLights.h"
#include "ui/panels/cards/UIUseCardAnimParam.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

class UIUseCardAnim : public PanelAbout<UIUseCardAnimParam> {
public:
    static constexpr const char* TransferAppearAnimName = "transfer_appear";
    static constexpr float FallbackDuration = 2, FallbackBeforeSecond = 3;
    static constexpr float TransferRoleFadeDurationOffset = 0.9f;
    static constexpr float ShortestCoin = 0.7f;

    void OnBack() override {}
    void Bind(engine::Binder& bind) override {
        bind("spinePlayers", spinePlayers);
        bind("shows", shows);
    }

protected:
    std::shared_ptr<UIUseCardAnimParam> Otherwise() override {
        return std::make_shared<UIUseCardAnimParam>();
    }
    void Show() override {
        ShowPlayers();
        StartRoutine(Play());
    }
    void Hide() override { figure.Stop(); }

private:
    void ShowPlayers() {
        const std::string& name = param->animName;
        const bool alone = name == "parachute" || name == "turtle_appear" || name == "jelly_appear";
        for (std::size_t i = 0; i < spinePlayers.size(); ++i) {
            const auto player = !alone && i < param->Players.size() ? param->Players[i] : nullptr;
            spinePlayers[i]->Object().SetActive(player != nullptr);
            if (player) spinePlayers[i]->SetPlayerData(player);
        }
    }

    engine::Routine Play() {
        const bool beams = param->animName == TransferAppearAnimName;
        const float seconds = PlayShow(param->animName, FallbackDuration);
        if (FateCoinLights::IsSide(param->fateCoinTargetSquare)) {
            if (beams) FadePlayers(seconds);
            co_await FateCoinLights::Play(engine::Clock::Time() + std::max(seconds, ShortestCoin),
                                          param->fateCoinTargetSquare);
        } else if (beams && param->syncTeleportMarquee) {
            const TeleportLights lights(seconds, param->teleportTargetSquare,
                                        param->teleportCandidateSquares);
            if (const auto& track = figure.Track()) track->SetTimeScale(track->Length() / lights.Seconds());
            FadePlayers(lights.Seconds());
            co_await TeleportLights::Play(lights);
        } else {
            if (beams) FadePlayers(seconds);
            const bool goesOn = !param->animName2.empty();
            co_await engine::Seconds(goesOn && !figure.Track() ? FallbackBeforeSecond : seconds);
            if (goesOn) co_await engine::Seconds(PlayShow(param->animName2, FallbackDuration));
        }
        CloseSelf();
    }

    // Says how long it takes.
    float PlayShow(const std::string& name, float otherwise) {
        if (name == "turtle_appear") SoundMgr::Instance()->PlaySound("Assets/Sounds/cards/wugui.mp3");
        if (name == "jelly_appear") SoundMgr::Instance()->PlaySound("Assets/Sounds/cards/huitan.mp3");
        figure.Stop();
        for (auto& show : shows) show->Object().SetActive(false);
        const auto show = std::ranges::find_if(shows, [&](auto& s) { return s->Object().Name() == name; });
        if (show == shows.end()) return otherwise;
        figure.spine = *show;
        const auto track = figure.Play((*show)->StartingAnimation());
        return track ? track->Length() : otherwise;
    }

    // They are gone a little before the show ends.
    void FadePlayers(float seconds) {
        for (auto& player : spinePlayers)
            if (player->Object().IsActiveSelf())
                engine::Fade(*player->View(), 0, std::max(seconds - TransferRoleFadeDurationOffset, 0.01f))
                    .SetEase(engine::Ease::Linear);
    }

    std::vector<engine::Ref<RoleSpinePlayer>> spinePlayers;
    std::vector<engine::Ref<engine::SkeletonGraphic>> shows;  // each named after what it is asked for by
    PresentationFigure figure{*this};
};
ZANTOR_CLASS(UIUseCardAnim, "UIUseCardAnim");

}  // namespace Zantor
