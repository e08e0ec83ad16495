// What the game and its roles say, and in which words: system prompts, roles' lines, turns, ways and cards.
#include <random>

#include "cards/PlayerCardService.h"
#include "engine/core/Clock.h"
#include "engine/core/EnumName.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"

namespace Zantor {

using namespace engine;

namespace {

void Run(const SoundMgr::Action& callback) {
    if (callback) callback();
}

bool IsBlank(const std::string& text) {
    return text.find_first_not_of(" \t\r\n") == std::string::npos;
}

// The folder of a player's role; empty without a role.
std::string SoundNameOf(const SoundMgr::Player& player) {
    // A missing player and a player without a role both end in the empty name, which the callers
    // take as a reason to skip the role's clip.
    const RoleItem* role = player ? player->RoleConfig() : nullptr;
    return role ? role->soundName : "";
}

// Whether the turn still stands where it stands now, for prompts that would be wrong later. With his piece in
// the hand a player is still on his way, until it stands elsewhere.
std::function<bool()> InThisStep() {
    // Without a game there is no turn to compare with. The empty function then means "no check",
    // and PlayRoundActionVoice and PlayRobotVoiceSequence test for it before they call it.
    if (!GameControlMgr::haveInstance()) return nullptr;
    const auto control = GameControlMgr::Instance();
    const auto player = control->CurPlayerData();
    // Player, place and step are kept as they are at this moment, while the control is asked anew
    // on every call.
    return [player, place = player ? player->curPos : 0, step = control->GetCurrentState()] {
        const auto control = GameControlMgr::Instance();
        const PlayGameProcedure now = control->GetCurrentState();
        // Taken at WaitMovePiece on place 5, the answer stays true at PickUpPiece on place 5 and
        // turns false on place 6. The reverse doesn't hold: taken at PickUpPiece, a later
        // WaitMovePiece counts as another step.
        return control->CurPlayerData() == player && (!player || player->curPos == place) &&
               (now == step ||
                (now == PlayGameProcedure::PickUpPiece && step == PlayGameProcedure::WaitMovePiece));
    };
}

VoicePriority GetRolePriority(RoleVoiceEvent voiceEvent) {
    switch (voiceEvent) {
        case RoleVoiceEvent::Bankruptcy:
        case RoleVoiceEvent::Victory:
            return VoicePriority::P0;
        case RoleVoiceEvent::TollCollect:
        case RoleVoiceEvent::TollPay:
            return VoicePriority::P2;
        case RoleVoiceEvent::LandBuy:
        case RoleVoiceEvent::RoundTips:
        case RoleVoiceEvent::Start:
            return VoicePriority::P5;
    }
    // Reached by any event the switch doesn't list, so a new one gets P6 until it has a case.
    return VoicePriority::P6;
}

}  // namespace

// What the game says.

void SoundMgr::PlaySystemVoice(SystemVoice voice, Action onComplete, std::function<bool()> canStart) {
    if (voice == SystemVoice::PleaseHoldPressed) {
        const std::int64_t now = Clock::Ticks();
        // The first prompt has no timestamp and always passes. One that comes too early is
        // dropped, yet its onComplete runs at once, so the caller isn't left waiting for a voice
        // that never starts.
        if (_lastPleaseHoldPressedTimestamp &&
            static_cast<double>(now - *_lastPleaseHoldPressedTimestamp) / Clock::TicksPerSecond <
                PleaseHoldPressedCooldownSeconds)
            return Run(onComplete);
        // Only a prompt that passes sets the time. Repeated early calls therefore don't prolong
        // the cooldown.
        _lastPleaseHoldPressedTimestamp = now;
    }
    auto request =
        std::make_shared<VoiceRequest>(GetSystemVoicePath(voice), VoicePriority::System, onComplete);
    request->CanStart = std::move(canStart);
    // The callback was copied into the request above, not moved, because it may be needed a second
    // time here: while devices are being bound, an interruption is given the same callback as the
    // completion.
    if (voice == SystemVoice::AllReady && IsBindingDevices()) request->OnInterrupted = onComplete;
    EnqueueVoice(std::move(request));
}

void SoundMgr::PlayDiceResultVoice(bool isExtraRound, bool isTwiceSameDice) {
    // An extra round takes precedence when both flags are set; with neither, nothing is said.
    if (isExtraRound)
        PlaySystemVoice(SystemVoice::DiceSame);
    else if (isTwiceSameDice)
        PlaySystemVoice(SystemVoice::DiceSameAgain);
}

// What roles say about what happens to them.

void SoundMgr::PlayRoleVoice(const Player& playerData, RoleVoiceEvent voiceEvent, Action onComplete,
                             int sameEventRoleCount) {
    PlayRoleVoiceInternal(SoundNameOf(playerData), voiceEvent, std::move(onComplete), sameEventRoleCount,
                          GetRolePriority(voiceEvent));
}

void SoundMgr::PlayRoleVoice(const std::string& roleName, RoleVoiceEvent voiceEvent, Action onComplete,
                             int sameEventRoleCount) {
    PlayRoleVoiceInternal(roleName, voiceEvent, std::move(onComplete), sameEventRoleCount,
                          GetRolePriority(voiceEvent));
}

void SoundMgr::PlayRequiredRoleVoice(const Player& playerData, RoleVoiceEvent voiceEvent, Action onComplete,
                                     int sameEventRoleCount) {
    // Differs from PlayRoleVoice in priority alone. The line is still skipped without a role or
    // when the event doesn't concern exactly one role.
    PlayRoleVoiceInternal(SoundNameOf(playerData), voiceEvent, std::move(onComplete), sameEventRoleCount,
                          VoicePriority::System);
}

void SoundMgr::PlayRoleVoiceInternal(const std::string& roleName, RoleVoiceEvent voiceEvent,
                                     Action onComplete, int sameEventRoleCount, VoicePriority priority) {
    // A count of 0 silences the line just as 2 does. The callback runs directly, since no request
    // will carry it.
    if (sameEventRoleCount != 1 || roleName.empty()) return Run(onComplete);
    if (voiceEvent == RoleVoiceEvent::Bankruptcy) RetireRolePaymentVoice(roleName);
    // That somebody can't pay is no news any more. The last one to fall is not called bankrupt.
    if (voiceEvent == RoleVoiceEvent::Bankruptcy || voiceEvent == RoleVoiceEvent::Victory)
        std::erase_if(voiceQueue,
                      [](const VoicePtr& voice) { return voice->Path == SoundPath::Systems::NoCanPass; });
    // Every pair of role and event has a shuffle state of its own. The key holds the name as it
    // was given, while the path is built from the normalized one.
    const std::string clip = GetShuffleClip(roleName + ":" + std::string(EnumName(voiceEvent)),
                                            SoundPath::Roles::GetEventSounds(roleName, voiceEvent));
    if (clip.empty()) return Run(onComplete);
    auto request = std::make_shared<VoiceRequest>(clip, priority, onComplete);
    request->MustComplete = voiceEvent == RoleVoiceEvent::RoundTips;
    if (voiceEvent == RoleVoiceEvent::Start && IsBindingDevices()) request->OnInterrupted = onComplete;
    EnqueueVoice(std::move(request));
}

void SoundMgr::PlayRolePassiveVoice(const Player& playerData) {
    const std::string role = SoundNameOf(playerData);
    if (!role.empty()) PlayRoleClip(role, "beidong");
}

void SoundMgr::PlayBombDuckTrapVoice() {
    // The folder is fixed, so no player is needed. The resulting path is
    // "Assets/Sounds/roles/dandanya/beidong_active.mp3".
    PlayRoleClip("dandanya", "beidong_active");
}

void SoundMgr::PlayRoleClip(const std::string& roleName, const std::string& clipName) {
    auto request =
        std::make_shared<VoiceRequest>(SoundPath::Roles::GetRoleSound(roleName, clipName), VoicePriority::P2);
    request->MustComplete = true;
    EnqueueVoice(std::move(request));
}

// Each clip of a pool is heard once before any is heard again. Empty for an empty pool.
std::string SoundMgr::GetShuffleClip(const std::string& key, const std::vector<std::string>& pool) {
    // Keeps empty pools away from Next, which takes the back of its queue without asking. The pool
    // counts only on the first call for a key; afterwards the stored container is used and a
    // different pool is ignored.
    if (pool.empty()) return "";
    return shuffleContainers.try_emplace(key, ShuffleContainer{pool, {}}).first->second.Next();
}

std::string SoundMgr::ShuffleContainer::Next() {
    if (queue.empty()) {
        // The game's own chance stays as it is, whoever speaks.
        static RandomGenerator chance(std::random_device{}());
        // The queue is refilled from the untouched clips. With A, B and C, three calls give each
        // once and the fourth starts a new round, which may open with the clip that closed the
        // last one.
        queue = clips;
        chance.Shuffle(queue);
    }
    std::string clip = std::move(queue.back());
    queue.pop_back();
    return clip;
}

// Whose turn it is.

void SoundMgr::PlayRoundActionVoice(const Player& playerData, bool canUseCard, Action onComplete) {
    const int roleId = playerData ? playerData->roleId : 0;
    LogInfo("[回合语音] 角色{0}，开始角色提示和操作提示", roleId);
    // Who has thrown the dice already isn't told to throw them.
    const auto isAsked = [isNow = InThisStep()] { return (!isNow || isNow()) && !IsRoleSpeaking(); };
    const auto enqueue = [this, onComplete, isAsked](const std::string& path, Action next) {
        auto request = std::make_shared<VoiceRequest>(path, VoicePriority::System, std::move(next));
        request->IsRoundActionVoice = request->MustComplete = true;
        request->CanStart = isAsked;
        // Both requests carry this, so the caller hears back whichever of the two is cut off.
        request->OnInterrupted = onComplete;
        EnqueueVoice(std::move(request));
    };
    const std::string role = SoundNameOf(playerData);
    const SystemVoice action = canUseCard ? SystemVoice::PleaseUseCard : SystemVoice::PleaseThrowDice1;
    // The second prompt is queued only from the completion of the first. Without a role the first
    // has an empty path, and the second still hangs on its completion. The lambdas copy what they
    // use, as they run after this method has returned.
    enqueue(role.empty() ? "" : SoundPath::Roles::GetRoleNameSound(role), [=] {
        enqueue(GetSystemVoicePath(action), [=] {
            LogInfo("[回合语音] 角色{0}，整段播放完成", roleId);
            InvokeVoiceCallback(onComplete);
        });
    });
}

void SoundMgr::PlayRoundTipsVoice(const Player& playerData, Action onStarted, Action onComplete) {
    const std::string role = SoundNameOf(playerData);
    // The key has the same form as in PlayRoleVoiceInternal, role and event joined by a colon. A
    // missing role doesn't return early here: the request is queued with an empty path and keeps
    // both callbacks.
    const std::string clip =
        role.empty() ? ""
                     : GetShuffleClip(role + ":RoundTips",
                                      SoundPath::Roles::GetEventSounds(role, RoleVoiceEvent::RoundTips));
    auto request = std::make_shared<VoiceRequest>(clip, VoicePriority::System, std::move(onComplete));
    request->OnStarted = std::move(onStarted);
    request->MustComplete = true;
    EnqueueVoice(std::move(request));
}

void SoundMgr::PlayRequiredRoleNameVoice(const Player& playerData, Action onComplete) {
    const std::string role = SoundNameOf(playerData);
    if (role.empty()) return Run(onComplete);
    EnqueueVoice(std::make_shared<VoiceRequest>(SoundPath::Roles::GetRoleNameSound(role),
                                                VoicePriority::System, std::move(onComplete)));
}

void SoundMgr::PlayRobotRoundVoice(const Player& player) {
    const std::string role = SoundNameOf(player);
    // IsBlank also turns away a name made of spaces, which a test for empty would let through.
    if (!IsBlank(role))
        PlayRobotVoiceSequence({SoundPath::Roles::GetRoleNameSound(role), SoundPath::Systems::RobotRound});
}

void SoundMgr::PlayRobotGotoVoice(const Player& player, const std::string& plotSound) {
    const std::string role = SoundNameOf(player);
    // A blank square name becomes an empty path, which the sequence steps over. InThisStep is
    // taken now, before the name is spoken, so it can tell later whether the bot has moved.
    if (!IsBlank(role))
        PlayRobotVoiceSequence({SoundPath::Roles::GetRoleNameSound(role), SoundPath::Systems::RobotGoto,
                                IsBlank(plotSound) ? "" : SoundPath::Plots::GetPlotSound(plotSound)},
                               InThisStep());
}

// A bot moves faster than one can say it. Once it has arrived, who and where are enough, and who alone if
// somebody has more to say about it.
void SoundMgr::PlayRobotVoiceSequence(std::vector<std::string> paths, std::function<bool()> isOnTheWay,
                                      std::size_t index) {
    while (index < paths.size() && paths[index].empty()) ++index;
    // Asked when the name has finished, not when the sequence was made. For name, RobotGoto and
    // square, a bot that has arrived goes from index 1 to index 2, and the square's name follows
    // directly.
    if (index < paths.size() && paths[index] == SoundPath::Systems::RobotGoto && isOnTheWay &&
        !isOnTheWay()) {
        // Others are waiting to speak, so the rest of the sequence is given up.
        if (!voiceQueue.empty()) return;
        ++index;
    }
    if (index >= paths.size()) return;
    // Only one part is queued at a time, and its completion queues the next. That is what lets the
    // test above see the state of the game between two parts.
    auto request = std::make_shared<VoiceRequest>(paths[index], VoicePriority::System, [=, this] {
        PlayRobotVoiceSequence(paths, isOnTheWay, index + 1);
    });
    request->MustComplete = true;
    // Marks every part of a sequence about moving, the name included. The round announcement
    // passes no function and stays unmarked.
    request->IsGotoVoice = isOnTheWay != nullptr;
    EnqueueVoice(std::move(request));
}

// Where to go. Nobody is sent to where he stands already.

void SoundMgr::PlayGotoVoice(const std::string& plotSound, bool goto2, Action onComplete) {
    const auto enqueue = [this, onComplete](const std::string& path, std::function<bool()> canStart,
                                            Action next) {
        auto request = std::make_shared<VoiceRequest>(path, VoicePriority::System, std::move(next));
        request->IsGotoVoice = request->MustComplete = true;
        request->CanStart = std::move(canStart);
        // onComplete may be empty; wrapped in Run it can be called regardless.
        request->OnInterrupted = [onComplete] { Run(onComplete); };
        EnqueueVoice(std::move(request));
    };
    // Only the opening phrase depends on the step. Once it has been said the square's name follows
    // without a condition, so the sentence isn't left half spoken because the turn moved on.
    enqueue(GetSystemVoicePath(goto2 ? SystemVoice::Goto2 : SystemVoice::Goto), InThisStep(), [=] {
        if (plotSound.empty()) return Run(onComplete);
        enqueue(SoundPath::Plots::GetPlotSound(plotSound), nullptr, onComplete);
    });
}

void SoundMgr::CancelGotoVoice() {
    // MustComplete protects a request, and both PlayGotoVoice and PlayRobotVoiceSequence set it.
    // Their voices are passed over here for as long as it stays set.
    const auto isCut = [](const VoicePtr& voice) { return voice->IsGotoVoice && !voice->MustComplete; };
    // The queue is cleared before the current voice is stopped, so that none of these is left to
    // follow it.
    const auto removed = std::erase_if(voiceQueue, isCut);
    const bool stopped = currentVoice && isCut(currentVoice);
    if (stopped) StopCurrentVoice(false);
    if (stopped || removed)
        LogInfo("[选点移动] 清理前往语音：停止当前={0}，移除排队={1}", stopped, static_cast<int>(removed));
}

void SoundMgr::PlayPlotNameSound(const std::string& plotSound, Action onComplete) {
    // An empty name would otherwise become the path of a file called ".mp3".
    if (plotSound.empty()) return Run(onComplete);
    // Goes through PlaySound and not through the voice queue, so it has no priority and doesn't
    // wait its turn there.
    PlaySound(SoundPath::Plots::GetPlotSound(plotSound), 1, std::move(onComplete));
}

// Cards.

void SoundMgr::PlayCardUseVoice(const Player& player, const CardItem* card) {
    // Cleared before the checks below, so an early return can't leave the flag of an earlier card
    // standing.
    if (player) player->CardService().CardUseVoiceRequested = false;
    const std::string role = SoundNameOf(player);
    if (!card || IsBlank(card->useSound) || role.empty()) return;
    // The blank test above guarantees that both searches find something. For "  use1 " the start
    // is 2 and the last letter is at 5, which makes 5 - 2 + 1 = 4 characters.
    const std::size_t start = card->useSound.find_first_not_of(" \t\r\n");
    const std::string clip =
        card->useSound.substr(start, card->useSound.find_last_not_of(" \t\r\n") - start + 1);
    auto request =
        std::make_shared<VoiceRequest>(SoundPath::Roles::GetRoleCardSound(role, clip), VoicePriority::P4);
    request->MustComplete = request->IsCardUseVoice = true;
    // A role name was found, so player can't be null here. The flag takes the answer of
    // EnqueueVoice and not merely the fact that a voice was asked for.
    player->CardService().CardUseVoiceRequested = EnqueueVoice(std::move(request));
}

void SoundMgr::PlayRoleCardVoice(const Player& playerData, const std::vector<std::string>& clipNames,
                                 const std::string& fallbackPath, Action onComplete) {
    std::vector<std::string> paths;
    if (const std::string role = SoundNameOf(playerData); !role.empty())
        paths = SoundPath::Roles::GetRoleCardSounds(role, clipNames);
    // No role, or nothing but empty clip names, leaves nothing to try, so the fallback is queued
    // without starting a routine.
    if (paths.empty())
        PlayCardVoice(fallbackPath, std::move(onComplete));
    else
        StartRoutine(PlayFirstAvailableRoleCardVoice(std::move(paths), fallbackPath, std::move(onComplete)));
}

void SoundMgr::PlayCardVoice(const std::string& path, Action onComplete) {
    if (path.empty()) return Run(onComplete);
    EnqueueVoice(std::make_shared<VoiceRequest>(path, VoicePriority::P4, std::move(onComplete)));
}

}  // namespace Zantor
