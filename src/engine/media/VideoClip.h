// A film of the catalogue, as it lies on disk. A video player shows it.
#pragma once
#include <memory>
#include <string>

namespace engine {

class VideoClip {
public:
    // Throws std::runtime_error for what is no film.
    VideoClip(std::string address, std::string data);

    const std::string& Address() const { return address_; }
    const std::shared_ptr<const std::string>& Data() const { return data_; }
    int Width() const { return width_; }
    int Height() const { return height_; }
    double Length() const { return length_; }  // in seconds

private:
    std::string address_;
    std::shared_ptr<const std::string> data_;
    int width_, height_;
    double length_;
};

}  // namespace engine
