#include "Spelling.h"

#include <iterator>
#include <pugixml.hpp>
#include <regex>
#include <sstream>
#include <stdexcept>
#include <string_view>

namespace {

std::set<std::string> Words(const std::string& text) {
    std::istringstream stream(text);
    return {std::istream_iterator<std::string>(stream), {}};
}

// What drawings are written with; whoever needs more of SVG adds it here. There is no text: the game speaks
// two languages.
const std::set<std::string> Elements = Words(
    "svg defs g use xi:include style path rect circle ellipse line polyline polygon clipPath mask "
    "linearGradient radialGradient stop filter feGaussianBlur feColorMatrix");
const std::set<std::string> Attributes = Words(
    "xmlns xmlns:xi data-nine data-card data-window id class style href viewBox preserveAspectRatio "
    "x y width height cx cy r rx ry x1 y1 x2 y2 points d transform display opacity color font-size "
    "fill fill-opacity fill-rule clip-rule clip-path mask filter stroke stroke-width stroke-opacity "
    "stroke-linecap stroke-linejoin stroke-miterlimit stroke-dasharray stroke-dashoffset "
    "gradientUnits fx fy offset stop-color stop-opacity stdDeviation type values "
    "color-interpolation-filters");

bool IsTransform(const char* text) {
    static const std::regex list(
        R"((\s*(translate|scale|rotate|skewX|skewY|matrix)\((\s*,?\s*-?(\d+\.?\d*|\.\d+))+\s*\))*\s*)");
    return std::regex_match(text, list);
}

}  // namespace

void Spelling::Read(const std::string& text, const std::filesystem::path& file) {
    const auto name = [&](std::string word) { named_.emplace(std::move(word), file); };
    const auto nameUrls = [&](std::string_view value) {  // "fill:url(#water)"
        constexpr std::string_view Start = "url(";
        for (std::size_t at = 0; (at = value.find(Start, at)) != std::string_view::npos;) {
            at += Start.size();
            name(std::string(value.substr(at, value.find(')', at) - at)));
        }
    };

    pugi::xml_document document;
    document.load_string(text.c_str());  // what is no XML rsvg-convert complains about
    for (const pugi::xpath_node& found : document.select_nodes("//*")) {
        const std::string element = found.node().name();
        if (!Elements.contains(element)) name("<" + element);
        for (const pugi::xml_attribute attribute : found.node().attributes()) {
            const std::string what = attribute.name(), value = attribute.value();
            if (!Attributes.contains(what)) name(what + "=");
            if (what == "id") known_.insert("#" + value);
            if (what == "href" && value.find('#') != std::string::npos) name(value.substr(value.find('#')));
            if (what == "transform" && !IsTransform(value.c_str())) name(value);
            if (what == "class")
                for (const std::string& one : Words(value)) name("class " + one);
            nameUrls(value);
        }
        if (element != "style") continue;
        const std::string styles = found.node().child_value();
        // ".white{fill:#FFF1DA}"; the fractions among the numbers do no harm.
        for (std::size_t at = 0; (at = styles.find('.', at)) != std::string::npos;) {
            ++at;
            known_.insert("class " + styles.substr(at, styles.find_first_of(" .,:;{}", at) - at));
        }
        nameUrls(styles);
    }
}

void Spelling::Check() const {
    std::string unknown;
    for (auto& [word, file] : named_) {
        if (known_.contains(word)) continue;
        unknown += (unknown.empty() ? "" : ", ") + word + (file.empty() ? "" : " in " + file.string());
    }
    if (!unknown.empty()) throw std::runtime_error("nothing is known by " + unknown);
}
