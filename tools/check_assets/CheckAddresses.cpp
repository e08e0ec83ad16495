#include <filesystem>
#include <regex>
#include <set>

#include "engine/assets/Catalogue.h"
#include "engine/core/Files.h"
#include "engine/render/Sprite.h"
#include "Findings.h"
#include "foundation/config/ConfigMgr.h"
#include "game/GameUtil_Art.h"
#include "ui/widgets/PlotCardInnerFrames.h"

using namespace Zantor;

namespace {

std::string Lower(std::string text) {
    std::ranges::transform(text, text.begin(), [](unsigned char letter) { return std::tolower(letter); });
    return text;
}
std::string WithoutEnding(const std::string& address) {
    return Lower(std::filesystem::path(address).replace_extension());
}

class Addresses {
public:
    explicit Addresses(Findings& findings) : findings_(findings) {
        for (const std::string& address : all_) loosely_[WithoutEnding(address)] = address;
    }

    // Where only case or ending differ, what is meant is told, too.
    void Check(const std::string& address, const std::string& whoNamesIt) {
        if (std::ranges::binary_search(all_, address) || !told_.insert(address).second) return;
        auto meant = loosely_.find(WithoutEnding(address));
        if (meant == loosely_.end())
            findings_.Check(false, "there is no {0}, named by {1}", address, whoNamesIt);
        else
            findings_.Check(false, "{0} names {1}, but there is {2}", whoNamesIt, address, meant->second);
    }

    // "Assets/Arts/UI/event/icon_event_{0}.png", "Assets/Arts/UI/common/role_": something must fit.
    void CheckForm(const std::string& form, const std::string& whoNamesIt) {
        static const std::regex special(R"([.+*?^$()\[\]|\\])"), placeholder(R"(\{[^}]*\})");
        const std::regex fits(
            std::regex_replace(std::regex_replace(form, special, "\\$&"), placeholder, "[^/]+") +
            (std::filesystem::path(form).has_extension() ? "" : ".*"));
        const bool any =
            std::ranges::any_of(all_, [&](auto& address) { return std::regex_match(address, fits); });
        if (!any && told_.insert(form).second)
            findings_.Check(false, "there is no {0}, named by {1}", form, whoNamesIt);
        CheckRoles(form, whoNamesIt);
    }

private:
    // "Assets/Arts/UI/common/enterRound_": a picture that is there for one role is there for all.
    void CheckRoles(const std::string& start, const std::string& whoNamesIt) {
        if (!start.ends_with('_')) return;
        const auto& roles = ConfigMgr::Instance()->mRoleList->Roles;
        for (const std::string& address : all_)
            for (auto& role : roles) {
                if (!address.starts_with(start + role.icon) || !address.ends_with(".png")) continue;
                const std::string rest = address.substr(start.size() + role.icon.size());
                for (auto& other : roles) Check(start + other.icon + rest, whoNamesIt);
            }
    }

    Findings& findings_;
    const std::vector<std::string> all_ = engine::Catalogue::Addresses();
    std::map<std::string, std::string> loosely_;
    std::set<std::string> told_;
};

void CheckSources(Addresses& addresses) {
    static const std::regex named(R"re("(Assets/[^"\n]+)")re");
    for (auto& entry : std::filesystem::recursive_directory_iterator("src")) {
        const std::string extension = entry.path().extension(), file = entry.path();
        if (extension != ".cpp" && extension != ".h") continue;
        const std::string text = ReadCode(file);
        for (std::sregex_iterator found(text.begin(), text.end(), named), end; found != end; ++found) {
            const std::string address = (*found)[1];
            if (address.ends_with(".otf")) continue;       // what a font was made from
            if (address.ends_with("/diceAnim")) continue;  // frames of dice, which are solid bodies now
            const bool whole =
                address.find('{') == std::string::npos && std::filesystem::path(address).has_extension();
            whole ? addresses.Check(address, file) : addresses.CheckForm(address, file);
        }
    }
}

// In both looks.
void CheckSquare(Addresses& addresses, const std::string& icon) {
    for (const char* start : {"plotBg/bg_", "plotBg2/bg_", "plots/plot_", "plots2/plot_"})
        addresses.Check("Assets/Arts/UI/" + (start + icon) + ".png", "square " + icon);
}

// The pictures that rows of the tables stand for.
void CheckTablePictures(Addresses& addresses) {
    const ConfigMgr& config = *ConfigMgr::Instance();
    for (auto& square : config.mPlotItemList->PlotItems) CheckSquare(addresses, square.icon);
    for (const char* english : {"manila", "maiami", "boshidun"}) CheckSquare(addresses, english);
    addresses.Check("Assets/Arts/UI/plotBg2/bg_jianyu2.png", "the prison while somebody sits in it");
    for (auto& card : config.mCardList->Cards)
        addresses.Check(GameUtil::GetCardIconPathById(card.id), "card " + std::to_string(card.id));
    for (auto& event : config.mRandomEventList->RandomEvents)
        addresses.Check("Assets/Arts/UI/event/icon_event_" + std::to_string(event.id) + ".png",
                        "event " + std::to_string(event.id));
    for (auto& role : config.mRoleList->Roles) {
        const std::string who = "role " + role.icon;
        addresses.Check(GameUtil::GetRoleIconPathById(role.id), who);
        addresses.Check(GameUtil::GetRoleIdleIconPathById(role.id), who);
        addresses.Check(GameUtil::GetSelectRoleBgIconPathById(role.id), who);
        for (bool round : {true, false})
            addresses.Check(GameUtil::GetRoleBgIconNameById(role.id, round), who);
    }
    for (int face = 1; face <= 6; ++face)
        for (int die : {0, 1}) addresses.Check(GameUtil::GetDiceIconPathByCount(face, die), "the dice");
}

// The outline of a card's window, 13 pixels wide, runs through the edges that the game hangs things on.
void CheckCardWindows(Findings& findings) {
    using Frames = PlotCardInnerFrames;
    for (auto& [name, edges] : Frames::BottomEdges())
        for (const char* folder : {"plots/", "plots2/"}) {
            const std::string address = std::string("Assets/Arts/UI/") + folder + name + ".png";
            const auto card = engine::Catalogue::Load<engine::Sprite>(address).Result();
            const auto isInk = [&](int x, int y) {
                return card &&
                       card->PixelAt(x, Frames::CardHeight - 1 - y) == engine::Color32{27, 21, 56, 255};
            };
            const int middle = Frames::CardWidth / 2;
            findings.Check(isInk(edges.left, 700) && isInk(edges.right, 700) && isInk(middle, edges.bottom),
                           "the window of {0} doesn't end where the game thinks", address);
            if (card) card->GetTexture()->LetGo();
        }
}

}  // namespace

void CheckAddresses(Findings& findings) {
    CheckCardWindows(findings);
    Addresses addresses(findings);
    CheckSources(addresses);
    CheckTablePictures(addresses);
}
