#include "matches/Remains.h"

#include "engine/animation/Tween.h"
#include "engine/media/AudioClip.h"
#include "engine/media/AudioSource.h"
#include "engine/scene/RoutineRunner.h"
#include "engine/scene/Scene.h"
#include "foundation/TimerManager.h"

namespace Zantor {
namespace {

// The outermost two objects that it stands in: "UIRoot/UIMainUI".
std::string PlaceOf(const engine::SceneObject& object) {
    const engine::SceneObject* at = &object;
    while (at->Parent() && at->Parent()->Parent()) at = at->Parent();
    return at->Parent() ? at->Parent()->Name() + "/" + at->Name() : at->Name();
}

std::string NameOf(const engine::Managed* target) {
    if (const auto* object = dynamic_cast<const engine::SceneObject*>(target))
        return PlaceOf(*object) + " " + object->Name();
    if (const auto* component = dynamic_cast<const engine::Component*>(target))
        return PlaceOf(component->Object()) + " " + component->ClassName();
    return "nobody";
}

}  // namespace

std::map<std::string, int> WhatGoesOn() {
    std::map<std::string, int> all;
    for (const engine::Component* host : engine::RoutineRunner::Hosts()) ++all["routine of " + NameOf(host)];
    for (const engine::Managed* target : engine::Tween::Targets()) ++all["tween of " + NameOf(target)];
    if (TimerManager::haveInstance()) all["timers"] = static_cast<int>(TimerManager::Instance()->Count());
    for (const engine::SceneObject* root : engine::Scene::App().Roots())
        root->Visit(true, [&](engine::SceneObject& object) {
            ++all["objects in " + PlaceOf(object)];
            for (auto& component : object.Components())
                if (const auto* source = dynamic_cast<const engine::AudioSource*>(component.get()))
                    if (source->IsPlaying())
                        ++all["sound " + (source->Clip() ? source->Clip()->Address() : "")];
            return true;
        });
    return all;
}

}  // namespace Zantor
