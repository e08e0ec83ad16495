// How sources under assets/ become what the app loads.
//
// A recipe looks at a source and plans its jobs, one for each address that the source gives. It does so in
// every build, so it must be quick; the job's own work is done only when no build of this machine has done it
// before. To add a kind of source, write its recipe and name it in the table in build_assets.cpp.
#pragma once
#include <filesystem>
#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/AssetEntry.h"

struct Source {
    std::filesystem::path file;
    std::string address;  // without the ending: "Assets/Arts/UI/kit/panel"
    std::string text;
};

struct Job {
    engine::AssetEntry
        entry;           // its file is filled in when it is made; a source served as it is names it at once
    std::string key;     // the name for the result, the same only when all that it depends on is the same
    std::string ending;  // of the file that is made
    // Runs on any thread and throws when it fails. The file stands in a folder of its own, where more may lie
    // until then.
    std::function<void(const std::filesystem::path& file)> make;
};

using Recipe = std::vector<Job> (*)(const Source& source, const std::vector<Source>& all);

// Each recipe's file knows its own digest as RECIPE: with it in the key, a changed recipe makes its things
// anew.
std::string KeyOf(std::initializer_list<std::string_view> parts);

// Runs a program and gives what it printed, without its complaints; throws with those when it fails.
std::string RunTool(const std::vector<std::string>& arguments);

// Both throw when it doesn't go to the end.
std::string ReadFile(const std::filesystem::path& file);
void WriteFile(const std::filesystem::path& file, std::string_view content);

// What an XML text gives this attribute, as often as it stands there.
std::vector<std::string> ValuesOf(const std::string& attribute, const std::string& text);

std::vector<Job> ServeText(const Source& source, const std::vector<Source>& all);
std::vector<Job> ServeTemplate(const Source& source, const std::vector<Source>& all);
std::vector<Job> ServeVideo(const Source& source, const std::vector<Source>& all);
std::vector<Job> DrawPicture(const Source& source, const std::vector<Source>& all);
std::vector<Job> CutScene(const Source& source, const std::vector<Source>& all);
std::vector<Job> BakeFont(const Source& source, const std::vector<Source>& all);
std::vector<Job> ServeSpeech(const Source& source, const std::vector<Source>& all);
std::vector<Job> ServeMusic(const Source& source, const std::vector<Source>& all);
std::vector<Job> PlayScore(const Source& source, const std::vector<Source>& all);
std::vector<Job> MakeFirmware(const Source& source, const std::vector<Source>& all);
