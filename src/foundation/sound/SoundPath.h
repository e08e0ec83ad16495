// Every sound has an address below "Assets/Sounds/"; misspelt file names stand as they are. The folder
// decides how a sound is treated:
//
//   bgms/     music                           short/    effects
//   systems/  what the game itself says       cards/    effects of cards
//   roles/    what a role says, by folder     plots/    names of squares
//   guide/    the tutorial's voice            roleSkill/  each role introduces its skill
//
// What is spoken exists twice: the English clip lies in "EN/" beside the Chinese one.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace Zantor {

// The numbers are positions in ShortSoundPaths in SoundPath.cpp. A new sound goes at the end of
// both; renumbering one here would silently play another clip.
enum class ShortSound {
    ButtonConfirm = 0,
    ButtonLeftRight = 1,
    BuySuccess = 2,
    Coin = 3,
    DiceRolling = 4,
    DiceStop = 5,
    EventGood = 6,
    EnterPrison = 7,
    EventBad = 8,
    GetCard = 9,
    NewWeek = 10,
    PiecePutDown = 11,
    Setting = 12,
    UpgradeSuccess = 13,
    UseCard = 14,
    ButtonError = 15,
    UseCardNoUse = 16,
    SwipeCard = 17,
    LuckyWheelSpin = 18,
    ChargeDone = 19,
    GoBroke = 20,
    DiceLanding = 21
};

// The numbers are positions in SystemVoicePaths in SoundPath.cpp, so enum and table can only be
// changed together. Some voices are also singled out by name in PlaySystemVoice, whatever their
// number.
enum class SystemVoice {
    PleaseThrowDice1 = 0,
    PleaseChargeDice = 1,
    DiceChargeDone = 2,
    PleasePickUpPiece = 3,
    PleaseChargePiece = 4,
    PleaseChargePiece2 = 5,
    PleaseChargePiece3 = 6,
    PleaseChargePiece4 = 7,
    PleaseChooseCard = 8,
    PleaseAssetAllocation = 9,
    // While devices are being bound, PlaySystemVoice hands the caller's callback to an
    // interruption of this voice as well.
    AllReady = 10,
    PleasePlaceStart = 11,
    PleaseThrowDice2 = 12,
    PleaseUseCard = 13,
    // PlayDiceResultVoice says this one for an extra round and DiceSameAgain for a repeated double
    // without one.
    DiceSame = 14,
    DiceSameAgain = 15,
    DiceSameFree = 16,
    DiceSameCash = 17,
    // TryGetCashRewardVoice computes these six from the amount, so they have to stay consecutive
    // and rise in steps of 100.
    Cash100 = 18,
    Cash200 = 19,
    Cash300 = 20,
    Cash400 = 21,
    Cash500 = 22,
    Cash600 = 23,
    DiceDifferent = 24,
    InvestSettlement = 25,
    AssetRank = 26,
    PriceRateUp = 27,
    NoCanBuy = 28,
    NoCanUp = 29,
    Bankruptcy = 30,
    NoCanPass = 31,
    NoCanPay = 32,
    // Doubles as the default: GetSystemVoicePath returns the path of Success for a value outside
    // the table.
    Success = 33,
    Failed = 34,
    // PlayGotoVoice chooses between this and Goto2 by its goto2 flag, and either is followed by
    // the name of the square if there is one.
    Goto = 35,
    Goto2 = 36,
    EnterPrison = 37,
    PassPrison = 38,
    PassStart = 39,
    ReachStart = 40,
    CardPriceDiscount = 41,
    CardPriceUp = 42,
    CardFill = 43,
    PassCardShop = 44,
    ChargeException = 45,
    SkipRound = 46,
    // From here to ZhuanXiang the paths in Systems carry the same names with "Round" added.
    HuiTan = 47,
    TingLiu = 48,
    WuGui = 49,
    XiangJiao = 50,
    ZhuanXiang = 51,
    PleaseThrowAgain = 52,
    // The one voice with a cooldown: PlaySystemVoice drops it when the last one was let through
    // too recently.
    PleaseHoldPressed = 53,
    PleaseChargeDice2 = 54,
    ChargeSamePiece = 55
};

