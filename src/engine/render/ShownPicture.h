// Remembers what a surface shows, and finds the areas in which the next picture differs from it. Only these
// are drawn again: nothing while all stands still, and little where a figure breathes.
#pragma once
#include <initializer_list>
#include <vector>

#include "engine/render/Drawing.h"

namespace engine {

class ShownPicture {
public:
    // Takes the drawings, which lie over one another, as shown from now on. Whoever calls it draws the areas.
    std::vector<PixelRect> Change(std::initializer_list<const Drawing*> drawings, const PixelRect& screen);

    // The next picture is drawn whole.
    void Forget() { known_ = false; }

private:
    struct Piece {
        const void* owner;
        std::uint64_t look;
        PixelRect bounds;
        bool operator==(const Piece&) const = default;
    };

    void FindDifferences();
    void Add(PixelRect area);

    bool known_ = false;
    std::vector<unsigned> versions_, nextVersions_;
    std::vector<Piece> shown_, next_;
    std::vector<PixelRect> areas_;
    PixelRect screen_;
};

}  // namespace engine
