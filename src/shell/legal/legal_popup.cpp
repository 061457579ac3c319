/*
 * Reads the settings of the legal notice and decides whether the notice is due. The settings live
 * in one object that is created at the first request and shared with the legal views.
 * ShouldShowPopup compares the version and message key in the save with the current ones, and
 * SaveLastShown writes both, so without that call the notice stays due.
 */
#include "shell/legal/legal_popup.h"

#include "core/documents/json_file.h"
#include "engine/host/device.h"
#include "engine/objects/runtime_scoped.h"
#include "localization/localized_text_utility.h"
#include "platform/utils.h"
#include "services/saving/save_manager.h"

namespace Plumo::LegalRequirements::Popup {

using PlumoStudios::Configurations::Read;

REGISTER_TYPE(LegalPopupConfiguration)
REGISTER_TYPE(LegalRequirementsInitializer)

void LegalPopupConfiguration::LoadFromJsonFile(const PlumoStudios::Configurations::JSONFile& file) {
    if (file.Values().IsEmpty()) return;
    // Each default is a literal, not the current value, so a key that is missing from a later file
    // resets its field. Only an empty file changes nothing.
    Enabled = Read(file, "Enabled", false);
    TitleKey = Read(file, "TitleKey", "");
    MessageKey = Read(file, "MessageKey", "");
    ShowCloseButton = Read(file, "ShowCloseButton", false);
    InternalForceShow = Read(file, "InternalForceShow", false);
    ESRBLogo = ExternalLogo::FromText(Read(file, "ESRB", ""), {.UseAgeGate = true});
    // LegalView loads the settings again, and without this the links would pile up.
    Links.clear();
    for (const engine::Value& item : Read(file, "Links", engine::List())) {
        if (!item.IsTable()) continue;
        PopupItem& link = Links.emplace_back();
        link.TextKey = Read(item.Members(), "Text", "");
        link.UseAgeGate = Read(item.Members(), "UseAgeGate", true);
        link.UrlMap.Load(item["URL"]);
    }
}

static engine::RuntimeScoped<std::shared_ptr<LegalPopupConfiguration>> s_Configuration;

LegalPopupConfiguration& LegalRequirementsInitializer::Configuration() {
    if (!s_Configuration) {
        s_Configuration =
            PlumoStudios::Configurations::DynamicConfiguration::Create<LegalPopupConfiguration>();
        s_Configuration->Load();
    }
    return *s_Configuration;
}

// --- Once for each version and message

static constexpr const char* LAST_SHOWN_APP_VERSION = "LastShownAppVersion";
// Renaming either key would make the notice due again for players who have confirmed it.
static constexpr const char* LAST_SHOWN_CONFIG_KEY = "LastShownConfigKey";

static bool HasLocalizedString(const std::string& key) {
    if (key.empty()) return false;
    const std::string text = LocalizedTextUtility::GetLocalizedText(key, "");
    // A lookup may hand back the key itself, which counts as no text.
    return !text.empty() && text != key;
}

bool LegalRequirementsManager::ShouldShowPopup() {
    const LegalPopupConfiguration& notice = LegalRequirementsInitializer::Configuration();
    // This setting decides alone: neither Enabled nor the text is checked.
    if (notice.InternalForceShow) return Utils::IsInternalDevice();
    if (!notice.Enabled || !HasLocalizedString(notice.MessageKey)) return false;
    SaveManager& saved = SaveManager::Instance();
    // Either difference is enough: with "1.2" saved and "1.3" running, a confirmed message is
    // shown again.
    return saved.Load(LAST_SHOWN_APP_VERSION, "") != engine::Device::Profile().Version ||
           saved.Load(LAST_SHOWN_CONFIG_KEY, "") != notice.MessageKey;
}

void LegalRequirementsManager::SaveLastShown() {
    SaveManager& saved = SaveManager::Instance();
    saved.Save(LAST_SHOWN_APP_VERSION, std::string_view(engine::Device::Profile().Version));
    saved.Save(LAST_SHOWN_CONFIG_KEY,
               std::string_view(LegalRequirementsInitializer::Configuration().MessageKey));
}

} // namespace Plumo::LegalRequirements::Popup
