#include "diagnostics/LogUpload.h"

#include <algorithm>
#include <utility>

#include "engine/core/Log.h"
#include "engine/platform/Device.h"

namespace Zantor {
namespace {

using namespace engine;

std::string BuildUploadUrl(const UpdateServers& servers, const LogUpload& upload) {
    std::string url = servers.externalLogUploadUrl;
    if (!servers.MayAsk(url)) return "";
    if (servers.externalUploadMode == LogUploadMode::PutToLogsDirectory)
        url += (url.ends_with('/') ? "" : "/") + upload.fileName;
    if (!upload.directory.empty())
        url += (url.find('?') == std::string::npos ? "?dir=" : "&dir=") + upload.directory;
    return url;
}

void FillForm(HttpRequest& request, LogUpload& upload, const std::string& token) {
    request.form = {{"file", std::move(upload.content), upload.fileName, upload.contentType},
                    {"product", "Zantor"},
                    {"version", Device::VersionName()},
                    {"device", Device::Name()}};
    if (!upload.directory.empty())
        for (const char* name : {"directory", "dir", "folder"})
            request.form.push_back({name, upload.directory});
    if (!token.empty()) request.form.push_back({"token", token});
}

}  // namespace

HttpRequest BuildUploadRequest(const UpdateServers& servers, LogUpload upload) {
    HttpRequest request{.url = BuildUploadUrl(servers, upload), .method = "POST"};
    request.timeout = std::max(servers.logUploadTimeout, 1);
    request.authorities = servers.authorities;
    request.headers = {"User-Agent: Zantor/" + Device::VersionName()};
    const std::string token = request.url.starts_with("https://") ? servers.logUploadToken : "";
    if (!token.empty()) request.headers.push_back("X-Upload-Token: " + token);
    if (servers.externalUploadMode == LogUploadMode::MultipartFormPost) {
        FillForm(request, upload, token);
        return request;
    }
    request.headers.push_back("Content-Type: " + upload.contentType);
    request.body = std::move(upload.content);
    if (servers.externalUploadMode == LogUploadMode::PutToLogsDirectory) {
        request.method = "PUT";
        return request;
    }
    // Raw texts may be large: a slow line has the time that it needs while it moves.
    request.silence = std::exchange(request.timeout, 0);
    request.direct = true;
    request.headers.push_back("Connection: close");
    request.headers.push_back("X-File-Name: " + upload.fileName);
    request.headers.push_back("X-Log-File-Name: " + upload.fileName);
    if (!upload.directory.empty()) request.headers.push_back("X-Upload-Directory: " + upload.directory);
    return request;
}

Routine UploadFileToUrl(UpdateServers servers, LogUpload upload, bool* success) {
    const std::string label = upload.label;
    HttpRequest request = BuildUploadRequest(servers, std::move(upload));
    const std::string url = request.url;
    LogInfo("Uploading {0} to External: {1}", label, url);
    const std::shared_ptr<HttpAnswer> answer = Http::Send(std::move(request));
    co_await Until([answer] { return answer->Done(); });
    *success = answer->result == HttpResult::Success && answer->status >= 200 && answer->status < 300;
    if (*success) {
        LogInfo("Upload {0} to External success: {1} {2}", label, url, answer->body);
    } else {
        const std::string error = answer->error.empty() ? Format("HTTP {0}", answer->status) : answer->error;
        LogError("Upload {0} to External failed: {1} {2}", label, error, answer->body);
    }
}

}  // namespace Zantor
