/*
 * Opens message boxes by triggering flow actions with a table of texts, and holds views that
 * display such tables. ShowBox packs its texts under TITLE, MESSAGE and YES_BUTTON, names that
 * DialogView reads when it is loaded. DialogView fills in the texts that the table has, and
 * CustomDialogView then arranges the buttons. ShowNativePopup uses the platform's alert instead,
 * and ESRBTag stands apart, following the settings' configuration.
 */
#include "shell/message_boxes.h"

#include "core/start/core_services.h"
#include "core/texts/text.h"
#include "engine/graphics/text_mesh.h"
#include "engine/rehearsal.h"
#include "flow/flow_manager.h"
#include "flow/view.h"
#include "localization/localization_service.h"
#include "localization/localized_text_utility.h"
#include "platform/utils.h"
#include "shell/settings_configuration.h"

namespace Plumo {

using engine::Ref;
using engine::Table;
using engine::TextMesh;

// Gives an empty string for a key without a text, so that callers can tell that it is missing.
static std::string TextOf(const std::string& key) { return LocalizedTextUtility::GetLocalizedText(key, ""); }

static void ShowBox(const std::string& action, const std::string& text) {
    Table parameters{{"TITLE", ""}, {"YES_BUTTON", "OK"}};
    // DialogView reads an absent message as an empty one. As the title is empty here, a message
    // such as "Hi" counts as a single text there and goes to m_SingleMessage.
    if (!text.empty()) parameters.Set("MESSAGE", text);
    FlowManager::Instance().TriggerAction(action, parameters);
}

void GenericFunctions::ShowMessageBox(const std::string& text) { ShowBox("GO_TO_MESSAGE_BOX_POPUP", text); }

void GenericFunctions::ShowLocalizedMessageBox(const std::string& key) {
    if (CoreServices::Get<ILocalizationService>()) ShowMessageBox(TextOf(key));
}

void GenericFunctions::ShowNoWifiPopup() { ShowLocalizedMessageBox("NO_INTERNET_POPUP_MSG"); }

void GenericFunctions::ShowMicrophoneRestrictionPopUp(const std::string& key) {
    ShowBox("GO_TO_MICROPHONE_RESTRICTION_POPUP", TextOf(key));
}

void GenericFunctions::ShowNativePopup(const std::string& titleKey, const std::string& messageKey,
                                       const std::string& buttonKey) {
    if (!CoreServices::Get<ILocalizationService>()) return;
    // Title and message fall back to their keys, so that the alert still says something when a
    // text is missing.
    const auto textOrKey = [](const std::string& key) {
        const std::string text = TextOf(key);
        return text.empty() ? key : text;
    };
    // The last three arguments mean no further buttons, no object to be told of a press, and an
    // alert that can be cancelled.
    Utils::ShowNativePopup(textOrKey(titleKey), textOrKey(messageKey), TextOf(buttonKey), {}, nullptr, true);
}

void GenericFunctions::ShowPhotoRestrictionPopup() { ShowNativePopup("", "PHOTOS_RESTRICTION_TEXT"); }

// A dialog over the game. Any of its texts may be missing. A title or a message alone has a text object of its own.
class DialogView : public View {
public:
    static void Describe(engine::Type<DialogView>& type) {
        type.Inherits<View>();
        type.Field("m_Title", &DialogView::m_Title);
        type.Field("m_Message", &DialogView::m_Message);
        type.Field("m_SingleMessage", &DialogView::m_SingleMessage);
        type.Field("m_YesButton", &DialogView::m_YesButton);
        type.Field("m_NoButton", &DialogView::m_NoButton);
    }

    void OnCreate() override {
        View::OnCreate();
        // SetText skips empty strings, so whatever text the scene holds would stay visible for a
        // missing parameter if it were not cleared here.
        for (const auto& text : {m_Title, m_Message, m_SingleMessage, m_YesButton, m_NoButton})
            if (text) text->SetText("");
    }

