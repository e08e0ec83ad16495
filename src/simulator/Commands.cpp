#include "simulator/Commands.h"

#include <charconv>
#include <map>
#include <sstream>
#include <stdexcept>
#include <vector>

#include "engine/core/Log.h"
#include "simulator/Simulator.h"

namespace simulator {
namespace {

using Zantor::Protocol::ChargerStatus;

struct Complaint : std::runtime_error {
    using std::runtime_error::runtime_error;
};

constexpr const char* PieceNames[PieceCount] = {"frog", "duck", "octopus", "rabbit"};

// The words behind the command's name, read one after the other.
class Words {
public:
    explicit Words(const std::string& line) {
        std::istringstream in(line);
        for (std::string word; in >> word;) words_.push_back(word);
    }

    bool More() const { return next_ < words_.size(); }
    const std::string& Peek() const {
        if (!More()) throw Complaint("something is missing at the end");
        return words_[next_];
    }
    std::string Word() {
        std::string word = Peek();
        ++next_;
        return word;
    }
    bool Take(std::string_view word) {
        bool is = More() && words_[next_] == word;
        next_ += is;
        return is;
    }

    int Number(int least, int most) {
        std::string word = Word();
        int number = 0;
        auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
        if (error != std::errc() || end != word.data() + word.size() || number < least || number > most)
            throw Complaint("\"" + word + "\" should be a number from " + std::to_string(least) + " to " +
                            std::to_string(most));
        return number;
    }
    double Seconds() {
        std::string word = Word();
        double seconds = 0;
        auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), seconds);
        if (error != std::errc() || end != word.data() + word.size() || !(seconds >= 0 && seconds < 1e6))
            throw Complaint("\"" + word + "\" should be seconds");
        return seconds;
    }

    int Piece() {
        std::string word = Word();
        for (int i = 0; i < PieceCount; ++i)
            if (word == PieceNames[i]) return i;
        throw Complaint("\"" + word + "\" is no piece");
    }
    std::optional<int> Die() {
        if (Take("die1")) return 0;
        if (Take("die2")) return 1;
        return {};
    }
    Device Thing() {
        if (auto die = Die()) return {Device::Die, *die};
        return {Device::Piece, Piece()};
    }
    bool OnOff() {
        std::string word = Word();
        if (word != "on" && word != "off") throw Complaint("\"" + word + "\" should be on or off");
        return word == "on";
    }
    template <class Value>
    Value OneOf(const std::map<std::string, Value>& values) {
        std::string word = Word();
        auto found = values.find(word);
        if (found == values.end()) throw Complaint("nobody knows \"" + word + "\" here");
        return found->second;
    }

private:
    std::vector<std::string> words_;
    std::size_t next_ = 0;
};

int Face(Words& words) {
    return words.More() ? words.Number(1, 6) : 0;
}

Faults& FaultsOf(World& world, Words& words) {
    auto die = words.Die();
    return die ? world.table.smartDice[static_cast<std::size_t>(*die)].faults : world.table.board.faults;
}

void Throw(World& world, Words& words) {
    if (auto die = words.Die()) return world.table.ThrowOne(*die, Face(words));
    int first = Face(words);
    world.table.Throw(first, Face(words));
}

void Button(World& world, Words& words) {
    int mask = 0;
    do mask |= 1 << (words.Number(1, 3) - 1);
    while (words.More());
    world.table.Press(mask);
}

void Swipe(World& world, Words& words) {
    for (int role = 1; role <= PieceCount; ++role)
        if (words.Take(PieceNames[role - 1])) return world.table.Swipe(role);
    world.table.Swipe(words.Number(0, 1 << 20));
}

void Charge(World& world, Words& words) {
    if (words.Take("none")) return world.table.TakeOffCharger();
    Device device = words.Thing();
    world.table.Charge(device, words.More() ? std::optional(words.Number(0, 255)) : std::nullopt);
}

void Refuse(World& world, Words& words) {
    bool isDie = words.More() && words.Peek().starts_with("die");
    Faults& faults = FaultsOf(world, words);
    if (words.Take("none")) return faults.refused.clear();
    std::string command = words.Word(), status = words.More() ? words.Word() : "ERROR_FAIL";
    auto read = [&](auto commandParser, auto statusParser, auto commandNumber, auto statusNumber) {
        if (!commandParser(command, &commandNumber))
            throw Complaint("nobody knows the command \"" + command + "\"");
        if (!statusParser(status, &statusNumber))
            throw Complaint("nobody knows the status \"" + status + "\"");
        faults.refused[commandNumber] = statusNumber;
    };
    if (isDie)
        read(Dice::Protocol::CmdID_Parse, Dice::Protocol::Status_Parse, Dice::Protocol::CmdID(),
             Dice::Protocol::Status());
    else
        read(Zantor::Protocol::CmdID_Parse, Zantor::Protocol::Status_Parse, Zantor::Protocol::CmdID(),
             Zantor::Protocol::Status());
}

