/*
 * Demuxes and decodes a film with FFmpeg, through callbacks when it lies in memory. The state
 * holds one demuxer, one picture decoder, one frame and one packet, and the methods share them, so
 * there is a single reading position. Reading the times or the sound therefore runs through the
 * whole film and rewinds it, and would disturb pictures that are already being read. After that,
 * each step leaves a decoded picture in the frame, and the pixels are made from that frame.
 */
#include "engine/media/VideoFile.h"

extern "C" {
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <cstring>
#include <stdexcept>

#include "engine/media/Ffmpeg.h"

namespace engine {

using namespace ffmpeg;

namespace {

constexpr int SoundRate = 44100, SoundChannels = 2;

// A film that lies in memory.
struct Memory {
    std::shared_ptr<const std::string> data;
    std::int64_t at = 0;

    std::int64_t Size() const { return static_cast<std::int64_t>(data->size()); }
    static int Read(void* self, std::uint8_t* to, int count) {
        auto& memory = *static_cast<Memory*>(self);
        // With 100 bytes left and a count of 65536, 100 are read. The call after that must answer
        // with the error for the end, as FFmpeg doesn't take 0 for it.
        const std::int64_t read = std::min<std::int64_t>(count, memory.Size() - memory.at);
        if (read <= 0) return AVERROR_EOF;
        std::memcpy(to, memory.data->data() + memory.at, static_cast<std::size_t>(read));
        memory.at += read;
        return static_cast<int>(read);
    }
    static std::int64_t Seek(void* self, std::int64_t offset, int from) {
        auto& memory = *static_cast<Memory*>(self);
        // FFmpeg asks for the size this way; the position must not move.
        if (from & AVSEEK_SIZE) return memory.Size();
        const std::int64_t start = from == SEEK_CUR ? memory.at : from == SEEK_END ? memory.Size() : 0;
        // Kept between 0 and the size, so that what Read has left is never negative.
        return memory.at = std::clamp<std::int64_t>(start + offset, 0, memory.Size());
    }
};

// The type decides how many bytes are written, so callers name it where their constant is an int.
template <class Number>
void Append(std::string& text, Number number) {
    text.append(reinterpret_cast<const char*>(&number), sizeof number);  // little-endian, as the machine is
}

std::string WavOf(const std::string& samples) {
    const auto size = static_cast<std::uint32_t>(samples.size());
    constexpr std::uint16_t Plain = 1, Block = SoundChannels * 2, Bits = 16;
    std::string wav = "RIFF";
    // RIFF counts what follows this number: 4 bytes for "WAVE", 24 for the format chunk with its
    // head and 8 for the head of the data make 36.
    Append(wav, size + 36);
    wav += "WAVEfmt ";
    Append<std::uint32_t>(wav, 16);
    Append(wav, Plain);
    Append<std::uint16_t>(wav, SoundChannels);
    Append<std::uint32_t>(wav, SoundRate);
    // Bytes in a second: 44100 * 4 = 176400.
    Append<std::uint32_t>(wav, SoundRate * Block);
    Append(wav, Block);
    Append(wav, Bits);
    wav += "data";
    Append(wav, size);
    return wav + samples;
}

}  // namespace

struct VideoFile::State {
    // The reading callbacks hold a pointer to this, so it must not move while io lives.
    Memory memory;
    // The format's callback has only a bare pointer to the flag; this keeps it alive.
    std::shared_ptr<const std::atomic<bool>> givenUp;
    AVIOContext* io = nullptr;
    AVFormatContext* format = nullptr;
    int pictures = -1, sound = -1;  // numbers of streams
    Codec codec;
    Frame frame{av_frame_alloc()};
    Packet packet{av_packet_alloc()};
    SwsContext* scaler = nullptr;

    ~State() {
        // The format goes first, as it still refers to io, which it doesn't close itself when it
        // was given one. FFmpeg may have put another buffer in place of the first, so the one that
        // io has now is freed.
        sws_freeContext(scaler);
        avformat_close_input(&format);
        if (io) av_freep(static_cast<void*>(&io->buffer));
        avio_context_free(&io);
    }

    // Makes a new decoder for one stream. The sound gets its own, so that reading it leaves the
    // one for the pictures alone.
    Codec Open(int stream) {
        const AVCodecParameters* parameters = format->streams[stream]->codecpar;
        const AVCodec* decoder = avcodec_find_decoder(parameters->codec_id);
        if (!decoder) throw std::runtime_error("nothing here decodes this film");
        Codec opened(avcodec_alloc_context3(decoder));
        Check(avcodec_parameters_to_context(opened.get(), parameters), "the film can't be decoded");
        opened->thread_count = 1;  // films are small, and wait for nobody
        Check(avcodec_open2(opened.get(), decoder, nullptr), "the film can't be decoded");
        return opened;
    }

    // Fills the frame with the stream's next one; false at its end.
    bool Read(AVCodecContext& from, int stream) {
        for (;;) {
            // The decoder is asked before it is fed, since one packet may give several frames or
            // none. EAGAIN means that it needs another packet.
            const int result = avcodec_receive_frame(&from, frame.get());
            if (result == AVERROR_EOF) return false;
            if (result != AVERROR(EAGAIN)) {
                Check(result, "the film is broken");
                return true;
            }
            const int read = av_read_frame(format, packet.get());
            if (read == AVERROR_EOF) {
                // An empty packet tells the decoder that nothing more comes. It then hands out the
                // frames it has held back, and only after them its own end.
                avcodec_send_packet(&from, nullptr);
                continue;
            }
            Check(read, "the film is broken");
            // A packet that can't be decoded costs its picture only.
            if (packet->stream_index == stream) avcodec_send_packet(&from, packet.get());
            // The next read would overwrite the reference and leak its data.
            av_packet_unref(packet.get());
        }
    }

    void Rewind(AVCodecContext& from) {
        Check(av_seek_frame(format, -1, 0, AVSEEK_FLAG_BACKWARD), "the film can't begin again");
        // Otherwise the decoder would go on with frames from before the jump or, once it has been
        // told of the end, take no more packets.
        avcodec_flush_buffers(&from);
    }
};

VideoFile::VideoFile(const std::string& url, std::shared_ptr<const std::string> data,
                     std::shared_ptr<const std::atomic<bool>> givenUp)
    : state_(std::make_unique<State>()) {
    State& state = *state_;
    av_log_set_level(AV_LOG_FATAL);  // what fails is thrown
    state.givenUp = std::move(givenUp);
    // Made here and not by the opening call, because the callback and io must be in place before
    // that reads anything.
    state.format = avformat_alloc_context();
    if (state.givenUp)
        state.format->interrupt_callback = {
            [](void* flag) { return int{*static_cast<const std::atomic<bool>*>(flag)}; },
            const_cast<std::atomic<bool>*>(state.givenUp.get())};
    // With data, FFmpeg reads through io and opens nothing at the URL.
    if (data) {
        constexpr int BufferSize = 1 << 16;
        state.memory.data = std::move(data);
        state.io = avio_alloc_context(static_cast<unsigned char*>(av_malloc(BufferSize)), BufferSize, 0,
                                      &state.memory, Memory::Read, nullptr, Memory::Seek);
        state.format->pb = state.io;
    }
    // When this fails, it frees the format and sets the pointer to null, which the destructor
    // bears.
    Check(avformat_open_input(&state.format, url.c_str(), nullptr, nullptr), "the film can't be opened");
    Check(avformat_find_stream_info(state.format, nullptr), "the film can't be read");
    state.pictures = Check(av_find_best_stream(state.format, AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0),
                           "there are no pictures in it");
    // Not checked: a negative number stands for a film without sound.
    state.sound = av_find_best_stream(state.format, AVMEDIA_TYPE_AUDIO, -1, state.pictures, nullptr, 0);
    state.codec = state.Open(state.pictures);
    if (Width() <= 0 || Height() <= 0) throw std::runtime_error("the film has no size");
}

VideoFile::~VideoFile() = default;

int VideoFile::Width() const {
    return state_->codec->width;
}
int VideoFile::Height() const {
    return state_->codec->height;
}
double VideoFile::Length() const {
    // FFmpeg counts in millionths of a second: 2500000 becomes 2.5. An unknown duration is a
    // negative number and becomes 0.
    return state_->format->duration > 0 ? static_cast<double>(state_->format->duration) / AV_TIME_BASE : 0;
}

// Pictures lie in the order in which they are decoded, which is another one.
std::vector<double> VideoFile::ReadTimes() {
    State& state = *state_;
    const AVStream& stream = *state.format->streams[state.pictures];
    const std::int64_t start = stream.start_time == AV_NOPTS_VALUE ? 0 : stream.start_time;
    std::vector<double> times;
    for (;;) {
        // Packets are only read here, not decoded, which is much quicker.
        const int read = av_read_frame(state.format, state.packet.get());
        if (read == AVERROR_EOF) break;
        Check(read, "the film is broken");
        const AVPacket& packet = *state.packet;
        // Packets marked for discarding never come out of the decoder as pictures. Their times
        // would shift all that follow.
        if (packet.stream_index == state.pictures && !(packet.flags & AV_PKT_FLAG_DISCARD)) {
            const std::int64_t time = packet.pts == AV_NOPTS_VALUE ? packet.dts : packet.pts;
            // With a time base of 1/12800, a start of 512 and a time of 1024, the picture comes at
            // 512 / 12800 = 0.04 seconds.
            times.push_back(static_cast<double>(time - start) * av_q2d(stream.time_base));
        }
        av_packet_unref(state.packet.get());
    }
    // The decoder gives pictures in the order in which they are shown, so, as long as every packet
    // can be decoded, the first time now belongs to the first picture.
    std::ranges::sort(times);
    Rewind();
    return times;
}

void VideoFile::Rewind() {
    state_->Rewind(*state_->codec);
}

bool VideoFile::Next() {
    if (state_->Read(*state_->codec, state_->pictures)) return true;
    Rewind();
    return false;
}

// Needs a frame from a Next that returned true. It may be called again for the same picture in
// another size, as the frame stays as it is.
std::vector<std::uint8_t> VideoFile::Pixels(int width, int height) {
    State& state = *state_;
    const AVFrame& frame = *state.frame;
    std::vector<std::uint8_t> rgba(static_cast<std::size_t>(width) * height * 4);
    // Keeps the scaler while sizes and format stay the same; otherwise the old one is freed, so
    // its pointer must be replaced.
    state.scaler = sws_getCachedContext(state.scaler, frame.width, frame.height,
                                        static_cast<AVPixelFormat>(frame.format), width, height,
                                        AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr);
    if (!state.scaler) throw std::runtime_error("the film's colours can't be read");
    // Films of this size count their colours another way than older ones.
    const int* colors =
        sws_getCoefficients(frame.colorspace == AVCOL_SPC_BT709 ? SWS_CS_ITU709 : SWS_CS_ITU601);
    // The RGBA side uses the full range. Brightness stays at 0; contrast and saturation are
    // fixed-point numbers, where 1 << 16 is 1.
    sws_setColorspaceDetails(state.scaler, colors, frame.color_range == AVCOL_RANGE_JPEG, colors, 1, 0,
                             1 << 16, 1 << 16);
    // A negative stride writes upwards. For 4 x 3 pixels it is -16: the film's top row goes to
    // byte 32, the next to 16 and the last to 0.
    const int stride = -width * 4;
    std::uint8_t* const top = rgba.data() + static_cast<std::size_t>(height - 1) * width * 4;
    sws_scale(state.scaler, frame.data, frame.linesize, 0, frame.height, &top, &stride);
    return rgba;
}

std::string VideoFile::ReadSound() {
    State& state = *state_;
    if (state.sound < 0) return {};
    const Codec codec = state.Open(state.sound);
    AVChannelLayout stereo = AV_CHANNEL_LAYOUT_STEREO;
    SwrContext* made = nullptr;
    Check(swr_alloc_set_opts2(&made, &stereo, AV_SAMPLE_FMT_S16, SoundRate, &codec->ch_layout,
                              codec->sample_fmt, codec->sample_rate, 0, nullptr),
          "the sound can't be read");
    const std::unique_ptr<SwrContext, Freed<swr_free>> converter(made);
    Check(swr_init(made), "the sound can't be read");
    std::string samples;
    auto convert = [&](const std::uint8_t** data, int count) {
        constexpr int Bytes = SoundChannels * 2;
        const std::size_t before = samples.size();
        // An upper bound that includes what the converter still holds. The text grows by that much
        // and is then cut to what came: with room for 1000 samples and 940 converted, 3760 bytes
        // stay.
        const int most = swr_get_out_samples(made, count);
        samples.resize(before + static_cast<std::size_t>(most) * Bytes);
        auto* to = reinterpret_cast<std::uint8_t*>(samples.data() + before);
        const int converted = Check(swr_convert(made, &to, most, data, count), "the sound can't be read");
        samples.resize(before + static_cast<std::size_t>(converted) * Bytes);
    };
    while (state.Read(*codec, state.sound))
        convert(const_cast<const std::uint8_t**>(state.frame->extended_data), state.frame->nb_samples);
    // Without input, the converter gives out the samples it has held back; the sound would lack
    // its end without them.
    convert(nullptr, 0);
    Rewind();
    return samples.empty() ? samples : WavOf(samples);
}

}  // namespace engine
