// An element of a template as it is built: pieces are in their places, parameters and repeats filled in.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct TemplateNode {
    std::string tag;    // Image.Button
    std::string where;  // UIBuyPlot:12
    std::string text;   // between its tags
    std::vector<std::pair<std::string, std::string>> attributes;
    std::vector<TemplateNode> children;

    // Elements in small letters are fields of the object they stand in, all others are objects.
    bool IsField() const { return tag[0] == '_' || (tag[0] >= 'a' && tag[0] <= 'z'); }

    const std::string* Find(std::string_view attribute) const {
        for (auto& [name, value] : attributes)
            if (name == attribute) return &value;
        return nullptr;
    }
};

// None when there is nothing to build; problems gets a line for each mistake.
std::vector<TemplateNode> ParseTemplate(const std::string& xml, const std::string& address,
                                        std::vector<std::string>& problems);

}  // namespace engine
