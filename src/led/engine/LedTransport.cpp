#include "led/engine/LedTransport.h"

#include <algorithm>
#include <stdexcept>

#include "board_link/MessageProcessor.h"
#include "engine/core/Reset.h"
#include "foundation/RuntimeShutdown.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedBoardOwners.h"
#include "led/engine/LedColorPalette.h"
#include "led/engine/LedOutputBrightness.h"
#include "led/engine/LedStateStore.h"

namespace Zantor {
namespace {

int LedOf(std::uint32_t word) {
    return static_cast<int>(word >> 24);
}

[[maybe_unused]] const bool reset = engine::Reset::Also([] {
    LedTransport::DiagnosticMode = LedTransport::WinnerDisplayActive = false;
    LedTransport::ForgetAll();
});

}  // namespace

// --- Who may write

void LedTransport::Inside(int& depth, const Action& action) {
    ++depth;
    const engine::Finally leave([&depth] { --depth; });
    action();
}

bool LedTransport::WritesBlocked() {
    return RuntimeShutdown::IsStopping() || (DiagnosticMode && diagnosticWriteDepth == 0);
}

bool LedTransport::IsWinnerProtectedLed(int led) {
    return WinnerWriteBlocked() &&
           (led == LedAddressing::All || LedAddressing::GetKind(led) == LedLightKind::Path ||
            LedAddressing::IsPlayerColorAllowed(led));
}

bool LedTransport::IsHeldByOwner(int led) {
    using Owners = LedBoardOwners;
    return Owners::WheelFill.BlocksBackgroundWrite(led) || Owners::AdventureShow.BlocksBackgroundWrite(led) ||
           (freezeHailWriteDepth == 0 && Owners::IsFreezeHailBackgroundLight(led)) ||
           (mysteryConsortiumWriteDepth == 0 && Owners::IsMysteryConsortiumBackgroundLight(led)) ||
           (alienAbductionWriteDepth == 0 && Owners::IsAlienAbductionBackgroundLight(led)) ||
           (skyDeedWriteDepth == 0 && Owners::IsSkyDeedBackgroundLight(led)) ||
           (chargeConvergenceWriteDepth == 0 && Owners::IsChargeConvergenceBackgroundLight(led));
}

void LedTransport::WriteFreezeHailFrame(const LedColors& colors) {
    Inside(freezeHailWriteDepth, [&] { SendColors(colors); });
}

void LedTransport::WriteMysteryConsortiumFrame(const LedColors& colors) {
    Inside(mysteryConsortiumWriteDepth, [&] { SendBoardColorsTogether(colors); });
}

void LedTransport::WriteMysteryConsortiumPathFrameTogether(const LedColors& colors) {
    Inside(mysteryConsortiumWriteDepth, [&] { SendBoardPathColorsTogether(colors); });
}

// --- Fixed colours

// Without a processor there is no board either; none is made for this, least of all while the app quits.
bool LedTransport::Submit(const std::shared_ptr<Protocol::Request>& request) {
    if (!RuntimeShutdown::IsStopping() && !MessageProcessor::haveInstance()) return false;
    const auto& processor = MessageProcessor::Instance();
    return processor && processor->SendNoResponseRequest(request);
}

bool LedTransport::SubmitLedCtrl(std::span<const std::uint32_t> words, bool refresh) {
    const auto request = std::make_shared<Protocol::Request>();
    request->set_cmd(Protocol::LED_CTRL);
    request->mutable_led_ctrl()->mutable_leds()->Add(words.begin(), words.end());
    request->mutable_led_ctrl()->set_refresh(refresh);
    return Submit(request);
}

std::uint32_t LedTransport::Pack(int led, RGBColor color) {
    return static_cast<std::uint32_t>(led) << 24 | BuildRgb(LedOutputBrightness::ApplyForLed(led, color));
}

void LedTransport::SetLed(int led, RGBColor color) {
    SendPacked({Pack(led, color)}, true);
}

void LedTransport::SendColors(const LedColors& colors, bool refresh) {
    Words words;
    words.reserve(colors.size());
    for (const auto& [led, color] : colors) words.push_back(Pack(led, color));
    SendPacked(words, refresh);
}

void LedTransport::SendPacked(const Words& words, bool refresh) {
    if (WritesBlocked()) return;
    for (std::size_t first = 0; first < words.size(); first += MaxWordsPerRequest) {
        Words passed;
        for (const std::uint32_t word :
             std::span(words).subspan(first, std::min(MaxWordsPerRequest, words.size() - first))) {
            const int led = LedOf(word);
            if (IsWinnerProtectedLed(led) || IsHeldByOwner(led)) continue;
            if (led == LedAddressing::All) SentButtonColors.clear();
            if (IsButtonLed(led)) {
                const auto sent = SentButtonColors.find(led);
                if (refresh && sent != SentButtonColors.end() && sent->second == word) continue;
                if (!refresh) SentButtonColors.erase(led);
            }
            passed.push_back(word);
        }
        Remember(passed);
        if (passed.empty() || !SubmitLedCtrl(passed, refresh) || !refresh) continue;
        for (const std::uint32_t word : passed) {
            if (LedOf(word) == LedAddressing::All) SentButtonColors.clear();
            if (IsButtonLed(LedOf(word))) SentButtonColors[LedOf(word)] = word;
        }
    }
}

void LedTransport::AllOff() {
    SetLed(LedAddressing::All, LedColorPalette::Off);
    LedStateStore::Instance().ClearAllKnown();
}

void LedTransport::Remember(const Words& words) {
    for (const std::uint32_t word : words) {
        if (LedOf(word) == LedAddressing::All)
            Picture.clear();
        else
            Picture[LedOf(word)] = word;
    }
}

void LedTransport::SendAgain() {
    if (WritesBlocked()) return;
    Words words;
    for (const auto& [led, word] : Picture) words.push_back(word);
    SubmitTogether(words);
}

bool LedTransport::SubmitTogether(const Words& words) {
    for (std::size_t first = 0; first < words.size(); first += MaxWordsPerRequest) {
        const std::size_t count = std::min(MaxWordsPerRequest, words.size() - first);
        if (SubmitLedCtrl(std::span(words).subspan(first, count), first + count == words.size())) continue;
        engine::LogWarning("[灯效][棋盘同步帧] 发送失败，停止本帧，offset={0}，灯数={1}", first,
                           words.size());
        return false;
    }
    return true;
}

void LedTransport::SendBoardColorsTogether(const LedColors& colors, bool includePropertyLights,
                                           const Action& onSubmitted) {
    if (WinnerWriteBlocked() || WritesBlocked()) return;
    Words words;
    for (const auto& [led, color] : colors) {
        if (LedAddressing::GetKind(led) != LedLightKind::Path &&
            !(includePropertyLights && LedAddressing::IsPlayerColorAllowed(led))) {
            throw std::out_of_range("Only the requested board LEDs are supported. (colors)");
        }
        if (!IsHeldByOwner(led)) words.push_back(Pack(led, color));
    }
    Remember(words);
    const bool submitted = SubmitTogether(words);
    if (onSubmitted && submitted && !words.empty() && words.size() == colors.size()) onSubmitted();
}

bool LedTransport::TrySendBoardPathColorsTogether(const LedColors& colors) {
    bool submitted = false;
    SendBoardColorsTogether(colors, false, [&] { submitted = true; });
    return submitted;
}

bool LedTransport::IsButtonLed(int led) {
    return LedAddressing::GetKind(led) == LedLightKind::BoardButton;
}

}  // namespace Zantor
