#include <algorithm>
#include <cmath>
#include <complex>
#include <cstdint>
#include <fstream>
#include <numbers>

#include "../build_assets/Parallel.h"
#include "Speakers.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* VoiceFile =
    "/usr/share/festival/voices/us/cmu_us_slt_arctic_hts/hts/cmu_us_slt_arctic_hts.htsvoice";
constexpr double Pi = std::numbers::pi;

// What hts_engine writes for each 5 ms: so many floats of spectrum (mel-cepstrum), and one of pitch.
constexpr int Rate = 32000, FrameLength = 160, Order = 45;
constexpr double Warp = 0.45;
constexpr double MeanPitch = 172;  // of the recorded speaker, Hz

constexpr double Sharpness = 0.25;                     // of the formants: the model alone mumbles
constexpr double NoiseFrom = 6000, NoiseFull = 12000;  // Hz, where breath takes the voice's place
constexpr double MostNoise = 0.9;
// A longer throat lays bare what lies above the recorded band. It gets softer by so many decibels an octave.
constexpr double Fall = 12;

constexpr int Size = 2048, Half = Size / 2 + 1;  // of the transform
using Complex = std::complex<double>;
using Spectrum = std::vector<Complex>;

void Transform(Spectrum& values, int sign) {
    static const auto turns = [] {
        std::array<Spectrum, 2> both;
        for (int i = 0; i < Size / 2; ++i)
            for (int way : {0, 1}) both[way].push_back(std::polar(1.0, (way ? 2 : -2) * Pi * i / Size));
        return both;
    }();
    for (int i = 1, j = 0; i < Size; ++i) {
        int bit = Size / 2;
        for (; j & bit; bit /= 2) j ^= bit;
        j ^= bit;
        if (i < j) std::swap(values[i], values[j]);
    }
    for (int length = 2; length <= Size; length *= 2)
        for (int i = 0; i < Size; i += length)
            for (int k = 0; k < length / 2; ++k) {
                const Complex even = values[i + k];
                const Complex odd = values[i + k + length / 2] * turns[sign > 0][k * (Size / length)];
                values[i + k] = even + odd;
                values[i + k + length / 2] = even - odd;
            }
}

// The same in every run.
class Noise {
public:
    double Next() {
        double sum = 0;
        for (int i = 0; i < 4; ++i) {
            seed_ = seed_ * 1664525u + 1013904223u;
            sum += (seed_ >> 8) / 16777216.0 - 0.5;
        }
        return sum * std::sqrt(3.0);
    }

private:
    std::uint32_t seed_ = 12345;
};

std::vector<float> ReadFloats(const fs::path& file) {
    const std::string bytes = ReadFile(file);
    std::vector<float> values(bytes.size() / sizeof(float));
    std::copy_n(bytes.data(), values.size() * sizeof(float), reinterpret_cast<char*>(values.data()));
    return values;
}

class Vocoder {
public:
    Vocoder(const Voice& voice, const fs::path& spectrum, const fs::path& pitch, bool asks)
        : voice_(voice.english), spectrum_(ReadFloats(spectrum)) {
        const std::vector<float> logarithms = ReadFloats(pitch);
        if (logarithms.empty() || spectrum_.size() != logarithms.size() * Order)
            throw std::runtime_error("this version of the English voice is another one");
        SetPitch(logarithms, asks);
        for (int k = 0; k < Half; ++k) {
            const double heard = std::min(Pi, 2 * Pi * k / Size / voice_.throat);
            const double warped =
                heard + 2 * std::atan(Warp * std::sin(heard) / (1 - Warp * std::cos(heard)));
            for (int m = 0; m < Order; ++m) waves_[m].push_back(std::cos(m * warped));
        }
    }

