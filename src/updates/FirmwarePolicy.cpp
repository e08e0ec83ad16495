/*
 * Judges version texts and image bytes: what a connected board needs, and whether a bundle is fit
 * to be flashed. It keeps no state, so an answer follows from the arguments and the supported
 * series. Firmware texts pass through TryParseFull, and a text it refuses counts as no version in
 * the decisions built on it. App versions have a parser of their own, which forgives blanks and
 * byte order marks at the edges.
 */
#include "updates/FirmwarePolicy.h"

#include "engine/core/Digest.h"
#include "updates/BundledFirmware.h"

namespace Zantor {
namespace {

constexpr std::string_view ByteOrderMark = "\uFEFF";

std::string_view Trim(std::string_view text) {
    static constexpr std::string_view blanks = " \t\r\n\v\f";
    const std::size_t first = text.find_first_not_of(blanks);
    return first == std::string_view::npos ? ""
                                           : text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

// The manifest may write its digest in capitals, while the computed one has small letters.
std::string SmallHexDigits(std::string_view digest) {
    std::string text(digest);
    for (char& digit : text)
        if (digit >= 'A' && digit <= 'F') digit = static_cast<char>(digit - 'A' + 'a');
    return text;
}

}  // namespace

std::optional<Version> FirmwarePolicy::TryParseFull(std::string_view text) {
    const auto version = Version::Parse(text);
    return version && version->Revision >= 0 && version->ToText() == text ? version : std::nullopt;
}

int FirmwarePolicy::CompareSeries(const Version& version) {
    const auto order = Version{version.Major, version.Minor, version.Build} <=> SupportedSeries;
    return order < 0 ? -1 : order > 0 ? 1 : 0;
}

bool FirmwarePolicy::InSeries(const std::optional<Version>& version) {
    return version && version->Revision >= 0 && CompareSeries(*version) == 0;
}

bool FirmwarePolicy::InSeries(std::string_view text) {
    return InSeries(TryParseFull(text));
}

BoardFirmwareAction FirmwarePolicy::Decide(std::string_view mainText, std::string_view rfText,
                                           const std::optional<Version>& builtIn) {
    const auto main = TryParseFull(mainText), rf = TryParseFull(rfText);
    if (!main || !rf) return BoardFirmwareAction::Unreadable;
    const int mainSeries = CompareSeries(*main), rfSeries = CompareSeries(*rf);
    // The newer series is tested first, so a board with one controller above and one below the
    // series gets UpdateApp.
    if (mainSeries > 0 || rfSeries > 0) return BoardFirmwareAction::UpdateApp;
    if (mainSeries < 0 || rfSeries < 0) return BoardFirmwareAction::UpdateRequired;
    return builtIn && (*main < *builtIn || *rf < *builtIn) ? BoardFirmwareAction::UpdateOptional
                                                           : BoardFirmwareAction::Ready;
}

bool FirmwarePolicy::NeedsFlash(std::string_view current, const std::optional<Version>& builtIn) {
    const auto version = TryParseFull(current);
    return builtIn && version && *version < *builtIn;
}

std::string FirmwarePolicy::ValidateBundle(const BundledFirmwareInfo* manifest, const std::string& main,
                                           const std::string& rf) {
    // The first problem found is the one returned. Null has to be ruled out before the manifest is
    // read.
    if (!manifest) return "firmware.json 缺失或格式错误";
    const auto version = TryParseFull(manifest->version);
    if (!version) return "firmware.json 的 version 必须是四段版本号：" + manifest->version;
    if (!InSeries(version)) return "内置固件 " + manifest->version + " 不属于 App 支持的系列 0.9.0.x";
    if (main.empty()) return "缺少内置 MAIN 固件 main.bytes";
    if (rf.empty()) return "缺少内置 RF 固件 rf.bytes";
    if (!VerifyImage(main, manifest->mainSize, manifest->mainSha256))
        return "main.bytes 的大小或 SHA-256 与 firmware.json 不一致";
    if (!VerifyImage(rf, manifest->rfSize, manifest->rfSha256))
        return "rf.bytes 的大小或 SHA-256 与 firmware.json 不一致";
    if (!HasEncryptedImageHeader(main)) return "main.bytes 必须使用 MCUboot 加密升级固件";
    if (!HasEncryptedImageHeader(rf)) return "rf.bytes 必须使用 MCUboot 加密升级固件";
    return {};
}

bool FirmwarePolicy::VerifyImage(const std::string& bytes, long long size, std::string_view digest) {
    // A wrong size settles the matter without hashing.
    return static_cast<long long>(bytes.size()) == size && Sha256(bytes) == SmallHexDigits(digest);
}

// MCUboot's header: its magic number, and in the flags exactly one of the two kinds of encryption.
bool FirmwarePolicy::HasEncryptedImageHeader(std::string_view bytes) {
    constexpr std::size_t headerSize = 32, flagsAt = 16;
    // The length test also guards the read of the flags below.
    if (bytes.size() < headerSize || !bytes.starts_with("\x3D\xB8\xF3\x96")) return false;
    // Both bits lie in the lowest byte of the little-endian flags. With both set the result is
    // 0x0C, which matches neither kind.
    const int encryption = bytes[flagsAt] & 0x0C;
    return encryption == 0x04 || encryption == 0x08;
}

std::string FirmwarePolicy::Sha256(std::string_view bytes) {
    return engine::Sha256(bytes);
}

std::optional<Version> FirmwarePolicy::TryParseAppVersion(std::string_view text) {
    text = Trim(text);
    while (text.starts_with(ByteOrderMark)) text.remove_prefix(ByteOrderMark.size());
    // Blanks may also stand between the mark and the number.
    text = Trim(text);
    const auto version = Version::Parse(text);
    return version && version->Build >= 0 && version->Revision < 0 && version->ToText() == text
               ? version
               : std::nullopt;
}

bool FirmwarePolicy::IsNewerApp(const std::optional<Version>& server, std::string_view installed) {
    const auto here = Version::Parse(installed);
    return server && here && *server > Version{here->Major, here->Minor, std::max(here->Build, 0)};
}

}  // namespace Zantor
