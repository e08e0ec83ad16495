#include "ui/panels/property/UISpecialExpense.h"

#include <algorithm>
#include <cmath>

#include "engine/animation/Tween.h"
#include "engine/core/Lists.h"
#include "engine/core/Log.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/config/GameConst.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/GameControlData.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlayerMovementService.h"
#include "ui/effects/UIRentHouseGlow.h"
#include "ui/widgets/MoneyCounter.h"
#include "ui/widgets/PlayerWithCash.h"
#include "ui/widgets/RoleSpinePlayer.h"
#include "ui/widgets/SpecailPlotItem.h"

namespace Zantor {

ZANTOR_CLASS(UISpecialExpense, "UISpecialExpense");

using engine::Ease;
using engine::Routine;
using engine::Seconds;
using engine::Tween;

namespace {
constexpr int TollGuide = 5;  // the tutorial's step about this toll
}

void UISpecialExpense::Bind(engine::Binder& bind) {
    bind("bg", bg);
    bind("road", road);
    bind("specailPlotItems", specailPlotItems);
    bind("roleCar", roleCar);
    bind("giveRole", giveRole);
    bind("podium", podium);
    bind("podiums", podiums);
    bind("getRoleSpines", getRoleSpines);
    bind("cityName", cityName);
    bind("countPlate", countPlate);
    bind("count", count);
    bind("tips", tips);
    bind("tipsPlate", tipsPlate);
    bind("cashIcon", cashIcon);
    bind("notes", notes);
    bind("rentHouseGlow", rentHouseGlow);
}

void UISpecialExpense::Show() {
    totalPaid = 0;
    isPaid = false;
    expenseEntries.clear();
    if (param->GiveRole) expenseEntries = SpecialExpenseRules::BuildSpecialPlotEntries(*param);
    if (expenseEntries.empty()) return CloseSelf();
    InitView();
    PlayState("UISpecialExpense1");
    PlayOpenRoadTween();
    StartRoutine(ProcessExpenses());
}

void UISpecialExpense::InitView() {
    const auto& payer = param->GiveRole;
    GameUtil::ApplyPlotBackgroundStyle(bg.Get(), GameUtil::GetPlotBgPathById(payer->curPos));
    SetSpriteSync(GameUtil::GetCommonIconPathByIconName("role_car_" + payer->RoleConfig()->icon),
                  roleCar.Get());
    SetSpriteSync(GameUtil::GetRoleKitPath("podium", payer->roleId), podium.Get());
    giveRole->Show(payer);
    cityName->SetText(expenseEntries.front().Plot->Config()->LocalizedName());
    street.clear();
    for (std::size_t i = 0; i < specailPlotItems.size(); ++i) {
        const bool stands = i < expenseEntries.size();
        specailPlotItems[i]->Object().SetActive(stands);
        if (stands) specailPlotItems[i]->Init(*expenseEntries[i].Plot);
    }
    for (auto& entry : expenseEntries) street.push_back(entry.Plot);
    InitGetRoleSpines();
}

// Who is paid, the first one at the right end.
void UISpecialExpense::InitGetRoleSpines() {
    std::vector<std::shared_ptr<PlayerData>> owners;
    for (auto& receiver : param->Receivers)
        if (receiver.GetRole) engine::AddOnce(owners, receiver.GetRole);
    for (std::size_t i = 0; i < getRoleSpines.size(); ++i) {
        const bool stands = i < owners.size();
        getRoleSpines[i]->Object().SetActive(stands);
        podiums[i]->Object().SetActive(stands);
        if (!stands) continue;
        getRoleSpines[i]->SetPlayerData(owners[i]);
        SetSpriteSync(GameUtil::GetRoleKitPath("podium", owners[i]->roleId), podiums[i].Get());
    }
    RestReceivers();
}

RoleSpinePlayer* UISpecialExpense::FigureOf(const std::shared_ptr<PlayerData>& owner) const {
    for (auto& figure : getRoleSpines)
        if (figure->Object().IsActiveSelf() && figure->PlayerData() == owner) return figure.Get();
    return nullptr;
}

Routine UISpecialExpense::ProcessExpenses() {
    co_await ShowGuide();
    SetStreetLights();
    StartExpenseBlink(*street.front());
    SoundMgr::Instance()->PlayRoleVoice(param->GiveRole, RoleVoiceEvent::TollPay, nullptr, 1);
    co_await Seconds(WaitBeforePaySeconds);

    bool goBroke = false;
    for (std::size_t stop = 0; stop < expenseEntries.size() && !goBroke; ++stop) {
        co_await DriveTo(stop);
        const Entry& entry = expenseEntries[stop];
        if (!entry.NeedCharge()) {
            if (stop == 0 && param->ArrivalInteractionCompleted) continue;
            ShowReason(entry.NoChargeReason);
            co_await Seconds(TipDisplaySeconds);
        } else if (TollPayment::GetAvailablePayment(*param->GiveRole) - totalPaid < entry.Amount) {
            goBroke = true;
            co_await PlayInsufficientCashAnim(entry.Amount);
        } else {
            co_await PlaySingleExpenseAnim(stop);
            co_await Seconds(PlotIntervalSeconds);
        }
    }
    co_await Seconds(goBroke ? GoBrokeDelaySeconds : SettlementCompleteDelaySeconds);
    const auto about = param;  // the opener may close the panel as soon as it hears of the money
    Pay(*about);
    co_await Seconds(goBroke || about->OnPaySuccessWithAmountAndContinue ? 0 : CloseDelaySeconds);
    CloseSelf();
}

void UISpecialExpense::Pay(const UISpecialExpenseParam& about) {
    isPaid = true;
    payment = SpecialExpenseRules::RealGiveMoney(about.GiveRole, expenseEntries);
    SpecialExpenseRules::TellOpener(about, payment);
}

// The first toll of this kind is explained. The tour goes on however the tutorial ends.
Routine UISpecialExpense::ShowGuide() {
    const auto isTaught = [player = param->GiveRole] { return GuideUtil::IsGameplayGuideEnabled(player); };
    const auto isDue = [isTaught] {
        const auto data = GameControlMgr::Instance()->GameControlData();
        return isTaught() && data && !engine::Contains(data->completedGuides, TollGuide);
    };
    if (SpecialExpenseRules::GetTotalChargeAmount(expenseEntries) < 1 || !isDue()) co_return;
    const auto isGuideOpen = [] { return GameUIMgr::Instance()->IsActive("UIGuide"); };
    co_await engine::Until([=] {
        return !isTaught() ||
               (GameControlMgr::Instance()->GameControlData()->curGuideId == 0 && !isGuideOpen());
    });
    const auto isOver = std::make_shared<bool>(false);
    if (GuideUtil::TryShowGuide(TollGuide, [isOver] { *isOver = true; }))
        co_await engine::Until([=] { return *isOver || !isGuideOpen(); });
    else if (isDue())
        engine::LogError("[UISpecialExpense] 引导5未成功打开，继续扣费流程。");
}

Routine UISpecialExpense::DriveTo(std::size_t stop) {
    const auto plot = expenseEntries[stop].Plot;
    tipsPlate->SetActive(false);
    countPlate->SetActive(false);
    rentHouseGlow->Hide();
    for (auto& item : specailPlotItems) item->glow->SetActive(false);
    cityName->SetText(plot->Config()->LocalizedName());
    if (stop > 0) {
        const int from = expenseEntries[stop - 1].Plot->id;
        const int hop = PlayerMovementService::GetClockwiseDistance(from, plot->id);
        const int speedMs = GetTravelMsPerSquare(hop);
        const double seconds = speedMs * (hop + 1) / 1000.0;
        const std::vector<int> path = GetExpenseTravelPath(from, plot->id);
        expenseLightActor.Stop(true);
        FillPath(path, speedMs);
        co_await MoveCarToPlot(stop, seconds);
        if (!path.empty()) {
            KeepExpensePathFilled(path);
            co_await ExtinguishExpensePath(path, seconds / static_cast<double>(path.size()));
        }
        SetStreetLights();
    }
    StartExpenseBlink(*plot);
    if (!expenseEntries[stop].NeedCharge() || stop >= specailPlotItems.size()) co_return;
    specailPlotItems[stop]->glow->SetActive(true);
    rentHouseGlow->Show(specailPlotItems[stop]->plotImage->Object());
}

std::vector<int> UISpecialExpense::GetExpenseTravelPath(int from, int to) {
    std::vector<int> squares;
    const int hop = PlayerMovementService::GetClockwiseDistance(from, to);
    for (int step = 1; step < hop; ++step)
        squares.push_back(PlayerMovementService::NormalizePlotPos(from + step));
    return squares;
}

int UISpecialExpense::GetTravelMsPerSquare(int hop) {
    return std::max(20, 20 * static_cast<int>(std::ceil(180.0 / (hop + 1) / 20)));
}

// It rocks on its way and nods when it stops.
Routine UISpecialExpense::MoveCarToPlot(std::size_t stop, double seconds) {
    if (stop >= specailPlotItems.size()) {
        co_await Seconds(seconds);
        co_return;
    }
    engine::Transform& car = roleCar->GetTransform();
    Tween::Rotate(car, 2, seconds / 4).SetEase(Ease::InOutSine).SetLoops(4, engine::Loops::BackAndForth);
    co_await Tween::MoveAnchoredX(car, specailPlotItems[stop]->GetTransform().AnchoredPosition().x, seconds)
        .SetEase(Ease::Linear)
        .Done();
    Tween::Rotate(car, -3, 0.1).SetLoops(2, engine::Loops::BackAndForth);
}

// Whatever the tour has shown by then, all of it is paid.
void UISpecialExpense::Answer(UISpecialExpenseParam& last) {
    if (expenseEntries.empty()) return last.Complete();
    if (!isPaid) Pay(last);
    SpecialExpenseRules::Close(last, std::exchange(payment, {}));
}

void UISpecialExpense::Hide() {
    StopExpenseLights();
}

}  // namespace Zantor