void Firmware(World& world, Words& words) {
    auto part = words.OneOf<Zantor::Protocol::DeviceType>(
        {{"main", Zantor::Protocol::MAIN}, {"rf", Zantor::Protocol::RFHOST}});
    std::string version = words.Word();
    int numbers[4] = {}, count = 0;
    std::istringstream in(version);
    for (std::string number; std::getline(in, number, '.') && count < 4;)
        numbers[count++] = std::atoi(number.c_str());
    if (count != 4) throw Complaint("\"" + version + "\" should be four numbers with points");
    world.table.board.SetFirmware(part, numbers[0], numbers[1], numbers[2], numbers[3]);
}

void Reach(World& world, std::optional<int> die, bool on) {
    (die ? world.table.smartDice[static_cast<std::size_t>(*die)].faults : world.table.board.faults)
        .unreachable = !on;
    if (!on) world.phone.CutLinks(die);
}

const std::map<std::string, void (*)(World&, Words&)> commands = {
    {"throw", Throw},
    {"button", Button},
    {"swipe", Swipe},
    {"charge", Charge},
    {"refuse", Refuse},
    {"firmware", Firmware},
    {"move",
     [](World& world, Words& words) {
         int piece = words.Piece();
         world.table.Move(piece, words.Number(0, SquareCount - 1));
     }},
    {"put",
     [](World& world, Words& words) {
         int piece = words.Piece();
         world.table.PutDown(piece, words.Number(0, SquareCount - 1));
     }},
    {"stand",
     [](World& world, Words& words) {
         int piece = words.Piece();
         world.table.Stand(piece, words.Number(0, SquareCount - 1));
     }},
    {"lift", [](World& world, Words& words) { world.table.Lift(words.Piece()); }},
    {"away", [](World& world, Words& words) { world.table.PutAway(words.Piece()); }},
    {"jolt", [](World& world, Words& words) { world.table.JoltWithNextLift(words.Piece()); }},
    {"overflow", [](World& world, Words&) { world.table.OverflowButtons(); }},
    {"battery",
     [](World& world, Words& words) {
         Device device = words.Thing();
         world.table.SetBattery(device, words.Number(0, 255));
     }},
    {"silence",
     [](World& world, Words& words) {
         auto die = words.Take("none") ? std::nullopt : words.Die();
         for (int i = 0; i < DieCount; ++i) world.table.Silence(i, i == die);
     }},
    {"charger",
     [](World& world, Words& words) {
         world.table.BreakCharger(words.OneOf<ChargerStatus::State>({{"stall", ChargerStatus::STALLED},
                                                                     {"short", ChargerStatus::SHORT_CIRCUIT},
                                                                     {"ok", ChargerStatus::CONNECTED}}));
     }},
    {"cut",
     [](World& world, Words& words) {
         auto die = words.Die();
         words.Take("link");
         world.phone.CutLinks(die);
     }},
    {"lose",
     [](World& world, Words& words) {
         Faults& faults = FaultsOf(world, words);
         faults.lostAnswers = words.Number(0, 1000);
     }},
    {"delay",
     [](World& world, Words& words) {
         Faults& faults = FaultsOf(world, words);
         faults.delay = words.Seconds();
     }},
    {"bluetooth", [](World& world, Words& words) { world.phone.SetEnabled(words.OnOff()); }},
    {"scan",
     [](World& world, Words& words) {
         words.Take("error");
         world.phone.FailScan(2, "scanning failed");
     }},
    {"permission",
     [](World& world, Words& words) {
         world.phone.permission =
             words.OneOf<Phone::Permission>({{"granted", Phone::Permission::Granted},
                                             {"ask", Phone::Permission::Asks},
                                             {"deny", Phone::Permission::Denied},
                                             {"never", Phone::Permission::DeniedForGood}});
     }},
    {"board", [](World& world, Words& words) { Reach(world, {}, words.OnOff()); }},
    {"die1", [](World& world, Words& words) { Reach(world, 0, words.OnOff()); }},
    {"die2", [](World& world, Words& words) { Reach(world, 1, words.OnOff()); }},
};

}  // namespace

std::string RunCommand(World& world, const std::string& line) {
    Words words(line);
    if (!words.More() || words.Peek().starts_with('#')) return {};
    try {
        words.OneOf(commands)(world, words);
        return words.More() ? "\"" + words.Word() + "\" is too much" : "";
    } catch (const Complaint& complaint) {
        return complaint.what();
    }
}

void PlayScript(World& world, const std::string& script) {
    std::istringstream in(script);
    double time = 0;
    for (std::string line; std::getline(in, line);) {
        std::istringstream start(line);
        if (double given; start >> given) {
            time = given;
            std::getline(start, line);
        }
        world.schedule.After(time, [&world, line] {
            if (std::string complaint = RunCommand(world, line); !complaint.empty())
                engine::LogWarning("[Table] {0}: {1}", line, complaint);
        });
    }
}

}  // namespace simulator
