#include <algorithm>
#include <cmath>
#include <fstream>
#include <numbers>

#include "Speakers.h"

namespace fs = std::filesystem;
using Phrase = ChineseReader::Phrase;
using Syllable = ChineseReader::Syllable;
using Values = std::vector<float>;

namespace {

constexpr int Rate = 24000;
constexpr double Gap = 0.05;       // seconds between the syllables on their way through praat
constexpr double Overlap = 0.012;  // of neighbours
constexpr double SoftOverlap = 0.03;

// ---- the recordings

// "zhong" -> "zh", "" for a vowel.
std::string ConsonantOf(const std::string& sound) {
    if (const std::string two = sound.substr(0, 2); two == "zh" || two == "ch" || two == "sh") return two;
    return std::string("bpmfdtnlgkhjqxrzcsyw").find(sound[0]) == std::string::npos ? "" : sound.substr(0, 1);
}

// The recordings are named in bopomofo.
std::string Bopomofo(const std::string& sound) {
    static const std::map<std::string, std::string> consonants = {
        {"b", "ㄅ"}, {"p", "ㄆ"}, {"m", "ㄇ"}, {"f", "ㄈ"}, {"d", "ㄉ"},  {"t", "ㄊ"},  {"n", "ㄋ"},
        {"l", "ㄌ"}, {"g", "ㄍ"}, {"k", "ㄎ"}, {"h", "ㄏ"}, {"j", "ㄐ"},  {"q", "ㄑ"},  {"x", "ㄒ"},
        {"r", "ㄖ"}, {"z", "ㄗ"}, {"c", "ㄘ"}, {"s", "ㄙ"}, {"zh", "ㄓ"}, {"ch", "ㄔ"}, {"sh", "ㄕ"}};
    static const std::map<std::string, std::string> vowels = {
        {"a", "ㄚ"},     {"o", "ㄛ"},     {"e", "ㄜ"},     {"ai", "ㄞ"},     {"ei", "ㄟ"},
        {"ao", "ㄠ"},    {"ou", "ㄡ"},    {"an", "ㄢ"},    {"en", "ㄣ"},     {"ang", "ㄤ"},
        {"eng", "ㄥ"},   {"er", "ㄦ"},    {"i", "ㄧ"},     {"ia", "ㄧㄚ"},   {"ie", "ㄧㄝ"},
        {"iao", "ㄧㄠ"}, {"iu", "ㄧㄡ"},  {"ian", "ㄧㄢ"}, {"in", "ㄧㄣ"},   {"iang", "ㄧㄤ"},
        {"ing", "ㄧㄥ"}, {"u", "ㄨ"},     {"ua", "ㄨㄚ"},  {"uo", "ㄨㄛ"},   {"uai", "ㄨㄞ"},
        {"ui", "ㄨㄟ"},  {"uan", "ㄨㄢ"}, {"un", "ㄨㄣ"},  {"uang", "ㄨㄤ"}, {"ong", "ㄨㄥ"},
        {"v", "ㄩ"},     {"ve", "ㄩㄝ"},  {"van", "ㄩㄢ"}, {"vn", "ㄩㄣ"},   {"iong", "ㄩㄥ"}};
    static const std::map<std::string, std::string> alone = {
        {"yi", "i"},    {"ya", "ia"},     {"ye", "ie"},    {"yao", "iao"}, {"you", "iu"},    {"yan", "ian"},
        {"yin", "in"},  {"yang", "iang"}, {"ying", "ing"}, {"wu", "u"},    {"wa", "ua"},     {"wo", "uo"},
        {"wai", "uai"}, {"wei", "ui"},    {"wan", "uan"},  {"wen", "un"},  {"wang", "uang"}, {"weng", "ong"},
        {"yu", "v"},    {"yue", "ve"},    {"yuan", "van"}, {"yun", "vn"},  {"yong", "iong"}};
    if (const auto found = alone.find(sound); found != alone.end()) return vowels.at(found->second);
    const std::string consonant = ConsonantOf(sound);
    std::string vowel = sound.substr(consonant.size());
    std::string first = consonant.empty() ? "" : consonants.at(consonant);
    const bool hisses =
        consonant.size() == 2 || consonant == "r" || consonant == "z" || consonant == "c" || consonant == "s";
    if (hisses && vowel == "i") return first;
    if ((consonant == "j" || consonant == "q" || consonant == "x") && vowel[0] == 'u') vowel[0] = 'v';
    return first + vowels.at(vowel);
}

fs::path RecordingOf(const std::string& bopomofo, int tone) {
    static const std::string endings[] = {"", "", "2", "3", "4", "1"};
    return fs::path("/usr/share/gcin-voice/ogg") / (bopomofo + endings[tone]) / "3.ogg";
}

// How loud it is around each moment.
Values LoudnessOf(const Values& values, std::size_t window) {
    std::vector<double> sums(values.size() + 1);
    for (std::size_t i = 0; i < values.size(); ++i)
        sums[i + 1] = sums[i] + static_cast<double>(values[i]) * values[i];
    Values levels(values.size());
    for (std::size_t i = 0; i < values.size(); ++i) {
        const std::size_t from = i - std::min(i, window / 2), to = std::min(values.size(), i + window / 2);
        levels[i] =
            static_cast<float>(std::sqrt((sums[to] - sums[from]) / static_cast<double>(window) + 1e-10));
    }
    return levels;
}

// Without what hisses.
Values Dull(const Values& values) {
    constexpr std::size_t Window = 24;
    Values dull(values.size());
    double sum = 0;
    for (std::size_t i = 0; i < values.size(); ++i) {
        sum += values[i] - (i >= Window ? values[i - Window] : 0);
        dull[i - std::min(i, Window / 2)] = static_cast<float>(sum / Window);
    }
    return dull;
}

// ---- the melody

// In semitones around the voice's pitch. Each syllable aims at a line, and nears it smoothly from where the
// last one left off.
class Melody {
public:
    Melody(const Phrase& phrase, const std::vector<double>& starts) : end_(starts.back()) {
        const std::size_t count = phrase.syllables.size();
        double height = 0, speed = 0, turn = 0;
        for (std::size_t i = 0; i < count; ++i) {
            const double length = starts[i + 1] - starts[i];
            const Aim aim = AimOf(phrase, i);
            Piece piece{starts[i], (aim.to - aim.from) / length, aim.from,
                        phrase.syllables[i].tone == 5 ? 25.0 : 38.0};
            if (i == 0) height = aim.first;
            const double rate = piece.rate;
            piece.a = height - piece.from;
            piece.b = speed + piece.a * rate - piece.slope;
            piece.c = (turn + 2 * piece.b * rate - piece.a * rate * rate) / 2;
            pieces_.push_back(piece);
            height = piece.Height(length);
            speed = piece.Speed(length);
            turn = piece.Turn(length);
        }
    }

