/*
 * Fills the dialog's scene from the flow parameters and runs the handlers they carry when a button
 * is released or the view opens or closes. OnViewLoaded first stores the parameters and handlers,
 * because LoadButtons and LoadContent read the stored table through TextOf and IsOn. If the dialog
 * asks for it, changes of the internet connection then rewrite the message and can lock the
 * confirm button. The cancel and confirm buttons only run their handlers; closing goes through the
 * flow. DialogNavigationLayout links the close button with the other buttons for moving between
 * them by keys.
 */
#include "ui/views/dialog_prompt_view.h"

#include "core/texts/text.h"
#include "engine/canvas/gui_canvas.h"
#include "engine/canvas/layout_element.h"
#include "flow/flow_manager.h"
#include "localization/localized_text_utility.h"
#include "platform/hardware_manager.h"
#include "platform/internet_reachability.h"

namespace PlumoStudios::PlumoUI {

using Plumo::LocalizedTextUtility::GetLocalizedText;

REGISTER_TYPE(DialogPromptView)
REGISTER_TYPE(DialogNavigationLayout)

void DialogPromptView::Describe(engine::Type<DialogPromptView>& type) {
    type.Inherits<PLUIView>();
    type.Field("m_BackgroundButton", &DialogPromptView::m_BackgroundButton);
    type.Field("m_CancelButton", &DialogPromptView::m_CancelButton);
    type.Field("m_CloseButton", &DialogPromptView::m_CloseButton);
    type.Field("m_ConfirmButton", &DialogPromptView::m_ConfirmButton);
    type.Field("m_Message", &DialogPromptView::m_Message);
    type.Field("m_ScrollableMessage", &DialogPromptView::m_ScrollableMessage);
    type.Field("m_Title", &DialogPromptView::m_Title);
    type.Field("m_ButtonsContainer", &DialogPromptView::m_ButtonsContainer);
    type.Field("m_MessageContainer", &DialogPromptView::m_MessageContainer);
    type.Field("m_ScrollableMessageContainer", &DialogPromptView::m_ScrollableMessageContainer);
    type.Field("m_TitleContainer", &DialogPromptView::m_TitleContainer);
    type.Field("m_Overlay", &DialogPromptView::m_Overlay);
    type.Field("m_ShouldCloseOnFocusGain", &DialogPromptView::m_ShouldCloseOnFocusGain);
}

// --- Parts that may be missing

static void SetText(PLUIText* text, const std::string& value, bool isKey) {
    if (!text) return;
    if (isKey)
        text->SetLocalizationKey(value);
    else
        text->SetValue(value);
}

std::string DialogPromptView::GetFlowParameterText(const engine::Table& parameters, std::string_view key) {
    // The searched text is two characters, a backslash and an n; the replacement is a real line
    // break.
    return Plumo::ReplaceAll(parameters[key].Or<std::string>(""), "\\n", "\n");
}

// A missing value, or one of another type, gives an empty action, which Run skips and CreateButton
// refuses.
DialogAction DialogPromptView::ActionOf(const engine::Value& value) {
    const auto* action = value.As<const DialogAction*>();
    return action ? *action : nullptr;
}

// The reference may lead to a member such as m_Confirmed, which goes away with the view; the local
// copy keeps the function and its captures alive during the call. For the same reason, callers
// must not touch the view after Run.
void DialogPromptView::Run(const DialogAction& action) {
    if (const DialogAction called = action) called(); // the action may destroy the view
}

// --- Loading

void DialogPromptView::OnCreate() {
    PLUIView::OnCreate();
    // LoadButton leaves the label alone when its parameter is empty, so a button that has a
    // handler but no text would otherwise show the words of the scene.
    for (const auto& button : {m_CancelButton, m_ConfirmButton})
        if (button) SetText(button->Text(), "", false);
    SetText(m_Message.Get(), "", false);
    SetText(m_Title.Get(), "", false);
}

void DialogPromptView::OnViewLoaded(const engine::Table& parameters) {
    PLUIView::OnViewLoaded(parameters);
    m_LoadParameters = parameters;
    m_Cancelled = ActionOf(parameters["CANCELLED_ACTION"]);
    m_Closed = ActionOf(parameters["CLOSED_ACTION"]);
    m_Confirmed = ActionOf(parameters["CONFIRMED_ACTION"]);
    m_Opened = ActionOf(parameters["OPENED_ACTION"]);
    LoadButtons();
    LoadContent();
    // Listening starts after LoadContent, because the callback overwrites the message that
    // LoadContent sets.
    if (IsOn("IS_INTERNET_ENABLED")) ListenToInternet(true);
}

void DialogPromptView::LoadText(PLUIText* text, const std::string& value) {
    if (!text) return;
    SetText(text, value, IsOn("IS_LOCALIZED"));
    if (Plumo::HardwareManager::IsTablet()) return;
    // The builder's default of -1, like any negative size, gives PHONE_TEXT_SIZE, so the text
    // grows to 50 at most. An override of 36 makes 36 the limit.
    const int size = m_LoadParameters["TEXT_SIZE_OVERRIDE"].Or(-1);
    engine::FontData font = text->GetFontData();
    font.m_BestFit.y = float(size < 0 ? PHONE_TEXT_SIZE : size);
    text->SetFontData(std::move(font));
}

void DialogPromptView::LoadButton(PLUIButton* button, std::string_view textKey, bool isEnabled,
                                  void (DialogPromptView::*released)(IPLUIButton&)) {
    if (!button) return;
    button->Owner().SetActive(isEnabled);
    if (!isEnabled) return;
    if (const std::string text = TextOf(textKey); !text.empty()) LoadText(button->Text(), text);
    button->Released.Replace(this, released);
}

void DialogPromptView::LoadButtons() {
    if (m_BackgroundButton) m_BackgroundButton->SetEnabled(IsOn("IS_BACKGROUND_BUTTON_ENABLED"));
    const bool canCancel = IsOn("IS_CANCEL_BUTTON_ENABLED"), canConfirm = IsOn("IS_CONFIRM_BUTTON_ENABLED");
    const engine::Value& extra = m_LoadParameters["DYNAMIC_BUTTONS"];
    const bool hasExtra = extra.IsTable() && !extra.Members().IsEmpty();
    if (canCancel || canConfirm || hasExtra) {
        // The extra buttons are copies of the confirm button, so they are made before LoadButton
        // may switch that one off.
        if (hasExtra)
            for (const auto& [text, action] : extra.Members())
                CreateButton(text, ActionOf(action), IsOn("IS_LOCALIZED"));
        LoadButton(m_CancelButton.Get(), "NO_BUTTON", canCancel, &DialogPromptView::OnCancelButtonReleased);
        LoadButton(m_ConfirmButton.Get(), "YES_BUTTON", canConfirm,
                   &DialogPromptView::OnConfirmButtonReleased);
    } else {
        SetActive(m_ButtonsContainer, false);
    }
    if (!m_CloseButton) return;
    SetActive(m_CloseButton, IsOn("IS_CLOSE_BUTTON_ACTIVE"));
    m_CloseButton->Released.Replace(this, &DialogPromptView::OnCloseButtonReleased);
}

// Returns null when the text, the action or the confirm button to copy is missing. The label keeps
// the font that the confirm button has at this moment, since TEXT_SIZE_OVERRIDE isn't applied
// here.
PLUIButton* DialogPromptView::CreateButton(const std::string& text, const DialogAction& action,
                                           bool isLocalized) {
    if (text.empty() || !action || !m_ConfirmButton) return nullptr;
    engine::SceneObject& copy =
        engine::Instantiate(m_ConfirmButton->Owner(), m_ConfirmButton->Owner().Parent());
    copy.SetName(text + "Button");
    auto* button = copy.FindComponent<PLUIButton>();
    // The action is captured by value because LoadButtons passes a temporary. Run is static, so
    // the handler holds no pointer to the view.
    button->Released.Add(engine::Callback<IPLUIButton&>(button, [action](IPLUIButton&) { Run(action); }));
    SetText(button->Text(), text, isLocalized);
    return button;
}

void DialogPromptView::LoadContent() {
    const std::string message = TextOf("MESSAGE"), scrollable = TextOf("SCROLLABLE_MESSAGE"),
                      title = TextOf("TITLE");
    SetActive(m_MessageContainer, !message.empty());
    if (message.empty())
        SetText(m_Message.Get(), "", false);
    else
        LoadText(m_Message.Get(), message);

    SetActive(m_ScrollableMessageContainer, !scrollable.empty());
    // PLUITextContent takes finished text and knows no keys, so the key is looked up here and the
    // localized text is what gets split into lines. An empty text is passed on too, which releases
    // earlier lines.
    if (m_ScrollableMessage)
        m_ScrollableMessage->SetContent(IsOn("IS_LOCALIZED") ? GetLocalizedText(scrollable, "") : scrollable);

    SetActive(m_TitleContainer, !title.empty());
    if (!title.empty()) LoadText(m_Title.Get(), title);

    const engine::Value& content = m_LoadParameters["DYNAMIC_CONTENT"];
    if (content.IsList() && m_MessageContainer)
        for (const engine::Value& item : content.Items()) {
            auto* rect = dynamic_cast<engine::RectTransform*>(item.GetObject());
            // Entries that are no RectTransform are skipped. The others come from outside the
            // dialog, so their parts are given its style once they are in place.
            if (!rect) continue;
            rect->Owner().SetParent(&m_MessageContainer->Owner(), false);
            for (IPLUIStylable* stylable : rect->Owner().FindAllInChildren<IPLUIStylable>())
                stylable->SetStyle(Style());
        }
    SetActive(m_Overlay, IsOn("IS_OVERLAY_ENABLED"));
    // The fitting measures the card, so it must follow everything that shows, hides or fills parts
    // of it.
    if (!scrollable.empty()) FitScrollableMessage();
}

// Gives a long text the height that its card leaves free on the screen. The close button extends above the
// card.
void DialogPromptView::FitScrollableMessage() {
    auto* layout = m_ScrollableMessageContainer
                       ? m_ScrollableMessageContainer->FindComponent<engine::LayoutElement>()
                       : nullptr;
    const auto* card = layout ? m_ScrollableMessageContainer->Parent() : nullptr;
    const auto* canvas = FindInChildren<engine::GuiCanvas>();
    if (!card || !canvas) return;
    constexpr float ICON = 40;
    // The layout is brought up to date first, or the heights below would still be those from
    // before the new content.
    engine::GuiCanvas::UpdateAll();
    // Dividing by the card's scale gives the canvas height in the card's own units. A canvas of
    // 1000 leaves 920 at scale 1, and 420 at scale 2.
    const float maxHeight =
        canvas->FindComponent<engine::RectTransform>()->Height() / card->Owner().LocalScale().y - 2 * ICON;
    const float preferred = layout->Preferred(engine::HEIGHT), excess = card->Height() - maxHeight;
    // The text gives up the excess but keeps at least a third of its height. With a limit of 920
    // and a card of 1200, the excess is 280: a text of 900 shrinks to 620, while one of 300 stops
    // at 100 and the card may stay too tall.
    if (excess > 0) layout->SetPreferred(engine::HEIGHT, std::max(preferred - excess, preferred / 3));
}

// --- The internet

void DialogPromptView::ListenToInternet(bool listens) {
    auto& reachability = Plumo::PlumoInternetReachability::Instance();
    if (listens)
        reachability.RegisterCallback(this, &DialogPromptView::OnInternetStatusChanged);
    else
        reachability.UnRegisterCallback(this, &DialogPromptView::OnInternetStatusChanged);
}

void DialogPromptView::OnInternetStatusChanged(bool isReachable) {
    // The text starts from the stored parameter, not from what the label shows, so repeated losses
    // of the connection don't pile up notices.
    std::string text = TextOf("MESSAGE");
    if (IsOn("IS_LOCALIZED")) text = GetLocalizedText(text, "");
    if (!isReachable) text = GetLocalizedText("NO_INTERNET_POPUP_MSG", "") + "\n\n" + text;
    // The text has been looked up and perhaps joined with the notice, so it is no longer a key and
    // is set as it stands.
    SetText(m_Message.Get(), text, false);
    if (m_ConfirmButton && !TextOf("YES_BUTTON").empty()) m_ConfirmButton->SetInteractable(isReachable);
    engine::Graphic* closeIcon =
        m_CloseButton && IsOn("IS_CLOSE_BUTTON_ACTIVE") ? m_CloseButton->TargetGraphic() : nullptr;
    // The scale is set in both cases, so the return of the connection undoes the enlargement.
    if (closeIcon)
        closeIcon->Owner().SetLocalScale(isReachable ? engine::Vector3(1) : engine::Vector3(1.25f, 1.25f, 1));
}

// --- Lifecycle

void DialogPromptView::OnViewOpened() {
    PLUIView::OnViewOpened();
    Run(m_Opened);
}

// Closes the dialog when the user returns from a screen that was opened on top of it.
void DialogPromptView::OnFocusGain() {
    PLUIView::OnFocusGain();
    // Equal keys mean that the last active view is the one the dialog was opened from, and then it
    // stays open.
    if (m_ShouldCloseOnFocusGain && !Plumo::FlowManager::IsInstanceNull() &&
        Plumo::FlowManager::Instance().LastActiveViewKey() != FromViewKey())
        TriggerCloseFlowAction();
}

void DialogPromptView::OnViewClosed() {
    PLUIView::OnViewClosed();
    // The closed handler runs here rather than at a button, so it runs whichever way the dialog
    // was closed.
    Run(m_Closed);
}

void DialogPromptView::OnDestroy() {
    // The service may be gone before the view, so its instance is asked for only while it exists.
    // The callback is removed even if IS_INTERNET_ENABLED was off and it was never registered.
    if (!Plumo::PlumoInternetReachability::IsInstanceNull()) ListenToInternet(false);
    PLUIView::OnDestroy();
}

// --- Keys

void DialogNavigationLayout::Describe(engine::Type<DialogNavigationLayout>& type) {
    type.Inherits<NavigationLayout>();
    type.Field("m_ButtonNavigationGroup", &DialogNavigationLayout::m_ButtonNavigationGroup);
    type.Field("m_CloseButton", &DialogNavigationLayout::m_CloseButton);
}

void DialogNavigationLayout::UpdateNavigationLinks() {
    if (!m_ButtonNavigationGroup) return;
    // The group sets its own links first; done later, it could overwrite the upward links made
    // below.
    m_ButtonNavigationGroup->UpdateNavigationLinks();
    if (!m_CloseButton) return;
    const auto buttons = m_ButtonNavigationGroup->Selectables();
    // The present links are read, changed and written back, so the close button's other directions
    // are kept.
    engine::Navigation links = m_CloseButton->GetNavigation();
    links.m_Mode = engine::Navigation::eMode::EXPLICIT;
    links.m_SelectOnDown = SelectableExtensions::FindNearestSelectable(*m_CloseButton, buttons);
    m_CloseButton->SetNavigation(links);
    for (Selectable* button : buttons) {
        links = button->GetNavigation();
        // Up leads from each button of the group straight to the close button, replacing any
        // upward link that the group made.
        links.m_SelectOnUp = m_CloseButton.Get();
        button->SetNavigation(links);
    }
}

} // namespace PlumoStudios::PlumoUI
