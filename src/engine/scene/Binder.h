// What a component tells about itself. Its one Bind function names the fields that a template may fill and
// the methods that a template's buttons may call:
//
//     void UIBuyPlot::Bind(Binder& bind) {
//         bind("price", price);             // Ref<Text> price;
//         bind("duration", duration);       // float duration = 0.3f;
//         bind.Method("OnClickBtn1", [this] { OnClickBtn1(); });
//     }
//
// A reference that a template does not give is the object below that has the field's name; when there is none
// the template is at fault, unless the field is bound with Optional. FieldSource.h says what texts fields
// take.
//
// The same list serves the loading of templates, their checker, the cloning of live objects and the lookup of
// a method by name. A record inside a field (or a list of them) has a Bind function of its own.
#pragma once
#include <functional>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/scene/FieldSource.h"
#include "engine/scene/Ref.h"

namespace engine {

class Binder;

// From an original to its clone, for references that point inside the cloned tree.
using CloneMap = std::unordered_map<const Managed*, Managed*>;

template <class T>
concept Bindable = requires(T& value, Binder& bind) { value.Bind(bind); };

// What is known of a field's type: one constant for each type.
struct FieldType {
    void (*copy)(void* to, const void* from, const CloneMap& clones);
    void (*read)(void* to, const FieldSource& source);
    enum class Kind { Value, List, Reference, ReferenceList } kind;
};

struct BoundField {
    std::string_view name;
    void* address;
    const FieldType* type;
    bool optional = false;
};

// A method that a button can call, with the text of the optional argument given in the template.
struct BoundMethod {
    std::string_view name;
    std::function<void(const std::string& argument)> call;
};

class Binder {
public:
    template <class T>
    void operator()(std::string_view name, T& field);
    template <class T>
    void Optional(std::string_view name, T& field) {
        (*this)(name, field);
        fields.back().optional = true;
    }

    void Method(std::string_view name, std::function<void()> method) {
        methods.push_back({name, [method = std::move(method)](const std::string&) { method(); }});
    }
    void Method(std::string_view name, std::function<void(const std::string&)> method) {
        methods.push_back({name, std::move(method)});
    }

    std::vector<BoundField> fields;
    std::vector<BoundMethod> methods;
};

namespace detail {

template <class T>
void CopyField(T& to, const T& from, const CloneMap& clones) {
    to = from;
}
template <class T>
void CopyField(Ref<T>& to, const Ref<T>& from, const CloneMap& clones) {
    to = from;
    if (T* target = from.Get())
        if (auto found = clones.find(target); found != clones.end()) to = static_cast<T*>(found->second);
}
template <Bindable T>
void CopyField(T& to, const T& from, const CloneMap& clones) {
    Binder source, target;
    const_cast<T&>(from).Bind(source);
    to.Bind(target);
    for (std::size_t i = 0; i < source.fields.size(); ++i)
        source.fields[i].type->copy(target.fields[i].address, source.fields[i].address, clones);
}
template <class T>
void CopyField(std::vector<T>& to, const std::vector<T>& from, const CloneMap& clones) {
    if constexpr (std::is_same_v<T, bool>) {
        to = from;
    } else {
        to.resize(from.size());
        for (std::size_t i = 0; i < from.size(); ++i) CopyField(to[i], from[i], clones);
    }
}

template <class T>
void ReadRecordField(T& to, const FieldSource& source) {
    Binder record;
    to.Bind(record);
    source.ReadRecord(record);
}

template <class T>
inline constexpr auto KindOf = FieldType::Kind::Value;
template <class T>
inline constexpr auto KindOf<std::vector<T>> = FieldType::Kind::List;
template <class T>
inline constexpr auto KindOf<Ref<T>> = FieldType::Kind::Reference;
template <class T>
inline constexpr auto KindOf<std::vector<Ref<T>>> = FieldType::Kind::ReferenceList;

}  // namespace detail

template <class T>
inline constexpr FieldType FieldTypeOf{
    [](void* to, const void* from, const CloneMap& clones) {
        detail::CopyField(*static_cast<T*>(to), *static_cast<const T*>(from), clones);
    },
    [](void* to, const FieldSource& source) { detail::ReadField(*static_cast<T*>(to), source); },
    detail::KindOf<T>};

template <class T>
void Binder::operator()(std::string_view name, T& field) {
    fields.push_back({name, &field, &FieldTypeOf<T>});
}

}  // namespace engine
