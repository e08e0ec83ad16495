// Where new versions are looked for, and what is taken from there. All of it may be empty: then nobody is
// asked.
#pragma once
#include <string>
#include <vector>

namespace Zantor {

// A firmware image that the speed test may flash.
struct TestImage {
    std::string fileName;
    long long size = 0;
    std::string sha256;

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("fileName", fileName);
        visit("size", size);
        visit("sha256", sha256);
    }
};

enum class LogUploadMode { PutToLogsDirectory, MultipartFormPost, RawTextPost };

struct UpdateServers {
    static constexpr const char* Resource = "UpdateServers";

    std::string nasBaseUrl;                          // a server in the local network, which is asked first
    std::string externalVersionUrl, externalApkUrl;  // "{0}" in the latter is the version
    std::string externalFirmwareBaseUrl;
    int internalTimeout = 3, externalTimeout = 5;  // seconds

    // What takes logs and saved games. The token is shown to it only over HTTPS.
    std::string externalLogUploadUrl, logUploadToken;
    LogUploadMode externalUploadMode = LogUploadMode::RawTextPost;
    int logUploadTimeout = 10;  // seconds

    // For tests: the one host that may be asked without encryption, and a PEM file with those whose
    // certificates are trusted in place of the phone's own list.
    std::string plainHost, authorities;
    std::vector<TestImage> testImages;

    // What the app ships with, or what stands in the file.
    static UpdateServers Load(const std::string& file = {});

    // HTTPS, or the plain host. What is refused stands in the log.
    bool MayAsk(const std::string& url) const;

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("nasBaseUrl", nasBaseUrl);
        visit("externalVersionUrl", externalVersionUrl);
        visit("externalApkUrl", externalApkUrl);
        visit("externalFirmwareBaseUrl", externalFirmwareBaseUrl);
        visit("internalTimeout", internalTimeout);
        visit("externalTimeout", externalTimeout);
        visit("externalLogUploadUrl", externalLogUploadUrl);
        visit("logUploadToken", logUploadToken);
        visit("externalUploadMode", externalUploadMode);
        visit("logUploadTimeout", logUploadTimeout);
        visit("plainHost", plainHost);
        visit("authorities", authorities);
        visit("testImages", testImages);
    }
};

}  // namespace Zantor
