// Cards that take from another player.
#include <cmath>

#include "cards/PlayerCardService.h"
#include "engine/core/Lists.h"
#include "engine/core/Log.h"
#include "engine/core/Palette.h"
#include "engine/core/Random.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "game/model/RoleChargeUtil.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/cards/UIGiveCardParam.h"
#include "ui/panels/cards/UISelectRoleParam.h"
#include "ui/panels/property/UIGiveMoneyParam.h"

namespace Zantor {
namespace {

constexpr int DefaultQiangQianCash = 600, DefaultQiangJiePercent = 10, DefaultHeiKePercent = 20;
constexpr std::size_t MaxForwardTargets = 3;

int ShareOf(int money, float share) {
    return static_cast<int>(std::ceil(share * static_cast<float>(money)));
}

}  // namespace

void PlayerCardService::ShowRoleCardSelect(CardType card, Players candidates, PlayerAction onChoose,
                                           bool showCardCount, const std::string& title) {
    if (candidates.empty()) return UseCardDone();
    auto param = std::make_shared<UISelectRoleParam>();
    param->cardItem = ConfigMgr::Instance()->GetCardItem(static_cast<int>(card));
    param->titleOverride = title;
    param->showCardCount = showCardCount;
    param->playerList = std::move(candidates);
    param->OnChooseAction = std::move(onChoose);
    UIPanelMgr::ShowSelectRolePanel(param);
}

// --- Of those ahead, the nearest.

PlayerCardService::Players PlayerCardService::GetForwardSixPlotPlayers(const Plots& plots,
                                                                       const PlayerTest& test) const {
    Players ahead;
    for (auto& plot : plots) {
        if (!plot) continue;
        for (int role : plot->playerRoles) {
            const auto player = GameControlMgr::Instance()->PlayerMgr().GetPlayerDataByRoleId(role);
            if (!player || player == _player || (test && !test(player))) continue;
            ahead.push_back(player);
            if (ahead.size() == MaxForwardTargets) return ahead;
        }
    }
    return ahead;
}

void PlayerCardService::ShowForwardRoleCardSelect(CardType card, const PlayerTest& test,
                                                  PlayerAction onConfirm) {
    const Plots ahead = GetSixPlots();
    const Players candidates = GetForwardSixPlotPlayers(ahead, test);
    ShowRoleCardSelect(card, candidates, [=, this](const PlayerPtr& target) {
        StopForwardRoleEffects();
        CoroutineCaller::Instance()->Call(LedSequenceRunner::ForwardRoleTargetConfirmRole(
            static_cast<int>(card), _player->curPos, ahead, candidates, target, IsSelectPlotSortClockwise()));
        onConfirm(target);
    });
}

void PlayerCardService::StopForwardRoleEffects() {
    std::exchange(_forwardRoleOpeningLedCoroutine, {}).Stop();
    std::exchange(_forwardRoleSelectionLedCoroutine, {}).Stop();
}

// --- Money.

void PlayerCardService::ShowGiveMoney(const PlayerPtr& target, int count, const char* title,
                                      const char* endTips) {
    auto param = std::make_shared<UIGiveMoneyParam>();
    param->Count = count;
    param->title = Localization::GetText(title);
    param->endTips = Localization::GetText(endTips);
    param->endTipsColor = engine::Palette::Parse("#CCC4AC").value_or(engine::Color());
    param->GiveRole = target;
    param->GetRole = _player;
    param->OnClose = [this] { UseCardDone(); };
    UIPanelMgr::ShowGiveMoneyPanle(param);
}

void PlayerCardService::QiangQian() {
    ShowForwardRoleCardSelect(
        CardType::QiangQian, [](auto& player) { return player->cash > 0; },
        [this](const PlayerPtr& target) {
            const int most = GetCardEffectParam(CardType::QiangQian, DefaultQiangQianCash);
            ShowGiveMoney(target, std::min(most, target->cash), "PlayerCardService.text15",
                          "PlayerCardService.text13");
        });
}

void PlayerCardService::HeiKe() {
    ShowForwardRoleCardSelect(
        CardType::HeiKe, [](auto& player) { return player->invest > 0; },
        [this](const PlayerPtr& target) {
            const float share = GetCardPercent(CardType::HeiKe, DefaultHeiKePercent);
            ShowGiveMoney(target, ShareOf(target->invest, share), "PlayerCardService.text12",
                          "PlayerCardService.text11");
        });
}

void PlayerCardService::QiangJie() {
    Players candidates = GetOtherPlayers();
    std::erase_if(candidates, [](auto& player) { return player->cash <= 0; });
    ShowRoleCardSelect(CardType::QiangJie, candidates, [this](const PlayerPtr& target) {
        const int cash = std::max(0, target->cash);
        const float share = GetCardPercent(CardType::QiangJie, DefaultQiangJiePercent);
        const int amount = std::clamp(ShareOf(cash, share), 0, cash);
        target->FinanceService().SubCash(amount);
        _player->FinanceService().AddCash(amount);
        UseCardDone();
    });
}

// --- Cards.

void PlayerCardService::QiangKa() {
    Players candidates = GetOtherPlayers();
    std::erase_if(candidates, [](auto& player) { return !HasUsableCard(player); });
    ShowRoleCardSelect(
        CardType::QiangKa, candidates, [this](const PlayerPtr& target) { QiangCard(target); }, true);
}

// Any of his cards is as likely as the others, however many of it he holds.
void PlayerCardService::QiangCard(const PlayerPtr& target) {
    const auto cards = RoleChargeUtil::GetCardsThatCanLeave(target);
    if (cards.empty()) return UseCardDone();
    auto param = std::make_shared<UIGiveCardParam>();
    param->cardId = engine::Random::AnyOf(cards).id;
    const CardItem* card = ConfigMgr::Instance()->GetCardItem(param->cardId);
    param->title = Localization::GetText("PlayerCardService.text10");
    param->endTips = card ? card->LocalizedName() : "";
    param->GetRole = _player;
    param->GiveRole = target;
    param->OnClose = [this] { UseCardDone(); };
    GameUIMgr::Instance()->ShowPanel("UIGiveCard", param);
}

void PlayerCardService::Silence() {
    Players candidates = GetOtherPlayers();
    std::erase_if(candidates, [](auto& player) { return !HasUsableCard(player); });
    ShowRoleCardSelect(
        CardType::Silence, candidates,
        [this](const PlayerPtr& target) { ShowLoseRandomNormalCard(target, [this] { UseCardDone(); }); },
        true);
}

// --- The devil is passed on for money. When there is no room for it, it is gone, and costs nothing.

void PlayerCardService::Devil() {
    if (_player->cash < GetDevilTransferCost(_player)) return UseCardDone();
    ShowRoleCardSelect(
        CardType::Devil, GetOtherPlayers(), [this](const PlayerPtr& target) { PassDevilTo(target); }, false,
        GetDevilTransferTitle());
}

void PlayerCardService::PassDevilTo(const PlayerPtr& target) {
    const int cost = GetDevilTransferCost(_player);
    if (!engine::Contains(GetOtherPlayers(), target) || _player->cash < cost) return UseCardDone();
    if (!CanReceiveNormalCard(target)) {
        engine::LogInfo("[恶魔卡] 角色{0}手牌已满，恶魔卡由系统回收，不扣款、不增加比例", target->roleId);
        return UseCardDone();
    }
    constexpr int devil = static_cast<int>(CardType::Devil);
    const int before = target->FinanceService().GetCardCount(devil);
    target->FinanceService().UpdateCard(devil, 1, true);
    if (target->FinanceService().GetCardCount(devil) <= before) {
        engine::LogWarning("[恶魔卡] 转移未成功，不扣款、不增加比例");
        return UseCardDone();
    }
    if (cost > 0) _player->FinanceService().UpdateCash(-cost);
    const int transfers = GetDevilTransferCount();
    GameControlMgr::Instance()->GameControlData()->devilCardTransferCount =
        transfers < std::numeric_limits<int>::max() ? transfers + 1 : transfers;
    engine::LogInfo("[恶魔卡] 角色{0}支付{1}现金（{2}%），转移给角色{3}，下次{4}%", _player->roleId, cost,
                    CalculateDevilTransferPercent(transfers), target->roleId,
                    CalculateDevilTransferPercent(transfers + 1));
    FinishCardUseWithAfterEffect(LedSequenceRunner::DevilTransfer(_player, target, nullptr));
}

}  // namespace Zantor