    double At(double time) const {
        time = std::min(time, end_);
        std::size_t i = pieces_.size() - 1;
        while (i > 0 && pieces_[i].start > time) --i;
        return pieces_[i].Height(time - pieces_[i].start);
    }

private:
    struct Aim {
        double from, to, first;  // first: where a phrase begins
    };
    struct Piece {
        double start, slope, from, rate, a = 0, b = 0, c = 0;

        double Height(double t) const { return slope * t + from + Rest(t); }
        double Speed(double t) const {
            return slope + (b + 2 * c * t) * std::exp(-rate * t) - rate * Rest(t);
        }
        double Turn(double t) const {
            return (2 * c - 2 * rate * (b + 2 * c * t)) * std::exp(-rate * t) + rate * rate * Rest(t);
        }
        double Rest(double t) const { return (a + b * t + c * t * t) * std::exp(-rate * t); }
    };

    static Aim AimOf(const Phrase& phrase, std::size_t i) {
        static constexpr std::pair<double, double> tones[] = {{},       {3.4, 3.2},  {-4, 3.2},
                                                              {-4, -7}, {5.5, -5.5}, {-2, -3}};
        static constexpr std::pair<double, double> after[] = {{},     {-1, -3},   {0.5, -1.5},
                                                              {1, 0}, {-4, -5.5}, {-2, -3}};
        const std::size_t last = phrase.syllables.size() - 1;
        const int tone = phrase.syllables[i].tone;
        auto [from, to] = tone == 5 && i > 0 ? after[phrase.syllables[i - 1].tone] : tones[tone];
        if (tone == 3 && i == last) from = -5, to = -6;
        if (tone == 4 && i < last) to = -2.5;
        const double place = last ? static_cast<double>(i) / static_cast<double>(last) : 0;
        double higher = 3 * (0.5 - place);
        if (phrase.mark == "？") higher += 3 * place * place;
        if (phrase.mark == "！") from *= 1.12, to *= 1.12, higher += 0.8;
        return {from + higher, to + higher, from * 0.8 + higher};
    }

