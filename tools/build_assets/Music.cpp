#include "Music.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <tuple>

#include "Samples.h"

namespace {

// Nobody plays like a clock: strengths and delays (seconds) take turns.
constexpr double Strengths[] = {1, 0.88, 0.94, 0.85, 0.97, 0.9, 0.92};
constexpr double Delays[] = {0, 0.009, 0.003, 0.012, 0.005, 0.001, 0.010, 0.004, 0.014, 0.002, 0.007};

// "Bb3", "F#4"; C4 is 60.
int KeyOfNote(const std::string& name) {
    static const std::map<char, int> steps = {{'C', 0}, {'D', 2}, {'E', 4}, {'F', 5},
                                              {'G', 7}, {'A', 9}, {'B', 11}};
    const auto letter = steps.find(name[0]);
    const char octave = name.back();
    const int sign = name.size() != 3 ? 0 : name[1] == '#' ? 1 : name[1] == 'b' ? -1 : 99;
    if (letter == steps.end() || octave < '0' || octave > '8' || name.size() < 2 || name.size() > 3 ||
        sign == 99)
        throw std::runtime_error(name + " is no note");
    return 12 + 12 * (octave - '0') + letter->second + sign;
}

std::vector<std::string> SplitAt(const std::string& text, char mark) {
    std::vector<std::string> parts(1);
    for (char letter : text)
        if (letter == mark)
            parts.emplace_back();
        else
            parts.back() += letter;
    return parts;
}

using Words = std::vector<std::string>;

double NumberAt(const Words& words, std::size_t i) {
    try {
        return std::stod(words.at(i));
    } catch (const std::logic_error&) {
        throw std::runtime_error(words[0] + ": a number is missing after " + words[i - 1]);
    }
}

class Score {
public:
    explicit Score(const std::string& text) {
        for (const std::string& line : SplitLines(text)) {
            const Words words = SplitWords(line);
            if (words[0] == "instrument")
                AddInstrument(words);
            else if (line[0] != ' ')
                Begin(words);
            else if (words[0].ends_with(":"))
                part_ = words[0].substr(0, words[0].size() - 1);
            else
                parts_[part_].push_back(words);
        }
        End();
    }

    std::vector<Track> tracks;

private:
    void AddInstrument(const Words& words) {
        Instrument& instrument = instruments_[words.at(1)];
        for (std::size_t i = 2; i + 1 < words.size(); i += 2) {
            const double value = NumberAt(words, i + 1);
            if (words[i] == "program")
                instrument.program = static_cast<int>(value);
            else if (words[i] == "drum")
                instrument.drum = static_cast<int>(value);
            else if (words[i] == "reverb")
                instrument.reverb = value;
            else if (words[i] == "soft")
                instrument.soft = value;
            else if (words[i] == "ring")
                instrument.ring = value;
            else
                throw std::runtime_error(words[1] + ": what is " + words[i] + "?");
        }
        if ((instrument.program < 0) == (instrument.drum < 0))
            throw std::runtime_error(words[1] + " needs a program or a drum");
    }

    // address [loop] [step SECONDS] [swing SHARE] [gain DECIBELS] [form PART...]
    void Begin(const Words& words) {
        End();
        track_.address = words[0];
        for (std::size_t i = 1; i < words.size(); ++i) {
            if (words[i] == "step")
                step_ = NumberAt(words, ++i);
            else if (words[i] == "swing")
                swing_ = NumberAt(words, ++i);
            else if (words[i] == "gain")
                track_.gain = NumberAt(words, ++i);
            else if (words[i] == "form")
                form_.assign(words.begin() + static_cast<std::ptrdiff_t>(i) + 1, words.end()),
                    i = words.size();
            else if (words[i] != "loop")
                throw std::runtime_error(words[0] + ": what is " + words[i] + "?");
        }
    }

    void End() {
        if (!track_.address.empty()) {
            if (form_.empty()) form_ = {""};
            double start = 0;
            for (const std::string& together : form_) start += AddParts(together, start);
            track_.length = TimeOf(start);
            std::ranges::sort(track_.notes, {}, [](const Track::Note& note) {
                return std::tie(note.start, note.end, note.instrument, note.key);
            });
            track_.mark = MarkTrack();
            tracks.push_back(std::move(track_));
        }
        track_ = {};
        step_ = 0.1;
        swing_ = 0.5;
        form_.clear();
        part_.clear();
        parts_.clear();
        played_.clear();
    }

