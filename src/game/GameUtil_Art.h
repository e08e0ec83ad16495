// Where the pictures of squares, cards, roles and dice lie. An unknown id gives an empty address.
//
// Squares are drawn in two styles, between which the player chooses. A picture that one style lacks is taken
// from the other.
#pragma once
#include <string>

namespace engine {
class Image;
}

namespace Zantor {

// A widget that lays itself out for the picture of a square that it shows, on its own object or above the
// image's.
class PlotArtView {
public:
    virtual ~PlotArtView() = default;
    virtual void PlotArtChanged(engine::Image& image, const std::string& address) = 0;
};

namespace GameUtil {

bool UseAlternatePlotBackground();
// Changes every square on the screen at once, also on hidden panels.
void SetAlternatePlotBackground(bool enabled);
// Gives one image the address's picture; without an address, its own one in the chosen style.
void ApplyPlotBackgroundStyle(engine::Image* image, std::string path = {});

// False, and the image stays as it is, when there is no such picture.
bool ShowPlotArt(engine::Image& image, const std::string& path);

std::string GetPlotBackgroundPath(const std::string& imageName);  // "bg_beijing"
std::string GetPlotIconPath(const std::string& imageName);        // "plot_beijing"
std::string GetPlotBgPathById(int plotId);
std::string GetPlotIocnPathById(int plotId);
bool HasPlotBackground(const std::string& path);

std::string GetCardIconPathById(int cardId);
std::string GetCommonIconPathByIconName(const std::string& name);
std::string GetSelectRoleBgIconPathById(int roleId);
std::string GetRoleIconPathById(int roleId);
std::string GetRoleKitPath(const std::string& piece, int roleId);  // "banner": the one in the role's colour
std::string GetRoleIdleIconPathById(int roleId);
std::string GetRoleEmojiByRoleId(int roleId, const std::string& emoji);
std::string GetRoleBgIconNameById(int roleId, bool isYuan);  // the round one, or the square one
std::string GetDiceIconPathByCount(int count, int index);    // the face of die 0 or 1

}  // namespace GameUtil
}  // namespace Zantor