    double end_;
    std::vector<Piece> pieces_;
};

// When each syllable begins, and the last one ends, in seconds from the phrase's beginning.
std::vector<double> TimesOf(const Phrase& phrase, double longer) {
    std::vector<double> times = {0};
    for (const Syllable& syllable : phrase.syllables) {
        const std::string consonant = ConsonantOf(syllable.sound);
        const bool light = syllable.tone == 5, last = &syllable == &phrase.syllables.back();
        double length = 0.222 * (syllable.endsWord ? 1.1 : 0.95) * (light ? 0.72 : 1);
        if (!consonant.empty() && std::string("sxcqtpkhf").find(consonant[0]) != std::string::npos)
            length += 0.03;
        if (last && !phrase.goesOn) length += light ? 0.07 : 0.12;
        times.push_back(times.back() + length * longer);
    }
    return times;
}

// ---- joining

void WriteTier(const fs::path& file, const std::string& kind, double length,
               const std::vector<std::pair<double, double>>& points) {
    std::ofstream stream(file);
    stream.precision(9);
    stream << "File type = \"ooTextFile\"\nObject class = \"" << kind << "Tier\"\n\n0\n"
           << length << '\n'
           << points.size() << '\n';
    for (auto& [time, value] : points) stream << time << '\n' << value << '\n';
}

void FadeOut(Values& values, std::size_t count) {
    count = std::min(count, values.size());
    for (std::size_t i = 0; i < count; ++i)
        values[values.size() - 1 - i] *= static_cast<float>(
            std::sin(std::numbers::pi / 2 * static_cast<double>(i) / static_cast<double>(count)));
}

// How far back the next syllable swings in step with the end of what is there.
std::size_t StepBack(const Values& all, const Values& next, std::size_t overlap, std::size_t most) {
    std::size_t best = 0;
    double highest = -2;
    for (std::size_t back = 0; back < most && back + overlap <= all.size(); ++back) {
        const float* before = all.data() + all.size() - overlap - back;
        double alike = 0, energy = 0;
        for (std::size_t i = 0; i < overlap; ++i) {
            alike += static_cast<double>(before[i]) * next[i];
            energy += static_cast<double>(before[i]) * before[i];
        }
        if (const double score = alike / (std::sqrt(energy) + 1e-6); score > highest)
            highest = score, best = back;
    }
    return best;
}

void Join(Values& all, const Values& next, bool soft, double pitch) {
    const std::size_t overlap = std::min(
        {static_cast<std::size_t>((soft ? SoftOverlap : Overlap) * Rate), next.size() / 3, all.size()});
    if (soft)
        all.resize(all.size() - StepBack(all, next, overlap, static_cast<std::size_t>(Rate / pitch * 1.3)));
    const std::size_t start = all.size() - overlap;
    for (std::size_t i = 0; i < overlap; ++i) {
        const double angle = std::numbers::pi / 2 * static_cast<double>(i) / static_cast<double>(overlap);
        const double power = soft ? 2 : 1;  // waves in step add up, others only their energy
        all[start + i] = static_cast<float>(all[start + i] * std::pow(std::cos(angle), power) +
                                            next[i] * std::pow(std::sin(angle), power));
    }
    all.insert(all.end(), next.begin() + static_cast<std::ptrdiff_t>(overlap), next.end());
}

// So many times as fast, and as high.
Values Faster(const Values& values, double factor) {
    Values result;
    for (double at = 0; at + 1 < static_cast<double>(values.size()); at += factor) {
        const auto i = static_cast<std::size_t>(at);
        const auto share = static_cast<float>(at - static_cast<double>(i));
        result.push_back(values[i] * (1 - share) + values[i + 1] * share);
    }
    return result;
}

double PauseAfter(const std::string& mark) {
    return mark == "，" ? 0.13 : mark == "、" ? 0.09 : 0.22;
}

}  // namespace

