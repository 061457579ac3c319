#pragma once
// Game-wide events. A component receives an event in a method of the same name, registered in its Describe;
// the arguments come as a list:
//
//     type.Method("OnGameEventExample1", &Lamp::OnGameEventExample1);    void OnGameEventExample1(List arguments);
//     GameEvents::Register(GameEvent::OnGameEventExample1, lamp);
//     GameEvents::Fire(GameEvent::OnGameEventExample1, this, {3});     gives the list [this, 3]
#include "core/patterns/type_safe_enum.h"
#include "engine/objects/component.h"
#include "engine/objects/value.h"

namespace Plumo {

struct GameEvent : TypeSafeEnum<GameEvent> {
    using TypeSafeEnum::TypeSafeEnum;
    static const GameEvent OnGameEventExample1;
};

namespace GameEvents {
void Register(const GameEvent& event, engine::Component* handler); // warns of one without such a method
void Unregister(const GameEvent& event, engine::Component* handler);
void Fire(const GameEvent& event, const engine::Value& sender, const engine::List& arguments = {});
} // namespace GameEvents

} // namespace Plumo
