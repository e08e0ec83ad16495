// How long a transfer takes: both images are written over and over, for developers.
#include "devices/FirmwareCompatibility.h"
#include "engine/core/Log.h"
#include "game/flow/GameLauncher.h"
#include "ui/panels/setup/UIGameLauncher.h"
#include "updates/FirmwareUpgradeMgr.h"

namespace Zantor {

// Each round asks for an image, transfers it, reads the board again and offers another round. The
// loop is left only through a return, after an answer other than First to the closing question or
// with no answer to the opening one.
engine::Routine GameLauncher::RunFirmwareSpeedTest() {
    engine::LogWarning(
        "[固件测速] 临时模式已开启：跳过正式更新清单，支持同版本/降级测速；每次完整传输RF和MAIN，"
        "不确认安装版本。");
    const auto known = [](const std::string& version) { return version.empty() ? "未知" : version; };
    for (;;) {
        Controllers board = CurrentControllers();
        co_await Decide(
            "固件升级测速",
            "当前 MAIN " + known(board.mainVersion) + " / RF " + known(board.rfVersion) +
                "\n选择本次刷写文件，RF和MAIN均完整传输。\n0.9.0.3文件实际为0.9.0.1，仅测试耗时。",
            "刷写 0.9.0.3", "刷写 0.9.0.2");
        // None means that the panel went away, so no transfer is started.
        if (_choice == Choice::None) co_return;
        const std::string target = _choice == Choice::First ? "0.9.0.3" : "0.9.0.2";

        // A new manager for each round, so Succeeded and Error speak of this transfer alone.
        FirmwareUpgradeMgr upgrade(FirmwareCrcCalculator, [](float fraction, const std::string& text) {
            if (auto* panel = ReleasePanel()) panel->ShowFirmwareUpgradeProgress(fraction, text);
        });
        upgrade.SpeedTestMode = true;
        upgrade.KnownImages = servers.testImages;
        upgrade.Authorities = servers.authorities;
        // An address that MayAsk refuses is replaced by an empty one, as is done for the main
        // server below.
        upgrade.FallbackBaseUrl =
            servers.MayAsk(servers.externalFirmwareBaseUrl) ? servers.externalFirmwareBaseUrl : "";
        engine::LogInfo("[固件测速][方案] target={0}, packetSize={1}, fullTransfer=True, diagnostics=link-v2",
                        target, FirmwareUpgradeMgr::PacketSize);
        {
            const auto hold = [](bool active) {
                if (auto* panel = ReleasePanel()) panel->SetReleaseUpgradeActive(active);
            };
            hold(true);
            // Ends the hold before the result dialogs, also if the transfer throws.
            const engine::Finally released([hold] { hold(false); });
            co_await upgrade.Upgrade(servers.MayAsk(servers.nasBaseUrl) ? servers.nasBaseUrl : "", target);
        }
        // Asked after a failure too, since the answers stored before the transfer may no longer
        // describe the board.
        co_await AskControllers();
        board = CurrentControllers();
        const std::string main = known(board.mainVersion), rf = known(board.rfVersion);
        FirmwareCompatibility::SetConnectedVersions(main, rf);
        if (upgrade.Succeeded)
            co_await Decide(
                "本次测速完成",
                engine::Format(
                    "本轮：{0} / {1}字节。RF和MAIN已传输并通过CRC校验，通信已恢复。\n当前 MAIN {2} / "
                    "RF {3}\n未校验实际安装版本；耗时见Reporter日志。",
                    target, FirmwareUpgradeMgr::PacketSize, main, rf),
                "再次测试", "进入游戏");
        else
            co_await Decide("本次测速中止", upgrade.Error, "再次测试", "退出");
        if (_choice == Choice::First) continue;
        // Reached by Second and by None alike: a completed transfer lets the game go on, a failed
        // one blocks the flow and exits.
        if (upgrade.Succeeded) {
            FinishReleaseCheck();
        } else {
            _releaseFlowBlocked = true;
            ExitApp();
        }
        co_return;
    }
}

}  // namespace Zantor
