// What stands in a piece's way: pets, roadblocks and trip wires, and the wall that sends it back.
#include <algorithm>
#include <cmath>

#include "foundation/sound/SoundMgr.h"
#include "game/model/PlayerData.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Finally;
using engine::LogInfo;
using engine::Routine;
using engine::Seconds;
using Path = LedColorPalette::Path;
using Squares = LedSequenceRunner::Squares;

namespace {

constexpr RGBColor Off = LedColorPalette::Off;

constexpr int LuZhangIdleBlinkMs = 720, LuZhangBlinkDutyPct = 45, LuZhangBlinkMs = 180;
constexpr RGBColor LuZhangSideColor = {24, 20, 61}, LuZhangIdleColor = {255, 0, 0};
constexpr RGBColor LuZhangBrokenSideColor = {89, 10, 10};

constexpr RGBColor ReturnWallIdleColor = {255, 0, 0}, ReturnWallRippleColor = {33, 133, 166};
constexpr RGBColor ReturnWallConfirmColor = {240, 208, 255}, ReturnWallTrailColor = {34, 15, 71};
constexpr RGBColor ReturnWallFinalColor = {89, 89, 89};

void SetGate(int square, RGBColor center, RGBColor sides) {
    LedAppEffectRunner::Instance().SetMany({{LedAddressing::PathLed(square - 1), sides},
                                            {LedAddressing::PathLed(square), center},
                                            {LedAddressing::PathLed(square + 1), sides}});
}

Squares WithGate(Squares squares, int square) {
    for (const int each : {square, square - 1, square + 1}) squares.push_back(each);
    return squares;
}

}  // namespace

// --- Pets

// Gives the square back to the board's state as soon as nobody else has it.
void LedSequenceRunner::RefreshPetBarrierSquare(int square) {
    if (square < 0) return;
    square = LedAddressing::NormalizeSquare(square);
    PendingPetLightRestores.insert(square);
    if (OthersHaveSquares() ||
        LedBoardEffectAdapter::Instance().IsLedAnimated(LedAddressing::PathLed(square))) {
        return;
    }
    PendingPetLightRestores.erase(square);
    RestorePlotAndPropertyStateBySquare(square);
    RefreshActiveCurrentPositionBreath(GetPlotDataBySquare(square));
}

Routine LedSequenceRunner::PetBarrierHit(int square) {
    const Finally release = TakeSquares({square});
    const Finally refresh([square] { RefreshPetBarrierSquare(square); });
    co_await SquareBlink("宠物截停", square, Path::WarningRed, Off, 180, 50, 2, true);
}

Routine LedSequenceRunner::PetBarrierFollow(int fromSquare, int targetSquare, bool clockwise,
                                            int ownerMoveSteps) {
    constexpr int AllSquares = LedAddressing::SquareCount, MinBrightness = 30;
    if (AmbientPositionLightsSuppressed()) co_return;
    fromSquare = LedAddressing::NormalizeSquare(fromSquare);
    targetSquare = LedAddressing::NormalizeSquare(targetSquare);
    int distance = GetPathCount(fromSquare, targetSquare, clockwise) - 1;
    // An owner who went round the board takes his pet all the way.
    if (distance < ownerMoveSteps) distance = ownerMoveSteps - (ownerMoveSteps - distance) % AllSquares;
    if (distance == 0) {
        RefreshPetBarrierSquare(targetSquare);
        co_return;
    }

    const int count = distance + 1;
    const int speedMs = std::clamp(20 * static_cast<int>(std::nearbyint(600.0 / count / 20)), 20, 60);
    const Finally giveBack([=] {
        PetBarrierFollowActive = false;
        ReleasePetPath(fromSquare, std::min(count, AllSquares), clockwise);
    });
    PetBarrierFollowActive = true;
    LogInfo("[灯效][宠物跟随] {0}→{1}，红色扩展，{2}毫秒/格", fromSquare, targetSquare, speedMs);
    for (int done = 0; done < count; done += AllSquares) {
        const int length = std::min(count - done, AllSquares);
        const LedEffects run(LedEffect(LedBoardEffectAdapter::Instance().StartExpandPath(
            LedAddressing::StepSquare(fromSquare, done, clockwise), length, Path::WarningRed, speedMs,
            clockwise, 1, true, MinBrightness)));
        co_await Seconds(static_cast<float>(length * speedMs) / 1000 + 0.06f);
    }
}

