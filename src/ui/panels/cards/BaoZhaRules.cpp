#include "ui/panels/cards/BaoZhaRules.h"

#include "engine/core/Lists.h"
#include "foundation/config/ConfigMgr.h"
#include "game/model/PlayerData.h"

namespace Zantor {
namespace {

bool IsEnglish() {
    return Localization::Language() == TextLanguage::EN;
}

std::string NamesOf(const std::vector<std::shared_ptr<PlayerData>>& players) {
    const char* comma = IsEnglish() ? ", " : "、";
    std::string names;
    for (auto& player : players) {
        const RoleItem* role = player->RoleConfig();
        names += (names.empty() ? "" : comma) + (role ? role->LocalizedName() : std::string());
    }
    return names;
}

}  // namespace

BaoZhaOutcome GetBaoZhaOutcome(const UIBaoZhaParam& param) {
    BaoZhaOutcome outcome;
    for (auto& player : param.damagePlayers)
        if (player) engine::AddOnce(outcome.damaged, player);
    for (auto& player : param.baohuzhaoPlayers)
        if (player && !engine::Contains(outcome.damaged, player)) engine::AddOnce(outcome.shielded, player);

    if (!outcome.damaged.empty())
        outcome.text = NamesOf(outcome.damaged) + (IsEnglish() ? ": " : "：") + param.tips;
    if (!outcome.shielded.empty())
        outcome.text += (outcome.text.empty() ? "" : "\n") +
                        Localization::GetText("UIBaoZha.text01", NamesOf(outcome.shielded));
    return outcome;
}

}  // namespace Zantor
