#pragma once
// The base of components that the phone's plugins send messages to, each on an object that bears its name:
//
//     class CalendarListener final : public NativeListener { ... };
//     NativeListener::RegisterListener<CalendarListener>();
#include "engine/objects/names.h"
#include "engine/objects/scene_object.h"

#include <string>

namespace PlumoStudios::NativeUtilities {

class NativeListener : public engine::Component {
public:
    template <class T> static T& RegisterListener() {
        return engine::SceneObject::Create(std::string(engine::ShortTypeName<T>()))
            .template AddComponent<T>();
    }
    // A message with one button that closes it; both texts are keys.
    static void BuildDialogBox(std::string confirmationButtonText, std::string message,
                               bool isCloseButtonActive = true);
};

} // namespace PlumoStudios::NativeUtilities
