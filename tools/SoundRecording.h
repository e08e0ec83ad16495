// Takes down what the app lets hear: each sound that begins and ends, and all of it mixed as a loudspeaker
// would. The clock is stepped; Listen() comes after every frame.
#pragma once
#include <sndfile.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "engine/assets/Catalogue.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/media/AudioSource.h"
#include "engine/scene/Scene.h"

namespace Zantor {

// Compares the sources that play now with those of the last frame, notes what began and ended, and
// mixes the time between into one track for each kind. The mix runs one frame behind: a frame's
// state is kept in playing_ and turned into samples when the next Listen() tells how long it
// lasted. Sounds that are cut pass through fading_ for one more frame. Save() adds the tracks up,
// prints how the voices stand out and writes the file.
class SoundRecording {
public:
    static constexpr int Rate = 44100;
    // The values are also the places in mix, so a new kind needs a longer array there and a place
    // in Save()'s sum.
    enum Kind { Voice, Effect, Music };

    struct Heard {
        std::string address;
        Kind kind;
        // While a sound plays its end is still -1, which LevelIn() takes as the end of the mix.
        double start, end;  // in seconds; the end of what still plays is the last frame's
        bool cut;           // it was stopped before its end
    };

    // Prints what has changed since the last frame.
    void Listen() {
        const double now = engine::Clock::RealTime();
        if (last_ < 0) last_ = start_ = now;
        // Comes before the comparison, because playing_ must still hold the last frame's state,
        // and what End() puts into fading_ belongs to the next frame.
        MixUntil(now);
        std::map<engine::AudioSource*, Playing> playing;
        for (auto* source : engine::Scene::App().FindComponents<engine::AudioSource>()) {
            if (!source->IsPlaying()) continue;
            Playing state{&SamplesOf(source->Clip()->Address()),    source->Position(),  source->Pitch(),
                          source->IsMuted() ? 0 : source->Volume(), source->IsLooping(), 0};
            const auto before = playing_.find(source);
            // The same source with the same clip goes on unless its position went back. From 1.5 s
            // to 0.1 s is a new start, but in a loop it is just the next turn.
            const bool goesOn = before != playing_.end() && before->second.samples == state.samples &&
                                (state.loops || before->second.position <= state.position);
            state.heard = goesOn ? before->second.heard : Begin(source->Clip()->Address(), now);
            if (heard[state.heard].kind == Music && state.volume != musicVolume_)
                std::printf("%7.2f  music     %.2f\n", now, musicVolume_ = state.volume);
            // What remains in playing_ afterwards has stopped, changed its clip or started again.
            // Its source may be gone by then, so End() gets the saved state alone.
            if (goesOn) playing_.erase(before);
            playing.emplace(source, state);
        }
        for (const auto& [source, state] : playing_) End(state, now);
        playing_ = std::move(playing);
    }

    // As a WAV file, after a line for each voice: how far it stands above what else was heard.
    bool Save(const std::string& file) const {
        std::vector<float> all(mix[Voice].size());
        // Keeps the logarithm below finite when nothing was heard; silence then reads as 120 dB.
        float peak = 1e-6f;
        for (std::size_t i = 0; i < all.size(); ++i)
            peak = std::max(peak, std::abs(all[i] = mix[Voice][i] + mix[Effect][i] + mix[Music][i]));
        for (const Heard& one : heard)
            if (one.kind == Voice)
                std::printf("%7.2f  %3.0f dB above the music, %3.0f above the effects  %s\n", one.start,
                            LevelIn(Voice, one) - LevelIn(Music, one),
                            LevelIn(Voice, one) - LevelIn(Effect, one), one.address.c_str());
        // A peak of 0.5 gives 6.0. Above 1 the number turns negative, but samples stored as floats
        // keep their value.
        std::printf("The highest peak is %.1f dB below what clips\n", -20 * std::log10(peak));

        SF_INFO info{.samplerate = Rate, .channels = 1, .format = SF_FORMAT_WAV | SF_FORMAT_FLOAT};
        SNDFILE* out = sf_open(file.c_str(), SFM_WRITE, &info);
        const auto length = static_cast<sf_count_t>(all.size());
        const bool written = out && sf_write_float(out, all.data(), length) == length;
        // Closing comes before the look at written, so the file is closed after a failed write
        // too.
        if (out && sf_close(out) == 0 && written) return true;
        engine::LogError("the sound {0} can't be written", file);
        return false;
    }

    std::vector<Heard> heard;               // by their start
    std::array<std::vector<float>, 3> mix;  // by kind, from the first frame on

private:
    struct Samples {
        std::vector<float> values;
        int rate = Rate, channels = 1;
    };
    struct Playing {
        const Samples* samples;
        double position;
        float pitch, volume;
        bool loops;
        std::size_t heard;
    };

    static Kind KindOf(const std::string& address) {
        for (const char* folder : {"guide/", "systems/", "roles/", "plots/", "roleSkill/"})
            if (address.starts_with(std::string("Assets/Sounds/") + folder)) return Voice;
        return address.starts_with("Assets/Sounds/bgms/") ? Music : Effect;
    }

