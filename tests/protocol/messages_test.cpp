// What holds for every message, shown on a few of them.
#include "protocol/Messages.h"

#include <google/protobuf/unknown_field_set.h>

#include <random>

#include "protocol/board/Zantor.pb.h"
#include "protocol/dice/dice.pb.h"
#include "WorkedBytes.h"

namespace board = Zantor::Protocol;
namespace dice = Dice::Protocol;
using board::Equal;
using board::ToText;
using board::ValueName;

// Checks encoding, parsing, comparing, hashing and naming with the same rules for both schemas.
// The first test takes its rows from the tables of the board and the dice tests, so these must be
// linked into the same program to be run. The tests after it use short hex texts for what a round
// trip can't show, such as merged, damaged or unknown input. At the end RandomMessages builds
// pairs of each top-level message type, to hold Equal and Hash against each other.
TEST_P(WorkedBytesTest, EncodesAndParses) {
    const WorkedBytes& worked = GetParam();
    EXPECT_EQ(ToHex(worked.message->SerializeAsString()), worked.hex);

    // New makes an empty message of the same concrete type, which belongs to the caller.
    std::unique_ptr<google::protobuf::Message> parsed(worked.message->New());
    ASSERT_TRUE(parsed->ParseFromString(FromHex(worked.hex)));
    EXPECT_TRUE(Equal(*parsed, *worked.message)) << ToText(*parsed);
}

// Accepted bytes need not come back unchanged. Two pieces of one report merge into one of length
// 4, while a report followed by a power status, both in one oneof, leaves just the latter. 15 is
// field 2 as fixed 32 bits where a plain number is expected, so it is kept as unknown rather than
// refused.
TEST(Messages, ReadsWhatItWouldWriteDifferently) {
    struct {
        const char* what;
        const char* read;
        const char* written;
    } cases[] = {
        {"one report in two pieces is merged", "1A 02 08 01 1A 02 10 04", "1A 04 08 01 10 04"},
        {"the later member wins", "1A 02 08 01 22 02 28 57", "22 02 28 57"},
        {"a known number of another kind is kept as it is", "08 01 15 00 00 00 00", "08 01 15 00 00 00 00"},
        {"an unknown command is kept as its number", "10 09", "10 09"},
        {"unknown fields go last", "78 05 08 02", "08 02 78 05"},
        {"the last of two numbers counts", "08 01 08 02", "08 02"},
    };
    for (auto& c : cases)
        EXPECT_EQ(ToHex(Parse<dice::Notification>(c.read).SerializeAsString()), c.written) << c.what;

    // The list arrives as single elements, each with its tag 0D, and leaves packed under one
    // length. Readers must take both forms.
    EXPECT_EQ(ToHex(Parse<dice::LedCtrlRequest>("0D 40 40 40 FF 0D 00 00 00 FF").SerializeAsString()),
              "0A 08 40 40 40 FF 00 00 00 FF");
}

TEST(Messages, RefusesDamagedBytes) {
    for (const char* damaged : {
             "08",                                   // a number cut short
             "1A 05 08 01",                          // a length beyond the end
             "00",                                   // field number 0
             "0C",                                   // the end of a group that never began
             "1A 01 0C",                             // the same inside a member
             "08 FF FF FF FF FF FF FF FF FF FF 01",  // a number longer than ten bytes
         }) {
        dice::Notification message;
        EXPECT_FALSE(message.ParseFromString(FromHex(damaged))) << damaged;
    }
    // Three bytes can't hold a whole number of four-byte lights.
    dice::LedCtrlRequest lights;
    EXPECT_FALSE(lights.ParseFromString(FromHex("0A 03 40 40 40")));
}

// A die whose name lost half a character must not be refused for it.
TEST(Messages, BadCharactersInATextLoseNothing) {
    // E4 opens a character of three bytes, but 42 can't continue it. The message keeps the bytes
    // as they came; only the text form puts a replacement character in.
    auto info = Parse<dice::DeviceInfoResponse>("0A 03 41 E4 42 18 02");
    // Split in two, because B is a hex digit and would be read as part of the escape.
    EXPECT_EQ(info.name(),
              "A\xE4"
              "B");
    EXPECT_EQ(ToText(info), "{ \"name\": \"A\uFFFDB\", \"revision\": 2 }");
}

