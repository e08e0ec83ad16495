#include "foundation/save/GameSave.h"

#include "engine/core/Lists.h"
#include "engine/platform/Device.h"

namespace Zantor {

std::optional<std::string> GameSave::NormalizeBoardId(const std::optional<std::string>& boardId) {
    std::string normal;
    for (unsigned char c : boardId.value_or(""))
        if (c != ':' && c != '-' && !std::isspace(c)) normal += static_cast<char>(std::toupper(c));
    return normal.empty() ? std::nullopt : std::optional(normal);
}

bool GameSave::RequiresBoardResumeCharge(const std::optional<std::string>& currentBoardId) const {
    auto saved = NormalizeBoardId(boardId);
    return !saved || saved != NormalizeBoardId(currentBoardId);
}

bool GameSave::RequiresResumeCharge(std::int64_t nowUtcSeconds, int intervalMinutes) const {
    if (lastSavedUtcSeconds <= 0 || nowUtcSeconds < lastSavedUtcSeconds) return false;
    return nowUtcSeconds - lastSavedUtcSeconds >= std::int64_t{std::max(1, intervalMinutes)} * 60;
}

bool GameSave::RequiresResumeChargeForBoard(std::int64_t nowUtcSeconds, int intervalMinutes,
                                            const std::optional<std::string>& currentBoardId) const {
    return RequiresBoardResumeCharge(currentBoardId) || RequiresResumeCharge(nowUtcSeconds, intervalMinutes);
}

std::vector<int> GameSave::GetResumeChargeRoleIds() const {
    std::vector<int> roles;
    for (auto& player : playerDatas)
        if (!player->isBot && RoleId::IsRole(player->roleId)) engine::AddOnce(roles, player->roleId);
    return roles;
}

int GameSaveCompatibility::CurrentBuildNumber() {
    static std::optional<int> cachedBuildNumber;
    if (!cachedBuildNumber) cachedBuildNumber = engine::Device::VersionCode();
    return *cachedBuildNumber;
}

void GameSaveCompatibility::Stamp(GameSave& save, const std::string& version, int buildNumber) {
    save.appVersion = version;
    save.appBuild = buildNumber;
    save.saveCompatibilityVersion = CurrentVersion;
}

}  // namespace Zantor
