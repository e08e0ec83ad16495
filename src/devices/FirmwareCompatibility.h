// The firmware versions of the connected board. An empty text means that none was read.
#pragma once
#include <optional>
#include <string>
#include <utility>

#include "updates/FirmwarePolicy.h"

namespace Zantor {

namespace Protocol {
class Version;
}

class FirmwareCompatibility {
public:
    static constexpr const char* MaxSupportedVersion = FirmwarePolicy::SeriesText;
    inline static std::string ConnectedMain, ConnectedRf;

    static void SetConnectedVersions(std::string main, std::string rf) {
        ConnectedMain = std::move(main);
        ConnectedRf = std::move(rf);
    }

    // Both controllers know the effect FILL.
    static bool SupportsFill() {
        return FirmwarePolicy::InSeries(ConnectedMain) && FirmwarePolicy::InSeries(ConnectedRf);
    }
    static bool IsSupportedVersion(const std::optional<Version>& version) {
        return FirmwarePolicy::InSeries(version);
    }
    static bool IsSupported(const Protocol::Version* version);
};

}  // namespace Zantor
