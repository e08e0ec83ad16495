// The latest lines about one die or the judge of the throws. They are written only when an incident has to be
// explained.
#pragma once
#include <deque>
#include <string>
#include <vector>

namespace Zantor {

class DiceDiagnosticHistory {
public:
    static constexpr int Capacity = 96;

    void Record(const std::string& message);
    // Texts of at most 12 lines each, oldest first; an empty history gives one, too.
    std::vector<std::string> BuildChunks(const std::string& context) const;

private:
    std::deque<std::string> _entries;
    long long _sequence = 0;  // lines ever recorded
};

}  // namespace Zantor
