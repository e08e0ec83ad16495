// What each of the resets clears, and what it leaves alone.
#include "board_link/TableTest.h"

namespace Zantor {
namespace {

// Opens the protected state of the processor to the test. Fill sets everything to something that a
// reset would change, and Cleared names what no longer is as Fill left it.
class OpenProcessor : public MessageProcessor {
public:
    // Everything is under way at once: a throw, a move, a destination that is being chosen, a piece on the
    // charger.
    void Fill() {
        RegisterDeviceId(Protocol::PIECE, 0);
        for (std::uint32_t die : {21u, 34u}) RegisterDeviceId(Protocol::DICE, die);
        // The die's number serves as its roll id, so these throws are 21 and 34.
        for (std::uint32_t die : {21u, 34u}) Roll(die);
        for (int die : {0, 1}) judge_.watchdog.Complete(die);
        judge_.VoidRoll();  // leaves the numbers that don't count any more
        // An open window counts as a change in Cleared, so it has to be shut here.
        ResetDiscardDiceReportsState();
        // New throws under 121 and 134, since 21 and 34 are void by now and would not be heard.
        for (std::uint32_t die : {21u, 34u}) Roll(die + 100);
        _buttonState = 1;
        _chargerDevice = {1, Protocol::PIECE, 50, true};
        _deferredBindingChargerStatus.emplace();
        _holdPressedPromptPlayed = true;
        _chargeCompleteEvents = {1};
        _latestPieceBatteryLevels = {{0, 50}};
        _latestDiceBatteryLevels = {{21, 50}};
        _pieceStatusDic[0] = {.Id = 0, .Status = 1};
        _menuHeldPieces = {3};
        _placedStartPieces = {0};
        // The piece is seen standing, so its next lift gives an edge for as long as the filter
        // remembers it.
        _pieceMotionSync.ObserveMotion(0, 0, 0, true);
        _destinationSelectionMove = std::make_shared<DestinationSelectionMove>();
        // The selection and the pending move share one object, so that a reset can drop either
        // pointer and the other still shows.
        _destinationSelectionMove->Move = _pendingPieceMove = std::make_shared<PendingPieceMove>();
        // Neither Never nor a real time, so closing the window and opening it now can be told
        // apart.
        _pieceMoveWindowOpenedAt = -1;
    }

    using Words = std::set<std::string>;
    // The names of what has changed since Fill.
    Words Cleared() {
        Words words;
        const auto note = [&](const char* name, bool cleared) {
            if (cleared) words.insert(name);
        };
        // Has to come before the next line, because IsVoid forgets the dice.
        note("dice", !judge_.Dice(0) && !judge_.AllDiceRollingConfirmed());
        note("void rolls", !IsVoid());
        note("discard window opened", _discardDiceReportsStartTime.has_value());
        note("piece records", _pieceStatusDic.empty());
        note("start placement", _placedStartPieces.empty());
        note("menu-held", _menuHeldPieces.empty());
        // Fill holds only piece 3. Piece 0 is up in the records and can get in only through a
        // reset that adds lifted pieces.
        note("menu-held added", _menuHeldPieces.contains(0));
        note("pending move", !_pendingPieceMove);
        // Without its memory the filter takes this lift for a first report and gives no edge.
        note("piece filter", !_pieceMotionSync.ObserveMotion(0, 1, _pieceDiagnostics.NowMs(), true));
        // Fill doesn't set the versions. The check relies on a new processor, whose counters start
        // at 0.
        note("piece reports", _pieceReportVersion != 0);
        note("window closed", _pieceMoveWindowOpenedAt == Never);
        note("window now", _pieceMoveWindowOpenedAt >= 0 && _pieceMoveWindowOpenedAt != Never);
        note("selection", !_destinationSelectionMove);
        // The selection may stay while its move is gone, which is not the same as a cleared
        // selection.
        note("selection's move", _destinationSelectionMove && !_destinationSelectionMove->Move);
        note("stopped", _pieceMovementStopped);
        note("charger",
             !_chargerDevice.IsConnected && !_deferredBindingChargerStatus && !_holdPressedPromptPlayed);
        // Counts only if all six are empty, so a reset that clears just some of them is not named
        // here.
        note("ids", _pieceIds.empty() && _diceIds.empty() && _latestPieceBatteryLevels.empty() &&
                        _latestDiceBatteryLevels.empty() && _chargeCompleteEvents.empty());
        note("buttons", _buttonState == 0);
        note("swipes", _gameplayInputVersion != 0);
        return words;
    }

