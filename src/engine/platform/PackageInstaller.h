// What Android does with packages: it reads them, asks whether this app may install any, and installs them.
// Other phones have no such thing.
#pragma once
#include <memory>
#include <optional>
#include <string>

namespace engine {

struct PackageInfo {
    std::string packageName, versionName;
    std::string signer;  // the digest of the certificate that it is signed with
};

// Every call may throw DeviceError.
class PackageInstaller {
public:
    virtual ~PackageInstaller() = default;

    virtual PackageInfo Installed() = 0;  // this app
    // None for what is no package, or one that was changed after it was signed.
    virtual std::optional<PackageInfo> Read(const std::string& path) = 0;

    virtual bool CanRequestPackageInstalls() = 0;
    // Hands the system a content address that it may read, and the person decides there.
    virtual void InstallApk(const std::string& path) = 0;
    // The app loses the focus until the person comes back.
    virtual void OpenUnknownSourcesSettings() = 0;

    // Throws DeviceError where there is none.
    static PackageInstaller& Get();
    static void Use(std::shared_ptr<PackageInstaller> installer);  // until the next Reset
};

}  // namespace engine
