/*
 * Encodes textures of one size into an MP4 file with H.264. The constructor opens encoder and file
 * and writes the header; each added picture is converted into one reused frame, whose time counts
 * the pictures, and goes through the encoder into the file. The encoder holds pictures back, so
 * finishing must come after the last one: it drains the encoder and writes the trailer, without
 * which the file can't be played.
 */
#include "engine/media/VideoWriter.h"

extern "C" {
#include <libavutil/opt.h>
#include <libswscale/swscale.h>
}

#include <stdexcept>

#include "engine/media/Ffmpeg.h"
#include "engine/render/Texture.h"

namespace engine {

using namespace ffmpeg;

struct VideoWriter::State {
    AVFormatContext* format = nullptr;
    Codec codec;
    Frame frame{av_frame_alloc()};
    Packet packet{av_packet_alloc()};
    SwsContext* converter = nullptr;
    AVStream* stream = nullptr;

    ~State() {
        sws_freeContext(converter);
        // The file's handle lies in the format, so it is closed before the format is freed.
        if (format) avio_closep(&format->pb);
        avformat_free_context(format);
    }

    // Hands over one picture, or null for the end, and writes whatever packets are ready. That may
    // be none, as the encoder looks at later pictures first.
    void Encode(const AVFrame* picture) {
        Check(avcodec_send_frame(codec.get(), picture), "a picture can't be encoded");
        for (;;) {
            const int result = avcodec_receive_packet(codec.get(), packet.get());
            if (result == AVERROR(EAGAIN) || result == AVERROR_EOF) return;
            Check(result, "a picture can't be encoded");
            packet->duration = 1;  // or the last picture would be cut off
            // From the encoder's units to the stream's: at 30 pictures a second and a stream time
            // base of 1/15360, picture 3 gets the time 1536.
            av_packet_rescale_ts(packet.get(), codec->time_base, stream->time_base);
            packet->stream_index = stream->index;
            // Takes over the packet's data and leaves it empty for the next round.
            Check(av_interleaved_write_frame(format, packet.get()), "the film can't be written");
        }
    }
};

VideoWriter::VideoWriter(const std::string& path, int width, int height, Options options)
    : state_(std::make_unique<State>()) {
    State& state = *state_;
    const AVCodec* encoder = avcodec_find_encoder_by_name("libx264");
    if (!encoder) throw std::runtime_error("there is no encoder for H.264");
    av_log_set_level(AV_LOG_FATAL);  // what fails is thrown
    Check(avformat_alloc_output_context2(&state.format, nullptr, "mp4", path.c_str()),
          "the film can't be made");

    state.codec.reset(avcodec_alloc_context3(encoder));
    AVCodecContext& codec = *state.codec;
    codec.width = width;
    codec.height = height;
    // One unit is one picture: at a rate of 30, picture 45 comes at 1.5 seconds.
    codec.time_base = {1, options.rate};
    codec.framerate = {options.rate, 1};
    // Colour is stored at half the width and height, so the encoder refuses odd sizes.
    codec.pix_fmt = AV_PIX_FMT_YUV420P;
    codec.colorspace = AVCOL_SPC_BT709;
    codec.color_primaries = AVCOL_PRI_BT709;
    codec.color_trc = AVCOL_TRC_BT709;
    codec.color_range = AVCOL_RANGE_MPEG;
    // MP4 keeps the encoder's parameters in its header and not among the pictures. The flag must
    // be set before the encoder is opened, and they are copied to the stream after that.
    codec.flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
    codec.thread_count = 1;  // the same pictures always make the same file
    av_opt_set(codec.priv_data, "preset", "slow", 0);
    av_opt_set(codec.priv_data, "tune", "animation", 0);
    av_opt_set_double(codec.priv_data, "crf", options.quality, 0);
    Check(avcodec_open2(&codec, encoder, nullptr), "the film can't be encoded");

    state.stream = avformat_new_stream(state.format, nullptr);
    // Only a wish: writing the header may choose another, which is why Encode converts the times.
    state.stream->time_base = codec.time_base;
    Check(avcodec_parameters_from_context(state.stream->codecpar, &codec), "the film can't be encoded");
    Check(avio_open(&state.format->pb, path.c_str(), AVIO_FLAG_WRITE), "the film can't be written");
    AVDictionary* settings = nullptr;
    // Moves the index to the front of the file at the end, so that playing can begin before all of
    // it is loaded.
    av_dict_set(&settings, "movflags", "+faststart", 0);
    const int started = avformat_write_header(state.format, &settings);
    // Freed before the check, which may throw.
    av_dict_free(&settings);
    Check(started, "the film can't be written");

    state.frame->width = width;
    state.frame->height = height;
    state.frame->format = codec.pix_fmt;
    state.frame->pts = 0;
    Check(av_frame_get_buffer(state.frame.get(), 0), "there is no memory for a picture");
    state.converter = sws_getContext(width, height, AV_PIX_FMT_RGBA, width, height, codec.pix_fmt,
                                     SWS_BICUBIC | SWS_ACCURATE_RND, nullptr, nullptr, nullptr);
    const int* colors = sws_getCoefficients(SWS_CS_ITU709);
    // From the full range of RGBA to the limited one, as the codec's color_range declares it.
    sws_setColorspaceDetails(state.converter, colors, 1, colors, 0, 0, 1 << 16, 1 << 16);
}

VideoWriter::~VideoWriter() = default;

void VideoWriter::Add(const Texture& picture) {
    AVFrame& frame = *state_->frame;
    if (picture.Width() != frame.width || picture.Height() != frame.height)
        throw std::runtime_error("a picture has another size than the film");
    // The encoder may still refer to the buffer of an earlier picture; this gives the frame a new
    // one then, so that the waiting picture isn't overwritten.
    Check(av_frame_make_writable(&frame), "there is no memory for a picture");
    const int stride = -frame.width * 4;  // the lowest row comes first
    const std::uint8_t* const top =
        picture.Pixels().data() - static_cast<std::ptrdiff_t>(stride) * (frame.height - 1);
    sws_scale(state_->converter, &top, &stride, 0, frame.height, frame.data, frame.linesize);
    state_->Encode(&frame);
    ++frame.pts;
}

void VideoWriter::Finish() {
    state_->Encode(nullptr);
    Check(av_write_trailer(state_->format), "the film can't be written");
}

}  // namespace engine
