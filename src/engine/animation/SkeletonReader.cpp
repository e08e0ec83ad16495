// Reads a figure from its JSON. The file speaks as its drawing does: y down, angles clockwise, places counted
// from the drawing's upper left corner. All of that is turned round here, once.
#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <set>
#include <tuple>

#include "engine/animation/SkeletonData.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/EnumName.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"

namespace engine {
namespace {

// An error inside tells the place: "animations.idle.parts.head.turn[2]: ...".
template <class Work>
auto Within(std::string_view place, Work&& work) {
    try {
        return work();
    } catch (const JsonError& error) {
        // Each level puts its own place in front while the error travels outwards, so the
        // innermost name is added first and the outermost last.
        throw error.Inside(place);
    }
}
template <class Work>
void ForEach(const Json& list, Work&& work) {
    const Json::Array& items = list.AsArray();
    for (std::size_t i = 0; i < items.size(); ++i)
        Within("[" + std::to_string(i) + "]", [&] { work(items[i]); });
}

// An object whose members are asked for one by one. One that nobody asked for is a mistake of the writer.
class Members {
public:
    explicit Members(const Json& json) : json_(json) { json.AsObject(); }

    // Runs work only if the member is there, and tells whether it was. Callers use the result for
    // members that must not be missing; for the others the value set beforehand stays as the
    // default.
    template <class Work>
    bool operator()(std::string_view name, Work&& work) {
        // Noted even when the member is absent, because Done compares what the file has with what
        // was asked for. The set keeps views, so the names must outlive this object; here they are
        // literals or a constant table.
        asked_.insert(name);
        const Json* found = json_.Find(name);
        if (found) Within(name, [&] { work(*found); });
        return found != nullptr;
    }
    void Number(std::string_view name, float& value) {
        (*this)(name, [&](const Json& json) { value = static_cast<float>(json.AsReal()); });
    }
    void Text(std::string_view name, std::string& value) {
        (*this)(name, [&](const Json& json) { value = json.AsText(); });
    }
    // To be called after the last question: a member asked for later would be refused as unknown.
    void Done() const {
        for (auto& [name, value] : json_.AsObject())
            if (!asked_.contains(name)) throw JsonError("nothing is known by this name").Inside(name);
    }

private:
    const Json& json_;
    std::set<std::string_view> asked_;
};

std::vector<float> Numbers(const Json& json, std::size_t count) {
    auto numbers = FromJson<std::vector<float>>(json);
    if (numbers.size() != count) throw JsonError("needs " + std::to_string(count) + " numbers");
    return numbers;
}
Vector2 Pair(const Json& json) {
    const auto numbers = Numbers(json, 2);
    return {numbers[0], numbers[1]};
}

// "#RRGGBB" or "#RRGGBBAA".
Color ReadColor(const Json& json) {
    const std::string& text = json.AsText();
    // The search starts behind the first character, which is checked by itself below. An empty
    // text passes here but fails at starts_with.
    const bool isHex = text.find_first_not_of("0123456789abcdefABCDEF", 1) == std::string::npos;
    if (!text.starts_with('#') || !isHex || (text.size() != 7 && text.size() != 9))
        throw JsonError("a colour is written #RRGGBB or #RRGGBBAA");
    // Without an alpha the colour is made opaque, so the shifts fit both forms: #ff8000 becomes
    // ff8000ff, which gives 1, about 0.5, 0 and 1.
    const unsigned long value = std::stoul(text.substr(1) + (text.size() == 7 ? "ff" : ""), nullptr, 16);
    const auto channel = [&](int shift) { return static_cast<float>((value >> shift) & 255) / 255; };
    return {channel(24), channel(16), channel(8), channel(0)};
}

// Pictures lie on a grid of four with their outermost pixels repeated around them, so that no pixel of the
// texture's copy of a quarter of its size belongs to two, and nothing is seen where one picture goes on from
// another.
constexpr int Edge = 4;

// Holds its sprite by shared pointer, so that the source pixels can still be reached when the
// common texture is filled. x and y are the lower left corner of the picture itself, inside its
// border.
struct Piece {
    std::shared_ptr<Sprite> sprite;
    int x = 0, y = 0;  // where it comes to lie
};
std::vector<std::uint8_t> BringTogether(const std::vector<Piece>& pieces, int width, int height) {
    std::vector<std::uint8_t> pixels(static_cast<std::size_t>(width) * height * 4);
    for (auto& [sprite, x, y] : pieces) {
        const Texture& source = *sprite->GetTexture();
        const Rect& place = sprite->TextureRect();
        const int columns = static_cast<int>(place.width), rows = static_cast<int>(place.height);
        // Runs over the border rows too. Clamping makes them copies of the first or last row: with
        // 10 rows, row -4 reads row 0 and row 13 reads row 9. The Edge added to x and y in LayOut
        // leaves the room for this.
        for (int row = -Edge; row < rows + Edge; ++row) {
            const std::size_t start =
                (static_cast<std::size_t>(place.y) + std::clamp(row, 0, rows - 1)) * source.Width() +
                static_cast<std::size_t>(place.x);
            const auto from = source.Pixels().subspan(start * 4, static_cast<std::size_t>(columns) * 4);
            const auto to = pixels.begin() + (static_cast<std::ptrdiff_t>(y + row) * width + x) * 4;
            std::ranges::copy(from, to);
            // Repeats the first pixel to the left and the last one to the right. As this happens
            // for border rows as well, the corners of the border are filled too. A pixel has four
            // bytes, hence the 4.
            for (int i = 1; i <= Edge; ++i) {
                std::ranges::copy(from.first(4), to - i * 4);
                std::ranges::copy(from.last(4), to + (columns + i - 1) * 4);
            }
        }
    }
    // Waits until all pieces are copied, since several of them may lie in the same source texture.
    for (auto& piece : pieces) piece.sprite->GetTexture()->LetGo();
    return pixels;
}

// Pictures that lie in several textures are brought together in one, so that the figure is drawn at once.
class Page {
public:
    explicit Page(const std::vector<std::shared_ptr<Sprite>>& sprites) {
        // Every sprite gets its present place first. If all share one texture these places stay
        // valid and nothing is copied; otherwise LayOut overwrites them.
        for (auto& sprite : sprites) places_[sprite.get()] = sprite->TextureRect();
        // A figure without pictures has no texture, and GetTexture then returns null.
        if (sprites.empty()) return;
        texture_ = sprites[0]->GetTexture();
        const bool together =
            std::ranges::all_of(sprites, [&](auto& sprite) { return sprite->GetTexture() == texture_; });
        if (!together) LayOut(sprites);
    }

