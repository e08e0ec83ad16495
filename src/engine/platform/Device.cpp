#include "engine/platform/Device.h"

#include <sys/utsname.h>

#include <cstdlib>

#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Reset.h"
#include "engine/scene/Frame.h"

namespace engine {
namespace {

std::string DefaultFilesFolder() {
    const char* data = std::getenv("XDG_DATA_HOME");
    if (data && data[0] == '/') return JoinPath(data, "zantor");
    const char* home = std::getenv("HOME");
    return JoinPath(home ? home : ".", ".local/share/zantor");
}

struct State {
    DeviceSettings settings{.filesFolder = DefaultFilesFolder()};
    bool quitting = false;
};

State& The() {
    static State state;
    return state;
}

std::map<int, std::function<void()>>& Listeners() {
    static std::map<int, std::function<void()>> listeners;
    return listeners;
}

void AskPhone(const char* question) {
    if (The().settings.refuses) throw DeviceError(std::string("the phone does not tell its ") + question);
}

const bool freshAtReset = Reset::Also([] { The() = State(); });

}  // namespace

DeviceSettings& Device::Settings() {
    return The().settings;
}

std::string Device::FilesFolder() {
    AskPhone("files folder");
    return Settings().filesFolder;
}
std::string Device::AppIdentifier() {
    AskPhone("app identifier");
    return Settings().appIdentifier;
}
int Device::VersionCode() {
    AskPhone("version code");
    return Settings().versionCode;
}

std::string Device::Model() {
    utsname machine{};
    return uname(&machine) == 0 ? machine.machine : "";
}
std::string Device::Name() {
    utsname machine{};
    return uname(&machine) == 0 ? machine.nodename : "";
}
std::string Device::System() {
    utsname machine{};
    return uname(&machine) == 0 ? std::string(machine.sysname) + " " + machine.release : "";
}

void Device::Quit() {
    if (std::exchange(The().quitting, true)) return;
    auto listeners = Listeners();  // they may add and remove
    for (auto& [number, listener] : listeners) Guarded("quitting", listener);
    Frame::TellQuit();
}
bool Device::IsQuitting() {
    return The().quitting;
}

int Device::AddQuitting(std::function<void()> listener) {
    static int lastNumber = 0;
    Listeners()[++lastNumber] = std::move(listener);
    return lastNumber;
}
void Device::RemoveQuitting(int number) {
    Listeners().erase(number);
}

}  // namespace engine
