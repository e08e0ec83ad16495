// What bots reckon with: the board as it stands, and what chance and the rules make of it. The model only
// reads the game; to try something, a bot changes a Board of its own.
//
// The board, and what costs most to work out from it, is taken once a frame: what changes later in the same
// frame is seen after Invalidate. References into the model hold until then.
//
// Values are worth that much money. Where no cash is given, the player's own counts. Squares may be any
// number: they are brought onto the board.
#pragma once
#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "game/GameTypes.h"
#include "game/model/Ring.h"

namespace Zantor {

struct PlayerData;
struct PlotData;
struct PlotItem;
class GameControlMgr;

class BotModel {
public:
    using Player = std::shared_ptr<PlayerData>;
    using Players = std::vector<Player>;
    using Squares = std::vector<int>;
    using Cash = std::optional<float>;

    static constexpr int Count = Ring::Count;  // squares
    using PerSquare = std::array<float, Count>;

    // Who owns what, by role id, and how high it is.
    struct Board {
        std::array<int, Count> owner{}, level{};
    };

    // Where a move ends, and what counts on the way.
    struct Landing {
        int square = 0;
        int forwardSteps = 0;
        bool passedStart = false;
    };

    // The way ahead of a piece: the first block on it ends every longer walk.
    struct Way {
        int block = 0;  // steps to it; more than any walk has when the way is free
        bool Stops(int steps) const { return steps >= block; }
        int Walk(int steps) const { return steps < block ? steps : block; }
        bool Reaches(int steps) const { return steps <= block; }
    };

    // What a roll of the dice gives: a card in force may change it.
    enum class DiceMode { Normal, Inertia, Choose, Double, Sprint };

    // What a duck's trap takes from who steps on it.
    struct Fee {
        float average = 0, max = 0;
    };

    // --- The board
    static void Invalidate();
    static const Board& Current();
    static int Norm(int square) { return Ring::Wrap(square); }
    static int StepFrom(int from, int steps, bool clockwise) { return Ring::Step(from, steps, clockwise); }
    static int ForwardDistance(int from, int to, bool clockwise) {
        return Ring::Distance(from, to, clockwise);
    }
    static bool PassesStart(int from, int steps, bool clockwise) {
        return clockwise && steps > 0 && steps >= Count - Norm(from);
    }
    static Landing Land(int from, int steps, bool clockwise) {
        return {StepFrom(from, steps, clockwise), clockwise ? steps : 0, PassesStart(from, steps, clockwise)};
    }

    static const std::shared_ptr<PlotData>& Plot(int square);
    static const PlotItem* Config(int square);
    static bool IsStreet(int square);  // can be bought and raised
    static int Country(int square);
    static bool IsSpecial(int square);
    static const Squares& StreetOf(int country);
    static const Squares& NormalCountries();
    static int OwnedInStreet(const Board& board, int country, int roleId);
    static bool CompletesStreet(const Board& board, int square, int roleId);
    // Whoever completes an ordinary street has all of it rise.
    static void Take(Board& board, int square, int roleId);

    static bool Blocks(const Player& mover, int square);
    static Way WayFrom(const Player& mover, int from, bool clockwise, int ignoredBlock = -1);

    // --- Players
    static bool Clockwise(const Player& player);
    static bool IsResting(const Player& player);
    static bool HasShield(const Player& player);
    static int HandCount(const Player& player);  // without the ultimate card
    static int FreeSlots(const Player& player);
    static int RetainedCount(const Player& player, int cardId);
    static Players Others(const Player& me);
    static Player ByRole(int roleId);

    // While it lives, one copy of the card counts as spent.
    class Planning {
    public:
        explicit Planning(int cardId) : before_(std::exchange(PlanningConsumedCard, cardId)) {}
        ~Planning() { PlanningConsumedCard = before_; }
        Planning(const Planning&) = delete;

    private:
        int before_;
    };

    // --- Money, rent and safety
    static int Rent(const Board& board, int square);
    static bool CanCollectRent(const Player& owner);
    // For landing there, to one receiver or (0) to everybody.
    static int RentToPay(const Player& payer, const Board& board, int square, int receiver = 0);
    static Fee DuckFee(const Player& payer, int square);
    static int PublicTreasureCash(int square);
    static float ExpectedRentTo(const Player& me,
                                const Player& target);  // by the next roll; none: to anybody
    static float SafetyLine(const Player& player);      // the cash that he had better keep
    static float GainValue(const Player& player, float amount, Cash cash = {});
    static float LossValue(const Player& player, float amount, Cash cash = {});
    static bool CanAfford(const Player& player, int cost, float reserveRatio, Cash cash = {});
    static float BuyReserveRatio(const Board& board, int square, int roleId);
    static float PassiveChance(const Player& player);
    static bool HasSkillCard(const Player& player);
    static float ChargeValue(const Player& player, int points);

    // --- Dice, and what it is worth to stop somewhere
    static DiceMode CurrentMode(const Player& player);
    static const PerSquare& LandingDistribution(const Player& player);
    static float UnclaimedProbability(const Player& me, int square);
    static float NextTurnHitChance(const Player& player, int from, int target, bool clockwise);
    // Of a roll: the average value of where it ends, with or without the look at the turn after it.
    struct Roll {
        bool route = false;
        std::optional<DiceMode> mode;   // in place of the player's own
        std::optional<bool> clockwise;  // likewise
        int ignoredBlock = -1;
    };
    static float DiceExpectation(const Player& player, const Roll& roll);
    static float Immediate(const Player& player, const Landing& landing, const Board& board = Current(),
                           Cash cash = {});
    static float Route(const Player& player, const Landing& landing, const Board& board = Current());
    static float DirectRoute(const Player& player, int square);  // for being put there

    // --- Streets
    static const PerSquare& Traffic(const Player& me);  // the others' next stops
    static float SelfHitChance(const Player& me, int square);
    static float StreetScore(const Player& me, const Board& board, int country);
    static float BaseUpgradeGain(const Board& board, int square, int levels);
    static float SpecialPlotBonus(const Player& me, const Board& board, int square, bool forUpgradeCard);
    static float UpgradeGain(const Player& me, const Board& board, int square);
    static float DowngradeGain(const Player& me, const Board& board, int square);
    static float ForceBuyScore(const Player& me, const Board& board, int square, Cash cash = {});

private:
    // One frame of the game. What belongs to a player is kept by his role id.
    struct Snapshot {
        Snapshot();

        std::uint64_t frame;
        Board board;
        std::array<std::shared_ptr<PlotData>, Count> plots;
        std::array<const PlotItem*, Count> configs{};
        std::array<bool, Count> isStreet{};
        std::map<int, Squares> streets;
        Squares normalCountries;
        std::map<int, float> safety;
        std::map<int, PerSquare> traffic, landing;
    };
    static Snapshot& Now();
    static GameControlMgr& Game();
    static float NextTurnStreetChance(const Player& player, int square, const Board& board, float cash);

    static inline int PlanningConsumedCard = 0;
};

}  // namespace Zantor
