// Explosions on a square. Each hits everybody who stands there, sets off the time bombs that they carry, and
// then the traps of the square, which hit them again. A trap is taken off the square before it explodes, so
// that a chain always ends.
#include "cards/PlayerCardService.h"
#include "engine/core/EnumName.h"
#include "engine/core/Lists.h"
#include "engine/core/Log.h"
#include "foundation/Localization.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "led/engine/LedMgr.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {
namespace {

// These two go only into the log, to tell the first blast from what it set off.
constexpr const char* DirectExplosion = "直接爆炸";
constexpr const char* SetOffByAnother = "引爆触发";

// Each kind of explosion has its own counter, so that rests from different kinds are kept apart. A
// card without one gives null, which ApplyDetonationDamage has to test.
int PlayerData::* RestCounter(CardType card) {
    switch (card) {
        case CardType::DiLei:
            return &PlayerData::restRoundByDilei;
        case CardType::DingShiZhaDan:
            return &PlayerData::restRoundByDingShiZhaDan;
        case CardType::DaoDan:
            return &PlayerData::restRoundByDaoDan;
        case CardType::ZhaYaoBao:
            return &PlayerData::restRoundZhaYaoBao;
        default:
            return nullptr;
    }
}

// For these cards the role in _ignoredExplosionRoleId is passed over. A time bomb is not among
// them and hits everybody, whatever that field says.
constexpr bool SparesItsOwner(CardType card) {
    return card == CardType::DiLei || card == CardType::DaoDan || card == CardType::ZhaYaoBao;
}

}  // namespace

// --- Players.

void PlayerCardService::Hit(const PlayerPtr& target, int PlayerData::* counter, int rounds, Players& damaged,
                            Players& shielded) {
    // For a hit whose counter and length the caller chooses. The shield is used up in place of the
    // rounds, and the player goes into exactly one of the two lists.
    const bool isSafe = TryConsumeBaoHuZhao(target);
    if (!isSafe) (*target).*counter += rounds;
    LedSequenceRunner::RefreshRestRoundActor(*target);
    engine::AddOnce(isSafe ? shielded : damaged, target);
}

void PlayerCardService::ApplyDamageOnPlot(CardType card, int square, Players& damaged, Players& shielded,
                                          Players* detonationDamaged, Players* detonationShielded,
                                          const std::string& damageSource) {
    auto& control = *GameControlMgr::Instance();
    const Plot plot = control.PlotMgr().GetPlotData(square);
    for (auto& player : control.PlayerMgr().GetPlayerListByPos(square)) {
        // Leaves before the bomb and the shield are touched, so a spared player keeps both.
        if (SparesItsOwner(card) && player->roleId == _ignoredExplosionRoleId) continue;
        // The bomb is taken off before anything explodes. The blasts below can come back to the
        // same player, and he must not set it off a second time.
        const bool carriesBomb = std::exchange(player->DingShiZhaDanRemainStep, 0) > 0;
        // One shield covers the explosion and the bomb he carries: the bomb is gone and does not
        // go off for the others either.
        if (TryConsumeBaoHuZhao(player)) {
            engine::LogInfo("{0}收到保护罩防护了{1}伤害，来源：{2}", player->LogName(),
                            GetCardDamageName(card), damageSource);
            if (carriesBomb) engine::LogInfo("{0}身上的定时炸弹被保护罩解除", player->LogName());
            LedSequenceRunner::RefreshRestRoundActor(*player);
            engine::AddOnce(shielded, player);
            continue;
        }
        if (carriesBomb) {
            // With separate lists, what the bomb does is reported apart from the direct hit.
            // Inside a chain the pointers are null and all goes into the same two lists.
            Players& hurt = detonationDamaged ? *detonationDamaged : damaged;
            ApplyDetonationDamage(CardType::DingShiZhaDan, player, hurt,
                                  detonationDamaged ? SetOffByAnother : damageSource);
            // The bomb now goes off for the whole square, before the outer explosion reaches its
            // carrier. A player later in this loop may spend his shield on it and then be hit by
            // the outer blast.
            ActiveDingShiZhaDan(plot, hurt, detonationShielded ? *detonationShielded : shielded);
        }
        ApplyDetonationDamage(card, player, damaged, damageSource);
    }
}

