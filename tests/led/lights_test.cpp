// What each light looks like on the board is written down in lights.txt.
#include "board_link/TableTest.h"
#include "engine/core/Files.h"
#include "foundation/CoroutineCaller.h"
#include "samples/LightSamples.h"

namespace Zantor {
namespace {

constexpr const char* Legend =
    R"(Each line shows some squares for as long as the lights play, with a letter for each tenth of a second:
Red, Orange, Yellow, Green, Cyan, Blue, Violet, Pink or White, a point when dark, and nothing while they look as
before. 7.1 to 7.4 are the stars of property 7, and 7s is the strip in their middle.
)";

char Letter(simulator::Rgb color) {
    // Where each ends on the colour wheel, in degrees.
    static constexpr std::pair<int, char> hues[] = {{7, 'R'},   {28, 'O'},  {75, 'Y'},
                                                    {140, 'G'}, {222, 'C'}, {253, 'B'},
                                                    {308, 'V'}, {345, 'P'}, {360, 'R'}};
    const auto [least, most] = std::minmax({int{color.r}, int{color.g}, int{color.b}});
    const int range = most - least;
    if (most < 16) return '.';
    if (range < 0.35 * most) return 'W';  // warm white too, but not the gold of building
    const int hue = most == color.r   ? (60 * (color.g - color.b) / range + 360) % 360
                    : most == color.g ? 60 * (color.b - color.r) / range + 120
                                      : 60 * (color.r - color.g) / range + 240;
    return std::ranges::find_if(hues, [&](auto& each) { return hue < each.first; })->second;
}

std::string Name(int led) {
    static constexpr const char* lamps[] = {".1", ".2", "s", ".3", ".4"};
    if (led < LedAddressing::SquareCount) return std::to_string(led);
    const int lamp = led - LedAddressing::PropertyBegin;
    return std::to_string(lamp / LedAddressing::PropertyGroupSize) +
           lamps[lamp % LedAddressing::PropertyGroupSize];
}

// As 3,5-9
std::string Names(const std::vector<int>& leds) {
    std::string names;
    for (std::size_t i = 0; i < leds.size(); ++i) {
        const bool isWithin = i > 0 && i + 1 < leds.size() && leds[i + 1] - leds[i - 1] == 2;
        if (i > 0 && !names.ends_with('-')) names += isWithin ? '-' : ',';
        if (!isWithin) names += Name(leds[i]);
    }
    return names;
}

class Lights : public TableTest {
protected:
    // A sixtieth of a second and a bit: lights change within a frame, so no processor's rounding decides in
    // which.
    static constexpr double Frame = 0.01671;

    using Rows = std::array<std::string, LedAddressing::PropertyEnd>;  // for each lamp

    Lights() { ThinPanel::StandInForAllBut(LightSample::Panels()); }

    Rows Watch(const LightSample& sample) {
        LightSample::LayBoard();
        StepFor(1.5, Frame);
        const auto before = table.View();
        engine::Random::Seed(1);
        const auto running = CoroutineCaller::Instance()->Call(sample.play());
        Rows rows;
        for (int frame = 0; running.IsRunning() && frame < 1200; ++frame) {
            Step(Frame);
            if (frame % 6 != 2) continue;
            const auto now = table.View();
            for (int led = 0; led < LedAddressing::PropertyEnd; ++led) {
                const char letter = Letter(now.Seen(led));
                rows[led] += letter == Letter(before.Seen(led)) ? ' ' : letter;
            }
        }
        for (auto& row : rows) row.erase(row.find_last_not_of(' ') + 1);
        return rows;
    }

    // Lamps that look the same share a line.
    static std::string Describe(const Rows& rows) {
        std::vector<std::pair<std::string, std::string>> lines;
        std::size_t width = 0;
        for (auto row = rows.begin(); row != rows.end(); ++row) {
            if (row->empty() || std::find(rows.begin(), row, *row) != row) continue;
            std::vector<int> leds;
            for (std::size_t led = 0; led < rows.size(); ++led)
                if (rows[led] == *row) leds.push_back(static_cast<int>(led));
            lines.emplace_back(Names(leds), *row);
            width = std::max(width, lines.back().first.size());
        }
        std::string text;
        for (auto& [names, row] : lines) {
            names.resize(width, ' ');
            text += "  " + names + "  " + row + "\n";
        }
        return text;
    }
};

TEST_F(Lights, LookAsWritten) {
    Connect();
    Begin(4);
    std::string text = Legend;
    for (const LightSample& sample : LightSample::All())
        text += "\n" + sample.name + "\n" + Describe(Watch(sample));
    if (text == engine::Files::Read("tests/led/lights.txt")) return;
    engine::Files::Write("build/lights.txt", text);
    EXPECT_EQ(std::system("diff -U0 -F '^[a-z]' tests/led/lights.txt build/lights.txt"), 0)
        << "If this is meant: cp build/lights.txt tests/led/lights.txt";
}

}  // namespace
}  // namespace Zantor
