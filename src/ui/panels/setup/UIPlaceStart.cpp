// Everybody puts his piece on Start, and drops into the row. Then the game begins.
#include <algorithm>

#include "engine/core/Clock.h"
#include "foundation/GameEventMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/PanelFrame.h"
#include "foundation/sound/IdleVoiceReminder.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/MessageCenterMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "led/engine/LedMgr.h"
#include "ui/panels/setup/UILoadingParams.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {
namespace {

constexpr double PlaceAnimationDuration = 0.5;
// Whoever lands goes a little into his knees, not through the floor; his feet touch it before the drop ends.
constexpr float LandingDepth = 0.8f;
constexpr double TouchDown = 0.28;
constexpr float PlaceReminderInterval = 8;
constexpr const char* EntranceSound = "Assets/Sounds/short/placeStartEntranceLouder.wav";

GameControlMgr& Control() {
    return *GameControlMgr::Instance();
}

}  // namespace

class UIPlaceStart : public PanelAbout<> {
public:
    void OnBack() override {}

    void Bind(engine::Binder& bind) override {
        bind("roleShadows", roleShadows);
        bind("roles", roles);
        bind("robots", robots);
        bind("puffs", puffs);
        bind("title", title);
        bind("pieces", pieces);
        // For developers: the next piece arrives.
        bind.Method("PlacePlayerStart",
                    [this] { MessageCenterMgr::Instance()->OnPiecePlacedStart(deviceId++); });
    }

protected:
    void Show() override {
        GameEventMgr::AddListener(this, &UIPlaceStart::OnPlacedStartEvent);
        _allReadyHandled = _allReadyVoiceCompleted = false;
        for (auto& hidden : roleShadows) hidden->SetActive(false);
        for (auto& hidden : robots) hidden->SetActive(false);
        for (auto& hidden : puffs) hidden->SetActive(false);
        for (auto& role : roles) role->Object().SetActive(false);
        AskForPieces();

        const auto ask = [] { SoundMgr::Instance()->PlaySystemVoice(SystemVoice::PleasePlaceStart); };
        ask();
        idleReminder.Start(
            this, PlaceReminderInterval,
            [this] {
                return IsWaiting() && Control().PlacedStartCount < Control().PlayerMgr().PlayerCount();
            },
            [] { return !GameUIMgr::Instance()->IsActive("UIGuide"); }, ask);
        auto& lights = LedMgr::Instance()->BoardLedController();
        lights.StopGlobalAnimation();
        lights.PlayPlotTwinkle_FourColor(0, 0.2f);
        Control().PlayerMgr().GiveDefaultCards();
        StartRoutine(PlaceBots());
    }
    void Hide() override {
        GameEventMgr::RemoveListener(this, &UIPlaceStart::OnPlacedStartEvent);
        idleReminder.Stop();
        auto& lights = LedMgr::Instance()->BoardLedController();
        lights.StopGlobalAnimation();
        lights.StopPlotAnim(0);
    }

private:
    bool IsWaiting() const {
        return !_allReadyHandled && IsActiveAndEnabled() &&
               Control().MainProcedure() == GameMainProcedure::BindPiece &&
               Control().BindPieceProcedure() == BindPieceProcedure::WaitPlaceStart;
    }

    // The request shows the pieces that it waits for, and goes with the last of them. Bots need none.
    void AskForPieces() {
        for (auto& piece : pieces) piece->SetActive(false);
        for (const auto& player : Control().PlayerMgr().PlayerDatas())
            if (!player->isBot) pieces[player->roleId - 1]->SetActive(true);
        title->SetActive(IsPieceMissing());
    }
    bool IsPieceMissing() const {
        return std::ranges::any_of(pieces, [](const auto& piece) { return piece->IsActiveSelf(); });
    }
    engine::Routine TakeOff(int roleId) {
        const auto shrink = [](engine::SceneObject& object) {
            return engine::Tween::Scale(object.GetTransform(), engine::Vector3(0), 0.25)
                .SetEase(engine::Ease::InBack)
                .Done();
        };
        engine::SceneObject& piece = *pieces[roleId - 1];
        co_await shrink(piece);
        piece.SetActive(false);
        if (!IsPieceMissing()) co_await shrink(*title);
    }

    engine::Routine PlaceBots() {
        const auto players = Control().PlayerMgr().PlayerDatas();
        for (auto& player : players) {
            if (!player->isBot) continue;
            co_await engine::Seconds(0.6);
            if (_allReadyHandled) co_return;
            ++Control().PlacedStartCount;
            PiecePlacedStartEvent placed;
            placed.roleId = player->roleId;
            OnPlacedStartEvent(placed);
        }
    }

