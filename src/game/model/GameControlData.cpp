#include "game/model/GameControlData.h"

#include "engine/core/Lists.h"
#include "foundation/config/ConfigMgr.h"

namespace Zantor {

void GameControlData::Reset() {
    GameControlData fresh;
    fresh.playGameProcedure = playGameProcedure;
    fresh.diceIds = std::move(diceIds);
    fresh.bankruptBombDuckSkillUseCount = bankruptBombDuckSkillUseCount;
    fresh.robotCount = 0;
    fresh.curRate = ConfigMgr::Instance()->GetMisconfigIntValue("startRate");
    fresh.priceIndex = 100;
    *this = std::move(fresh);
}

bool GameControlData::CanTriggerRandomEvent(const RandomEvent* event) const {
    return event && (!event->noRepeat || !engine::Contains(occurredNoRepeatEventIds, event->id));
}

void GameControlData::RecordNoRepeatEvent(const RandomEvent* event) {
    if (event && event->noRepeat) engine::AddOnce(occurredNoRepeatEventIds, event->id);
}

}  // namespace Zantor
