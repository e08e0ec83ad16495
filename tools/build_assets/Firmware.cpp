// Stand-ins for the firmware of the board's two controllers, which is not made here: images that the
// simulated board takes and no real one would run, and the manifest that describes them.
//
// A source holds three lines: "version 0.9.0.3", and the lengths, "main 6272" and "rf 5005". One length
// should be no multiple of 112, the size of a block on the way to the board.
#include <cstdio>
#include <sstream>

#include "engine/core/Digest.h"
#include "Recipe.h"

namespace {

struct Plan {
    std::string version;
    unsigned numbers[4] = {};
    std::size_t main = 0, rf = 0;
};

Plan Read(const std::string& text) {
    Plan plan;
    std::istringstream in(text);
    std::string version, main, rf;
    in >> version >> plan.version >> main >> plan.main >> rf >> plan.rf;
    unsigned* n = plan.numbers;
    if (!in || version != "version" || main != "main" || rf != "rf" ||
        std::sscanf(plan.version.c_str(), "%u.%u.%u.%u", &n[0], &n[1], &n[2], &n[3]) != 4)
        throw std::runtime_error("firmware needs the lines version, main and rf");
    return plan;
}

// A header of MCUboot, encrypted by its flags, and a text to the end.
std::string Image(const Plan& plan, const std::string& controller, std::size_t size) {
    std::string image;
    auto add = [&](unsigned value, int bytes) {
        for (int i = 0; i < bytes; ++i) image += static_cast<char>(value >> (8 * i) & 0xFF);
    };
    constexpr unsigned magic = 0x96F3B83D, headerSize = 32, encryptedAes128 = 0x04;
    if (size < headerSize) throw std::runtime_error("an image needs 32 bytes or more");
    add(magic, 4);
    add(0, 4);  // where it is loaded
    add(headerSize, 2);
    add(0, 2);
    add(static_cast<unsigned>(size) - headerSize, 4);
    add(encryptedAes128, 4);
    add(plan.numbers[0], 1);
    add(plan.numbers[1], 1);
    add(plan.numbers[2], 2);
    add(plan.numbers[3], 4);
    add(0, 4);
    const std::string text = "stand-in for the firmware of " + controller + ", not for a real board. ";
    while (image.size() < size) image += text;
    image.resize(size);
    return image;
}

std::string Manifest(const Plan& plan, const std::string& main, const std::string& rf) {
    std::ostringstream out;
    out << "{\"version\": \"" << plan.version << "\", \"mainSize\": " << main.size() << ", \"mainSha256\": \""
        << engine::Sha256(main) << "\", \"rfSize\": " << rf.size() << ", \"rfSha256\": \""
        << engine::Sha256(rf) << "\"}\n";
    return out.str();
}

}  // namespace

std::vector<Job> MakeFirmware(const Source& source, const std::vector<Source>& all) {
    const Plan plan = Read(source.text);
    const std::string main = Image(plan, "main", plan.main), rf = Image(plan, "rf", plan.rf);
    const std::string folder = source.address.substr(0, source.address.rfind('/') + 1);
    std::vector<Job> jobs;
    auto add = [&](const std::string& name, const std::string& ending, std::string content) {
        Job& job = jobs.emplace_back();
        job.entry = {.address = folder + name + ending, .kind = engine::AssetKind::Text};
        job.key = KeyOf({RECIPE, content});
        job.ending = ending;
        job.make = [content = std::move(content)](const std::filesystem::path& file) {
            WriteFile(file, content);
        };
    };
    add("firmware", ".json", Manifest(plan, main, rf));
    add("main", ".bytes", main);
    add("rf", ".bytes", rf);
    return jobs;
}
