// What the board should show when nothing is going on, and who holds the effects that run. Every test of a
// light sequence ends with ExpectBoardAtRest.
#pragma once
#include "engine/core/Lists.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedMgr.h"
#include "led/engine/LedStateStore.h"
#include "led/sequences/LedSequenceRunner.h"
#include "simulator/Simulator.h"

namespace Zantor {

struct LightsProbe : private LedSequenceRunner {
    // Every effect that the sequences have recorded, by the place where it is kept.
    static std::map<std::string, LedEffect> Held() {
        std::map<std::string, LedEffect> held = {
            {"turn start blink", _state._activeEnterRoundBlink.Effect},
            {"turn start breath", _state._activeEnterRoundBreath.Effect},
            {"arrival breath", _state._activeArriveDestinationBreath.Effect},
            {"start square", _state._activeGotoDestinationStartBlink.Effect},
            {"sweep", _state._activeGotoDestinationdActorId},
            {"destination", _state._gotoDestinationBlinkActor},
            {"selected square", _state._activeSelectPlotBlink.Effect},
            {"toll", _state._activeSpecialStreetExpenseBlinkActorId},
            {"taxi", _state._activeTaxiSelectionActorId}};
        for (const auto& [square, armed] : _state.ZhaYaoBaoArmedActors) {
            held["armed pack on " + std::to_string(square)] = armed;
        }
        std::erase_if(held, [](const auto& each) { return !each.second.IsCurrent(); });
        return held;
    }

    // Slots in use that nobody would ever stop.
    static std::vector<int> LostSlots() {
        std::vector<int> lost;
        const auto held = Held();
        const auto& effects = LedBoardEffectAdapter::Instance();
        for (int slot = 0; slot < LedBoardEffectAdapter::MaxActorCount; ++slot) {
            if (effects.GetActorGeneration(slot) < 0) continue;
            const bool known = std::any_of(held.begin(), held.end(),
                                           [&](const auto& each) { return each.second.ActorId() == slot; });
            if (!known) lost.push_back(slot);
        }
        return lost;
    }

    static bool AreSquaresKept() {
        return !_state.TakenSquares.empty() || !_state.SquaresWithoutAmbientLights.empty();
    }

    static bool HasPositionBreathOn(int square) {
        return (_state._activeEnterRoundBreath.IsOn(square) &&
                _state._activeEnterRoundBreath.Effect.IsCurrent()) ||
               (_state._activeArriveDestinationBreath.IsOn(square) &&
                _state._activeArriveDestinationBreath.Effect.IsCurrent());
    }
    static bool HasDestinationBlinkOn(int square) {
        return _state._activeGotoDestinationWhiteSquare == square &&
               _state._gotoDestinationBlinkActor.IsCurrent();
    }

    // The lights that differ from the game's state, but for those that an effect plays on: what the board
    // shows, or without a board what it was told.
    static std::string DifferenceFromRest(const simulator::TableView& table,
                                          const std::vector<int>& except = {}) {
        return DifferenceFromRest(
            [&](int led) {
                const auto& lamp = table.lamps[static_cast<std::size_t>(led)];
                return static_cast<std::uint32_t>(lamp.r) << 16 | lamp.g << 8 | lamp.b;
            },
            except);
    }
    static std::string DifferenceFromRest() {
        return DifferenceFromRest([](int led) {
            return LedTransport::Pack(led, LedStateStore::Instance().GetColor(led)) & 0xFFFFFF;
        });
    }

private:
    template <class ColorOf>
    static std::string DifferenceFromRest(ColorOf colorOf, const std::vector<int>& except = {}) {
        LedColors resting;
        for (int square = 0; square < LedAddressing::SquareCount; ++square) {
            AddRestoredPlotAndPropertyColors(resting, square);
        }
        std::string difference;
        for (const auto& [led, color] : resting) {
            if (LedBoardEffectAdapter::Instance().IsLedAnimated(led) || engine::Contains(except, led))
                continue;
            const std::uint32_t shown = colorOf(led);
            const std::uint32_t expected = LedTransport::Pack(led, color) & 0xFFFFFF;
            if (shown != expected) {
                difference += engine::Format("light {0} shows {1:X6}, not {2:X6}\n", led, shown, expected);
            }
        }
        return difference;
    }
};

// Except for lights that are left in a colour of their own.
inline void ExpectBoardAtRest(simulator::Simulator& table, const std::string& after,
                              const std::vector<int>& except = {}) {
    EXPECT_EQ(LightsProbe::DifferenceFromRest(table.View(), except), "") << "after " << after;
    EXPECT_EQ(LightsProbe::LostSlots(), std::vector<int>()) << "nobody holds these slots after " << after;
    EXPECT_FALSE(LightsProbe::AreSquaresKept()) << "from others, after " << after;
}

}  // namespace Zantor
