// A server for updates on this machine, until its input ends. It has a newer app, and the firmware that the
// app brings along, under both versions that the speed test asks for. Logs and saved games that the app
// uploads lie beside the file in the end.
//
//   update_server 1.0.1 servers.json
//   zantor --android --servers servers.json
#include <filesystem>
#include <iostream>

#include "engine/assets/Catalogue.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/platform/Device.h"
#include "simulator/Installer.h"
#include "simulator/LocalServer.h"
#include "updates/BundledFirmware.h"
#include "updates/FirmwarePolicy.h"
#include "updates/UpdateServers.h"

using namespace Zantor;
using simulator::Installer;
using simulator::LocalServer;

namespace {

void SaveUploads(LocalServer& server, const std::filesystem::path& folder) {
    for (const std::string& request : server.Requests()) {
        const std::string field = "X-File-Name: ";
        const std::size_t name = request.find(field), body = request.find("\r\n\r\n");
        if (name > body || body == std::string::npos) continue;
        const std::size_t begin = name + field.size();
        const std::filesystem::path file = request.substr(begin, request.find('\r', begin) - begin);
        engine::Files::Write(folder / file.filename(), request.substr(body + 4));
    }
}

}  // namespace

int main(int count, char** arguments) {
    const auto version = count == 3 ? FirmwarePolicy::TryParseAppVersion(arguments[1]) : std::nullopt;
    if (!version) {
        std::cerr << "update_server VERSION SERVERS.json\n";
        return 2;
    }
    std::string error;
    const auto firmware = engine::Catalogue::Initialize() ? BundledFirmware::Load(error) : nullptr;
    if (!firmware) {
        std::cerr << "no firmware: " << error << "\n";
        return 1;
    }

    LocalServer server;
    UpdateServers servers;
    const std::string number = version->ToText();
    server.Put("/version.txt", LocalServer::Ok(number + "\n"));
    server.Put("/Zantor_V" + number + ".apk",
               LocalServer::Ok(Installer::MakePackage(engine::Device::AppIdentifier(), number,
                                                      Installer::OwnKey, "the new app")));
    for (const std::string target : {"0.9.0.3", "0.9.0.2"}) {
        for (const std::string part : {"rfhost", "main"}) {
            const std::string& image = part == "main" ? firmware->Main : firmware->Rf;
            const std::string name = part + "-" + target + ".bin";
            server.Put("/" + target + "/" + name, LocalServer::Ok(image));
            servers.testImages.push_back(
                {name, static_cast<long long>(image.size()), FirmwarePolicy::Sha256(image)});
        }
    }
    servers.externalVersionUrl = server.Url("/version.txt");
    servers.externalApkUrl = server.Url("/Zantor_V{0}.apk");
    servers.externalFirmwareBaseUrl = server.Url("");
    server.Put("/upload-log.php", LocalServer::Ok("stored"));
    servers.externalLogUploadUrl = server.Url("/upload-log.php");
    servers.plainHost = "127.0.0.1";
    engine::Files::Write(arguments[2], engine::WriteJson(servers));
    std::cout << server.Url("/") << ", until the end of the input" << std::endl;
    std::cin.ignore(std::numeric_limits<std::streamsize>::max(), EOF);
    SaveUploads(server, std::filesystem::path(arguments[2]).parent_path());
}
