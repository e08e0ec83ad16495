// How a Chinese sentence is read: phrases of syllables with their tones.
#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

class ChineseReader {
public:
    struct Syllable {
        std::string sound;  // "zhong"
        int tone = 5;       // 5 is none
        bool endsWord = true;
    };
    struct Phrase {
        std::vector<Syllable> syllables;
        std::string mark;     // behind it
        bool goesOn = false;  // its last word is not the sentence's
    };
    using Readings = std::map<std::string, std::string>;  // of words that would be read another way

    void Prepare(const std::set<std::string>& sentences);
    std::vector<Phrase> Read(const std::string& sentence, const Readings& readings) const;

private:
    Phrase ReadPhrase(const std::vector<std::string>& characters, const Readings& readings) const;

    std::map<std::string, std::string> usual_;  // readings of single characters
    std::set<std::string> words_;
};
