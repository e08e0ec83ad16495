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
        for (const pugi::xml_attribute attribute : found.node().attributes()) {
            const std::string what = attribute.name(), value = attribute.value();
            if (what == "id") known_.insert("#" + value);
            if (what.ends_with("href") && value.find('#') != std::string::npos)
                name(value.substr(value.find('#')));
            if (what == "transform" && !IsTransform(value)) name(value);
            if (what == "class")
                for (const std::string& one : Words(value)) name("class " + one);
            nameUrls(value);
        }
        if (found.node().name() != std::string_view("style")) continue;
        const std::string styles = found.node().child_value();
        static const std::regex selector(R"(\.([A-Za-z_][\w-]*))");  // ".white{fill:#FFF1DA}"
        for (const std::string& one : FindAll(styles, selector)) known_.insert("class " + one);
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
