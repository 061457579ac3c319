#pragma once
// A native alert with a callback for each button. The component needs an object of its own, which it destroys when a button is
// pressed.
#include "engine/objects/component.h"
#include "platform/utils.h"

#include <map>
#include <string>

namespace Plumo {

class NativePopupProxy final : public engine::Component, public INativePopupListener {
public:
    static void Describe(engine::Type<NativePopupProxy>& type);

    std::string Title, Message; // one of them at least
    bool IsCancellable = false;

    // Button 0 is the cancel button, which an alert must have. The action may be empty.
    void SetButton(int index, std::string text, engine::Callback<> action);
    void Show();

    void OnNativePopupCancel(std::string buttonIndex) override { Press(buttonIndex); }
    void OnNativePopupOtherButton(std::string buttonIndex) override { Press(buttonIndex); }

private:
    struct Button {
        std::string Text;
        engine::Callback<> Action;
    };
    void Press(const std::string& buttonIndex);
    std::map<int, Button> m_ButtonsByIndex;
};

} // namespace Plumo
