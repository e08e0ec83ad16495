// Names of the settings that are kept across runs.
#pragma once

namespace Zantor {

struct PrefsName {
    static constexpr const char* specialDice = "specialDiceEnabled";
    static constexpr const char* musicVolumePrefs = "MusicVolume";
    static constexpr const char* soundVolumePrefs = "SoundVolume";
    static constexpr const char* musicMutePrefs = "MusicMute";
    static constexpr const char* soundMutePrefs = "SoundMute";
    static constexpr const char* guideCheck = "GuideCheck";  // absent counts as on
    static constexpr const char* diceExactStateCheck = "DiceExactStateCheck";
    static constexpr const char* diceAntiCheatDefaultOffApplied = "DiceAntiCheatDefaultOffApplied";
    static constexpr const char* passoOpenCardShop = "PassoOpenCardShop";  // absent counts as on
};

}  // namespace Zantor
