// A game in full swing, and what each panel can be opened with in it: for looking at panels and for trying
// them all. A panel that is opened with something gets its line in the table of PanelSamples.cpp.
#pragma once
#include <map>
#include <memory>
#include <string>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct CardItem;
struct PlayerData;
struct PlotData;

// What a sample is about. Each can be set by its name.
struct PanelSample {
    int role = 1, other = 2;  // role ids: who is in turn, and whom it concerns
    int plot = 5;
    int card = 16;
    int count = 1200;  // money
    std::string text;  // empty: one that fits

    bool Set(const std::string& name, const std::string& value);  // false for an unknown name

    std::shared_ptr<PlayerData> Player() const;
    std::shared_ptr<PlayerData> Other() const;
    std::shared_ptr<PlotData> Plot() const;
    const CardItem* Card() const;
    std::string Text() const;

    // Starts a game of four in its sixth round. The tables must be loaded.
    void StartGame() const;
    // None for a panel that is opened without a parameter.
    std::shared_ptr<PanelParam> For(const std::string& panel) const;
};

}  // namespace Zantor
