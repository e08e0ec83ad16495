// A street is destroyed: by the meteor of a card, whose panel keeps the time, or in six stages of its own.
#include <algorithm>

#include "engine/core/Lists.h"
#include "game/model/PlayerData.h"
#include "game/model/PlotData.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/engine/LedEffect.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Finally;
using engine::LogInfo;
using engine::Routine;
using engine::Seconds;
using Path = LedColorPalette::Path;

namespace {

constexpr RGBColor Off = LedColorPalette::Off;

constexpr RGBColor MeteorOrange = {255, 96, 12};
constexpr int MeteorWidth = 5, MeteorTickMs = 20, MeteorFadeSteps = 6;
constexpr float MeteorStreetBrightness = 0.18f, MeteorFlashSeconds = 0.1f;

constexpr RGBColor StreetDestroyUltPurple = {122, 31, 255};
constexpr RGBColor StreetDestroyDarkRed = Path::DamageDarkRed;
constexpr RGBColor StreetDestroyBoundaryPurpleRed = {192, 32, 128};
constexpr RGBColor StreetDestroyDustGrayWhite = Path::RuinGrayWhite;
constexpr RGBColor StreetDestroyRestIceBlue = Path::IceBlue;
constexpr int StreetDestroyCasterBreathMs = 500, StreetDestroyCasterMinBrightness = 30;
constexpr double StreetDestroyCasterChargeSeconds = 1;
constexpr float StreetDestroyCasterRedOnSeconds = 0.15f, StreetDestroyCasterRedOffSeconds = 0.08f;
constexpr double StreetDestroyLockHoldSeconds = 0.3, StreetDestroyScanStepSeconds = 0.09;
constexpr double StreetDestroyScanGhostSeconds = 0.15;
constexpr double StreetDestroyTargetFlashOnSeconds = 0.1, StreetDestroyTargetFlashOffSeconds = 0.08;
constexpr double StreetDestroyBoundaryOnSeconds = 0.2, StreetDestroyBoundaryOffSeconds = 0.1;
constexpr double StreetDestroyDustOnSeconds = 0.16, StreetDestroyDustOffSeconds = 0.12;
constexpr double StreetDestroyPlayerHitOnSeconds = 0.12, StreetDestroyPlayerHitOffSeconds = 0.08;
constexpr double StreetDestroyPlayerIceHoldSeconds = 0.3;
constexpr double StreetDestroyRestPulseOnSeconds = 0.16, StreetDestroyRestPulseDarkSeconds = 0.12;
constexpr double StreetDestroyConfirmOnSeconds = 0.18, StreetDestroyConfirmOffSeconds = 0.12;

RGBColor Scale(RGBColor color, float brightness) {
    return LedColorPalette::Scale(color, brightness);
}

}  // namespace

LedSequenceRunner::Plots LedSequenceRunner::NormalizeStreetDestroyPlots(const Plots& plots) {
    std::map<int, Plot> bySquare;
    for (const auto& plot : plots) {
        if (plot) bySquare.emplace(LedAddressing::NormalizeSquare(plot->id), plot);
    }
    Plots street;
    for (const auto& [square, plot] : bySquare) street.push_back(plot);
    return street;
}

// --- The meteor flies from the caster to the middle of the street.

Routine LedSequenceRunner::MeteorCard(const MeteorAnimation* animation, int casterSquare, Plots street,
                                      bool clockwise) {
    const Squares squares = GetPlotSquares(NormalizeStreetDestroyPlots(street));
    if (squares.empty()) co_return;
    const int pathCount = GetPathCount(casterSquare, squares[squares.size() / 2], clockwise);
    const auto restorePath = [=] { RestorePlotAndPropertyStatesByPath(casterSquare, pathCount, clockwise); };
    const Finally restore([=] {
        restorePath();
        RestorePlotAndPropertyStatesBySquares(squares);
    });
    LedEffects meteor;
    const auto reaches = [animation](float time) {
        return engine::Until(
            [=] { return !animation->IsPlaying() || animation->PresentationTime() >= time; });
    };

    SetPathSquares(squares, Scale(MeteorOrange, MeteorStreetBrightness));
    co_await reaches(animation->SpawnTime);
    if (!animation->IsPlaying()) co_return;
    const float flight = std::max(animation->ImpactTime - animation->SpawnTime, 0.02f);
    const int ticks = static_cast<int>(flight * 1000 / static_cast<float>(pathCount) / MeteorTickMs);
    meteor.Add(LedBoardEffectAdapter::Instance().StartMarqueePath(casterSquare, pathCount, MeteorOrange,
                                                                  MeteorTickMs * std::max(1, ticks), 0,
                                                                  MeteorWidth, clockwise, 1, true));
    co_await reaches(animation->ImpactTime);
    meteor.Stop();
    restorePath();
    if (!animation->IsPlaying()) co_return;

    SetPathSquares(squares, Path::White);
    co_await reaches(animation->ImpactTime + MeteorFlashSeconds);
    if (!animation->IsPlaying()) co_return;
    SetPathSquares(squares, MeteorOrange);
    co_await reaches(animation->FadeTime);
    const float fade = animation->PresentationDuration - animation->FadeTime;
    for (int i = 0; i < MeteorFadeSteps && animation->IsPlaying(); ++i) {
        SetPathSquares(squares,
                       Scale(MeteorOrange, static_cast<float>(MeteorFadeSteps - i) / MeteorFadeSteps));
        co_await reaches(animation->FadeTime + fade * static_cast<float>(i + 1) / MeteorFadeSteps);
    }
}

