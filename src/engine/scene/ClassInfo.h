// What the scene knows of each component class: its full name as the product prints it, how to make one, and
// which of the frame's callbacks it overrides, so that the others cost nothing.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>

namespace engine {

class Component;

struct ClassInfo {
    std::string name;
    std::unique_ptr<Component> (*make)();
    bool earlyUpdate, update, lateUpdate, gui;
    int order;  // of its updates: smaller is earlier, equal ones by age
};

// Gives a class the name under which templates and the log know it. Without this a class is named as it is
// written, and can't be made by name. Stands once, in the class's .cpp file:
//     ZANTOR_CLASS(BleConnectMgr, "Mgr.BleConnectMgr");
#define ENGINE_JOIN2(a, b) a##b
#define ENGINE_JOIN(a, b) ENGINE_JOIN2(a, b)
#define ZANTOR_CLASS(Type, Name) \
    static const bool ENGINE_JOIN(registered, __LINE__) = ::engine::RegisterClass<Type>(Name)

namespace detail {
ClassInfo& RegisterClassInfo(const std::type_info& type, std::string_view name, const ClassInfo& info);
const ClassInfo& FindOrAddClassInfo(const std::type_info& type, const ClassInfo& info);

template <class T>
ClassInfo MakeClassInfo();
}  // namespace detail

template <class T>
bool RegisterClass(std::string_view name) {
    detail::RegisterClassInfo(typeid(T), name, detail::MakeClassInfo<T>());
    return true;
}

template <class T>
const ClassInfo& ClassOf() {
    static const ClassInfo& info = detail::FindOrAddClassInfo(typeid(T), detail::MakeClassInfo<T>());
    return info;
}

// By the full name, or by what stands behind its last point when no other class is named so. None for a class
// that was not given a name.
const ClassInfo* FindClass(std::string_view name);

}  // namespace engine
