// Turns what a smart die reports of its motion into the board's own form of report.
//
// A roll is open from the first report of motion until a good result, or until the die is idle again. Only
// then a result counts, and only once.
#pragma once
#include <cstdint>
#include <optional>
#include <string>

#include "protocol/board/Zantor.pb.h"
#include "protocol/dice/dice.pb.h"

namespace Zantor {

class SpecialDiceInput {
public:
    static constexpr int MinFaceConfidence = 700;
    using Report = std::optional<Protocol::DiceStatus>;

    // None when it says nothing new. A missing report is a null pointer.
    Report Convert(const Dice::Protocol::DiceStatus* status);
    // For a status that was asked for because the result seemed lost: a die that has gone idle on a good face
    // during the roll has its result, too.
    Report ConvertRecovered(const Dice::Protocol::DiceStatus* status);
    void Reset() { _rolling = false; }

    std::uint32_t ActiveRollId() const { return _rolling ? _rollId : 0; }  // 0: no roll is open

    std::string Decision;  // why the last report was taken or left

private:
    Protocol::DiceStatus Map(const Dice::Protocol::DiceStatus& status,
                             Protocol::DiceStatus::State state) const;
    Report Result(const Dice::Protocol::DiceStatus& status, const char* decision);
    Report Ignore(const char* decision);

    std::uint32_t _rollId = 0;  // never 0 while a roll is open
    bool _rolling = false;
};

}  // namespace Zantor