    const Samples& SamplesOf(const std::string& address) {
        // Each file is read once. One that can't be opened leaves an empty entry, which Mix()
        // passes over in silence. Entries of a map don't move, so Playing may point to them.
        const auto [entry, isNew] = samples_.try_emplace(address);
        Samples& samples = entry->second;
        if (!isNew) return samples;
        SF_INFO info{};
        if (SNDFILE* in = sf_open(engine::Catalogue::Find(address)->file.c_str(), SFM_READ, &info)) {
            samples = {std::vector<float>(static_cast<std::size_t>(info.frames * info.channels)),
                       info.samplerate, info.channels};
            sf_readf_float(in, samples.values.data(), info.frames);
            sf_close(in);
        }
        return samples;
    }

    std::size_t Begin(const std::string& address, double now) {
        std::printf("%7.2f  begins    %s\n", now, address.c_str());
        heard.push_back({address, KindOf(address), now, -1, false});
        // A place and not a pointer, since the list moves its elements when it grows.
        return heard.size() - 1;
    }

    void End(const Playing& state, double now) {
        Heard& one = heard[state.heard];
        const double length = static_cast<double>(state.samples->values.size()) / state.samples->rate;
        // A loop has no end of its own, so stopping it is a cut. The position is the last frame's,
        // hence the 0.05 s of allowance.
        one.cut = state.loops || state.position < length - 0.05;
        if (one.cut) {
            fading_.push_back(state);
            // The time up to now has been mixed already, so the fade goes on from where that left
            // off: at pitch 1 and 60 frames a second, 0.0167 s further.
            fading_.back().position += frame_ * state.pitch;
        }
        one.end = now;
        std::printf("%7.2f  %s %s\n", now, one.cut ? "is cut   " : "ends     ", one.address.c_str());
    }

    void MixUntil(double now) {
        // Counted from the start and not frame by frame, so that rounding doesn't add up: 0.5 s is
        // sample 22050 whatever the frames were.
        const std::size_t from = mix[0].size(), to = static_cast<std::size_t>((now - start_) * Rate);
        for (auto& each : mix) each.resize(std::max(from, to));
        for (const auto& [source, state] : playing_) Mix(state, from, to, 0);
        // Taking the list empties it, so a sound fades over one frame. With 735 samples each takes
        // 1/735 off, and the last is nearly silent.
        for (const Playing& state : std::exchange(fading_, {}))
            Mix(state, from, to, 1 / static_cast<float>(to - from));
        frame_ = now - last_;
        last_ = now;
    }

    // It loses this share of its volume with every sample.
    void Mix(const Playing& state, std::size_t from, std::size_t to, float loss) {
        const auto& [values, rate, channels] = *state.samples;
        const std::size_t frames = values.size() / static_cast<std::size_t>(channels);
        for (std::size_t i = from; i < to; ++i) {
            // The place in the file, in its own frames. At 22050 a second, from position 1 s and
            // 100 samples on, it is (1 + 100 / 44100) * 22050 = 22100.
            const double place = (state.position + static_cast<double>(i - from) / Rate * state.pitch) * rate;
            auto frame = static_cast<std::size_t>(place);
            // A sound without a loop is over here. The check for no frames also keeps the
            // remainders below from dividing by zero.
            if (frame >= frames && (!state.loops || frames == 0)) break;
            const auto share = static_cast<float>(place - static_cast<double>(frame));
            // Takes the first channel alone, and a value between two neighbours according to the
            // share.
            const float here = values[frame % frames * channels];
            const float next = values[(frame + 1) % frames * channels];
            mix[heard[state.heard].kind][i] += (here * (1 - share) + next * share) * state.volume *
                                               (1 - loss * static_cast<float>(i - from));
        }
    }

    // How loud the loudest 0.4 s are.
    double LevelIn(Kind kind, const Heard& one) const {
        const auto& values = mix[kind];
        const auto place = [&](double time) {
            return std::min(values.size(), static_cast<std::size_t>((time - start_) * Rate));
        };
        const std::size_t from = place(one.start), to = one.end < 0 ? values.size() : place(one.end);
        // 17640 samples. A shorter sound is still divided by all of them, so it reads lower than
        // it is.
        constexpr std::size_t Window = Rate * 2 / 5;
        // The floor keeps silence finite, at about -132 dB.
        double sum = 0, most = 1e-9;
        for (std::size_t i = from; i < to; ++i) {
            sum += static_cast<double>(values[i]) * values[i];
            // The sample that leaves the window is taken off again, so the sum needn't be built
            // anew at each step.
            if (i >= from + Window) sum -= static_cast<double>(values[i - Window]) * values[i - Window];
            most = std::max(most, sum);
        }
        return 10 * std::log10(most / Window);
    }

    std::map<std::string, Samples> samples_;
    std::map<engine::AudioSource*, Playing> playing_;  // at the last frame
    std::vector<Playing> fading_;  // cut at the last frame: the loudspeaker fades them out
    // A negative last_ means that Listen() hasn't been called yet; its first call sets the zero of
    // the mix.
    double start_ = 0, last_ = -1, frame_ = 0;
    float musicVolume_ = -1;
};

}  // namespace Zantor