    const std::shared_ptr<Texture>& GetTexture() const { return texture_; }

    // Where a point of the whole picture lies in the texture; both count from their lower left corners.
    Vector2 Uv(const Sprite& sprite, Vector2 pixel) const {
        const Rect& place = places_.at(&sprite);
        const Edges& trimmed = sprite.TrimmedMargins();
        // The texture holds only the trimmed picture, so a point in the cut-off margin is drawn to
        // its edge. With 10 pixels trimmed at the left and 50 kept, 4 becomes 0, 30 becomes 20 and
        // 70 becomes 50.
        const float x = std::clamp(pixel.x - trimmed.left, 0.0f, place.width);
        const float y = std::clamp(pixel.y - trimmed.bottom, 0.0f, place.height);
        return {(place.x + x) / static_cast<float>(texture_->Width()),
                (place.y + y) / static_cast<float>(texture_->Height())};
    }

private:
    // Rows of pictures, the tallest first.
    void LayOut(std::vector<std::shared_ptr<Sprite>> sprites) {
        // Adds the border on both sides and rounds up to a multiple of four: 50 needs 58 and gets
        // 60.
        auto onGrid = [](float length) { return (static_cast<int>(length) + 2 * Edge + 3) / 4 * 4; };
        // The name settles equal heights, so the layout does not hang on memory addresses as long
        // as names differ. The pointer comes last and brings equal sprites next to each other,
        // which the removal of duplicates below needs.
        std::ranges::sort(sprites, std::greater(), [](auto& sprite) {
            return std::tuple(sprite->TextureRect().height, sprite->Name(), sprite);
        });
        sprites.erase(std::ranges::unique(sprites).begin(), sprites.end());
        int width = 1024;
        // A picture wider than 1024 widens the page, so that each one fits into a row by itself.
        for (auto& sprite : sprites) width = std::max(width, onGrid(sprite->TextureRect().width));

        int x = 0, y = 0, row = 0;
        std::vector<Piece> pieces;
        for (auto& sprite : sprites) {
            Rect& place = places_.at(sprite.get());
            // Starts a new row above the present one. Three pictures 400 wide take 408 each: two
            // end at 816, the third would end at 1224 and goes to the next row of a page 1024
            // wide.
            if (x + onGrid(place.width) > width) {
                x = 0;
                y += row;
                row = 0;
            }
            pieces.push_back({sprite, x + Edge, y + Edge});
            // Only the place for Uv changes here. The sprite's own TextureRect still tells where
            // the pixels come from, and BringTogether reads it there.
            place.x = static_cast<float>(x + Edge);
            place.y = static_cast<float>(y + Edge);
            x += onGrid(place.width);
            row = std::max(row, onGrid(place.height));
        }
        const int height = y + row;
        // The function takes copies of the pieces, as it may outlive this call and the Page; they
        // keep the sprites alive as long as it exists.
        texture_ = Texture::FromSource(width, height, [=] { return BringTogether(pieces, width, height); });
    }

