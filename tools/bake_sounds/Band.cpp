#include <algorithm>
#include <cmath>
#include <fstream>
#include <tuple>

#include "Speakers.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* SoundFont = "/usr/share/sounds/sf3/MuseScore_General_Full.sf3";
constexpr int Rate = 44100;
constexpr double Tail = 6;  // seconds that may still sound after the last step
constexpr int Brushes = 40, DrumChannel = 9;
constexpr double Loudness = -30;

// A MIDI file of one track, in which a tick is a millisecond.
class Midi {
public:
    explicit Midi(const Track& track) {
        for (const Track::Note& note : track.notes) Add(note, track.instruments.at(note.instrument));
        events_.push_back({Ticks(track.length + Tail), 3, "\xFF\x2F" + std::string(1, '\0')});
    }

    void Save(const fs::path& file) {
        std::vector<const Event*> sorted;
        for (const Event& event : events_) sorted.push_back(&event);
        std::ranges::sort(sorted, {},
                          [](const Event* event) { return std::tuple(event->at, event->order, event); });
        std::string data("\0\xFF\x51\x03\x0F\x42\x40", 7);  // a beat is a million microseconds
        int now = 0;
        for (const Event* event : sorted) {
            data += Variable(event->at - now) + event->message;
            now = event->at;
        }
        std::ofstream stream(file, std::ios::binary);
        stream << "MThd" << Number(6, 4) << Number(0, 2) << Number(1, 2) << Number(1000, 2) << "MTrk"
               << Number(static_cast<int>(data.size()), 4) << data;
    }

private:
    struct Event {
        int at, order;  // of what happens at once, ends come before beginnings
        std::string message;
    };

    static int Ticks(double seconds) { return static_cast<int>(std::lround(seconds * 1000)); }
    static std::string Number(int value, int bytes) {
        std::string text;
        while (bytes--) text += static_cast<char>(value >> 8 * bytes);
        return text;
    }
    static std::string Variable(int value) {
        std::string text(1, static_cast<char>(value & 127));
        while (value >>= 7) text.insert(text.begin(), static_cast<char>((value & 127) | 128));
        return text;
    }
    static std::string Message(int kind, int channel, int first, int second) {
        return {static_cast<char>(kind | channel), static_cast<char>(first), static_cast<char>(second)};
    }

    int ChannelOf(const std::string& name, const Instrument& instrument) {
        if (const auto known = channels_.find(name); known != channels_.end()) return known->second;
        const bool drum = instrument.drum >= 0;
        if (!drum && free_ == DrumChannel) ++free_;
        const int channel = channels_[name] = drum ? DrumChannel : free_++;
        if (channel > 15) throw std::runtime_error("more than 15 instruments play at once");
        events_.push_back(
            {0, 0, Message(0xC0, channel, drum ? Brushes : instrument.program, 0).substr(0, 2)});
        const auto control = [&](int number, int value) {
            events_.push_back({0, 0, Message(0xB0, channel, number, value)});
        };
        control(91, static_cast<int>(std::lround(127 * instrument.reverb)));
        control(93, 0);
        if (instrument.soft > 0) {  // generator 8, the filter, in units of two hundredths of a semitone
            const int filter = 8192 - static_cast<int>(std::lround(600 * instrument.soft));
            control(99, 120);
            control(98, 8);
            control(38, filter & 127);
            control(6, filter >> 7);
        }
        return channel;
    }

    void Add(const Track::Note& note, const Instrument& instrument) {
        const int channel = ChannelOf(note.instrument, instrument);
        const int start = Ticks(note.start);
        // The same key again ends the note that still rings.
        const auto [last, first] = last_.try_emplace({channel, note.key}, 0);
        if (!first && events_[last->second].at > start) events_[last->second].at = start - 1;
        const int strength = std::clamp(static_cast<int>(std::lround(127 * std::sqrt(note.volume))), 1, 127);
        events_.push_back({start, 2, Message(0x90, channel, note.key, strength)});
        last->second = events_.size();
        events_.push_back({Ticks(note.end), 1, Message(0x80, channel, note.key, 0)});
    }

    std::vector<Event> events_;
    std::map<std::string, int> channels_;
    int free_ = 0;
    std::map<std::pair<int, int>, std::size_t> last_;  // the end of each key's last note, by channel and key
};

}  // namespace

Samples PlayTrack(const Track& track, const fs::path& scratch) {
    const fs::path name = scratch / track.mark;
    const Scratch notes(name, ".mid"), played(name, ".played.wav"), mono(name, ".wav");
    Midi(track).Save(notes.path);
    // On one core it gives the same in every run.
    RunTool({"fluidsynth", "-niq",
             "-r",         std::to_string(Rate),
             "-g",         "0.5",
             "-O",         "float",
             "-T",         "wav",
             "-F",         played.path,
             "-o",         "synth.cpu-cores=1",
             "-o",         "synth.dynamic-sample-loading=1",
             "-o",         "synth.chorus.active=0",
             "-o",         "synth.reverb.room-size=0.55",
             "-o",         "synth.reverb.damp=0.5",
             "-o",         "synth.reverb.level=0.7",
             SoundFont,    notes.path});
    // Leaves room for voices. Before the end is folded onto the beginning, or the seam could be heard.
    RunTool({"sox",       "-D",   played.path, "-e",   "float",  "-b",       "32",
             "-c",        "1",    mono.path,   "gain", "-6",     "highpass", "45",
             "equalizer", "2100", "0.6q",      "-5",   "treble", "-4",       "6000"});
    const std::vector<float> whole = Samples::Load(mono.path).values;
    Samples loop{Rate, std::vector<float>(static_cast<std::size_t>(std::lround(track.length * Rate)))};
    for (std::size_t i = 0; i < whole.size(); ++i) loop.values[i % loop.values.size()] += whole[i];
    loop.Level(Loudness + track.gain);
    return loop;
}
