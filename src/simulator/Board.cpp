/*
 * Plays the board's end of the link: Receive parses one request, Answer and its helpers fill in
 * the response, and the schedule sends the bytes a little later. New firmware comes through
 * DFU_START, DFU_WRITE and DFU_EXECUTE in that order, and each controller's Transfer carries the
 * state from one to the next. Once KeepIn has named a file, versions and transfers are written to
 * disk as they change, so a transfer can go on in a later run. Callbacks in the schedule hold
 * this, so the board must still exist when they fire.
 */
#include "simulator/Board.h"

#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "protocol/Messages.h"

namespace simulator {
namespace {

using namespace Zantor::Protocol;

constexpr double AnswerSeconds = 0.015;  // until a request is handled and its answer is on the way
constexpr int MostLampsInRequest = 20;
constexpr std::uint32_t LargestImage = 4 << 20;
// An image of 300 bytes comes as 112, 112 and 76.
constexpr std::size_t WriteBytes = 112;  // of an image, in each request but the last

// The main controller carries the link, so the app notices when it restarts.
constexpr double MainRestartSeconds = 5, RadioRestartSeconds = 4;

// Where an image says its version: major, minor, then the patch in two and the build in four bytes, lowest
// first.
constexpr std::size_t ImageVersionAt = 20, ImageHeaderSize = 32;

Version MakeVersion(std::uint32_t major, std::uint32_t minor, std::uint32_t patch, std::uint32_t build) {
    Version version;
    version.set_major(major);
    version.set_minor(minor);
    version.set_patch(patch);
    version.set_build(build);
    return version;
}

// Both controllers know the effect FILL since the series 0.9.0.
bool KnowsFill(const Version& main, const Version& radio) {
    // The minor number counts only while the major is 0: 0.8.7 fails, 0.9.0 and 1.0.0 pass.
    const auto knows = [](const Version& version) { return version.major() > 0 || version.minor() >= 9; };
    return knows(main) && knows(radio);
}

// Doesn't check the length. AnswerTransfer calls it only for an image of at least ImageHeaderSize
// bytes, and the last byte read is at 27.
Version ImageVersion(std::string_view image) {
    // Goes from the last byte down to the first, so 0x34 0x12 gives 0x1234. Without the cast to
    // unsigned char, a byte from 0x80 up could turn negative and fill the higher bits.
    auto number = [&](std::size_t at, int bytes) {
        std::uint32_t value = 0;
        while (bytes-- > 0)
            value = value << 8 | static_cast<unsigned char>(image[at + static_cast<std::size_t>(bytes)]);
        return value;
    };
    return MakeVersion(number(ImageVersionAt, 1), number(ImageVersionAt + 1, 1),
                       number(ImageVersionAt + 2, 2), number(ImageVersionAt + 4, 4));
}

// A controller as it stands in the file. The bytes of its new image lie beside it, since they come one by
// one.
struct StoredController {
    // Major, minor, patch, build. KeepIn passes over a list of another length.
    std::vector<std::uint32_t> firmware;
    std::uint32_t size = 0, crc = 0;

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("firmware", firmware);
        visit("size", size);
        visit("crc", crc);
    }
};
struct StoredBoard {
    StoredController main, rf;

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("main", main);
        visit("rf", rf);
    }
};

std::string ImageFile(const std::string& file, const Controller& part) {
    return file + (part.type == MAIN ? ".main" : ".rf");
}

}  // namespace

// Inverts at both ends, so an earlier result can be handed in again: Crc32("b", Crc32("a")) equals
// Crc32("ab"). The text "123456789" gives 0xCBF43926.
std::uint32_t Crc32(std::string_view bytes, std::uint32_t crc) {
    crc = ~crc;
    for (unsigned char byte : bytes) {
        crc ^= byte;
        // Lowest bit first: the bit that is shifted out decides whether the polynomial is mixed
        // in.
        for (int bit = 0; bit < 8; ++bit) crc = crc >> 1 ^ (crc & 1 ? 0xEDB88320u : 0);
    }
    return ~crc;
}

Board::Board(Schedule& schedule)
    : schedule_(schedule),
      main_{MAIN, "C4:7F:0E:51:A2:10", MakeVersion(0, 9, 0, 12), {}},
      radio_{RFHOST, "C4:7F:0E:51:A2:11", MakeVersion(0, 9, 0, 12), {}} {}

