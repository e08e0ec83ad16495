// The rules of the game that are data. The tables are loaded once, when the app starts, and never change
// afterwards: records may be kept by pointer.
#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/config/ConfigTables.h"
#include "foundation/Localization.h"
#include "foundation/SingletonMono.h"

namespace Zantor {

class ConfigMgr : public SingletonMono<ConfigMgr> {
public:
    static constexpr const char* PassStartRewardConfigKey = "passStartReward";
    static constexpr const char* PassStartReward2ConfigKey = "passStartReward2";
    static constexpr const char* PassStartReward3ConfigKey = "passStartReward3";
    static constexpr const char* PassStartInvestConfigKey = "passStartInvest";
    static constexpr const char* FixedSalaryConfigKey = "fixedSalary";
    static constexpr const char* MoveCardPoolConfigKey = "moveCardPool";
    static constexpr const char* LuckyWheelConfigKey = "LuckyWheelCoefficient";
    static constexpr const char* PrisonDataConfigKey = "PrisonCoefficient";
    static constexpr const char* BombDuckPassiveTrapRateKey = "BombDuckPassiveTrapRate";

    ~ConfigMgr() override { PlotCount = 0; }

    // Starts loading and returns. The texts are there first (Localization::IsInitialized). An error ends the
    // loading for good.
    void Load();
    bool IsAllConfigLoaded() const { return isConfigLoaded && loadingConfigCount == 0; }
    bool HasLoadFailed() const { return hasLoadFailed; }

    // The squares of the board; 0 before they are loaded.
    static inline int PlotCount = 0;

    // None for an unknown id, or while the table is not loaded.
    const PlotItem* GetPlotItem(int id) const;
    const RoleItem* GetRoleItem(int id) const;
    const CardItem* GetCardItem(int id) const;
    const GuideItem* GetGuideItem(int guideId) const;  // 1 to 6

    PlotType GetPlotTypeByPos(int pos) const;  // the square must exist
    const RandomTip* GetRandomTip() const;     // any of them; none without tips

    // A setting as it is written; a missing one is logged.
    std::optional<std::string> GetMisconfigStrValue(std::string_view key) const;
    int GetMisconfigIntValue(std::string_view key) const;  // 0 for a missing or wrong one

    int GetResumeChargeIntervalMinutes() const;
    int GetStartCash(int playerCount) const;

    // For a player's n-th pass of the start, counted from 1; later passes are like the last one listed.
    PassStartRewardConfig GetPassStartRewardConfig(int passStartCount);
    PassStartInvestConfig GetPassStartInvestConfig(int passStartCount);
    bool HasPassStartInvestConfig(int passStartCount);

    const std::vector<const CardItem*>& GetMoveCardPool();

    template <class... Arguments>
    static std::string GetText(const std::string& textKey, const Arguments&... arguments) {
        return Localization::GetText(textKey, arguments...);
    }

    // The tables, none until loaded.
    std::shared_ptr<const TextList> mTextList;
    std::shared_ptr<const FirewareVersionList> mFirewareVersionList;
    std::shared_ptr<const PlotItemList> mPlotItemList;
    std::shared_ptr<const MisconfigList> mMisconfigList;
    std::shared_ptr<const RoleList> mRoleList;
    std::shared_ptr<const CardList> mCardList;
    std::shared_ptr<const RandomEventList> mRandomEventList;
    std::shared_ptr<const LuckyWheelDataList> mLuckyWheelConfig;
    std::shared_ptr<const PrisonDataList> mPrisonDataList;
    std::shared_ptr<const RandomTipsList> mRandomTipsList;
    std::shared_ptr<const GuideList> mGuideList;

    std::map<PlayGameProcedure, std::vector<int>>
        ProcedureGuideDict;                               // the guides that start in a turn state
    std::vector<int> luckyWheelConfig, prisonDataConfig;  // the factor for each face of the die
    std::vector<int> BombDuckPassiveTrapRate;             // in percent, by misses in a row

private:
    engine::Routine LoadTables();
    template <class Table>
    engine::Routine LoadConfig(std::shared_ptr<const Table>* table);

    void BuildProcedureGuideDict();
    void BuildPassStartRewardConfigs(int playerCount);
    void BuildPassStartInvestConfigs();
    void BuildMoveCardPool();
    std::vector<int> GetRequiredNumbers(const char* key) const;  // throws unless all are numbers

    std::vector<const CardItem*> moveCardPool;
    std::vector<PassStartRewardConfig> passStartRewardConfigs;
    int cachedPassStartRewardPlayerCount = -1;
    std::vector<PassStartInvestConfig> passStartInvestConfigs;
    int loadingConfigCount = 0;
    bool isConfigLoaded = false;
    bool hasLoadFailed = false;
};

}  // namespace Zantor
