#include "ui/panels/property/UIMsg.h"

#include "bots/BotLog.h"
#include "engine/animation/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "ui/widgets/PlotInfoItem.h"
#include "ui/widgets/UIBoardButtonFeedback.h"

namespace Zantor {

ZANTOR_CLASS(UIMsg, "UIMsg");

using engine::Ease;
using engine::Sequence;
using engine::Tween;

void UIMsg::Bind(engine::Binder& bind) {
    bind("title", title);
    bind("own", own);
    bind("offered", offered);
    bind("options", options);
    bind("markers", markers);
    bind("hands", hands);
    bind("btn_blue", btn_blue);
    bind("btn_green", btn_green);
    bind("btn_red", btn_red);
    bind.Method("OnSwitchClick", [this] { OnSwitchClick(); });
    bind.Method("OnConfirmClick", [this] { OnConfirmClick(); });
}

void UIMsg::Show() {
    selection = AcceptIndex;
    isDone = false;
    btn_green->SetInteractable(true);
    handshakeY = hands[AcceptIndex]->GetTransform().AnchoredPosition().y;
    title->SetText(param->title);
    ShowPlot(*own, param->plotData1);
    ShowPlot(*offered, param->plotData2);
    ShowSelection(0);
}

// The card only shows the square: it is never refreshed, so no level changes.
void UIMsg::ShowPlot(PlotInfoItem& item, const std::shared_ptr<PlotData>& plot) {
    item.Object().SetActive(plot != nullptr);
    if (!plot) return;
    item.Init(plot, {.playLevelLedEffect = false}, 1);
    item.PlayAnim();
}

// The chosen one is larger and nearer to the middle, and its hand moves.
void UIMsg::ShowSelection(double seconds) {
    constexpr float ChosenX[] = {-230, 540}, OtherX[] = {-284, 460};
    for (int i = 0; i < OptionCount; ++i) {
        const bool isChosen = i == selection;
        markers[i]->SetActive(isChosen);
        engine::Transform& option = options[i]->GetTransform();
        const float x = selection == AcceptIndex ? ChosenX[i] : OtherX[i];
        Tween::MoveAnchoredX(option, x, seconds).SetEase(Ease::OutCubic);
        Tween::Scale(option, isChosen ? 1 : 0.8f, seconds).SetEase(Ease::OutCubic);

        engine::Transform& hand = hands[i]->GetTransform();
        Tween::KillOn(hand);
        hand.SetLocalAngle(0);
        if (!isChosen) continue;
        Sequence motion;
        if (i == AcceptIndex) {
            for (float offset : {6, -6, 6, -6, 0})
                motion.Append(Tween::MoveAnchoredY(hand, handshakeY + offset, 0.08));
        } else {
            for (float angle : {6, -6, 6, -6, 0})
                motion.Append(Tween::Rotate(hand, angle, 0.15).SetEase(Ease::InOutSine));
        }
        motion.AppendInterval(1.5);
        motion.SetLoops(-1);
    }
}

void UIMsg::OnSwitchClick() {
    if (isDone) return;
    SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonLeftRight);
    selection = OptionCount - 1 - selection;
    ShowSelection(0.25);
}

void UIMsg::OnConfirmClick() {
    if (isDone) return;
    SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonConfirm);
    isDone = true;
    btn_green->SetInteractable(false);
    CloseSelf();
}

// Nothing is swapped unless somebody said yes.
void UIMsg::Answer(UIMsgParam& last) {
    const Action answer = isDone && selection == AcceptIndex ? last.onConfirm : last.onCancel;
    if (answer) answer();
}

void UIMsg::BotStep(const std::shared_ptr<PlayerData>& bot) {
    if (isDone || !param) return;
    const auto worth = [](const std::shared_ptr<PlotData>& plot) {
        return plot ? GameControlMgr::Instance()->PlotMgr().GetPlotTotalExpense(plot->id) : 0;
    };
    const bool isLoss = worth(param->plotData2) < worth(param->plotData1);
    if (selection != (isLoss ? RejectIndex : AcceptIndex))
        return UIBoardButtonFeedback::ClickBot(this, btn_red.Get(), [this] { OnSwitchClick(); });
    BotLog::Write(bot, isLoss ? "拒绝换地：换入价值较低" : "接受换地");
    UIBoardButtonFeedback::ClickBot(this, btn_green.Get(), [this] { OnConfirmClick(); });
}

}  // namespace Zantor
