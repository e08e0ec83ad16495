// Small settings that outlast the app, in two stores. Both answer from memory, so they may be read every
// frame, and are kept as JSON files in the app's data folder; a damaged file counts as empty. Nobody waits
// until the disk has them: a power cut may take the latest changes. A value of another type than asked for
// counts as absent. Main thread only.
#pragma once
#include <string>
#include <string_view>

namespace engine {

// The game's settings. Each change is written at once.
class GamePreferences {
public:
    static bool GetBool(std::string_view key, bool absent = false);
    static float GetFloat(std::string_view key, float absent = 0);
    static bool HasBool(std::string_view key);
    static bool HasFloat(std::string_view key);
    static void SetBool(std::string_view key, bool value);
    static void SetFloat(std::string_view key, float value);
};

// Everything else: the language, the tools' options. Changes are written by Save.
class Preferences {
public:
    static int GetInt(std::string_view key, int absent = 0);
    static float GetFloat(std::string_view key, float absent = 0);
    static std::string GetText(std::string_view key, std::string_view absent = {});
    static void SetInt(std::string_view key, int value);
    static void SetFloat(std::string_view key, float value);
    static void SetText(std::string_view key, std::string_view value);
    static void Delete(std::string_view key);
    static void Save();

    // Both stores are read from disk again at their next use, as after a restart of the app.
    static void Forget();
};

}  // namespace engine