void ChineseSpeaker::Prepare() {
    // The recordings hiss. This stretch holds nothing else.
    const std::string stretch = scratch_ / "hiss.wav";
    RunTool({"sox", "-D", RecordingOf("ㄘㄥ", 4), "-r", "24000", "-c", "1", stretch, "highpass", "80",
             "highpass", "80", "trim", "0.33", "0.11"});
    RunTool({"sox", stretch, "-n", "noiseprof", scratch_ / "hiss"});
}

// In another tone when this one is missing: the melody is replaced anyway.
const ChineseSpeaker::Recording& ChineseSpeaker::Find(const Syllable& syllable) {
    static const std::string others[] = {"", "1423", "2314", "3214", "4123", "51432"};
    const std::string name = Bopomofo(syllable.sound);
    fs::path file;
    for (char tone : others[syllable.tone])
        if (file = RecordingOf(name, tone - '0'); fs::exists(file)) break;
    if (!fs::exists(file)) throw std::runtime_error("nobody ever said " + syllable.sound);

    std::unique_lock lock(mutex_);
    Recording& recording = recordings_[file];
    lock.unlock();
    std::call_once(recording.cleaned, [&] { Clean(file, recording); });
    return recording;
}

void ChineseSpeaker::Clean(const fs::path& file, Recording& recording) const {
    const Scratch clean(scratch_ / KeyOf({file.string()}), ".wav");
    RunTool({"sox", "-D", file, "-r", "24000", "-c", "1", clean.path, "highpass", "80", "highpass", "80",
             "pad", "0.1", "0.1", "noisered", scratch_ / "hiss", "0.35"});
    Values values = Samples::Load(clean.path).values;
    const auto heard = [](const Values& levels, double share) {
        const float least = static_cast<float>(share) * std::ranges::max(levels);
        const auto loud = [least](float level) { return level > least; };
        return std::pair(std::ranges::find_if(levels, loud) - levels.begin(),
                         std::find_if(levels.rbegin(), levels.rend(), loud).base() - levels.begin());
    };
    const auto [from, to] = heard(LoudnessOf(values, 480), 0.02);
    values = Values(values.begin() + from, values.begin() + to);
    recording.vowel = static_cast<std::size_t>(heard(LoudnessOf(Dull(values), 960), 0.25).first);
    const float level = 0.15f / std::ranges::max(LoudnessOf(values, 1200));
    for (float& value : values) value *= level;
    recording.values = std::move(values);
}

