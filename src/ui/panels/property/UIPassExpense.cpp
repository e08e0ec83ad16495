#include "ui/panels/property/UIPassExpense.h"

#include <algorithm>

#include "engine/animation/UiTweens.h"
#include "engine/ui/Image.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/config/GameConst.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/GameUtil_Art.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/property/PassExpenseRules.h"
#include "ui/widgets/MoneyCounter.h"
#include "ui/widgets/PlayerWithCash.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

ZANTOR_CLASS(UIPassExpense, "UIPassExpense");

using engine::Ease;
using engine::Routine;
using engine::Tween;

namespace {

using Plots = std::vector<std::shared_ptr<PlotData>>;

// First what changes the rent, then the rent. It goes on when the panel has closed.
Routine PlayLedAnimCoroutine(Plots plots) {
    const auto with = [&plots](int PlotData::* rounds) {
        Plots chosen;
        std::ranges::copy_if(plots, std::back_inserter(chosen),
                             [&](auto& plot) { return (*plot).*rounds > 0; });
        return chosen;
    };
    if (auto doubled = with(&PlotData::streetDoubleRound); !doubled.empty())
        co_await LedSequenceRunner::StreetDoubleTrigger(doubled);
    if (auto busy = with(&PlotData::tourismSeasonRound); !busy.empty())
        co_await LedSequenceRunner::TourismSeasonTrigger(busy);
    if (auto quiet = with(&PlotData::tourismOffSeasonRound); !quiet.empty())
        co_await LedSequenceRunner::TourismOffSeasonTrigger(quiet);

    if (plots.size() == 1) {
        co_await LedSequenceRunner::PropertySingleRevenue(plots[0]->id, plots[0]->owner, plots[0]->level);
    } else if (!plots.empty()) {
        std::vector<PropertyLightTarget> targets;
        for (auto& plot : plots) targets.push_back({plot->id, plot->level});
        co_await LedSequenceRunner::PropertyStreetRevenue(plots[0]->owner, targets);
    }
}

}  // namespace

void UIPassExpense::Bind(engine::Binder& bind) {
    bind("bg", bg);
    bind("cityNames", cityNames);
    bind("tips", tips);
    bind("tipsPlate", tipsPlate);
    bind("count", count);
    bind("countPlate", countPlate);
    bind("giveRole", giveRole);
    bind("getRole", getRole);
    bind("cashTags", cashTags);
    bind("tag_goBroke", tag_goBroke);
}

void UIPassExpense::Show() {
    displayTotalCost = 0;
    payment.reset();
    if (!param->GiveRole || !param->GetRole) return CloseSelf();
    goBroke = TollPayment::GetAvailablePayment(*param->GiveRole) < PassExpenseRules::GetTotal(*param);
    InitView();
    SoundMgr::Instance()->PlayRoleVoice(param->GiveRole, RoleVoiceEvent::TollPay, nullptr, 1);
    StartRoutine(GiveMoney());
    CoroutineCaller::Instance()->Call(PlayLedAnimCoroutine(param->PlotDatas));
    if (param->OnShow) param->OnShow();
}

void UIPassExpense::InitView() {
    GameUtil::ApplyPlotBackgroundStyle(bg.Get(), GameUtil::GetPlotBgPathById(param->GiveRole->curPos));
    giveRole->Show(param->GiveRole);
    getRole->Show(param->GetRole);
    tips->SetText(Localization::GetText("UIPassExpense.text01"));
    ShowNames(param->PlotDatas.size());
    count->Show(0);
    count->Number()->SetColor(GameConst::HexToColor(goBroke ? "#FF2F32" : "#FFBB04"));
}

void UIPassExpense::ShowNames(std::size_t squares) {
    std::string names;
    for (std::size_t i = 0; i < std::min(squares, param->PlotDatas.size()); ++i)
        if (const PlotItem* config = param->PlotDatas[i]->Config())
            names += (names.empty() ? "" : "+") + config->LocalizedName();
    cityNames->SetText(names);
}

// One step for each square, or a single one for all that he can't pay.
Routine UIPassExpense::GiveMoney() {
    const std::vector<int> steps = goBroke ? std::vector{PassExpenseRules::GetTotal(*param)} : param->Count;
    for (std::size_t step = 0; step < steps.size(); ++step) {
        co_await engine::Seconds(GiveMoneyIntervalSeconds);
        PlayGiveMoneyAnim(step, steps[step]);
    }
    co_await engine::Seconds(goBroke ? CashMoveSeconds + GoBrokeDoneDelaySeconds : GiveMoneyIntervalSeconds);
    GiveDone();
    co_await engine::Seconds(CashMoveSeconds);
    const auto about = param;  // the opener may close the panel as soon as it hears of the money
    RealGiveMoney(*about);
    co_await engine::NextFrame();
    CloseSelf();
}