// What happens to a role that it says something about.
enum class RoleVoiceEvent {
    // The values are positions in EventClips in SoundPath.cpp, and GetRolePriority gives each
    // event its priority. An event added here alone would have no clip and the lowest case of that
    // function, P6.
    LandBuy = 0,
    TollCollect = 1,
    TollPay = 2,
    // Like Victory, this event clears waiting NoCanPass prompts from the voice queue before the
    // role speaks. It also retires the payment voice of the role concerned.
    Bankruptcy = 3,
    Victory = 4,
    // PlayRoleVoiceInternal marks the line of this event as one that must complete, which it does
    // for no other.
    RoundTips = 5,
    Start = 6
};

// Serves as a namespace: it has static members and nested types but no data of its own, so there
// is never a reason to create one. The nested types group the paths by what they are for, which is
// not always the folder they lie in.
struct SoundPath {
    // The paths below, and those put together in SoundPath.cpp, spell this folder out. Changing
    // Root alone doesn't move them.
    static constexpr const char* Root = "Assets/Sounds";

    // Whether the path begins so, in whatever letters.
    static bool StartsWith(std::string_view path, std::string_view start);
    // A less-than for ordered containers keyed by path, so that a lookup doesn't depend on the
    // case in which an address was written.
    struct IgnoreCase {
        bool operator()(const std::string& a, const std::string& b) const;
    };
    // True for "/EN/" anywhere in the path and in any case, not only directly before the file
    // name.
    static bool IsEnglish(std::string_view path);
    // Music and effects are the same in every language.
    static bool MayBeEnglish(std::string_view path);
    // Expects a path that isn't English yet. A second call would add another folder and give
    // "EN/EN/", so MayBeEnglish is the question to ask first.
    static std::string GetEnglishPath(std::string path);

    // Each address is complete with its ending, as nothing adds one to a constant. The endings
    // vary between .mp3, .MP3 and .ogg, so they can't be derived from the name.
    struct Bgms {
        static constexpr const char* Loading = "Assets/Sounds/bgms/bgm_loading.ogg";
        static constexpr const char* Common = "Assets/Sounds/bgms/bgm_common.mp3";
        static constexpr const char* GuangChang = "Assets/Sounds/bgms/bgm_guangchang.mp3";
        static constexpr const char* JiuDian = "Assets/Sounds/bgms/bgm_jiudian.MP3";
        static constexpr const char* LuckyWheel = "Assets/Sounds/bgms/bgm_luckyWheel.mp3";
        static constexpr const char* Prison = "Assets/Sounds/bgms/bgm_prison.mp3";
        static constexpr const char* CheZhan = "Assets/Sounds/bgms/bgm_chezhan.mp3";
        static constexpr const char* GongChang = "Assets/Sounds/bgms/bgm_gongchang.mp3";
        static constexpr const char* PaoMaDeng = "Assets/Sounds/bgms/bgm_paomadeng.mp3";
    };

