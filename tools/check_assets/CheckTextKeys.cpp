#include <filesystem>
#include <regex>

#include "engine/core/Files.h"
#include "Findings.h"
#include "foundation/config/ConfigMgr.h"

using namespace Zantor;

std::string ReadCode(const std::string& file) {
    static const std::regex comment(R"(//[^\n]*)");
    return std::regex_replace(engine::Files::Read(file), comment, "");
}

std::string AllCode() {
    std::string code;
    for (auto& entry : std::filesystem::recursive_directory_iterator("src"))
        if (const auto extension = entry.path().extension(); extension == ".cpp" || extension == ".h")
            code += ReadCode(entry.path());
    return code;
}

// Every text key that stands in the sources is in the table: "UIPrison.text01", in templates
// "@UIPrison.text01".
void CheckTextKeys(Findings& findings) {
    static const std::regex key(R"("(?:@(?=[\w.]+")|(?=\w+\.(?:text|extra)\d\d"))([\w.]+)\")");
    std::vector<std::string_view> known;
    for (auto& text : ConfigMgr::Instance()->mTextList->Texts) known.push_back(text.textKey);
    std::ranges::sort(known);

    for (const char* folder : {"src", "assets"}) {
        for (auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
            const std::string extension = entry.path().extension(), file = entry.path();
            if (extension != ".cpp" && extension != ".h" && extension != ".xml") continue;
            const std::string text = ReadCode(file);
            for (std::sregex_iterator found(text.begin(), text.end(), key), end; found != end; ++found)
                findings.Check(std::ranges::binary_search(known, (*found)[1].str()),
                               "{0} names the text {1}, which is in no table", file, (*found)[1].str());
        }
    }
}
