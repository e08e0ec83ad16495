// Sends a file to the server that collects logs, in whatever way that server wants it.
#pragma once
#include <string>

#include "engine/platform/Http.h"
#include "engine/scene/Routine.h"
#include "updates/UpdateServers.h"

namespace Zantor {

struct LogUpload {
    std::string label;  // what the app's log calls it
    std::string fileName, contentType, content;
    std::string directory = {};  // at the server; empty: where logs belong
};

// The whole request. Its URL is empty when there is no server, or none that may be asked.
engine::HttpRequest BuildUploadRequest(const UpdateServers& servers, LogUpload upload);

// Tells of its outcome before it ends; who stops it hears nothing.
engine::Routine UploadFileToUrl(UpdateServers servers, LogUpload upload, bool* success);

}  // namespace Zantor
