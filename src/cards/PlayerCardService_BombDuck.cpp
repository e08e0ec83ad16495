// The duck's mines, and what they cost whoever steps on one.
#include "cards/PlayerCardService.h"
#include "engine/core/EnumName.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Rounding.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/config/SettingText.h"
#include "foundation/GameEventMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "game/model/RoleChargeUtil.h"
#include "led/engine/LedMgr.h"
#include "ui/panels/cards/UIDanDanYaExplodeParam.h"

namespace Zantor {
namespace {

constexpr const char* BombDuckTrapCashLimitConfigKey = "BombDuckTrapCashLimit";
// The base fee lies between 40 and 80, both included, unless the setting gives a usable range.
// Each use of the skill adds 100 to whatever was drawn.
constexpr int DefaultMinFee = 40, DefaultMaxFee = 80, FeePerSkillUse = 100;

std::shared_ptr<PlayerData> PlayerOf(int roleId) {
    return GameControlMgr::Instance()->PlayerMgr().GetPlayerDataByRoleId(roleId);
}

// Multiplied in 64 bits and then clamped, so a huge count stops at the largest int and does not
// wrap into a negative fee. A fee of 55 after three uses is 355; a negative count adds nothing.
int Raised(int fee, int skillUseCount) {
    return engine::ClampToInt(std::int64_t{std::max(0, skillUseCount)} * FeePerSkillUse + fee);
}

}  // namespace

// True means that a mine went off and the panel now holds onClose. Without a mine, onClose runs
// before this returns, so a caller must not run it again on false.
bool PlayerCardService::ActiveBombDuckDilei(const Plot& plot, Action onClose, bool showTips) {
    if (!plot || plot->bombDuckDileiOwnerRoleId < 1) {
        if (onClose) onClose();
        return false;
    }
    auto param = std::make_shared<UIDanDanYaExplodeParam>();
    // The owner is taken off the square before anything is paid, so the same mine cannot charge
    // twice.
    const int ownerRoleId = std::exchange(plot->bombDuckDileiOwnerRoleId, 0);
    bool goBroke = false;
    // giveCash gets the full fee and getCash what was really paid. They differ when the player has
    // too little: with 30 in cash and a fee of 60, the panel gets 60 and 30.
    param->getCash = ApplyBombDuckTrapFee(ownerRoleId, CardType::DiLei, param->giveCash, goBroke);
    param->getRole = PlayerOf(ownerRoleId);
    param->hideGetRole = !param->getRole;
    param->giveRole = _player;
    param->onClose = std::move(onClose);
    // Bankruptcy takes the place of the caller's onClose, which is then never called. It waits for
    // the panel to close, so that the player first sees what ruined him.
    if (goBroke) param->onClose = [this] { GameControlMgr::Instance()->BeginBankruptcy(_player); };

    LedMgr::Instance()->BoardLedController().SetPlotTrapColor(plot);
    GameEventMgr::BroadcastNow(PlotInfoChange(plot->id));
    // Saved before the panel opens, so the payment and the used mine are kept even if the game
    // ends while it is showing.
    GameSaveMgr::TrySaveGameData();
    SoundMgr::Instance()->PlayBombDuckTrapVoice();
    UIPanelMgr::ShowDanDanYaExplodePanel(param);
    return true;
}

// A duck that has left the game gets nothing, but its mines cost as much.
int PlayerCardService::ApplyBombDuckTrapFee(int ownerRoleId, CardType trapType, int& requiredFee,
                                            bool& goBroke) {
    const PlayerPtr owner = PlayerOf(ownerRoleId);
    // The uses of a duck that has left are read from the game's control data, so the fee does not
    // fall when the owner goes.
    const int skillUseCount =
        std::max(0, owner ? owner->bombDuckSkillUseCount
                          : GameControlMgr::Instance()->GameControlData()->bankruptBombDuckSkillUseCount);
    requiredFee = CalculateBombDuckTrapFee(skillUseCount);
    // Must be decided before the transfer, which lowers the cash. Having exactly the fee is
    // enough: 60 in cash against 60 leaves 0 and the player goes on.
    goBroke = _player->cash < requiredFee;
    const int paid = TransferBombDuckTrapFee(_player, owner, requiredFee);
    if (owner) RoleChargeUtil::AddBombDuckSpecialTrapTriggerCharge(ownerRoleId);
    engine::LogInfo(
        "[BombDuckTrap] triggered. ownerRoleId={0}, triggerRoleId={1}, trapType={2}, requiredFee={3}, "
        "paidFee={4}, goBroke={5}, ownerActive={6}, skillUseCount={7}",
        ownerRoleId, _player->roleId, engine::EnumName(trapType), requiredFee, paid, goBroke,
        owner != nullptr, skillUseCount);
    return paid;
}

int PlayerCardService::CalculateBombDuckTrapFee(int skillUseCount) {
    int minimum = 0, maximum = 0;
    GetBombDuckTrapBaseFeeRange(minimum, maximum);
    // The 1 makes the maximum reachable: 40 to 80 gives 41 values, drawn as 0 to 40. It is added
    // in 64 bits because a range from 0 to the largest int would overflow.
    const std::int64_t span = std::int64_t{maximum} - minimum + 1;
    const int drawn = engine::Random::Range(0, engine::ClampToInt(span));
    return Raised(minimum + drawn, skillUseCount);
}

// The panel shows the money moving; nobody else does.
int PlayerCardService::TransferBombDuckTrapFee(const PlayerPtr& payer, const PlayerPtr& owner, int fee) {
    if (!payer) return 0;
    // Takes no more than the payer has, so his cash never falls below zero here. Without an owner
    // the money simply leaves the game, and the amount returned is still what was paid.
    const int amount = std::min(std::max(0, payer->cash), std::max(0, fee));
    if (amount < 1) return 0;
    payer->cash -= amount;
    GameEventMgr::BroadcastNow(UpdateCashEvent(payer->roleId));
    if (owner) {
        // Summed in 64 bits and clamped, so a very rich owner stays at the largest int.
        owner->cash = engine::ClampToInt(std::int64_t{owner->cash} + amount);
        GameEventMgr::BroadcastNow(UpdateCashEvent(owner->roleId));
    }
    return amount;
}

void PlayerCardService::GetBombDuckTrapBaseFeeRange(int& minimum, int& maximum) {
    // The defaults are written first, so each early return below leaves a full range.
    minimum = DefaultMinFee;
    maximum = DefaultMaxFee;
    const std::string setting =
        ConfigMgr::Instance()->GetMisconfigStrValue(BombDuckTrapCashLimitConfigKey).value_or("");
    const auto parts = Split(setting, ",", EmptyItems::Keep);
    // It takes both numbers or neither. "50,90" gives 50 to 90; "50", "90,50" and "-1,5" leave 40
    // to 80. Empty parts are kept in the split, so "50,90," counts as three and is refused too.
    if (parts.size() != 2) return;
    const auto least = ParseInt(parts[0]), most = ParseInt(parts[1]);
    if (!least || !most || *least < 0 || *most < *least) return;
    minimum = *least;
    maximum = *most;
}

// Raises both ends by the same rule as the real fee, so that a range shown to the player agrees
// with the draw. After two uses the defaults become 240 to 280.
void PlayerCardService::GetBombDuckTrapFeeRange(int skillUseCount, int& minimum, int& maximum) {
    GetBombDuckTrapBaseFeeRange(minimum, maximum);
    minimum = Raised(minimum, skillUseCount);
    maximum = Raised(maximum, skillUseCount);
}

}  // namespace Zantor
