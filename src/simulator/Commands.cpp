/*
 * Turns lines of text into things that happen in the simulated world. Read splits a line into
 * Words and looks up the first in the table of commands; the function found there reads the others
 * and returns a Deed. RunCommand carries the Deed out at once, while PlayScript hands it to the
 * schedule. A Complaint thrown on the way ends in these two, which give it back as text. Deeds
 * keep references into the world, so it must outlive those still waiting.
 */
#include "simulator/Commands.h"

#include <array>
#include <charconv>
#include <functional>
#include <map>
#include <sstream>
#include <stdexcept>
#include <vector>

#include "simulator/Simulator.h"

namespace simulator {
namespace {

using Zantor::Protocol::ChargerStatus;

// A type of its own, so that only mistakes in the line become text; other exceptions pass through
// RunCommand and PlayScript.
struct Complaint : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// The position is the piece's number everywhere but in Swipe, which counts from 1.
constexpr const char* PieceNames[PieceCount] = {"frog", "duck", "octopus", "rabbit"};

// The words behind the command's name, read one after the other.
class Words {
public:
    // Splits at white space: several blanks count as one, and no word can contain any.
    explicit Words(const std::string& line) {
        std::istringstream in(line);
        for (std::string word; in >> word;) words_.push_back(word);
    }

    bool More() const { return next_ < words_.size(); }
    // Throws at the end of the line, so the readers built on Word needn't check for missing words
    // themselves.
    const std::string& Peek() const {
        if (!More()) throw Complaint("something is missing at the end");
        return words_[next_];
    }
    std::string Word() {
        std::string word = Peek();
        ++next_;
        return word;
    }
    // For words that may be left out: steps on only if the word is there, and at the end of the
    // line gives false instead of throwing.
    bool Take(std::string_view word) {
        bool is = More() && words_[next_] == word;
        next_ += is;
        return is;
    }

