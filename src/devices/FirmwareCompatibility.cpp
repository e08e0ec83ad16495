/*
 * Turns the board's version message into a plain Version and tests it against the supported
 * series. A null message counts as unsupported.
 */
#include "devices/FirmwareCompatibility.h"

#include "protocol/board/Zantor.pb.h"

namespace Zantor {

bool FirmwareCompatibility::IsSupported(const Protocol::Version* version) {
    return version && IsSupportedVersion(
                          Version{static_cast<int>(version->major()), static_cast<int>(version->minor()),
                                  static_cast<int>(version->patch()), static_cast<int>(version->build())});
}

}  // namespace Zantor
