// The enumerations and small values that every part of the game speaks in.
#pragma once
#include <cstdint>
#include <string>

namespace Zantor {

// Where the app as a whole is.
enum class GameMainProcedure {
    EnterGame = 0,
    LoadConfig = 1,
    CheckAppUpdate = 2,
    BleInit = 3,
    CheckGameSave = 4,
    BindDice = 5,
    BindPiece = 6,
    PlayGame = 7,
    GameEnded = 8
};

// Where the current turn is.
enum class PlayGameProcedure {
    None = 0,
    EnterRound = 1,
    FirstAlloctAsset = 2,
    RestRound = 3,
    WuGuiRound = 4,
    InPrison = 5,
    WaitUsePropOrThrowDice = 6,
    SelectCard = 7,
    PickUpDices = 8,
    DiceGetFree = 9,
    DiceResult = 10,
    WaitMovePiece = 11,
    PickUpPiece = 12,
    WaitBuy = 13,
    WaitUpgrade = 14,
    PayTheToll = 15,
    EnterHotel = 16,
    HotelDiceResult = 17,
    HotelPayTheToll = 18,
    EnterShoppingPlaza = 19,
    ShoppingPlazaDiceResult = 20,
    ShoppingPlazaPayTheToll = 21,
    ZhaDanActive = 22,
    EnterReturnStation = 23,
    ReturnStationDiceResult = 24,
    EnterPropFactory = 25,
    PropFactoryDiceResult = 26,
    DileiRest = 27,
    ZhaDanRest = 28,
    InvestSettlement = 29,
    UseCardDone = 30,
    EnterCardShop = 31,
    EnterLuckyWheel = 32,
    EnterEventPlot = 33,
    EnterPrisonPlot = 34,
    EnterBank = 35,
    PassStartGetSalary = 36,
    DiceStopping = 37,
    SuperSkip = 38,
    // The numbers leap from 38 to 62 and 64, so an int between them names no step and the values
    // can't index a dense table.
    PassStartAlloctAsset = 62,
    Guide = 64
};

// PickUpDices is 5 here and 8 in PlayGameProcedure; a cast to int loses that difference.
enum class BindDiceProcedure {
    None = 0,
    WaitDiceCharge = 1,
    DiceCharging = 2,
    DiceChargeDone = 3,
    StartTestDice = 4,
    PickUpDices = 5,
    TestDiceResult = 6
};

enum class BindPieceProcedure {
    None = 0,
    WaitPiecePlacedCharge = 1,
    PieceCharging = 2,
    PieceChargeDone = 3,
    AllSelectRole = 4,
    WaitPlaceStart = 5,
    StartGame = 6,
    SelectRobot = 7
};

// There is no value for "nothing": Bank is 0, so a zeroed PlotType reads as a bank.
enum class PlotType {
    Bank = 0,
    City = 1,
    RandomEvent = 2,
    ShoppingPlaza = 3,
    Prison = 4,
    Hotel = 5,
    Lottery = 6,
    ReturnStation = 7,
    CardShop = 8,
    PropFactory = 9
};

// The prop cards. The roles' ultimate cards have the ids 1001 to 1004.
enum class CardType {
    // GetCardParam casts these values to int and looks the card up by that number, so each must
    // equal the card's id in the table. Counting starts at 1; RecordAcquiredCard ignores ids below
    // that.
    DaChe = 1,
    LuZhang = 2,
    FanZhuan = 3,
    WuGui = 4,
    SaoZhang = 5,
    BaoHuZhao = 6,
    FreePass = 7,
    PlotUp = 8,
    PlotDown = 9,
    QianFangUp = 10,
    QianFangDown = 11,
    StreetUp = 12,
    StreetDown = 13,
    QiangMai = 14,
    XieYe = 15,
    BaoLi = 16,
    QiangQian = 17,
    QiangJie = 18,
    HeiKe = 19,
    QiangKa = 20,
    PingFen = 21,
    TouZhiZhaDan = 22,
    DiLei = 23,
    // Kept out of GetCardPool and refused by CanAcquireCard, so the random draws that filter their
    // pool don't give it.
    DingShiZhaDan = 24,
    DaoDan = 25,
    YunShi = 26,
    GuanXing = 27,
    SuiXin = 28,
    ZhaYaoBao = 29,
    ReturnWall = 30,
    StepDouble = 31,
    ChaFeng = 32,
    RandomChuanSong = 33,
    Freeze = 34,
    Sprint = 35,
    Magic = 36,
    Follow = 37,
    Banana = 38,
    // The filtered random draws don't offer it while a player in the game holds one.
    Devil = 39,
    Collision = 40,
    // With a game running, offered by the filtered draws only while three or more properties have
    // no owner.
    Adventure = 41,
    RentIncrease = 42,
    Lucky = 43,
    TingLiu = 44,
    AirDropQiangMai = 45,
    ZhengShou = 46,
    Silence = 47,
    BanDao = 48,
    Slingshot = 49,
    Wish = 50,
    Pet = 51,
    FateCoin = 52,
    Treasure = 53,
    Copy = 54,
    Tornado = 55
};

enum class RandomEventDegree { None = 0, Normal = 1, Serious = 2 };

// 0 is an empty seat, or nobody.
struct RoleId {
    // The ids must stay consecutive, as IsRole tests a range: 1 and 4 pass, 0 and 5 don't.
    // GetRoleKitPath also uses them as indexes into its colours, so a fifth role needs both
    // extended.
    static constexpr int JumpFrog = 1, BombDuck = 2, CrazyOctopus = 3, HackerRabbit = 4;
    static constexpr bool IsRole(int id) { return id >= JumpFrog && id <= HackerRabbit; }
};

// The colour of a light on the board.
struct RGBColor {
    std::uint32_t R = 0, G = 0, B = 0;  // 0 to 255
    bool operator==(const RGBColor&) const = default;
    std::string ToString() const;
};

}  // namespace Zantor