    void OnViewLoaded(const Table& parameters) override {
        View::OnViewLoaded(parameters);
        const std::string title = GetText(parameters, "TITLE"), message = GetText(parameters, "MESSAGE");
        // True when exactly one of the two is present. For the title "A" without a message, the
        // first call writes "A" to m_SingleMessage and the second, being empty, leaves it there.
        // With both or neither this is false, and each goes to its own object.
        const bool isSingle = title.empty() != message.empty();
        SetText(isSingle ? m_SingleMessage : m_Title, title);
        SetText(isSingle ? m_SingleMessage : m_Message, message);
        SetText(m_YesButton, GetText(parameters, "YES_BUTTON"));
        SetText(m_NoButton, GetText(parameters, "NO_BUTTON"));
    }

private:
    static std::string GetText(const Table& parameters, std::string_view key) {
        // Turns a backslash followed by n into a real line break. This comes before the lookup, so
        // it affects the key and the fallback, not the text that is found.
        const std::string text = ReplaceAll(parameters[key].Or<std::string>(""), "\\n", "\n");
        return parameters["IS_LOCALIZED"].Or(false) && !text.empty()
                   ? LocalizedTextUtility::GetLocalizedText(text, text)
                   : text;
    }
    static void SetText(const Ref<TextMesh>& mesh, const std::string& text) {
        if (mesh && !text.empty()) mesh->SetText(text);
    }

    Ref<TextMesh> m_Title, m_Message, m_SingleMessage, m_YesButton, m_NoButton;
};
REGISTER_TYPE(DialogView)

// With the parameter "TYPE" it has two buttons, else one in the middle.
class CustomDialogView final : public DialogView {
public:
    static void Describe(engine::Type<CustomDialogView>& type) {
        type.Inherits<DialogView>();
        type.Field("m_OkButton", &CustomDialogView::m_OkButton);
        type.Field("m_CancelButton", &CustomDialogView::m_CancelButton);
    }
    void OnViewLoaded(const Table& parameters) override {
        DialogView::OnViewLoaded(parameters);
        // Only the presence of TYPE counts, not its value.
        if (parameters.Contains("TYPE")) return;
        SetActive(m_CancelButton, false);
        if (!m_OkButton) return;
        const engine::Vector3 position = m_OkButton->LocalPosition();
        m_OkButton->SetLocalPosition({0, position.y, position.z});
    }

private:
    Ref<engine::SceneObject> m_OkButton, m_CancelButton;
};
REGISTER_TYPE(CustomDialogView)

// Shows the rating board's tag while the settings' configuration wants it.
class ESRBTag final : public engine::Component {
public:
    static void Describe(engine::Type<ESRBTag>& type) {
        type.Inherits<Component>();
        type.Field("m_Tag", &ESRBTag::m_Tag);
    }
    void OnCreate() override {
        using PlumoStudios::Settings::SettingsInitializer;
        // Subscribes, and then also applies the current configuration, since one that was loaded
        // before this object existed may not be announced again. If there is none yet, the tag
        // waits for the event.
        SettingsInitializer::ConfigurationUpdated.Add(this, &ESRBTag::OnConfigurationUpdated);
        if (const auto* configuration = SettingsInitializer::Configuration())
            OnConfigurationUpdated(*configuration);
    }

private:
    void OnConfigurationUpdated(
        const PlumoStudios::Settings::Configurations::SettingsConfiguration& configuration) {
        SetActive(m_Tag, configuration.ShowESRB());
    }
    Ref<engine::SceneObject> m_Tag;
};
REGISTER_TYPE(ESRBTag)

// message TEXT: shows a message box.
static bool ShowMessage(engine::RehearsalStep& step) {
    GenericFunctions::ShowMessageBox(step.Rest());
    return true;
}
REHEARSAL_STEP("message", ShowMessage)

} // namespace Plumo
