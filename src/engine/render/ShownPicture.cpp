#include "engine/render/ShownPicture.h"

#include <unordered_map>

namespace engine {
namespace {

// Areas that lie near each other are drawn as one: this many pixels cost about as much as going through all
// pieces once more.
constexpr std::int64_t Spare = 64 * 64;
constexpr std::size_t MostAreas = 16;

std::int64_t Waste(const PixelRect& a, const PixelRect& b) {
    return a.Joined(b).Area() - a.Area() - b.Area();
}

}  // namespace

std::vector<PixelRect> ShownPicture::Change(std::initializer_list<const Drawing*> drawings,
                                            const PixelRect& screen) {
    nextVersions_.clear();
    for (const Drawing* drawing : drawings) nextVersions_.push_back(drawing->version);
    if (known_ && screen == screen_ && nextVersions_ == versions_) return {};
    std::swap(versions_, nextVersions_);

    next_.clear();
    for (const Drawing* drawing : drawings)
        for (const Drawing::Piece& piece : drawing->pieces)
            if (!piece.bounds.IsEmpty()) next_.push_back({piece.owner, piece.look, piece.bounds});
    areas_.clear();
    if (known_ && screen == screen_) {
        FindDifferences();
    } else {
        areas_.push_back(screen);
    }
    known_ = true;
    screen_ = screen;
    std::swap(shown_, next_);
    return areas_;
}

void ShownPicture::FindDifferences() {
    // Most of it is as it was; the rest lies between two ends.
    std::size_t first = 0, shownEnd = shown_.size(), nextEnd = next_.size();
    while (first < shownEnd && first < nextEnd && shown_[first] == next_[first]) ++first;
    while (shownEnd > first && nextEnd > first && shown_[shownEnd - 1] == next_[nextEnd - 1]) {
        --shownEnd;
        --nextEnd;
    }

    std::unordered_map<const void*, std::size_t> places;
    for (std::size_t i = first; i < shownEnd; ++i)
        if (!places.emplace(shown_[i].owner, i).second) Add(shown_[i].bounds);  // only its first is followed
    std::size_t furthest = 0;
    for (std::size_t i = first; i < nextEnd; ++i) {
        const Piece& piece = next_[i];
        auto before = places.find(piece.owner);
        if (before == places.end()) {
            Add(piece.bounds);
            continue;
        }
        // One that was drawn before others that it now follows may lie over them.
        const bool follows = before->second < furthest;
        furthest = std::max(furthest, before->second);
        if (const Piece& old = shown_[before->second]; follows || !(old == piece)) {
            Add(old.bounds);
            Add(piece.bounds);
        }
        places.erase(before);
    }
    for (auto& [owner, place] : places) Add(shown_[place].bounds);
}

void ShownPicture::Add(PixelRect area) {
    area = area.Cut(screen_);
    if (area.IsEmpty()) return;
    for (std::size_t i = 0; i < areas_.size();) {
        if (Waste(areas_[i], area) > Spare) {
            ++i;
            continue;
        }
        // Larger than before it may reach others that it passed.
        area = areas_[i].Joined(area);
        areas_[i] = areas_.back();
        areas_.pop_back();
        i = 0;
    }
    areas_.push_back(area);
    if (areas_.size() <= MostAreas) return;

    std::size_t best = 0;
    for (std::size_t i = 1; i + 1 < areas_.size(); ++i)
        if (Waste(areas_[i], area) < Waste(areas_[best], area)) best = i;
    areas_.pop_back();
    std::swap(areas_[best], areas_.back());
    area = areas_.back().Joined(area);
    areas_.pop_back();
    Add(area);
}

}  // namespace engine
