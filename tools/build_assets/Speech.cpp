#include "Speech.h"

#include <nlohmann/json.hpp>

#include "Samples.h"

namespace {

using Json = nlohmann::json;
using Row = std::map<std::string, std::string>;  // by column, as lines name it: "{name}"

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

class Speech {
public:
    explicit Speech(const std::filesystem::path& file)
        : tables_(file.parent_path().parent_path() / "Configs") {
        std::string section;
        for (const std::string& line : SplitLines(ReadFile(file))) {
            const std::string stripped = Strip(line);
            if (stripped[0] == '[')
                section = stripped.substr(1, stripped.size() - 2);
            else if (section == "voices")
                AddVoice(stripped, SplitAt(stripped, '|'));
            else if (section == "pinyin")
                readings_[Strip(stripped.substr(0, stripped.find('=')))] =
                    Strip(stripped.substr(stripped.find('=') + 1));
            else
                try {
                    AddLine(section, SplitAt(stripped, '|'));
                } catch (const std::exception& error) {
                    throw std::runtime_error("\"" + stripped + "\": " + error.what());
                }
        }
    }

    std::vector<SpokenClip> clips;

private:
    void AddVoice(const std::string& line, const std::vector<std::string>& parts) {
        std::vector<double> english, chinese;
        if (parts.size() == 4) {
            for (const std::string& word : SplitWords(parts[1])) english.push_back(std::stod(word));
            for (const std::string& word : SplitWords(parts[2])) chinese.push_back(std::stod(word));
        }
        if (english.size() != 5 || chinese.size() != 4)
            throw std::runtime_error("a voice has five and four numbers, not as " + line);
        Voice& voice = voices_.emplace_back();
        voice.name = parts[0];
        voice.english = {english[0], english[1], english[2], english[3], english[4]};
        voice.chinese = {chinese[0], chinese[1], chinese[2], chinese[3], SplitWords(parts[3])};
        numbers_[voice.name] = {parts[1], parts[2] + "|" + parts[3]};
    }

    std::vector<Row> ReadTable(const std::string& name) const {
        Json table;
        try {
            table = Json::parse(ReadFile(tables_ / (name + ".json")));
        } catch (const Json::exception& error) {
            throw std::runtime_error(name + ".json: " + error.what());
        }
        std::vector<Row> rows;
        for (const Json& item : table) {
            Row& row = rows.emplace_back();
            for (auto& [column, value] : item.items())
                row[std::string("{").append(column).append("}")] =
                    value.is_string() ? value.get<std::string>() : value.dump();
        }
        return rows;
    }

    // address | Chinese | English | table, or address | @key
    void AddLine(const std::string& section, const std::vector<std::string>& parts) {
        if (parts.size() == 2 && parts[1].starts_with("@")) {
            if (texts_.empty()) texts_ = ReadTable("TextList");
            for (const Row& text : texts_)
                if (Filled("{textKey}", text) == parts[1].substr(1))
                    return AddLine(section, {parts[0], Filled("{CN}", text), Filled("{EN}", text)});
            throw std::runtime_error("there is no text " + parts[1]);
        }
        if (parts.size() < 3 || parts.size() > 4) throw std::runtime_error(parts[0] + " is no whole line");
        for (Row row : parts.size() == 4 ? ReadTable(parts[3]) : std::vector<Row>(1)) {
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

    void AddClip(const std::string& address, const Voice& voice, bool english, const std::string& text) {
        if (!texts_by_address_.emplace(address, text).second) {
            // Several squares have one name.
            if (texts_by_address_[address] == text) return;
            throw std::runtime_error("two texts for " + address);
        }
        SpokenClip clip;
        clip.address = address;
        clip.voice = voice;
        clip.english = english;
        clip.text = text;
        const auto& [englishNumbers, chineseNumbers] = numbers_.at(voice.name);
        clip.mark = KeyOf({text, english ? englishNumbers : chineseNumbers});
        if (!english)
            for (auto& [word, reading] : readings_)
                if (text.find(word) != std::string::npos) {
                    clip.readings[word] = reading;
                    clip.mark = KeyOf({clip.mark, word, reading});
                }
        clips.push_back(std::move(clip));
    }

    const std::filesystem::path tables_;
    std::vector<Row> texts_;
    std::vector<Voice> voices_;
    std::map<std::string, std::pair<std::string, std::string>>
        numbers_;  // of each voice, as they stand there
    std::map<std::string, std::string> readings_, texts_by_address_;
};

}  // namespace

std::vector<SpokenClip> ReadSpeech(const std::filesystem::path& file) {
    return std::move(Speech(file).clips);
}

std::vector<Job> ServeSpeech(const Source& source, const std::vector<Source>& all) {
    return ServeBaked(ReadSpeech(source.file), source.file.parent_path());
}
