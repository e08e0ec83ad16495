// Tools for the board's lights: they paint squares, and play the shows of two ultimates on the real board.
#include <charconv>

#include "engine/core/Lists.h"
#include "engine/core/Log.h"
#include "engine/ui/TextField.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/panels/UIPanelMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedBoardEffectAdapter.h"
#include "led/engine/LedColorPalette.h"
#include "led/engine/LedTargets.h"
#include "led/engine/LedTool.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/setup/UISetting.h"

namespace Zantor {
namespace {

constexpr int OctopusRole = 3, RabbitRole = 4;
constexpr int Streets = 8, HighestLevel = 4;
constexpr int ExpandSpeedMs = 70, BreathPeriodMs = 1000;
constexpr int LastSquareWithLevels = 32;

std::string_view Trimmed(std::string_view text) {
    const auto from = text.find_first_not_of(" \t"), to = text.find_last_not_of(" \t");
    return from == text.npos ? "" : text.substr(from, to - from + 1);
}

template <class Number>
std::optional<Number> Parse(std::string_view text, int base = 10) {
    Number number;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, base);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

std::optional<int> NumberIn(const engine::Ref<engine::TextField>& field) {
    std::string_view text = Trimmed(field->GetText());
    if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
    return Parse<int>(text);
}

// "323232", "#323232" or "0x323232".
std::optional<RGBColor> ColorIn(const engine::Ref<engine::TextField>& field) {
    std::string_view text = Trimmed(field->GetText());
    if (text.starts_with('#'))
        text.remove_prefix(1);
    else if (text.starts_with("0x") || text.starts_with("0X"))
        text.remove_prefix(2);
    const auto hex = text.size() == 6 ? Parse<std::uint32_t>(text, 16) : std::nullopt;
    return hex ? std::optional(LedColorPalette::FromHex(*hex)) : std::nullopt;
}

LedBoardEffectAdapter& Effects() {
    return LedBoardEffectAdapter::Instance();
}

}  // namespace

void UISetting::TestPropertyLed() {
    LedTool::TestAllPropertyLeds(NumberIn(propterLed1).value_or(6), NumberIn(propterLed2).value_or(14));
}

void UISetting::SetLevelColor() {
    const auto square = NumberIn(propterLed1);
    const auto color = ColorIn(propterLed2);
    if (!square || *square < 0 || *square > LastSquareWithLevels || !color)
        return engine::LogWarning(
            "SetLevelColor参数错误：propterLed1填地块ID 0-32，propterLed2填6位RGB颜色，例如323232");
    LedTool::SetPropertyPlotColor(*square, *color);
}

void UISetting::SetPlotColor() {
    const auto square = NumberIn(propterLed1);
    const auto color = ColorIn(propterLed2);
    if (!square || !color)
        return engine::LogWarning(
            "SetPlotColor参数错误：propterLed1填地块ID，propterLed2填6位RGB颜色，例如323232");
    LedTool::SetPlotColor(*square, *color);
}

void UISetting::SetBreathColor() {
    const auto square = NumberIn(propterLed1);
    const auto color = ColorIn(propterLed2);
    if (!square || !color)
        return engine::LogWarning(
            "SetPlotColor参数错误：propterLed1填地块ID，propterLed2填6位RGB颜色，例如323232");
    Effects().StartBreath(*square, *color, BreathPeriodMs);
}

// --- The shows of the ultimates.

void UISetting::StartDaZhaoLedTest(engine::Routine show) {
    StopDaZhaoLedTest();
    _daZhaoTestRoutine = StartRoutine(std::move(show));
}

void UISetting::StopDaZhaoLedTest() {
    _daZhaoTestRoutine.Stop();
    StopDaZhaoTestActors();
}

void UISetting::StopDaZhaoTestActors() {
    while (!_daZhaoTestActors.empty()) {
        Effects().Stop(_daZhaoTestActors.back());
        _daZhaoTestActors.pop_back();
    }
}

// One square of each street: the octopus's own, else somebody's, else a free one.
std::vector<CrazyOctopusTentacleLedTarget> UISetting::OctopusTargets() {
    using Change = CrazyOctopusTentacleLedChangeType;
    const auto rank = [](const PlotData& plot) {
        return plot.owner == OctopusRole ? 0 : plot.owner > 0 ? 1 : 2;
    };
    std::vector<CrazyOctopusTentacleLedTarget> targets;
    for (int street = 1; street <= Streets; ++street) {
        std::shared_ptr<PlotData> chosen;
        for (auto& plot : GameControlMgr::Instance()->PlotMgr().PlotDatas())
            if (plot->Config() && plot->Config()->contry == street && PlotMgr::IsStreetPlot(plot) &&
                (!chosen || rank(*plot) < rank(*chosen)))
                chosen = plot;
        if (!chosen) continue;
        const int level = std::clamp(chosen->level, 0, HighestLevel);
        CrazyOctopusTentacleLedTarget target{chosen, street, OctopusRole, level, level, Change::Obtain};
        if (chosen->owner > 0) {
            target.OwnerRoleId = chosen->owner;
            target.ToLevel = std::min(level + 1, HighestLevel);
            target.ChangeType = level < HighestLevel ? Change::Upgrade : Change::None;
        }
        targets.push_back(target);
    }
    return targets;
}

engine::Routine UISetting::ShowOctopus() {
    auto targets = OctopusTargets();
    if (targets.empty()) {
        engine::LogWarning("[UISetting] CrazyOctopus ultimate LED test failed: no street plots.");
        co_return;
    }
    auto& control = *GameControlMgr::Instance();
    const auto octopus = control.PlayerMgr().GetPlayerDataByRoleId(OctopusRole);
    const auto plot = octopus ? control.PlotMgr().GetPlotData(octopus->curPos) : nullptr;
    const int country = plot && plot->Config() ? plot->Config()->contry : 0;
    const int start = country >= 1 && country <= Streets ? country : targets[0].StreetCountry;
    std::ranges::sort(targets, {}, [start](const auto& target) {
        return (target.StreetCountry - start + Streets) % Streets;
    });
    engine::LogInfo("[UISetting] CrazyOctopus ultimate LED test start. targets={0}, startCountry={1}.",
                    targets.size(), start);
    co_await LedSequenceRunner::CrazyOctopusTentacles(std::move(targets), start, nullptr);
}

// Light runs from the rabbit to all others, and back.
engine::Routine UISetting::ShowRabbit() {
    UIPanelMgr::ShowPlayVideoPanel(Action());
    int rabbit = 0;
    std::vector<int> squares;
    bool found = false;
    for (auto& player : GameControlMgr::Instance()->PlayerMgr().PlayerDatas()) {
        if (player->roleId == RabbitRole || (player->roleId > 0 && !found)) rabbit = player->curPos;
        found |= player->roleId > 0;
        const int square = LedAddressing::NormalizeSquare(player->curPos);
        if (player->roleId > 0 && player->roleId != RabbitRole) engine::AddOnce(squares, square);
    }
    if (squares.empty())
        for (const int step : {9, 18, 27}) squares.push_back(LedAddressing::NormalizeSquare(rabbit + step));
    std::string names;
    for (const int square : squares) names += (names.empty() ? "" : ",") + std::to_string(square);
    engine::LogInfo("[UISetting] HackerRabbit ultimate LED test start. start={0}, targets={1}.", rabbit,
                    names);
    for (const bool outward : {true, false}) {
        co_await engine::Seconds(ExpandTo(squares, rabbit, outward));
        StopDaZhaoTestActors();
    }
    LedSequenceRunner::RefreshPlotAndPropertyStates(GameControlMgr::Instance()->PlotMgr().PlotDatas());
}

// The seconds that it takes, by the shortest ways.
double UISetting::ExpandTo(const std::vector<int>& squares, int rabbit, bool outward) {
    double longest = 0;
    for (const int square : squares) {
        const int from = outward ? rabbit : square, to = outward ? square : rabbit;
        const int clockwise = LedAddressing::ClockwiseCountInclusive(from, to);
        const int other = LedAddressing::CounterClockwiseCountInclusive(from, to);
        const int count = std::min(clockwise, other);
        const int actor = Effects().StartExpandPath(
            from, count, LedColorPalette::Player::ByRoleId(RabbitRole), ExpandSpeedMs, clockwise <= other);
        if (actor < 0) continue;
        _daZhaoTestActors.push_back(actor);
        longest = std::max(longest, (count * ExpandSpeedMs + 180) / 1000.0);
    }
    return longest;
}

}  // namespace Zantor
