/*
 * Turns the log into plain text and packs a text into a zip archive held wholly in memory.
 * CompressLogFile writes the archive into a growable buffer, closes it, then opens the same buffer
 * again to read the finished bytes. Each step is checked and throws on failure, while the owning
 * pointers free what was made so far.
 */
#include "diagnostics/LogArchive.h"

#include <zip.h>

#include <memory>
#include <stdexcept>

#include "engine/core/Clock.h"

namespace Zantor {
namespace {

void Check(bool went, const char* step) {
    if (!went) throw std::runtime_error(std::string("zip: ") + step);
}

}  // namespace

std::string BuildLogsText(const LogBook& logs) {
    std::string text;
    for (const LogBook::Entry& entry : logs.All()) {
        text.append(LogTypeName(entry.type)) += '\n';
        text.append(entry.condition) += '\n';
        text.append(entry.stacktrace) += '\n';
    }
    return text;
}

std::string CreateFileName(const std::string& start) {
    // Local time to the second: two names made within one second are the same.
    return start + engine::FormatDate("yyyyMMdd_HHmmss", engine::Clock::LocalNow());
}

std::string CompressLogFile(const std::string& text, const std::string& fileName) {
    // The archive takes one reference to its buffer, and is written into it when it closes.
    const std::unique_ptr<zip_source_t, decltype(&zip_source_free)> buffer(
        zip_source_buffer_create(nullptr, 0, 0, nullptr), zip_source_free);
    Check(buffer != nullptr, "no buffer");
    std::unique_ptr<zip_t, decltype(&zip_discard)> archive(
        zip_open_from_source(buffer.get(), ZIP_TRUNCATE, nullptr), zip_discard);
    Check(archive != nullptr, "no archive");
    // A second reference, since both the archive and our own pointer give one up; without it the
    // buffer would be gone before it is read below.
    zip_source_keep(buffer.get());

    // The text isn't copied, and is read only when the archive closes, so it must stay unchanged
    // until then.
    zip_source_t* content = zip_source_buffer(archive.get(), text.data(), text.size(), 0);
    const zip_int64_t index = zip_file_add(archive.get(), fileName.c_str(), content, ZIP_FL_ENC_UTF_8);
    // The archive owns the content only once it was added.
    if (index < 0) zip_source_free(content);
    Check(index >= 0, "the file can't be added");
    Check(zip_set_file_compression(archive.get(), static_cast<zip_uint64_t>(index), ZIP_CM_DEFLATE, 0) == 0,
          "the file can't be compressed");
    // A failed close leaves the archive open, and its pointer then discards it.
    Check(zip_close(archive.get()) == 0, "the archive can't be written");
    [[maybe_unused]] const zip_t* closed = archive.release();  // closing frees it

    zip_stat_t about;
    Check(zip_source_open(buffer.get()) == 0 && zip_source_stat(buffer.get(), &about) == 0, "no content");
    std::string result(about.size, '\0');
    const zip_int64_t read = zip_source_read(buffer.get(), result.data(), result.size());
    zip_source_close(buffer.get());
    // A failed read gives -1, which is caught here as well.
    Check(read == static_cast<zip_int64_t>(result.size()), "the content is cut off");
    return result;
}

}  // namespace Zantor