    std::shared_ptr<Texture> texture_;
    std::map<const Sprite*, Rect> places_;
};

}  // namespace

// Fills an empty SkeletonData from the parsed file. While parts and skins are read, pictures are
// only collected in sources_; their triangles and texture places come at the end, when all sprites
// and joints are known. It holds references to the data and the loader, so both must outlive it.
class SkeletonReader {
public:
    SkeletonReader(SkeletonData& data, const SkeletonData::PictureLoader& load) : data_(data), load_(load) {}

    // The order matters. Place needs stands and scale, skins and animations name parts, and
    // animations may show a picture that only a skin brings in. MakePictures needs the sources of
    // all skins, and MeasureBox needs the finished points.
    void Read(const Json& json) {
        Members figure(json);
        figure("stands", [&](const Json& point) { stands_ = Pair(point); });
        figure.Number("scale", data_.scale_);
        // Written as a negation so that a value that is not a number is refused as well.
        if (!(data_.scale_ > 0)) throw JsonError("must be above 0").Inside("scale");
        if (!figure("parts", [&](const Json& parts) { ReadParts(parts); })) throw JsonError("has no parts");
        figure("skins", [&](const Json& skins) { ReadSkins(skins); });
        figure("animations", [&](const Json& animations) {
            for (auto& [name, animation] : animations.AsObject())
                Within(name, [&] { ReadAnimation(name, animation); });
        });
        figure.Done();
        MakePictures();
        MeasureBox();
    }

private:
    // What the file says of one picture, kept until MakePictures. skin, part and name are the
    // three indices of its entry in table_; points and box are still as drawn.
    struct Source {
        int skin, part, name;
        std::shared_ptr<Sprite> sprite;
        Rect box;  // in the drawing, y down
        std::vector<std::vector<float>> points;
        std::vector<std::vector<int>> triangles;
        std::vector<int> parts;
        std::optional<Vector2> ends;
    };

    // Turns a point of the drawing into the figure's space, with the standing point as zero and y
    // upwards. With stands (100, 400) and scale 0.5, the drawn point (120, 300) becomes (10, 50).
    Vector2 Place(Vector2 drawn) const {
        return Vector2(drawn.x - stands_.x, stands_.y - drawn.y) * data_.scale_;
    }
    int PartNamed(const std::string& name) const {
        const int part = data_.FindPart(name);
        if (part < 0) throw JsonError("there is no part " + name);
        return part;
    }

    // Goes through the list twice: first all names, then everything else. So a part can name a
    // parent or bend with a part that comes later in the file.
    void ReadParts(const Json& parts) {
        ForEach(parts, [&](const Json& json) {
            Members part(json);
            SkeletonPart& made = data_.parts_.emplace_back();
            part.Text("name", made.name);
            if (made.name.empty()) throw JsonError("has no name");
            // The part just added is in the list already, so finding it at the last index is
            // right. With three parts, finding the name at 2 gives 3 and passes; finding it at 0
            // gives 1, less than 3, and is an error.
            if (data_.FindPart(made.name) + 1u < data_.parts_.size())
                throw JsonError("there is another part " + made.name);
        });
        // The first skin needs a row for each part before any picture is read, because ReadPicture
        // widens these rows.
        data_.table_.resize(1);
        data_.table_[0].resize(data_.parts_.size());
        int index = 0;
        ForEach(parts, [&](const Json& json) { ReadPart(index++, json); });
        SortParents();
    }

