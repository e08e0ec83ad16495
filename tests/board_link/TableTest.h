// A game at the simulated table: the test moves the hands of the people, and the game hears of it only
// through the board.
#pragma once
#include "board_link/MessageProcessor.h"
#include "devices/BleConnectMgr.h"
#include "diagnostics/QuickStart.h"
#include "engine/core/Random.h"
#include "engine/media/Loudspeaker.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GameEvents.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotMgr.h"
#include "led/engine/LedAddressing.h"
#include "simulator/Simulator.h"
#include "support/GameTest.h"

namespace Zantor {

class TableTest : public GameTest {
protected:
    using State = PlayGameProcedure;
    static constexpr const char* Pieces[] = {"frog", "duck", "octopus", "rabbit"};

    TableTest() {
        GameSaveMgr::Instance()->LoadGameData();
        GuideUtil::SetGuideEnabled(false);
    }

    void Do(const std::string& command) { EXPECT_EQ(table.Do(command), "") << command; }

    // The processor may be of a kind that the test watches.
    template <class Kind = MessageProcessor>
    void Connect() {
        MessageProcessor::Instance<Kind>();
        BleConnectMgr::Instance()->InitConnectBle();
        ASSERT_TRUE(StepUntil(10, [] { return BleConnectMgr::Instance()->IsConnected(); }));
    }
    void Begin(int people) {
        QuickStart(people, 0, {std::begin(simulator::DieHardwareIds), std::end(simulator::DieHardwareIds)});
        for (int seat = 0; seat < people; ++seat) Do("stand " + Piece(seat) + " 0");
        ASSERT_TRUE(StepUntilState(State::WaitUsePropOrThrowDice));
        StepFor(2.5);  // the board has told where the pieces stand
    }

    bool StepUntilState(State state, double limit = 20) {
        return StepUntil(limit, [&] { return control.GetCurrentState() == state; });
    }
    State Now() const { return control.GetCurrentState(); }
    GameControlData& Data() const { return *control.GameControlData(); }
    PlayerData& Current() const { return *control.CurPlayerData(); }

    static std::string Piece(int seat) { return Pieces[seat]; }
    std::string CurrentPiece() const { return Pieces[Current().roleId - 1]; }
    void MoveCurrentPiece() { Do("move " + CurrentPiece() + " " + std::to_string(Current().nextPos)); }

    // Of the board's three buttons, from left to right: "-o-" when the middle one is lit.
    std::string ButtonLamps() {
        std::string lamps;
        for (int button = 0; button < LedAddressing::BoardButtonLightCount; ++button) {
            const auto led = static_cast<std::size_t>(LedAddressing::BoardButtonLed(button));
            lamps += table.View().lamps[led] == simulator::Rgb() ? '-' : 'o';
        }
        return lamps;
    }

    // How often a sound was heard, by its file's name.
    static int Played(std::string_view name) {
        const auto& played = engine::Loudspeaker::Played();
        return static_cast<int>(std::count_if(played.begin(), played.end(), [&](auto& sound) {
            return sound.address.find(name) != std::string::npos;
        }));
    }

    MessageProcessor& Board() const { return *MessageProcessor::Instance(); }

    GameControlMgr& control = *GameControlMgr::Instance();
    simulator::Simulator table{time};
};

}  // namespace Zantor
