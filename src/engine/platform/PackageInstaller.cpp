#include "engine/platform/PackageInstaller.h"

#include "engine/core/Reset.h"
#include "engine/platform/Device.h"

namespace engine {
namespace {

std::shared_ptr<PackageInstaller>& Current() {
    static std::shared_ptr<PackageInstaller> installer;
    return installer;
}
const bool freshAtReset = Reset::Also([] { Current() = nullptr; });

}  // namespace

PackageInstaller& PackageInstaller::Get() {
    if (!Current()) throw DeviceError("this phone installs no packages");
    return *Current();
}

void PackageInstaller::Use(std::shared_ptr<PackageInstaller> installer) {
    Current() = std::move(installer);
}

}  // namespace engine