    // One pulse after the other, each through the throat as it stands at that moment.
    Samples Make() {
        const double frame = FrameLength / voice_.pace;
        const auto length = static_cast<std::size_t>(static_cast<double>(pitch_.size()) * frame);
        Samples sound{Rate, std::vector<float>(length + Size)};
        for (double at = 0; at < static_cast<double>(length);) {
            const double place = at / frame;
            const std::size_t now = std::min(pitch_.size() - 1, static_cast<std::size_t>(place));
            const std::size_t next = std::min(pitch_.size() - 1, now + 1);
            const double share = place - std::floor(place);
            const bool voiced = pitch_[now] > 0;
            const double tone =
                pitch_[next] > 0 ? pitch_[now] * (1 - share) + pitch_[next] * share : pitch_[now];
            const double period = voiced ? Rate / tone : FrameLength / 2.0;
            const Spectrum pulse = Pulse(Cepstrum(now, next, share), period, voiced, at - std::floor(at));
            for (int k = 0; k < Size; ++k)
                sound.values[static_cast<std::size_t>(at) + k] += static_cast<float>(pulse[k].real() / Size);
            at += period;
        }
        return sound;
    }

private:
    // Around the speaker's mean, with a wider range, and smoothed where the model steps.
    void SetPitch(const std::vector<float>& logarithms, bool asks) {
        const int count = static_cast<int>(logarithms.size());
        int last = count - 1;
        while (last > 0 && logarithms[last] <= 0) --last;
        pitch_.resize(count);
        for (int i = 0; i < count; ++i) {
            if (logarithms[i] <= 0) continue;
            double sum = 0, number = 0;
            for (int j = std::max(0, i - 3); j <= std::min(count - 1, i + 3); ++j)
                if (logarithms[j] > 0) sum += logarithms[j], ++number;
            const double time = i * 0.005, mean = std::log(MeanPitch);
            const double lift = asks && last - i < 60 ? 4 * (60 - (last - i)) / 60.0 : 0;  // semitones
            const double flutter = std::sin(2 * Pi * 12.7 * time) + std::sin(2 * Pi * 7.1 * time + 1) +
                                   std::sin(2 * Pi * 4.7 * time + 2);
            pitch_[i] = voice_.pitch * std::exp(mean + voice_.melody * (sum / number - mean) +
                                                lift * std::log(2) / 12 + voice_.flutter * flutter / 1.5);
        }
    }

    std::array<double, Order> Cepstrum(std::size_t now, std::size_t next, double share) const {
        std::array<double, Order> values;
        for (int m = 0; m < Order; ++m)
            values[m] = spectrum_[now * Order + m] * (1 - share) + spectrum_[next * Order + m] * share;
        return values;
    }

    std::vector<double> Envelope(const std::array<double, Order>& cepstrum) const {
        std::vector<double> levels(Half, cepstrum[0]);
        for (int m = 1; m < Order; ++m)
            for (int k = 0; k < Half; ++k) levels[k] += cepstrum[m] * waves_[m][k];
        return levels;
    }

    // With sharper formants at the same loudness.
    std::vector<double> SharpEnvelope(std::array<double, Order> cepstrum) const {
        const auto energy = [](const std::vector<double>& levels) {
            double sum = 0;
            for (double level : levels) sum += std::exp(2 * level);
            return sum;
        };
        const double before = energy(Envelope(cepstrum));
        for (int m = 2; m < Order; ++m) cepstrum[m] *= 1 + Sharpness;
        std::vector<double> levels = Envelope(cepstrum);
        const double louder = 0.5 * std::log(before / energy(levels));
        for (double& level : levels) level += louder;
        return levels;
    }

