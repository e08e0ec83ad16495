#include "Spelling.h"

#include <iterator>
#include <pugixml.hpp>
#include <regex>
#include <sstream>
#include <stdexcept>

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

bool IsTransform(const std::string& text) {
    static const std::regex list(
        R"(([\s,]*(translate|scale|rotate|skewX|skewY|matrix)\s*\([-+.,eE\d\s]+\))*\s*)");
    return std::regex_match(text, list);
}

// What the expression's group finds.
std::vector<std::string> FindAll(const std::string& text, const std::regex& expression) {
    return {std::sregex_token_iterator(text.begin(), text.end(), expression, 1), {}};
}

}  // namespace

void Spelling::Read(const std::string& text, const std::filesystem::path& file) {
    const auto name = [&](std::string word) { named_.emplace(std::move(word), file); };
    const auto nameUrls = [&](const std::string& value) {
        static const std::regex url(R"(url\(['"\s]*([^'"\s)]+))");  // "fill:url(#water)"
        for (const std::string& one : FindAll(value, url)) name(one);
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
            if (what == "transform" && !IsTransform(value)) name(value);
            if (what == "class")
                for (const std::string& one : Words(value)) name("class " + one);
            nameUrls(value);
        }
        if (element != "style") continue;
        const std::string styles = found.node().child_value();
        static const std::regex selector(R"(\.([A-Za-z_][\w-]*))");  // ".white{fill:#FFF1DA}"
        for (const std::string& one : FindAll(styles, selector)) known_.insert("class " + one);
        nameUrls(styles);
    }
}

void Spelling::Check() const {
    std::string unknown, advice;
    for (auto& [word, file] : named_) {
        if (known_.contains(word)) continue;
        if (word.starts_with('<') || word.ends_with('='))
            advice = "; what else SVG has is added to the lists in tools/build_assets/Spelling.cpp";
        unknown += (unknown.empty() ? "" : ", ") + word + (file.empty() ? "" : " in " + file.string());
    }
    if (!unknown.empty()) throw std::runtime_error("nothing is known by " + unknown + advice);
}