TEST(Messages, TextForm) {
    dice::Notification report =
        Parse<dice::Notification>("08 0C 1A 0E 08 03 10 04 18 B6 07 20 01 28 B0 09 30 02");
    EXPECT_EQ(ToText(report),
              "{ \"id\": 12, \"diceReport\": { \"status\": \"RESULT\", \"face\": 4, \"faceConfidence\": 950, "
              "\"rolled\": true, \"duration\": 1200, \"faceChangeCount\": 2 } }");
    // A command without a name appears as its number, and an empty report still appears because it
    // is present.
    EXPECT_EQ(ToText(Parse<dice::Notification>("10 09 1A 00")), "{ \"cmd\": 9, \"diceReport\": { } }");
    EXPECT_EQ(ToText(Parse<dice::DockState>("38 00")), "{ \"closeAgeMs\": 0 }");
    EXPECT_EQ(ToText(Parse<dice::DebugAnimStartRequest>("0A 04 AA BB CC DD")), "{ \"blob\": \"qrvM3Q==\" }");
    EXPECT_EQ(ToText(Parse<board::LedCtrlRequest>("0A 08 01 00 00 00 02 00 00 00")),
              "{ \"leds\": [ 1, 2 ] }");
}

// Presence counts for a member message but not for an optional number: 38 00 equals nothing at
// all, 2A 00 does not. Unknown fields count too.
TEST(Messages, EqualMessages) {
    struct {
        const char* a;
        const char* b;
        bool equal;
    } cases[] = {
        {"08 01", "08 01", true}, {"38 00", "", true},   // an optional 0 and none
        {"38 01", "", false},     {"2A 00", "", false},  // an empty battery and none
        {"78 05", "", false},                            // something unknown
    };
    for (auto& c : cases)
        EXPECT_EQ(Equal(Parse<dice::DockState>(c.a), Parse<dice::DockState>(c.b)), c.equal)
            << c.a << " / " << c.b;
    // Both are empty and would encode to the same bytes, but their types differ.
    EXPECT_FALSE(Equal(dice::DockState(), dice::BatteryInfo()));
}

// Makes messages of any type, and says the same or something else in their place.
class RandomMessages {
public:
    using Field = google::protobuf::FieldDescriptor;
    using Message = google::protobuf::Message;

    // Gives 0 to count - 1; count must be above 0.
    int Draw(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }

    // Visits each field up to twice. A repeated field gains an element each time, a single one is
    // overwritten or filled further, and within a oneof the last member touched remains. Depth
    // ends the descent: at 0 member messages are left out.
    void Fill(Message& message, int depth = 3) {
        ForEachField(message, [&](const Field* field) {
            const bool isMessage = field->cpp_type() == Field::CPPTYPE_MESSAGE;
            const auto* reflection = message.GetReflection();
            for (int i = Draw(3); i > 0; --i) {
                if (!isMessage)
                    Set(message, field, Draw(3));
                else if (depth > 0)
                    Fill(field->is_repeated() ? *reflection->AddMessage(&message, field)
                                              : *reflection->MutableMessage(&message, field),
                         depth - 1);
            }
        });
        auto& unknown = *message.GetReflection()->MutableUnknownFields(&message);
        // The numbers 1000 to 1002 must stay free in both schemas, or these would not be unknown.
        // One number may come up more than once.
        for (int i = Draw(4); i > 0; --i) unknown.AddVarint(1000 + Draw(3), static_cast<unsigned>(Draw(3)));
    }

    // Optional zeros appear and vanish, and unknown fields of another number change places.
    void SayOtherwise(Message& message) {
        const auto* reflection = message.GetReflection();
        ForEachField(message, [&](const Field* field) {
            if (field->cpp_type() == Field::CPPTYPE_MESSAGE) {
                // Absent members are skipped, since MutableMessage would create them, and an empty
                // member is not equal to none.
                if (!field->is_repeated() && reflection->HasField(message, field))
                    SayOtherwise(*reflection->MutableMessage(&message, field));
                for (int i = 0; field->is_repeated() && i < reflection->FieldSize(message, field); ++i)
                    SayOtherwise(*reflection->MutableRepeatedMessage(&message, field, i));
            } else if (field->has_optional_keyword()) {
                // An absent optional number becomes 0 and a 0 becomes absent; other values stay,
                // as changing them would change the meaning.
                if (!reflection->HasField(message, field))
                    Set(message, field, 0);
                else if (IsZero(message, field))
                    reflection->ClearField(&message, field);
            }
        });
        auto& unknown = *reflection->MutableUnknownFields(&message);
        google::protobuf::UnknownFieldSet moved;
        // Collects by number, in an order that differs from the sorted one. Entries of the same
        // number keep their order among themselves.
        for (int number : {1002, 1000, 1001})
            for (int i = 0; i < unknown.field_count(); ++i)
                if (unknown.field(i).number() == number) moved.AddField(unknown.field(i));
        unknown.Swap(&moved);
    }

private:
    template <class Action>
    void ForEachField(const Message& message, Action action) {
        for (int i = 0; i < message.GetDescriptor()->field_count(); ++i)
            action(message.GetDescriptor()->field(i));
    }

