// Plays the lights of a card, a trap or a lasting state on the simulated board and draws them as one strip,
// row by row. It also writes down what the lights do then, but for those that stood before. Without a name it
// lists all.
//
//   light_shot [NAME STRIP.png] [--every 0.15] [--seconds 8] [--columns 4]
//
// Lights that follow a panel are drawn with the panel beside them.
#include <iostream>
#include <sstream>

#include "engine/render/Texture.h"
#include "foundation/panels/GameUIMgr.h"
#include "HowToUse.h"
#include "samples/LightSamples.h"
#include "TableShot.h"
#include "thin_panels/ThinPanel.h"

using namespace Zantor;

namespace {

struct Options {
    std::vector<std::string> names;
    double every = 0.15, seconds = 8;
    int columns = 4;

    bool Read(int count, char** arguments) {
        for (int i = 1; i < count; ++i) {
            const std::string argument = arguments[i];
            if (!argument.starts_with("--")) {
                names.push_back(argument);
                continue;
            }
            if (++i == count) return false;
            const double value = std::atof(arguments[i]);
            if (argument == "--every")
                every = value;
            else if (argument == "--seconds")
                seconds = value;
            else if (argument == "--columns")
                columns = static_cast<int>(value);
            else
                return false;
        }
        return (names.empty() || names.size() == 2) && every > 0 && columns > 0;
    }
};

// Pictures of the same size, the first in the upper left corner.
class Strip {
public:
    void Add(engine::Window& window) {
        const auto picture = window.Pixels();
        width_ = picture->Width();
        height_ = picture->Height();
        pictures_.emplace_back(picture->Pixels().begin(), picture->Pixels().end());
    }
    bool Save(const std::string& file, int columns) const {
        const int count = static_cast<int>(pictures_.size());
        columns = std::min(columns, count);
        const int rows = (count + columns - 1) / columns;
        const auto sheet = engine::Texture::Create(columns * (width_ + Gap), rows * (height_ + Gap));
        for (int i = 0; i < count; ++i)
            sheet->SetPixels(i % columns * (width_ + Gap), (rows - 1 - i / columns) * (height_ + Gap), width_,
                             height_, pictures_[static_cast<std::size_t>(i)]);
        return sheet->SavePng(file);
    }

private:
    static constexpr int Gap = 4;
    int width_ = 0, height_ = 0;
    std::vector<std::vector<std::uint8_t>> pictures_;
};

std::string WithoutThoseOf(const std::string& before, const std::string& lights) {
    std::string changed;
    std::istringstream parts(lights);
    for (std::string part; std::getline(parts, part, ';');)
        if (before.find(part) == std::string::npos) changed += part + ";";
    return changed;
}

bool ShowsPanel() {
    return std::ranges::any_of(LightSample::Panels(),
                               [](auto& panel) { return GameUIMgr::Instance()->IsActive(panel); });
}

}  // namespace

int main(int count, char** arguments) {
    Options options;
    if (!options.Read(count, arguments)) return SayHowToUse();
    const auto& samples = LightSample::All();
    if (options.names.empty()) {
        for (const LightSample& sample : samples) std::cout << sample.name << "\n";
        return 0;
    }
    const auto sample = std::ranges::find(samples, options.names[0], &LightSample::name);
    if (sample == samples.end()) {
        std::cerr << "there are no such lights\n";
        return 1;
    }

    ThinPanel::StandInForAllBut(LightSample::Panels());
    TableShot shot(4, 0, "EN", true);
    for (int seat = 0; seat < 4; ++seat) shot.Stand(seat, LightSample::Places[seat]);
    LightSample::LayBoard();
    for (double now = 0; now < 3; now += TableShot::Frame) shot.Step();

    shot.TablePicture().SetSize(480, 270);
    shot.AppPicture()->SetSize(480, 270);
    Strip strip;
    double now = 0, next = 0;
    const std::string before = shot.Lights();
    const auto running = CoroutineCaller::Instance()->Call(sample->play());
    const bool showsPanel = ShowsPanel();
    // One more picture shows the board after the end.
    for (bool last = false; !last && now < options.seconds; now += TableShot::Frame) {
        shot.Step();
        if (now < next) continue;
        next += options.every;
        last = !running.IsRunning();
        std::cout << engine::Format("{0:F2}s  {1}\n", now, WithoutThoseOf(before, shot.Lights()));
        strip.Add(shot.TablePicture());
        if (showsPanel) strip.Add(*shot.AppPicture());
    }
    return strip.Save(options.names[1], options.columns) ? 0 : 1;
}
