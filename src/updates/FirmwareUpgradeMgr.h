// Brings the board's two controllers to a firmware version: the RF host first, then the main controller,
// which carries the link.
//
// What has arrived is what the board says has arrived: whenever an answer is missing or odd, the board is
// asked for its offset and the transfer goes on from there, also in a later run of the app. A lost link is
// waited for. An upgrade has succeeded only when both controllers have come back and report the version.
//
// One object serves one upgrade. It ends with Succeeded or with an Error to show; it never throws for trouble
// with the board or the network.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Routine.h"
#include "protocol/board/Zantor.pb.h"
#include "updates/UpdateServers.h"
#include "updates/Version.h"
#include "updates/WriteMetrics.h"

namespace Zantor {

class BundledFirmware;
struct FirmwareRequestTiming;

class FirmwareUpgradeMgr {
public:
    using CrcFunction = std::function<std::uint32_t(std::string_view data, int count)>;
    using Progress = std::function<void(float fraction, const std::string& text)>;
    static constexpr int PacketSize = 112;  // bytes of an image in one request

    FirmwareUpgradeMgr(CrcFunction calculateCrc, Progress reportProgress);

    engine::Routine UpgradeBundled(std::shared_ptr<const BundledFirmware> firmware);
    // With images from these servers, of which only the known ones are flashed.
    engine::Routine Upgrade(std::string baseUrl, std::string targetVersion);

    bool Succeeded = false;
    std::string Error;  // empty for none

    std::string FallbackBaseUrl;
    std::string Authorities;  // see UpdateServers
    std::vector<TestImage> KnownImages;
    // Both images are transferred whole, whatever runs on the board, and any version may come back.
    bool SpeedTestMode = false;

    // 32 hexadecimal digits that nothing else has.
    static std::string NewId();

private:
    using Type = Protocol::DeviceType;
    using Request = std::shared_ptr<Protocol::Request>;
    struct BoardImage {
        Protocol::DeviceType Type;
        std::string Data;
        std::uint32_t Crc;
        Version Target;
        std::string Mac;  // of the board and its version when the image was prepared
        Version Source;

        std::uint32_t Size() const { return static_cast<std::uint32_t>(Data.size()); }
    };
    using Image = std::shared_ptr<const BoardImage>;
    struct ExchangeTrace;

    engine::Routine UpgradeCore(std::string baseUrl, std::string targetVersion);
    engine::Routine PrepareImage(Type type, std::string baseUrl, Version target);
    engine::Routine CheckPair(Version target);
    engine::Routine QueryBoard(Type type);
    void AddImage(Type type, std::string bytes, const Version& target, const Version& current,
                  const std::string& mac, const std::string& label);
    void LogConfiguration() const;

    // Downloads into downloaded_, or fails.
    engine::Routine Download(Type type, std::string baseUrl, std::string fileName, Version target);
    engine::Routine DownloadOnce(Type type, std::string url, std::string fileName, Version target,
                                 int attempt);
    bool IsKnownImage(const std::string& fileName, const std::string& bytes) const;
    static std::string DownloadOrigin(const std::string& url);

    // The transfer of one image. Each step leaves an Error when it was the last.
    engine::Routine Flash(Image image);
    engine::Routine FlashCore(Image image);
    engine::Routine FindBeginning(Image image);
    engine::Routine Write(Image image);
    engine::Routine Execute(Image image);
    engine::Routine WaitForRestart(Image image);
    engine::Routine Exchange(Request request);
    engine::Routine SyncDeviceOffset(Image image);
    engine::Routine WaitForLink(Image image);
    bool IsSameBoard(const BoardImage& image);
    bool IsWritten(const BoardImage& image, std::uint32_t expected) const;
    bool IsRestartVersionAccepted(const BoardImage& image) const;
    // What the board told last, if it holds the beginning of this image and nothing else.
    const Protocol::DFUStatusResponse* CanResume(const BoardImage& image) const;
    bool CountLinkLoss(const BoardImage& image);
    void ConfirmWrite(const BoardImage& image, std::uint32_t count);
    void FailTransfer(const BoardImage& image);
    void EndWriting(const BoardImage& image, std::uint32_t initialOffset);

    void LogWriteWindow(const BoardImage& image);
    void LogExchange(const ExchangeTrace& trace);
    void SetDiagnosticPhase(const std::string& name);
    void Log(const std::string& message, bool warning = false) const;
    void Fail(const std::string& message);
    void Report(float fraction, const std::string& text);

    using Response = std::optional<Protocol::Response>;
    static std::vector<const Protocol::DeviceInfo*> FindDevices(const Response& response, Type type);
    static std::optional<Version> FindVersion(const Response& response, Type type);
    static std::string FindMac(const Response& response, Type type);
    static std::string Describe(const Response& response);
    static std::string Name(Type type);
    std::string ResponseStatus() const;

    CrcFunction calculateCrc;
    Progress reportProgress;
    std::shared_ptr<const BundledFirmware> bundled;  // while it is being flashed
    std::set<std::string> unavailableDownloadOrigins;
    std::string downloaded_;
    std::vector<Image> images_;

    Response reply;                             // the last one that was accepted
    bool linkLost = false, requestOut = false;  // of the last exchange
    std::uint32_t offset_ = 0;                  // the next byte to write
    std::optional<std::uint32_t> syncedOffset;  // what the board said when it was last asked
    int transferLinkLosses = 0;                 // of the present image

    std::string sessionId, diagnosticBoard, diagnosticPhase;
    double startedAt = 0;
    float lastProgress = 0;
    std::int64_t phaseStartedAt = 0, boardStartedAt = 0, transferStartedAt = 0, windowStartedAt = 0;
    std::int64_t lastSlowLogAt = 0;
    WriteMetrics totalWrites, windowWrites;
};

}  // namespace Zantor
