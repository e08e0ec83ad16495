// Which firmware the app works with, and what a connected board needs.
//
// A firmware version has four numbers, and its text must be written exactly as they read: no signs, blanks or
// leading zeros. The first three are its series. The app works with one series and never flashes a board
// down.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "updates/Version.h"

namespace Zantor {

struct BundledFirmwareInfo;

enum class BoardFirmwareAction {
    Unreadable = 0,      // a version is missing or no version
    UpdateApp = 1,       // the board is of a newer series
    UpdateRequired = 2,  // the board is of an older series
    UpdateOptional = 3,  // the app brings a newer one of the same series
    Ready = 4
};

class FirmwarePolicy {
public:
    static constexpr Version SupportedSeries{0, 9, 0};
    static constexpr const char* SeriesText = "0.9.0";
    static constexpr const char* HardwareProfile = "zantor-v1";

    static std::optional<Version> TryParseFull(std::string_view text);
    static int CompareSeries(const Version& version);  // below, at (0) or above the supported one
    static bool InSeries(const std::optional<Version>& version);
    static bool InSeries(std::string_view text);
    static bool Playable(std::string_view main, std::string_view rf) {
        return InSeries(main) && InSeries(rf);
    }

    static BoardFirmwareAction Decide(std::string_view main, std::string_view rf,
                                      const std::optional<Version>& builtIn);
    static bool NeedsFlash(std::string_view current, const std::optional<Version>& builtIn);

    // What is wrong with a manifest and its two images; empty when nothing is. A missing manifest is null, a
    // missing image empty.
    static std::string ValidateBundle(const BundledFirmwareInfo* manifest, const std::string& main,
                                      const std::string& rf);
    static bool VerifyImage(const std::string& bytes, long long size, std::string_view digest);
    static bool HasEncryptedImageHeader(std::string_view bytes);
    static std::string Sha256(std::string_view bytes);  // 64 digits in small letters

    // The app's own versions have three numbers.
    static std::optional<Version> TryParseAppVersion(std::string_view text);
    static bool IsNewerApp(const std::optional<Version>& server, std::string_view installed);
};

}  // namespace Zantor
