// A game in full swing, and what each panel can be opened with in it: for looking at panels and for trying
// them all. A panel that is opened with something gets its line in the table of PanelSamples.cpp, and one
// that can look very different a line for each state: "UIBuyPlot" and "UIBuyPlot:upgrade".
#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct CardItem;
struct PlayerData;
struct PlotData;
struct RandomEvent;

// What a sample is about. Each can be set by its name.
struct PanelSample {
    int role = 1, other = 2;  // role ids: who is in turn, and whom it concerns
    int plot = 5;
    int card = 16;
    int event = 29;
    int count = 1200;  // money
    std::string text;  // empty: one that fits

    bool Set(const std::string& name, const std::string& value);  // false for an unknown name

    std::shared_ptr<PlayerData> Player() const;
    std::shared_ptr<PlayerData> Other() const;
    std::shared_ptr<PlotData> Plot() const;
    const CardItem* Card() const;
    const RandomEvent* Event() const;
    std::string Text() const;

    // Starts a game of four in its sixth round. The tables must be loaded.
    void StartGame() const;
    // For a panel or one of its states; none for a panel that is opened without a parameter.
    std::shared_ptr<PanelParam> For(const std::string& state) const;
    // The panel's own name comes first.
    static std::vector<std::string> StatesOf(const std::string& panel);
    static std::string PanelOf(const std::string& state) { return state.substr(0, state.find(':')); }
};

}  // namespace Zantor
