/*
 * Routes calls named by class and operation to C++ functions, delivers asynchronous results to the
 * scene and opens web, mail and store addresses. A call tries the overrides first, then the
 * registered classes, and throws when neither has the operation. Messages are posted rather than
 * sent inside the caller. An address must pass CanOpenAddress before it reaches the system.
 */
#include "engine/host/platform_calls.h"

#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"

#include <SDL.h>

#include <algorithm>
#include <map>

namespace engine {

static RuntimeScoped<std::map<std::string, PlatformFunction, std::less<>>> s_Overrides; // by class.operation

Value CallPlatform(std::string_view type, std::string_view operation, const List& arguments) {
    const std::string name = std::string(type) + "." + std::string(operation);
    if (const auto found = s_Overrides.find(name); found != s_Overrides.end()) {
        const PlatformFunction function = found->second; // it may be replaced meanwhile
        return function(arguments);
    }
    // Taken once, at the first call that no override answers; a class registered after that isn't
    // found.
    static const std::vector<const PlatformClass*> classes = PlatformClass::All();
    for (const PlatformClass* known : classes) {
        if (known->Name != type) continue;
        // The search goes on after a class without the operation, so several registrations may
        // share one class name.
        for (const PlatformClass::Operation& candidate : known->Operations)
            if (candidate.Name == operation) return candidate.Function(arguments);
    }
    throw PlatformError("the platform has no " + name);
}

void OverridePlatformCall(std::string type, std::string operation, PlatformFunction function) {
    s_Overrides[type + "." + operation] = std::move(function);
}

void PlatformMessage(std::string object, std::string method, std::string text) {
    Post([object = std::move(object), method = std::move(method), text = std::move(text)] {
        SendMessage(object, method, text);
    });
}

bool CanOpenAddress(const std::string& address) {
    static constexpr std::string_view SCHEMES[] = {"http", "https", "mailto", "market", "amzn"};
    std::string scheme = address.substr(0, address.find(':'));
    std::transform(scheme.begin(), scheme.end(), scheme.begin(),
                   [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
    const bool isKnown = scheme.size() < address.size() &&
                         std::find(std::begin(SCHEMES), std::end(SCHEMES), scheme) != std::end(SCHEMES);
    // As unsigned char, the bytes of UTF-8 above 127 pass; as signed ones they would count as
    // below a blank.
    const bool isPrintable =
        std::none_of(address.begin(), address.end(), [](unsigned char c) { return c <= ' ' || c == 127; });
    return isKnown && isPrintable;
}

// A phone sends the game to the background when another application opens. A desktop doesn't, so it gets the same two events
// here: the game then behaves alike on both.
static void SimulateAppSwitch() {
#ifndef __ANDROID__
    for (const uint32_t type : {SDL_APP_WILLENTERBACKGROUND, SDL_APP_DIDENTERFOREGROUND}) {
        SDL_Event event{};
        event.type = type;
        SDL_PushEvent(&event);
    }
#endif
}

bool OpenAddress(const std::string& address) {
    if (!CanOpenAddress(address)) {
        Log::Warning("refused to open the address \"" + address + "\"");
        return false;
    }
    Log::Info("opens " + address);
    if (Clock::IsVirtual()) return true;
    if (SDL_OpenURL(address.c_str()) != 0) {
        Log::Warning(std::string("the system can't open it: ") + SDL_GetError());
        return false;
    }
    // Only after the system accepted the address: a failed opening must not look like a trip to
    // the background.
    SimulateAppSwitch();
    return true;
}

} // namespace engine