void UIPassExpense::PlayGiveMoneyAnim(std::size_t step, int amount) {
    tipsPlate->SetActive(false);
    countPlate->SetActive(true);
    if (step > 0) ShowNames(step + 1);
    giveRole->role->Play(RoleSpineAnimation::Sad);
    SoundMgr::Instance()->PlayShortSound(ShortSound::Coin);
    if (goBroke) GoBrokeAnim();

    // What the investment pays leaves the purse empty; only who can't pay sees what is missing.
    displayTotalCost += amount;
    const int left = param->GiveRole->cash - displayTotalCost;
    giveRole->cash->CountTo(goBroke ? left : std::max(0, left), CashMoveSeconds);
    if (goBroke) giveRole->cash->Number()->SetColor(GameConst::HexToColor("#B82500"));
    count->CountTo(displayTotalCost, CashMoveSeconds);

    if (step >= cashTags.size()) return;
    engine::Transform& tag = cashTags[step]->GetTransform();
    const engine::Vector3 place = tag.Position();
    tag.Object().SetActive(true);
    tag.SetPosition(giveRole->cash->GetTransform().Position());
    tag.SetLocalScale({0.4f, 0.4f, 1});
    Tween::Move(tag, place, CashMoveSeconds).SetEase(Ease::OutBack).OnComplete([&tag] {
        const float above = tag.AnchoredPosition().y + 6;
        Tween::MoveAnchoredY(tag, above, 0.6)
            .SetEase(Ease::InOutSine)
            .SetLoops(-1, engine::Loops::BackAndForth);
    });
    Tween::Scale(tag, 1, CashMoveSeconds).SetEase(Ease::OutBack);
}

void UIPassExpense::GoBrokeAnim() {
    auto& panels = *GameUIMgr::Instance();
    if (panels.IsActive("UIPassiveActive")) panels.ClosePanel("UIPassiveActive");  // it would hide the sign
    engine::Transform& tag = tag_goBroke->GetTransform();
    const float place = tag.AnchoredPosition().y;
    tag_goBroke->SetActive(true);
    tag.SetAnchoredPosition(tag.AnchoredPosition() + engine::Vector2(0, tag.Size().y));
    Tween::MoveAnchoredY(tag, place, 1).SetEase(Ease::OutBounce);
    SoundMgr::Instance()->PlaySystemVoice(SystemVoice::NoCanPass);
}

// All of it flies to the owner.
void UIPassExpense::GiveDone() {
    const int amount = std::min(displayTotalCost, TollPayment::GetAvailablePayment(*param->GiveRole));
    getRole->cash->CountTo(param->GetRole->cash + amount, CashMoveSeconds);
    getRole->role->Play(RoleSpineAnimation::Happy);
    tips->SetText(Localization::GetText("UIPassExpense.text02"));
    tipsPlate->SetActive(true);
    countPlate->SetActive(false);
    SoundMgr::Instance()->PlayShortSound(ShortSound::Coin);
    Tween::Scale(getRole->GetTransform(), 1.06f, 0.1).SetLoops(2, engine::Loops::BackAndForth);
    for (auto& tag : cashTags) {
        Tween::KillOn(tag->GetTransform());
        Tween::Move(tag->GetTransform(), getRole->cash->GetTransform().Position(), CashMoveSeconds)
            .SetEase(Ease::InCubic);
        engine::Fade(*tag, 0, CashMoveSeconds).SetEase(Ease::InCubic);  // it is seen to arrive
    }
}

void UIPassExpense::RealGiveMoney(PassExpenseData& data) {
    payment = PassExpenseRules::RealGiveMoney(data);
    data.InvokePaySuccessWithAmount(payment->amount);
    if (data.OnPaySuccess) data.OnPaySuccess();
}

// A toll is paid, also when the panel was closed before its end.
void UIPassExpense::Answer(PassExpenseData& last) {
    if (!last.GiveRole || !last.GetRole) return last.Complete();
    if (!payment) RealGiveMoney(last);
    const auto paid = std::exchange(payment, std::nullopt);
    if (!paid) return last.Complete();
    paid->GoOn(last.OnClose, last.OnPaySuccessWithAmountAndContinue, nullptr);
}

}  // namespace Zantor
