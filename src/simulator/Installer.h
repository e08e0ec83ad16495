// Android's package installer, and packages that it can read. One is a line about itself, signed, and then
// its content; whoever changes either breaks the signature.
//
// The person at the phone comes back from the settings after a moment, with the permission or without it.
#pragma once
#include <string>

#include "engine/platform/PackageInstaller.h"
#include "simulator/Simulator.h"

namespace simulator {

class Installer : public engine::PackageInstaller {
public:
    explicit Installer(Simulator& simulator) : simulator_(simulator) {}

    engine::PackageInfo Installed() override;
    std::optional<engine::PackageInfo> Read(const std::string& path) override;
    bool CanRequestPackageInstalls() override;
    void InstallApk(const std::string& path) override;
    void OpenUnknownSourcesSettings() override;

    std::string opened;  // the package that the person was last asked about

    // The key is any text; this app is signed with OwnKey.
    static constexpr const char* OwnKey = "the key that Zantor is signed with";
    static std::string MakePackage(const std::string& packageName, const std::string& versionName,
                                   const std::string& key, const std::string& content);

private:
    Simulator& simulator_;
};

}  // namespace simulator
