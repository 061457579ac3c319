#pragma once
// The phone platform's classes, called by name:
//
//     const bool has = CallPlatform("com.NativeUtilities.Utils.Utils", "DeviceHasMicrophone").As<bool>();
//
// On a desktop one table answers them in C++. The general answers are in platform_answers.cpp; a room that
// stands in for a class of its own, such as a player for films, says in its .cpp
//
//     PLATFORM_CALL("com.NativeMoviePlayer.MoviePlayerController", "SetVolume", SetVolume)
//
// An unknown class or operation throws PlatformError. Answers that come later are messages to an object by
// name.
#include "engine/errors.h"
#include "engine/value.h"

#include <functional>
#include <string>
#include <string_view>

namespace engine {

class PlatformError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

using PlatformFunction = std::function<Value(const List& arguments)>;

Value CallPlatform(std::string_view type, std::string_view operation, const List& arguments = {});

// Answers differently for the rest of this run: for tests and developer switches.
void AnswerPlatform(std::string type, std::string operation, PlatformFunction function);

// Sends `method(text)` to the first active object of that name, at the beginning of the next frame.
void PlatformMessage(std::string object, std::string method, std::string text);

// Opens an address with the system's own program for it. Only web pages, mails and stores: http, https,
// mailto, market and amzn; anything else is refused, with a warning. Headless runs only log it.
bool OpenAddress(const std::string& address);

namespace detail {
struct PlatformAnswer {
    PlatformAnswer(std::string_view type, std::string_view operation, Value (*function)(const List&));
    std::string_view Type, Operation;
    Value (*Function)(const List&);
    PlatformAnswer* Next;
};
} // namespace detail

#define PLATFORM_CALL2(CLASS, OPERATION, FUNCTION, LINE)                                                     \
    static ::engine::detail::PlatformAnswer s_PlatformAnswer##LINE(CLASS, OPERATION, FUNCTION);
#define PLATFORM_CALL3(CLASS, OPERATION, FUNCTION, LINE) PLATFORM_CALL2(CLASS, OPERATION, FUNCTION, LINE)
#define PLATFORM_CALL(CLASS, OPERATION, FUNCTION) PLATFORM_CALL3(CLASS, OPERATION, FUNCTION, __COUNTER__)

} // namespace engine
