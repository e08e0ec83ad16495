// A .score source holds effects: instruments, each a sox recipe for one note, and when they play. The head of
// Effects.score says how it is written.
#include <cmath>
#include <cstring>
#include <map>
#include <set>

#include "Recipe.h"
#include "Samples.h"

namespace {

constexpr int Rate = 44100;
constexpr double Loudness = -24, LoopLoudness = -30;  // voices stand above them

using Instruments = std::map<std::string, std::string>;

struct Note {
    double at;  // seconds
    std::string instrument;
    double frequency;  // 0 for an instrument without one
    float volume;
};

struct Tune {
    std::string address;
    double length = 0;  // of a loop
    bool loops = false;
    double step = 0.1, gain = 0;
    std::vector<Note> notes;
    std::string text;  // all that it is made from
};

// "F#4" in Hz; A4 is 440.
double FrequencyOf(const std::string& name) {
    static const std::map<char, int> steps = {{'C', -9}, {'D', -7}, {'E', -5}, {'F', -4},
                                              {'G', -2}, {'A', 0},  {'B', 2}};
    const auto letter = steps.find(name[0]);
    const char octave = name.back();
    const bool sharp = name.size() == 3 && name[1] == '#';
    if (letter == steps.end() || octave < '0' || octave > '8' || (name.size() != 2 && !sharp))
        throw std::runtime_error(name + " is no note");
    return 440 * std::pow(2, (letter->second + sharp) / 12.0 + (octave - '4'));
}

// "{2}" becomes twice the note's frequency.
std::vector<std::string> CommandFor(const std::string& recipe, double frequency) {
    std::vector<std::string> words = SplitWords(recipe);
    for (std::string& word : words)
        if (word.starts_with("{")) word = std::to_string(std::stod(word.substr(1)) * frequency);
    return words;
}

// Repeated notes are never quite alike.
float Touch(std::size_t number) {
    static constexpr float strengths[] = {1, 0.82f, 0.9f, 0.78f, 0.95f, 0.84f, 0.88f};
    return strengths[number % std::size(strengths)];
}

class Score {
public:
    explicit Score(const std::string& text) {
        for (const std::string& line : SplitLines(text)) {
            try {
                Read(line);
            } catch (const std::logic_error&) {  // of std::stod() and at()
                throw std::runtime_error("a word or a number is missing in \"" + Strip(line) + "\"");
            }
        }
        End();
    }

    std::vector<Tune> tunes;

private:
    void Read(const std::string& line) {
        const std::vector<std::string> words = SplitWords(line);
        if (words[0] == "instrument") {
            std::string& recipe = instruments_[words.at(1)];
            recipe = Strip(line.substr(line.find(words[1]) + words[1].size()));
            CommandFor(recipe, 1);  // its numbers, too, are told with their line
        } else if (line[0] != ' ')
            Begin(words);
        else
            tune_.length = std::max(tune_.length, AddTrack(words));
    }

    // address [loop] [step SECONDS] [gain DECIBELS]
    void Begin(const std::vector<std::string>& words) {
        End();
        tune_ = {.address = words[0]};
        for (std::size_t i = 1; i < words.size(); ++i) {
            if (words[i] == "loop")
                tune_.loops = true;
            else if (words[i] == "step")
                tune_.step = std::stod(words.at(++i));
            else if (words[i] == "gain")
                tune_.gain = std::stod(words.at(++i));
            else
                throw std::runtime_error(words[0] + ": what is " + words[i] + "?");
        }
    }

    void End() {
        if (tune_.address.empty()) return;
        tune_.text = std::to_string(tune_.loops) + " " + std::to_string(tune_.length) + " " +
                     std::to_string(tune_.gain);
        for (const Note& note : tune_.notes)
            tune_.text += " " + std::to_string(note.at) + " " + std::to_string(note.frequency) + " " +
                          std::to_string(note.volume) + " " + instruments_.at(note.instrument);
        tunes.push_back(std::move(tune_));
        tune_ = {};
    }

    // instrument volume, then for each step: C4, C4+E4+G4, x, or . for nothing; @1.5 goes to that second.
    double AddTrack(const std::vector<std::string>& words) {
        if (!instruments_.contains(words[0])) throw std::runtime_error("there is no instrument " + words[0]);
        const float volume = std::stof(words.at(1));
        double at = 0;
        std::size_t number = 0;
        for (std::size_t i = 2; i < words.size(); ++i) {
            const std::string& word = words[i];
            if (word[0] == '@') {
                at = std::stod(word.substr(1));
                continue;
            }
            if (word != ".")
                for (std::size_t from = 0, to; from <= word.size(); from = to + 1) {
                    to = std::min(word.find('+', from), word.size());
                    const std::string name = word.substr(from, to - from);
                    tune_.notes.push_back({at, words[0], name == "x" ? 0 : FrequencyOf(name),
                                           volume * (tune_.loops ? Touch(number) : 1)});
                }
            ++number;
            at += tune_.step;
        }
        return at;
    }

    Instruments instruments_;
    Tune tune_;

public:
    const Instruments& All() const { return instruments_; }
};

// In a loop, what still sounds at the end goes on at the beginning: nobody hears where it begins anew.
void Make(const Tune& tune, const Instruments& instruments, const std::filesystem::path& file) {
    std::map<std::pair<std::string, double>, Samples> sounds;
    Samples all{Rate, std::vector<float>(static_cast<std::size_t>(tune.length * Rate))};
    for (const Note& note : tune.notes) {
        Samples& sound = sounds[{note.instrument, note.frequency}];
        if (sound.values.empty()) {
            std::vector<std::string> command = {"sox", "-V1", "-D", "-R",  "-n", "-r", std::to_string(Rate),
                                                "-c",  "1",   "-t", "f32", "-"};
            for (std::string& word : CommandFor(instruments.at(note.instrument), note.frequency))
                command.push_back(std::move(word));
            const std::string played = RunTool(command);
            sound = {Rate, std::vector<float>(played.size() / sizeof(float))};
            std::memcpy(sound.values.data(), played.data(), sound.values.size() * sizeof(float));
            sound.Normalize();
        }
        const auto start = static_cast<std::size_t>(note.at * Rate);
        if (!tune.loops) all.values.resize(std::max(all.values.size(), start + sound.values.size()));
        for (std::size_t i = 0; i < sound.values.size(); ++i)
            all.values[(start + i) % all.values.size()] += sound.values[i] * note.volume;
    }
    if (!tune.loops) all.TrimEnd(0.05);
    all.Level((tune.loops ? LoopLoudness : Loudness) + tune.gain);
    all.Save(file);
}

}  // namespace

std::vector<Job> PlayScore(const Source& source, const std::vector<Source>& all) {
    const Score score(source.text);
    std::vector<Job> jobs;
    for (const Tune& tune : score.tunes) {
        Job job;
        job.entry = {.address = "Assets/Sounds/" + tune.address, .kind = engine::AssetKind::Sound};
        job.key = KeyOf({RECIPE, tune.text});
        job.ending = ".ogg";
        job.make = [tune, instruments = score.All()](const std::filesystem::path& file) {
            Make(tune, instruments, file);
        };
        jobs.push_back(std::move(job));
    }
    return jobs;
}