// --- Without an animation.

LedSequenceRunner::Squares LedSequenceRunner::GetStreetDestroyAffectedPlayerSquares(
    const Players& players, const Squares& streetSquares) {
    Squares squares;
    for (const auto& player : players) {
        const int square = player ? LedAddressing::NormalizeSquare(player->curPos) : -1;
        if (engine::Contains(streetSquares, square)) engine::AddOnce(squares, square);
    }
    return squares;
}

Routine LedSequenceRunner::PropertyStreetDestroy(int casterRoleId, int casterSquare, Plots street,
                                                 Players affectedPlayers, bool clockwise) {
    const Squares streetSquares = GetPlotSquares(NormalizeStreetDestroyPlots(street));
    if (streetSquares.empty()) {
        engine::LogWarning("[Lighting][StreetDestroy demo49] skipped: no street plots.");
        co_return;
    }
    casterSquare = LedAddressing::NormalizeSquare(casterSquare);
    const Squares affected = GetStreetDestroyAffectedPlayerSquares(affectedPlayers, streetSquares);
    const Squares scanPath = GetPathSquares(casterSquare, streetSquares.back(), clockwise);
    const Squares boundary = GetUniqueSquares({streetSquares.front() - 1, streetSquares.back() + 1});
    Squares used{casterSquare};
    for (const Squares* list : {&scanPath, &streetSquares, &boundary})
        used.insert(used.end(), list->begin(), list->end());
    used = GetUniqueSquares(used);
    const Finally restore([used] { ClearPathSquares(used); });
    LogInfo("[Lighting][StreetDestroy demo49] start casterRole={0}, caster={1}, street=[{2}], affected=[{3}]",
            casterRoleId, casterSquare, JoinSquares(streetSquares), JoinSquares(affected));

    co_await StreetDestroyCasterCharge(casterSquare);
    co_await StreetDestroyStreetLock(casterSquare, streetSquares, scanPath);
    co_await StreetDestroyBoundarySeal(streetSquares, boundary);
    co_await StreetDestroyDust(streetSquares);
    if (!affected.empty()) co_await StreetDestroyPlayerRestPulse(affected);
    co_await StreetDestroyZeroConfirm(streetSquares);
    LogInfo("[Lighting][StreetDestroy demo49] complete");
}

Routine LedSequenceRunner::StreetDestroyCasterCharge(int casterSquare) {
    LedEffects breath(LedEffect(LedBoardEffectAdapter::Instance().StartBreath(
        casterSquare, StreetDestroyUltPurple, StreetDestroyCasterBreathMs,
        StreetDestroyCasterMinBrightness)));
    co_await Seconds(StreetDestroyCasterChargeSeconds);
    breath.Stop();
    RestorePathSquare(casterSquare);
    co_await Seconds(0.05);
    co_await FlashPathLed(casterSquare, StreetDestroyDarkRed, 2, StreetDestroyCasterRedOnSeconds,
                          StreetDestroyCasterRedOffSeconds);
}

