// The configuration tables: one list of records each, kept in the asset catalogue under its own address.
#pragma once
#include <vector>

#include "foundation/config/ConfigRecords.h"

namespace Zantor {

struct TextList {
    static constexpr const char* Address = "Assets/Configs/TextList.asset";
    std::vector<TextItem> Texts;
    auto& Rows() { return Texts; }
};

struct FirewareVersionList {
    static constexpr const char* Address = "Assets/Configs/FirewareVersionList.asset";
    std::vector<FirewareVersion> FirewareVersions;
    auto& Rows() { return FirewareVersions; }
};

struct PlotItemList {
    static constexpr const char* Address = "Assets/Configs/PlotItemList.asset";
    std::vector<PlotItem> PlotItems;
    auto& Rows() { return PlotItems; }
};

struct MisconfigList {
    static constexpr const char* Address = "Assets/Configs/MisconfigList.asset";
    std::vector<Misconfig> Misconfigs;
    auto& Rows() { return Misconfigs; }
};

struct RoleList {
    static constexpr const char* Address = "Assets/Configs/RoleList.asset";
    std::vector<RoleItem> Roles;
    auto& Rows() { return Roles; }
};

struct CardList {
    static constexpr const char* Address = "Assets/Configs/CardList.asset";
    std::vector<CardItem> Cards;
    auto& Rows() { return Cards; }
};

struct RandomEventList {
    static constexpr const char* Address = "Assets/Configs/RandomEventList.asset";
    std::vector<RandomEvent> RandomEvents;
    auto& Rows() { return RandomEvents; }
};

struct LuckyWheelDataList {
    static constexpr const char* Address = "Assets/Configs/LuckyWheelDataList.asset";
    std::vector<LuckyWheelData> LuckyWheelDatas;
    auto& Rows() { return LuckyWheelDatas; }
};

struct PrisonDataList {
    static constexpr const char* Address = "Assets/Configs/PrisonDataList.asset";
    std::vector<PrisonData> PrisonDatas;
    auto& Rows() { return PrisonDatas; }
};

struct RandomTipsList {
    static constexpr const char* Address = "Assets/Configs/RandomTipsList.asset";
    std::vector<RandomTip> RandomTips;
    auto& Rows() { return RandomTips; }
};

struct GuideList {
    static constexpr const char* Address = "Assets/Configs/GuideList.asset";
    std::vector<GuideItem> Guides;
    auto& Rows() { return Guides; }
};

}  // namespace Zantor