    // Both limits are allowed. The whole word must be used up, so "12x" is refused, and so is
    // "+3", as from_chars takes no plus sign.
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
        // Written as a negation so that "nan", which from_chars accepts, is refused too: it fails
        // both comparisons.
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
    // Leaves any other word unread for the next reader.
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
    // Gives back a copy, because the map is often a temporary of the caller's. Read looks up the
    // command itself with it too.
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

// A command first reads all of its words, and gives back what is to be done: what is wrong with the line is
// known before anything happens.
using Deed = std::function<void()>;

// 0 if no face is given, which can't be mistaken for one that was typed.
int Face(Words& words) {
    return words.More() ? words.Number(1, 6) : 0;
}

// Without a die the board is meant, and no word is used up: "lose 3" is about the board, "lose
// die1 3" about the first die.
Faults& FaultsOf(World& world, Words& words) {
    auto die = words.Die();
    return die ? world.table.smartDice[static_cast<std::size_t>(*die)].faults : world.table.board.faults;
}

// "throw die1 4" becomes ThrowOne(0, 4), "throw 3 5" becomes Throw(3, 5) and "throw" alone
// Throw(0, 0).
Deed Throw(Table& table, Words& words) {
    const auto die = words.Die();
    const int first = Face(words);
    if (die) return [&table, die, first] { table.ThrowOne(*die, first); };
    // The second face is read here, when the lambda is made, and not when it runs. Other commands
    // below read words in their captures in the same way.
    return [&table, first, second = Face(words)] { table.Throw(first, second); };
}

Deed Button(Table& table, Words& words) {
    int mask = 0;
    // One bit for each button: "button 1 3" gives 1 + 4 = 5. At least one number is required, and
    // repeating one changes nothing.
    do mask |= 1 << (words.Number(1, 3) - 1);
    while (words.More());
    return [&table, mask] { table.Press(mask); };
}

// A piece's name stands for its role, so "swipe duck" does the same as "swipe 2".
Deed Swipe(Table& table, Words& words) {
    for (int role = 1; role <= PieceCount; ++role)
        if (words.Take(PieceNames[role - 1])) return [&table, role] { table.Swipe(role); };
    return [&table, card = words.Number(0, 1 << 20)] { table.Swipe(card); };
}

Deed Charge(Table& table, Words& words) {
    // Has to be tried before Thing, which would complain that "none" is no piece.
    if (words.Take("none")) return [&table] { table.TakeOffCharger(); };
    const Device device = words.Thing();
    // A level left out is passed on as missing, not as 0.
    const auto level = words.More() ? std::optional(words.Number(0, 255)) : std::nullopt;
    return [&table, device, level] { table.Charge(device, level); };
}

Deed Battery(Table& table, Words& words) {
    const Device device = words.Thing();
    return [&table, device, level = words.Number(0, 255)] { table.SetBattery(device, level); };
}

// At most one die is silent afterwards: "silence die2" also ends the silence of the first. An
// empty optional equals no number, so "none", or no word at all, ends it for both.
Deed Silence(Table& table, Words& words) {
    const auto die = words.Take("none") ? std::nullopt : words.Die();
    return [&table, die] {
        for (int i = 0; i < DieCount; ++i) table.Silence(i, i == die);
    };
}

Deed BreakCharger(Table& table, Words& words) {
    const auto state = words.OneOf<ChargerStatus::State>({{"stall", ChargerStatus::STALLED},
                                                          {"short", ChargerStatus::SHORT_CIRCUIT},
                                                          {"ok", ChargerStatus::CONNECTED}});
    return [&table, state] { table.BreakCharger(state); };
}

Deed Refuse(World& world, Words& words) {
    // Must be asked before FaultsOf uses up the word. It decides which schema the names are looked
    // up in, as dice and board each have their own.
    const bool isDie = words.More() && words.Peek().starts_with("die");
    Faults& faults = FaultsOf(world, words);
    if (words.Take("none")) return [&faults] { faults.refused.clear(); };
    // The command is read before the status, since declarators are initialised from left to right.
    // "refuse DFU_WRITE" alone gives ERROR_FAIL.
    const std::string command = words.Word(), status = words.More() ? words.Word() : "ERROR_FAIL";
    // Generic because the two schemas have different enumerations. The last two parameters only
    // bring in the types and hold what the parsers find.
    const auto read = [&](auto commandParser, auto statusParser, auto commandNumber,
                          auto statusNumber) -> Deed {
        if (!commandParser(command, &commandNumber))
            throw Complaint("nobody knows the command \"" + command + "\"");
        if (!statusParser(status, &statusNumber))
            throw Complaint("nobody knows the status \"" + status + "\"");
        return [&faults, commandNumber, statusNumber] { faults.refused[commandNumber] = statusNumber; };
    };
    if (isDie)
        return read(Dice::Protocol::CmdID_Parse, Dice::Protocol::Status_Parse, Dice::Protocol::CmdID(),
                    Dice::Protocol::Status());
    return read(Zantor::Protocol::CmdID_Parse, Zantor::Protocol::Status_Parse, Zantor::Protocol::CmdID(),
                Zantor::Protocol::Status());
}

Zantor::Protocol::DeviceType BoardPart(Words& words) {
    return words.OneOf<Zantor::Protocol::DeviceType>(
        {{"main", Zantor::Protocol::MAIN}, {"rf", Zantor::Protocol::RFHOST}});
}

Deed Firmware(World& world, Words& words) {
    const auto part = BoardPart(words);
    const std::string version = words.Word();
    std::array<int, 4> numbers{};
    std::size_t count = 0;
    std::istringstream in(version);
    for (std::string number; std::getline(in, number, '.') && count < 4;)
        numbers[count++] = std::atoi(number.c_str());
    // "0.9.1" stops at a count of three and is refused.
    if (count != 4) throw Complaint("\"" + version + "\" should be four numbers with points");
    return [&world, part, numbers] {
        world.table.board.SetFirmware(part, numbers[0], numbers[1], numbers[2], numbers[3]);
    };
}

Deed Mac(World& world, Words& words) {
    const auto part = BoardPart(words);
    const std::string mac = words.Word();
    // An empty address can't be typed as a word, so "none" stands for it.
    return [&world, part, mac] { world.table.board.Part(part).mac = mac == "none" ? "" : mac; };
}

Deed Forget(World& world, Words& words) {
    const auto part = BoardPart(words);
    // The limit of 4194304 bytes is as much as the largest image the board accepts, so a whole one
    // can be forgotten.
    return [&world, part, bytes = words.Number(0, 1 << 22)] {
        world.table.board.Forget(part, static_cast<std::size_t>(bytes));
    };
}

// Restarts nothing itself: it marks the controller, and the mark is used up by its next update,
// "late" when DFU_EXECUTE is answered and "old" when the restart begins.
Deed Restart(World& world, Words& words) {
    const auto part = BoardPart(words);
    const auto fault = words.OneOf<bool Controller::*>(
        {{"old", &Controller::keepsOldFirmware}, {"late", &Controller::confirmsLate}});
    return [&world, part, fault] { world.table.board.Part(part).*fault = true; };
}

Deed Cut(World& world, Words& words) {
    const auto die = words.Die();
    // Only there to read well; "cut die1" does the same. "board" in Exchange and "error" in Scan
    // can be left out too.
    words.Take("link");
    return [&world, die] { world.phone.CutLinks(die); };
}

Deed Exchange(World& world, Words& words) {
    words.Take("board");
    return [&world] { world.phone.ExchangeBoard(); };
}

Deed Lose(World& world, Words& words) {
    Faults& faults = FaultsOf(world, words);
    // Sets the count instead of adding to it, so "lose 0" ends the fault.
    return [&faults, answers = words.Number(0, 1000)] { faults.lostAnswers = answers; };
}

Deed Delay(World& world, Words& words) {
    Faults& faults = FaultsOf(world, words);
    // For the board this comes on top of its usual time: 0.5 makes an answer leave after 0.515
    // seconds.
    return [&faults, seconds = words.Seconds()] { faults.delay = seconds; };
}

Deed Bluetooth(World& world, Words& words) {
    return [&world, on = words.OnOff()] { world.phone.SetEnabled(on); };
}

Deed Scan(World& world, Words& words) {
    words.Take("error");
    return [&world] { world.phone.FailScan(2, "scanning failed"); };
}

Deed Permission(World& world, Words& words) {
    // Without "install" the other permission is set: "permission deny" and "permission install
    // deny" are independent.
    const bool installs = words.Take("install");
    const auto answer = words.OneOf<Phone::Permission>({{"granted", Phone::Permission::Granted},
                                                        {"ask", Phone::Permission::Asks},
                                                        {"deny", Phone::Permission::Denied},
                                                        {"never", Phone::Permission::DeniedForGood}});
    return [&world, answer, installs] {
        (installs ? world.phone.installPermission : world.phone.permission) = answer;
    };
}

// The board, or one of the smart dice: within reach or not.
template <int Die>
Deed Reach(World& world, Words& words) {
    // The table of commands holds plain function pointers, which can't carry a value, so the die
    // is a template argument; -1 is the board.
    return [&world, on = words.OnOff()] {
        const auto die = Die < 0 ? std::nullopt : std::optional(Die);
        (die ? world.table.smartDice[static_cast<std::size_t>(*die)].faults : world.table.board.faults)
            .unreachable = !on;
        // Comes after the fault is set, so whatever reacts to the cut already finds the thing out
        // of reach. "on" restores no link by itself.
        if (!on) world.phone.CutLinks(die);
    };
}

// What is done to a piece, and to a piece and a square.
template <void (Table::*Do)(int)>
Deed WithPiece(World& world, Words& words) {
    return [&table = world.table, piece = words.Piece()] { (table.*Do)(piece); };
}
template <void (Table::*Do)(int, int)>
Deed WithSquare(World& world, Words& words) {
    // The piece stands before the square in the line, as in "move frog 2", and so is read first.
    const int piece = words.Piece();
    return [&table = world.table, piece, square = words.Number(0, SquareCount - 1)] {
        (table.*Do)(piece, square);
    };
}

// Fits functions that need only the table to the signature that the commands share.
template <Deed (*Read)(Table&, Words&)>
Deed AtTable(World& world, Words& words) {
    return Read(world.table, words);
}

// A new command needs an entry here and a function that reads all its words before it returns.
const std::map<std::string, Deed (*)(World&, Words&)> commands = {
    {"throw", AtTable<Throw>},
    {"button", AtTable<Button>},
    {"overflow", [](World& world, Words&) -> Deed { return [&world] { world.table.OverflowButtons(); }; }},
    {"swipe", AtTable<Swipe>},
    {"charge", AtTable<Charge>},
    {"charger", AtTable<BreakCharger>},
    {"battery", AtTable<Battery>},
    {"silence", AtTable<Silence>},
    {"move", WithSquare<&Table::Move>},
    {"put", WithSquare<&Table::PutDown>},
    {"stand", WithSquare<&Table::Stand>},
    {"lift", WithPiece<&Table::Lift>},
    {"away", WithPiece<&Table::PutAway>},
    {"jolt", WithPiece<&Table::JoltWithNextLift>},
    {"refuse", Refuse},
    {"firmware", Firmware},
    {"mac", Mac},
    {"forget", Forget},
    {"restart", Restart},
    {"cut", Cut},
    {"exchange", Exchange},
    {"lose", Lose},
    {"delay", Delay},
    {"bluetooth", Bluetooth},
    {"scan", Scan},
    {"permission", Permission},
    {"board", Reach<-1>},
    {"die1", Reach<0>},
    {"die2", Reach<1>},
};

// The Words end with this call, so a Deed must hold copies of what it read and no reference to
// them.
Deed Read(World& world, const std::string& line) {
    Words words(line);
    // An empty line or one that begins with # gives a Deed that does nothing, so scripts may
    // contain notes.
    if (!words.More() || words.Peek().starts_with('#')) return [] {};
    Deed deed = words.OneOf(commands)(world, words);
    // Checked before the Deed is given back, so "lift frog 3" lifts nothing.
    if (words.More()) throw Complaint("\"" + words.Word() + "\" is too much");
    return deed;
}

}  // namespace

// An empty text means that the command was carried out.
std::string RunCommand(World& world, const std::string& line) {
    try {
        Read(world, line)();
        return {};
    } catch (const Complaint& complaint) {
        return complaint.what();
    }
}

// Times count from this call, not from the line before, and a line without one takes over the
// last. With "2 throw", "button 1" and "5 lift frog", the first two happen at 2 seconds and the
// third at 5.
std::string PlayScript(World& world, const std::string& script) {
    std::istringstream in(script);
    std::string complaints;
    double time = 0;
    for (std::string line; std::getline(in, line);) {
        std::istringstream start(line);
        std::string command = line;
        // If the line begins with no number, the command stays the whole line; otherwise it is
        // what follows the number.
        if (double given; start >> given) {
            time = given;
            std::getline(start, command);
        }
        try {
            world.schedule.After(time, Read(world, command));
        } catch (const Complaint& complaint) {
            // A bad line is left out and the others are still planned. Its time, if it had one,
            // holds for the lines after it.
            complaints += line + ": " + complaint.what() + "\n";
        }
    }
    return complaints;
}

}  // namespace simulator
