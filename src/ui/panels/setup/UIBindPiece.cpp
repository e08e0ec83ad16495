// The others put their pieces on the charger, one after the other. Each is introduced before the next one is
// asked. When people and bots make four it goes on by itself; else somebody presses Start.
#include "board_link/MessageProcessor.h"
#include "engine/animation/Tween.h"
#include "engine/core/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "foundation/GameEventMgr.h"
#include "foundation/panels/PanelFrame.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "led/engine/LedTool.h"
#include "ui/panels/setup/BindingTrial.h"
#include "ui/panels/setup/SelectRoleCardItem.h"
#include "ui/panels/setup/UIBindPieceParam.h"
#include "ui/panels/setup/UIRoleSkill.h"
#include "ui/panels/setup/UIRoleSkillParam.h"

namespace Zantor {
namespace {

constexpr int MinStartPlayerCount = 2, MaxStartPlayerCount = 4, LastSeat = 3;
constexpr double StartButtonCooldownSeconds = 3;
constexpr double SlideSeconds = 0.4;
constexpr float CardDistance = 452;  // from middle to middle

GameControlMgr& Control() {
    return *GameControlMgr::Instance();
}
int BotCount() {
    return std::clamp(Control().GameControlData()->robotCount, 0, 3);
}

}  // namespace

class UIBindPiece : public PanelAbout<UIBindPieceParam> {
public:
    static bool CanStartGame(int boundPlayers) {
        const int all = boundPlayers + BotCount();
        return boundPlayers >= 1 && all >= MinStartPlayerCount && all <= MaxStartPlayerCount;
    }

    void OnClickBtnGreen() {
        const auto step = Control().BindPieceProcedure();
        const bool waits = step == BindPieceProcedure::WaitPiecePlacedCharge;
        if (_startRequested || !IsActiveAndEnabled() ||
            Control().MainProcedure() != GameMainProcedure::BindPiece || IsIntroducing() ||
            StartButtonCoolingDown() || (!waits && step != BindPieceProcedure::AllSelectRole) ||
            !CanStartGame(Control().PlayerMgr().PlayerCount()))
            return;
        _startRequested = true;
        SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonConfirm);
        if (waits) {  // nobody takes the seat that still waits
            const int seat = Control().GameControlData()->curPlayerIndex--;
            Control().PlayerMgr().RemovePlayer(seat);
            engine::LogInfo("移除玩家{0}", seat);
        }
        CloseSelf();
        Control().SwitchBindPieceProcedure(BindPieceProcedure::WaitPlaceStart);
    }

    void OnBack() override {}
    void OnUpdate() override { RefreshButton(); }

    void Bind(engine::Binder& bind) override {
        bind("btnGreen", btnGreen);
        bind("playerCount", playerCount);
        bind("state_joining", state_joining);
        bind("whoElse", whoElse);
        bind("started", started);
        bind("cards", cards);
        bind("robots", robots);
        bind.Method("OnClickBtnGreen", [this] { OnClickBtnGreen(); });
        trial.Bind(bind, *this);
        bind.Method("OnPlaceCharger", [this] { OnDevicePlaced({}); });
    }

protected:
    std::shared_ptr<UIBindPieceParam> Otherwise() override { return std::make_shared<UIBindPieceParam>(); }

    void Show() override {
        Listen();
        UIRoleSkill::PreloadIntroductions();
        _pendingSkillPlayer = nullptr;
        _showingRoleSkill = _startRequested = false;
        RestoreCards();
        BeginStartButtonCooldown();
        for (int i = 0; i < static_cast<int>(robots.size()); ++i) robots[i]->SetActive(i < BotCount());
        FormRow(nullptr);
        BringFirstCard();
        RefreshRight();
        if (waitPlaceChargerItem && waitPlaceChargerItem->roleId == 0) {
            SoundMgr::Instance()->PlaySystemVoice(SystemVoice::PleaseChargePiece2);
            LedTool::SetPcdLight(LedTool::ChargeHere);
        }
        if (Control().BindPieceProcedure() == BindPieceProcedure::AllSelectRole)
            StartRoutine(StartAllPlayersAfterCooldown());
        // What lay on the charger during an introduction, or lies there already, is bound now.
        MessageProcessor::Instance()->ResumePieceChargeBinding();
    }
    void Hide() override { StopListening(); }

private:
    using Card = engine::Ref<SelectRoleCardItem>;

