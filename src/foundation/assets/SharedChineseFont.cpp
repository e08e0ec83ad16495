#include "foundation/assets/SharedChineseFont.h"

#include <stdexcept>

#include "engine/assets/Catalogue.h"
#include "engine/core/Clock.h"
#include "engine/core/Reset.h"
#include "engine/platform/Device.h"

namespace Zantor {
namespace {
const bool reset = engine::Reset::Also([] { SharedChineseFont::ResetForPlay(); });
int quitting = 0;
}  // namespace

using engine::Clock;
using engine::Font;
using engine::LogInfo;

bool SharedChineseFont::IsReady() {
    return handle.Succeeded() && Font::Default() == handle.Result();
}

engine::Routine SharedChineseFont::Initialize() {
    if (IsReady()) co_return;
    const double start = Clock::RealTime();
    LogInfo("[Startup] Shared font load started t={0:F3}s", start);
    // A second call during a load waits for the same load.
    if (!handle.IsValid()) handle = engine::Catalogue::LoadAsync<Font>(FontAssetPath);
    co_await handle.Done();
    const std::shared_ptr<Font> font = handle.Result();
    if (!font) {
        engine::LogError("[SharedChineseFont] Failed to load shared Chinese font: {0}", handle.Error());
        handle.Release();
        co_return;
    }
    const double loaded = Clock::RealTime();
    LogInfo("[Startup] Shared font asset loaded, elapsed={0:F3}s", loaded - start);
    InstallDefault(font);
    LogInfo("[Startup] Shared font default installed, elapsed={0:F3}s", Clock::RealTime() - loaded);
    LogInfo("[SharedChineseFont] Shared Chinese font ready.");
}

void SharedChineseFont::InstallDefault(const std::shared_ptr<Font>& font) {
    if (!font) throw std::invalid_argument("font");
    if (!originalDefault) originalDefault = Font::Default();
    Font::SetDefault(font);
}

void SharedChineseFont::RestoreDefault() {
    if (originalDefault) Font::SetDefault(*originalDefault);
    originalDefault.reset();
}

void SharedChineseFont::ResetForPlay() {
    RestoreDefault();
    handle.Release();
    handle = {};
    engine::Device::RemoveQuitting(quitting);
    quitting = engine::Device::AddQuitting(&SharedChineseFont::RestoreDefault);
}

}  // namespace Zantor
