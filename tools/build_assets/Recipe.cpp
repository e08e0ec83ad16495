#include "Recipe.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <stdexcept>

#include "engine/core/Digest.h"

std::string KeyOf(std::initializer_list<std::string_view> parts) {
    std::string all;
    for (std::string_view part : parts) all.append(std::to_string(part.size())).append(":").append(part);
    return engine::Sha256(all).substr(0, 32);
}

std::string ReadFile(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    std::string text(std::istreambuf_iterator<char>(stream), {});
    if (!stream) throw std::runtime_error(file.string() + " can't be read");
    return text;
}

void WriteFile(const std::filesystem::path& file, std::string_view content) {
    std::ofstream stream(file, std::ios::binary);
    stream << content;
    stream.close();
    if (!stream) throw std::runtime_error(file.string() + " can't be written");
}

std::vector<std::string> ValuesOf(const std::string& attribute, const std::string& text) {
    std::vector<std::string> values;
    for (std::size_t at = 0; (at = text.find(attribute + "=", at)) != std::string::npos;) {
        at += attribute.size() + 1;
        const char quote = text[at];
        const std::size_t end = text.find(quote, at + 1);
        if ((quote == '"' || quote == '\'') && end != std::string::npos)
            values.push_back(text.substr(at + 1, end - at - 1));
    }
    return values;
}

namespace {

std::string ReadToEnd(int handle) {
    std::string text;
    char buffer[4096];
    for (ssize_t count; (count = read(handle, buffer, sizeof buffer)) > 0;) text.append(buffer, count);
    close(handle);
    return text;
}

}  // namespace

std::string RunTool(const std::vector<std::string>& arguments) {
    int ends[2];
    const int complaints = memfd_create("complaints", MFD_CLOEXEC);
    if (complaints < 0 || pipe2(ends, O_CLOEXEC) != 0) throw std::runtime_error("no pipe");
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
    posix_spawn_file_actions_adddup2(&actions, complaints, STDERR_FILENO);
    std::vector<char*> pointers;
    for (const std::string& argument : arguments) pointers.push_back(const_cast<char*>(argument.c_str()));
    pointers.push_back(nullptr);
    pid_t process = 0;
    const int refused = posix_spawnp(&process, pointers[0], &actions, nullptr, pointers.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    close(ends[1]);

    const std::string printed = ReadToEnd(ends[0]);
    int status = 0;
    const bool ended = !refused && waitpid(process, &status, 0) >= 0 && status == 0;
    lseek(complaints, 0, SEEK_SET);
    const std::string told = ReadToEnd(complaints);
    // When the disk is full sox only says so, and ends well.
    if (!ended || told.find("sox FAIL") != std::string::npos)
        throw std::runtime_error(arguments[0] + " failed: " + (told.empty() ? printed : told));
    return printed;
}