    void Listen() {
        GameEventMgr::AddListener(this, &UIBindPiece::OnChargeDone);
        GameEventMgr::AddListener(this, &UIBindPiece::OnAddPlayer);
        GameEventMgr::AddListener(this, &UIBindPiece::OnAllDone);
        GameEventMgr::AddListener(this, &UIBindPiece::OnBindRole);
        GameEventMgr::AddListener(this, &UIBindPiece::OnRemovePlayer);
        GameEventMgr::AddListener(this, &UIBindPiece::OnCanceled);
        GameEventMgr::AddListener(this, &UIBindPiece::OnBatteryLevel);
        GameEventMgr::AddListener(this, &UIBindPiece::OnDevicePlaced);
        GameEventMgr::AddListener(this, &UIBindPiece::OnDeviceRemoved);
    }
    void StopListening() {
        GameEventMgr::RemoveListener(this, &UIBindPiece::OnChargeDone);
        GameEventMgr::RemoveListener(this, &UIBindPiece::OnAddPlayer);
        GameEventMgr::RemoveListener(this, &UIBindPiece::OnAllDone);
        GameEventMgr::RemoveListener(this, &UIBindPiece::OnBindRole);
        GameEventMgr::RemoveListener(this, &UIBindPiece::OnRemovePlayer);
        GameEventMgr::RemoveListener(this, &UIBindPiece::OnCanceled);
        GameEventMgr::RemoveListener(this, &UIBindPiece::OnBatteryLevel);
        GameEventMgr::RemoveListener(this, &UIBindPiece::OnDevicePlaced);
        GameEventMgr::RemoveListener(this, &UIBindPiece::OnDeviceRemoved);
    }

    bool StartButtonCoolingDown() const { return engine::Clock::UnscaledTime() < _startButtonReadyAt; }
    bool IsIntroducing() const {
        return _showingRoleSkill || UIRoleSkill::IsShowing() || _pendingSkillPlayer;
    }
    void BeginStartButtonCooldown() {
        _startButtonReadyAt = engine::Clock::UnscaledTime() + StartButtonCooldownSeconds;
    }

    Card CardOf(int seat) const {
        return seat >= 0 && seat < static_cast<int>(cards.size()) ? cards[seat] : Card();
    }

    void RestoreCards() {
        waitPlaceChargerItem = nullptr;
        for (auto& card : cards) card->Object().SetActive(false);
        for (auto& player : Control().PlayerMgr().PlayerDatas()) {
            const Card card = player ? CardOf(player->index) : Card();
            if (!card || player->isBot) continue;
            card->Object().SetActive(true);
            card->Init(player->index);
            // Somebody may have put his piece down while the first one was introduced.
            const bool charges = player == Control().CurPlayerData() &&
                                 Control().BindPieceProcedure() == BindPieceProcedure::PieceCharging;
            if (player->roleId > 0 && !charges) {
                card->ShowBoundPlayer(player);
                continue;
            }
            waitPlaceChargerItem = card;
            if (charges) card->ShowCharging(player->roleId, BatteryPowerSlider::NoReading);
        }
    }

    // --- The row, in the middle of the screen.

