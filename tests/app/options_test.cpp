#include "app/Options.h"

#include <gtest/gtest.h>

#include <vector>

namespace Zantor {
namespace {

Options Read(std::vector<std::string> words) {
    words.insert(words.begin(), "zantor");
    std::vector<char*> arguments;
    for (auto& word : words) arguments.push_back(word.data());
    return ReadOptions(static_cast<int>(words.size()), arguments.data());
}

TEST(OptionsTest, WhatWasTypedLastCounts) {
    const Options options =
        Read({"--language", "CN", "--seconds", "9", "--language", "en", "--seconds", "0.5"});
    EXPECT_EQ(options.language, "EN");
    EXPECT_EQ(options.seconds, 0.5);
}

TEST(OptionsTest, WhatIsWrongIsNamed) {
    struct {
        std::vector<std::string> words;
        const char* answer;
    } cases[] = {
        {{"--players", "1"}, "Two to four"},
        {{"--players", "3", "--bots", "2"}, "Two to four"},
        {{"--players", "0", "--bots", "3"}, "alone in fours"},
        {{"--players", "5"}, "--players"},
        {{"--langage", "EN"}, "--langage"},
        {{"--script", ""}, "empty"},
    };
    for (auto& [words, answer] : cases)
        EXPECT_EXIT(Read(words), testing::ExitedWithCode(2), answer) << words[0] << ' ' << words[1];
}

}  // namespace
}  // namespace Zantor
