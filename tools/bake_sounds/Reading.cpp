#include "Reading.h"

#include <algorithm>
#include <stdexcept>

#include "../build_assets/Recipe.h"
#include "../build_assets/Samples.h"

namespace {

// What `pinyin` says of a character alone is often wrong in a word; Spoken.speech lists those words.
constexpr const char* WordList = "/usr/share/friso/dict/UTF-8/lex-main.lex";
constexpr std::string_view Leaning = "的了着吗呀呢吧们";  // on the word before
constexpr std::size_t LongestWord = 4;
const std::vector<std::string> digits = {"零", "一", "两", "三", "四", "五", "六", "七", "八", "九"};

std::vector<std::string> Characters(const std::string& text) {
    std::vector<std::string> characters;
    for (char byte : text)
        if ((byte & 0xC0) == 0x80 && !characters.empty())
            characters.back() += byte;
        else
            characters.emplace_back(1, byte);
    return characters;
}

bool IsChinese(const std::string& character) {
    return character >= "\u4e00" && character <= "\u9fff";
}

std::string Joined(const std::vector<std::string>& characters, std::size_t at, std::size_t count) {
    std::string text;
    for (std::size_t i = at; i < at + count; ++i) text += characters[i];
    return text;
}

ChineseReader::Syllable SyllableOf(const std::string& reading) {
    if (reading.size() < 2 || reading.back() < '1' || reading.back() > '5')
        throw std::runtime_error(reading + " is no reading with a tone");
    return {reading.substr(0, reading.size() - 1), reading.back() - '0'};
}

}  // namespace

void ChineseReader::Prepare(const std::set<std::string>& sentences) {
    std::set<std::string> all(digits.begin(), digits.end());
    for (const std::string& sentence : sentences)
        for (const std::string& character : Characters(sentence))
            if (IsChinese(character)) all.insert(character);
    const std::vector<std::string> characters(all.begin(), all.end());
    const auto readings =
        SplitWords(RunTool({"pinyin", "-s", "zhao4", Joined(characters, 0, characters.size())}));
    if (readings.size() != characters.size()) throw std::runtime_error("pinyin can't read every character");
    for (std::size_t i = 0; i < characters.size(); ++i)
        usual_[characters[i]] = readings[i] + (std::isdigit(readings[i].back()) ? "" : "5");
    for (const std::string& line : SplitLines(ReadFile(WordList)))
        words_.insert(line.substr(0, line.find('/')));
}

std::vector<ChineseReader::Phrase> ChineseReader::Read(const std::string& sentence,
                                                       const Readings& readings) const {
    std::vector<Phrase> phrases;
    std::vector<std::string> phrase;
    const auto end = [&](const std::string& mark) {
        if (phrase.empty()) return;
        phrases.push_back(ReadPhrase(phrase, readings));
        phrases.back().mark = mark;
        phrase.clear();
    };
    for (const std::string& character : Characters(sentence)) {
        if (character == " " || character == "\u00a0") continue;  // around figures
        if (std::isdigit(static_cast<unsigned char>(character[0])))
            phrase.push_back(digits[character[0] - '0']);
        else if (IsChinese(character))
            phrase.push_back(character);
        else
            end(character);
    }
    end("");
    return phrases;
}

ChineseReader::Phrase ChineseReader::ReadPhrase(const std::vector<std::string>& characters,
                                                const Readings& readings) const {
    const std::size_t count = characters.size();
    std::vector<Syllable> syllables;
    for (const std::string& character : characters) syllables.push_back(SyllableOf(usual_.at(character)));

    // Longer words first.
    std::vector<bool> known(count);
    for (std::size_t length = count; length > 0; --length)
        for (std::size_t at = 0; at + length <= count; ++at) {
            const auto word = readings.find(Joined(characters, at, length));
            const auto first = known.begin() + static_cast<std::ptrdiff_t>(at);
            const auto last = first + static_cast<std::ptrdiff_t>(length);
            if (word == readings.end() || std::find(first, last, true) != last) continue;
            const std::vector<std::string> sounds = SplitWords(word->second);
            if (sounds.size() != length) throw std::runtime_error(word->first + " is not " + word->second);
            std::ranges::transform(sounds, syllables.begin() + static_cast<std::ptrdiff_t>(at), SyllableOf);
            std::fill(first, last, true);
        }

    for (std::size_t i = 0; i + 1 < count; ++i) {
        const int next = syllables[i + 1].tone;
        if (characters[i] == "一" && !known[i]) syllables[i].tone = next == 4 ? 2 : 4;
        if (characters[i] == "不" && !known[i] && next == 4) syllables[i].tone = 2;
    }
    // Of two low tones the first one rises. The tones as they were decide, so it goes from front to back.
    for (std::size_t i = 0; i + 1 < count; ++i)
        if (syllables[i].tone == 3 && syllables[i + 1].tone == 3) syllables[i].tone = 2;

    for (std::size_t at = 0; at < count;) {
        std::size_t length = std::min(LongestWord, count - at);
        for (; length > 1; --length)
            if (const std::string word = Joined(characters, at, length);
                words_.contains(word) || readings.contains(word))
                break;
        if (length == 1 && at > 0 && Leaning.find(characters[at]) != std::string_view::npos)
            syllables[at - 1].endsWord = false;
        for (std::size_t i = at; i + 1 < at + length; ++i) syllables[i].endsWord = false;
        at += length;
    }
    return {syllables, ""};
}