    static void Slide(engine::Transform& place, engine::Vector2 to, engine::Ease ease) {
        engine::Tween::MoveAnchored(place, to, SlideSeconds).SetEase(ease).SetUnscaled();
    }
    // Those who stand there make room for the newcomer. Without one all are new.
    void FormRow(const engine::SceneObject* newcomer) {
        std::vector<engine::SceneObject*> shown;
        for (auto& card : cards) shown.push_back(&card->Object());
        for (auto& robot : robots) shown.push_back(robot.Get());
        std::erase_if(shown, [](auto* each) { return !each->IsActiveSelf(); });
        engine::Vector2 at(-CardDistance * static_cast<float>(shown.size() - 1) / 2, 0);
        for (engine::SceneObject* each : shown) {
            if (newcomer && each != newcomer)
                Slide(each->GetTransform(), at, engine::Ease::OutCubic);
            else
                each->GetTransform().SetAnchoredPosition(at);
            at.x += CardDistance;
        }
    }
    // From where it was seen until now, and slowly at first: it is still seen there, too.
    void BringFirstCard() {
        const Card card = param->firstPlayerData ? CardOf(param->firstPlayerData->index) : Card();
        const auto from = param->firstCardAt;
        if (!card || !from) return;
        engine::Transform& place = card->GetTransform();
        const engine::Vector2 home = place.AnchoredPosition();
        place.SetPosition(*from);
        Slide(place, home, engine::Ease::InOutCubic);
    }

    // --- The start button, or the question who else plays.

    void RefreshRight() {
        const auto step = Control().BindPieceProcedure();
        const int count = Control().PlayerMgr().PlayerCount();
        const bool wanted = (step == BindPieceProcedure::WaitPiecePlacedCharge ||
                             step == BindPieceProcedure::AllSelectRole) &&
                            CanStartGame(count);
        state_joining->SetActive(!wanted);
        whoElse->SetActive(count + BotCount() < MaxStartPlayerCount);
        const bool charges = step == BindPieceProcedure::PieceCharging;  // who isn't full doesn't count yet
        playerCount->SetText(std::to_string(charges ? count - 1 : count));
        if (started->IsActiveSelf() != wanted) {
            started->SetActive(wanted);
            engine::Transform& place = btnGreen->GetTransform();
            engine::Tween::KillOn(btnGreen->Object());
            place.SetLocalScale(engine::Vector3(wanted ? 0 : 1));
            if (wanted) engine::Tween::Scale(place, 1, 0.45).SetEase({engine::Ease::OutBack, 1.8f});
        }
        RefreshButton();
    }
    // Its lamp on the board says the same.
    void RefreshButton() {
        btnGreen->SetInteractable(!StartButtonCoolingDown() && !IsIntroducing() &&
                                  CanStartGame(Control().PlayerMgr().PlayerCount()));
    }

    engine::Routine StartAllPlayersAfterCooldown() {
        co_await engine::Until([this] { return !StartButtonCoolingDown() && !IsIntroducing(); });
        if (Control().BindPieceProcedure() == BindPieceProcedure::AllSelectRole) OnClickBtnGreen();
    }

    // --- A piece is full: its player is introduced, and only then the binding goes on.

    void OnChargeDone(const PieceChargeDoneEvent& event) {
        _pendingSkillPlayer = Control().PlayerMgr().GetPlayerData(event.index);
        if (const Card card = CardOf(event.index)) card->CompleteCharging();
        RefreshRight();
    }

    bool TryShowBoundRoleSkill(Action next) {
        const auto player = std::exchange(_pendingSkillPlayer, nullptr);
        if (!player) return false;
        _showingRoleSkill = true;
        // The message centre is a step ahead. It waits, too.
        const auto following = Control().BindPieceProcedure();
        Control().SwitchBindPieceProcedure(BindPieceProcedure::PieceChargeDone);
        RefreshRight();

        const auto goOn = [this, following, next = std::move(next)] { StartRoutine(GoOn(following, next)); };
        const auto introduce = [this, player, goOn] {
            if (!IsHeld()) return;
            auto introduction = std::make_shared<UIRoleSkillParam>();
            introduction->playerData = player;
            introduction->onClose = WhileShown(goOn);
            UIRoleSkill::ShowIntroduction(introduction);
        };
        const auto greet = [this, player, introduce] {
            if (IsHeld())
                SoundMgr::Instance()->PlayRequiredRoleVoice(player, RoleVoiceEvent::Start,
                                                            WhileShown(introduce));
        };
        if (const Card card = CardOf(player->index))
            card->CompleteCharging(WhileShown(greet));
        else
            greet();
        return true;
    }
    bool IsHeld() const {
        return _showingRoleSkill && Control().MainProcedure() == GameMainProcedure::BindPiece &&
               Control().BindPieceProcedure() == BindPieceProcedure::PieceChargeDone;
    }
    engine::Routine GoOn(BindPieceProcedure following, Action next) {
        BeginStartButtonCooldown();
        co_await engine::NextFrame();
        if (!IsHeld()) co_return;
        _showingRoleSkill = false;
        Control().SwitchBindPieceProcedure(following);
        next();
    }

