// One value as it stands in a template, on its way into a field of a component.
//
//   bool                   true, false
//   numbers                12, -0.5
//   std::string            the text as it stands
//   enumerations           the value's name: Center
//   Color                  #FFC835, #FFC83580, or a name of the palette: gold; "night 0.62" is see-through
//   Vector2 to 4, Rect     12 -8
//   Ref<...>               the name or path of an object in the template, which has such a component:
//                          card/price; a dot is the component's own object
//   std::shared_ptr<...>   an asset, by its address or its short name
//   std::vector<...>       values with commas between them, or one element for each; of references also
//                          "stars/*": the children of that object
//   records with a Bind    an element with their fields
//
// Any other type reads itself: void Read(const FieldSource& source).
#pragma once
#include <concepts>
#include <limits>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <vector>

#include "engine/core/EnumName.h"
#include "engine/core/Vectors.h"
#include "engine/scene/Ref.h"

namespace engine {

class Binder;
class SceneObject;

// Says what is wrong with a value: "'blau' is not a colour". The loader adds template, object and field.
struct FieldError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

class FieldSource {
public:
    virtual ~FieldSource() = default;

    virtual const std::string& Text() const = 0;
    virtual std::vector<std::unique_ptr<FieldSource>> List() const = 0;
    virtual void ReadRecord(Binder& record) const = 0;

    // The object whose component has the field.
    virtual SceneObject& Object() const = 0;
    // What these names and paths mean: objects, or the first fitting component of each.
    virtual std::vector<Managed*> References(std::string_view paths, bool (*fits)(Managed&),
                                             const std::type_info& type) const = 0;
    virtual std::shared_ptr<void> Asset(const std::type_info& type) const = 0;
};

// So many numbers with blanks between them. Fewer are repeated: as four, "24 8" is 24 8 24 8.
std::vector<float> ParseNumbers(const std::string& text, std::size_t count);

template <class T>
concept ReadsItself = requires(T& value, const FieldSource& source) { value.Read(source); };

namespace detail {

double ReadNumber(const FieldSource& source, double min, double max, bool whole);
bool ReadBool(const FieldSource& source);
Color ReadColor(const FieldSource& source);
[[noreturn]] void ThrowUnknownName(const std::string& text, const std::vector<std::string_view>& known);

template <class Enum>
Enum ReadEnum(const FieldSource& source) {
    if (auto value = EnumFromName<Enum>(source.Text())) return *value;
    std::vector<std::string_view> known;
    for (int i = EnumRange<Enum>::First; i <= EnumRange<Enum>::Last; ++i)
        if (auto name = EnumName(static_cast<Enum>(i)); !name.empty()) known.push_back(name);
    ThrowUnknownName(source.Text(), known);
}

template <class T>
bool Fits(Managed& candidate) {
    return dynamic_cast<T*>(&candidate) != nullptr;
}

template <class T>
void ReadRecordField(T& to, const FieldSource& source);  // in Binder.h

template <class T>
void ReadField(T& to, const FieldSource& source);
template <class T>
void ReadField(Ref<T>& to, const FieldSource& source) {
    auto found = source.References(source.Text(), Fits<T>, typeid(T));
    if (found.size() != 1) throw FieldError("names " + std::to_string(found.size()) + " objects, not one");
    to = static_cast<T*>(found[0]);
}
template <class T>
void ReadField(std::shared_ptr<T>& to, const FieldSource& source) {
    to = std::static_pointer_cast<T>(source.Asset(typeid(T)));
}
template <class T>
void ReadField(std::vector<Ref<T>>& to, const FieldSource& source) {
    to.clear();
    for (Managed* found : source.References(source.Text(), Fits<T>, typeid(T)))
        to.push_back(static_cast<T*>(found));
}
template <class T>
void ReadField(std::vector<T>& to, const FieldSource& source) {
    to.clear();
    for (auto& item : source.List()) {
        T value{};
        ReadField(value, *item);
        to.push_back(std::move(value));
    }
}

template <class T>
void ReadField(T& to, const FieldSource& source) {
    if constexpr (ReadsItself<T>) {
        to.Read(source);
    } else if constexpr (std::is_same_v<T, bool>) {
        to = ReadBool(source);
    } else if constexpr (std::is_enum_v<T>) {
        to = ReadEnum<T>(source);
    } else if constexpr (std::is_floating_point_v<T>) {
        to = static_cast<T>(ReadNumber(source, -1e30, 1e30, false));
    } else if constexpr (std::is_integral_v<T>) {
        using Limits = std::numeric_limits<T>;
        to = static_cast<T>(
            ReadNumber(source, static_cast<double>(Limits::min()), static_cast<double>(Limits::max()), true));
    } else if constexpr (std::is_same_v<T, std::string>) {
        to = source.Text();
    } else if constexpr (std::is_same_v<T, Color>) {
        to = ReadColor(source);
    } else if constexpr (std::is_same_v<T, Vector2>) {
        auto n = ParseNumbers(source.Text(), 2);
        to = {n[0], n[1]};
    } else if constexpr (std::is_same_v<T, Vector3>) {
        auto n = ParseNumbers(source.Text(), 3);
        to = {n[0], n[1], n[2]};
    } else if constexpr (std::is_same_v<T, Vector4>) {
        auto n = ParseNumbers(source.Text(), 4);
        to = {n[0], n[1], n[2], n[3]};
    } else if constexpr (std::is_same_v<T, Rect>) {
        auto n = ParseNumbers(source.Text(), 4);
        to = {n[0], n[1], n[2], n[3]};
    } else if constexpr (requires(Binder& bind) { to.Bind(bind); }) {
        ReadRecordField(to, source);
    } else {
        throw FieldError("can't be given in a template");
    }
}

}  // namespace detail

}  // namespace engine
