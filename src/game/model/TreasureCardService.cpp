#include "game/model/TreasureCardService.h"

#include "engine/core/Lists.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Rounding.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/GameUIMgr.h"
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
#include "game/model/Ring.h"
#include "ui/panels/cards/UIBaoZangParam.h"
#include "ui/panels/property/UIPlotChangeParam.h"

namespace Zantor {
namespace {

constexpr CardType PublicTreasureCards[] = {CardType::Wish, CardType::QiangKa, CardType::QiangMai,
                                            CardType::Magic, CardType::DaChe};

std::vector<int>* PublicTreasures() {
    const auto data =
        GameControlMgr::haveInstance() ? GameControlMgr::Instance()->GameControlData() : nullptr;
    return data ? &data->publicTreasureSquares : nullptr;
}

bool HasPublicTreasure(int square) {
    const auto* treasures = PublicTreasures();
    return treasures && engine::Contains(*treasures, square);
}

// Two copies of one card, if the player may have any of them.
void GivePublicTreasureCards(const std::shared_ptr<PlayerData>& player, std::vector<RewardData>& rewards) {
    GameUtil::CardItems candidates;
    for (CardType type : PublicTreasureCards) {
        const CardItem* card = ConfigMgr::Instance()->GetCardItem(static_cast<int>(type));
        if (card && GameUtil::CanPlayerReceiveRandomCard(player, card)) candidates.push_back(card);
    }
    if (candidates.empty()) return;
    const int card = engine::Random::AnyOf(candidates)->id;
    auto& finance = player->FinanceService();
    for (int i = 0; i < TreasureCardService::CardRewardCount; ++i) {
        const int held = finance.GetCardCount(card);
        const RewardData line = RewardData::GiveCard(player, card);
        if (line.cardFull || finance.GetCardCount(card) > held) rewards.push_back(line);
    }
}

void ClaimPublicTreasure(const std::shared_ptr<PlayerData>& player, int square,
                         std::vector<RewardData>& rewards) {
    std::erase(*PublicTreasures(), square);
    const std::int64_t round = std::max(0, GameControlMgr::Instance()->GameControlData()->curRound);
    rewards.push_back(RewardData::GiveCash(player, engine::ClampToInt(round * 100)));
    GivePublicTreasureCards(player, rewards);
}

void ClaimPrivateTreasure(const std::shared_ptr<PlayerData>& player, int square,
                          std::vector<RewardData>& rewards) {
    std::erase(player->treasureSquares, square);
    rewards.push_back(RewardData::GiveCash(player, TreasureCardService::CashReward));
    GameUtil::CardItems drawn;
    for (int i = 0; i < TreasureCardService::CardRewardCount; ++i) {
        const CardItem* card = GameUtil::RandomGetOneCardForPlayer(GetCardType::PassStart, player, 0, drawn);
        if (!card) {
            engine::LogWarning("[宝藏] 经过起点卡池没有可发放道具，请检查卡池与权重配置。");
            continue;
        }
        drawn.push_back(card);
        rewards.push_back(RewardData::GiveCard(player, card->id));
    }
    engine::LogInfo("[宝藏] 角色{0}踩中{1}，现金+{2}，道具奖励{3}张", player->roleId, square,
                    TreasureCardService::CashReward, drawn.size());
}

void ShowBurialLocation(int target, std::function<void()> onComplete) {
    const auto plot = GameControlMgr::Instance()->PlotMgr().GetPlotData(target);
    if (!plot || !plot->Config()) {
        engine::LogWarning("[宝藏] 埋藏地块配置缺失：{0}", target);
        if (onComplete) onComplete();
        return;
    }
    auto param = std::make_shared<UIPlotChangeParam>();
    param->tips = Localization::GetText("TreasureCardService.BuriedAt", plot->Config()->LocalizedName());
    param->extraDisplaySeconds = 1;
    param->plots = {plot};
    param->changeType = UIPlotChangeType::Obtain;
    param->isPositiveEvent = true;
    param->onClose = std::move(onComplete);
    param->applyBuyOrUpgradeRoleProgress = false;
    param->refreshLevelLedWhenEffectDisabled = false;
    param->playLevelLedEffect = false;
    UIPanelMgr::ShowPlotsChangePanel(param);
}

}  // namespace

std::vector<int> TreasureCardService::GetBurialCandidates(const Player& owner) {
    std::vector<int> squares;
    if (!owner || !GameControlMgr::haveInstance()) return squares;
    for (auto& plot : GameControlMgr::Instance()->PlotMgr().PlotDatas())
        if (plot->Config() && plot->id != owner->curPos &&
            !engine::Contains(owner->treasureSquares, plot->id))
            squares.push_back(plot->id);
    return squares;
}

bool TreasureCardService::TryBury(const Player& owner) {
    const auto candidates = GetBurialCandidates(owner);
    if (candidates.empty()) return false;
    owner->treasureSquares.push_back(engine::Random::AnyOf(candidates));
    GameSaveMgr::TrySaveGameData();
    engine::LogInfo("[宝藏] 角色{0}，埋藏地块{1}", owner->roleId, owner->treasureSquares.back());
    return true;
}

engine::Routine TreasureCardService::BuryAndReveal(Player owner, Action onComplete) {
    if (!TryBury(owner)) {
        engine::LogWarning("[宝藏] 没有可埋藏地块，结束使用。");
        if (onComplete) onComplete();
        co_return;
    }
    const int target = owner->treasureSquares.back();
    auto param = std::make_shared<UIBaoZangParam>();
    param->player = owner;
    param->targetSquare = target;
    param->onClose = [target, onComplete] { ShowBurialLocation(target, onComplete); };
    GameUIMgr::Instance()->ShowPanel("UIBaoZang", param);
}

bool TreasureCardService::CanClaim(const Player& player, int square) {
    return player && square == player->curPos &&
           (HasPublicTreasure(square) || engine::Contains(player->treasureSquares, square));
}

bool TreasureCardService::TryClaim(const Player& player, int square, Action onComplete) {
    if (!CanClaim(player, square)) return false;
    std::vector<RewardData> rewards;
    if (HasPublicTreasure(square))
        ClaimPublicTreasure(player, square, rewards);
    else
        ClaimPrivateTreasure(player, square, rewards);
    GameSaveMgr::TrySaveGameData();
    UIPanelMgr::ShowRewardPanle(std::move(rewards), std::move(onComplete));
    return true;
}

TreasureCardService::Plots TreasureCardService::GetPublicTreasureCandidates() {
    Plots free;
    if (!GameControlMgr::haveInstance()) return free;
    auto& control = *GameControlMgr::Instance();
    for (auto& plot : control.PlotMgr().PlotDatas())
        if (plot->Config() && !plot->isHasLuZhang && !HasPublicTreasure(plot->id) &&
            control.PlayerMgr().GetPlayerListByPos(plot->id).empty())
            free.push_back(plot);
    return free;
}

TreasureCardService::Plots TreasureCardService::PlacePublicTreasures() {
    Plots free = GetPublicTreasureCandidates(), placed;
    if (free.size() <= 1) return placed;
    for (int i = 0; i < 2; ++i) {
        placed.push_back(engine::Random::AnyOf(free));
        std::erase(free, placed.back());
        PublicTreasures()->push_back(placed.back()->id);
    }
    GameSaveMgr::TrySaveGameData();
    return placed;
}

int TreasureCardService::GetHintOffset(const Player& turnPlayer, int square) {
    if (HasPublicTreasure(square)) return 0;
    if (!turnPlayer || square < 0 || square >= Ring::Count) return -1;
    for (int treasure : turnPlayer->treasureSquares) {
        const int offset = Ring::Distance(treasure, square, true);
        if (treasure >= 0 && treasure < Ring::Count && offset < HintSquareCount) return offset;
    }
    return -1;
}

}  // namespace Zantor
