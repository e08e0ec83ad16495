/*
 * Teaches the catalogue to make a film from an entry's file, and reads size and length once,
 * through a reader that lives only during construction and shares the bytes instead of copying
 * them.
 */
#include "engine/media/VideoClip.h"

#include "engine/assets/Catalogue.h"
#include "engine/core/Files.h"
#include "engine/media/VideoFile.h"

namespace engine {
namespace {

const bool registered = Catalogue::RegisterType<VideoClip>(AssetKind::Video, [](const AssetEntry& entry) {
    return std::make_shared<VideoClip>(entry.address, Files::Read(entry.file));
});

}  // namespace

VideoClip::VideoClip(std::string address, std::string data)
    : address_(std::move(address)), data_(std::make_shared<const std::string>(std::move(data))) {
    const VideoFile file(address_, data_);
    width_ = file.Width();
    height_ = file.Height();
    length_ = file.Length();
}

}  // namespace engine
