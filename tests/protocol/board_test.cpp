// The bytes that the board understands, written out. A change here is a change of the contract with the
// hardware.
#include "protocol/board/Zantor.pb.h"
#include "WorkedBytes.h"

using namespace Zantor::Protocol;

namespace {

// Fixes the exact bytes of the messages exchanged with the board, one table row for each. Small
// builders make the messages that occur more than once, and Make fills the rest in place. The
// table is handed to WorkedBytesTest, which encodes and parses each row. Two further tests cover
// what a row can't show: members that replace each other, and fields that the schema doesn't know.
Request LedRequest() {
    Request request;
    request.set_id(5 | NO_RESPONSE);
    request.set_cmd(LED_CTRL);
    request.mutable_led_ctrl();
    return request;
}

EffectSpec RedBreath() {
    EffectSpec effect;
    // A fixed 32-bit field, written low byte first: 43 00 00 20. The extras are fixed as well and
    // share one length, 08 for two of them.
    effect.set_param1(0x20000043);
    effect.add_extra(0x1EFF0000);
    effect.add_extra(1200);
    return effect;
}

DeviceInfo BoardPart(DeviceType type, const char* mac, int build) {
    DeviceInfo device;
    device.set_type(type);
    device.set_mac(mac);
    device.mutable_firmware_version()->set_minor(9);
    device.mutable_firmware_version()->set_build(build);
    return device;
}

// A tag is the field number times 8 plus the wire type: 1A is field 3 with a length, 08 is field 1
// with a plain number. Fields come out in the order of their numbers, whatever the order of the
// setters. A light is one fixed number, so 0x05FF0000 becomes 00 00 FF 05.
const WorkedBytes cases[] = {
    // Envelopes
    {"ask for the main controller", Make<Request>([](auto& m) {
         m.set_id(1), m.set_cmd(DEVICE_INFO), m.mutable_device_info()->set_type(MAIN);
     }),
     "08 01 10 01 1A 02 08 04"},
    {"ask for the charger: the payload is empty but there",
     Make<Request>([](auto& m) { m.set_cmd(DEVICE_INFO), m.mutable_device_info()->set_type(CHARGER); }),
     "10 01 1A 00"},
    {"query without a member", Make<Request>([](auto& m) { m.set_id(2), m.set_cmd(EFFECT_QUERY); }),
     "08 02 10 09"},
    {"no response wanted", LedRequest(), "08 85 01 10 02 22 00"},
    {"id 0 is not written", Make<Request>([](auto& m) { m.set_cmd(FACTORY_STATUS); }), "10 0E"},
    {"command 15 travels in member 14", Make<Request>([](auto& m) {
         // Command and member number differ here: 0F is command 15, but the tag 72 is 14 * 8 + 2.
         m.set_id(3), m.set_cmd(FACTORY_COMPLETE), m.mutable_factory_complete()->set_expected_mac("AA");
     }),
     "08 03 10 0F 72 04 0A 02 41 41"},
    {"no devices",
     Make<Response>([](auto& m) { m.set_id(1), m.set_cmd(DEVICE_INFO), m.mutable_device_info(); }),
     "08 01 10 01 22 00"},
    {"nothing at all", Notification(), ""},

    // Device information and reports
    {"a board part", BoardPart(MAIN, "A1", 12), "20 04 32 02 41 31 3A 04 10 09 20 0C"},
    {"both board parts", Make<Response>([](auto& m) {
         // Each part takes 12 bytes, plus tag and length 14, so the list is 28 bytes long, hex 1C.
         m.set_id(1), m.set_cmd(DEVICE_INFO);
         *m.mutable_device_info()->add_devices() = BoardPart(MAIN, "A1", 12);
         *m.mutable_device_info()->add_devices() = BoardPart(RFHOST, "B2", 3);
     }),
     "08 01 10 01 22 1C 0A 0C 20 04 32 02 41 31 3A 04 10 09 20 0C 0A 0C 20 03 32 02 42 32 3A 04 10 09 20 03"},
    {"a die came to rest", Make<DiceStatus>([](auto& m) {
         // 700 is 5 * 128 + 60. The low seven bits go first with the top bit set, BC, and then 05.
         m.set_id(1), m.set_status(DiceStatus::RESOLVED), m.set_face_confidence(700), m.set_roll_id(3);
     }),
     "08 01 18 04 28 BC 05 48 03"},
    {"a negative number takes ten bytes", Make<DiceStatus>([](auto& m) {
         // A negative int32 is widened to 64 bits before it is written; at seven bits a byte that
         // makes ten.
         m.set_status(DiceStatus::PRE_CAST), m.set_face_confidence(-1), m.set_roll_id(1);
     }),
     "18 01 28 FF FF FF FF FF FF FF FF FF 01 48 01"},
    {"a piece lifted", Make<PieceStatus>([](auto& m) {
         m.set_id(3), m.set_battery_level(55), m.set_status(1), m.set_max_magnitude(1200),
             m.set_min_magnitude(-5);
     }),
     "08 03 10 37 18 01 30 B0 09 38 FB FF FF FF FF FF FF FF FF 01"},

    // Lights and effects
    {"square 5 red", Make<LedCtrlRequest>([](auto& m) { m.add_leds(0x05FF0000), m.set_refresh(true); }),
     "0A 04 00 00 FF 05 10 01"},
    {"every light off", Make<LedCtrlRequest>([](auto& m) { m.add_leds(0xFF000000), m.set_refresh(true); }),
     "0A 04 00 00 00 FF 10 01"},
    {"a breath", RedBreath(), "15 43 00 00 20 1A 08 00 00 FF 1E B0 04 00 00"},
    {"a breath started", Make<Request>([](auto& m) {
         m.set_id(133), m.set_cmd(EFFECT_START), *m.mutable_effect_start()->add_effects() = RedBreath();
     }),
     "08 85 01 10 07 42 11 0A 0F 15 43 00 00 20 1A 08 00 00 FF 1E B0 04 00 00"},
    {"slot 0 is written inside the list", Make<EffectStopRequest>([](auto& m) {
         // Zeros are left out only as single fields. In a packed list each element is written, or
         // the later slots would move up.
         for (int slot = 0; slot < 10; ++slot) m.add_actor_ids(slot);
     }),
     "0A 0A 00 01 02 03 04 05 06 07 08 09"},

    // Buttons and charger
    {"buttons 1 and 3 together",
     Make<ButtonEvent>([](auto& m) { m.set_time(1000), m.set_state(ButtonMask(5)); }),
     "0D E8 03 00 00 10 05"},
    {"zeros that are present", Make<ChargerStatus>([](auto& m) {
         // These fields are optional, so a zero that was set is written: 10 00 and 18 00. In the
         // request for the charger above, the same zero type leaves no byte.
         m.set_state(ChargerStatus::CONNECTED), m.set_dev_type(CHARGER), m.set_dev_id(0);
     }),
     "08 02 10 00 18 00"},

    // Firmware
    {"state of a transfer", Make<DFUStatusRequest>([](auto& m) { m.set_dev_type(MAIN); }), "08 04"},
    {"run an image", Make<DFUExecuteRequest>([](auto& m) { m.set_dev_type(RFHOST); }), "08 03"},
    {"the first bytes carry no offset",
     Make<DFUWriteRequest>([](auto& m) { m.set_dev_type(MAIN), m.set_data("\x01\x02", 2); }),
     "08 04 22 02 01 02"},
    {"the next ones do", Make<DFUWriteRequest>([](auto& m) {
         m.set_dev_type(MAIN), m.set_offset(112), m.set_data("\x01\x02", 2);
     }),
     "08 04 18 70 22 02 01 02"},
};

// Each row becomes a test of its own under the prefix Board, so a row here may bear the same name
// as one in another table.
INSTANTIATE_TEST_SUITE_P(Board, WorkedBytesTest, testing::ValuesIn(cases), WorkedBytesName);

TEST(BoardMessages, AReplacedMemberIsGone) {
    Request request = LedRequest();
    // The members share a oneof: touching one, even without filling it, clears the other. The case
    // number is that of the field.
    request.mutable_factory_complete();
    EXPECT_EQ(request.data_case(), 14);
    EXPECT_FALSE(request.has_led_ctrl());
}

// Boards answer the query of running effects with fields that the schema doesn't know; readers dig for them.
TEST(BoardMessages, EffectInformationKeepsWhatItDoesNotKnow) {
    // 10 is field 2 as a plain number, and 1D comes twice, field 3 as fixed 32 bits. None of them
    // may end up in param1. The unknown fields keep their order of arrival, and the repeated one
    // stays two entries, so readers can go by position.
    EffectInfo info = Parse<EffectInfo>("10 C3 80 80 80 02 1D 00 00 FF 1E 1D B0 04 00 00");
    EXPECT_EQ(info.param1(), 0u);
    const google::protobuf::UnknownFieldSet& unknown = EffectInfo::GetReflection()->GetUnknownFields(info);
    ASSERT_EQ(unknown.field_count(), 3);
    EXPECT_EQ(unknown.field(0).varint(), 0x20000043u);
    EXPECT_EQ(unknown.field(1).fixed32(), 0x1EFF0000u);
    EXPECT_EQ(unknown.field(2).fixed32(), 1200u);
}

}  // namespace
