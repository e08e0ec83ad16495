// The log as a file that people get: as text, and packed.
#pragma once
#include <string>

#include "diagnostics/LogBook.h"

namespace Zantor {

// Three lines for each: its type, what it says, where it was written.
std::string BuildLogsText(const LogBook& logs);

// "Zantor_20260131_180509", to which the extension is added.
std::string CreateFileName(const std::string& start = "Zantor_");

// A zip archive with this one file in it. Any thread may call; what fails throws.
std::string CompressLogFile(const std::string& text, const std::string& fileName);

}  // namespace Zantor
