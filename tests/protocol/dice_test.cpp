// The bytes that a smart die understands, written out. A change here is a change of the contract with the
// hardware.
#include "protocol/dice/dice.pb.h"

#include "WorkedBytes.h"

using namespace Dice::Protocol;

namespace {

// A request as the app's session sends it.
template <class Fill>
Request Ask(int id, CmdID command, Fill fill) {
    // The id and command are set first and fill adds the payload, which is a separate step: the
    // command alone doesn't create the member that belongs to it.
    Request request;
    request.set_id(id);
    request.set_cmd(command);
    fill(request);
    return request;
}
Request Ask(int id, CmdID command) {
    // For commands sent without any payload. The message ends after the command, as in 08 02 10
    // 01, whereas an empty payload that is present would add its tag and a length of 0.
    return Ask(id, command, [](Request&) {});
}

// Several rows pin down how a zero or a negative number travels, which depends on the field's
// declaration. MotionTuneRequest writes a wake threshold of 0 as 08 00, MotionTuneResponse leaves
// it out. PowerStatus needs ten bytes for -5, while the temperature in PowerDiagnostics is zigzag
// coded: -250 becomes 2 * 250 - 1 = 499, or F3 03, and even INT32_MIN fits in five bytes. Changing
// such a declaration changes the bytes although the values stay the same.
const WorkedBytes cases[] = {
    // What the app sends
    {"hello",
     Ask(1, HELLO,
         [](auto& m) { m.mutable_hello()->set_protocol_major(1), m.mutable_hello()->set_role(PHONE); }),
     "08 01 10 28 C2 02 04 08 01 10 02"},
    {"device information", Ask(2, DEVICE_INFO), "08 02 10 01"},
    {"motion wake", Ask(3, ACCEL_SLEEP, [](auto& m) { m.mutable_accel_sleep(); }), "08 03 10 0A 52 00"},
    {"snapshot", Ask(4, DICE_STATUS), "08 04 10 05"},
    {"dock state", Ask(5, READ_DOCK_STATE, [](auto& m) { m.mutable_read_dock_state(); }),
     "08 05 10 29 CA 02 00"},
    {"light power", Ask(6, LED_POWER_CTRL, [](auto& m) { m.mutable_led_pwr_ctrl()->set_power_on(true); }),
     "08 06 10 02 1A 02 08 01"},
    {"light on", Ask(7, LED_CTRL, [](auto& m) { m.mutable_led_ctrl()->add_leds(0xFF404040); }),
     "08 07 10 03 22 06 0A 04 40 40 40 FF"},
    {"light off", Ask(8, LED_CTRL, [](auto& m) { m.mutable_led_ctrl()->add_leds(0xFF000000); }),
     "08 08 10 03 22 06 0A 04 00 00 00 FF"},
    {"identify",
     Ask(8, LED_INDICATE, [](auto& m) { m.mutable_led_indicate()->set_indication(LED_INDICATION_IDENTIFY); }),
     "08 08 10 04 BA 02 02 08 02"},

    // What the die says
    {"hello answered", Make<HelloResponse>([](auto& m) {
         // Asking for the battery through the state creates both, so the percentage sits two
         // lengths deep: 1A 04 around 2A 02 around 08 50.
         m.set_protocol_major(1), m.set_role(PHONE), m.mutable_state()->mutable_battery()->set_percent(80);
     }),
     "08 01 10 02 1A 04 2A 02 08 50"},
    {"device information answered", Make<Response>([](auto& m) {
         m.set_id(9), m.set_cmd(DEVICE_INFO);
         // The pointer belongs to the message and must not be deleted or kept beyond it.
         DeviceInfoResponse* info = m.mutable_device_info();
         info->set_revision(2), info->set_led_count(24);
         info->mutable_firmware_version()->set_major(1), info->mutable_firmware_version()->set_minor(3);
     }),
     "08 09 10 01 22 0A 18 02 28 18 32 04 08 01 10 03"},
    {"unsupported",
     Make<Response>([](auto& m) { m.set_id(5), m.set_cmd(LED_CTRL), m.set_status(ERROR_UNSUPPORTED); }),
     "08 05 10 03 18 06"},
    {"a result", Make<Notification>([](auto& m) {
         // The command is left at its default and so isn't written: the id 08 0C is followed at
         // once by the report, 1A.
         m.set_id(12);
         DiceStatus* report = m.mutable_dice_report();
         // 950 is 7 * 128 + 54 and becomes B6 07. With the other five fields the report is 14
         // bytes long, hex 0E.
         report->set_status(DiceStatus::RESULT), report->set_face(4), report->set_face_confidence(950);
         report->set_rolled(true), report->set_duration(1200), report->set_face_change_count(2);
     }),
     "08 0C 1A 0E 08 03 10 04 18 B6 07 20 01 28 B0 09 30 02"},
    {"an empty report is there", Make<Notification>([](auto& m) { m.set_id(2), m.mutable_dice_report(); }),
     "08 02 1A 00"},
    {"power", Make<Notification>([](auto& m) {
         m.set_id(3), m.set_cmd(Notification::POWER_STATUS);
         m.mutable_power_status()->set_battery_level(87), m.mutable_power_status()->set_charging(true);
     }),
     "08 03 10 01 22 04 28 57 30 01"},
    {"frost", Make<PowerStatus>([](auto& m) { m.set_temp(-5); }), "20 FB FF FF FF FF FF FF FF FF 01"},
    {"dock", Make<DockState>([](auto& m) {
         // The revision is a fixed 32-bit number, so even 7 takes four bytes, 07 00 00 00.
         m.set_revision(7), m.set_presence(IN), m.mutable_battery()->set_percent(85);
     }),
     "0D 07 00 00 00 10 02 2A 02 08 55"},
    {"closed just now", Make<DockState>([](auto& m) { m.set_close_age_ms(0); }), "38 00"},

    // The die's own tooling
    {"transfer piece",
     Ask(9, DFU_WRITE,
         [](auto& m) {
             // Field numbers from 16 on need a tag of two bytes: 24 * 8 + 2 = 194 becomes C2 01.
             // The 0D after it is the length, 13, and the next 0D is already the tag of the
             // session id.
             m.mutable_dfu_write()->set_session_id(7), m.mutable_dfu_write()->set_offset(512);
             // Without a length the data ends at the first zero byte, so this form suits only
             // pieces that contain none.
             m.mutable_dfu_write()->set_data("\x01\x02\x03");
         }),
     "08 09 10 18 C2 01 0D 0D 07 00 00 00 10 80 04 1A 03 01 02 03"},
    {"transfer state", Make<DfuStatusResponse>([](auto& m) {
         // Size and checksum are coded differently: 65536 is a plain number, 80 80 04, but 258 is
         // fixed, 02 01 00 00. With 513 as the other checksum, 01 02 00 00, a swapped byte order
         // or swapped fields would show.
         m.set_state(RECEIVING), m.set_session_id(7), m.set_image_size(65536), m.set_image_crc(258);
         m.set_next_offset(512), m.set_current_crc(513), m.set_max_chunk_size(240), m.set_window_size(4);
         m.set_transport(DFU_TRANSPORT_PB_REQ_RSP);
     }),
     "08 01 15 07 00 00 00 18 80 80 04 25 02 01 00 00 28 80 04 35 01 02 00 00 38 F0 01 40 04 48 01"},
    {"frame status", Make<FrameStatus>([](auto& m) {
         m.set_session_id(3), m.set_mode(FRAME_MODE_STREAM), m.set_state(FRAME_STATE_PLAYING), m.set_fps(30);
         // The first 80 01 is a tag, 16 * 8 = 128, and the 01 after it is the value true. Likewise
         // 88 01 is field 17 and C0 01 field 24.
         m.set_suspended(true), m.set_pixel_count(24), m.set_frames_presented(300);
     }),
     "08 03 10 01 18 04 28 1E 80 01 01 88 01 18 C0 01 AC 02"},
    {"frame control", Make<FrameControlRequest>([](auto& m) { m.set_content_crc32(0xFFFFFFFF); }),
     "50 FF FF FF FF 0F"},
    {"play",
     Ask(7, ANIM_PLAY,
         [](auto& m) {
             PlayAnimRequest* play = m.mutable_anim_play();
             // The reference face is 0 but set, and the field is optional, so 20 00 is written.
             // The receiver can thus tell face 0 from no face given.
             play->set_anim_index(2), play->set_loop_count(1), play->set_trans_ms(300),
                 play->set_reference_face(0);
         }),
     "08 07 10 24 A2 02 09 08 02 10 01 18 AC 02 20 00"},
    {"log level",
     Make<SetLogLevelRequest>([](auto& m) { m.set_module(LOG_MODULE_ALL), m.set_level(LOG_LEVEL_DEBUG); }),
     "08 FF 01 10 04"},
    {"stored configurations", Make<ConfigListResponse>([](auto& m) {
         m.set_active_id(3);
         // The new entry lives in the list of the message; what is set through the pointer is
         // already in place.
         ConfigInfo* info = m.add_cfgs();
         info->set_id(3), info->set_kind(CONFIG_KIND_THEME), info->set_state(CONFIG_STATE_PRESENT);
     }),
     "08 03 1A 06 08 03 10 01 18 02"},
    {"configuration", Make<ConfigInfo>([](auto& m) { m.set_size(1024), m.set_crc(0x0A0B0C0D); }),
     "28 80 08 35 0D 0C 0B 0A"},
    {"motion tuning",
     Make<MotionTuneRequest>([](auto& m) { m.set_wake_threshold(0), m.set_hold_threshold(300); }),
     "08 00 40 AC 02"},
    {"motion tuning answered",
     Make<MotionTuneResponse>([](auto& m) { m.set_wake_threshold(0), m.set_hold_threshold(300); }),
     "40 AC 02"},
    {"sensor log", Make<SensorLogCtrlRequest>([](auto& m) { m.set_offset(512); }), "10 80 04"},
    {"coil count",
     Make<CoilCountRequest>([](auto& m) { m.set_action(COIL_COUNT_START), m.set_window_ms(1000); }),
     "08 01 10 E8 07"},
    {"cold", Make<PowerDiagnostics>([](auto& m) { m.set_temperature_centi_c(-250); }), "38 F3 03"},
    {"coldest", Make<PowerDiagnostics>([](auto& m) { m.set_temperature_centi_c(INT32_MIN); }),
     "38 FF FF FF FF 0F"},
    {"hottest", Make<PowerDiagnostics>([](auto& m) { m.set_temperature_centi_c(INT32_MAX); }),
     "38 FE FF FF FF 0F"},
    {"five face up", Make<DiceStatus>([](auto& m) {
         // The duration of 1500 is 11 * 128 + 92, so it becomes DC 0B.
         m.set_status(DiceStatus::RESULT), m.set_face(5), m.set_face_confidence(700), m.set_rolled(true),
             m.set_duration(1500);
     }),
     "08 03 10 05 18 BC 05 20 01 28 DC 0B"},
    {"light power off", Ask(6, LED_POWER_CTRL, [](auto& m) { m.mutable_led_pwr_ctrl(); }),
     "08 06 10 02 1A 00"},
    {"reboot", Ask(3, REBOOT, [](auto& m) { m.mutable_reboot(); }), "08 03 10 0C 62 00"},
    {"transfer asked", Ask(9, DFU_STATUS, [](auto& m) { m.mutable_dfu_status(); }), "08 09 10 14 A2 01 00"},
    {"transfer begun", Make<DfuStartRequest>([](auto& m) { m.set_image_size(65536), m.set_image_crc(258); }),
     "08 80 80 04 15 02 01 00 00"},
    {"transfer run", Make<DfuExecuteRequest>([](auto& m) { m.set_session_id(1); }), "0D 01 00 00 00"},
    {"animation of its own",
     Ask(5, DEBUG_ANIM_START, [](auto& m) { m.mutable_debug_anim_start()->set_blob("\xAA\xBB"); }),
     "08 05 10 07 3A 04 0A 02 AA BB"},
    {"no loops", Make<PlayAnimRequest>([](auto& m) { m.set_loop_count(0); }), "10 00"},
    {"playing", Make<PlaybackStatus>([](auto& m) { m.set_state(PLAYBACK_PLAYING), m.set_anim_index(5); }),
     "08 01 10 05"},
    {"broken frames",
     Make<FrameStatus>([](auto& m) { m.set_state(FRAME_STATE_ERROR), m.set_reason(FRAME_REASON_CRC); }),
     "18 09 20 05"},
    {"libraries",
     Ask(4, CONFIG_LIST, [](auto& m) { m.mutable_config_list()->set_kind(CONFIG_KIND_LIBRARY); }),
     "08 04 10 1E F2 01 02 08 02"},
    {"delete", Ask(4, CONFIG_DELETE, [](auto& m) { m.mutable_config_delete()->set_id(9); }),
     "08 04 10 20 82 02 02 08 09"},
    {"upload",
     Make<ConfigDataRequest>([](auto& m) { m.set_upload_id(9), m.set_offset(4), m.set_data("\x01\x02"); }),
     "08 09 10 04 1A 02 01 02"},
};

// The row's text becomes the name of its test, for example
// Dice/WorkedBytesTest.EncodesAndParses/LightPowerOff. Two rows must therefore differ in letters
// or digits, not just in punctuation.
INSTANTIATE_TEST_SUITE_P(Dice, WorkedBytesTest, testing::ValuesIn(cases), WorkedBytesName);

}  // namespace
