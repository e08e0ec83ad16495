// The special street. Whoever stops there deals with the square first and then pays every other owner on the
// whole street, whichever square it was.
#include <algorithm>

#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "ui/panels/property/UISpecialExpenseParam.h"

namespace Zantor {
namespace {

int RentOf(const PlotData& plot) {
    return GameControlMgr::Instance()->PlotMgr().GetCityPlotPassExpense(plot.id, true);
}

std::shared_ptr<PlayerData> OwnerOf(const PlotData& plot) {
    return GameControlMgr::Instance()->PlayerMgr().GetPlayerDataByRoleId(plot.owner);
}

template <class List, class Print>
std::string Joined(const List& list, Print print) {
    std::string text;
    for (auto& item : list) text += (text.empty() ? "" : ",") + print(item);
    return text;
}

}  // namespace

bool PlayerMovementService::IsSpecialStreetPlot(const std::shared_ptr<PlotData>& plot) {
    const PlotItem* config = plot ? plot->Config() : nullptr;
    return config && config->contry == PlotMgr::SpecialStreetCountry && plot->CanUpOrDownType();
}

int PlayerMovementService::GetClockwiseDistance(int from, int to) {
    return NormalizePlotPos(to - from);
}

PlayerMovementService::Plots PlayerMovementService::GetSpecialStreetPlotsClockwise(
    const Plots& streetPlots) const {
    Plots plots = streetPlots;
    std::sort(plots.begin(), plots.end(), [this](auto& a, auto& b) {
        return GetClockwiseDistance(_player->curPos, a->id) < GetClockwiseDistance(_player->curPos, b->id);
    });
    return plots;
}

void PlayerMovementService::ReachSpecialStreet() {
    const auto plot = CurrentPlot();
    auto& control = *GameControlMgr::Instance();
    auto payOthers = [this] { PaySpecialStreet(); };
    if (!plot) {
        control.NextPlayer();
    } else if (plot->owner == _player->roleId && plot->level >= PlotData::MaxLevel) {
        ShowPlotMaxLevelRewardThen(plot, payOthers);
    } else if (plot->owner != 0 && plot->owner != _player->roleId) {
        payOthers();
    } else {
        control.ChangeGameState(plot->owner == 0 ? PlayGameProcedure::WaitBuy
                                                 : PlayGameProcedure::WaitUpgrade);
        ShowBuyPlotPanel(plot, payOthers);
    }
}

void PlayerMovementService::PaySpecialStreet() {
    auto& control = *GameControlMgr::Instance();
    if (control.PlayerMgr().GetPlayerDataByRoleId(_player->roleId))
        ShowSpecialStreetExpense(GetSpecialStreetRentReceivers(),
                                 [] { GameControlMgr::Instance()->NextPlayer(); });
}

bool PlayerMovementService::CanCollectSpecialStreetRent(int ownerRoleId) const {
    if (ownerRoleId == 0 || ownerRoleId == _player->roleId) return false;
    const auto owner = GameControlMgr::Instance()->PlayerMgr().GetPlayerDataByRoleId(ownerRoleId);
    return owner && !IsOwnerUnableToCollectRent(owner) && owner->chaFengRound < 1 &&
           owner->ownPlotStopRentRound < 1;
}

std::vector<SpecialExpenseReceiver> PlayerMovementService::GetSpecialStreetRentReceivers() const {
    const Plots street = GameControlMgr::Instance()->PlotMgr().GetCityStreetPlots(_player->curPos);
    Plots rentable = GetSpecialStreetPlotsClockwise(street);
    std::erase_if(rentable, [this](auto& plot) {
        return plot->xieYeRound >= 1 || RentOf(*plot) <= 0 || !CanCollectSpecialStreetRent(plot->owner);
    });

    std::vector<SpecialExpenseReceiver> receivers;
    for (auto& plot : rentable) {
        auto receiver = std::find_if(receivers.begin(), receivers.end(),
                                     [&](auto& other) { return other.GetRole->roleId == plot->owner; });
        if (receiver == receivers.end())
            receiver = receivers.insert(receivers.end(), SpecialExpenseReceiver{OwnerOf(*plot), 0, {}});
        receiver->Plots.push_back(plot);
        receiver->Count = engine::ClampToInt(std::int64_t{receiver->Count} + RentOf(*plot));
    }
    engine::LogInfo(
        "[SpecialStreetRent] curPos={0}, payer={1}, plots={2}, rentablePlots={3}, receivers={4}",
        _player->curPos, _player->roleId,
        Joined(street,
               [](auto& plot) {
                   return engine::Format("{0}:owner{1}:lv{2}", plot->id, plot->owner, plot->level);
               }),
        Joined(rentable,
               [](auto& plot) {
                   return engine::Format("{0}:owner{1}:rent{2}", plot->id, plot->owner, RentOf(*plot));
               }),
        Joined(receivers, [](auto& receiver) {
            return engine::Format("{0}:{1}", receiver.GetRole->roleId, receiver.Count);
        }));
    return receivers;
}

bool PlayerMovementService::HasSpecialStreetCharge(const std::vector<SpecialExpenseReceiver>& receivers) {
    return std::any_of(receivers.begin(), receivers.end(),
                       [](auto& receiver) { return receiver.GetRole && receiver.Count > 0; });
}

// A resting owner gets nothing, but the payer is shown why.
bool PlayerMovementService::ShouldShowSpecialStreetRestSettlement(const std::shared_ptr<PlotData>& plot,
                                                                  const std::shared_ptr<PlayerData>& owner,
                                                                  const std::shared_ptr<PlayerData>& payer,
                                                                  int rent) {
    return plot && owner && payer && owner != payer && rent >= 1 && plot->xieYeRound <= 0 &&
           owner->TotalRestRound(false) > 0;
}

bool PlayerMovementService::HasSpecialStreetRestSettlement(const Plots& streetPlots) const {
    return std::any_of(streetPlots.begin(), streetPlots.end(), [this](auto& plot) {
        return plot && ShouldShowSpecialStreetRestSettlement(plot, OwnerOf(*plot), _player, RentOf(*plot));
    });
}

void PlayerMovementService::ShowSpecialStreetExpense(std::vector<SpecialExpenseReceiver> receivers,
                                                     Action onClose) {
    auto& control = *GameControlMgr::Instance();
    const Plots street =
        GetSpecialStreetPlotsClockwise(control.PlotMgr().GetCityStreetPlots(_player->curPos));
    const bool charged = HasSpecialStreetCharge(receivers);
    if (street.empty() || (!charged && !HasSpecialStreetRestSettlement(street))) {
        if (onClose) onClose();
        return;
    }
    const bool freePass = _player->FreePassRound > 0;
    if (freePass && charged) {
        ShowFreePass(std::move(onClose));
        return;
    }
    if (!freePass) {
        ApplyNextRentIncrease(receivers);
        for (auto& receiver : receivers)
            receiver.Count = ApplyMisfortuneToSettlementToll(receiver.Count, receiver.GetRole, "奇趣街区");
    }
    control.ChangeGameState(PlayGameProcedure::PayTheToll);
    auto param = std::make_shared<UISpecialExpenseParam>();
    param->GiveRole = _player;
    param->FreePassActive = freePass && !receivers.empty();
    param->Receivers = std::move(receivers);
    param->SpecialPlots = street;
    param->OnClose = std::move(onClose);
    const int owner = street.front()->owner;
    param->ArrivalInteractionCompleted = owner == 0 || owner == _player->roleId;
    if (!param->FreePassActive) AttachRoleSkillSpecialRentAllPlayersIfNeeded(*param);
    UIPanelMgr::ShowSpecialExpensePanel(param);
}

}  // namespace Zantor
