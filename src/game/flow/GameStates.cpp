#include "game/flow/GameStates.h"

#include "foundation/CoroutineCaller.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"

namespace Zantor {
namespace {

constexpr double LongestVoice = 15;  // seconds

engine::Routine Later(double seconds, std::function<void()> action) {
    co_await engine::Seconds(seconds);
    action();
}

}  // namespace

GameControlMgr& Control() {
    return *GameControlMgr::Instance();
}

std::shared_ptr<PlayerData> CurrentPlayer() {
    return Control().CurPlayerData();
}

PlayerMovementService& CurrentMovement() {
    return CurrentPlayer()->MovementService();
}

void AfterVoice(const std::function<void(std::function<void()>)>& say, std::function<void()> goOn) {
    const auto once = [goOn = std::make_shared<std::function<void()>>(std::move(goOn)),
                       version = Control().BotStateVersion()] {
        if (const auto action = std::exchange(*goOn, nullptr);
            action && Control().BotStateVersion() == version)
            action();
    };
    const auto limit = CoroutineCaller::Instance()->Call(Later(LongestVoice, once));
    say([once, limit] {
        limit.Stop();
        once();
    });
}

}  // namespace Zantor