    void ReadPart(int index, const Json& json) {
        SkeletonPart& part = data_.parts_[index];
        Members members(json);
        // The name was taken in the first pass; it is asked for again only so that Done does not
        // refuse it.
        members("name", [](const Json&) {});
        members("parent", [&](const Json& parent) { part.parent = PartNamed(parent.AsText()); });
        members("color", [&](const Json& color) { part.color = ReadColor(color); });
        const std::size_t first = sources_.size();
        members("pictures", [&](const Json& pictures) {
            ForEach(pictures, [&](const Json& picture) {
                Members own(picture);
                ReadPicture(0, index, own);
                own.Done();
            });
        });
        // Short form for a part with one picture: box, file, points and the rest stand in the part
        // itself, and the picture takes the part's name. The same Members is passed on, so Done
        // below counts them as asked for.
        if (json.Find("box")) ReadPicture(0, index, members);
        const bool hasPicture = sources_.size() > first;
        if (hasPicture) {
            // Defaults, which joint and shows below may replace: the first picture is seen, and
            // the part turns about the middle of that picture's box.
            part.shows = 0;
            part.joint = Place(sources_[first].box.Center());
        } else if (part.parent >= 0) {
            part.joint = data_.parts_[part.parent].joint;
        }
        members("joint", [&](const Json& joint) { part.joint = Place(Pair(joint)); });
        members("shows", [&](const Json& name) { part.shows = ReadShows(part, name); });
        members.Done();
    }

    static int ReadShows(const SkeletonPart& part, const Json& json) {
        // A null in the file means that nothing is shown, which differs from leaving the member
        // out: then the default stays.
        if (json.IsNull()) return -1;
        const int name = part.FindPicture(json.AsText());
        if (name < 0) throw JsonError("part " + part.name + " has no picture " + json.AsText());
        return name;
    }

    void ReadPicture(int skin, int index, Members& members) {
        SkeletonPart& part = data_.parts_[index];
        std::string name = part.name;
        members.Text("name", name);
        std::string file = name;
        members.Text("file", file);

        // A name the part already has keeps its number, so a skin's picture of that name falls on
        // the same column as the one it replaces.
        Source source{skin, index, part.FindPicture(name)};
        if (source.name < 0) {
            source.name = static_cast<int>(part.pictures.size());
            part.pictures.push_back(name);
            // A new name needs a column in every skin made so far, or the rows would differ in
            // length. They get -1 there, and only the skin being read has its entry filled later,
            // by MakePictures.
            for (auto& table : data_.table_) table[index].resize(part.pictures.size(), -1);
        }
        if (!members("box", [&](const Json& json) {
                const auto box = Numbers(json, 4);
                source.box = {box[0], box[1], box[2], box[3]};
            }))
            throw JsonError("has no box");
        members("points", [&](const Json& json) { FromJson(json, source.points); });
        members("triangles", [&](const Json& json) { FromJson(json, source.triangles); });
        members("bends", [&](const Json& json) {
            ForEach(json, [&](const Json& bone) { source.parts.push_back(PartNamed(bone.AsText())); });
        });
        // Without bends the picture follows its own part alone, and Hold gives all its points to
        // that part.
        if (source.parts.empty()) source.parts = {index};
        members("ends", [&](const Json& json) { source.ends = Pair(json); });
        for (auto& point : source.points)
            if (point.size() != 2) throw JsonError("a point has two numbers").Inside("points");
        // Checked here, where the place in the file is still known. Triangles without points fail
        // too, as no corner number is then below the number of points.
        for (auto& triangle : source.triangles)
            if (triangle.size() != 3 || std::ranges::any_of(triangle, [&](int corner) {
                    return corner < 0 || corner >= static_cast<int>(source.points.size());
                }))
                throw JsonError("a triangle has the numbers of three points").Inside("triangles");
        source.sprite = load_(file);
        if (!source.sprite) source.sprite = Sprite::Missing(file);
        sources_.push_back(std::move(source));
    }

    // Passes over the list until each part comes after its parent. If part 0 hangs on 2, part 1 on
    // 0, and 2 on nothing, the first pass takes 2 and the second 0 and 1. Parents can then be
    // handled before their children in a single run.
    void SortParents() {
        const int count = static_cast<int>(data_.parts_.size());
        std::vector<bool> done(count);
        while (static_cast<int>(data_.parentsFirst_.size()) < count) {
            const std::size_t before = data_.parentsFirst_.size();
            for (int i = 0; i < count; ++i) {
                const int parent = data_.parts_[i].parent;
                if (done[i] || (parent >= 0 && !done[parent])) continue;
                done[i] = true;
                data_.parentsFirst_.push_back(i);
            }
            // A pass that adds nothing would be followed by others just like it, without end. What
            // is left then hangs in a ring, be it a single part that is its own parent.
            if (data_.parentsFirst_.size() == before)
                throw JsonError("some parts hang on each other in a ring");
        }
    }