    void OnAddPlayer(const AddPlayerEvent& event) {
        if (TryShowBoundRoleSkill([this, event] { OnAddPlayer(event); })) return;
        waitPlaceChargerItem = CardOf(event.index);
        if (waitPlaceChargerItem) {
            waitPlaceChargerItem->Object().SetActive(true);
            waitPlaceChargerItem->Init(event.index);
            FormRow(&waitPlaceChargerItem->Object());
        }
        RefreshRight();
        MessageProcessor::Instance()->ResumePieceChargeBinding();
        if (event.index == 0) return;
        LedTool::SetPcdLight(LedTool::ChargeHere);
        SoundMgr::Instance()->PlaySystemVoice(event.index == LastSeat ? SystemVoice::PleaseChargePiece4
                                                                      : SystemVoice::PleaseChargePiece2);
    }
    void OnAllDone(const AllRoleChargeDoneEvent& event) {
        if (TryShowBoundRoleSkill([this, event] { OnAllDone(event); })) return;
        SoundMgr::Instance()->PlaySystemVoice(SystemVoice::Success);
        waitPlaceChargerItem = nullptr;
        RefreshRight();
        MessageProcessor::Instance()->ResumePieceChargeBinding();
        StartRoutine(StartAllPlayersAfterCooldown());
    }

    // --- The rest the cards do by themselves.

    void OnBindRole(const BindRoleEvent&) { RefreshRight(); }
    void OnRemovePlayer(const RemovePlayer&) { RefreshRight(); }
    void OnCanceled(const PieceChargeCanceledEvent&) { RefreshRight(); }
    void OnBatteryLevel(const BatteryLevelChanged& event) {
        const bool isPiece = event.type == 0;
        for (auto& card : cards)
            if (isPiece && card->Object().IsActiveInHierarchy() && card->roleId == event.param)
                card->UpdatePowerSlide(event.power, 0);
        // A die, or a piece that somebody has already.
        if (waitPlaceChargerItem && (!isPiece || waitPlaceChargerItem->roleId != event.param))
            waitPlaceChargerItem->ForgetSensed();
    }
    void OnDevicePlaced(const DevicePlaceChargeEvent&) {
        const auto step = Control().BindPieceProcedure();
        if (waitPlaceChargerItem &&
            (step == BindPieceProcedure::WaitPiecePlacedCharge || step == BindPieceProcedure::PieceCharging))
            waitPlaceChargerItem->PlaceCharge();
    }
    void OnDeviceRemoved(const DeviceRemovedChargeEvent&) {
        if (waitPlaceChargerItem) waitPlaceChargerItem->ForgetSensed();
    }

    engine::Ref<engine::Button> btnGreen;
    engine::Ref<engine::Text> playerCount;
    engine::Ref<engine::SceneObject> state_joining, whoElse, started;
    std::vector<Card> cards;                               // by seat
    std::vector<engine::Ref<engine::SceneObject>> robots;  // those that fill up the table

    Card waitPlaceChargerItem;  // whose piece is awaited
    std::shared_ptr<PlayerData> _pendingSkillPlayer;
    bool _showingRoleSkill = false, _startRequested = false;
    double _startButtonReadyAt = 0;
    BindingTrial trial;
};
ZANTOR_CLASS(UIBindPiece, "UIBindPiece");

}  // namespace Zantor