// Whoever has taken the squares meanwhile finds his own colours there; the pet's follow when he is done.
void LedSequenceRunner::ReleasePetPath(int startSquare, int count, bool clockwise) {
    const bool suppressed = AmbientPositionLightsSuppressed();
    LedColors resting;
    Leds taken;
    for (int i = 0; i < count; ++i) {
        const int square = LedAddressing::StepSquare(startSquare, i, clockwise);
        const int led = LedAddressing::PathLed(square);
        PendingPetLightRestores.insert(square);
        if (LedBoardEffectAdapter::Instance().IsLedAnimated(led)) continue;
        if (suppressed) {
            taken.push_back(led);
            continue;
        }
        AddRestoredPathColor(resting, square);
        PendingPetLightRestores.erase(square);
    }
    LedAppEffectRunner::Instance().SetMany(resting);
    LedAppEffectRunner::Instance().RestoreKnownColors(taken);
}

// --- Roadblocks and trip wires: a gate rises on the square, and breaks when somebody runs into it.

Routine LedSequenceRunner::UseLuZhangCard(Player player) {
    if (player) co_await LuZhangCard(player->curPos);
}

Routine LedSequenceRunner::LuZhangCard(int square) {
    square = LedAddressing::NormalizeSquare(square);
    LogInfo("[Lighting][LuZhang demo25] start square={0}", square);
    const Finally alone = HideAmbientLights(WithGate({}, square));
    const Finally restore([square] { ClearPathSquares(WithGate({}, square)); });
    co_await FlashPathLed(square, Path::WarningRed, 2, 0.1f, 0.08f);

    SetGate(square, Path::BarrierBluePurple, LuZhangSideColor);
    co_await Seconds(0.18);
    SetPathSquares({square}, Path::PurpleWhite);
    co_await Seconds(0.12);
    SetGate(square, Path::BarrierBluePurple, LuZhangSideColor);
    co_await Seconds(0.25);
    SetPathSquares(GetNeighbours(square), Off);

    const LedEffects blink(LedEffect(LedBoardEffectAdapter::Instance().StartBlink(
        square, Path::BarrierBluePurple, LuZhangIdleColor, LuZhangIdleBlinkMs, LuZhangBlinkDutyPct, 2)));
    co_await Seconds(EstimateBlinkSeconds(LuZhangIdleBlinkMs, 2));
}

Routine LedSequenceRunner::LuZhangTrigger(int startSquare, int square, bool clockwise, Action onComplete) {
    startSquare = LedAddressing::NormalizeSquare(startSquare);
    square = LedAddressing::NormalizeSquare(square);
    const int approach = LedAddressing::StepSquare(square, 1, !clockwise);
    const Squares path = GetPathSquares(startSquare, approach, clockwise);
    LogInfo("[Lighting][LuZhang demo25 trigger] start={0}, wall={1}, approach={2}, clockwise={3}",
            startSquare, square, approach, clockwise);
    const Finally release = TakeSquares({square}), alone = HideAmbientLights(WithGate(path, square));
    Finally restore([=] { ClearPathSquares(WithGate(path, square)); });
    co_await PlayTrapApproach("LuZhang", startSquare, approach, static_cast<int>(path.size()), clockwise);

    LedEffects blink(LedEffect(LedBoardEffectAdapter::Instance().StartBlink(
        square, Path::WarningRed, Path::BarrierBluePurple, LuZhangBlinkMs, 50, 3)));
    co_await Seconds(EstimateBlinkSeconds(LuZhangBlinkMs, 3));
    blink.Stop();
    SetGate(square, Path::PurpleWhite, LuZhangBrokenSideColor);
    co_await Seconds(0.14);
    SetPathSquares({square}, Path::WarningRed);
    co_await Seconds(0.1);
    restore.Run();
    if (onComplete) onComplete();
}

