// Where sounds come out. Until it is opened, while its device is gone, and on a machine without sound,
// everything plays in silence and takes just as long: only the clock says when a sound has ended.
#pragma once
#include <deque>
#include <string>

namespace engine {

// One sound that was started, in silence or not.
struct PlayedSound {
    std::string address;
    double start;      // real time
    double end = -1;   // -1 while it plays
    bool cut = false;  // it was stopped before its end
    float volume;      // at its start
};

class Loudspeaker {
public:
    // False, and a warning, on a machine without sound.
    static bool Open();
    static bool IsOpen() { return Number() != 0; }

    // Another one after each opening, 0 while none is open. What was told to one is unknown to the next.
    static int Number();

    // The last 1000 sounds, in the order of their start: what a test has to listen to.
    static const std::deque<PlayedSound>& Played();

private:
    friend class AudioSource;
    // Closes the device when it is gone, because it was pulled out or the sound server has ended, and opens
    // another as soon as there is one. True after each of both.
    static bool Replace();
    static std::size_t NoteStart(std::string address, double start, float volume);
    static void NoteEnd(std::size_t number, double end, bool cut);
};

}  // namespace engine
