/*
 * Turns outlines traced by hand into a mask of one byte per texel that tells water from land.
 * Create looks a picture up by name, and the constructor paints its regions in order, notes the
 * bounds of the water, softens the shores and makes a texture of the result. Sample reads the same
 * bytes that went into the texture, so both agree on where water is. A mask doesn't change once it
 * is built.
 */
#include "ui/effects/UIPlotWaterMask.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

#include "engine/render/Texture.h"
#include "ui/effects/EffectMath.h"

namespace Zantor {
namespace {

using engine::Vector2;
using Mask = UIPlotWaterMask;
using Waters = std::map<std::string, std::vector<Mask::Region>>;

// Built at the first call and kept. Holes stand after the water that they cut, since a later
// region paints over an earlier one. Polygons that share an edge, as the two of bg_aomen do at x =
// 610, join without a seam.
const Waters& ClassicWaters() {
    static const Waters waters = {
        {"bg_aomen",
         {Mask::Polygon({0, 565, 610, 565, 610, 617, 305, 617, 0, 617}),
          Mask::Polygon({610, 565, 956, 565, 871, 617, 610, 617})}},
        {"bg_bali", {Mask::Polygon({0, 702, 1184, 702, 1219, 723, 1672, 723, 1672, 938, 836, 938, 0, 938})}},
        {"bg_boshidun",
         {Mask::Polygon({0,   594,  1122, 594,  1141, 638,  1202, 648, 1324, 648, 1395,
                         634, 1404, 613,  1672, 613,  1672, 938,  836, 938,  0,   938}),
          Mask::Hole({1202, 643, 1324, 643, 1315, 652, 1210, 652})}},
        {"bg_chezhan", {Mask::Polygon({0, 634, 993, 634, 968, 687, 902, 784, 798, 938, 401, 938, 0, 938})}},
        {"bg_daban", {Mask::Polygon({0, 745, 1342, 745, 1320, 793, 1306, 843, 1294, 938, 0, 938})}},
        {"bg_dibai",
         {Mask::Polygon({84,  683,  1410, 671, 1363, 690, 1294, 720, 1216, 755, 1110,
                         794, 1005, 831,  897, 868,  782, 905,  670, 938,  330, 938,
                         398, 902,  451,  864, 476,  821, 477,  731, 84,   731}),
          Mask::Hole({184, 654, 246, 654, 246, 737, 184, 737}),
          Mask::Hole({389, 645, 445, 645, 445, 736, 389, 736})}},
        {"bg_guangchang", {Mask::Polygon({0,   631,  1472, 631,  1524, 643,  1561, 680,  1573, 723, 1564,
                                          775, 1533, 828,  1480, 871,  1419, 897,  1358, 904,  0,   904})}},
        {"bg_jilongpo", {Mask::Polygon({334, 755, 566, 755, 792, 755, 1017, 755, 951, 798, 885, 840,
                                        819, 883, 566, 883, 322, 883, 70,   883, 157, 840, 246, 797})}},
        {"bg_lundun", {Mask::Polygon({0,    612, 911,  612, 921, 645, 1306, 645, 1672, 645,
                                      1672, 938, 1254, 938, 836, 938, 418,  938, 0,    938})}},
        {"bg_maiami", {Mask::Polygon({0, 556, 1075, 556, 1075, 601, 871, 606, 522, 640, 0, 671})}},
        {"bg_mangu",
         {Mask::Polygon({0,    653, 279, 653, 557, 653, 836, 653, 1089, 653, 1089, 784,
                         1089, 938, 836, 938, 557, 938, 279, 938, 0,    938, 0,    784}),
          Mask::Polygon({1089, 653, 1376, 653, 1672, 653, 1672, 784, 1672, 938, 1376, 938, 1089, 938})}},
        {"bg_mengmai",
         {Mask::Polygon({0,    603, 540,  603, 1076, 603, 1076, 631, 1672, 631, 1672, 784,
                         1672, 938, 1254, 938, 836,  938, 418,  938, 0,    938, 0,    784}),
          Mask::Hole({0, 631, 836, 631, 1672, 631, 1672, 690, 836, 690, 0, 690})}},
        {"bg_niuyue", {Mask::Polygon({0,    612, 1099, 612, 1106, 643, 1167, 653, 1289, 658, 1419, 653,
                                      1482, 643, 1489, 612, 1672, 612, 1672, 938, 836,  938, 0,    938})}},
        {"bg_qidian", {Mask::Polygon({1037, 626, 1334, 626, 1319, 648, 1037, 648})}},
        {"bg_shenzhen",
         {Mask::Polygon({0,   594,  120, 594,  120, 608,  137, 608,  137,  594,  253,  594, 253,  613, 269,
                         613, 269,  594, 425,  594, 425,  608, 442,  608,  442,  594,  601, 594,  601, 613,
                         617, 613,  617, 594,  934, 594,  940, 653,  1219, 653,  1355, 653, 1355, 702, 1374,
                         735, 1444, 735, 1458, 707, 1453, 653, 1672, 653,  1672, 938,  0,   938})}},
        {"bg_xianggang",
         {Mask::Polygon({250, 547, 958, 547, 967, 648, 1672, 648, 1672, 938,
                         0,   938, 0,   662, 352, 662, 352,  610, 287,  566}),
          Mask::Hole({1128, 648, 1410, 648, 1372, 742, 1182, 742})}},
        {"bg_xini",
         {Mask::Polygon(
              {0, 598, 1014, 598, 1014, 608, 1040, 636, 1526, 636, 1526, 938, 1019, 938, 505, 938, 0, 938}),
          Mask::Polygon({1526, 598, 1672, 598, 1672, 938, 1526, 938})}},
        {"bg_xinjiapo",
         {Mask::Polygon({0,   612,  374, 612,  749, 612, 1123, 612, 1306, 612, 1489, 612, 1672, 612, 1672,
                         938, 1393, 938, 1115, 938, 836, 938,  557, 938,  279, 938,  0,   938,  0,   775}),
          Mask::Hole({1249, 606, 1289, 606, 1324, 606, 1324, 639, 1289, 639, 1249, 639}),
          Mask::Hole({1324, 606, 1364, 606, 1402, 606, 1402, 639, 1376, 639, 1350, 639, 1324, 639}),
          Mask::Hole({1402, 606, 1437, 606, 1472, 606, 1472, 639, 1437, 639, 1402, 639}),
          Mask::Hole({1472, 606, 1505, 606, 1538, 606, 1538, 639, 1505, 639, 1472, 639}),
          Mask::Hole({1141, 606, 1180, 606, 1180, 617, 1141, 617}),
          Mask::Hole({1194, 606, 1230, 606, 1230, 617, 1194, 617}),
          Mask::Hole({1242, 606, 1249, 606, 1249, 617, 1242, 617})}},
    };
    return waters;
}
// At night only beaches have water that moves as a whole.
const Waters& AlternateWaters() {
    static const Waters waters = {
        {"bg_maiami", {Mask::Polygon({0,   556, 540, 556, 1075, 556, 1075, 601, 975, 602, 871, 606, 758,
                                      615, 644, 627, 522, 640,  392, 651,  261, 660, 131, 667, 0,   671})}},
        {"bg_manila",
         {Mask::Polygon({0, 563, 418, 563, 833, 563, 833, 633, 610, 635, 392, 639, 174, 642, 0, 643}),
          Mask::Polygon({1224, 563, 1466, 563, 1470, 637, 1393, 636, 1306, 635, 1230, 633})}},
    };
    return waters;
}

// Each call paints a new mask, which then belongs to the caller. A name that isn't in the table
// gives null.
std::unique_ptr<Mask> Find(const Waters& waters, const std::string& artwork) {
    auto found = waters.find(artwork);
    return found == waters.end() ? nullptr : std::make_unique<Mask>(found->second);
}

}  // namespace

// The two tables don't stand in for each other: bg_bali has water by day, but with
// alternateArtwork it gets null. bg_maiami is in both, with different outlines.
std::unique_ptr<Mask> Mask::Create(const std::string& artwork, bool alternateArtwork) {
    return alternateArtwork ? CreateAlternate(artwork) : Find(ClassicWaters(), artwork);
}
std::unique_ptr<Mask> Mask::CreateAlternate(const std::string& artwork) {
    return Find(AlternateWaters(), artwork);
}

// Corners become shares of the picture, so the mask fits it at any resolution. The y is turned
// over because tracing counts from the top: (836, 702) becomes (0.5, 0.254).
Mask::Region Mask::Shape(bool exclude, std::initializer_list<int> xy) {
    Region region;
    region.exclude = exclude;
    // Takes two numbers at a time, so the list must have an even length.
    for (const int* x = xy.begin(); x != xy.end(); x += 2)
        region.points.emplace_back(static_cast<float>(x[0]) / 1672, 1 - static_cast<float>(x[1]) / 941);
    return region;
}

// Needs at least one region that is not a hole, or the bounds stay inside out and FeatherInward
// has no proper rows to work on.
Mask::UIPlotWaterMask(const std::vector<Region>& regions) : pixels_(std::size_t{Width} * Height) {
    // Starts inside out, so that the first corner of water sets both. Holes don't count, as they
    // can only take water away.
    Vector2 low(1), high(0);
    for (const Region& region : regions) {
        if (!region.exclude)
            for (const Vector2 point : region.points)
                low = glm::min(low, point), high = glm::max(high, point);
        Rasterize(region);
    }
    bounds_ = {low.x, low.y, high.x - low.x, high.y - low.y};
    // Comes after the last region, so that the shores of holes are softened too, and after the
    // bounds, which tell it the rows to look at.
    FeatherInward();
    texture_ = engine::Texture::FromBytes(Width, Height, pixels_);
}

// Fills, in each row, from every odd crossing with the outline to the next one.
void Mask::Rasterize(const Region& region) {
    std::vector<float> crossings;
    for (int row = 0; row < Height; ++row) {
        // A row is judged at the middle of its texels.
        const float y = (static_cast<float>(row) + 0.5f) / Height;
        crossings.clear();
        Vector2 a = region.points.back();
        for (const Vector2 b : region.points) {
            // An edge counts if just one of its ends lies above the row. So a corner on the row
            // isn't counted twice, crossings come in pairs, and a level edge is passed over before
            // it could lead to a division by zero.
            if ((a.y > y) != (b.y > y)) crossings.push_back(b.x + (y - b.y) * (a.x - b.x) / (a.y - b.y));
            a = b;
        }
        // The crossings come in the order of the outline, but pairs make sense only from left to
        // right. An outline that bends back, such as a bay, gives four or more.
        std::ranges::sort(crossings);
        for (std::size_t i = 0; i + 1 < crossings.size(); i += 2) {
            // A texel is filled if its middle lies between the crossings. The edge at x = 610
            // falls on 373.59 of 1024 texels: the region to its left ends with texel 373, the one
            // to its right begins with 374.
            const int from = std::max(static_cast<int>(std::ceil(crossings[i] * Width - 0.5f)), 0);
            const int to = std::min(static_cast<int>(std::floor(crossings[i + 1] * Width - 0.5f)), Width - 1);
            if (from <= to)
                std::fill_n(pixels_.begin() + row * Width + from, to - from + 1, region.exclude ? 0 : 255);
        }
    }
}

// Water fades in over four texels from the shore; nothing is added outside. Each texel's distance is one more
// than its nearest neighbour's, found in one pass upwards and one back. Only rows with water are looked at.
void Mask::FeatherInward() {
    constexpr int Reach = 4;
    // One row more on each side takes in the dry row from which the fading starts. At the border
    // of the picture there is none, so water that runs out of the picture doesn't fade towards
    // that border.
    const int low = std::max(static_cast<int>(bounds_.y * Height) - 1, 0);
    const int high = std::min(static_cast<int>(bounds_.Top() * Height) + 1, Height - 1);
    const auto begin = pixels_.begin() + low * Width, end = pixels_.begin() + (high + 1) * Width;
    // From here to the last transform the bytes hold distances from land and not brightness: 0 is
    // land, and 4 stands for four or more.
    std::transform(begin, end, begin, [](std::uint8_t pixel) { return pixel ? Reach : 0; });
    const auto lower = [&](int at, int beside, int row) {
        // Looks at three neighbours that this pass has already been to, or that lie on the border.
        // The sum is an int, and taking the smaller keeps a texel from ever growing: 4 beside 4
        // stays 4, not 5.
        const int nearest = std::min({pixels_[at + beside], pixels_[at + row], pixels_[at + row + beside]});
        pixels_[at] = static_cast<std::uint8_t>(std::min<int>(pixels_[at], nearest + 1));
    };
    // Takes the distance from land on the left and below. A row of 0 4 4 4 4 4 becomes 0 1 2 3 4 4
    // if the row below doesn't lower it further.
    for (int row = low + 1; row <= high; ++row)
        for (int column = 1; column < Width; ++column) lower(row * Width + column, -1, -Width);
    // The same from the right and above. It must run the other way, so that each texel finds its
    // neighbours finished.
    for (int row = high - 1; row >= low; --row)
        for (int column = Width - 2; column >= 0; --column) lower(row * Width + column, 1, Width);
    // Brightness for each distance, worked out once: with the usual smoothstep curve 0, 39, 127,
    // 215 and 255.
    std::array<std::uint8_t, Reach + 1> covers;
    for (int distance = 0; distance <= Reach; ++distance)
        covers[distance] = static_cast<std::uint8_t>(255 * SmoothStep(static_cast<float>(distance) / Reach));
    std::transform(begin, end, begin, [&](std::uint8_t distance) { return covers[distance]; });
}

// Mixes the four nearest texels by how near they are. Outside the picture there is no water.
float Mask::Sample(Vector2 uv) const {
    if (uv.x < 0 || uv.x > 1 || uv.y < 0 || uv.y > 1) return 0;
    // Values belong to the middles of texels, hence the half: uv.x = 0.5 gives 511.5, an equal mix
    // of columns 511 and 512. The clamp holds the outer half texel at the value of the border.
    const float x = std::clamp(uv.x * Width - 0.5f, 0.0f, Width - 1.0f);
    const float y = std::clamp(uv.y * Height - 0.5f, 0.0f, Height - 1.0f);
    const int left = static_cast<int>(x), low = static_cast<int>(y);
    // On the last column or row the neighbour is the texel itself, which keeps the reading inside
    // the array.
    const int right = std::min(left + 1, Width - 1), high = std::min(low + 1, Height - 1);
    const auto between = [](float a, float b, float share) { return a + (b - a) * share; };
    const auto inRow = [&](int row) {
        return between(pixels_[row * Width + left], pixels_[row * Width + right],
                       x - static_cast<float>(left));
    };
    return between(inRow(low), inRow(high), y - static_cast<float>(low)) / 255;
}

}  // namespace Zantor
