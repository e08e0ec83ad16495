#include <set>
#include <sstream>

#include "bots/BotStrategySettings.h"
#include "engine/assets/Catalogue.h"
#include "engine/assets/TextAsset.h"
#include "engine/core/Json.h"
#include "Findings.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/config/SettingText.h"
#include "ui/effects/PlotSunlightSettings.h"
#include "ui/panels/cards/CardPresentation.h"
#include "updates/UpdateServers.h"

using namespace Zantor;
using engine::Json;

namespace {

bool HasChinese(std::string_view text) {
    // Ideographs and full-width punctuation: all begin with E3 to E9 or EF.
    return std::ranges::any_of(text, [](char c) {
        const auto byte = static_cast<unsigned char>(c);
        return (byte >= 0xE3 && byte <= 0xE9) || byte == 0xEF;
    });
}

// "{0:F1}" and "{param}", sorted.
std::multiset<std::string> Placeholders(std::string_view text) {
    std::multiset<std::string> found;
    for (std::size_t at = 0; (at = text.find('{', at)) != std::string_view::npos; ++at)
        found.insert(std::string(text.substr(at, text.find('}', at) - at + 1)));
    return found;
}

std::vector<std::string> FieldNames(const Json& row) {
    std::vector<std::string> names;
    for (auto& [name, value] : row.AsObject()) names.push_back(name);
    return names;
}

void CheckTwins(Findings& findings, const std::string& row, std::string_view chinese,
                std::string_view english) {
    findings.Check(Trimmed(chinese).empty() == Trimmed(english).empty(), "{0}: one language is empty", row);
    findings.Check(!HasChinese(english), "{0}: Chinese in the English text {1}", row, english);
    findings.Check(Placeholders(chinese) == Placeholders(english), "{0}: other placeholders in English", row);
}

template <class Table>
void CheckForm(Findings& findings, const std::shared_ptr<const Table>& table, const char* key) {
    const std::string address = Table::Address;
    std::istringstream file(engine::Catalogue::Load<engine::TextAsset>(address).Result()->text);
    std::string line;
    std::getline(file, line);
    findings.Check(line == "[", "{0} does not begin with a line \"[\"", address);

    std::set<std::string> keys;
    Table copy = *table;
    for (auto& record : copy.Rows()) {
        std::getline(file, line);
        if (line.ends_with(',')) line.pop_back();
        const Json written = Json::Parse(line), expected = engine::ToJson(record);
        const std::string row = address + " " + expected[key].Write();
        findings.Check(keys.insert(row).second, "{0} stands there twice", row);
        findings.Check(FieldNames(written) == FieldNames(expected),
                       "{0}: other fields than the record has: {1}", row, line);
        for (auto& [name, value] : expected.AsObject()) {
            if (!name.ends_with('2') || name == "charge2" || !value.Is(Json::Type::Text)) continue;
            auto chinese = expected.Find(name.substr(0, name.size() - 1));
            if (!chinese) continue;
            CheckTwins(findings, engine::Format("{0}.{1}", row, name), chinese->AsText(), value.AsText());
            for (auto& text : {chinese->AsText(), value.AsText()})
                findings.Check(Trimmed(text) == text && text.find("  ") == std::string::npos,
                               "{0}: stray blanks in \"{1}\"", row, text);
        }
        if (auto english = expected.Find("EN"))
            CheckTwins(findings, row, expected["CN"].AsText(), english->AsText());
    }
}

// Settings and presentations may leave members out. One that is misspelt is read by nobody.
void CheckMembers(Findings& findings, const std::string& address, const Json& written, const Json& known) {
    if (written.Is(Json::Type::Array))
        for (std::size_t i = 0; i < written.AsArray().size(); ++i)
            CheckMembers(findings, address, written.AsArray()[i], known.AsArray()[i]);
    if (!written.Is(Json::Type::Object)) return;
    for (auto& [name, value] : written.AsObject()) {
        const Json* member = known.Find(name);
        findings.Check(member, "{0}: nothing is known by \"{1}\"", address, name);
        if (member) CheckMembers(findings, address, value, *member);
    }
}

template <class Record>
void CheckRecord(Findings& findings, const std::string& address) {
    const auto asset = engine::Catalogue::Load<engine::TextAsset>(address).Result();
    if (!asset) return findings.Check(false, "there is no {0}", address);
    try {
        const Json written = Json::Parse(asset->text);
        CheckMembers(findings, address, written, engine::ToJson(engine::FromJson<Record>(written)));
    } catch (const engine::JsonError& error) {
        findings.Check(false, "{0}: {1}", address, error.what());
    }
}

}  // namespace

void CheckTableForms(Findings& findings) {
    auto& config = *ConfigMgr::Instance();
    CheckForm(findings, config.mTextList, "textKey");
    CheckForm(findings, config.mMisconfigList, "name");
    CheckForm(findings, config.mPlotItemList, "id");
    CheckForm(findings, config.mRoleList, "id");
    CheckForm(findings, config.mCardList, "id");
    CheckForm(findings, config.mRandomEventList, "id");
    CheckForm(findings, config.mLuckyWheelConfig, "id");
    CheckForm(findings, config.mPrisonDataList, "id");
    CheckForm(findings, config.mRandomTipsList, "id");
    CheckForm(findings, config.mGuideList, "id");
    CheckForm(findings, config.mFirewareVersionList, "id");

    CheckRecord<BotStrategySettings>(findings, "BotStrategySettings");
    CheckRecord<PlotSunlightSettings>(findings, "UIEffects/PlotSunlightSettings");
    CheckRecord<UpdateServers>(findings, "UpdateServers");
    for (const std::string& address : engine::Catalogue::Addresses())
        if (address.starts_with("Assets/Configs/CardPresentations/"))
            CheckRecord<CardPresentationAsset>(findings, address);
}