    Spectrum Pulse(const std::array<double, Order>& cepstrum, double period, bool voiced, double late) {
        const std::vector<double> levels = SharpEnvelope(cepstrum);
        Spectrum throat(Size), breath(Size), pulse(Size);
        for (int k = 0; k < Size; ++k) throat[k] = levels[k < Half ? k : Size - k];
        // Folded, the cepstrum gives the least phase: the sound comes at once, as from a throat.
        Transform(throat, 1);
        for (int k = 0; k < Size; ++k)
            throat[k] *= (k == 0 || k == Size / 2 ? 1.0 : k < Size / 2 ? 2.0 : 0.0) / Size;
        Transform(throat, -1);
        for (int k = 0; k < static_cast<int>(std::lround(period)); ++k) breath[k] = noise_.Next();
        Transform(breath, -1);
        for (int k = 0; k < Half; ++k) {
            const double frequency = static_cast<double>(k) * Rate / Size;
            const double noise =
                voiced ? std::clamp((frequency - NoiseFrom) / (NoiseFull - NoiseFrom), 0.0, MostNoise) : 1.0;
            const double octaves = std::log2(std::max(frequency, 1.0) * 2 / Rate / voice_.throat);
            pulse[k] =
                std::exp(throat[k]) * std::min(1.0, frequency / 70) *
                std::pow(10, -Fall * std::max(0.0, octaves) / 20) *
                (std::sqrt(1 - noise) * std::sqrt(period) * std::polar(1.0, -2 * Pi * k * late / Size) +
                 std::sqrt(noise) * breath[k]);
            if (k && k < Size / 2) pulse[Size - k] = std::conj(pulse[k]);
        }
        pulse[Size / 2] = pulse[Size / 2].real();
        Transform(pulse, 1);
        return pulse;
    }

    decltype(Voice::english) voice_;
    std::vector<float> spectrum_;
    std::vector<double> pitch_;  // Hz, 0 where nothing is voiced
    std::array<std::vector<double>, Order> waves_;
    Noise noise_;
};

// "Is it you?" rises, "Who is it?" and "Tea or coffee?" fall by themselves.
bool Rises(const std::string& sentence) {
    if (!sentence.ends_with('?')) return false;
    const std::size_t before = sentence.find_last_of(".!?", sentence.size() - 2);
    const std::string last = Strip(sentence.substr(before == std::string::npos ? 0 : before + 1));
    for (const char* word : {"How", "Which", "What", "Who", "Where"})
        if (last.starts_with(word)) return false;
    return last.find(" or ") == std::string::npos;
}

std::string Quoted(const std::string& text) {
    std::string quoted = "\"";
    for (char letter : text) {
        if (letter == '"' || letter == '\\') quoted += '\\';
        quoted += letter;
    }
    return quoted + '"';
}

}  // namespace

fs::path EnglishSpeaker::FileOf(const std::string& sentence, const std::string& ending) const {
    return scratch_ / (KeyOf({sentence}) + ending);
}

void EnglishSpeaker::Prepare(const std::set<std::string>& sentences) {
    // festival takes seconds to start, so each call reads many sentences.
    constexpr std::size_t Calls = 8;
    std::vector<std::string> lists(std::min(Calls, sentences.size()));
    std::size_t next = 0;
    for (const std::string& sentence : sentences)
        lists[next++ % lists.size()] +=
            "(phones " + Quoted(sentence) + " " + Quoted(FileOf(sentence, ".lab")) + ")\n";
    InParallel(lists, [&](const std::string& list) {
        const Scratch script(scratch_ / KeyOf({list}), ".scm");
        std::ofstream(script.path) << R"((voice_cmu_us_slt_arctic_hts)
(define (phones text file)
  (let ((u (eval (list 'Utterance 'Text text))))
    (Initialize u) (Text u) (Token_POS u) (Token u) (POS u) (Phrasify u) (Word u) (Pauses u) (Intonation u)
    (PostLex u) (Duration u) (Int_Targets u) (hts_dump_feats u hts_feats_list file)))
)" << list;
        RunTool({"festival", "-b", script.path});
    });
    InParallel(std::vector<std::string>(sentences.begin(), sentences.end()),
               [&](const std::string& sentence) {
                   const fs::path phones = FileOf(sentence, ".lab");
                   if (SplitLines(ReadFile(phones)).size() <= 2)
                       throw std::runtime_error("nothing to say in " + sentence);
                   RunTool({"hts_engine", "-m", VoiceFile, "-om", FileOf(sentence, ".spectrum"), "-of",
                            FileOf(sentence, ".pitch"), phones});
               });
}

Samples EnglishSpeaker::Speak(const std::string& sentence, const Voice& voice) const {
    return Vocoder(voice, FileOf(sentence, ".spectrum"), FileOf(sentence, ".pitch"), Rises(sentence)).Make();
}