    // The constants down to DiceLanding each have a ShortSound value, though in another order
    // nothing would change here: the table in SoundPath.cpp refers to them by name. Those after it
    // have none and can be used by path only.
    struct Shorts {
        static constexpr const char* ButtonConfirm = "Assets/Sounds/short/btn_conform.mp3";
        static constexpr const char* ButtonLeftRight = "Assets/Sounds/short/btn_leftRight.mp3";
        static constexpr const char* BuySuccess = "Assets/Sounds/short/buySuccessNormalized.wav";
        static constexpr const char* Coin = "Assets/Sounds/short/coin.wav";
        static constexpr const char* DiceRolling = "Assets/Sounds/short/diceRolling.mp3";
        static constexpr const char* DiceStop = "Assets/Sounds/short/diceStop.mp3";
        static constexpr const char* EventGood = "Assets/Sounds/short/enent_good.mp3";
        // The effect. Systems has an EnterPrison too, which is the spoken announcement in another
        // folder.
        static constexpr const char* EnterPrison = "Assets/Sounds/short/enterPrison.mp3";
        static constexpr const char* EventBad = "Assets/Sounds/short/event_bad.mp3";
        static constexpr const char* GetCard = "Assets/Sounds/short/getCard.mp3";
        static constexpr const char* NewWeek = "Assets/Sounds/short/newWeek.wav";
        static constexpr const char* PiecePutDown = "Assets/Sounds/short/piecePutDown.mp3";
        static constexpr const char* Setting = "Assets/Sounds/short/seeting.wav";
        static constexpr const char* UpgradeSuccess = "Assets/Sounds/short/upSuccess.mp3";
        static constexpr const char* UseCard = "Assets/Sounds/short/useCard.mp3";
        static constexpr const char* ButtonError = "Assets/Sounds/short/btn_error.mp3";
        static constexpr const char* UseCardNoUse = "Assets/Sounds/short/useCard_nouse.mp3";
        static constexpr const char* SwipeCard = "Assets/Sounds/short/swipeCard.mp3";
        static constexpr const char* LuckyWheelSpin = "Assets/Sounds/short/luckyWheelSpin.wav";
        static constexpr const char* ChargeDone = "Assets/Sounds/short/chargeDone.mp3";
        static constexpr const char* GoBroke = "Assets/Sounds/short/gobroke.mp3";
        static constexpr const char* DiceLanding = "Assets/Sounds/short/diceLanding.wav";
        // The one constant of this group outside short/. Whatever decides by folder therefore sees
        // a card effect, and the test for short/ in MayBeEnglish doesn't apply to it.
        static constexpr const char* MissileExplosion = "Assets/Sounds/cards/daodan3.mp3";
        static constexpr const char* WinCelebration = "Assets/Sounds/short/winCelebration.wav";
        static constexpr const char* SpecialExpenseCoin = "Assets/Sounds/short/specialExpenseCoin.wav";
        static constexpr const char* GuideImageAppear = "Assets/Sounds/short/guideImageAppear.mp3";
        static constexpr const char* EnterRoundTips = "Assets/Sounds/short/enterRoundTips.wav";
        // Shares its file with EnterRoundTips, so replacing that file changes both sounds.
        static constexpr const char* CardTransferFly = "Assets/Sounds/short/enterRoundTips.wav";
        static constexpr const char* PriceUpAppear = "Assets/Sounds/short/priceUpAppear.mp3";
        static constexpr const char* PrisonResultReveal = "Assets/Sounds/short/prisonResultReveal.wav";
        static constexpr const char* PlaceStartEntrance = "Assets/Sounds/short/placeStartEntranceLouder.wav";
        static constexpr const char* LuckyWheelFlash = "Assets/Sounds/short/luckyWheelFlashLouder.wav";
    };

