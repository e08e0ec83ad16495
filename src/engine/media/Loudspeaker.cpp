#include "engine/media/Loudspeaker.h"

#include <AL/alc.h>

#include <cstdlib>

#include "engine/core/Log.h"
#include "engine/core/Reset.h"

namespace engine {
namespace {

ALCdevice* device = nullptr;

std::deque<PlayedSound> played;
std::size_t forgotten = 0;  // how many are no longer in the list

const bool reset = Reset::Also([] {
    forgotten += played.size();
    played.clear();
});

}  // namespace

bool Loudspeaker::Open() {
    if (device) return true;
    device = alcOpenDevice(nullptr);
    // The library has a silent device of its own for machines without sound; ours needs no thread.
    const bool heard = device && alcGetString(device, ALC_DEVICE_SPECIFIER) != std::string_view("No Output");
    ALCcontext* context = heard ? alcCreateContext(device, nullptr) : nullptr;
    if (!context || !alcMakeContextCurrent(context)) {
        LogWarning("[Sound] This machine has no sound: everything plays in silence");
        if (context) alcDestroyContext(context);
        if (device) alcCloseDevice(device);
        device = nullptr;
        return false;
    }
    // Its threads must have ended before the process takes the library down.
    std::atexit([] {
        ALCcontext* last = alcGetCurrentContext();
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(last);
        alcCloseDevice(std::exchange(device, nullptr));
    });
    return true;
}

bool Loudspeaker::IsOpen() {
    return device != nullptr;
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
