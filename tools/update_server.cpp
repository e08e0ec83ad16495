// A server for updates on this machine, until its input ends. It has a newer app, which takes some seconds to
// download, and the firmware that the app brings along, under both versions that the speed test asks for.
// Logs and saved games that the app uploads lie beside the file in the end, as does the server's certificate.
//
//   update_server 1.0.1 servers.json
//   zantor --android --servers servers.json
//
// A third word spoils the new app: "signer" has signed it with another key, "cut" breaks off in the middle,
// "page" sends a web page in its place, "certificate" has it on a host that the server's doesn't name.
#include <filesystem>
#include <iostream>

#include "engine/assets/Catalogue.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/platform/Device.h"
#include "HowToUse.h"
#include "simulator/Installer.h"
#include "simulator/LocalServer.h"
#include "updates/BundledFirmware.h"
#include "updates/FirmwarePolicy.h"
#include "updates/UpdateServers.h"

using namespace Zantor;
using simulator::Installer;
using simulator::LocalServer;

namespace {

constexpr std::size_t PackageBytes = 12'000'000, BytesPerSecond = 1'500'000;

std::string AnswerWithApp(const std::string& version, const std::string& fault) {
    if (fault == "page") return LocalServer::Ok("<html><body>Please log in to this network.</body></html>");
    const std::string key = fault == "signer" ? "somebody else's key" : Installer::OwnKey;
    std::string answer = LocalServer::Ok(Installer::MakePackage(engine::Device::AppIdentifier(), version, key,
                                                                std::string(PackageBytes, '.')));
    if (fault == "cut") answer.resize(answer.size() / 2);
    return answer;
}

void SaveUploads(LocalServer& server, const std::filesystem::path& folder) {
    for (const std::string& request : server.Requests()) {
        const std::string field = "X-File-Name: ";
        const std::size_t name = request.find(field), body = request.find("\r\n\r\n");
        if (name > body || body == std::string::npos) continue;
        const std::size_t begin = name + field.size();
        const std::filesystem::path file = request.substr(begin, request.find('\r', begin) - begin);
        engine::Guarded(file.string(), [&] {  // whoever uploads may name it as he likes
            engine::Files::Write(folder / file.filename(), request.substr(body + 4));
        });
    }
}

}  // namespace

int main(int count, char** arguments) {
    const std::string fault = count == 4 ? arguments[3] : "";
    const bool known =
        fault.empty() || fault == "signer" || fault == "cut" || fault == "page" || fault == "certificate";
    const auto version = count >= 3 ? FirmwarePolicy::TryParseAppVersion(arguments[1]) : std::nullopt;
    if (!version || !known || count > 4) return SayHowToUse();
    std::string error;
    const auto firmware = engine::Catalogue::Initialize() ? BundledFirmware::Load(error) : nullptr;
    if (!firmware) {
        std::cerr << "no firmware: " << error << "\n";
        return 1;
    }

    const std::filesystem::path file = std::filesystem::absolute(arguments[2]);
    const std::string host = "127.0.0.1";
    LocalServer server(host);
    server.SetSpeed(BytesPerSecond);
    UpdateServers servers;
    servers.authorities = file.parent_path() / "certificate.pem";
    engine::Files::Write(servers.authorities, server.Certificate());
    const std::string number = version->ToText();
    server.Put("/version.txt", LocalServer::Ok(number + "\n"));
    server.Put(engine::Format("/Zantor_V{0}.apk", number), AnswerWithApp(number, fault));
    for (const std::string target : {"0.9.0.3", "0.9.0.2"}) {
        for (const std::string part : {"rfhost", "main"}) {
            const std::string& image = part == "main" ? firmware->Main : firmware->Rf;
            const std::string name = engine::Format("{0}-{1}.bin", part, target);
            server.Put(engine::Format("/{0}/{1}", target, name), LocalServer::Ok(image));
            servers.testImages.push_back(
                {name, static_cast<long long>(image.size()), FirmwarePolicy::Sha256(image)});
        }
    }
    servers.externalVersionUrl = server.Url("/version.txt");
    servers.externalApkUrl = server.Url("/Zantor_V{0}.apk");
    if (fault == "certificate")
        servers.externalApkUrl.replace(servers.externalApkUrl.find(host), host.size(), "localhost");
    servers.externalFirmwareBaseUrl = server.Url("");
    server.Put("/upload-log.php", LocalServer::Ok("stored"));
    servers.externalLogUploadUrl = server.Url("/upload-log.php");
    engine::Files::Write(file, engine::WriteJson(servers));
    std::cout << server.Url("/") << ", until the end of the input" << std::endl;
    std::cin.ignore(std::numeric_limits<std::streamsize>::max(), EOF);
    SaveUploads(server, file.parent_path());
}