// Hits of one kind add up.
void PlayerCardService::ApplyDetonationDamage(CardType card, const PlayerPtr& player, Players& damaged,
                                              const std::string& damageSource) {
    // The shield is not asked here; the caller has done that. A card without a counter adds no
    // rest but is still logged, and the player still counts as damaged.
    const int rounds = GetExplosionRestRound(card);
    if (const auto counter = RestCounter(card)) {
        (*player).*counter += rounds;
        LedSequenceRunner::RefreshRestRoundActor(*player);
    }
    engine::LogInfo("{0}受到{1}伤害，来源：{2}，增加休息{3}回合", player->LogName(), GetCardDamageName(card),
                    damageSource, rounds);
    engine::AddOnce(damaged, player);
}

void PlayerCardService::MergeDetonation(Players& damaged, Players& shielded, const Players& detonationDamaged,
                                        const Players& detonationShielded) {
    for (auto& player : detonationDamaged) engine::AddOnce(damaged, player);
    for (auto& player : detonationShielded) engine::AddOnce(shielded, player);
    // Damage outweighs protection: who was shielded from the first blast but hurt by a mine it set
    // off is listed as damaged only. This has to follow both loops to catch names from either
    // side.
    std::erase_if(shielded, [&](auto& player) { return engine::Contains(damaged, player); });
}

// --- One explosion, and what it sets off. Whoever is spared by it may be hit by those.

void PlayerCardService::CheckDetonated(CardType card, int square, Players& damaged, Players& shielded,
                                       int ignoredRoleId) {
    // The former value is kept because explosions nest: a trap that goes off in the middle of
    // another one must give the outer loop its spared player back. It is restored before the traps
    // of the square are checked, so each of them sets its own.
    const int sparedBefore = std::exchange(_ignoredExplosionRoleId, ignoredRoleId);
    ApplyDamageOnPlot(card, square, damaged, shielded, nullptr, nullptr, SetOffByAnother);
    _ignoredExplosionRoleId = sparedBefore;
    CheckPlotDetonations(square, damaged, shielded);
}

void PlayerCardService::ApplyExplosionOnCurrentPlot(CardType card, const Plot& plot, int ignoredRoleId,
                                                    Players& damaged, Players& shielded,
                                                    Players& detonationDamaged, Players& detonationShielded) {
    // The first two lists get those hit directly; carried bombs and the traps of the square report
    // to the other two. MergeDetonation can join them afterwards.
    const int sparedBefore = std::exchange(_ignoredExplosionRoleId, ignoredRoleId);
    ApplyDamageOnPlot(card, plot->id, damaged, shielded, &detonationDamaged, &detonationShielded,
                      DirectExplosion);
    _ignoredExplosionRoleId = sparedBefore;
    CheckPlotDetonations(plot->id, detonationDamaged, detonationShielded);
}

void PlayerCardService::ApplyAttachedDingShiZhaDanOnCurrentPlot(const Plot& plot, Players& damaged,
                                                                Players& shielded, Players& detonationDamaged,
                                                                Players& detonationShielded) {
    // No spared role is set, since a time bomb spares nobody. The traps of the square are not
    // checked here; they follow only if somebody unshielded carries a bomb, through
    // ActiveDingShiZhaDan.
    ApplyDamageOnPlot(CardType::DingShiZhaDan, plot->id, damaged, shielded, &detonationDamaged,
                      &detonationShielded, DirectExplosion);
}

void PlayerCardService::CheckPlotDetonations(int square, Players& damaged, Players& shielded) {
    const Plot plot = GameControlMgr::Instance()->PlotMgr().GetPlotData(square);
    if (!plot) return;
    // The flags are read afresh one by one, because each explosion comes back here for the same
    // square. With a mine and explosives, the mine's own check sets off the explosives, and the
    // last test then finds their flag already cleared.
    if (plot->isHasDilei) ActiveDilei(plot, damaged, shielded);
    if (plot->isHasZhaDanMaiRu) ActiveDingShiZhaDan(plot, damaged, shielded);
    if (plot->isHasZhaYaoBao) ActiveZhaYaoBao(plot, damaged, shielded);
}

// --- The traps of a square: set off by another explosion, or by who has stopped there.

