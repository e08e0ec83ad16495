#include "Samples.h"

#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <sstream>
#include <stdexcept>

namespace fs = std::filesystem;

namespace {

constexpr float HighestPeak = 0.5f;  // a voice and an effect together don't clip
constexpr double Window = 0.05;      // seconds that the ear takes together
constexpr double LowNotes = 250;     // Hz
constexpr double LimitSeconds = 0.003;

[[noreturn]] void Fail(const fs::path& file, SNDFILE* handle) {
    throw std::runtime_error(file.string() + ": " + sf_strerror(handle));
}

// How loud each window is. Low notes count less: the ear and small loudspeakers take them so.
std::vector<float> LoudnessOf(const Samples& samples) {
    const auto size = std::max<std::size_t>(1, static_cast<std::size_t>(samples.rate * Window));
    const double kept = 1 / (1 + 2 * M_PI * LowNotes / samples.rate);
    std::vector<float> windows;
    double sum = 0, before = 0, high = 0;
    for (std::size_t i = 0; i < samples.values.size(); ++i) {
        high = kept * (high + samples.values[i] - before);
        before = samples.values[i];
        sum += high * high;
        if ((i + 1) % size && i + 1 < samples.values.size()) continue;
        windows.push_back(static_cast<float>(std::sqrt(sum / static_cast<double>(size))));
        sum = 0;
    }
    return windows;
}

// Turns the sound down where it would go above the highest peak, smoothly, from a little before to a little
// after.
void Limit(Samples& samples) {
    const auto around = static_cast<std::ptrdiff_t>(samples.rate * LimitSeconds);
    const auto count = std::ssize(samples.values);
    std::vector<float> factors(samples.values.size(), 1.0f);
    for (std::ptrdiff_t i = 0; i < count; ++i) {
        const float factor = HighestPeak / std::max(std::abs(samples.values[i]), HighestPeak);
        if (factor == 1) continue;
        for (std::ptrdiff_t near = std::max<std::ptrdiff_t>(0, i - around);
             near < std::min(count, i + around + 1); ++near)
            factors[near] = std::min(factors[near], factor);
    }
    // The average of what lies around is never more than what the middle needs.
    double sum = 0;
    const auto at = [&](std::ptrdiff_t i) { return factors[std::clamp<std::ptrdiff_t>(i, 0, count - 1)]; };
    for (std::ptrdiff_t i = -around; i <= around; ++i) sum += at(i);
    for (std::ptrdiff_t i = 0; i < count; ++i) {
        samples.values[i] *= static_cast<float>(sum / static_cast<double>(2 * around + 1));
        sum += at(i + around + 1) - at(i - around);
    }
}

bool CanBeHeard(float value) {
    return std::abs(value) > 0.003f;
}

void Write(const Samples& samples, const fs::path& file, int format) {
    SF_INFO info{};
    info.samplerate = samples.rate;
    info.channels = 1;
    info.format = format;
    SNDFILE* handle = sf_open(file.c_str(), SFM_WRITE, &info);
    if (!handle) Fail(file, nullptr);
    double compression = 0.8;
    sf_command(handle, SFC_SET_COMPRESSION_LEVEL, &compression, sizeof compression);
    // In small pieces: the encoder takes each on the stack.
    const auto count = static_cast<sf_count_t>(samples.values.size());
    sf_count_t written = 0;
    for (sf_count_t part = 1; part > 0 && written < count; written += part)
        part = sf_write_float(handle, samples.values.data() + written,
                              std::min<sf_count_t>(4096, count - written));
    if (sf_close(handle) != 0 || written < count)
        throw std::runtime_error(file.string() + " can't be written");
}

}  // namespace

Samples Samples::Load(const fs::path& file) {
    SF_INFO info{};
    SNDFILE* handle = sf_open(file.c_str(), SFM_READ, &info);
    if (!handle) Fail(file, nullptr);
    Samples samples{info.samplerate,
                    std::vector<float>(static_cast<std::size_t>(info.frames * info.channels))};
    const sf_count_t read = sf_readf_float(handle, samples.values.data(), info.frames);
    sf_close(handle);
    if (read != info.frames || info.channels != 1)
        throw std::runtime_error(file.string() + " is not whole, or not mono");
    return samples;
}

void Samples::Save(const fs::path& file) const {
    Write(*this, file, SF_FORMAT_OGG | SF_FORMAT_VORBIS);
    CheckSaved(file);
}

void Samples::CheckSaved(const fs::path& file) const {
    if (Load(file).values.size() != values.size()) throw std::runtime_error(file.string() + " was cut short");
}

void Samples::SaveWave(const fs::path& file) const {
    Write(*this, file, SF_FORMAT_WAV | SF_FORMAT_FLOAT);
}

void Samples::TrimStart(double before) {
    const auto silence = static_cast<std::size_t>(rate * before);
    values.erase(values.begin(), std::ranges::find_if(values, CanBeHeard));
    values.insert(values.begin(), silence, 0.0f);
}

void Samples::TrimEnd(double behind) {
    values.erase(std::find_if(values.rbegin(), values.rend(), CanBeHeard).base(), values.end());
    values.resize(values.size() + static_cast<std::size_t>(rate * behind));
}

float Samples::Peak() const {
    float peak = 0;
    for (float value : values) peak = std::max(peak, std::abs(value));
    return peak;
}

double Samples::Loudness() const {
    std::vector<float> windows = LoudnessOf(*this);
    std::ranges::sort(windows);
    return 20 * std::log10(windows[windows.size() * 9 / 10]);
}

void Samples::Normalize() {
    const float peak = Peak();
    if (peak <= 0) throw std::runtime_error("nothing can be heard");
    for (float& value : values) value /= peak;
}

void Samples::Level(double decibels) {
    Normalize();
    // What the limit takes is given back, as far as that goes.
    for (int round = 0; round < 3; ++round) {
        const auto factor = static_cast<float>(std::pow(10, (decibels - Loudness()) / 20));
        for (float& value : values) value *= factor;
        Limit(*this);
    }
}

std::string Strip(const std::string& text) {
    const std::size_t start = text.find_first_not_of(" \t\r");
    return start == std::string::npos ? "" : text.substr(start, text.find_last_not_of(" \t\r") - start + 1);
}

std::vector<std::string> SplitWords(const std::string& text) {
    std::istringstream stream(text);
    std::vector<std::string> words;
    for (std::string word; stream >> word;) words.push_back(word);
    return words;
}

std::vector<std::string> SplitLines(const std::string& text) {
    std::istringstream stream(text);
    std::vector<std::string> lines;
    for (std::string line; std::getline(stream, line);)
        if (const std::string shown = Strip(line); !shown.empty() && shown[0] != '#') lines.push_back(line);
    return lines;
}
