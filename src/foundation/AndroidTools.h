// The maker's helper class of the phone, called by method name. Only the files folder and the app's
// identifier matter to the app; the rest is one generic call.
#pragma once
#include <string>
#include <vector>

namespace Zantor {

class AndroidTools {
public:
    static AndroidTools& instance();

    // Throws engine::DeviceError when the phone refuses or has no such method.
    std::string Call(const std::string& method, const std::vector<std::string>& arguments = {}) const;

    std::string GetFilesDirPath() const { return Call("GetFilesDirPath"); }
    std::string GetBundleId() const { return Call("GetBundleId"); }
    std::string GetBundleVersion() const { return Call("GetAppVersionCode"); }
    std::string GetAndroidResPath() const;
};

}  // namespace Zantor
