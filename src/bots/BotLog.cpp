/*
 * Writes the bots' log lines, with roles and cards put into readable words. Both Write and
 * Purchase keep silent unless enableLogs is set.
 */
#include "bots/BotLog.h"

#include "bots/BotStrategy.h"
#include "bots/BotStrategySettings.h"
#include "engine/core/Log.h"
#include "foundation/config/ConfigMgr.h"
#include "game/model/PlayerData.h"

namespace Zantor {

void BotLog::Write(const PlayerData* player, const std::string& message) {
    if (BotStrategySettings::Current().enableLogs)
        engine::LogInfo("[机器人][{0}] {1}", Role(player), message);
}

std::string BotLog::Role(const PlayerData* player) {
    // A null player is looked up as 0 instead of being dereferenced.
    switch (player ? player->roleId : 0) {
        case RoleId::JumpFrog:
            return "跳跳蛙";
        case RoleId::BombDuck:
            return "蛋蛋鸭";
        case RoleId::CrazyOctopus:
            return "疯章鱼";
        case RoleId::HackerRabbit:
            return "骇客兔";
        default:
            return "未知角色";
    }
}

std::string BotLog::Card(int cardId) {
    const CardItem* card = ConfigMgr::Instance()->GetCardItem(cardId);
    // A card without a config entry is still told by its number, such as 卡12.
    return card ? card->name + "(" + std::to_string(cardId) + ")" : "卡" + std::to_string(cardId);
}

void BotLog::Purchase(const std::shared_ptr<PlayerData>& player, const std::string& action, int cost,
                      bool buy) {
    // Write checks the switch as well, but only after CashReserve has been worked out for its
    // message. With logs on, player must not be null.
    if (!BotStrategySettings::Current().enableLogs) return;
    Write(player, engine::Format("{0}{1}：花费{2}，现金{3}，保留{4}", buy ? "执行" : "放弃", action, cost,
                                 player->cash, BotStrategy::CashReserve(player)));
}

}  // namespace Zantor
