#pragma once
// The phone platform's classes, called by name:
//
//     const bool has = CallPlatform("com.NativeUtilities.Utils.Utils", "DeviceHasMicrophone").As<bool>();
//
// On a desktop one table answers them in C++. The general answers are in platform_answers.cpp; a room that
// stands in for a class of its own, such as a player for films, says so in its .cpp:
//
//     static const PlatformClass s_Player("com.NativeMoviePlayer.MoviePlayerController",
//                                         {{"SetVolume", SetVolume}, {"SetScale", SetScale}});
//
// An unknown class or operation throws PlatformError. Answers that come later are messages to an object by
// name.
#include "engine/host/device.h"
#include "engine/objects/errors.h"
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

class PlatformClass {
public:
    struct Operation {
        std::string_view Name;
        Value (*Function)(const List& arguments);
    };
    PlatformClass(std::string_view name, std::initializer_list<Operation> operations);

private:
    friend Value CallPlatform(std::string_view, std::string_view, const List&);
    std::string_view m_Name;
    std::vector<Operation> m_Operations;
    const PlatformClass* m_Next; // of all classes of the program
};

Value CallPlatform(std::string_view type, std::string_view operation, const List& arguments = {});

// Answers differently for the rest of this run: for tests and developer switches.
void AnswerPlatform(std::string type, std::string operation, PlatformFunction function);

// Sends `method(text)` to the first active object of that name, at the beginning of the next frame.
void PlatformMessage(std::string object, std::string method, std::string text);

// Opens an address with the system's own program for it. Only web pages, mails and stores: http, https,
// mailto, market and amzn; anything else is refused, with a warning. Headless runs only log it.
bool OpenAddress(const std::string& address);

// --- What a tester can change while the game runs

// Tells whoever listens whether the internet can be reached.
void SetReachability(eReachability reachability);
// Which button the next alert of the platform gets: 0 is "cancel", others follow from 1. Without it a
// headless run presses "cancel", and a window shows the alert.
void AnswerNextAlert(int button);
// A link was opened that leads into the game; it waits until the game listens.
void ReceiveLink(std::string link);

} // namespace engine
