/*
 * Reads a manifest and two images from the app's resources, has FirmwarePolicy check them as one
 * set, and keeps the outcome for later calls. Success is kept as the bundle and failure as the
 * error text, so a second call reads nothing again.
 */
#include "updates/BundledFirmware.h"

#include <optional>

#include "engine/assets/Catalogue.h"
#include "engine/assets/TextAsset.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Reset.h"
#include "updates/FirmwarePolicy.h"

namespace Zantor {
namespace {

// Load takes both being empty to mean that nothing has been tried yet.
std::shared_ptr<const BundledFirmware> cached;
std::string loadError;

const bool reset = engine::Reset::Also([] {
    cached = nullptr;
    loadError.clear();
});

// None when there is no such resource.
std::optional<std::string> Read(const std::string& name) {
    using engine::Catalogue, engine::TextAsset;
    const std::string address = std::string(BundledFirmware::ResourceFolder) + "/" + name;
    if (!Catalogue::Exists<TextAsset>(address)) return std::nullopt;
    const auto handle = Catalogue::Load<TextAsset>(address);
    // A resource that exists but does not load throws, unlike a missing one; Load turns that into
    // loadError.
    if (!handle.Succeeded()) throw std::runtime_error(handle.Error());
    return handle.Result()->text;
}

std::shared_ptr<BundledFirmwareInfo> ReadManifest() {
    auto text = Read("firmware");
    if (!text) return nullptr;
    while (text->starts_with("\uFEFF")) text->erase(0, 3);
    return engine::FromJson<std::shared_ptr<BundledFirmwareInfo>>(engine::Json::Parse(*text));
}

}  // namespace

std::shared_ptr<const BundledFirmware> BundledFirmware::Load(std::string& error) {
    error = loadError;
    if (cached || !loadError.empty()) return cached;

    std::shared_ptr<BundledFirmwareInfo> manifest;
    auto bundle = std::make_shared<BundledFirmware>();
    try {
        manifest = ReadManifest();
        // A missing image becomes empty text, which ValidateBundle reports by name.
        bundle->Main = Read("main").value_or("");
        bundle->Rf = Read("rf").value_or("");
        loadError = FirmwarePolicy::ValidateBundle(manifest.get(), bundle->Main, bundle->Rf);
    } catch (const std::exception& problem) {
        loadError = std::string("内置固件读取失败：") + problem.what();
    }
    error = loadError;
    if (!loadError.empty()) {
        engine::LogError("[固件] {0}", loadError);
        return nullptr;
    }
    // ValidateBundle has already refused a null manifest and a version that does not parse, so the
    // pointer can be used and the fallback is not reached.
    bundle->Version =
        FirmwarePolicy::TryParseFull(manifest->version).value_or(FirmwarePolicy::SupportedSeries);
    engine::LogInfo("[固件] 内置固件 {0}, MAIN={1}B, RF={2}B", manifest->version, bundle->Main.size(),
                    bundle->Rf.size());
    return cached = bundle;
}

}  // namespace Zantor