    // All but RobotGoto and RobotRound are reached through a SystemVoice value. Although the group
    // is named for what the game says, the folder of each path still decides whether an English
    // clip is considered.
    struct Systems {
        static constexpr const char* PleaseThrowDice1 = "Assets/Sounds/systems/pleaseThrowDice1.mp3";
        static constexpr const char* PleaseChargeDice = "Assets/Sounds/systems/pleaseChargeDice.mp3";
        static constexpr const char* DiceChargeDone = "Assets/Sounds/systems/diceChargeDone.mp3";
        static constexpr const char* PleasePickUpPiece = "Assets/Sounds/systems/pleasePickUpPiece.mp3";
        static constexpr const char* PleaseChargePiece = "Assets/Sounds/systems/pleaseChargePiece.mp3";
        static constexpr const char* PleaseChargePiece2 = "Assets/Sounds/systems/pleaseChargePiece2.mp3";
        static constexpr const char* PleaseChargePiece3 = "Assets/Sounds/systems/pleaseChargePiece3.mp3";
        static constexpr const char* PleaseChargePiece4 = "Assets/Sounds/systems/pleaseChargePiece4.mp3";
        static constexpr const char* PleaseChooseCard = "Assets/Sounds/systems/pleaseChooseCard.mp3";
        static constexpr const char* PleaseAssetAllocation =
            "Assets/Sounds/systems/pleaseAssetAllocation.mp3";
        static constexpr const char* AllReady = "Assets/Sounds/systems/allReadt.mp3";
        static constexpr const char* PleasePlaceStart = "Assets/Sounds/systems/pleasePlaceStart.mp3";
        static constexpr const char* PleaseThrowDice2 = "Assets/Sounds/systems/pleaseThrowDice2.mp3";
        static constexpr const char* PleaseUseCard = "Assets/Sounds/systems/pleaseUseCard.mp3";
        static constexpr const char* DiceSame = "Assets/Sounds/systems/DiceSame.mp3";
        static constexpr const char* DiceSameAgain = "Assets/Sounds/systems/DiceSameAgian.mp3";
        static constexpr const char* DiceSameFree = "Assets/Sounds/systems/DiceSameFree.mp3";
        static constexpr const char* DiceSameCash = "Assets/Sounds/systems/diceSameCash.MP3";
        // The paths of the six amounts are listed one by one in SystemVoicePaths; the number in
        // the file name is never put together from the amount.
        static constexpr const char* Cash100 = "Assets/Sounds/systems/cash_100.MP3";
        static constexpr const char* Cash200 = "Assets/Sounds/systems/cash_200.MP3";
        static constexpr const char* Cash300 = "Assets/Sounds/systems/cash_300.MP3";
        static constexpr const char* Cash400 = "Assets/Sounds/systems/cash_400.MP3";
        static constexpr const char* Cash500 = "Assets/Sounds/systems/cash_500.MP3";
        static constexpr const char* Cash600 = "Assets/Sounds/systems/cash_600.MP3";
        static constexpr const char* DiceDifferent = "Assets/Sounds/systems/diceDifferent.mp3";
        static constexpr const char* InvestSettlement = "Assets/Sounds/systems/investSettment.MP3";
        static constexpr const char* AssetRank = "Assets/Sounds/systems/assetRank.MP3";
        static constexpr const char* PriceRateUp = "Assets/Sounds/systems/priceRateUp.mp3";
        static constexpr const char* NoCanBuy = "Assets/Sounds/systems/nocanBuy.mp3";
        static constexpr const char* NoCanUp = "Assets/Sounds/systems/nocanUp.mp3";
        static constexpr const char* Bankruptcy = "Assets/Sounds/systems/pochan.mp3";
        // PlayRoleVoiceInternal compares queued voices with this path to remove them. Another
        // voice given the same file would be removed along with it.
        static constexpr const char* NoCanPass = "Assets/Sounds/systems/nocanPass.mp3";
        static constexpr const char* NoCanPay = "Assets/Sounds/systems/nocanPay.mp3";
        // This and Failed lie in short/ and not in systems/, so MayBeEnglish refuses them and they
        // stay the same in every language.
        static constexpr const char* Success = "Assets/Sounds/short/success.mp3";
        static constexpr const char* Failed = "Assets/Sounds/short/failed.mp3";
        static constexpr const char* Goto = "Assets/Sounds/systems/goto.mp3";
        static constexpr const char* Goto2 = "Assets/Sounds/systems/goto2.mp3";
        static constexpr const char* EnterPrison = "Assets/Sounds/systems/enterPrison.mp3";
        static constexpr const char* PassPrison = "Assets/Sounds/systems/passPrison.mp3";
        static constexpr const char* PassStart = "Assets/Sounds/systems/passStart.MP3";
        static constexpr const char* ReachStart = "Assets/Sounds/systems/reachStatrt.MP3";
        static constexpr const char* CardPriceDiscount = "Assets/Sounds/systems/cardPriceDiscount.MP3";
        static constexpr const char* CardPriceUp = "Assets/Sounds/systems/cardPriceUp.MP3";
        static constexpr const char* CardFill = "Assets/Sounds/systems/cardFill.MP3";
        static constexpr const char* PassCardShop = "Assets/Sounds/systems/passCardShop.mp3";
        static constexpr const char* ChargeException = "Assets/Sounds/systems/chargeException.MP3";
        static constexpr const char* SkipRound = "Assets/Sounds/systems/skipRound.mp3";
        static constexpr const char* HuiTanRound = "Assets/Sounds/systems/huitanRound.mp3";
        static constexpr const char* TingLiuRound = "Assets/Sounds/systems/tingliuRound.mp3";
        static constexpr const char* WuGuiRound = "Assets/Sounds/systems/wuguiRound.mp3";
        static constexpr const char* XiangJiaoRound = "Assets/Sounds/systems/xiangjiaoRound.mp3";
        static constexpr const char* ZhuanXiangRound = "Assets/Sounds/systems/zhuanxiangRound.mp3";
        static constexpr const char* PleaseThrowAgain = "Assets/Sounds/systems/pleaseThrowAgain.mp3";
        static constexpr const char* PleaseHoldPressed = "Assets/Sounds/systems/pleaseHoldPressed.mp3";
        static constexpr const char* PleaseChargeDice2 = "Assets/Sounds/systems/pleaseChargeDice2.mp3";
        static constexpr const char* ChargeSamePiece = "Assets/Sounds/systems/chargeSamePiece.mp3";
        // PlayRobotVoiceSequence recognizes this part by its path, and leaves it out once the bot
        // has arrived. It therefore has to differ from the other paths of the sequence, the role's
        // name and the square's.
        static constexpr const char* RobotGoto = "Assets/Sounds/systems/robot_goto.mp3";
        // Follows the role's name in PlayRobotRoundVoice. No condition goes with it, so it is said
        // even if the bot has moved on.
        static constexpr const char* RobotRound = "Assets/Sounds/systems/robot_round.mp3";
    };

