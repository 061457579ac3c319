/*
 * Shows a native alert from buttons kept by index and runs the action of the one pressed. Buttons
 * must be set before Show, and both native callbacks end in Press, which also disposes of the
 * object.
 */
#include "shell/native_popup_proxy.h"

#include "core/texts/text.h"
#include "engine/objects/scene_object.h"

namespace Plumo {

REGISTER_TYPE(NativePopupProxy)

void NativePopupProxy::Describe(engine::Type<NativePopupProxy>& type) {
    type.Inherits<engine::Component>();
    type.Method("OnNativePopupCancel", &NativePopupProxy::OnNativePopupCancel);
    type.Method("OnNativePopupOtherButton", &NativePopupProxy::OnNativePopupOtherButton);
}

void NativePopupProxy::SetButton(int index, std::string text, engine::Callback<> action) {
    if (index < 0) throw engine::ArgumentOutOfRange("index");
    m_ButtonsByIndex[index] = {std::move(text), std::move(action)};
}

void NativePopupProxy::Show() {
    if (!m_ButtonsByIndex.contains(0)) return;
    std::vector<std::string> others;
    // The map is sorted by index, so the order of the SetButton calls does not matter.
    for (const auto& [index, button] : m_ButtonsByIndex)
        if (index > 0) others.push_back(button.Text);
    Utils::ShowNativePopup(Title, Message, m_ButtonsByIndex[0].Text, others, &Owner(), IsCancellable);
}

void NativePopupProxy::Press(const std::string& buttonIndex) {
    int index = 0;
    try {
        index = ParseInt(buttonIndex);
    } catch (const std::exception&) {
        return; // not a number
    }
    if (index < 0) throw engine::ArgumentOutOfRange("index");
    const auto found = m_ButtonsByIndex.find(index);
    // An unknown index leaves the object alive, and so does text that is not a number.
    if (found == m_ButtonsByIndex.end()) return;
    // Copied, because the component that holds the button is about to be destroyed.
    const engine::Callback<> action = found->second.Action;
    engine::Destroy(&Owner()); // at the end of the frame, whatever the action throws
    if (action) action();
}

} // namespace Plumo