Routine LedSequenceRunner::PlayTrapApproach(std::string effectName, int startSquare, int approachSquare,
                                            int pathCount, bool clockwise) {
    constexpr int StepMs = 90, MinBrightness = 8;
    LogInfo("[灯效][{0}] 标准移动 start=#{1}, approach=#{2}, pathCount={3}, clockwise={4}", effectName,
            startSquare, approachSquare, pathCount, clockwise);
    LedEffects move(PathExpand(effectName + " standard move", startSquare, pathCount, clockwise, Path::Move,
                               StepMs, 1, true, MinBrightness));
    co_await Seconds(EstimateExpandSeconds(pathCount, StepMs, 1));
    move.Stop();
    SoundMgr::Instance()->PlaySound("Assets/Sounds/cards/luzhang2.mp3");
    SetPathSquares({approachSquare}, Path::Move);
    co_await Seconds(0.12);
}

// --- The wall that sends a piece back. No card asks for it now.

Routine LedSequenceRunner::ReturnWallUseCard(int square) {
    constexpr int RiseSteps = 5;
    square = LedAddressing::NormalizeSquare(square);
    LogInfo("[灯效][回退墙] 使用 位置={0}", square);
    const Finally restore([square] { ClearPathSquares(WithGate({}, square)); });
    co_await FlashPathLed(square, Path::BarrierBluePurple, 2, 0.12f, 0.08f);
    for (int step = 0; step < RiseSteps; ++step) {
        const float height = static_cast<float>(step) / (RiseSteps - 1);
        SetPathSquares({square}, LedColorPalette::Lerp(ReturnWallIdleColor, Path::RippleCyanBlue, height));
        co_await Seconds(0.08);
    }
    SetPathSquares({square}, Path::White);
    co_await Seconds(0.1);
    SetGate(square, Path::RippleCyanBlue, ReturnWallRippleColor);
    co_await Seconds(0.15);
    LogInfo("[灯效][回退墙] 使用结束");
}

// The piece's last square keeps a dim light.
Routine LedSequenceRunner::ReturnWallTrigger(int startSquare, int wallSquare, int finalSquare, bool clockwise,
                                             Action onComplete) {
    startSquare = LedAddressing::NormalizeSquare(startSquare);
    wallSquare = LedAddressing::NormalizeSquare(wallSquare);
    finalSquare = LedAddressing::NormalizeSquare(finalSquare);
    const int approach = LedAddressing::StepSquare(wallSquare, 1, !clockwise);
    const Squares path = GetPathSquares(startSquare, approach, clockwise);
    LogInfo("[灯效][回退墙] 触发 start=#{0}, wall=#{1}, approach=#{2}, final=#{3}, clockwise={4}",
            startSquare, wallSquare, approach, finalSquare, clockwise);
    Finally restore([=] { ClearPathSquares(WithGate(path, wallSquare)); });
    co_await PlayTrapApproach("ReturnWall", startSquare, approach, static_cast<int>(path.size()), clockwise);

    co_await FlashPathLed(wallSquare, Path::White, 2, 0.08f, 0.06f);
    SetGate(wallSquare, Path::White, ReturnWallRippleColor);
    co_await Seconds(0.12);
    SetPathSquares(GetNeighbours(wallSquare), Off);
    for (const RGBColor color : {Path::White, Path::BarrierBluePurple, Path::SpacePurple}) {
        SetPathSquares({wallSquare}, color);
        co_await Seconds(0.25 / 3);
    }
    if (wallSquare != finalSquare)
        co_await PlayReboundPath(GetPathSquares(wallSquare, finalSquare, !clockwise));
    co_await FlashPathLed(finalSquare, ReturnWallConfirmColor, 2, 0.18f, 0.12f);
    restore.Run();
    SetPathSquares({finalSquare}, ReturnWallFinalColor);
    LogInfo("[灯效][回退墙] 触发结束");
    if (onComplete) onComplete();
}

Routine LedSequenceRunner::PlayReboundPath(Squares path) {
    if (path.empty()) co_return;
    LogInfo("[灯效][回退墙] 回弹路径 [{0}]", JoinSquares(path, " -> "));
    const Finally restore([path] { SetPathSquares(path, Off); });
    for (std::size_t i = 0; i < path.size(); ++i) {
        LedColors colors{{path[i], i % 2 == 0 ? Path::RippleCyanBlue : Path::SpacePurple}};
        if (i >= 1) colors.emplace_back(path[i - 1], ReturnWallTrailColor);
        if (i >= 2) AddRestoredPathColor(colors, path[i - 2]);
        LedAppEffectRunner::Instance().SetMany(colors);
        co_await Seconds(0.12);
    }
    co_await Seconds(0.15);
}

}  // namespace Zantor
