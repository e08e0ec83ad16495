// The saved game: the whole state of the game in one record. The managers work on its lists in place, so
// replacing the record replaces the state.
#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "game/model/GameControlData.h"
#include "game/model/PlayerData.h"
#include "game/model/PlotData.h"

namespace Zantor {

struct GameSave {
    std::optional<std::string> appVersion;  // of the app that wrote it
    int appBuild = -1;
    int saveCompatibilityVersion = 1;
    std::int64_t lastSavedUtcSeconds = 0;
    std::optional<std::string> boardId;  // the board it was played on, in normal form
    std::shared_ptr<GameControlData> gameControlData = std::make_shared<GameControlData>();
    std::vector<std::shared_ptr<PlotData>> plotDatas;
    std::vector<std::shared_ptr<PlayerData>> playerDatas;

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("appVersion", appVersion);
        visit("appBuild", appBuild);
        visit("saveCompatibilityVersion", saveCompatibilityVersion);
        visit("lastSavedUtcSeconds", lastSavedUtcSeconds);
        visit("boardId", boardId);
        visit("gameControlData", gameControlData);
        visit("plotDatas", plotDatas);
        visit("playerDatas", playerDatas);
    }

    // A Bluetooth address without separators, in capitals; none for a blank one.
    static std::optional<std::string> NormalizeBoardId(const std::optional<std::string>& boardId);

    // Pieces lose their charge while nobody plays, and another board's pieces have never had any.
    bool RequiresBoardResumeCharge(const std::optional<std::string>& currentBoardId) const;
    bool RequiresResumeCharge(std::int64_t nowUtcSeconds, int intervalMinutes) const;
    bool RequiresResumeChargeForBoard(std::int64_t nowUtcSeconds, int intervalMinutes,
                                      const std::optional<std::string>& currentBoardId) const;
    std::vector<int> GetResumeChargeRoleIds() const;  // whose pieces: people's, not bots'
};

// The stamp by which an app knows the saves that it can read.
class GameSaveCompatibility {
public:
    static constexpr int CurrentVersion = 1, LegacyVersion = 1;

    static int CurrentBuildNumber();
    static bool CanLoadVersion(int version) { return version == CurrentVersion; }
    static bool MatchesCompatibilityVersion(int saved, int current) { return saved > 0 && saved == current; }
    static void Stamp(GameSave& save, const std::string& version, int buildNumber);
};

}  // namespace Zantor