Samples ChineseSpeaker::Speak(const std::vector<Phrase>& phrases, const Voice& voice) {
    const auto& own = voice.chinese;
    struct Cut {
        double from, to;
    };
    std::vector<Cut> cuts;  // where each syllable lies when praat has done its work
    std::vector<std::pair<double, double>> pitches, lengths = {{0, 1}};
    Samples sound{Rate, Values(static_cast<std::size_t>(Gap * Rate))};
    double at = Gap, after = Gap;
    for (const Phrase& phrase : phrases) {
        const std::vector<double> times = TimesOf(phrase, own.length);
        const Melody melody(phrase, times);
        for (std::size_t i = 0; i < phrase.syllables.size(); ++i) {
            const Recording& recording = Find(phrase.syllables[i]);
            Values values = recording.values;
            const std::size_t fade = std::min<std::size_t>(72, values.size() / 8);
            for (std::size_t k = 0; k < fade; ++k)
                values[values.size() - 1 - k] *= static_cast<float>(k) / static_cast<float>(fade);
            for (std::size_t k = 0; k < 24; ++k) values[k] *= static_cast<float>(k) / 24;

            // The consonant takes only some of the shortening, the vowel the rest.
            const double length = static_cast<double>(values.size()) / Rate;
            const double consonant = recording.vowel > 240 ? static_cast<double>(recording.vowel) / Rate : 0;
            const double wanted = (times[i + 1] - times[i] + Overlap) * own.throat;
            const double kept = std::min(consonant * (0.7 + 0.3 * wanted / length), wanted * 0.6);
            const double first = consonant > 0 ? kept / consonant : 1;
            const double rest = std::min((wanted - kept) / (length - consonant), 1.7);
            constexpr double Edge = 1e-4;
            if (consonant > 0)
                lengths.insert(lengths.end(), {{at + Edge, first}, {at + consonant - Edge, first}});
            lengths.insert(lengths.end(), {{at + consonant + Edge, rest},
                                           {at + length - Edge, rest},
                                           {at + length + Edge, 1},
                                           {at + length + Gap - Edge, 1}});
            constexpr int Points = 14;
            for (int k = 0; k < Points; ++k) {
                const double place = length * k / (Points - 1);
                const double later =
                    (first * std::min(place, consonant) + rest * std::max(0.0, place - consonant)) /
                    own.throat;
                pitches.emplace_back(
                    at + place,
                    own.pitch / own.throat * std::exp2(own.melody * melody.At(times[i] + later) / 12));
            }
            const double made = first * consonant + rest * (length - consonant);
            cuts.push_back({after, after + made});
            sound.values.insert(sound.values.end(), values.begin(), values.end());
            sound.values.resize(sound.values.size() + static_cast<std::size_t>(Gap * Rate));
            at += length + Gap;
            after += made + Gap;
        }
    }

    const fs::path name = scratch_ / ("chinese" + std::to_string(++number_));
    const Scratch spoken(name, ".wav"), pitch(name, ".pitch"), length(name, ".length"),
        sung(name, ".sung.wav"), joined(name, ".joined.wav"), coloured(name, ".coloured.wav");
    sound.SaveWave(spoken.path);
    const double whole = static_cast<double>(sound.values.size()) / Rate;
    WriteTier(pitch.path, "Pitch", whole, pitches);
    WriteTier(length.path, "Duration", whole, lengths);
    RunTool({"praat", "--run", scratch_ / "joins.praat", spoken.path, pitch.path, length.path, sung.path});
    const Values pieces = Samples::Load(sung.path).values;

    sound.values.clear();
    auto cut = cuts.begin();
    for (const Phrase& phrase : phrases) {
        const std::size_t last = phrase.syllables.size() - 1;
        for (std::size_t i = 0; i <= last; ++i, ++cut) {
            const auto end = std::min(pieces.size(), static_cast<std::size_t>(cut->to * Rate));
            const auto start = std::min(end, static_cast<std::size_t>(cut->from * Rate));
            Values next = Faster({&pieces[start], &pieces[end]}, own.throat);
            const int tone = phrase.syllables[i].tone;
            const double softer =
                (last ? 2.5 * static_cast<double>(i) / static_cast<double>(last) : 0) + (tone == 5   ? 4
                                                                                         : tone == 3 ? 1.5
                                                                                                     : 0);
            for (float& value : next) value *= static_cast<float>(std::pow(10, -softer / 20));
            const std::string consonant = ConsonantOf(phrase.syllables[i].sound);
            if (i == 0)
                sound.values.insert(sound.values.end(), next.begin(), next.end());
            else
                Join(sound.values, next,
                     consonant.empty() || std::string("mnlryw").find(consonant) != std::string::npos,
                     own.pitch);
        }
        FadeOut(sound.values, Rate / 20);
        if (&phrase != &phrases.back())
            sound.values.resize(sound.values.size() +
                                static_cast<std::size_t>(PauseAfter(phrase.mark) * own.length * Rate));
    }
    sound.SaveWave(joined.path);
    std::vector<std::string> command = {"sox",  "-D",  joined.path, coloured.path,
                                        "gain", "-12", "highpass",  "70"};
    command.insert(command.end(), own.colour.begin(), own.colour.end());
    RunTool(command);
    return Samples::Load(coloured.path);
}
