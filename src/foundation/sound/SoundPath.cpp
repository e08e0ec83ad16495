/*
 * Turns sound and voice values, role names and clip names into asset paths, and sorts paths by
 * folder and language. Enum values are used as indexes into the tables, so each table has to keep
 * the order of its enum in SoundPath.h. Paths of roles all pass through GetRoleSound, which
 * normalizes the name and completes the ending, while those of squares are joined as given. No
 * state is kept and no file is opened, so a path returned from here says nothing about whether its
 * clip exists.
 */
#include "foundation/sound/SoundPath.h"

#include "foundation/sound/SoundMgr.h"

namespace Zantor {
namespace {

using Shorts = SoundPath::Shorts;
using Systems = SoundPath::Systems;

// By the values of ShortSound and SystemVoice.
constexpr const char* ShortSoundPaths[] = {
    Shorts::ButtonConfirm, Shorts::ButtonLeftRight, Shorts::BuySuccess,     Shorts::Coin,
    Shorts::DiceRolling,   Shorts::DiceStop,        Shorts::EventGood,      Shorts::EnterPrison,
    Shorts::EventBad,      Shorts::GetCard,         Shorts::NewWeek,        Shorts::PiecePutDown,
    Shorts::Setting,       Shorts::UpgradeSuccess,  Shorts::UseCard,        Shorts::ButtonError,
    Shorts::UseCardNoUse,  Shorts::SwipeCard,       Shorts::LuckyWheelSpin, Shorts::ChargeDone,
    Shorts::GoBroke,       Shorts::DiceLanding};
// Holds 56 paths for the values 0 to 55. The names needn't agree, only the positions:
// SystemVoice::HuiTan is 47 and picks HuiTanRound. An entry inserted in the middle would shift
// every voice after it.
constexpr const char* SystemVoicePaths[] = {Systems::PleaseThrowDice1,
                                            Systems::PleaseChargeDice,
                                            Systems::DiceChargeDone,
                                            Systems::PleasePickUpPiece,
                                            Systems::PleaseChargePiece,
                                            Systems::PleaseChargePiece2,
                                            Systems::PleaseChargePiece3,
                                            Systems::PleaseChargePiece4,
                                            Systems::PleaseChooseCard,
                                            Systems::PleaseAssetAllocation,
                                            Systems::AllReady,
                                            Systems::PleasePlaceStart,
                                            Systems::PleaseThrowDice2,
                                            Systems::PleaseUseCard,
                                            Systems::DiceSame,
                                            Systems::DiceSameAgain,
                                            Systems::DiceSameFree,
                                            Systems::DiceSameCash,
                                            Systems::Cash100,
                                            Systems::Cash200,
                                            Systems::Cash300,
                                            Systems::Cash400,
                                            Systems::Cash500,
                                            Systems::Cash600,
                                            Systems::DiceDifferent,
                                            Systems::InvestSettlement,
                                            Systems::AssetRank,
                                            Systems::PriceRateUp,
                                            Systems::NoCanBuy,
                                            Systems::NoCanUp,
                                            Systems::Bankruptcy,
                                            Systems::NoCanPass,
                                            Systems::NoCanPay,
                                            Systems::Success,
                                            Systems::Failed,
                                            Systems::Goto,
                                            Systems::Goto2,
                                            Systems::EnterPrison,
                                            Systems::PassPrison,
                                            Systems::PassStart,
                                            Systems::ReachStart,
                                            Systems::CardPriceDiscount,
                                            Systems::CardPriceUp,
                                            Systems::CardFill,
                                            Systems::PassCardShop,
                                            Systems::ChargeException,
                                            Systems::SkipRound,
                                            Systems::HuiTanRound,
                                            Systems::TingLiuRound,
                                            Systems::WuGuiRound,
                                            Systems::XiangJiaoRound,
                                            Systems::ZhuanXiangRound,
                                            Systems::PleaseThrowAgain,
                                            Systems::PleaseHoldPressed,
                                            Systems::PleaseChargeDice2,
                                            Systems::ChargeSamePiece};

// By the values of RoleVoiceEvent.
constexpr const char* EventClips[] = {"land_buy_01", "toll_collect_01", "toll_pay_01", "bankrupt_01",
                                      "win_01",      "roundTips.mp3",   "start_01"};

template <class Table, class Enum>
std::string Find(const Table& table, Enum value, const char* other) {
    // A negative value becomes a huge index and so fails the same test as one that is too large.
    // With the 22 short sounds, 21 is the last that finds its own path and 22 gets the other one.
    const auto index = static_cast<std::size_t>(value);
    return index < std::size(table) ? table[index] : other;
}

// Changes A to Z only, independent of the locale; bytes of other alphabets stay as they are.
char ToLower(char letter) {
    return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 'a' - 'A') : letter;
}

// Lets clip names come with or without an ending: "start_01" becomes "start_01.mp3",
// "roundTips.mp3" stays. Any other ending, even ".Mp3", gets ".mp3" added behind it.
std::string WithEnding(std::string path) {
    return path.ends_with(".mp3") || path.ends_with(".MP3") ? path : path + ".mp3";
}

}  // namespace

