#include "engine/media/Loudspeaker.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/alc.h>
#include <AL/alext.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <future>

#include "engine/core/Log.h"
#include "engine/core/Reset.h"

namespace engine {
namespace {

ALCcontext* context = nullptr;     // none while no device is open
std::future<ALCcontext*> another;  // while one is looked for
int number = 0;
int inVain = 0;  // so many looks in a row found the device's clock still, or no device

std::deque<PlayedSound> played;
std::size_t forgotten = 0;  // how many are no longer in the list

const bool reset = Reset::Also([] {
    forgotten += played.size();
    played.clear();
});

void Close(ALCcontext* old) {
    if (!old) return;
    ALCdevice* device = alcGetContextsDevice(old);
    alcDestroyContext(old);
    alcCloseDevice(device);
}

ALCcontext* OpenDevice() {
    ALCdevice* device = alcOpenDevice(nullptr);
    // The library has a silent device of its own for machines without sound; ours needs no thread.
    const bool heard = device && alcGetString(device, ALC_DEVICE_SPECIFIER) != std::string_view("No Output");
    ALCcontext* opened = heard ? alcCreateContext(device, nullptr) : nullptr;
    if (device && !opened) alcCloseDevice(device);
    return opened;
}

bool Use(ALCcontext* opened) {
    context = opened;
    number += opened != nullptr;
    inVain = 0;
    alcMakeContextCurrent(opened);
    return opened;
}

}  // namespace

bool Loudspeaker::Open() {
    if (context) return true;
    if (!Use(OpenDevice())) {
        LogWarning("[Sound] This machine has no sound: everything plays in silence");
        return false;
    }
    // Its threads must have ended before the process takes the library down. Those of a sound server that
    // hangs don't end, and the process goes without them.
    std::atexit([] {
        ALCcontext* last = context;
        Use(nullptr);
        const auto closed =
            std::async(std::launch::async, [last] { Close(another.valid() ? another.get() : last); });
        if (closed.wait_for(std::chrono::seconds(2)) != std::future_status::ready) std::_Exit(EXIT_SUCCESS);
    });
    return true;
}

int Loudspeaker::Number() {
    return context ? number : 0;
}

bool Loudspeaker::Replace() {
    using std::chrono::seconds, std::chrono::steady_clock;  // a device knows no other time
    static steady_clock::time_point nextLook;
    if (another.valid()) {
        if (another.wait_for(seconds(0)) != std::future_status::ready) return false;
        if (ALCcontext* opened = another.get()) return Use(opened);
        // The library complains on the terminal each time.
        nextLook = steady_clock::now() + seconds(std::min(++inVain, 10));
    }
    if (number == 0 || steady_clock::now() < nextLook) return false;

    ALCcontext* gone = context;
    if (gone) {
        nextLook = steady_clock::now() + seconds(1);
        // Not every device says that it is gone. But it takes no more sound then, and its clock stands still.
        // That of a device in use may do so for two seconds, too, for example when it has just begun.
        static ALCint64SOFT clock = -1;
        ALCint64SOFT now = 0;
        alcGetInteger64vSOFT(alcGetContextsDevice(gone), ALC_DEVICE_CLOCK_SOFT, 1, &now);
        inVain = std::exchange(clock, now) == now ? inVain + 1 : 0;
        if (inVain < 5) return false;
        LogInfo("[Sound] The sound device is gone: looking for another");
        Use(nullptr);
    }
    // A sound server that hangs must not stop the game.
    another = std::async(std::launch::async, [gone] { return Close(gone), OpenDevice(); });
    return gone;
}

const std::deque<PlayedSound>& Loudspeaker::Played() {
    return played;
}

std::size_t Loudspeaker::NoteStart(std::string address, double start, float volume) {
    played.push_back({.address = std::move(address), .start = start, .volume = volume});
    if (played.size() > 1000) {
        played.pop_front();
        ++forgotten;
    }
    return forgotten + played.size() - 1;
}

void Loudspeaker::NoteEnd(std::size_t number, double end, bool cut) {
    if (number < forgotten) return;
    played[number - forgotten].end = end;
    played[number - forgotten].cut = cut;
}

}  // namespace engine
