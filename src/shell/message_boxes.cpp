// Messages on a board over a child's scene, as GenericFunctions show them, and the rating board's tag.
#include "core/texts/text.h"
#include "engine/picture/text_mesh.h"
#include "engine/rehearsal.h"
#include "flow/game_definitions.h"
#include "flow/view.h"
#include "localization/localized_text_utility.h"
#include "shell/settings_configuration.h"

namespace Plumo {

using engine::Ref;
using engine::Table;
using engine::TextMesh;

// Any of its texts may be missing. A title or a message alone has a place of its own.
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
        for (const auto& text : {m_Title, m_Message, m_SingleMessage, m_YesButton, m_NoButton})
            if (text) text->SetText("");
    }

    void OnViewLoaded(const Table& parameters) override {
        View::OnViewLoaded(parameters);
        const std::string title = GetText(parameters, "TITLE"), message = GetText(parameters, "MESSAGE");
        const bool isSingle = title.empty() != message.empty();
        SetText(isSingle ? m_SingleMessage : m_Title, title);
        SetText(isSingle ? m_SingleMessage : m_Message, message);
        SetText(m_YesButton, GetText(parameters, "YES_BUTTON"));
        SetText(m_NoButton, GetText(parameters, "NO_BUTTON"));
    }

private:
    static std::string GetText(const Table& parameters, std::string_view key) {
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

// With a "TYPE" it has two buttons, else one in the middle.
class CustomDialogView final : public DialogView {
public:
    static void Describe(engine::Type<CustomDialogView>& type) {
        type.Inherits<DialogView>();
        type.Field("m_OkButton", &CustomDialogView::m_OkButton);
        type.Field("m_CancelButton", &CustomDialogView::m_CancelButton);
    }
    void OnViewLoaded(const Table& parameters) override {
        DialogView::OnViewLoaded(parameters);
        if (parameters.Contains("TYPE")) return;
        if (m_CancelButton) m_CancelButton->SetActive(false);
        if (!m_OkButton) return;
        const engine::Vector3 place = m_OkButton->LocalPosition();
        m_OkButton->SetLocalPosition({0, place.y, place.z});
    }

private:
    Ref<engine::SceneObject> m_OkButton, m_CancelButton;
};
REGISTER_TYPE(CustomDialogView)

// Shows its tag while the settings' configuration wants it.
class ESRBTag final : public engine::Component {
public:
    static void Describe(engine::Type<ESRBTag>& type) {
        type.Inherits<Component>();
        type.Field("m_Tag", &ESRBTag::m_Tag);
    }
    void OnCreate() override {
        using PlumoStudios::Settings::SettingsInitializer;
        SettingsInitializer::ConfigurationUpdated.Add(this, &ESRBTag::OnConfigurationUpdated);
        if (const auto* configuration = SettingsInitializer::Configuration())
            OnConfigurationUpdated(*configuration);
    }

private:
    void OnConfigurationUpdated(
        const PlumoStudios::Settings::Configurations::SettingsConfiguration& configuration) {
        if (m_Tag) m_Tag->SetActive(configuration.ShowESRB());
    }
    Ref<engine::SceneObject> m_Tag;
};
REGISTER_TYPE(ESRBTag)

// message TEXT: shows it on the board.
static bool ShowMessage(engine::RehearsalStep& step) {
    GenericFunctions::ShowMessageBox(step.Rest());
    return true;
}
REHEARSAL_STEP("message", ShowMessage)

} // namespace Plumo
