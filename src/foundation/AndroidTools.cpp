#include "foundation/AndroidTools.h"

#include "engine/core/Format.h"
#include "engine/platform/Device.h"

namespace Zantor {

AndroidTools& AndroidTools::instance() {
    static AndroidTools tools;
    return tools;
}

std::string AndroidTools::Call(const std::string& method, const std::vector<std::string>& arguments) const {
    using engine::Device;
    if (method == "GetFilesDirPath") return Device::FilesFolder();
    if (method == "GetBundleId") return Device::AppIdentifier();
    if (method == "GetAppVersionCode") return std::to_string(Device::VersionCode());
    throw engine::DeviceError("the phone has no method " + method);
}

std::string AndroidTools::GetAndroidResPath() const {
    std::string path = GetFilesDirPath();
    return path.empty() ? engine::Format("/data/data/{0}/files/", GetBundleId()) : path;
}

}  // namespace Zantor