void Board::Receive(const std::string& bytes) {
    Request request;
    // A restarting main controller says nothing at all, not even an error; the app has to run into
    // its own timeout.
    if (main_.restarting) return;
    if (!request.ParseFromString(bytes)) {
        engine::LogWarning("[Table] the board ignores {0} damaged bytes", bytes.size());
        return;
    }

    Response response;
    response.set_id(request.id());
    response.set_cmd(request.cmd());
    // A refused command isn't carried out; only its status goes back.
    if (auto refused = faults.refused.find(request.cmd()); refused != faults.refused.end())
        response.set_status(static_cast<Status>(refused->second));
    else
        Answer(request, response);

    // The request has been carried out by now, here and for a lost answer below. One that wants no
    // answer doesn't use up a lost one.
    if (request.id() & NO_RESPONSE) return;
    if (faults.lostAnswers > 0) {
        --faults.lostAnswers;
        return;
    }
    // The answer is encoded now and so shows the state at the time of the request. Whether the
    // board still runs is asked only when it is due, since a restart may come in between.
    schedule_.After(AnswerSeconds + faults.delay, [this, answer = response.SerializeAsString()] {
        if (!main_.restarting && sendResponse) sendResponse(answer);
    });
}

void Board::Notify(Notification notification) {
    // The number moves on even if nothing is sent, so a notification dropped during a restart
    // leaves a gap in the ids.
    notification.set_id(nextNotification_++ & MAX);
    if (!main_.restarting && sendNotification) sendNotification(notification.SerializeAsString());
}

void Board::SetFirmware(DeviceType part, int major, int minor, int patch, int build) {
    Part(part).firmware = MakeVersion(major, minor, patch, build);
    Store();
}

void Board::Forget(DeviceType part, std::size_t bytes) {
    std::string& data = Part(part).transfer.data;
    // The minimum keeps the size from going below zero: forgetting 500 of 300 bytes leaves none.
    // The app's next write at the old offset then gets ERROR_DFU_OFFSET.
    data.resize(data.size() - std::min(bytes, data.size()));
    Store();
}

void Board::KeepIn(const std::string& file) {
    file_ = file;
    // On the first run there is nothing to take over, and the present state founds the file.
    if (!engine::Files::Exists(file)) return Store();
    engine::Guarded("reading the board's memory", [&] {
        const auto stored = engine::FromJson<StoredBoard>(engine::Json::Parse(engine::Files::Read(file)));
        for (Controller* part : {&main_, &radio_}) {
            const StoredController& from = part == &main_ ? stored.main : stored.rf;
            const auto& numbers = from.firmware;
            if (numbers.size() == 4)
                part->firmware = MakeVersion(numbers[0], numbers[1], numbers[2], numbers[3]);
            // The length of the image file is also the offset at which the transfer goes on.
            part->transfer = {from.size, from.crc, engine::Files::Read(ImageFile(file, *part))};
        }
    });
}

void Board::Store() const {
    if (file_.empty()) return;
    engine::Guarded("writing the board's memory", [this] {
        StoredBoard board;
        for (const Controller* part : {&main_, &radio_}) {
            const Version& version = part->firmware;
            (part == &main_ ? board.main : board.rf) = {
                {version.major(), version.minor(), version.patch(), version.build()},
                part->transfer.size,
                part->transfer.crc};
            engine::Files::Write(ImageFile(file_, *part), part->transfer.data);
        }
        // Comes after the images, because KeepIn takes this file's existence as the sign that
        // something is stored.
        engine::Files::WriteWhole(file_, engine::WriteJson(board));
    });
}

void Board::Answer(const Request& request, Response& response) {
    switch (request.cmd()) {
        // Accepted without any effect: the answer keeps its default status.
        case HELLO:
        case CLEAR_BOUND:
        case WRITE_CARD:
        case WRITE_PIECE_ROLE:
            break;
        case DEVICE_INFO:
            AnswerDeviceInfo(request.device_info().type(), response);
            break;
        case LED_CTRL: {
            // Refused as a whole, before a single lamp changes; exactly 20 still pass.
            if (request.led_ctrl().leds_size() > MostLampsInRequest) {
                engine::LogWarning("[Table] the board refuses {0} lamps in one request",
                                   request.led_ctrl().leds_size());
                response.set_status(ERROR_PARAM);
                break;
            }
            // Wraps around at 32 bits: 0xFFFFFFFF and 2 add up to 1.
            std::uint32_t sum = 0;
            for (std::uint32_t word : request.led_ctrl().leds()) sum += word;
            response.mutable_led_ctrl()->set_check_sum(sum);
            lamps_.Write(request.led_ctrl().leds(), request.led_ctrl().refresh());
            break;
        }
        case EFFECT_START:
            StartEffects(request.effect_start(), response);
            break;
        case EFFECT_STOP:
            for (std::uint32_t slot : request.effect_stop().actor_ids())
                lamps_.Stop(static_cast<int>(slot), schedule_.Now());
            break;
        case EFFECT_QUERY:
            AnswerEffectQuery(response);
            break;
        case DFU_STATUS:
        case DFU_START:
        case DFU_WRITE:
        case DFU_EXECUTE:
            AnswerTransfer(request, response);
            break;
        case FACTORY_STATUS:
            response.mutable_factory_status()->set_normal_name("dvzn-7F0E");
            response.mutable_factory_status()->set_protocol_version(1);
            response.mutable_factory_status()->set_storage_ok(true);
            break;
        case FACTORY_COMPLETE:
            if (request.factory_complete().expected_mac() != main_.mac) response.set_status(ERROR_PARAM);
            break;
        default:
            response.set_status(ERROR_UNSUPPORTED);
    }
}

