// The rows of the configuration tables. Field names and their order are the tables' form; misspelt names
// stand. A text field whose twin ends in 2 (name, name2) is the Chinese one, the twin the English one.
#pragma once
#include <string>
#include <vector>

#include "game/GameTypes.h"

namespace Zantor {

// A row with texts in both languages.
struct LocalizedRow {
    // The English text when the app speaks English and there is one that is not blank, else the Chinese one.
    static const std::string& GetLocalized(const std::string& chinese, const std::string& english);
};

// One square of the board.
struct PlotItem : LocalizedRow {
    PlotType type = PlotType::Bank;
    std::string name, name2;
    std::string icon;   // builds the addresses of its art
    std::string sound;  // its voice clip
    int id = 0;         // its position on the board
    int contry = 0;     // its street
    int buyPrice = 0;
    int upCost1 = 0, upCost2 = 0, upCost3 = 0, upCost4 = 0;
    int passExpens = 0, passExpens1 = 0, passExpens2 = 0, passExpens3 = 0, passExpens4 = 0;  // rent by level

    const std::string& LocalizedName() const { return GetLocalized(name, name2); }

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("type", type);
        visit("name", name);
        visit("name2", name2);
        visit("icon", icon);
        visit("sound", sound);
        visit("id", id);
        visit("contry", contry);
        visit("buyPrice", buyPrice);
        visit("upCost1", upCost1);
        visit("upCost2", upCost2);
        visit("upCost3", upCost3);
        visit("upCost4", upCost4);
        visit("passExpens", passExpens);
        visit("passExpens1", passExpens1);
        visit("passExpens2", passExpens2);
        visit("passExpens3", passExpens3);
        visit("passExpens4", passExpens4);
    }
};

// One playable role. Its lists are texts; an index past their end gives the last element.
struct RoleItem : LocalizedRow {
    int id = 0;
    std::string name, name2;
    std::string icon;
    std::string desc, desc2;
    std::string roleBgYuan, roleBgFang;
    std::string soundName;  // the folder of its voice
    std::string passive;    // chances in percent, by misses in a row
    std::string charge, charge2,
        charge3;  // charge limits by skill use, for four or more, two and three players
    int skillCard = 0;
    std::string skillDesc, skillDesc2;
    std::string defaultCards1, defaultCards2, defaultCards3, defaultCards4;  // by seat
    std::string passiveName, passiveName2, passiveDesc, passiveDesc2, passiveEffct, passiveEffct2;

    std::vector<int> GetDefaultCardIds(int seatIndex) const;
    std::vector<int> Getpassives() const;
    int GetPassive(int passiveMissCount) const;
    std::vector<int> GetChargeLimits(int startPlayerCount = 0) const;
    int GetChargeLimit(int skillUseCount, int startPlayerCount = 0) const;

    const std::string& LocalizedName() const { return GetLocalized(name, name2); }
    const std::string& LocalizedDesc() const { return GetLocalized(desc, desc2); }
    const std::string& LocalizedPassiveName() const { return GetLocalized(passiveName, passiveName2); }
    const std::string& LocalizedPassiveDesc() const { return GetLocalized(passiveDesc, passiveDesc2); }
    const std::string& LocalizedPassiveEffct() const { return GetLocalized(passiveEffct, passiveEffct2); }
    const std::string& LocalizedSkillDesc() const { return GetLocalized(skillDesc, skillDesc2); }

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("id", id);
        visit("name", name);
        visit("name2", name2);
        visit("icon", icon);
        visit("desc", desc);
        visit("desc2", desc2);
        visit("roleBgYuan", roleBgYuan);
        visit("roleBgFang", roleBgFang);
        visit("soundName", soundName);
        visit("passive", passive);
        visit("charge", charge);
        visit("charge2", charge2);
        visit("charge3", charge3);
        visit("skillCard", skillCard);
        visit("skillDesc", skillDesc);
        visit("skillDesc2", skillDesc2);
        visit("defaultCards1", defaultCards1);
        visit("defaultCards2", defaultCards2);
        visit("defaultCards3", defaultCards3);
        visit("defaultCards4", defaultCards4);
        visit("passiveName", passiveName);
        visit("passiveName2", passiveName2);
        visit("passiveDesc", passiveDesc);
        visit("passiveDesc2", passiveDesc2);
        visit("passiveEffct", passiveEffct);
        visit("passiveEffct2", passiveEffct2);
    }
};

struct CardItem : LocalizedRow {
    int id = 0;
    int weight = 0, weight1 = 0, weight2 = 0;  // of being drawn, by phase of the game
    int buyPrice = 0;
    std::string name, name2;
    std::string icon, iconBig;
    std::string useSound;
    int level = 0;  // 0: a role's ultimate card
    std::string desc, desc2;
    int startGamePool = 0, passStartPool = 0, cardShopPool = 0, plotRewardPool = 0;  // not 0: a member
    int eventPool = 0, magicPool = 0, wishPool = 0, haiketuPool = 0;
    int getlimit = 0;  // 1: comes once a game; 2: once a player
    int param = 0;
    std::string tips, tips2;

