// A street is destroyed by the meteor of a card, whose panel keeps the time.
#include <algorithm>

#include "game/model/PlotData.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedEffect.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Finally;
using engine::Routine;
using Path = LedColorPalette::Path;

namespace {

constexpr RGBColor MeteorOrange = {255, 96, 12};
constexpr int MeteorWidth = 5, MeteorTickMs = 20, MeteorFadeSteps = 6;
constexpr float MeteorStreetBrightness = 0.18f, MeteorFlashSeconds = 0.1f;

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
    const Finally alone = HideAmbientLights(squares);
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

    SetPathSquares(squares, LedColorPalette::Scale(MeteorOrange, MeteorStreetBrightness));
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
        SetPathSquares(squares, LedColorPalette::Scale(
                                    MeteorOrange, static_cast<float>(MeteorFadeSteps - i) / MeteorFadeSteps));
        co_await reaches(animation->FadeTime + fade * static_cast<float>(i + 1) / MeteorFadeSteps);
    }
}

}  // namespace Zantor
