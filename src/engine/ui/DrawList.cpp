#include "engine/ui/DrawList.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <span>
#include <typeinfo>
#include <unordered_map>
#include <unordered_set>

#include "engine/core/Clock.h"
#include "engine/render/Font.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/RectMask.h"
#include "engine/ui/Screen.h"
#include "engine/ui/StencilMask.h"

namespace engine {
namespace {

enum class Role { Other, Graphic, Canvas, Group, Mask, Stencil };

// A dynamic cast for every component of the tree would cost more than all the rest of the walk.
Role RoleOf(Component& component) {
    static std::unordered_map<const std::type_info*, Role> roles;
    auto [found, added] = roles.try_emplace(&typeid(component), Role::Other);
    if (added) {
        if (dynamic_cast<Graphic*>(&component)) found->second = Role::Graphic;
        if (dynamic_cast<Canvas*>(&component)) found->second = Role::Canvas;
        if (dynamic_cast<CanvasGroup*>(&component)) found->second = Role::Group;
        if (dynamic_cast<RectMask*>(&component)) found->second = Role::Mask;
        if (dynamic_cast<StencilMask*>(&component)) found->second = Role::Stencil;
    }
    return found->second;
}

// Pictures stay exact; whatever else changes its size gets room to grow.
int WithRoom(int needed, int quad) {
    if (needed <= quad) return quad;
    return (needed + needed / 4 + 8 * quad - 1) / (8 * quad) * (8 * quad);
}

int ToPixel(float place) {
    return static_cast<int>(std::clamp(place, -30000.0f, 30000.0f));
}
// The edges of pixels below and above a place, which may be off by the hundredth part of one: as calls, floor
// and ceil would take longer than all the rest that is done for a graphic that moves.
int Below(float place) {
    return static_cast<int>(std::clamp(place, -30000.0f, 30000.0f) + 30000.004f) - 30000;
}
int Above(float place) {
    return static_cast<int>(std::clamp(place, -30000.0f, 30000.0f) + 30000.996f) - 30000;
}

// Two points that are reckoned with as one: written with single numbers, moving them would take twice as
// long.
using Four = float __attribute__((ext_vector_type(4)));
Four Twice(Vector2 point) {
    return {point.x, point.y, point.x, point.y};
}
Four Load(const Vector2* points) {
    Four result;
    std::memcpy(&result, points, sizeof result);
    return result;
}
void Store(Four both, Vector2* points) {
    std::memcpy(points, &both, sizeof both);
}
Four Positive(Four values) {
    return values < 0 ? -values : values;
}
// The pixels of the screen that a box touches, give or take the hundredth part of one.
PixelRect PixelsWithin(Four box, Four screen) {
    box = box < screen ? box : screen;
    box = box > 0 ? box : 0;
    const auto pixels = __builtin_convertvector(box + Four{0.004f, 0.004f, 0.996f, 0.996f},
                                                int __attribute__((ext_vector_type(4))));
    return std::bit_cast<PixelRect>(pixels);
}

bool IsPlain(const Material* material) {
    return !material || material->GetShader() == Shader::Default();
}

bool LiesOn(const Graphic& graphic, Vector2 point) {
    const Transform& transform = graphic.GetTransform();
    return transform.LocalRect().Contains(Vector2(transform.ToLocal({point, transform.Position().z})));
}

template <class T>
std::uint64_t NumberOf(const T& value) {
    if constexpr (std::is_pointer_v<T>)
        return static_cast<std::uint64_t>(reinterpret_cast<std::uintptr_t>(value));
    else
        return std::bit_cast<std::uint64_t>(value);
}

// Neither turned nor mirrored, as nearly all is. These numbers are needed anyway; as floats each of the four
// would be compared for itself.
bool IsUpright(const Transform::FlatPlace& place) {
    return NumberOf(place.right) >> 31 == 0 && (NumberOf(place.up) & 0x80000000FFFFFFFF) == 0;
}

// Another number when it colours pixels differently, which one with a clock in its shader does all the time.
std::uint64_t LookOf(const Material& material) {
    std::uint64_t look = Mix(NumberOf(&material), material.Version());
    if (material.GetShader()->UsesTime()) look = Mix(look, NumberOf(Clock::UnscaledTime()));
    for (const Shader::Property& property : material.GetShader()->Properties())
        if (property.type == Shader::Type::Texture)
            if (auto texture = material.GetTexture(property.name)) look = Mix(look, texture->Version());
    return look;
}

}  // namespace

void DrawList::Update() {
    drawnFrame_ = Clock::Frame();
    if (TreeChanged()) Collect();
    if (unbuilt_) BuildAll();
    BuildDirty();
    // Glyphs that these texts needed may have moved those of others. Texts that together need more than a
    // full texture would move them for ever.
    for (int tries = 0; tries < 4 && fontGeneration_ != Font::Generation(); ++tries) {
        fontGeneration_ = Font::Generation();
        for (Row& row : rows_)
            if (row.choice.field) row.graphic->MarkVerticesDirty();
        BuildDirty();
    }

    UpdateAlphas(true);
    UpdateMaterials();
    UpdateClips();
    UpdateScreen();
    if (batchesDirty_) MakeBatches(true);
    LookAtSources();
    UpdatePositions();
    if (piecesDirty_ || looksDirty_) UpdatePieces();
}

void DrawList::BuildAll() {
    unbuilt_ = false;
    dirty_.clear();
    withMaterial_.clear();
    for (Row& row : rows_) row.graphic->Rebuild();
    AssignRuns();
}

void DrawList::BuildDirty() {
    bool tooShort = false;
    // Building one may mark others.
    for (std::size_t i = 0; i < dirty_.size(); ++i) tooShort |= !BuildRow(dirty_[i]);
    dirty_.clear();
    if (tooShort) AssignRuns();
}

void DrawList::Collect() {
    treeDirty_ = false;
    treeVersion_ = scene_.TreeVersion();
    found_.clear();
    layers_.clear();
    groups_.clear();
    clips_.clear();
    shapes_.clear();
    for (SceneObject* root : scene_.Roots()) Walk(*root, {});
    for (std::size_t i = groups_.size(); i-- > 0;)
        if (groups_[i].parent >= 0) groups_[groups_[i].parent].graphics += groups_[i].graphics;

    // By layer, and within a layer as found: each layer gets its stretch of the rows.
    std::vector<int> order(layers_.size());
    for (std::size_t i = 0; i < order.size(); ++i) order[i] = static_cast<int>(i);
    std::sort(order.begin(), order.end(),
              [&](int a, int b) { return std::pair(layers_[a].order, a) < std::pair(layers_[b].order, b); });
    int next = 0;
    for (int layer : order) next += std::exchange(layers_[layer].count, next);
    rows_.resize(found_.size());
    for (auto& [layer, row] : found_) {
        int number = layers_[layer].count++;
        row.graphic->list_ = this;
        row.graphic->row_ = number;
        rows_[number] = std::move(row);
    }

    movers_.assign(rows_.size(), {});
    moved_.resize(rows_.size());
    for (std::size_t i = 0; i < rows_.size(); ++i) movers_[i].transform = &rows_[i].graphic->GetTransform();
    dirty_.clear();
    unbuilt_ = true;
}

void DrawList::Walk(SceneObject& object, Place place) {
    if (!object.IsActiveInHierarchy()) return;
    Graphic* graphic = nullptr;
    const StencilMask* stencil = nullptr;
    int clipBelow = place.clip;
    for (auto& component : object.Components()) {
        Role role = RoleOf(*component);
        if (role == Role::Other) continue;
        bool enabled = component->IsActiveAndEnabled();
        if (role == Role::Canvas) {
            if (!enabled) return;
            auto& canvas = static_cast<Canvas&>(*component);
            if (place.layer < 0 || canvas.OverrideSorting()) {
                place.layer = static_cast<int>(layers_.size());
                place.clip = clipBelow = place.mask = -1;
                layers_.push_back({canvas.SortingOrder(), 0});
            }
        }
        if (!enabled) continue;
        if (role == Role::Graphic) {
            graphic = static_cast<Graphic*>(component.get());
        } else if (role == Role::Group) {
            auto* group = static_cast<CanvasGroup*>(component.get());
            groups_.push_back({group, group->IgnoreParents() ? -1 : place.group});
            place.group = static_cast<int>(groups_.size()) - 1;
        } else if (role == Role::Mask) {
            clips_.push_back({static_cast<RectMask*>(component.get()), clipBelow, {}});
            clipBelow = static_cast<int>(clips_.size()) - 1;
        } else if (role == Role::Stencil) {
            stencil = static_cast<StencilMask*>(component.get());
        }
    }
    if (graphic && place.layer >= 0) {
        const bool cut = graphic->Maskable();
        Row row{graphic, place.group, cut ? place.clip : -1, cut ? place.mask : -1,
                stencil && !stencil->ShowGraphic()};
        found_.emplace_back(place.layer, std::move(row));
        ++layers_[place.layer].count;
        if (place.group >= 0) ++groups_[place.group].graphics;
        if (stencil) {
            shapes_.push_back({graphic, place.mask});
            place.mask = static_cast<int>(shapes_.size()) - 1;
        }
    }
    place.clip = clipBelow;
    for (SceneObject* child : object.Children()) Walk(*child, place);
}

// Lays all rows one after the other and writes them.
void DrawList::AssignRuns() {
    int vertices = 0, indices = 0;
    for (std::size_t i = 0; i < rows_.size(); ++i) {
        Row& row = rows_[i];
        const Mesh& mesh = row.graphic->mesh_;
        row.count = mesh.VertexCount();
        row.indexCount = static_cast<int>(mesh.triangles.size());
        row.capacity = std::max(row.capacity, WithRoom(row.count, 4));
        row.indexCapacity = std::max(row.indexCapacity, WithRoom(row.indexCount, 6));
        row.first = vertices;
        row.firstIndex = indices;
        row.paint = row.triangles = 0;
        vertices += row.capacity;
        indices += row.indexCapacity;
        ReadSources(static_cast<int>(i));
    }
    drawing_.positions.assign(vertices, {});
    drawing_.looks.assign(vertices, {});
    drawing_.indices.assign(indices, 0);
    drawing_.pieces.assign(rows_.size(), {});
    ++drawing_.version;
    local_.assign(vertices, {});
    alphasDirty_ = true;
    UpdateAlphas(false);
    MakeBatches(false);
    for (std::size_t i = 0; i < rows_.size(); ++i) WriteRow(static_cast<int>(i));
    ++drawing_.positionsVersion;
    ++drawing_.looksVersion;
    ++drawing_.indicesVersion;
}

bool DrawList::BuildRow(int number) {
    Row& row = rows_[number];
    row.graphic->Rebuild();
    const Mesh& mesh = row.graphic->mesh_;
    if (mesh.VertexCount() > row.capacity || static_cast<int>(mesh.triangles.size()) > row.indexCapacity)
        return false;
    ReadSources(number);
    WriteRow(number);
    return true;
}

// Where its pixels come from: texture and material.
void DrawList::ReadSources(int number) {
    Row& row = rows_[number];
    auto texture = row.graphic->MainTexture();
    if (!texture) texture = Texture::White();
    if (texture != row.texture || row.graphic->Material() != row.material) {
        if (row.graphic->Material() && !row.material) withMaterial_.push_back(number);
        row.texture = std::move(texture);
        row.material = row.graphic->Material();
        row.materialVersion = 0;
        row.choice.saturation = 255;
        row.choice.field = row.texture->GetFormat() == Texture::Format::DistanceField;
        row.paint = 0;
        batchesDirty_ = true;
    }
}

void DrawList::WriteRow(int number) {
    Row& row = rows_[number];
    const Mesh& mesh = row.graphic->mesh_;
    row.count = mesh.VertexCount();
    for (int i = 0; i < row.count; ++i) local_[row.first + i] = mesh.vertices[i].position;
    const Graphic::MeshParts& parts = row.graphic->parts_;
    movers_[number].box = {parts.low, parts.high};
    if (std::exchange(row.paint, parts.paint) != parts.paint) WriteColors(number);
    if (std::exchange(row.triangles, parts.triangles) != parts.triangles) WriteIndices(number);
    UpdateLook(number);
    ShowOrHide(number);
}

// Unused ones stay on one vertex and draw nothing.
void DrawList::WriteIndices(int number) {
    Row& row = rows_[number];
    const Mesh& mesh = row.graphic->mesh_;
    const auto first = static_cast<std::uint32_t>(row.first);
    const auto needed = static_cast<int>(mesh.triangles.size());
    std::uint32_t* index = &drawing_.indices[row.firstIndex];
    for (int i = 0; i < std::max(needed, row.indexCount); ++i) {
        const std::uint32_t corner = i < needed ? mesh.triangles[i] : 0;
        index[i] = first + (corner < mesh.vertices.size() ? corner : 0);
    }
    ++drawing_.indicesVersion;
    if (row.indexCount == 0 && needed > 0) batchesDirty_ = true;  // no batch knows of its texture yet
    row.indexCount = needed;
}

unsigned DrawList::Row::Strength() const {
    return static_cast<unsigned>(std::lround(std::clamp(alpha, 0.0f, 1.0f) * 256));
}

void DrawList::WriteColors(int number) {
    Row& row = rows_[number];
    const Vertex* vertex = row.graphic->mesh_.vertices.data();
    Drawing::Look* look = drawing_.looks.data() + row.first;
    const Drawing::Choice choice = row.choice;
    const unsigned alpha = row.Strength();
    for (int i = 0, count = row.count; i < count; ++i) {
        // As one number: alpha, its highest byte, changed alone would stall every vertex.
        auto color = std::bit_cast<std::uint32_t>(vertex[i].color);
        color = (color & 0xFFFFFF) | ((color >> 24) * alpha >> 8) << 24;
        look[i] = {vertex[i].uv, std::bit_cast<Color32>(color), choice};
    }
    ++drawing_.looksVersion;
}

// What can't be seen is folded into one point, so that batches need not know of it.
void DrawList::ShowOrHide(int number) {
    Row& row = rows_[number];
    Mover& mover = movers_[number];
    mover.first = row.first;
    mover.count = row.alpha > 0 ? row.count : 0;
    mover.version = mover.transform->Version() - 1;
    if (mover.count > 0 || row.count == 0) return;
    std::fill_n(drawing_.positions.begin() + row.first, row.count, Vector2(0, 0));
    ++drawing_.positionsVersion;
}

void DrawList::UpdateAlphas(bool write) {
    bool changed = alphasDirty_;
    for (Group& group : groups_)
        if (const float own = group.group->Alpha(); own != group.own) {
            group.own = own;
            changed = true;
        }
    if (!changed) return;
    alphasDirty_ = false;
    looksDirty_ = true;

    static const Group none{nullptr, -1};
    auto at = [&](int group) -> const Group& { return group < 0 ? none : groups_[group]; };
    drawing_.sheets.clear();
    for (Group& group : groups_) {
        group.alpha = group.own * at(group.parent).alpha;
        group.sheet = at(group.parent).sheet;
        if (group.graphics > 1) PutOnSheet(group.group, group.alpha, group.sheet);
    }
    for (std::size_t i = 0; i < rows_.size(); ++i) {
        Row& row = rows_[i];
        float alpha = row.graphic->DrawnAlpha() * at(row.group).alpha;
        int sheet = at(row.group).sheet;
        if (row.graphic->FadesAsOne()) {
            alpha *= row.graphic->Color().a;
            PutOnSheet(row.graphic, alpha, sheet);
        }
        batchesDirty_ |= sheet != row.sheet;
        row.sheet = sheet;
        if (alpha == row.alpha) continue;
        bool shown = row.alpha > 0;
        row.alpha = alpha;
        if (!write) continue;
        WriteColors(static_cast<int>(i));
        if (shown != (alpha > 0)) ShowOrHide(static_cast<int>(i));
    }
}

// Whatever is partly seen through, or else its parts would be seen through each other.
void DrawList::PutOnSheet(const void* owner, float& alpha, int& sheet) {
    if (alpha <= 0 || alpha >= 1) return;
    auto& sheets = drawing_.sheets;
    Drawing::Sheet next{sheet, 0, std::exchange(alpha, 1.0f)};
    next.look = Mix(NumberOf(owner), std::bit_cast<std::uint32_t>(next.alpha));
    if (sheet >= 0) {
        next.depth = sheets[sheet].depth + 1;
        next.look = Mix(next.look, sheets[sheet].look);
    }
    sheet = static_cast<int>(sheets.size());
    sheets.push_back(next);
}

// Greying goes through the vertices, so that grey pictures are drawn together with the others.
void DrawList::UpdateMaterials() {
    for (int number : withMaterial_) {
        Row& row = rows_[number];
        if (!row.material || row.materialVersion == row.material->Version() + 1) continue;
        row.materialVersion = row.material->Version() + 1;
        bool plain = IsPlain(row.material.get());
        if (plain != row.plain) batchesDirty_ = true;
        float saturation = plain ? row.material->GetFloat("_Saturation") : 1;
        auto byte = static_cast<std::uint8_t>(std::lround(std::clamp(saturation, 0.0f, 1.0f) * 255));
        if (byte == row.choice.saturation) continue;
        row.choice.saturation = byte;
        WriteColors(number);
        UpdateLook(number);
    }
}

void DrawList::UpdateClips() {
    for (Clip& clip : clips_) {
        const Rect rect = clip.mask->ScreenRect();
        PixelRect cut{ToPixel(std::round(rect.x)), ToPixel(std::round(rect.y)),
                      ToPixel(std::round(rect.Right())), ToPixel(std::round(rect.Top()))};
        if (clip.parent >= 0) cut = cut.Cut(clips_[clip.parent].rect);
        piecesDirty_ |= cut != clip.rect;
        clip.rect = cut;
    }
}

// What a graphic touches is cut to it.
void DrawList::UpdateScreen() {
    const Vector2 size = Screen::Of(scene_).Size();
    const PixelRect screen{0, 0, ToPixel(size.x), ToPixel(size.y)};
    if (std::exchange(screen_, screen) == screen) return;
    for (Mover& mover : movers_) mover.version = mover.transform->Version() - 1;
}

// In two passes: one alone would spend its time waiting for one transform after the other.
void DrawList::UpdatePositions() {
    constexpr std::size_t Ahead = 12;
    const std::span<Mover> movers = movers_;
    const std::span<Moved> moved = moved_;
    std::size_t count = 0;
    for (std::size_t i = 0; i < movers.size(); ++i) {
        // They lie all over the memory.
        if (i + Ahead < movers.size()) __builtin_prefetch(movers[i + Ahead].transform);
        Mover& mover = movers[i];
        const unsigned version = mover.transform->Version();
        if (version == mover.version) continue;
        mover.version = version;
        moved[count++] = {&mover, mover.transform->Flat()};
    }
    if (count == 0) return;
    piecesDirty_ = true;
    ++drawing_.positionsVersion;

    const Vector2* const local = local_.data();
    Vector2* const positions = drawing_.positions.data();
    const Four screen = Twice({static_cast<float>(screen_.right), static_cast<float>(screen_.top)});
    for (const auto& [mover, place] : moved.first(count)) {
        const Four right = Twice(place.right), up = Twice(place.up), origin = Twice(place.origin);
        Four box = Load(mover->box.data());
        // Each run has room for whole quads.
        const int first = mover->first, end = first + mover->count;
        if (IsUpright(place)) {
            const Four scale{right.x, up.y, right.x, up.y};
            for (int i = first; i < end; i += 4) {
                const Four one = Load(local + i), other = Load(local + i + 2);
                Store(origin + scale * one, positions + i);
                Store(origin + scale * other, positions + i + 2);
            }
            box = origin + scale * box;
        } else {
            for (int i = first; i < end; i += 2) {
                const Four both = Load(local + i);
                Store(origin + right * both.xxzz + up * both.yyww, positions + i);
            }
            const Four middle = (box + box.zwxy) / 2, half = box.zwzw - middle;
            const Four reach = Positive(right) * half.x + Positive(up) * half.y;
            box = origin + right * middle.x + up * middle.y + reach * Four{-1, -1, 1, 1};
        }
        mover->place = NumberOf(place.right) * 3 + NumberOf(place.up) * 5 + NumberOf(place.origin) * 7;
        mover->bounds = PixelsWithin(box, screen);
    }
}

// Whether any texture or material shows something else, or is now known to be solid.
void DrawList::LookAtSources() {
    std::uint64_t textures = 0, materials = 0;
    for (const Drawing::Batch& batch : drawing_.batches) {
        if (batch.material) materials = Mix(materials, LookOf(*batch.material));
        // Versions only rise, and so does their sum. How many are solid may fall, and is counted apart.
        for (int i = 0; i < batch.textureCount; ++i)
            textures += (std::uint64_t{batch.textures[i]->Version()} << 32) + batch.textures[i]->IsOpaque();
    }
    looksDirty_ |= std::exchange(textures_, textures) != textures;
    piecesDirty_ |= std::exchange(materials_, materials) != materials;
}

void DrawList::UpdateLook(int number) {
    const Row& row = rows_[number];
    const Graphic::MeshParts& mesh = row.graphic->parts_;
    const unsigned strength = row.Strength();
    const bool clear = mesh.strongest * strength < 256, opaque = mesh.faintest == 255 && strength == 256;
    const bool unseen = row.concealed || row.indexCount == 0 || row.alpha <= 0 || (clear && row.plain);
    Mover& mover = movers_[number];
    // Letters that join a field leave the others as they are.
    const unsigned version = row.choice.field ? 0 : row.texture->Version();
    // What of the mesh changed last has the highest number, which stands for all of it.
    const std::uint64_t newest = std::max({mesh.shape, mesh.paint, mesh.triangles});
    mover.look = Mix(Mix(Mix(0, newest), strength << 8 | row.choice.saturation),
                     NumberOf(row.texture.get()) + version);
    mover.unseen = unseen;
    mover.special = unseen || row.clip >= 0 || row.mask >= 0 || row.sheet >= 0 || !row.plain;
    // Only plain pictures are worth the question.
    mover.solid = opaque && row.plain && row.mask < 0 && row.sheet < 0 && !row.concealed && row.count == 4 &&
                  row.indexCount == 6 && row.texture->IsOpaque();
    Drawing::Piece& piece = drawing_.pieces[number];
    piece.owner = row.graphic;
    piece.texture = row.choice.texture;
    piece.firstIndex = row.firstIndex;
    piece.indexCount = row.indexCount;
    piece.solid = {};
    piecesDirty_ = true;
}

DrawList::Seen DrawList::LookCloser(int number) const {
    const Row& row = rows_[number];
    auto [look, bounds] = Seen{movers_[number].look + movers_[number].place, movers_[number].bounds};
    if (!row.plain) look = Mix(look, LookOf(*row.material));
    if (row.sheet >= 0) look = Mix(look, drawing_.sheets[row.sheet].look);
    for (int mask = row.mask; mask >= 0; mask = drawing_.masks[mask].parent) {
        const int piece = drawing_.masks[mask].piece;
        look = Mix(look, Mix(movers_[piece].look, movers_[piece].place));
        if (!rows_[piece].plain) look = Mix(look, LookOf(*rows_[piece].material));
    }
    if (row.clip >= 0) bounds = bounds.Cut(clips_[row.clip].rect);
    if (movers_[number].unseen) bounds = {};
    return {look, bounds};
}

// Where nothing can be seen through it.
PixelRect DrawList::SolidPart(int number) const {
    const Vector2* corner = &drawing_.positions[rows_[number].first];
    const bool upright = corner[0].x == corner[1].x && corner[1].y == corner[2].y &&
                         corner[2].x == corner[3].x && corner[3].y == corner[0].y;
    if (!upright) return {};
    const Vector2 low = glm::min(corner[0], corner[2]), high = glm::max(corner[0], corner[2]);
    const PixelRect inside{Above(low.x), Above(low.y), Below(high.x), Below(high.y)};
    return rows_[number].clip < 0 ? inside : inside.Cut(clips_[rows_[number].clip].rect);
}

// What each graphic looks like now and which pixels it touches, for whoever wants to draw only what changed.
void DrawList::UpdatePieces() {
    piecesDirty_ = false;
    if (std::exchange(looksDirty_, false))
        for (std::size_t i = 0; i < rows_.size(); ++i) UpdateLook(static_cast<int>(i));

    // What lies wholly behind a solid picture can't be seen: a screen may live on under a panel for nothing.
    static constexpr PixelRect Nothing;
    PixelRect cover;
    bool changed = false;
    for (Drawing::Sheet& sheet : drawing_.sheets) sheet.bounds = {};
    const std::span<const Mover> movers = movers_;
    const std::span<Drawing::Piece> pieces = drawing_.pieces;
    for (int i = static_cast<int>(movers.size()); i-- > 0;) {
        const Mover& mover = movers[i];
        Drawing::Piece& piece = pieces[i];
        const Seen special = mover.special ? LookCloser(i) : Seen();
        const std::uint64_t look = mover.special ? special.look : mover.look + mover.place;
        const PixelRect& touched = mover.special ? special.bounds : mover.bounds;
        const PixelRect& bounds = cover.Contains(touched) ? Nothing : touched;
        changed |= look != piece.look || bounds != piece.bounds;
        piece.look = look;
        piece.bounds = bounds;
        if (mover.solid) {
            piece.solid = SolidPart(i);
            if (piece.solid.Area() > cover.Area()) cover = piece.solid;
        }
        if (!mover.special || bounds.IsEmpty()) continue;
        for (int sheet = rows_[i].sheet; sheet >= 0; sheet = drawing_.sheets[sheet].parent) {
            PixelRect& all = drawing_.sheets[sheet].bounds;
            all = all.IsEmpty() ? bounds : all.Joined(bounds);
        }
    }
    if (changed) ++drawing_.version;

    for (Drawing::Batch& batch : drawing_.batches)
        if (batch.clip >= 0) batch.clipRect = clips_[batch.clip].rect;
    for (Drawing::Mask& mask : drawing_.masks) {
        const float alpha = rows_[mask.piece].alpha;
        mask.strength = alpha > 0 ? 1 / alpha : 0;
    }
}

void DrawList::MakeMasks() {
    drawing_.masks.clear();
    for (const Shape& shape : shapes_) {
        const Row& row = rows_[shape.graphic->row_];
        Drawing::Mask& mask = drawing_.masks.emplace_back();
        if (!row.plain) mask.material = row.material;
        mask.texture = row.texture;
        mask.piece = shape.graphic->row_;
        mask.parent = shape.parent;
        mask.depth = shape.parent < 0 ? 0 : drawing_.masks[shape.parent].depth + 1;
    }
}

void DrawList::MakeBatches(bool write) {
    batchesDirty_ = false;
    looksDirty_ = true;
    auto& batches = drawing_.batches;
    batches.clear();
    for (std::size_t i = 0; i < rows_.size(); ++i) {
        Row& row = rows_[i];
        if (row.indexCount == 0) continue;
        bool plain = row.plain = IsPlain(row.material.get());
        int slot = -1;
        if (!batches.empty() && batches.back().clip == row.clip && batches.back().mask == row.mask &&
            batches.back().sheet == row.sheet) {
            Drawing::Batch& last = batches.back();
            if (plain && !last.material) {
                for (slot = 0; slot < last.textureCount && last.textures[slot] != row.texture;) ++slot;
                if (slot == Drawing::MaxTextures) slot = -1;
            } else if (!plain && last.material == row.material && last.textures[0] == row.texture) {
                slot = 0;
            }
        }
        if (slot < 0) {
            Drawing::Batch& next = batches.emplace_back();
            if (!plain) next.material = row.material;
            next.firstPiece = static_cast<int>(i);
            next.clip = row.clip;
            next.mask = row.mask;
            next.sheet = row.sheet;
            slot = 0;
        }
        Drawing::Batch& batch = batches.back();
        if (slot == batch.textureCount) batch.textures[batch.textureCount++] = row.texture;
        batch.pieceCount = static_cast<int>(i) + 1 - batch.firstPiece;
        if (slot != row.choice.texture) {
            row.choice.texture = static_cast<std::uint8_t>(slot);
            if (write) WriteColors(static_cast<int>(i));
        }
    }
    MakeMasks();
}

std::vector<Graphic*> DrawList::GraphicsAt(Vector2 point) {
    if (TreeChanged()) Collect();
    UpdateClips();
    const int x = ToPixel(std::floor(point.x)), y = ToPixel(std::floor(point.y));
    const PixelRect pixel{x, y, x + 1, y + 1};
    std::vector<Graphic*> result;
    for (auto row = rows_.rbegin(); row != rows_.rend(); ++row) {
        if (!row->graphic->TakesTouches()) continue;
        if (row->clip >= 0 && clips_[row->clip].rect.Cut(pixel).IsEmpty()) continue;
        bool inside = LiesOn(*row->graphic, point);
        for (int mask = row->mask; inside && mask >= 0; mask = shapes_[mask].parent)
            inside = LiesOn(*shapes_[mask].graphic, point);
        if (inside) result.push_back(row->graphic);
    }
    return result;
}

// What has no shape or no place in the last picture yet must go on to get it. Its row may be a newer one than
// that picture's: somebody has touched the screen since.
bool DrawList::IsSeen(const Graphic& graphic) {
    if (!graphic.list_) return true;
    const auto& pieces = graphic.list_->drawing_.pieces;
    const auto row = static_cast<std::size_t>(graphic.row_);
    if (row >= pieces.size() || pieces[row].owner != &graphic) return true;
    return pieces[row].indexCount == 0 || !pieces[row].bounds.IsEmpty();
}

// Of each piece what was seen in the last picture, if its graphic is chosen; nothing if that is long ago. The
// drawing still is that of the last picture, whatever has become of the tree.
template <class Chosen>
std::vector<PixelRect> DrawList::SeenLately(Chosen chosen) const {
    constexpr std::uint64_t Lately = 6;  // frames
    if (Clock::Frame() > drawnFrame_ + Lately) return {};
    std::vector<PixelRect> parts;
    for (const Drawing::Piece& piece : drawing_.pieces)
        parts.push_back(chosen(piece.owner) ? piece.bounds : PixelRect{});
    return parts;
}

// What it needs is copied: until the picture is made, the objects may change or be no more.
std::shared_ptr<Texture> DrawList::PictureOf(const std::vector<PixelRect>& parts, const Color& ground) const {
    if (std::ranges::all_of(parts, &PixelRect::IsEmpty)) return nullptr;
    auto drawing = std::make_shared<Drawing>(drawing_);
    drawing->ground = ground;
    for (std::size_t i = 0; i < parts.size(); ++i) drawing->pieces[i].bounds = parts[i];
    std::erase_if(drawing->batches, [&](const Drawing::Batch& batch) {
        const auto first = parts.begin() + batch.firstPiece;
        return std::all_of(first, first + batch.pieceCount, std::mem_fn(&PixelRect::IsEmpty));
    });
    for (Drawing::Batch& batch : drawing->batches)
        if (batch.material) batch.material = batch.material->Clone();
    return Texture::FromDrawing(screen_.right, screen_.top, std::move(drawing));
}

DrawList::Likeness DrawList::LikenessOf(const SceneObject& object) const {
    const auto graphics = object.GetAllInChildren<Graphic>(true);  // some may have been hidden since
    const std::unordered_set<const void*> own(graphics.begin(), graphics.end());
    std::vector<PixelRect> rest = SeenLately([&](const void* graphic) { return own.contains(graphic); });
    const auto filling = std::find(rest.rbegin(), rest.rend(), screen_);
    std::vector<PixelRect> ground(rest.size());
    std::swap_ranges(rest.begin(), filling.base(), ground.begin());

    Likeness likeness{PictureOf(ground, {0, 0, 0, 0}), PictureOf(rest, {0, 0, 0, 0})};
    for (const PixelRect& part : rest)
        if (!part.IsEmpty())
            likeness.bounds = likeness.bounds.IsEmpty() ? part : likeness.bounds.Joined(part);
    return likeness;
}

// All that is drawn after something above lies above, too, even if it is no more: a panel that closes may
// have destroyed some of its parts.
std::shared_ptr<Texture> DrawList::LikenessBelow(int order) const {
    std::unordered_set<const void*> above;
    for (const Canvas* canvas : scene_.FindComponents<Canvas>(true))
        if (canvas->SortingOrder() >= order)
            for (const Graphic* graphic : canvas->Object().GetAllInChildren<Graphic>(true))
                above.insert(graphic);
    bool isBelow = true;
    const auto chosen = [&](const void* graphic) { return isBelow = isBelow && !above.contains(graphic); };
    return PictureOf(SeenLately(chosen), {0, 0, 0, 1});
}

}  // namespace engine
