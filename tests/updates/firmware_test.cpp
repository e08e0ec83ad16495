// Versions, what a board needs, and the firmware that the app brings along.
#include "devices/FirmwareCompatibility.h"
#include "engine/assets/Catalogue.h"
#include "engine/assets/TextAsset.h"
#include "protocol/board/Zantor.pb.h"
#include "support/Harness.h"
#include "updates/BundledFirmware.h"
#include "updates/ByteUtils.h"
#include "updates/FirmwareCrc32.h"

namespace Zantor {
namespace {

using Action = BoardFirmwareAction;

// Board versions have exactly four numbers, written without signs, spaces or leading zeros; a
// number too large for its type is refused as well.
TEST(FirmwareVersion, ReadsExactlyWhatItWouldWrite) {
    EXPECT_EQ(FirmwarePolicy::TryParseFull("0.9.0.3"), (Version{0, 9, 0, 3}));
    for (const char* text : {"", "0.9.0", "0.9.0.3.1", " 0.9.0.3", "0.09.0.3", "+0.9.0.3", "0.9.0.-3",
                             "0.9.0.99999999999", "0.9..3", "0.9.0.3."})
        EXPECT_EQ(FirmwarePolicy::TryParseFull(text), std::nullopt) << text;

    // The app's version comes as a text file, so a byte order mark and white space around it are
    // forgiven. The three numbers themselves are read as strictly as above, and a second line is
    // refused.
    EXPECT_EQ(FirmwarePolicy::TryParseAppVersion("\uFEFF 1.0.199\r\n"), (Version{1, 0, 199}));
    for (const char* text : {"", "1.0", "1.0.199.2", "1.0.0199", "1.0.199\n1.0.200"})
        EXPECT_EQ(FirmwarePolicy::TryParseAppVersion(text), std::nullopt) << text;

    // An installed version may have two or four parts. A missing part counts as 0, so 1.0.0 is not
    // newer than 1.0. If the installed version cannot be read, no update is offered.
    const struct {
        Version server;
        const char* installed;
        bool newer;
    } cases[] = {{{1, 0, 199}, "1.0.198.7", true},
                 {{1, 0, 198}, "1.0.198", false},
                 {{1, 1, 0}, "1.0", true},
                 {{1, 0, 0}, "1.0", false},
                 {{2, 0, 0}, "unknown", false}};
    for (auto& [server, installed, newer] : cases)
        EXPECT_EQ(FirmwarePolicy::IsNewerApp(server, installed), newer) << installed;
}

TEST(FirmwareVersion, DecidesWhatABoardNeeds) {
    const Version builtIn{0, 9, 0, 3};
    // A board has two chips, and the worse one decides. Outside the 0.9.0 series an older chip
    // must be updated and a newer one calls for a newer app. Within the series, one chip older
    // than the bundle is enough for an optional update. Without a bundle there is nothing to
    // offer, so the board is ready.
    const struct {
        const char *main, *rf;
        std::optional<Version> builtIn;
        Action action;
    } cases[] = {
        {"0.9.1.0", "0.8.9.9", builtIn, Action::UpdateApp},  // the newer series comes first
        {"0.9.0.3", "0.8.9.9", builtIn, Action::UpdateRequired},
        {"0.9.0.2", "0.9.0.5", builtIn, Action::UpdateOptional},
        {"0.9.0.5", "0.9.0.2", builtIn, Action::UpdateOptional},
        {"0.9.0.4", "0.9.0.3", builtIn, Action::Ready},  // never down
        {"0.9.0.1", "0.9.0.1", std::nullopt, Action::Ready},
        {"", "0.9.0.3", builtIn, Action::Unreadable},
        {"0.9.0.3", "0.9.0", builtIn, Action::Unreadable},
    };
    for (auto& [main, rf, bundle, action] : cases)
        EXPECT_EQ(FirmwarePolicy::Decide(main, rf, bundle), action) << main << " " << rf;
    // Asked for one chip at a time: it needs flashing when it is older than the bundle. A version
    // that cannot be read gives no reason to flash.
    EXPECT_TRUE(FirmwarePolicy::NeedsFlash("0.9.0.2", builtIn));
    EXPECT_FALSE(FirmwarePolicy::NeedsFlash("0.9.0.3", builtIn));
    EXPECT_FALSE(FirmwarePolicy::NeedsFlash("0.9.0", builtIn));
}

TEST(FirmwareVersion, TellsWhatTheConnectedBoardCan) {
    const struct {
        const char *main, *rf;
        bool fill;
    } cases[] = {{"0.9.0.17", "0.9.0.17", true}, {"0.9.0.17", "", false}, {"0.9.1.0", "0.9.0.17", false}};
    // The versions are kept globally and both chips have to qualify: a missing RF version or a
    // main chip of another series is enough to rule filling out.
    for (auto& [main, rf, fill] : cases) {
        FirmwareCompatibility::SetConnectedVersions(main, rf);
        EXPECT_EQ(FirmwareCompatibility::SupportsFill(), fill) << main << " " << rf;
    }
    FirmwareCompatibility::SetConnectedVersions("", "");
    EXPECT_FALSE(FirmwareCompatibility::IsSupportedVersion(Version{0, 9, 0}));
    EXPECT_FALSE(FirmwareCompatibility::IsSupported(nullptr));
    Protocol::Version version;
    // Unset protobuf numbers read as 0, so the minor number alone makes this a 0.9.0 version.
    version.set_minor(9);
    EXPECT_TRUE(FirmwareCompatibility::IsSupported(&version));
}

TEST(FirmwareBytes, HaveTheirChecksum) {
    const std::string digits = "123456789";
    // The standard check value of CRC-32 for these nine digits.
    EXPECT_EQ(FirmwareCrc32::Calculate(digits, 9), 0xCBF43926u);
    EXPECT_EQ(FirmwareCrc32::Calculate(digits, 0), 0u);
    // A checksum can be continued: four bytes first, then the other five from offset 4, give the
    // same as nine at once.
    EXPECT_EQ(FirmwareCrc32::Update(FirmwareCrc32::Calculate(digits, 4), digits, 4, 5), 0xCBF43926u);
    // An offset past the end is refused even with nothing to read, and so is a range that runs
    // over it: 4 + 6 is more than 9.
    EXPECT_THROW(FirmwareCrc32::Update(0, digits, 10, 0), std::invalid_argument);
    EXPECT_THROW(FirmwareCrc32::Update(0, digits, 4, 6), std::invalid_argument);
    EXPECT_EQ(ByteUtils::ToHexDump("\x01\xFF", " ", "0x"), "0x01 0xFF");
    // The short last row is filled with spaces to keep the text column in line, and a byte that
    // cannot be printed becomes a dot.
    EXPECT_EQ(ByteUtils::ToDetailedHexDump("AB\x01", 2), "0000: 41 42  AB\n0002: 01     .\n");
}

class BundledFirmwareTest : public engine::EngineTest {
protected:
    static std::string Resource(const std::string& name) {
        return engine::Catalogue::Load<engine::TextAsset>("Firmware/" + name).Result()->text;
    }
    // Puts another text in the place of a resource. This has to come before the first Load, which
    // holds on to its result.
    static void Replace(const std::string& name, const std::string& text) {
        engine::Catalogue::Add("Firmware/" + name,
                               std::make_shared<engine::TextAsset>(engine::TextAsset{text}));
    }
};

TEST_F(BundledFirmwareTest, ComesWithTheApp) {
    std::string error;
    const auto bundle = BundledFirmware::Load(error);
    ASSERT_TRUE(bundle) << error;
    EXPECT_TRUE(FirmwarePolicy::InSeries(bundle->Version));
    EXPECT_TRUE(bundle->Main.size() % 112 != 0 || bundle->Rf.size() % 112 != 0);
    // The second call returns the same bundle and does not read it again.
    EXPECT_EQ(BundledFirmware::Load(error), bundle);
}

TEST_F(BundledFirmwareTest, IsCheckedBeforeItIsUsed) {
    const std::string main = Resource("main"), rf = Resource("rf");
    // Makes a manifest that fits the firmware after the change, so that a case breaks one rule and
    // the other checks still pass.
    auto check = [&](auto change) {
        BundledFirmwareInfo info{"0.9.0.3", 0, "", 0, ""};
        std::string changedMain = main, changedRf = rf;
        change(info, changedMain, changedRf);
        // 0 and an empty text mean "fill in", which lets a case bring its own wrong size. The RF
        // values below are overwritten in any case.
        if (info.mainSize == 0) info.mainSize = static_cast<long long>(changedMain.size());
        if (info.mainSha256.empty()) info.mainSha256 = FirmwarePolicy::Sha256(changedMain);
        info.rfSize = static_cast<long long>(changedRf.size());
        info.rfSha256 = FirmwarePolicy::Sha256(changedRf);
        // Hex digits in capitals must be accepted too.
        for (char& digit : info.rfSha256) digit = static_cast<char>(std::toupper(digit));
        return FirmwarePolicy::ValidateBundle(&info, changedMain, changedRf);
    };
    using Info = BundledFirmwareInfo;
    using Text = std::string;
    EXPECT_EQ(check([](Info&, Text&, Text&) {}), "");
    EXPECT_EQ(check([](Info& info, Text&, Text&) { info.version = "0.9.0"; }),
              "firmware.json 的 version 必须是四段版本号：0.9.0");
    EXPECT_EQ(check([](Info& info, Text&, Text&) { info.version = "0.9.1.0"; }),
              "内置固件 0.9.1.0 不属于 App 支持的系列 0.9.0.x");
    EXPECT_EQ(check([](Info&, Text&, Text& rf) { rf.clear(); }), "缺少内置 RF 固件 rf.bytes");
    EXPECT_EQ(check([](Info& info, Text&, Text&) { info.mainSize = 7; }),
              "main.bytes 的大小或 SHA-256 与 firmware.json 不一致");
    // Byte 16 of an MCUboot header begins the flags, where 0x04 and 0x08 mark encryption with a
    // 128 or 256 bit key. Neither of them, or both at once, is refused. The checksum is made after
    // the change, so it is not what fails.
    for (char flags : {'\x00', '\x0C'})
        EXPECT_EQ(check([&](Info&, Text&, Text& rf) { rf[16] = flags; }),
                  "rf.bytes 必须使用 MCUboot 加密升级固件");
    // One byte short of the 32 that an MCUboot header takes.
    EXPECT_EQ(check([](Info&, Text& main, Text&) { main.resize(31); }),
              "main.bytes 必须使用 MCUboot 加密升级固件");
}

TEST_F(BundledFirmwareTest, AFailureHoldsUntilTheAppRestarts) {
    ExpectLog("[固件] 内置固件读取失败：");
    // Read first, as the broken text is about to take its place.
    const std::string manifest = Resource("firmware");
    Replace("firmware", "{ broken");
    std::string error, again;
    EXPECT_FALSE(BundledFirmware::Load(error));
    Replace("firmware", "\uFEFF\uFEFF" + manifest);
    // The manifest is whole again by now, but the first failure and its message are kept.
    EXPECT_FALSE(BundledFirmware::Load(again));
    EXPECT_EQ(again, error);
    EXPECT_NE(error, "");
}

TEST_F(BundledFirmwareTest, AManifestMayBeginWithByteOrderMarks) {
    Replace("firmware", "\uFEFF\uFEFF" + Resource("firmware"));
    std::string error;
    EXPECT_TRUE(BundledFirmware::Load(error)) << error;
}

}  // namespace
}  // namespace Zantor
