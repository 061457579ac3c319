#pragma once
// Calls the phone's native classes by name:
//
//     const bool has = CallPlatform("com.NativeUtilities.Utils.Utils", "DeviceHasMicrophone").As<bool>();
//
// On a desktop, C++ functions stand in for them. Whatever module replaces a class registers it in a .cpp file:
//
//     static const PlatformClass s_Player("com.NativeMoviePlayer.MoviePlayerController",
//                                         {{"SetVolume", SetVolume}, {"SetScale", SetScale}});
//
// An unknown class or operation throws PlatformError. Asynchronous results arrive as messages to a scene object.
#include "engine/objects/errors.h"
#include "engine/objects/registered.h"
#include "engine/objects/value.h"

#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class PlatformError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

using PlatformFunction = std::function<Value(const List& arguments)>;

class PlatformClass : public Registered<PlatformClass> {
public:
    struct Operation {
        std::string_view Name;
        Value (*Function)(const List& arguments);
    };
    PlatformClass(std::string_view name, std::initializer_list<Operation> operations)
        : Name(name)
        , Operations(operations) {}
    std::string_view Name;
    std::vector<Operation> Operations;
};

Value CallPlatform(std::string_view type, std::string_view operation, const List& arguments = {});

// Replaces an operation until the runtime ends: for tests and developer switches.
void OverridePlatformCall(std::string type, std::string operation, PlatformFunction function);

// Sends `method(text)` to the first active object of that name, at the beginning of the next frame.
void PlatformMessage(std::string object, std::string method, std::string text);

// Only web pages, mails and stores: http, https, mailto, market and amzn, without blanks.
bool CanOpenAddress(const std::string& address);
// Opens an address in the system's application for it; the game goes to the background. False, with a warning, when that isn't
// possible or allowed. In virtual time the address is only logged.
bool OpenAddress(const std::string& address);

} // namespace engine
