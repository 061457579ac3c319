#pragma once
// The framework's dialog. It shows what its parameters give (see dialog_builder.h) and reports what was chosen. All
// objects of its scene are optional, except the confirm button.
#include "ui/controls/plui_button.h"
#include "ui/layout/navigation.h"
#include "ui/texts/text_content.h"
#include "ui/views/dialog_builder.h"
#include "ui/views/plui_view.h"

namespace PlumoStudios::PlumoUI {

class DialogPromptView : public PLUIView {
public:
    static constexpr int PHONE_TEXT_SIZE = 50; // the most; tablets keep the sizes of the scene
    static void Describe(engine::Type<DialogPromptView>& type);

    void OnCreate() override;
    void OnViewLoaded(const engine::Table& parameters) override;
    void OnViewOpened() override;
    void OnFocusGain() override;
    void OnViewClosed() override;
    void OnDestroy() override;

protected:
    virtual void OnCloseButtonReleased(IPLUIButton& button) { TriggerCloseFlowAction(); }
    // "\n" in it is a line break; empty when there is no such text.
    static std::string GetFlowParameterText(const engine::Table& parameters, std::string_view key);
    PLUIButton* CreateButton(const std::string& text, const DialogAction& action, bool isLocalized);

private:
    void OnCancelButtonReleased(IPLUIButton&) { Run(m_Cancelled); }
    void OnConfirmButtonReleased(IPLUIButton&) { Run(m_Confirmed); }
    void OnInternetStatusChanged(bool isReachable);
    void ListenToInternet(bool listens);
    void LoadButtons();
    void LoadButton(PLUIButton* button, std::string_view textKey, bool isEnabled,
                    void (DialogPromptView::*released)(IPLUIButton&));
    void LoadContent();
    void FitScrollableMessage();
    void LoadText(PLUIText* text, const std::string& value);
    std::string TextOf(std::string_view key) const { return GetFlowParameterText(m_LoadParameters, key); }
    bool IsOn(std::string_view key) const { return m_LoadParameters[key].Or(false); }
    static DialogAction ActionOf(const engine::Value& value);
    static void Run(const DialogAction& action);

    engine::Ref<PLUIButton> m_BackgroundButton, m_CancelButton, m_CloseButton, m_ConfirmButton;
    engine::Ref<PLUIText> m_Message, m_Title;
    engine::Ref<PLUITextContent> m_ScrollableMessage;
    engine::Ref<engine::RectTransform> m_ButtonsContainer, m_MessageContainer, m_ScrollableMessageContainer,
        m_TitleContainer;
    engine::Ref<engine::SceneObject> m_Overlay;
    bool m_ShouldCloseOnFocusGain = true;
    DialogAction m_Cancelled, m_Closed, m_Confirmed, m_Opened;
    engine::Table m_LoadParameters; // kept, because later calls of the flow have others
};

class DialogNavigationLayout : public NavigationLayout {
public:
    static void Describe(engine::Type<DialogNavigationLayout>& type);
    void UpdateNavigationLinks() override;

private:
    engine::Ref<NavigationGroup> m_ButtonNavigationGroup;
    engine::Ref<Selectable> m_CloseButton;
};

} // namespace PlumoStudios::PlumoUI
