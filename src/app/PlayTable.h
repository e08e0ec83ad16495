// The simulated board that the app talks to in place of a real one, and the window in which a person plays on
// it. Commands are taken from a script and from standard input, too.
#pragma once
#include <memory>
#include <string>

#include "simulator/Simulator.h"
#include "simulator/window/TableWindow.h"

namespace Zantor {

class PlayTable {
public:
    explicit PlayTable(simulator::Simulator& simulator);  // its board is as the last run left it
    ~PlayTable();

    // Both controllers of the board run this version; false when it is none.
    bool SetFirmware(const std::string& version);
    void UseInstaller();  // the phone installs packages, as Android does

    std::string Play(const std::string& scriptFile);  // what is wrong with it, or nothing

    // Once the app's texts are there: the table follows its language.
    void Open(engine::Window::Kind kind);
    engine::Window* GetWindow() { return window_ ? &window_->GetWindow() : nullptr; }

    // In every frame: the pieces of a saved game stand where they were left, once there is a menu to go on
    // from. Their first move would be missed if they had not been heard standing.
    void SetOutSavedGame();
    // In every frame: begins a game for so many people and bots when one is to be chosen, without the screens
    // that set one up, or goes on with the saved one of as many. Whoever plays again, or wants a new game
    // from the menu, does so without them, too; bots that were chosen there take the place of people.
    void KeepPlaying(int people, int bots);
    void ReadCommands();  // what was typed since the last call

private:
    simulator::Simulator& simulator_;
    std::unique_ptr<simulator::TableWindow> window_;
    int languageListener_ = 0;
    std::string typed_;
    bool typing_ = true;  // until the end of the input
    bool isSetOut_ = false;
    bool hasBegun_ = false;
};

}  // namespace Zantor