    void ReadSkins(const Json& skins) {
        for (auto& [name, parts] : skins.AsObject()) {
            Within(name, [&] {
                // skins_ begins with "default", so the first skin of the file gets number 1.
                // skins_ and table_ grow together here and must stay in step, as one number serves
                // both.
                const int skin = static_cast<int>(data_.skins_.size());
                data_.skins_.push_back(name);
                auto& table = data_.table_.emplace_back();
                // Begins with -1 for each picture name known by now; ReadPicture fills in sources
                // only for what the skin replaces.
                for (auto& part : data_.parts_) table.emplace_back(part.pictures.size(), -1);
                for (auto& [part, pictures] : parts.AsObject())
                    Within(part, [&] {
                        const int index = PartNamed(part);
                        ForEach(pictures, [&](const Json& picture) {
                            Members own(picture);
                            ReadPicture(skin, index, own);
                            own.Done();
                        });
                    });
            });
        }
    }

    void ReadAnimation(const std::string& name, const Json& json) {
        SkeletonAnimation animation;
        animation.name = name;
        Members members(json);
        members("parts", [&](const Json& parts) {
            for (auto& [part, lines] : parts.AsObject())
                Within(part, [&] { ReadTimelines(animation, PartNamed(part), lines); });
        });
        members("events", [&](const Json& events) {
            ForEach(events, [&](const Json& event) {
                SkeletonEvent& made = animation.events.emplace_back();
                Members own(event);
                own.Number("time", made.time);
                own.Text("name", made.name);
                own.Text("text", made.text);
                own("number", [&](const Json& number) { made.number = number.AsInt(); });
                own.Done();
            });
        });
        // Events at the same time are allowed and keep the order of the file.
        if (!std::ranges::is_sorted(animation.events, {}, &SkeletonEvent::time))
            throw JsonError("not in the order of their times").Inside("events");
        // The length is the time of the last key or event, whichever is later: keys up to 1.2 and
        // an event at 1.5 give 1.5. A swing adds nothing, so an animation of swings alone has 0
        // seconds unless the file tells its length.
        for (auto& line : animation.timelines)
            if (!line.keys.empty()) animation.seconds = std::max(animation.seconds, line.keys.back().time);
        if (!animation.events.empty())
            animation.seconds = std::max(animation.seconds, animation.events.back().time);
        // Comes after the calculation, so that a length given in the file wins, even one that is
        // shorter than the keys.
        members.Number("seconds", animation.seconds);
        members.Done();
        data_.animations_.push_back(std::move(animation));
    }

    void ReadTimelines(SkeletonAnimation& animation, int part, const Json& json) {
        static constexpr std::pair<std::string_view, SkeletonTimeline::Kind> Kinds[] = {
            {"turn", SkeletonTimeline::Turn},       {"move", SkeletonTimeline::Move},
            {"stretch", SkeletonTimeline::Stretch}, {"color", SkeletonTimeline::Tint},
            {"shows", SkeletonTimeline::Shows},
        };
        Members members(json);
        // Asks in the order of the table, so the timelines of a part come by kind, however the
        // file orders them.
        for (auto& [name, kind] : Kinds)
            members(name,
                    [&](const Json& line) { animation.timelines.push_back(ReadTimeline(kind, part, line)); });
        members.Done();
    }

    SkeletonTimeline ReadTimeline(SkeletonTimeline::Kind kind, int part, const Json& json) const {
        SkeletonTimeline line{kind, part};
        const auto readKeys = [&](const Json& keys) {
            ForEach(keys, [&](const Json& key) { line.keys.push_back(ReadKey(kind, part, key)); });
            if (!std::ranges::is_sorted(line.keys, {}, &Key::time))
                throw JsonError("the keys are not in the order of their times");
        };
        // A plain list is the short form for keys without a swing.
        if (json.Is(Json::Type::Array)) {
            readKeys(json);
            return line;
        }
        Members members(json);
        members("keys", readKeys);
        // Colours and pictures have no swing. Since these members are not asked for then, Done
        // refuses them there.
        if (kind != SkeletonTimeline::Tint && kind != SkeletonTimeline::Shows) {
            members("swing", [&](const Json& swing) {
                line.swing = kind == SkeletonTimeline::Turn ? Vector2(-static_cast<float>(swing.AsReal()), 0)
                                                            : Pair(swing);
                // Only a move is a length of the drawing, so only it is scaled and has its y
                // turned: at scale 0.5 the swing [10, 4] becomes (5, -2). A stretch is a factor
                // and stays as written.
                if (kind == SkeletonTimeline::Move) line.swing *= Vector2(data_.scale_, -data_.scale_);
            });
            members.Number("every", line.every);
            members.Number("late", line.late);
            if (!(line.every > 0)) throw JsonError("must be above 0").Inside("every");
        }
        members.Done();
        return line;
    }

