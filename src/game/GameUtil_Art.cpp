/*
 * Builds the asset addresses of the game's pictures and switches the pictures of squares between
 * two styles. Functions that take the id of a card, role or square mostly look up its icon name in
 * ConfigMgr and put it into a path. Names of squares go through FindPlotArt, which picks the
 * folder by the saved preference and by what the catalogue holds. SetAlternatePlotBackground saves
 * that preference, then walks the scene's images, works out each new address from the sprite's
 * name and shows it through ShowPlotArt.
 */
#include "game/GameUtil_Art.h"

#include <iterator>

#include "engine/assets/Catalogue.h"
#include "engine/core/Preferences.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Image.h"
#include "foundation/assets/ResourceMgr.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/Localization.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "ui/widgets/UIImageCover.h"

namespace Zantor::GameUtil {
namespace {

constexpr const char* AlternatePlotBackgroundPref = "UseAlternatePlotBackground";
const std::string Folder = "Assets/Arts/UI/";

// The localised address is what gets tested, so a style lacks a picture when that address isn't in
// the catalogue. If both styles lack it, the preferred address comes back all the same, which is
// why ShowPlotArt tests again.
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

void SetAlternatePlotBackground(bool enabled) {
    // Saved first, since FindPlotArt reads the preference for the addresses worked out below.
    engine::GamePreferences::SetBool(AlternatePlotBackgroundPref, enabled);
    for (engine::Image* image : engine::Scene::App().FindComponents<engine::Image>(true)) {
        if (!image->GetSprite()) continue;
        // The sprite's name is what tells which square an image shows, so it has to match the file
        // name in both style folders.
        const std::string name = image->GetSprite()->Name();
        std::string path;
        if (name.starts_with("plot_")) path = GetPlotIconPath(name);
        // A bg_ sprite counts as a square's only beside a UIImageCover; otherwise the path stays
        // empty and ShowPlotArt refuses it.
        if (name.starts_with("bg_") && image->Object().Get<UIImageCover>())
            path = GetPlotBackgroundPath(name);
        if (!ShowPlotArt(*image, path)) continue;
        // Told last, so that the view lays itself out for the sprite already in place.
        if (auto view = image->Object().GetInParents<PlotArtView>()) view->PlotArtChanged(*image, path);
    }
}

bool ShowPlotArt(engine::Image& image, const std::string& path) {
    if (path.empty() || !HasPlotBackground(path)) return false;
    auto sprite = ResourceMgr::Instance()->LoadSync<engine::Sprite>(path, &image.Object());
    if (sprite) image.SetSprite(sprite);
    return sprite != nullptr;
}

void ApplyPlotBackgroundStyle(engine::Image* image, std::string path) {
    // An image without a sprite is left alone even when a path is given.
    if (!image || !image->GetSprite()) return;
    if (path.empty()) path = GetPlotBackgroundPath(image->GetSprite()->Name());
    // The cover is applied after the new sprite is set, and not at all when the picture couldn't
    // be shown.
    if (ShowPlotArt(*image, path)) UIImageCover::Apply(image);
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
    // While the current player has rounds left to stay in prison, the prison gets bg_jianyu2
    // instead of the picture named by its table entry.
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
std::string GetRoleKitPath(const std::string& piece, int roleId) {
    static constexpr const char* Colors[] = {"gold", "frog", "duck", "octopus", "rabbit"};
    // 0 and unknown ids take the first entry, gold; with id 2, "banner" gives kit/banner_duck.png.
    const bool known = roleId > 0 && roleId < static_cast<int>(std::size(Colors));
    return Folder + "kit/" + piece + "_" + Colors[known ? roleId : 0] + ".png";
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
    // A count of 6 on die 1 gives common/dice1_6.png.
    return GetCommonIconPathByIconName("dice" + std::to_string(index) + "_" + std::to_string(count));
}

}  // namespace Zantor::GameUtil
