// The board firmware that the app brings along: one image for each of the board's two controllers, always of
// the same version.
#pragma once
#include <memory>
#include <string>

#include "updates/Version.h"

namespace Zantor {

struct BundledFirmwareInfo {
    std::string version;
    long long mainSize = 0;
    std::string mainSha256;
    long long rfSize = 0;
    std::string rfSha256;

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("version", version);
        visit("mainSize", mainSize);
        visit("mainSha256", mainSha256);
        visit("rfSize", rfSize);
        visit("rfSha256", rfSha256);
    }
};

class BundledFirmware {
public:
    static constexpr const char* ResourceFolder = "Firmware";

    // Loaded and checked once; whatever came out, good or bad, holds until the app ends. None with an error.
    static std::shared_ptr<const BundledFirmware> Load(std::string& error);

    Zantor::Version Version;
    std::string Main, Rf;  // bytes
};

}  // namespace Zantor