    // [time, value ..., ease]: the ease may be left out.
    Key ReadKey(SkeletonTimeline::Kind kind, int part, const Json& json) const {
        const Json::Array& items = json.AsArray();
        // Counts entries of the list, not stored numbers: a colour is one text although it fills
        // four values. So a turn key has two or three entries and a move key three or four.
        const std::size_t values =
            kind == SkeletonTimeline::Move || kind == SkeletonTimeline::Stretch ? 2 : 1;
        if (items.size() != 1 + values && items.size() != 2 + values)
            throw JsonError("a key here has a time and " + std::to_string(values) +
                            " value(s), and may end with the name of an ease");
        Key key{static_cast<float>(items[0].AsReal())};
        const auto number = [&](std::size_t i) { return static_cast<float>(items[i].AsReal()); };
        switch (kind) {
            case SkeletonTimeline::Turn:
                // The drawing counts clockwise and the figure counter-clockwise, so 30 in the file
                // is kept as -30.
                key.value.x = -number(1);
                break;
            case SkeletonTimeline::Move:
                key.value = {Vector2(number(1), -number(2)) * data_.scale_, 0, 0};
                break;
            case SkeletonTimeline::Stretch:
                key.value = {number(1), number(2), 0, 0};
                break;
            case SkeletonTimeline::Tint: {
                const Color color = ReadColor(items[1]);
                key.value = {color.r, color.g, color.b, color.a};
                break;
            }
            case SkeletonTimeline::Shows:
                // Keeps the picture's number instead of its name; ReadShows gives -1 for null, so
                // a key can also hide the part.
                key.value.x = static_cast<float>(ReadShows(data_.parts_[part], items[1]));
                break;
        }
        if (items.size() == 2 + values) {
            const auto ease = EnumFromName<Ease::Kind>(items.back().AsText());
            // Custom is refused like an unknown name, though the enum has it.
            if (!ease || *ease == Ease::Custom) throw JsonError("there is no ease " + items.back().AsText());
            key.ease = *ease;
        }
        return key;
    }

    // Turns all sources, those of every skin included, into pictures on one texture. One Page for
    // all of them is what lets GetTexture answer for the whole figure, whichever skin is worn.
    void MakePictures() {
        std::vector<std::shared_ptr<Sprite>> sprites;
        for (auto& source : sources_) sprites.push_back(source.sprite);
        const Page page(sprites);
        data_.texture_ = page.GetTexture();
        for (Source& source : sources_) {
            if (source.points.empty()) Cover(source);
            const Rect& box = source.box;
            const auto hold = [&](float x, float y) {
                // Where the point lies in the box, from its lower left corner. In a box at (100,
                // 200) of 50 by 80 the point (125, 220) gives (0.5, 0.75); on a sprite of 100 by
                // 160 that is pixel (50, 120). Since only fractions count, a sprite of another
                // size fills the same box.
                const Vector2 fraction((x - box.x) / box.width, 1 - (y - box.y) / box.height);
                const Vector2 uv = page.Uv(*source.sprite, fraction * source.sprite->Size());
                return Hold(source, Place({x, y}), uv);
            };
            SkeletonPicture picture;
            for (auto& point : source.points) picture.points.push_back(hold(point[0], point[1]));
            // In the drawing y grows downwards, so the lower edge is the larger y.
            const float right = box.x + box.width, low = box.y + box.height;
            picture.corners = {hold(box.x, low), hold(box.x, box.y), hold(right, box.y), hold(right, low)};
            for (auto& triangle : source.triangles)
                picture.triangles.insert(picture.triangles.end(), triangle.begin(), triangle.end());
            // The number the picture is about to get, so this has to stand before push_back.
            data_.table_[source.skin][source.part][source.name] = static_cast<int>(data_.pictures_.size());
            data_.pictures_.push_back(std::move(picture));
        }
        // After a page was laid out, no picture uses the sprites' own textures any more. If all
        // shared one, that is the figure's texture and is kept.
        for (auto& sprite : sprites)
            if (sprite->GetTexture() != data_.texture_) sprite->GetTexture()->LetGo();
    }

