// How the board answers the app, and what it does when things go wrong.
#include "AppSide.h"

using namespace Zantor::Protocol;

namespace {

class Firmware : public TableTest {
protected:
    Response AskInfo(DeviceType type) {
        Request request;
        request.set_cmd(DEVICE_INFO);
        request.mutable_device_info()->set_type(type);
        return Ask(request);
    }
    Response AskTransfer(CmdID command, DeviceType part, std::uint32_t size = 0, std::uint32_t crc = 0) {
        Request request;
        request.set_cmd(command);
        if (command == DFU_STATUS) request.mutable_dfu_status()->set_dev_type(part);
        if (command == DFU_EXECUTE) request.mutable_dfu_execute()->set_dev_type(part);
        if (command == DFU_START) {
            request.mutable_dfu_start()->set_dev_type(part);
            request.mutable_dfu_start()->set_final_size(size);
            request.mutable_dfu_start()->set_final_crc(crc);
        }
        return Ask(request);
    }
    Response Write(DeviceType part, const std::string& image, std::size_t offset) {
        Request request;
        request.set_cmd(DFU_WRITE);
        request.mutable_dfu_write()->set_dev_type(part);
        request.mutable_dfu_write()->set_offset(static_cast<std::uint32_t>(offset));
        request.mutable_dfu_write()->set_data(image.substr(offset, 112));
        return Ask(request);
    }
};

TEST_F(Firmware, NamesItsParts) {
    std::vector<std::pair<DeviceType, int>> counts = {{MAIN, 1}, {RFHOST, 1}, {DICE, 2}, {PIECE, 4}};
    for (auto [type, count] : counts) {
        Response response = AskInfo(type);
        EXPECT_EQ(response.status(), OK);
        ASSERT_EQ(response.device_info().devices_size(), count);
        EXPECT_EQ(response.device_info().devices(0).type(), type);
        EXPECT_FALSE(response.device_info().devices(0).mac().empty());
        EXPECT_EQ(response.device_info().devices(0).firmware_version().minor(), 9u);
    }
}

TEST_F(Firmware, AnswersNothingWhenNoAnswerIsWanted) {
    Request request;
    request.set_id(3 | NO_RESPONSE);
    request.set_cmd(LED_CTRL);
    request.mutable_led_ctrl()->add_leds(0x05FF0000);
    request.mutable_led_ctrl()->set_refresh(true);
    board->queueRequestMessage(request.SerializeAsString());
    StepFor(1);
    EXPECT_TRUE(notes->responses.empty());
    EXPECT_EQ(simulator.View().lamps[5], (simulator::Rgb{255, 0, 0}));
}

TEST_F(Firmware, RefusesLightsThatTheAppMustNeverSend) {
    Request lamps;
    lamps.set_cmd(LED_CTRL);
    for (int lamp = 0; lamp < 20; ++lamp) lamps.mutable_led_ctrl()->add_leds(0x05FF0000);
    EXPECT_EQ(Ask(lamps).status(), OK);
    lamps.mutable_led_ctrl()->add_leds(0x05FF0000);
    EXPECT_EQ(Ask(lamps).status(), ERROR_PARAM);

    Request effect;
    effect.set_cmd(EFFECT_START);
    EffectSpec& fill = *effect.mutable_effect_start()->add_effects();
    fill.set_type(EffectSpec::FILL);
    for (const std::uint32_t word : {1000u, 0xFF0000u}) fill.add_extra(word);
    EXPECT_EQ(Ask(effect).effect_start().failed_ids_size(), 0);
    simulator.With([](simulator::Table& table) { table.board.SetFirmware(RFHOST, 0, 8, 2, 1); });
    EXPECT_EQ(Ask(effect).effect_start().failed_ids_size(), 1);
}

TEST_F(Firmware, FaultsOnDemand) {
    Do("refuse DEVICE_INFO ERROR_BUSY");
    EXPECT_EQ(AskInfo(MAIN).status(), ERROR_BUSY);
    Do("refuse none");
    Do("lose 1");
    EXPECT_EQ(AskInfo(MAIN).device_info().devices_size(), 0);
    EXPECT_EQ(AskInfo(MAIN).device_info().devices_size(), 1);
    Do("delay 0.5");
    double before = engine::Clock::RealTime();
    AskInfo(MAIN);
    EXPECT_GT(engine::Clock::RealTime() - before, 0.5);
    Do("firmware main 0.8.1.2");
    EXPECT_EQ(ToText(AskInfo(MAIN).device_info().devices(0).firmware_version()),
              "{ \"minor\": 8, \"patch\": 1, \"build\": 2 }");
}

TEST_F(Firmware, PlaysEffectsAndTellsWhich) {
    Request start;
    start.set_cmd(EFFECT_START);
    for (std::uint32_t param :
         {0x20000043u, 0x30400045u, 0xB0400045u}) {  // endless, once, and a slot too high
        EffectSpec& breath = *start.mutable_effect_start()->add_effects();
        breath.set_param1(param);
        for (std::uint32_t word : {0x1EFF0000u, 500u}) breath.add_extra(word);
    }
    EXPECT_EQ(ToText(Ask(start).effect_start()), "{ \"failedIds\": [ 11 ] }");
    notes->notifications.clear();
    StepFor(1);
    ASSERT_EQ(notes->notifications.size(), 1u);
    EXPECT_EQ(ToText(notes->notifications[0].effect_complete()), "{ \"actorIds\": [ 3 ] }");

    Request query;
    query.set_cmd(EFFECT_QUERY);
    Response response = Ask(query);
    ASSERT_EQ(response.effect_query().effects_size(), 1);
    const EffectInfo& running = response.effect_query().effects(0);
    EXPECT_EQ(running.param1(), 0x20000043u);
    const auto& words = EffectInfo::GetReflection()->GetUnknownFields(running);
    ASSERT_EQ(words.field_count(), 2);
    EXPECT_EQ(words.field(1).fixed32(), 500u);
}

// A transfer outlives a lost link, refuses what doesn't fit, and ends in a restart with the image's own
// version.
TEST_F(Firmware, TakesANewImage) {
    std::string image(225, 'x');
    image.replace(20, 8, std::string("\0\x09\0\0\x0D\0\0\0", 8));
    std::uint32_t crc = simulator::Crc32(image);
    EXPECT_EQ(simulator::Crc32("123456789"), 0xCBF43926u);

    Response started = AskTransfer(DFU_START, MAIN, 225, crc);
    EXPECT_EQ(started.dfu_status().final_size(), 225u);
    EXPECT_EQ(started.dfu_status().current_offset(), 0u);
    EXPECT_EQ(Write(MAIN, image, 0).dfu_write().offset(), 112u);
    EXPECT_EQ(Write(MAIN, image, 0).status(), ERROR_DFU_OFFSET);
    ExpectLog("the board refuses");
    EXPECT_EQ(Write(MAIN, image.substr(0, 150), 112).status(), ERROR_PARAM) << "only the last one is shorter";
    EXPECT_EQ(AskTransfer(DFU_EXECUTE, MAIN).status(), ERROR_FAIL);

    Do("cut link");
    ASSERT_TRUE(StepUntil(1, [&] { return notes->states.back() == "DISCONNECTED"; }));
    EXPECT_FALSE(board->queueRequestMessage("x"));
    Connect();
    Response resumed = AskTransfer(DFU_STATUS, MAIN);
    EXPECT_EQ(resumed.dfu_status().current_offset(), 112u);
    EXPECT_EQ(resumed.dfu_status().current_crc(), simulator::Crc32(image.substr(0, 112)));
    EXPECT_EQ(Write(MAIN, image, 112).dfu_write().offset(), 224u);
    EXPECT_EQ(Write(MAIN, image, 224).dfu_write().offset(), 225u);
    EXPECT_EQ(AskTransfer(DFU_STATUS, RFHOST).dfu_status().current_offset(), 0u);

    EXPECT_EQ(AskTransfer(DFU_EXECUTE, MAIN).status(), OK);
    ASSERT_TRUE(StepUntil(1, [&] { return notes->states.back() == "DISCONNECTED"; }));
    StepFor(6);
    Connect();
    EXPECT_EQ(AskInfo(MAIN).device_info().devices(0).firmware_version().build(), 13u);
    EXPECT_EQ(AskTransfer(DFU_STATUS, MAIN).dfu_status().final_size(), 0u);
}

// Every byte can be damaged on its way. Neither side may fall over it.
TEST_F(Firmware, DamagedPacketsHurtNobody) {
    google::protobuf::LogSilencer quiet;
    std::vector<std::string> requests, answers;
    auto keep = [](std::vector<std::string>& list, const google::protobuf::Message& message) {
        list.push_back(message.SerializeAsString());
    };
    Request request;
    request.set_id(5);
    for (CmdID command : {DEVICE_INFO, LED_CTRL, EFFECT_START, EFFECT_STOP, EFFECT_QUERY, DFU_START,
                          DFU_WRITE, DFU_EXECUTE}) {
        request.set_cmd(command);
        request.clear_data();
        if (command == DEVICE_INFO) request.mutable_device_info()->set_type(PIECE);
        if (command == LED_CTRL) request.mutable_led_ctrl()->add_leds(0x42102030);
        if (command == EFFECT_STOP) request.mutable_effect_stop()->add_actor_ids(3);
        if (command == DFU_START) request.mutable_dfu_start()->set_final_size(64);
        if (command == DFU_WRITE) request.mutable_dfu_write()->set_data(std::string(64, '\1'));
        if (command == DFU_EXECUTE) request.mutable_dfu_execute()->set_dev_type(RFHOST);
        keep(requests, request);
        for (int type = 0; command == EFFECT_START && type < 10; ++type) {
            request.mutable_effect_start()->clear_effects();
            EffectSpec& spec = *request.mutable_effect_start()->add_effects();
            spec.set_type(static_cast<EffectSpec::EffectType>(type));
            spec.set_param1(0x20401146);
            for (std::uint32_t word : {0x04FF8001u, 0x00500064u, 0x80102030u}) spec.add_extra(word);
            keep(requests, request);
        }
    }
    Do("charge frog 50");
    Do("throw");
    StepFor(3);
    for (auto& n : notes->notifications) keep(answers, n);
    for (auto& wanted : requests) board->queueRequestMessage(wanted);
    StepFor(1);
    for (auto& r : notes->responses) keep(answers, r);

    std::mt19937 random(11);
    auto damage = [&](std::string bytes) {
        for (unsigned changes = 1 + random() % 4; changes > 0 && !bytes.empty(); --changes) {
            std::size_t at = random() % bytes.size();
            switch (random() % 4) {
                case 0:
                    bytes[at] = static_cast<char>(random());
                    break;
                case 1:
                    bytes[at] = static_cast<char>(bytes[at] ^ 1 << random() % 8);
                    break;
                case 2:
                    bytes.erase(at, 1 + random() % 4);
                    break;
                default:
                    bytes.insert(at, 1, static_cast<char>(random()));
                    break;
            }
        }
        return bytes;
    };
    int parsed = 0;
    for (int i = 0; i < 10000; ++i) {
        std::string answer = damage(answers[random() % answers.size()]);
        Notification notification;
        Response response;
        if (notification.ParseFromString(answer)) ++parsed, ToText(notification);
        if (response.ParseFromString(answer)) ToText(response);

        simulator.With([&](simulator::Table& table) {
            table.board.Receive(damage(requests[random() % requests.size()]));
            table.smartDice[0].Receive(damage(requests[random() % requests.size()]));
        });
        if (i % 20 == 0) Step(0.1), simulator.View();
    }
    EXPECT_GT(parsed, 1000);
    StepFor(10);
    if (board->getConnectionState() != "CONNECTED") Connect();
    EXPECT_EQ(AskInfo(MAIN).device_info().devices_size(), 1);
}

}  // namespace
