#include "game/GameUtil_Art.h"

#include "engine/assets/Catalogue.h"
#include "engine/core/Preferences.h"
#include "engine/render/Sprite.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/Localization.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"

namespace Zantor::GameUtil {
namespace {

constexpr const char* AlternatePlotBackgroundPref = "UseAlternatePlotBackground";
const std::string Folder = "Assets/Arts/UI/";

std::string FindPlotArt(const char* firstStyle, const char* secondStyle, const std::string& imageName) {
    auto address = [&](const char* style) {
        return Localization::GetPlotImagePath(Folder + style + "/" + imageName + ".png");
    };
    std::string preferred = address(firstStyle), other = address(secondStyle);
    if (UseAlternatePlotBackground()) std::swap(preferred, other);
    return !HasPlotBackground(preferred) && HasPlotBackground(other) ? other : preferred;
}

std::string RolePath(int roleId, const std::string& start, const std::string& end) {
    auto role = ConfigMgr::Instance()->GetRoleItem(roleId);
    return role ? Folder + start + role->icon + end : "";
}

}  // namespace

bool UseAlternatePlotBackground() {
    return engine::GamePreferences::GetBool(AlternatePlotBackgroundPref);
}

std::string GetPlotBackgroundPath(const std::string& imageName) {
    return FindPlotArt("plotBg", "plotBg2", imageName);
}
std::string GetPlotIconPath(const std::string& imageName) {
    return FindPlotArt("plots", "plots2", imageName);
}

std::string GetPlotBgPathById(int plotId) {
    auto square = ConfigMgr::Instance()->GetPlotItem(plotId);
    if (!square) return "";
    if (square->type == PlotType::Prison && GameControlMgr::haveInstance()) {
        auto player = GameControlMgr::Instance()->CurPlayerData();
        if (player && player->needStayPrisonRound > 0) return GetPlotBackgroundPath("bg_jianyu2");
    }
    return GetPlotBackgroundPath("bg_" + square->icon);
}

std::string GetPlotIocnPathById(int plotId) {
    auto square = ConfigMgr::Instance()->GetPlotItem(plotId);
    return square ? GetPlotIconPath("plot_" + square->icon) : "";
}

bool HasPlotBackground(const std::string& path) {
    return engine::Catalogue::Exists<engine::Sprite>(path);
}

std::string GetCardIconPathById(int cardId) {
    auto card = ConfigMgr::Instance()->GetCardItem(cardId);
    return card ? Folder + "cards/" + card->icon + ".png" : "";
}
std::string GetCommonIconPathByIconName(const std::string& name) {
    return Folder + "common/" + name + ".png";
}
std::string GetSelectRoleBgIconPathById(int roleId) {
    return RolePath(roleId, "charge/charge_bg_", ".png");
}
std::string GetRoleIconPathById(int roleId) {
    return RolePath(roleId, "common/role_", ".png");
}
std::string GetRoleIdleIconPathById(int roleId) {
    return GetRoleEmojiByRoleId(roleId, "idle");
}
std::string GetRoleEmojiByRoleId(int roleId, const std::string& emoji) {
    return RolePath(roleId, "common/role_", "_" + emoji + ".png");
}
std::string GetRoleBgIconNameById(int roleId, bool isYuan) {
    auto role = ConfigMgr::Instance()->GetRoleItem(roleId);
    return role ? GetCommonIconPathByIconName(isYuan ? role->roleBgYuan : role->roleBgFang) : "";
}
std::string GetDiceIconPathByCount(int count, int index) {
    return GetCommonIconPathByIconName("dice" + std::to_string(index) + "_" + std::to_string(count));
}

}  // namespace Zantor::GameUtil