    using MessageProcessor::DiscardDiceForCardSwipe;

private:
    void Roll(std::uint32_t die) {
        Protocol::DiceStatus report;
        report.set_status(Protocol::DiceStatus::PRE_CAST);
        report.set_roll_id(die);
        // Only the last two digits choose the die: 21 and 121 are die 0, 34 and 134 are die 1.
        judge_.UpdateDiceStatus(report, die % 100 == 21 ? 0 : 1);
    }
    // Forgets the dice and lets throw 21 come again. If the number is still void, the judge takes
    // no notice and die 0 stays empty. This works because neither of the two resets clears the
    // void numbers.
    bool IsVoid() {
        judge_.ForgetDice();
        judge_.ResetDiceJudgeState();
        Roll(21);
        return !judge_.Dice(0);
    }
};
ZANTOR_CLASS(OpenProcessor, "OpenProcessor");

class ResetTest : public TableTest {};

TEST_F(ResetTest, ClearsWhatItsTableSays) {
    struct Case {
        const char* name;
        std::function<void(OpenProcessor&)> reset;
        OpenProcessor::Words cleared;
    };
    // The sets are compared whole, so whatever a case doesn't name has to survive. ResetDice, for
    // instance, must leave the void rolls alone, while ResetDiceInputSource clears them too.
    const std::vector<Case> cases = {
        {"Reset",
         [](auto& board) { board.Reset(); },
         {"dice", "piece records", "start placement", "menu-held", "pending move", "piece filter",
          "piece reports", "window closed", "selection", "charger", "buttons"}},
        {"ResetDeviceIds",
         [](auto& board) { board.ResetDeviceIds(); },
         {"menu-held", "pending move", "piece filter", "piece reports", "window closed", "ids"}},
        {"ResetDice", [](auto& board) { board.ResetDice(); }, {"dice"}},
        {"ResetDiceInputSource", [](auto& board) { board.ResetDiceInputSource(); }, {"dice", "void rolls"}},
        {"menu",
         [](auto& board) { board.ResetGameplayInputForMenu(); },
         {"dice", "discard window opened", "piece records", "menu-held added", "pending move", "piece filter",
          "piece reports", "window now", "selection's move", "swipes"}},
        {"card", [](auto& board) { board.DiscardDiceForCardSwipe(); }, {"dice", "discard window opened"}},
        {"StopPieceMovement",
         [](auto& board) { board.StopPieceMovement(); },
         {"pending move", "piece filter", "piece reports", "window closed", "selection", "stopped"}},
        {"connect", [](auto& board) { board.OnBoardConnected(); }, {"void rolls", "charger", "buttons"}},
        {"charge",
         [](auto& board) { board.ClearPieceMoveObservationsForCharge(); },
         {"pending move", "piece filter", "piece reports", "window closed", "selection"}},
    };
    // Makes the first processor, so that the loop has one to destroy.
    MessageProcessor::Instance<OpenProcessor>();
    control.SetMainProcedure(GameMainProcedure::PlayGame);
    for (auto& c : cases) {
        // Each case gets a processor of its own; the versions and the stopped flag would otherwise
        // carry over from the last reset.
        Board().Object().Destroy();
        auto& board = static_cast<OpenProcessor&>(*MessageProcessor::Instance<OpenProcessor>());
        board.Fill();
        // Shows that Fill and Cleared agree, so a name found later comes from the reset and not
        // from a gap in Fill.
        EXPECT_EQ(board.Cleared(), OpenProcessor::Words()) << "nothing is reset yet";
        // The look above has changed the filter and the judge, so all is set up once more.
        board.Fill();
        c.reset(board);
        EXPECT_EQ(board.Cleared(), c.cleared) << c.name;
    }
}

}  // namespace
}  // namespace Zantor
