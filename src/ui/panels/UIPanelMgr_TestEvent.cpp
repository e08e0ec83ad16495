#include "board_link/MessageProcessor.h"
#include "engine/core/Clock.h"
#include "engine/scene/Routine.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlayerData.h"
#include "ui/panels/events/EventEffect.h"
#include "ui/panels/main_screen/UIMainUI.h"

namespace Zantor {
namespace {

// Whether the current player may use a card or roll the dice right now.
bool IsWaitingForPlayer(const GameControlMgr& control) {
    auto& panels = *GameUIMgr::Instance();
    const auto* screen = panels.GetPanel<UIMainUI>();
    return control.GetCurrentState() == PlayGameProcedure::WaitUsePropOrThrowDice &&
           control.CurPlayerData() && screen && screen->IsActiveAndEnabled() &&
           !screen->BotPresentationBusy() && !MessageProcessor::Instance()->HasDiceResult() &&
           !GuideUtil::IsRoundIntroductionActive() && !panels.IsActive("UIGuide") &&
           !panels.IsActive("UIMenu") && !panels.IsActive("UIEventGenerate") && engine::Clock::Scale() > 0;
}

}  // namespace

bool UIPanelMgr::TryTriggerTestEvent(int eventId, std::string& error) {
    auto refuse = [&error](const char* chinese, const char* english, int id = 0) {
        error = engine::Format(Localization::Language() == TextLanguage::EN ? english : chinese, id);
        return false;
    };
    const RandomEvent* event = EventEffect::Find(eventId);
    if (!event) return refuse("事件ID {0} 不存在。", "Event ID {0} does not exist.", eventId);
    if (!event->HasEnabledWeight())
        return refuse("事件ID {0} 已停用（三个阶段权重均为0）。",
                      "Event ID {0} is disabled (all phase weights are zero).", eventId);

    engine::Ref<GameControlMgr> control;
    GameControlMgr::TryGetExisting(control);
    const auto data = control ? control->GameControlData() : nullptr;
    if (!data || control->MainProcedure() != GameMainProcedure::PlayGame)
        return refuse("请先进入游戏。", "Start a game first.");
    if (eventId == static_cast<int>(RandomEventType::AllPlayersGetRandomPlot) &&
        !control->CanTriggerSkyDeed())
        return refuse("天降地契需要至少4块可分配的无主地块。",
                      "This event requires at least 4 available unowned plots.");
    if (!data->CanTriggerRandomEvent(event))
        return refuse("该事件配置了 noRepeat，本局已经出现，不能再次触发。",
                      "This event can occur only once and has already occurred in this game.");
    if (!IsWaitingForPlayer(*control))
        return refuse("请在当前玩家等待用卡或掷骰子时触发。",
                      "Wait until the player can use a card or roll dice.");

    MessageProcessor::Instance()->CancelDiceForMainCardUse();
    auto& panels = *Instance();
    panels.pendingTestEvent = event;
    const engine::Finally forget([&panels] { panels.pendingTestEvent = nullptr; });
    engine::LogInfo("[事件测试] time={0:O}; eventId={1}; roleId={2}", engine::Clock::LocalNow(), eventId,
                    control->CurPlayerData()->roleId);
    control->ChangeGameState(PlayGameProcedure::EnterEventPlot);
    return true;
}

}  // namespace Zantor
