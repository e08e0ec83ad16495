#include <cstdio>

#include "Findings.h"
#include "foundation/config/ConfigMgr.h"

using namespace Zantor;

namespace {

constexpr int Side = 9, Width = 11;

std::string Padded(std::string text) {
    text.resize(std::max<std::size_t>(text.size(), Width), ' ');
    return text;
}

std::array<std::string, 3> Lines(const PlotItem& square) {
    if (square.buyPrice == 0) return {Padded(std::to_string(square.id)), Padded(square.name2), Padded("")};
    return {Padded(std::to_string(square.id) + "  $" + std::to_string(square.buyPrice)), Padded(square.name2),
            Padded(std::to_string(square.passExpens) + "-" + std::to_string(square.passExpens4))};
}

// As the board lies on the table: clockwise from the upper left.
void PrintRing() {
    std::cout << "Squares: number, price, rent from level 0 to 4\n\n";
    auto& config = *ConfigMgr::Instance();
    for (int row = 0; row <= Side; ++row) {
        std::array<std::string, 3> lines;
        for (int column = 0; column <= Side; ++column) {
            int id = -1;
            if (row == 0) id = column;
            if (column == Side) id = Side + row;
            if (row == Side) id = 3 * Side - column;
            if (column == 0 && row > 0) id = 4 * Side - row;
            auto cell =
                id < 0 ? std::array{Padded(""), Padded(""), Padded("")} : Lines(*config.GetPlotItem(id));
            for (std::size_t i = 0; i < lines.size(); ++i) lines[i] += cell[i];
        }
        for (auto& line : lines) std::cout << line << '\n';
        std::cout << '\n';
    }
}

template <class Row, class Group>
std::string Count(const std::vector<Row>& rows, Group group) {
    std::map<std::string, int> counts;
    for (auto& row : rows) ++counts[group(row)];
    std::string text;
    for (auto& [name, count] : counts)
        text += (text.empty() ? "" : ", ") + std::to_string(count) + " " + name;
    return std::to_string(rows.size()) + " rows: " + text;
}

}  // namespace

void PrintTables() {
    PrintRing();
    auto& config = *ConfigMgr::Instance();
    auto print = [](const char* table, const std::string& what) {
        std::printf("%-20s %s\n", table, what.c_str());
    };
    std::cout.flush();
    print("RoleList", Count(config.mRoleList->Roles, [](auto& role) { return role.name2; }));
    print("CardList", Count(config.mCardList->Cards,
                            [](auto& card) { return "of level " + std::to_string(card.level); }));
    print("RandomEventList", Count(config.mRandomEventList->RandomEvents, [](auto& event) -> std::string {
              if (!event.HasEnabledWeight()) return "that never happen";
              return event.beneficial == RandomEventBenefit::Positive   ? "good"
                     : event.beneficial == RandomEventBenefit::Negative ? "bad"
                                                                        : "neutral";
          }));
    print("LuckyWheelDataList", Count(config.mLuckyWheelConfig->LuckyWheelDatas, [](auto& row) {
              return "from round " + std::to_string(row.roundMin);
          }));
    print("PrisonDataList", Count(config.mPrisonDataList->PrisonDatas,
                                  [](auto& row) { return "of kind " + std::to_string(row.itemId); }));
    print("GuideList", std::to_string(config.mGuideList->Guides.size()) + " rows");
    print("RandomTipsList", std::to_string(config.mRandomTipsList->RandomTips.size()) + " rows");
    print("FirewareVersionList", Count(config.mFirewareVersionList->FirewareVersions,
                                       [](auto& firmware) { return firmware.version; }));
    print("TextList", std::to_string(config.mTextList->Texts.size()) + " rows");
    print("MisconfigList", "");
    for (auto& setting : config.mMisconfigList->Misconfigs)
        std::printf("    %-28s %s\n", setting.name.c_str(), setting.value.c_str());
    std::fflush(stdout);
}