    // In seconds. Of two steps the first is the longer one when the track swings.
    double TimeOf(double step) const {
        const double pair = std::floor(step / 2), rest = step - 2 * pair;
        const double inside = rest < 1 ? rest * 2 * swing_ : 2 * swing_ + (rest - 1) * 2 * (1 - swing_);
        return (pair * 2 + inside) * step_;
    }

    // "Horn^3+Walk" plays both parts at once, the first three semitones higher; gives their length in steps.
    double AddParts(const std::string& together, double begin) {
        std::set<std::size_t> lengths;
        for (const std::string& layer : SplitAt(together, '+')) {
            const Words name = SplitAt(layer, '^');
            if (!parts_.contains(name[0]))
                throw std::runtime_error(track_.address + " has no part " + name[0]);
            for (const Words& line : parts_[name[0]])
                lengths.insert(AddLine(line, begin, name.size() > 1 ? std::stoi(name[1]) : 0));
        }
        if (lengths.size() != 1)
            throw std::runtime_error(track_.address + ": the lines of " + together + " differ in length");
        return static_cast<double>(*lengths.begin());
    }

    // instrument volume, then for each step: C4, C4+E4, C4,D4 (one after the other), x, - (holds on) or .
    // (silence)
    std::size_t AddLine(const Words& line, double begin, int higher) {
        if (!instruments_.contains(line[0])) throw std::runtime_error("there is no instrument " + line[0]);
        const Instrument& instrument = track_.instruments[line[0]] = instruments_[line[0]];
        const double volume = NumberAt(line, 1);
        Words steps(line.begin() + 2, line.end());
        std::erase(steps, "|");
        for (std::size_t i = 0; i < steps.size(); ++i) {
            if (steps[i] == "." || steps[i] == "-") continue;
            std::size_t held = i + 1;
            while (held < steps.size() && steps[held] == "-") ++held;
            const Words pieces = SplitAt(steps[i], ',');
            const auto count = static_cast<double>(pieces.size());
            for (std::size_t j = 0; j < pieces.size(); ++j) {
                const double at = begin + static_cast<double>(i);
                const double start = TimeOf(at + static_cast<double>(j) / count);
                const double next = TimeOf(j + 1 == pieces.size() ? begin + static_cast<double>(held)
                                                                  : at + static_cast<double>(j + 1) / count);
                const double end = std::max(next - 0.01, start + instrument.ring);
                const std::size_t number = played_[line[0]]++;
                const double late = Delays[number % std::size(Delays)];
                for (const std::string& tone : SplitAt(pieces[j], '+'))
                    track_.notes.push_back({start + late, end + late, line[0],
                                            tone == "x" ? instrument.drum : KeyOfNote(tone) + higher,
                                            volume * Strengths[number % std::size(Strengths)]});
            }
        }
        return steps.size();
    }

    std::string MarkTrack() const {
        std::string all = std::to_string(track_.length) + " " + std::to_string(track_.gain);
        for (auto& [name, instrument] : track_.instruments) {
            all += " " + name;
            for (double value :
                 {static_cast<double>(instrument.program), static_cast<double>(instrument.drum),
                  instrument.reverb, instrument.soft, instrument.ring})
                all += " " + std::to_string(value);
        }
        for (const Track::Note& note : track_.notes) {
            all += " " + note.instrument + " " + std::to_string(note.key);
            for (double value : {note.start, note.end, note.volume}) all += " " + std::to_string(value);
        }
        return KeyOf({all});
    }

    std::map<std::string, Instrument> instruments_;
    Track track_;
    double step_ = 0.1, swing_ = 0.5;
    Words form_;
    std::string part_;
    std::map<std::string, std::vector<Words>> parts_;
    std::map<std::string, std::size_t> played_;  // notes, by instrument
};

}  // namespace

std::vector<Track> ReadMusic(const std::filesystem::path& file) {
    return std::move(Score(ReadFile(file)).tracks);
}

std::vector<Job> ServeMusic(const Source& source, const std::vector<Source>& all) {
    return ServeBaked(ReadMusic(source.file), source.file.parent_path());
}
