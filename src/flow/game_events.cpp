/*
 * Keeps a list of handlers for each event and calls them by method name through their type
 * descriptions. Register lets in only components whose type has a method named like the event, and
 * Fire relies on that when it looks the method up again without a check.
 */
#include "flow/game_events.h"

#include "engine/objects/log.h"
#include "engine/objects/runtime.h"

#include <algorithm>
#include <map>

namespace Plumo {

using namespace engine;

const GameEvent GameEvent::OnGameEventExample1{"OnGameEventExample1"};

static RuntimeScoped<std::map<const GameEvent*, std::vector<Ref<Component>>>> s_Handlers;

void GameEvents::Register(const GameEvent& event, Component* handler) {
    if (!handler) return;
    if (handler->GetType().FindMethod(event.Value()))
        s_Handlers[&event].push_back(handler);
    else
        Log::Warning("Object " + handler->Name() + " doesn't handle the game event " + event.Value());
}

void GameEvents::Unregister(const GameEvent& event, Component* handler) {
    auto& handlers = s_Handlers[&event];
    // Searches from the back, so the latest of several registrations goes: [a, b, a] without a
    // becomes [a, b].
    const auto last = std::find(handlers.rbegin(), handlers.rend(), handler);
    if (last != handlers.rend()) handlers.erase(std::next(last).base());
}

void GameEvents::Fire(const GameEvent& event, const Value& sender, const List& arguments) {
    // The sender comes first in the list that handlers receive.
    List all{sender};
    all.insert(all.end(), arguments.begin(), arguments.end());
    const auto handlers = s_Handlers[&event]; // handlers may register and unregister during the loop
    for (const Ref<Component>& handler : handlers) {
        if (!handler) continue;
        const MethodInfo& method = *handler->GetType().FindMethod(event.Value());
        method.Call(method, method.Owner->Cast(handler.Get()), all);
    }
}

} // namespace Plumo
