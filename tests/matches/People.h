// The people round the simulated table. They see what screen and board show and answer as people do: mostly
// right, but also late, twice, with the wrong thing, or when nobody asked. What they do follows from a seed.
#pragma once
#include <string>
#include <vector>

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "game/GameTypes.h"
#include "simulator/Simulator.h"

namespace Zantor {

class People {
public:
    People(simulator::Simulator& table, std::uint64_t seed) : table_(table), chance_(seed) {}

    // Who sets a game up: so many want to play, alone or with bots.
    int seats = 2;
    bool wantBots = false;
    // With so many in a hundred deeds something goes wrong, at the table or with its devices.
    int troublePercent = 4;
    // They play with the two dice that talk to the app by themselves.
    bool hasSmartDice = false;

    // Called in every frame; now and then somebody does something.
    void OnFrame();
    // Nobody does anything for so long.
    void HoldStill(double seconds);
    void GoOn();

    // Not while a die is silent, or was until lately.
    bool DiceTellAll() const { return engine::Clock::RealTime() > silentUntil_; }

    const std::vector<std::string>& Deeds() const { return deeds_; }  // with their times, the last ones last

private:
    void Act();
    void Answer(const std::string& panel);
    bool SetUp(const std::string& panel);
    void ChooseGame();
    void ChargePiece(int piece);
    void UseMenu();
    void ChargeDie();
    void ConfirmSmartDice();
    void ThrowOrUseCard();
    void MovePiece();
    void MakeTrouble();
    void TroubleSmartDice();
    void Do(const std::string& command, double after = 0);
    void Press(int button, double after = 0) { Do("button " + std::to_string(button), after); }
    bool Happens(int percent) { return chance_.Range(0, 100) < percent; }

    simulator::Simulator& table_;
    engine::RandomGenerator chance_;
    double nextAt_ = 0;
    int die_ = 0;  // the one to be charged next
    double smartDiceAt_ = 0, silentUntil_ = 0;
    std::vector<std::string> deeds_;
};

}  // namespace Zantor