void Board::AnswerDeviceInfo(DeviceType type, Response& response) {
    DeviceInfoResponse& info = *response.mutable_device_info();
    switch (type) {
        case MAIN:
        case RFHOST: {
            const Controller& part = type == MAIN ? main_ : radio_;
            // Matters for the radio only, as Receive is silent while the main controller restarts.
            // The list then stays empty, without an error.
            if (part.restarting) break;
            DeviceInfo& device = *info.add_devices();
            device.set_type(type);
            device.set_mac(part.mac);
            *device.mutable_firmware_version() = part.firmware;
            *device.mutable_bootloader_version() = MakeVersion(1, 0, 0, 2);
            break;
        }
        case DICE:
            if (IsRadioUp() && listDice) listDice(info);
            break;
        case PIECE:
            if (IsRadioUp() && listPieces) listPieces(info);
            break;
        case CHARGER:
            info.add_devices()->set_type(CHARGER);
            break;
        default:
            response.set_status(ERROR_PARAM);
    }
}

void Board::StartEffects(const EffectStartRequest& request, Response& response) {
    response.mutable_effect_start();
    for (const EffectSpec& spec : request.effects()) {
        // Both controllers must know it: with 0.9.0 on one and 0.8.2 on the other, FILL fails
        // while the request's other effects are still tried.
        const bool unknown = spec.type() == EffectSpec::FILL && !KnowsFill(main_.firmware, radio_.firmware);
        if (unknown) engine::LogWarning("[Table] the board refuses FILL, which its firmware doesn't know");
        if (unknown || !lamps_.Start(spec, schedule_.Now())) {
            // The id is in the top four bits: 0x30000012 gives 3.
            response.mutable_effect_start()->add_failed_ids(spec.param1() >> 28);
            continue;
        }
        // Relies on Running() having the effect just started at its end.
        double lasts = lamps_.Running().back().EndsAt() - schedule_.Now();
        // What lasts longer than a million seconds counts as endless: no timer, and so no
        // EFFECT_COMPLETE from one.
        if (lasts > 1e6) continue;
        // The extra microsecond keeps rounding from waking the timer just before the end. It
        // remembers no slot, but reports whatever StopEnded returns at that moment.
        schedule_.After(lasts + 1e-6, [this] {
            Notification notification;
            notification.set_cmd(Notification::EFFECT_COMPLETE);
            for (int slot : lamps_.StopEnded(schedule_.Now()))
                notification.mutable_effect_complete()->add_actor_ids(slot);
            // The sub-message exists only if the loop added a slot; otherwise nothing is sent.
            if (notification.has_effect_complete()) Notify(notification);
        });
    }
}

void Board::AnswerEffectQuery(Response& response) {
    response.mutable_effect_query();
    for (const Effect& effect : lamps_.Running()) {
        EffectInfo& info = *response.mutable_effect_query()->add_effects();
        info.set_type(effect.Spec().type());
        info.set_param1(effect.Spec().param1());
        // The schema doesn't know it, but boards add the effect's words.
        for (std::uint32_t word : effect.Spec().extra())
            info.GetReflection()->MutableUnknownFields(&info)->AddFixed32(3, word);
    }
}

// Null if the request means neither controller. The four requests are different types with the
// same two fields, hence the generic lambda.
Controller* Board::PartOf(const Request& request) {
    auto find = [&](auto& asked) -> Controller* {
        if (asked.dev_id() != 0) return nullptr;
        return asked.dev_type() == MAIN ? &main_ : asked.dev_type() == RFHOST ? &radio_ : nullptr;
    };
    switch (request.cmd()) {
        case DFU_STATUS:
            return find(request.dfu_status());
        case DFU_START:
            return find(request.dfu_start());
        case DFU_WRITE:
            return find(request.dfu_write());
        // AnswerTransfer is the only caller, so this is DFU_EXECUTE.
        default:
            return find(request.dfu_execute());
    }
}

