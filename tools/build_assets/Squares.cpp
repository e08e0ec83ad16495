// The scene of a square becomes its pictures: the background, scenery without outlines, and the card, each
// in two looks. assets/Arts/UI/squares/README.md tells how a scene is drawn.
#include <algorithm>
#include <pugixml.hpp>
#include <set>
#include <sstream>
#include <stdexcept>

#include "Recipe.h"

namespace {

constexpr char Ink[] = "#1B1538";

// What stands in no group of these names would be seen nowhere, not even what is included there. Drawing
// programs add what nobody is to see: "<sodipodi:namedview>".
void CheckGroups(const Source& scene) {
    static const std::set<std::string> shown = {"far", "thing", "bg", "front"},
                                       silent = {"defs", "style", "metadata", "title", "desc"};
    pugi::xml_document document;
    document.load_string(scene.text.c_str());
    for (const pugi::xml_node part : document.child("svg").children()) {
        const std::string name = part.name(), id = part.attribute("id").value();
        const bool ofProgram = name.find(':') != std::string::npos && name != "xi:include";
        if (silent.contains(name) || ofProgram) continue;
        if (name != "g" || !shown.contains(id))
            throw std::runtime_error("only the groups far, thing, bg and front are shown, not <" + name +
                                     " id=\"" + id + "\">");
    }
}

// A group that the scene may do without.
std::string Use(const std::string& group, const Source& scene) {
    const auto ids = ValuesOf("id", scene.text);
    return std::ranges::find(ids, group) == ids.end() ? "" : "<use href='#" + group + "'/>";
}

// The scene, its colours and the things that scenes share, all as definitions.
std::string Begin(int width, int height, const std::string& look, const Source& scene) {
    std::ostringstream svg;
    svg << "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xi='http://www.w3.org/2001/XInclude' width='"
        << width << "' height='" << height << "'><defs><xi:include href='parts/look_" << look
        << ".svg'/><xi:include href='parts/things.svg'/><xi:include href='" << scene.file.filename().string()
        << "'/></defs>";
    return svg.str();
}

std::string Background(const std::string& look, const Source& scene) {
    return Begin(1920, 1080, look, scene) + "<use href='#far'/>" + Use("bg", scene) +
           "<use href='#thing'/><rect width='1920' height='1080' fill='url(#dim)'/></svg>";
}

// A frame of cardboard with a window, and in it a part of the scene.
class Card {
public:
    explicit Card(const Source& scene) : scene_(scene) {
        const auto card = ValuesOf("data-card", scene.text), window = ValuesOf("data-window", scene.text);
        if (card.empty()) return;
        if (std::sscanf(card[0].c_str(), "%lf %lf %lf", &x_, &y_, &width_) != 3 || width_ <= 0)
            throw std::runtime_error("data-card needs three numbers: left, top and width in the scene");
        if (window.empty() || std::sscanf(window[0].c_str(), "%d %d %d", &left_, &right_, &bottom_) != 3 ||
            left_ >= right_)
            throw std::runtime_error("data-window needs three whole numbers: left, right and lower edge");
    }
    bool IsShown() const { return width_ > 0; }

    std::string Draw(const std::string& look) const {
        const std::string window = Window();
        const double scale = (right_ - left_) / width_;
        std::ostringstream svg;
        svg << Begin(981, 1604, look, scene_) << "<clipPath id='window'><path d='" << window
            << "'/></clipPath><g clip-path='url(#window)'><g transform='translate(" << left_ << ' ' << Top
            << ") scale(" << scale << ") translate(" << -x_ << ' ' << -y_
            << ")'><use href='#far'/><g stroke='" << Ink << "' stroke-width='" << Outline / scale
            << "' stroke-linejoin='round'><use href='#thing'/>" << Use("front", scene_)
            << "</g></g></g>"
            // The card's lip, its face, and the outlines of both edges.
            << "<path fill='#D8B679' d='M103.5 7.5H877.5A96 96 0 0 1 973.5 103.5V1500.5A96 96 0 0 1 877.5 "
               "1596.5H103.5A96 96 0 0 1 7.5 1500.5V103.5A96 96 0 0 1 103.5 7.5Z"
            << window
            << "'/><path fill='#FFF4DC' d='M103 15H878A88 88 0 0 1 966 103V1477A88 88 0 0 1 878 "
               "1565H103A88 88 "
               "0 0 1 15 1477V103A88 88 0 0 1 103 15Z"
            << window << "'/><g fill='none' stroke='" << Ink << "' stroke-width='" << Outline
            << "'><rect x='7.5' y='7.5' width='966' height='1589' rx='96'/><path d='" << window
            << "'/></g></svg>";
        return svg.str();
    }

private:
    static constexpr int Top = 290, Corner = 56, Outline = 13;

    // Runs against the clock, so that it is a hole in a path that runs with it.
    std::string Window() const {
        const auto corner = [](int x, int y) {
            return "A" + std::to_string(Corner) + " " + std::to_string(Corner) + " 0 0 0 " +
                   std::to_string(x) + " " + std::to_string(y);
        };
        const std::string nearTop = std::to_string(Top + Corner);
        return "M" + std::to_string(left_ + Corner) + " " + std::to_string(Top) +
               corner(left_, Top + Corner) + "V" + std::to_string(bottom_ - Corner) +
               corner(left_ + Corner, bottom_) + "H" + std::to_string(right_ - Corner) +
               corner(right_, bottom_ - Corner) + "V" + nearTop + corner(right_ - Corner, Top) + "Z";
    }

    const Source& scene_;
    double x_ = 0, y_ = 0, width_ = 0;       // what it shows of the scene
    int left_ = 0, right_ = 0, bottom_ = 0;  // the edges of its window
};

}  // namespace

std::vector<Job> CutScene(const Source& source, const std::vector<Source>& all) {
    const std::filesystem::path scene = source.address, ui = scene.parent_path().parent_path();
    const std::string name = scene.filename();
    CheckGroups(source);
    std::vector<Job> jobs;
    const auto add = [&](const std::string& address, const std::string& drawing) {
        jobs.push_back(DrawPicture({source.file, ui / (address + name), drawing}, all).front());
    };
    const Card card(source);
    add("plotBg2/bg_", Background("new", source));
    // A scene without a card is a state of another square, and the classic look has none of these.
    if (card.IsShown()) {
        add("plotBg/bg_", Background("classic", source));
        add("plots/plot_", card.Draw("classic"));
        add("plots2/plot_", card.Draw("new"));
    }
    return jobs;
}
