// A .speech source is the list of all that is spoken; its head says how it is written. Each text becomes a
// clip, spoken by espeak-ng and coloured by sox.
#include <map>
#include <nlohmann/json.hpp>

#include "Recipe.h"
#include "Samples.h"

namespace {

using Json = nlohmann::json;
using Row = std::map<std::string, std::string>;  // by column, as lines name it: "{name}"

constexpr const char* Folder = "Assets/Sounds/";
constexpr double Loudness = -19;

struct Voice {
    std::string name, kind, pitch, chinesePace, englishPace;
    std::vector<std::string> colour;  // what sox does to it
};

std::vector<std::string> SplitAt(const std::string& text, char mark) {
    std::vector<std::string> parts;
    for (std::size_t at = 0, end; at <= text.size(); at = end + 1) {
        end = std::min(text.find(mark, at), text.size());
        parts.push_back(Strip(text.substr(at, end - at)));
    }
    return parts;
}

std::string Replaced(std::string text, const std::string& from, const std::string& to) {
    for (std::size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size())
        text.replace(at, from.size(), to);
    return text;
}

std::string Filled(std::string text, const Row& row) {
    for (auto& [column, value] : row) text = Replaced(std::move(text), column, value);
    if (text.find('{') != std::string::npos) throw std::runtime_error("nothing fills " + text);
    return text;
}

std::vector<Row> ReadTable(const std::string& name, const std::vector<Source>& all) {
    for (const Source& source : all) {
        if (source.address != "Assets/Configs/" + name) continue;
        std::vector<Row> rows;
        for (const Json& item : Json::parse(source.text)) {
            Row& row = rows.emplace_back();
            for (auto& [column, value] : item.items())
                row[std::string("{").append(column).append("}")] =
                    value.is_string() ? value.get<std::string>() : value.dump();
        }
        return rows;
    }
    throw std::runtime_error("there is no table " + name);
}

class Speech {
public:
    Speech(const std::string& text, const std::vector<Source>& all) : all_(all) {
        std::string section;
        for (const std::string& line : SplitLines(text)) {
            const std::string stripped = Strip(line);
            if (stripped[0] == '[')
                section = stripped.substr(1, stripped.size() - 2);
            else if (section == "voices")
                AddVoice(SplitAt(stripped, '|'));
            else if (section == "pinyin")
                readings_.emplace_back(Strip(stripped.substr(0, stripped.find('='))),
                                       stripped.substr(stripped.find('=') + 1) + " ");
            else
                AddLine(section, SplitAt(stripped, '|'));
        }
    }

    std::vector<Job> jobs;

private:
    void AddVoice(const std::vector<std::string>& parts) {
        if (parts.size() != 6) throw std::runtime_error("a voice has six parts, not as " + parts[0]);
        voices_.push_back({parts[0], parts[1], parts[2], parts[3], parts[4], SplitWords(parts[5])});
    }

    // address | Chinese | English | table, or address | @key
    void AddLine(const std::string& section, const std::vector<std::string>& parts) {
        if (parts.size() == 2 && parts[1].starts_with("@")) {
            if (texts_.empty()) texts_ = ReadTable("TextList", all_);
            for (const Row& text : texts_)
                if (text.at("{textKey}") == parts[1].substr(1))
                    return AddLine(section, {parts[0], text.at("{CN}"), text.at("{EN}")});
            throw std::runtime_error("there is no text " + parts[1]);
        }
        if (parts.size() < 3 || parts.size() > 4) throw std::runtime_error(parts[0] + " is no whole line");
        for (Row row : parts.size() == 4 ? ReadTable(parts[3], all_) : std::vector<Row>(1)) {
            const std::string speaker = Filled(section, row);
            bool known = false;
            for (const Voice& voice : voices_) {
                // The first voice is the game's own.
                if (speaker == "every role" ? &voice == &voices_[0] : voice.name != speaker) continue;
                known = true;
                row["{voice}"] = voice.name;
                const std::string address = Filled(parts[0], row);
                AddClip(address, voice, false, Filled(parts[1], row));
                AddClip(std::string(address).insert(address.rfind('/') + 1, "EN/"), voice, true,
                        Filled(parts[2], row));
            }
            if (!known) throw std::runtime_error("there is no voice " + speaker);
        }
    }

    void AddClip(const std::string& address, const Voice& voice, bool english, std::string text) {
        if (!addresses_.emplace(Folder + address, text).second) {
            // Several squares have one name.
            if (addresses_[Folder + address] == text) return;
            throw std::runtime_error("two texts for " + address);
        }
        if (!english)
            for (auto& [word, reading] : readings_) text = Replaced(std::move(text), word, reading);
        const std::vector<std::string> speak = {
            "espeak-ng", "-v", (english ? "en-us+" : "cmn-latn-pinyin+") + voice.kind, "-p",
            voice.pitch, "-s", english ? voice.englishPace : voice.chinesePace,        "-z",
            "-w"};

        Job job;
        job.entry = {.address = Folder + address, .kind = engine::AssetKind::Sound};
        job.key = KeyOf({RECIPE, text});
        for (const auto* words : {&speak, &voice.colour})
            for (const std::string& word : *words) job.key = KeyOf({job.key, word});
        job.ending = ".ogg";
        job.make = [speak, colour = voice.colour, text](const std::filesystem::path& file) {
            const Scratch spoken(file, ".spoken.wav"), coloured(file, ".wav");
            std::vector<std::string> command = speak;
            command.insert(command.end(), {spoken.path, "--", text});
            RunTool(command);
            command = {"sox", "-D", "-v", "0.5", spoken.path, "-r", "24000", "-c", "1", coloured.path};
            command.insert(command.end(), colour.begin(), colour.end());
            RunTool(command);
            Samples samples = Samples::Load(coloured.path);
            samples.TrimStart(0.02);
            samples.TrimEnd(0.15);
            samples.Level(Loudness);
            samples.Save(file);
        };
        jobs.push_back(std::move(job));
    }

    const std::vector<Source>& all_;
    std::vector<Row> texts_;
    std::vector<Voice> voices_;
    std::vector<std::pair<std::string, std::string>> readings_;
    std::map<std::string, std::string> addresses_;
};

}  // namespace

std::vector<Job> Speak(const Source& source, const std::vector<Source>& all) {
    return std::move(Speech(source.text, all).jobs);
}
