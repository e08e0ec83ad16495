// What could be used now, and on whom. Nothing here changes the game or takes from the shared generator, but
// for the cards that a player loses by chance.
#include <numeric>

#include "cards/PlayerCardService.h"
#include "engine/core/Random.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Cards.h"
#include "game/model/PanelRecords.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "game/model/RoleChargeUtil.h"
#include "game/model/TreasureCardService.h"

namespace Zantor {
namespace {

PlotMgr& Board() {
    return GameControlMgr::Instance()->PlotMgr();
}

template <class List, class Test>
bool Any(const List& list, Test test) {
    return std::any_of(list.begin(), list.end(), test);
}

bool CanFall(const std::shared_ptr<PlotData>& plot) {
    return plot && plot->CanUpOrDownType() && plot->owner > 0 && plot->level > 0;
}

// Whether a square of the same street passes the test. The special squares are one street.
template <class Test>
bool AnyOfStreet(const PlotData& plot, Test test) {
    const int street = plot.Config() ? plot.Config()->contry : 0;
    return street != 0 && Any(Board().PlotDatas(), [&](auto& other) {
               return other && other->Config() && other->Config()->contry == street && test(other);
           });
}

bool HasCity(const PlotData& plot) {
    return AnyOfStreet(plot, [](auto& other) { return other->Config()->type == PlotType::City; });
}

}  // namespace

bool PlayerCardService::CheckCardCanUse(int cardId) const {
    if (GameControlMgr::Instance()->IsGameplayInputBlocked() || IsBlockedByDevil(cardId)) return false;
    if (RoleChargeUtil::IsRoleSkillCard(cardId)) return CheckRoleSkillCardCanUse(cardId);
    const Plot plot = Board().GetPlotData(_player->curPos);
    const auto card = static_cast<CardType>(cardId);
    if (!plot || (IsMoveCard(card) && _player->IsMoveCardBlocked())) return false;
    return CheckCardCanUse(card, *plot);
}

// On this square, when the piece may still be moved by a card.
bool PlayerCardService::CheckCardCanUse(CardType card, const PlotData& plot) const {
    const Players opponents = GetSelectablePlayers(false);
    const auto someAhead = [this](auto test) {
        return !GetForwardSixPlotPlayers(GetSixPlots(), test).empty();
    };
    switch (card) {
        case CardType::DingShiZhaDan:
            return false;

        // Traps, and what lies on squares
        case CardType::LuZhang:
        case CardType::DiLei:
        case CardType::ZhaYaoBao:
        case CardType::BanDao:
            return plot.CanPlaceTrapOverBombDuckSpecial(card);
        case CardType::SaoZhang:
            return Any(GetSaoZhangForwardPlots(IsSelectPlotSortClockwise()), IsSaoZhangTarget);
        case CardType::Pet:
            return !_player->hasPetBarrier;
        case CardType::Treasure:
            return !TreasureCardService::GetBurialCandidates(_player).empty();

        // Levels
        case CardType::PlotUp:
            return plot.CanUpOrDownType() && plot.owner == _player->roleId && plot.level < PlotData::MaxLevel;
        case CardType::PlotDown:
            return plot.CanUpOrDownType() && plot.owner > 0 && plot.level > 0;
        case CardType::QianFangUp:
            return !GetQianFangUpCandidatePlots().empty();
        case CardType::QianFangDown:
            return Any(GetSixPlots(), CanFall);
        case CardType::StreetUp:
            return AnyOfStreet(plot, [](auto& other) {
                return PlotMgr::IsStreetPlot(other) && other->owner > 0 && other->level < PlotData::MaxLevel;
            });
        case CardType::StreetDown:
            return AnyOfStreet(plot,
                               [](auto& other) { return PlotMgr::IsStreetPlot(other) && other->level > 0; });
        case CardType::YunShi: {
            const Plots street = GetYunShiStreetPlots();
            return Any(street, [](auto& other) {
                return (other->CanUpOrDownType() && other->level > 0) ||
                       !GameControlMgr::Instance()->PlayerMgr().GetPlayerListByPos(other->id).empty();
            });
        }

        // Owners and rents
        case CardType::QiangMai: {
            int price = 0;
            return TryGetCurrentQiangMaiPrice(price) && _player->cash >= price;
        }
        case CardType::ZhengShou:
            return CanZhengShouCurrentPlot(Board().GetPlotData(plot.id));
        case CardType::XieYe:
        case CardType::BaoLi:
            return HasCity(plot);
        case CardType::ChaFeng:
            return Any(opponents, HasOwnedPlot);
        case CardType::RentIncrease:
            return _player->nextRentIncreasePercent <= 0 && HasOwnedPlot(_player);

        // Money and cards of others
        case CardType::QiangQian:
            return someAhead([](auto& player) { return player->cash > 0; });
        case CardType::HeiKe:
            return someAhead([](auto& player) { return player->invest > 0; });
        case CardType::QiangJie:
            return Any(opponents, [](auto& player) { return player->cash > 0; });
        case CardType::QiangKa:
        case CardType::Silence:
            return Any(opponents, HasUsableCard);
        case CardType::PingFen:
            return CanRedistributeCash();
        case CardType::Devil:
            return _player->cash >= GetDevilTransferCost(_player) && !opponents.empty();
        case CardType::TouZhiZhaDan:
        case CardType::DaoDan:
        case CardType::Freeze:
            return !opponents.empty();

        // Cards that bring cards
        case CardType::Magic:
            return Any(GameUtil::GetCardPool(GetCardType::Magic), [](auto* item) { return item->level > 0; });
        case CardType::Wish:
            return !GetWishCardPool().empty();
        case CardType::Copy:
            return !GetCopyCardCandidates().empty();
        case CardType::Lucky:
            return !_player->nextPassiveMustTrigger && _player->RoleConfig();

        // Moves
        case CardType::Collision:
            return _player->nextMoveCollisionRestRound < 1;
        case CardType::Follow:
            return Any(opponents, [this](auto& player) { return player->curPos != _player->curPos; });
        case CardType::Adventure:
            return !GetAdventureCandidatePlots().empty();
        case CardType::AirDropQiangMai:
            return !GetAirDropQiangMaiCandidatePlots().empty();
        case CardType::Slingshot:
            return Board().GetPlotData(GetSlingshotDestination(_player->curPos)) != nullptr;
        case CardType::FateCoin:
            return !GetFateCoinDestinations().empty();

        default:
            return true;
    }
}

bool PlayerCardService::CheckRoleSkillCardCanUse(int cardId) const {
    if (!RoleChargeUtil::IsOwnRoleSkillCard(_player, cardId)) return false;
    switch (cardId) {
        case SkillParachuteOwnedPlotCardId:
            return true;
        case SkillNextMoveMineCardId:
            return !GetBombDuckLineMinePlots(_player->curPos).empty();
        case SkillCrazyOctopusTentaclesCardId:
            return Any(Board().PlotDatas(), [](auto& plot) {  // without a draw
                return PlotMgr::IsStreetPlot(plot) && plot->Config()->contry != PlotMgr::SpecialStreetCountry;
            });
        case SkillStealAllCardId:
            return Any(GetOtherPlayers(), HasUsableCard);
        default:
            return false;
    }
}

bool PlayerCardService::HasUsableRoundAction() const {
    return Any(_player->cards, [this](auto& held) { return held.count > 0 && CheckCardCanUse(held.id); });
}

// --- Players.

PlayerCardService::Players PlayerCardService::GetSelectablePlayers(bool includeSelf) const {
    Players players = GameControlMgr::Instance()->PlayerMgr().PlayerDatas();
    std::erase_if(players, [&](auto& player) {
        return !player || (!includeSelf && player->roleId == _player->roleId);
    });
    return players;
}

int PlayerCardService::GetAvailableMoveTargetCount() const {
    const auto& plots = Board().PlotDatas();
    return static_cast<int>(std::count_if(
        plots.begin(), plots.end(), [this](auto& plot) { return plot && plot->id != _player->curPos; }));
}

bool PlayerCardService::HasOwnedPlot(const PlayerPtr& player) {
    return player && !player->plots.empty();
}

bool PlayerCardService::CanRedistributeCash() const {
    const Players players = GetSelectablePlayers(true);
    if (players.size() < 2) return false;
    const auto sum = std::accumulate(players.begin(), players.end(), std::int64_t{0},
                                     [](std::int64_t cash, auto& player) { return cash + player->cash; });
    const auto mean = sum / static_cast<std::int64_t>(players.size());
    return Any(players, [mean](auto& player) { return player->cash != mean; });
}

// --- The cards of a player that may leave him.

bool PlayerCardService::HasUsableCard(const PlayerPtr& player) {
    return player && Any(player->cards, [&](auto& held) {
               return held.count > 0 && RoleChargeUtil::CanCardLeavePlayer(player, held.id);
           });
}

// Each copy is as likely as any other.
int PlayerCardService::GetRandomTransferableCardId(const PlayerPtr& player) {
    std::vector<HasCardData> candidates;
    int copies = 0;
    if (player)
        for (auto& held : player->cards)
            if (held.count > 0 && RoleChargeUtil::CanCardLeavePlayer(player, held.id)) {
                candidates.push_back(held);
                copies += held.count;
            }
    if (candidates.empty()) return 0;
    int drawn = engine::Random::Range(0, copies);
    for (auto& held : candidates) {
        if (drawn < held.count) return held.id;
        drawn -= held.count;
    }
    return 0;
}

bool PlayerCardService::TryRemoveRandomNormalCard(const PlayerPtr& target, int& cardId) {
    cardId = GetRandomTransferableCardId(target);
    if (cardId == 0) return false;
    target->FinanceService().UpdateCard(cardId, -1, false);
    return true;
}

void PlayerCardService::ShowLoseRandomNormalCard(const PlayerPtr& target, Action onClose) {
    int cardId = 0;
    if (!TryRemoveRandomNormalCard(target, cardId)) {
        if (onClose) onClose();
        return;
    }
    GameSaveMgr::TrySaveGameData();
    RewardData loss;
    loss.rewardId = cardId;
    loss.count = 1;
    loss.player = target;
    loss.isLose = true;
    UIPanelMgr::ShowLosePanel({loss}, std::move(onClose));
}

// --- For bots.

PlayerCardService::Plots PlayerCardService::GetBotPlotCandidates(CardType card) const {
    switch (card) {
        case CardType::DaChe:
            return GetAirdropPlots();
        case CardType::QianFangUp:
            return GetQianFangUpCandidatePlots();
        case CardType::QianFangDown: {
            Plots plots = GetSixPlots();
            std::erase_if(plots, [](auto& plot) { return !CanFall(plot); });
            return plots;
        }
        case CardType::AirDropQiangMai:
            return GetAirDropQiangMaiCandidatePlots();
        case CardType::FateCoin:
            return GetFateCoinDestinations();
        default:
            return {};
    }
}

}  // namespace Zantor
