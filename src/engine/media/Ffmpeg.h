// FFmpeg's objects with owners, and its errors as exceptions. Only for the .cpp files that read and write
// films.
#pragma once
extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

#include <memory>
#include <stdexcept>
#include <string>

namespace engine::ffmpeg {

inline int Check(int result, const char* what) {
    if (result >= 0) return result;
    char text[AV_ERROR_MAX_STRING_SIZE] = "";
    av_strerror(result, text, sizeof text);
    throw std::runtime_error(std::string(what) + ": " + text);
}

template <auto Free>
struct Freed {
    template <class T>
    void operator()(T* object) const {
        Free(&object);
    }
};
using Codec = std::unique_ptr<AVCodecContext, Freed<avcodec_free_context>>;
using Frame = std::unique_ptr<AVFrame, Freed<av_frame_free>>;
using Packet = std::unique_ptr<AVPacket, Freed<av_packet_free>>;

}  // namespace engine::ffmpeg