std::string SoundMgr::GetShortSoundPath(ShortSound sound) {
    return Find(ShortSoundPaths, sound, Shorts::ButtonConfirm);
}

std::string SoundMgr::GetSystemVoicePath(SystemVoice voice) {
    return Find(SystemVoicePaths, voice, Systems::Success);
}

bool SoundPath::StartsWith(std::string_view path, std::string_view start) {
    // The lengths are compared first, because std::equal is given no end for path and would read
    // beyond a shorter one.
    return path.size() >= start.size() && std::equal(start.begin(), start.end(), path.begin(),
                                                     [](char a, char b) { return ToLower(a) == ToLower(b); });
}

bool SoundPath::IgnoreCase::operator()(const std::string& a, const std::string& b) const {
    // Folds letters just as StartsWith does. Two spellings that differ only in case count as the
    // same key in an ordered container.
    return std::ranges::lexicographical_compare(a, b, {}, ToLower, ToLower);
}

bool SoundPath::IsEnglish(std::string_view path) {
    while (!path.empty() && !StartsWith(path, "/EN/")) path.remove_prefix(1);
    // The loop stops at the first "/EN/" in any case, or when nothing is left. The slash in front
    // is required, so a path that begins with "EN/" doesn't count.
    return !path.empty();
}

bool SoundPath::MayBeEnglish(std::string_view path) {
    // Decides by the folder alone and doesn't look for the English file. Success and Failed are
    // system voices but lie in short/, so they are ruled out here.
    return !path.empty() && !IsEnglish(path) && !StartsWith(path, "Assets/Sounds/short/") &&
           !StartsWith(path, "Assets/Sounds/bgms/");
}

std::string SoundPath::GetEnglishPath(std::string path) {
    // "Assets/Sounds/systems/goto.mp3" becomes "Assets/Sounds/systems/EN/goto.mp3". Without a
    // slash rfind gives npos, npos + 1 wraps to 0, and "EN/" goes to the front.
    return path.insert(path.rfind('/') + 1, "EN/");
}

std::string SoundPath::Roles::NormalizeRoleName(const std::string& roleName) {
    constexpr const char* blanks = " \t\r\n";
    const std::size_t start = roleName.find_first_not_of(blanks);
    // Nothing but blanks gives an empty name; past this point the search for the last letter is
    // sure to succeed.
    if (start == std::string::npos) return "";
    std::string name = roleName.substr(start, roleName.find_last_not_of(blanks) - start + 1);
    std::ranges::transform(name, name.begin(), ToLower);
    return name;
}

std::string SoundPath::Roles::GetRoleSound(const std::string& roleName, const std::string& clipName) {
    return WithEnding("Assets/Sounds/roles/" + NormalizeRoleName(roleName) + "/" + clipName);
}

std::string SoundPath::Roles::GetRoleCardSound(const std::string& roleName, const std::string& clipName) {
    // An empty clip name must not become a path, as the ending would turn it into "cards/.mp3".
    return clipName.empty() ? "" : GetRoleSound(roleName, "cards/" + clipName);
}

std::vector<std::string> SoundPath::Roles::GetRoleCardSounds(const std::string& roleName,
                                                             const std::vector<std::string>& clipNames) {
    std::vector<std::string> paths;
    // The order of the names is kept, and with it the order in which
    // PlayFirstAvailableRoleCardVoice tries them.
    for (auto& clip : clipNames)
        if (!clip.empty()) paths.push_back(GetRoleCardSound(roleName, clip));
    return paths;
}

std::vector<std::string> SoundPath::Roles::GetEventSounds(const std::string& roleName,
                                                          RoleVoiceEvent voiceEvent) {
    const auto index = static_cast<std::size_t>(voiceEvent);
    // A value without a clip gives an empty list, which PlayRoleVoiceInternal answers by running
    // the callback at once.
    if (index >= std::size(EventClips)) return {};
    return {GetRoleSound(roleName, EventClips[index])};
}

std::string SoundPath::Roles::GetRoleNameSound(const std::string& roleName) {
    // The same file that the RoundTips event yields, so a role's name and its round tip are one
    // clip.
    return GetRoleSound(roleName, "roundTips.mp3");
}

std::string SoundPath::Plots::GetPlotSound(const std::string& plotName) {
    // The ending is added unconditionally and the name isn't trimmed or folded, so it has to come
    // without an ending and in the spelling of the file.
    return "Assets/Sounds/plots/" + plotName + ".mp3";
}

}  // namespace Zantor
