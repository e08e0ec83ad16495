/*
 * Keeps one ClassInfo for each C++ type and finds it again by type, full name or short name. The
 * name maps point into byType, which works because a std::map never moves its entries.
 */
#include "engine/scene/ClassInfo.h"

#include <map>
#include <typeindex>

#include "engine/core/TypeName.h"

namespace engine {
namespace {

struct Registry {
    std::map<std::type_index, ClassInfo> byType;
    std::map<std::string, const ClassInfo*, std::less<>> byName;
    std::map<std::string, const ClassInfo*, std::less<>> byShortName;  // none where two classes have it
};

// Classes are registered before main() runs, in any order.
Registry& The() {
    static Registry registry;
    return registry;
}

}  // namespace

ClassInfo& detail::RegisterClassInfo(const std::type_info& type, std::string_view name,
                                     const ClassInfo& info) {
    auto& registry = The();
    // An entry that FindOrAddClassInfo made earlier is overwritten in place, so references to it
    // stay good and see the new name.
    ClassInfo& entry = registry.byType.insert_or_assign(type, info).first->second;
    entry.name = name;
    registry.byName[entry.name] = &entry;
    if (auto point = entry.name.rfind('.'); point != std::string::npos) {
        auto [other, added] = registry.byShortName.emplace(entry.name.substr(point + 1), &entry);
        // The key stays with a null pointer, so a third class of that short name can't claim it
        // either.
        if (!added && other->second != &entry) other->second = nullptr;
    }
    return entry;
}

const ClassInfo& detail::FindOrAddClassInfo(const std::type_info& type, const ClassInfo& info) {
    auto [entry, added] = The().byType.emplace(type, info);
    if (added) entry->second.name = TypeName(type);
    return entry->second;
}

const ClassInfo* FindClass(std::string_view name) {
    if (auto found = The().byName.find(name); found != The().byName.end()) return found->second;
    auto found = The().byShortName.find(name);
    return found == The().byShortName.end() ? nullptr : found->second;
}

}  // namespace engine
