/*
 * Follows a die through motion, result and idle, and translates what is new into a board report.
 * The open roll decides whether a result counts, and Decision keeps the reason for the latest
 * answer. HOLD, ROLL and a good RESULT thus give PRE_CAST, PRE_CAST and RESOLVED under one roll
 * id.
 */
#include "devices/SpecialDiceInput.h"

namespace Zantor {
namespace {

using DieStatus = Dice::Protocol::DiceStatus;
using BoardStatus = Protocol::DiceStatus;

// Lies outside the valid faces 0 to 5.
constexpr unsigned NoFace = 10;

bool HasFace(const DieStatus& status) {
    return status.face() < 6;
}

bool IsConfident(const DieStatus& status) {
    return status.face_confidence() >= SpecialDiceInput::MinFaceConfidence;
}

}  // namespace

SpecialDiceInput::Report SpecialDiceInput::Convert(const DieStatus* status) {
    if (!status) return Ignore("missing_payload");
    switch (status->status()) {
        case DieStatus::HOLD:
        case DieStatus::ROLL:
            Decision = status->status() == DieStatus::HOLD ? "hold" : "roll";
            Decision += _rolling ? "_repeat" : "_start";
            // Only the first motion report of a roll takes a new id. An id that wraps round to 0
            // becomes 1, because ActiveRollId uses 0 for no roll.
            if (!_rolling && ++_rollId == 0) _rollId = 1;
            _rolling = true;
            return Map(*status, BoardStatus::PRE_CAST);
        case DieStatus::RESULT:
            if (!_rolling) return Ignore("no_active_motion_or_duplicate_result");
            if (!HasFace(*status)) return Ignore("invalid_face");
            // An ignored result leaves the roll open, so a later, better one can still close it.
            if (!IsConfident(*status)) return Ignore("low_confidence");
            return Result(*status, "result_accepted");
        case DieStatus::IDLE:
            Decision = "idle_reset";
            // Idle ends the roll without a result. A RESULT that comes afterwards is ignored until
            // the die moves again.
            _rolling = false;
            return Map(*status, BoardStatus::INIT);
        default:
            return Ignore("unknown_state");
    }
}

SpecialDiceInput::Report SpecialDiceInput::ConvertRecovered(const DieStatus* status) {
    // Only idle is read differently here. Convert would drop the roll on it, while this takes its
    // face as the result, or leaves the roll open if the face is no good.
    if (!status || status->status() != DieStatus::IDLE) return Convert(status);
    if (!_rolling) return Ignore("no_active_motion_or_duplicate_result");
    if (!HasFace(*status)) return Ignore("idle_without_face");
    if (!IsConfident(*status)) return Ignore("low_confidence");
    return Result(*status, "idle_result_recovered");
}

SpecialDiceInput::Report SpecialDiceInput::Result(const DieStatus& status, const char* decision) {
    Decision = decision;
    _rolling = false;
    return Map(status, BoardStatus::RESOLVED);
}

SpecialDiceInput::Report SpecialDiceInput::Ignore(const char* decision) {
    Decision = decision;
    return std::nullopt;
}

BoardStatus SpecialDiceInput::Map(const DieStatus& status, BoardStatus::State state) const {
    BoardStatus report;
    report.set_status(state);
    report.set_face(state == BoardStatus::RESOLVED ? status.face() : NoFace);
    report.set_face_confidence(status.face_confidence());
    report.set_duration(status.duration());
    report.set_rolled(status.rolled() ? 1 : 0);
    report.set_face_change_count(status.face_change_count());
    report.set_roll_id(_rollId);
    return report;
}

}  // namespace Zantor