    // The places fill up in the order in which the pieces arrive.
    void OnPlacedStartEvent(const PiecePlacedStartEvent& event) {
        if (!IsWaiting()) return;
        const int count = Control().PlacedStartCount, all = Control().PlayerMgr().PlayerCount();
        count < all ? idleReminder.ResetDelay() : idleReminder.Stop();
        const auto place = static_cast<std::size_t>(count - 1);
        if (place >= roles.size() || place >= roleShadows.size()) return;

        engine::Transform& shadow = roleShadows[place]->GetTransform();
        const engine::Vector3 size = shadow.LocalScale();
        roleShadows[place]->SetActive(true);
        shadow.SetLocalScale(engine::Vector3(0));
        engine::Tween::Scale(shadow, size, PlaceAnimationDuration).SetEase(engine::Ease::OutBack);

        const auto player = Control().PlayerMgr().GetPlayerDataByRoleId(event.roleId);
        roles[place]->Object().SetActive(true);
        roles[place]->SetPlayerData(player);
        if (place < robots.size()) robots[place]->SetActive(player && player->isBot);
        SoundMgr::Instance()->PlayShortSound(EntranceSound);
        engine::Transform& figure = roles[place]->GetTransform();
        const engine::Vector2 target = figure.AnchoredPosition();
        figure.SetAnchoredPosition({target.x, GetTransform().Size().y / 2});  // the screen's upper edge
        engine::Tween::MoveAnchored(figure, target, PlaceAnimationDuration)
            .SetEase({engine::Ease::OutBack, LandingDepth})
            .OnComplete(WhileShown([this, isLast = count >= all] {
                if (isLast && IsWaiting()) StartRoutine(Begin());
            }));
        StartRoutine(Land(place));
        if (player && !player->isBot) StartRoutine(TakeOff(event.roleId));
    }

    engine::Routine Land(std::size_t place) {
        co_await engine::Seconds(TouchDown);
        if (place < puffs.size()) puffs[place]->SetActive(true);
        engine::Transform& figure = roles[place]->GetTransform();
        const engine::Vector3 size = figure.LocalScale();
        figure.SetLocalScale(size * engine::Vector3(1.16f, 0.8f, 1));
        engine::Tween::Scale(figure, size, 0.2).SetEase(engine::Ease::InOutSine);
    }

    engine::Routine Begin() {
        _allReadyHandled = true;
        SoundMgr::Instance()->PlaySystemVoice(SystemVoice::AllReady,
                                              WhileShown([this] { _allReadyVoiceCompleted = true; }));
        LedMgr::Instance()->BoardLedController().StopPlotAnim(0);
        for (auto& role : roles) {  // everybody hops, one after the other
            if (role->Object().IsActiveSelf()) role->Play(RoleSpineAnimation::Happy);
            co_await engine::Seconds(0.1);
        }
        co_await engine::Seconds(2 - 0.1 * static_cast<double>(roles.size()));
        // A voice may be dropped without a word.
        const double latest = engine::Clock::RealTime() + 6;
        co_await engine::Until(
            [this, latest] { return _allReadyVoiceCompleted || engine::Clock::RealTime() >= latest; });
        if (Control().MainProcedure() != GameMainProcedure::BindPiece ||
            Control().BindPieceProcedure() != BindPieceProcedure::WaitPlaceStart)
            co_return;
        auto loading = std::make_shared<UILoadingParams>();
        loading->minShowTime = 2;
        loading->loadAction = [] { return 1.0f; };
        loading->onComplete = [] { Control().SwitchBindPieceProcedure(BindPieceProcedure::StartGame); };
        GameUIMgr::Instance()->ShowPanel("UILoading", loading);
        CloseSelf();
    }

    std::vector<engine::Ref<engine::SceneObject>> roleShadows, robots, puffs;  // by place
    std::vector<engine::Ref<RoleSpinePlayer>> roles;
    engine::Ref<engine::SceneObject> title;
    std::vector<engine::Ref<engine::SceneObject>> pieces;  // of the roles 1 to 4
    IdleVoiceReminder idleReminder;
    bool _allReadyHandled = false, _allReadyVoiceCompleted = false;
    int deviceId = 0;
};
ZANTOR_CLASS(UIPlaceStart, "UIPlaceStart");

}  // namespace Zantor