    // A role goes by its soundName.
    struct Roles {
        // GetRoleSound applies this itself, so callers may pass a soundName as configured: "
        // DanDanYa " and "dandanya" lead to the same folder.
        static std::string NormalizeRoleName(const std::string& roleName);  // trimmed, in small letters
        // Gives the name back unchanged. The folder inside the paths comes from NormalizeRoleName
        // instead, so the two differ for a name with capitals or blanks.
        static std::string GetRoleFolder(const std::string& roleName) { return roleName; }
        // clipName may contain a folder, which is how the card sounds get their "cards/", and may
        // leave out the ending. An empty role name isn't caught here and has to be ruled out by
        // the caller.
        static std::string GetRoleSound(const std::string& roleName, const std::string& clipName);
        // Empty for an empty clip name, and left out of the list.
        static std::string GetRoleCardSound(const std::string& roleName, const std::string& clipName);
        static std::vector<std::string> GetRoleCardSounds(const std::string& roleName,
                                                          const std::vector<std::string>& clipNames);
        // Gives one path or none, as a list because GetShuffleClip draws from a pool. With a
        // single clip every draw is the same.
        static std::vector<std::string> GetEventSounds(const std::string& roleName,
                                                       RoleVoiceEvent voiceEvent);
        static std::string GetRoleNameSound(const std::string& roleName);
    };

    struct Plots {
        // Expects the bare name of the square, without an ending. Callers check for an empty name
        // first, since the result is never empty itself.
        static std::string GetPlotSound(const std::string& plotName);
    };
};

}  // namespace Zantor
