#pragma once
// A legal notice before the game starts, such as one on changed terms. It is shown once for each version of the application and
// each MessageKey, so a second notice needs a key of its own, whose text may come in "LocalizationOverrides".
// "Configs/LegalPopup" enables it and may come from the data server:
//
//     {"Enabled": true, "TitleKey": "LEGAL_TITLE", "MessageKey": "LEGAL_MESSAGE", "ESRB": "{\"Show\": false}",
//      "Links": [{"Text": "SETTINGS_PRIVACY_POLICY_BUTTON", "URL": {"DEFAULT": "https://..."}}]}
//
// The flow's view "LEGAL" shows it if it is due, and then triggers the action "NEXT_ACTION".
#include "core/start/module_initializer.h"
#include "services/configuration/configuration_urls.h"
#include "services/configuration/filterable_configuration.h"

#include <string>
#include <vector>

namespace Plumo::LegalRequirements::Popup {

class LegalPopupConfiguration final : public PlumoStudios::Configurations::SwrveDynamicConfiguration {
public:
    using ExternalLogo = PlumoStudios::Configurations::JSON::ExternalLogo;
    struct PopupItem { // a link
        std::string TextKey;
        PlumoStudios::Configurations::JSON::LocalizedUrl UrlMap;
        bool UseAgeGate = true;
    };

    std::string Key() const override { return "LegalPopup"; }
    void LoadFromJsonFile(const PlumoStudios::Configurations::JSONFile& file) override;

    bool Enabled = false, ShowCloseButton = false;
    bool InternalForceShow = false; // shows it at each start on the maker's own devices, and never on others
    std::string TitleKey, MessageKey;
    std::vector<PopupItem> Links;
    ExternalLogo ESRBLogo{.UseAgeGate = true};
};

// Requests the configuration at launch, so that the data server's response has arrived when the flow needs it.
class LegalRequirementsInitializer final : public ModuleInitializer {
public:
    static LegalPopupConfiguration& Configuration(); // loaded when it is first asked for

protected:
    void InitializeModule() override {
        Configuration();
        OnSuccess();
    }
    bool IsModuleInitialized() const override { return true; }
};

namespace LegalRequirementsManager {
bool ShouldShowPopup();
void SaveLastShown(); // call this when it was confirmed
} // namespace LegalRequirementsManager

} // namespace Plumo::LegalRequirements::Popup