void Board::AnswerTransfer(const Request& request, Response& response) {
    Controller* part = PartOf(request);
    if (!part || part->restarting) return response.set_status(ERROR_NODEV);
    Transfer& transfer = part->transfer;

    if (request.cmd() == DFU_EXECUTE) {
        // The cheap comparisons come first, so the checksum is worked out only for an image of
        // full length. The least size also protects ImageVersion from reading past the end.
        bool complete = transfer.size >= ImageHeaderSize && transfer.data.size() == transfer.size &&
                        Crc32(transfer.data) == transfer.crc;
        if (!complete) return response.set_status(ERROR_FAIL);
        // The fault strikes once, and only the status changes: the restart is planned all the
        // same.
        if (std::exchange(part->confirmsLate, false)) response.set_status(ERROR_TIMEOUT);
        // Without an added delay the answer leaves after 0.015 seconds and the restart comes after
        // 0.03, so the app hears of it first. The version is read now, since a DFU_START in
        // between would replace the image.
        schedule_.After(2 * AnswerSeconds,
                        [this, part, version = ImageVersion(transfer.data)] { RestartInto(*part, version); });
        return;
    }

    if (request.cmd() == DFU_WRITE) {
        const DFUWriteRequest& write = request.dfu_write();
        // Nothing may be skipped or repeated. If an answer was lost, the repeated write lands
        // here, and DFU_STATUS tells where to go on.
        if (write.offset() != transfer.data.size()) return response.set_status(ERROR_DFU_OFFSET);
        // With 224 of 300 bytes there, 76 are expected. 0 means that the image is complete or that
        // no transfer was started.
        const std::size_t expected = std::min(WriteBytes, transfer.size - transfer.data.size());
        if (expected == 0 || write.data().size() != expected) {
            engine::LogWarning("[Table] the board refuses {0} bytes of firmware in place of {1}",
                               write.data().size(), expected);
            return response.set_status(ERROR_PARAM);
        }
        transfer.data += write.data();
        // Appends just the new bytes; Store would write both images anew for every request.
        if (!file_.empty())
            engine::Guarded("writing the board's memory",
                            [&] { engine::Files::Append(ImageFile(file_, *part), write.data()); });
        DFUWriteResponse& receipt = *response.mutable_dfu_write();
        receipt.set_dev_type(part->type);
        receipt.set_offset(static_cast<std::uint32_t>(transfer.data.size()));
        // Of this request's bytes alone, unlike the checksum in the status below, which covers all
        // that has arrived.
        receipt.set_crc(Crc32(write.data()));
        return;
    }

    if (request.cmd() == DFU_START) {
        if (request.dfu_start().final_size() > LargestImage) return response.set_status(ERROR_PARAM);
        // Drops what had arrived, even for the same image; to resume, the app asks for DFU_STATUS
        // instead. A size refused above leaves the earlier transfer as it was.
        transfer = {request.dfu_start().final_size(), request.dfu_start().final_crc(), {}};
        Store();
    }
    // DFU_START gets here too and is answered with the state, now at offset 0.
    DFUStatusResponse& state = *response.mutable_dfu_status();
    state.set_dev_type(part->type);
    state.set_final_size(transfer.size);
    state.set_final_crc(transfer.crc);
    state.set_current_offset(static_cast<std::uint32_t>(transfer.data.size()));
    state.set_current_crc(Crc32(transfer.data));
}

void Board::RestartInto(Controller& part, const Version& version) {
    // Two DFU_EXECUTE can both be accepted before the first restart begins; the second then ends
    // here.
    if (part.restarting) return;
    part.restarting = true;
    // If the old firmware comes back, the image is gone nevertheless, and the notification below
    // names the old version.
    if (!std::exchange(part.keepsOldFirmware, false)) part.firmware = version;
    part.transfer = {};
    Store();  // the restart goes on without the app
    if (part.type == MAIN) {
        lamps_.Reset();
        if (onRestart) onRestart();
    }
    schedule_.After(part.type == MAIN ? MainRestartSeconds : RadioRestartSeconds, [this, &part] {
        // Must come before Notify, which sends nothing while the main controller restarts.
        part.restarting = false;
        Notification notification;
        notification.set_cmd(Notification::DFU_UPDATE_NOTIFY);
        notification.mutable_dfu_update_notify()->set_dev_type(part.type);
        *notification.mutable_dfu_update_notify()->mutable_version() = part.firmware;
        Notify(notification);
    });
}

}  // namespace simulator