    static bool IsZero(const Message& message, const Field* field) {
        const auto* reflection = message.GetReflection();
        if (field->cpp_type() == Field::CPPTYPE_ENUM) return reflection->GetEnumValue(message, field) == 0;
        if (field->cpp_type() == Field::CPPTYPE_INT32) return reflection->GetInt32(message, field) == 0;
        // Reached for uint32 fields; an optional field of another kind needs its own branch above.
        return reflection->GetUInt32(message, field) == 0;
    }

    static void Set(Message& message, const Field* field, int value) {
        const auto* reflection = message.GetReflection();
        // Takes both accessors of a kind and calls the one that fits the field: Add appends to a
        // repeated field, Set replaces the value of a single one.
        const auto set = [&](auto single, auto repeated, auto typed) {
            field->is_repeated() ? (reflection->*repeated)(&message, field, typed)
                                 : (reflection->*single)(&message, field, typed);
        };
        using Reflection = google::protobuf::Reflection;
        switch (field->cpp_type()) {
            case Field::CPPTYPE_INT32:
                return set(&Reflection::SetInt32, &Reflection::AddInt32, value);
            case Field::CPPTYPE_UINT32:
                return set(&Reflection::SetUInt32, &Reflection::AddUInt32, static_cast<unsigned>(value));
            case Field::CPPTYPE_BOOL:
                return set(&Reflection::SetBool, &Reflection::AddBool, value > 0);
            case Field::CPPTYPE_ENUM:
                return set(&Reflection::SetEnumValue, &Reflection::AddEnumValue, value);
            default:
                // The value becomes a length here, so 0 gives the empty text, the default, as it
                // does for the other kinds.
                return set(&Reflection::SetString, &Reflection::AddString,
                           std::string(static_cast<std::size_t>(value), 'x'));
        }
    }

    // The fixed seed makes each run draw the same messages, so a failure can be repeated.
    std::mt19937 random_{1};
};

// On every message of both schemas.
TEST(Messages, EqualMessagesHaveEqualHashes) {
    RandomMessages random;
    int different = 0, sameHash = 0;
    for (const auto* file : {board::Request::descriptor()->file(), dice::Request::descriptor()->file()})
        for (int type = 0; type < file->message_type_count(); ++type) {
            const auto* prototype =
                google::protobuf::MessageFactory::generated_factory()->GetPrototype(file->message_type(type));
            for (int round = 0; round < 50; ++round) {
                const std::unique_ptr<google::protobuf::Message> one(prototype->New()),
                    same(prototype->New()), other(prototype->New());
                random.Fill(*one);
                same->CopyFrom(*one);
                // Same now differs in form alone, so Equal and Hash must both overlook it.
                random.SayOtherwise(*same);
                EXPECT_TRUE(Equal(*one, *same)) << ToText(*one) << " / " << ToText(*same);
                EXPECT_EQ(board::Hash(*one), board::Hash(*same)) << ToText(*one);
                random.Fill(*other);
                // Two random messages can be equal by chance, above all where a type has few
                // fields. They then fall under the rule for equal ones.
                if (Equal(*one, *other)) {
                    EXPECT_EQ(board::Hash(*one), board::Hash(*other)) << ToText(*one);
                } else {
                    ++different;
                    sameHash += board::Hash(*one) == board::Hash(*other);
                }
            }
        }
    // Makes sure that the hash comparison had enough unequal pairs to mean something. Hashes may
    // collide in principle, but with this seed none does, so a hash that overlooks a field would
    // probably show.
    EXPECT_GT(different, 1000);
    EXPECT_EQ(sameHash, 0);
}

TEST(Messages, NamesOfValues) {
    EXPECT_EQ(ValueName(dice::ERROR_UNSUPPORTED), "ErrorUnsupported");
    EXPECT_EQ(ValueName(dice::LED_POWER_CTRL), "LedPowerCtrl");
    EXPECT_EQ(ValueName(dice::LED_INDICATION_FIND), "Find");
    EXPECT_EQ(ValueName(dice::ANIM_BLEND_MAX), "Max");
    EXPECT_EQ(ValueName(dice::PLAYBACK_IDLE), "PlaybackIdle");
    EXPECT_EQ(ValueName(dice::PHY_0), "Phy0");
    EXPECT_EQ(ValueName(dice::DFU_TRANSPORT_PB_REQ_RSP), "PbReqRsp");
    EXPECT_EQ(ValueName(dice::FRAME_FORMAT_RGB888), "Rgb888");
    EXPECT_EQ(ValueName(board::DiceStatus::PRE_CAST), "PreCast");
    EXPECT_EQ(ValueName(board::OK), "Ok");
    // A number without a name in the enum is given as digits.
    EXPECT_EQ(ValueName(dice::Status(2)), "2");
}