    const std::string& LocalizedName() const { return GetLocalized(name, name2); }
    const std::string& LocalizedDesc() const { return GetLocalized(desc, desc2); }
    const std::string& LocalizedTips() const { return GetLocalized(tips, tips2); }

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("id", id);
        visit("weight", weight);
        visit("weight1", weight1);
        visit("weight2", weight2);
        visit("buyPrice", buyPrice);
        visit("name", name);
        visit("name2", name2);
        visit("icon", icon);
        visit("iconBig", iconBig);
        visit("useSound", useSound);
        visit("level", level);
        visit("desc", desc);
        visit("desc2", desc2);
        visit("startGamePool", startGamePool);
        visit("passStartPool", passStartPool);
        visit("cardShopPool", cardShopPool);
        visit("plotRewardPool", plotRewardPool);
        visit("eventPool", eventPool);
        visit("magicPool", magicPool);
        visit("wishPool", wishPool);
        visit("haiketuPool", haiketuPool);
        visit("getlimit", getlimit);
        visit("param", param);
        visit("tips", tips);
        visit("tips2", tips2);
    }
};

enum class RandomEventBenefit { Positive = 1, Negative = 2, Neutral = 3 };

struct RandomEvent : LocalizedRow {
    int id = 0;
    std::string name, name2;
    int type = 0;
    RandomEventBenefit beneficial = RandomEventBenefit::Neutral;
    int weight = 0, weight1 = 0, weight2 = 0;
    RandomEventDegree degree = RandomEventDegree::Normal;
    int noRepeat = 0;  // not 0: happens once a game
    std::string desc, desc2, tips, tips2;
    int param = 0;

    bool HasEnabledWeight() const { return weight >= 1 || weight1 >= 1 || weight2 > 0; }
    const std::string& LocalizedName() const { return GetLocalized(name, name2); }
    const std::string& LocalizedDesc() const { return GetLocalized(desc, desc2); }
    const std::string& LocalizedTips() const { return GetLocalized(tips, tips2); }

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("id", id);
        visit("name", name);
        visit("name2", name2);
        visit("type", type);
        visit("beneficial", beneficial);
        visit("weight", weight);
        visit("weight1", weight1);
        visit("weight2", weight2);
        visit("degree", degree);
        visit("noRepeat", noRepeat);
        visit("desc", desc);
        visit("desc2", desc2);
        visit("tips", tips);
        visit("tips2", tips2);
        visit("param", param);
    }
};

// A slot of a wheel, in season from roundMin to roundMax.
struct WheelRow {
    int id = 0;
    int itemId = 0;  // what is won or suffered
    int count = 0;
    int roundMin = 0, roundMax = 0;
    int weight = 0;

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("id", id);
        visit("itemId", itemId);
        visit("count", count);
        visit("roundMin", roundMin);
        visit("roundMax", roundMax);
        visit("weight", weight);
    }
};
struct LuckyWheelData : WheelRow {};
struct PrisonData : WheelRow {};

// Shown while the players place their pieces.
struct RandomTip : LocalizedRow {
    int id = 0;
    std::string content, content2;

    const std::string& LocalizedContent() const { return GetLocalized(content, content2); }

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("id", id);
        visit("content", content);
        visit("content2", content2);
    }
};

enum class GuideCompletedType { SoundCompleted = 1, ClickBtn2 = 3 };

// One step of the tutorial.
struct GuideItem {
    int id = 0;
    int type = 0;
    std::string content;
    std::string sound;  // file name of its voice
    std::string icon;   // file name of its art
    int showMask = 0;
    int scaleAnim = 0;
    int showRole = 0;
    float duration = 0;  // seconds, for a step without a voice
    GuideCompletedType completedWay = GuideCompletedType::SoundCompleted;
    PlayGameProcedure startProcedure = PlayGameProcedure::None;  // the turn state in which it starts

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("id", id);
        visit("type", type);
        visit("content", content);
        visit("sound", sound);
        visit("icon", icon);
        visit("showMask", showMask);
        visit("scaleAnim", scaleAnim);
        visit("showRole", showRole);
        visit("duration", duration);
        visit("completedWay", completedWay);
        visit("startProcedure", startProcedure);
    }
};

struct FirewareVersion {
    int id = 0;
    std::string version, crc, fileName;

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("id", id);
        visit("version", version);
        visit("crc", crc);
        visit("fileName", fileName);
    }
};

// A named setting; whoever reads it parses it.
struct Misconfig {
    std::string name, value;

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("name", name);
        visit("value", value);
    }
};

// A text that the app shows, in both languages.
struct TextItem {
    std::string textKey, CN, EN;

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("textKey", textKey);
        visit("CN", CN);
        visit("EN", EN);
    }
};

struct PassStartRewardConfig {
    int cash = 0, cardCount = 0;
};

struct PassStartInvestConfig {
    int cost = 0, rewardRate = 0;
};

}  // namespace Zantor