    // Covers what the picture has besides transparent margins: with two triangles, or, where it bends, with a
    // grid that leaves out cells without a pixel.
    static void Cover(Source& source) {
        const Edges& trimmed = source.sprite->TrimmedMargins();
        // Margins count pixels of the sprite while the box is measured in the drawing; unit is the
        // size of one pixel there, and the points made below use it to get back to the drawing.
        const Vector2 whole = source.sprite->Size(), unit = source.box.Size() / whole;
        const Rect inner{trimmed.left, trimmed.top, whole.x - trimmed.left - trimmed.right,
                         whole.y - trimmed.top - trimmed.bottom};
        const bool bends = source.parts.size() > 1;
        // Cells are at least 24 units of the drawing, or a tenth of the longer side, which holds a
        // grid to about ten by ten. A box of 400 by 200 has cells of 40, so up to ten columns and
        // five rows.
        const float side = std::max({24.0f, source.box.width / 10, source.box.height / 10});
        const int columns = bends ? static_cast<int>(std::ceil(inner.width * unit.x / side)) : 1;
        const int rows = bends ? static_cast<int>(std::ceil(inner.height * unit.y / side)) : 1;
        const Vector2 cell = inner.Size() / Vector2(columns, rows);

        std::map<std::pair<int, int>, int> corners;
        const auto corner = [&](int column, int row) {
            // Makes a point when a cell first needs it and returns the same one to the neighbours.
            // Cells therefore join without a gap, and a corner that touches only left-out cells
            // makes no point.
            const auto [found, isNew] =
                corners.emplace(std::pair(column, row), static_cast<int>(source.points.size()));
            if (isNew) {
                const Vector2 pixel = Vector2(inner.x, inner.y) + cell * Vector2(column, row);
                source.points.push_back({source.box.x + pixel.x * unit.x, source.box.y + pixel.y * unit.y});
            }
            return found->second;
        };
        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < columns; ++column) {
                const Vector2 from = Vector2(inner.x, inner.y) + cell * Vector2(column, row);
                // Asked only for a grid: a picture that does not bend has a single cell, which is
                // always covered.
                if (bends && IsClear(*source.sprite, from, from + cell)) continue;
                const int a = corner(column, row), b = corner(column + 1, row);
                const int c = corner(column + 1, row + 1), d = corner(column, row + 1);
                // a is the upper left corner and the others follow clockwise in the drawing; both
                // triangles share the diagonal from a to c.
                source.triangles.push_back({a, b, c});
                source.triangles.push_back({a, c, d});
            }
    }

    // Whether a part of the picture, counted from its upper left corner, has no pixel in or just beside it.
    static bool IsClear(const Sprite& sprite, Vector2 from, Vector2 to) {
        // PixelAt is asked with rows counted from below, while from and to count from above, so
        // the row is turned round: with a height of 100, row 0 becomes 99.
        const int height = static_cast<int>(sprite.Size().y);
        // Looks one pixel further on each side, so that a cell is kept when the picture only
        // touches its edge.
        for (int y = static_cast<int>(from.y) - 1; y <= static_cast<int>(to.y) + 1; ++y)
            for (int x = static_cast<int>(from.x) - 1; x <= static_cast<int>(to.x) + 1; ++x)
                if (sprite.PixelAt(x, height - 1 - y).a > 0) return false;
        return true;
    }

