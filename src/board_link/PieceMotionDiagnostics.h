// Tells the story of the pieces in the log: one line for each step of a piece's motion, all on one clock that
// runs evenly. The clock is also the one by which motions are compared.
#pragma once
#include <cstdint>
#include <map>
#include <string>

#include "protocol/board/Zantor.pb.h"

namespace Zantor {

class PieceMotionDiagnostics {
public:
    struct Stamp {
        std::int64_t Sequence = 0;
        double Ms = 0;
        bool Known = false, Changed = false;
        std::uint32_t Previous = 0;
    };

    PieceMotionDiagnostics();

    double NowMs() const;
    Stamp Raw(const Protocol::PieceStatus& report);
    // Reports that change nothing are not worth a line. The index is -1 for an unregistered piece.
    void LogRaw(const Protocol::PieceStatus& report, int index, const Stamp& stamp) const;
    // Without a report, the sequence is 0 and the piece -1.
    void Event(const std::string& kind, std::int64_t sequence, std::int64_t hardwareId,
               const std::string& detail) const;
    void Event(const std::string& kind, const std::string& detail) const { Event(kind, 0, -1, detail); }

    static std::string F(double value);  // three decimals

private:
    std::int64_t start_;
    std::map<std::uint32_t, std::uint32_t> statuses;  // the last of each piece
    std::int64_t sequence = 0;
};

}  // namespace Zantor