// A bright head with a dim ghost runs to the end of the street.
Routine LedSequenceRunner::StreetDestroyStreetLock(int casterSquare, Squares streetSquares,
                                                   Squares scanPath) {
    SetPathSquares(streetSquares, Scale(StreetDestroyDarkRed, 0.4f));
    co_await Seconds(StreetDestroyLockHoldSeconds);
    for (std::size_t i = 0; i < scanPath.size(); ++i) {
        LedColors colors{{LedAddressing::PathLed(scanPath[i]), StreetDestroyUltPurple}};
        if (i >= 1)
            colors.push_back({LedAddressing::PathLed(scanPath[i - 1]), Scale(StreetDestroyUltPurple, 0.24f)});
        if (i >= 2 && !engine::Contains(streetSquares, scanPath[i - 2]))
            AddRestoredPathColor(colors, scanPath[i - 2]);
        LedAppEffectRunner::Instance().SetMany(colors);
        co_await Seconds(StreetDestroyScanStepSeconds);
    }
    co_await Seconds(StreetDestroyScanGhostSeconds);
    scanPath.push_back(casterSquare);
    std::erase_if(scanPath, [&](int square) { return engine::Contains(streetSquares, square); });
    ClearPathSquares(scanPath);
    for (int i = 0; i < 3; ++i) {
        SetPathSquares(streetSquares, StreetDestroyDarkRed);
        co_await Seconds(StreetDestroyTargetFlashOnSeconds);
        SetPathSquares(streetSquares, Off);
        co_await Seconds(StreetDestroyTargetFlashOffSeconds);
    }
    SetPathSquares(streetSquares, Scale(StreetDestroyDarkRed, 0.4f));
}

Routine LedSequenceRunner::StreetDestroyBoundarySeal(Squares streetSquares, Squares boundarySquares) {
    for (const double pause : {StreetDestroyBoundaryOffSeconds, 0.02}) {
        LedColors colors;
        for (const int square : streetSquares)
            colors.push_back({LedAddressing::PathLed(square), Scale(StreetDestroyDarkRed, 0.35f)});
        for (const int square : boundarySquares)
            colors.push_back({LedAddressing::PathLed(square), StreetDestroyBoundaryPurpleRed});
        LedAppEffectRunner::Instance().SetMany(colors);
        co_await Seconds(StreetDestroyBoundaryOnSeconds);
        ClearPathSquares(boundarySquares);
        co_await Seconds(pause);
    }
}

Routine LedSequenceRunner::StreetDestroyDust(Squares streetSquares) {
    for (int i = 0; i < 3; ++i) {
        SetPathSquares(streetSquares, Scale(StreetDestroyDustGrayWhite, 0.45f));
        co_await Seconds(StreetDestroyDustOnSeconds);
        SetPathSquares(streetSquares, Off);
        co_await Seconds(StreetDestroyDustOffSeconds);
    }
    SetPathSquares(streetSquares, Scale(StreetDestroyDarkRed, 0.35f));
}

Routine LedSequenceRunner::StreetDestroyPlayerRestPulse(Squares affectedPlayerSquares) {
    SetPathSquares(affectedPlayerSquares, Path::White);
    co_await Seconds(StreetDestroyPlayerHitOnSeconds);
    SetPathSquares(affectedPlayerSquares, Off);
    co_await Seconds(StreetDestroyPlayerHitOffSeconds);
    SetPathSquares(affectedPlayerSquares, StreetDestroyRestIceBlue);
    co_await Seconds(StreetDestroyPlayerIceHoldSeconds);
    for (int i = 0; i < 3; ++i) {
        SetPathSquares(affectedPlayerSquares, StreetDestroyRestIceBlue);
        co_await Seconds(StreetDestroyRestPulseOnSeconds);
        SetPathSquares(affectedPlayerSquares, Scale(StreetDestroyRestIceBlue, 0.2f));
        co_await Seconds(StreetDestroyRestPulseDarkSeconds);
    }
}

Routine LedSequenceRunner::StreetDestroyZeroConfirm(Squares streetSquares) {
    for (int i = 0; i < 2; ++i) {
        SetPathSquares(streetSquares, StreetDestroyDarkRed);
        co_await Seconds(StreetDestroyConfirmOnSeconds);
        SetPathSquares(streetSquares, Scale(StreetDestroyDarkRed, 0.18f));
        co_await Seconds(StreetDestroyConfirmOffSeconds);
    }
    for (const float dust : {0.45f, 0.28f, 0.12f, 0.0f}) {
        SetPathSquares(streetSquares, Scale(StreetDestroyDustGrayWhite, dust));
        co_await Seconds(0.08);
    }
}

}  // namespace Zantor