    // Whom a point follows. Each part that the picture bends between is a line from its joint to the next
    // one: the nearest line holds a point nearly alone, around a joint two share it.
    SkeletonPicture::Point Hold(const Source& source, Vector2 place, Vector2 uv) const {
        constexpr float Softness = 10, Smallest = 0.03f;
        // With a single part the loop below does not run and the share stays 0, so the point
        // follows that part alone.
        SkeletonPicture::Point point{place, uv, source.parts[0], source.parts[0], 0};
        float nearest = 1e9f, second = 1e9f;
        for (std::size_t i = 0; source.parts.size() > 1 && i < source.parts.size(); ++i) {
            const Vector2 from = data_.parts_[source.parts[i]].joint;
            const Vector2 along = JointAfter(source, i) - from;
            // How far along the line the nearest spot lies: 0 at the joint, 1 at the next. The
            // lower bound of 1 avoids a division by zero where two joints coincide.
            const float way = glm::dot(place - from, along) / std::max(glm::dot(along, along), 1.0f);
            // Softness keeps the distance above zero and blurs the difference near a joint, where
            // both lines are close. It is in units of the figure, after scaling.
            float distance = glm::distance(place, from + along * std::clamp(way, 0.0f, 1.0f)) + Softness;
            int part = source.parts[i];
            // The swap puts the former nearest part into distance and part, so the next test can
            // make it the second. With distances 30 and then 12, 12 becomes nearest and 30 second.
            if (distance < nearest) {
                std::swap(distance, nearest);
                std::swap(part, point.part);
            }
            if (distance < second) {
                second = distance;
                point.second = part;
            }
        }
        // The fourth power lets the share fall off quickly. Distances 10 and 70 give about 0.0004,
        // too little to count, and the point keeps one part; 10 and 20 give 0.0625 and a share of
        // about 0.06; equal ones give 1 and a share of 0.5.
        const float share = std::pow(nearest / second, 4.0f);
        if (source.parts.size() > 1 && share > Smallest) point.share = share / (1 + share);
        return point;
    }

    // The last part of a chain goes on to where the picture ends, or as the one before it did.
    Vector2 JointAfter(const Source& source, std::size_t i) const {
        const auto joint = [&](std::size_t part) { return data_.parts_[source.parts[part]].joint; };
        if (i + 1 < source.parts.size()) return joint(i + 1);
        return source.ends ? Place(*source.ends) : joint(i) * 2.0f - joint(i - 1);
    }

    // Measures the first skin with the pictures shown at the start, unposed. It takes the points
    // and not the corners, so margins that Cover left out do not count.
    void MeasureBox() {
        Vector2 low(1e9f), high(-1e9f);
        for (std::size_t i = 0; i < data_.parts_.size(); ++i) {
            const auto* picture = data_.Picture(0, static_cast<int>(i), data_.parts_[i].shows);
            if (!picture) continue;
            for (const auto& point : picture->points) {
                low = glm::min(low, point.place);
                high = glm::max(high, point.place);
            }
        }
        // If nothing is shown, or all points lie on a line, the default box of 1 by 1 stays, so
        // whoever divides by its size does not divide by zero.
        if (high.x > low.x && high.y > low.y) data_.box_ = {low.x, low.y, high.x - low.x, high.y - low.y};
    }

    SkeletonData& data_;
    const SkeletonData::PictureLoader& load_;
    Vector2 stands_{0, 0};
    std::vector<Source> sources_;
};

std::shared_ptr<SkeletonData> SkeletonData::Parse(std::string json, PictureLoader loadPicture) {
    auto data = std::make_shared<SkeletonData>();
    SkeletonReader(*data, loadPicture).Read(Json::Parse(json));
    // Text and loader are kept for WithPicture. They are moved only now because the reader worked
    // with a reference to the loader and the parser with the text.
    data->json_ = std::move(json);
    data->loadPicture_ = std::move(loadPicture);
    return data;
}

std::shared_ptr<SkeletonData> SkeletonData::WithPicture(const std::string& file,
                                                        std::shared_ptr<Sprite> sprite) const {
    // Reads the whole figure again, since the new picture may change the page and the covering
    // triangles. The new figure keeps this function as its loader, so a second WithPicture on it
    // still has the first replacement.
    return Parse(json_, [file, sprite = std::move(sprite), load = loadPicture_](const std::string& asked) {
        return asked == file ? sprite : load(asked);
    });
}

// Its pictures lie beside it, unless they are named by a whole address.
static const bool registered =
    Catalogue::RegisterType<SkeletonData>(AssetKind::Text, [](const AssetEntry& entry) {
        // Keeps the slash: Assets/a/b.json gives Assets/a/, and the picture head is loaded from
        // Assets/a/head.png. A name that begins with Assets/ is used as it stands and must bring
        // its own ending.
        const std::string folder = entry.address.substr(0, entry.address.rfind('/') + 1);
        // The folder is captured by value, because the figure keeps the loader after this call has
        // ended.
        return SkeletonData::Parse(Files::Read(entry.file), [folder](const std::string& file) {
            return Catalogue::Load<Sprite>(file.starts_with("Assets/") ? file : folder + file + ".png")
                .Result();
        });
    });

}  // namespace engine