void PlayerCardService::TakeTrap(const Plot& plot, bool PlotData::* trap) {
    (*plot).*trap = false;
    // Coloured after the flag is down, so that the light shows what is left on the square.
    LedMgr::Instance()->BoardLedController().SetPlotTrapColor(plot);
}

void PlayerCardService::ActiveDilei(const Plot& plot, Players& damaged, Players& shielded) {
    // The owner is read and reset in one step: he is still needed to be spared, but the next mine
    // on this square must not inherit him.
    const int owner = std::exchange(plot->bombDuckDileiOwnerRoleId, 0);
    TakeTrap(plot, &PlotData::isHasDilei);
    CheckDetonated(CardType::DiLei, plot->id, damaged, shielded, owner);
}

void PlayerCardService::ActiveDilei(const Plot& plot, Players& damaged, Players& shielded,
                                    Players& detonationDamaged, Players& detonationShielded) {
    // The same order as in the shorter form, but for the first blast: direct hits and what they
    // set off go into separate lists.
    const int owner = std::exchange(plot->bombDuckDileiOwnerRoleId, 0);
    TakeTrap(plot, &PlotData::isHasDilei);
    ApplyExplosionOnCurrentPlot(CardType::DiLei, plot, owner, damaged, shielded, detonationDamaged,
                                detonationShielded);
}

void PlayerCardService::ActiveZhaYaoBao(const Plot& plot, Players& damaged, Players& shielded) {
    // The owner is cleared and not passed on. With role 0 the explosives spare nobody here,
    // although their kind could.
    plot->bombDuckZhaYaoBaoOwnerRoleId = 0;
    TakeTrap(plot, &PlotData::isHasZhaYaoBao);
    CheckDetonated(CardType::ZhaYaoBao, plot->id, damaged, shielded, 0);
}

void PlayerCardService::ActiveZhaYaoBao(const Plot& plot, Players& damaged, Players& shielded,
                                        Players& detonationDamaged, Players& detonationShielded) {
    plot->bombDuckZhaYaoBaoOwnerRoleId = 0;
    TakeTrap(plot, &PlotData::isHasZhaYaoBao);
    ApplyExplosionOnCurrentPlot(CardType::ZhaYaoBao, plot, 0, damaged, shielded, detonationDamaged,
                                detonationShielded);
}

void PlayerCardService::ActiveDingShiZhaDan(const Plot& plot, Players& damaged, Players& shielded) {
    // Also called for a bomb that a player carries. The flag may then be down already, and
    // clearing it again changes nothing.
    TakeTrap(plot, &PlotData::isHasZhaDanMaiRu);
    CheckDetonated(CardType::DingShiZhaDan, plot->id, damaged, shielded, 0);
}

void PlayerCardService::ActiveDingShiZhaDan(const Plot& plot, Players& damaged, Players& shielded,
                                            Players& detonationDamaged, Players& detonationShielded) {
    TakeTrap(plot, &PlotData::isHasZhaDanMaiRu);
    ApplyExplosionOnCurrentPlot(CardType::DingShiZhaDan, plot, 0, damaged, shielded, detonationDamaged,
                                detonationShielded);
}

// --- Texts.

std::string PlayerCardService::GetCardDamageName(CardType card) {
    // A card without a text of its own is named by its enum name, so the log always has something
    // to print.
    switch (card) {
        case CardType::DiLei:
            return Localization::GetText("PlayerCardService.text22");
        case CardType::DingShiZhaDan:
            return Localization::GetText("PlayerCardService.text23");
        case CardType::DaoDan:
            return Localization::GetText("PlayerCardService.text24");
        case CardType::ZhaYaoBao:
            return Localization::GetText("PlayerCardService.text25");
        default:
            return std::string(engine::EnumName(card));
    }
}

std::string PlayerCardService::GetExplosionRestTips(CardType card) {
    // The number of rounds is handed to the text and comes from the same call that sets the
    // damage, so the tip cannot differ from what is applied.
    return Localization::GetText(
        card == CardType::ZhaYaoBao ? "PlayerCardService.text26" : "PlayerCardService.text27",
        GetExplosionRestRound(card));
}

int PlayerCardService::NormalizePlotPos(int pos) {
    return PlayerMovementService::NormalizePlotPos(pos);
}

}  // namespace Zantor
