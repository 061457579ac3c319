#pragma once
// The gate of a build that can't run without the device's storage: alone in the first scene, it asks for the permission and
// then loads the game's own first scene. It says why before it asks, and again after a refusal; after the second one only
// the device's settings help, and the application closes. Normal builds begin without it.
//
// It runs before the localisation module, so it has texts of its own, in the device's language. As its scene comes before the
// start-up scene, the preference "Initialization.SceneLoader.IsEnabled" is 0 in such a build.
#include "engine/objects/component.h"
#include "platform/utils.h"
#include "services/permissions.h"

#include <string>
#include <vector>

namespace Plumo {

class OBBDownloaderView final : public engine::Component, public INativePopupListener {
public:
    // Saved: not yet acknowledged.
    static constexpr const char* INITIAL_EXPLANATION_KEY = "INITIAL_EXPLANATION_KEY";
    static void Describe(engine::Type<OBBDownloaderView>& type);

    void OnCreate() override;
    void OnLateFrame() override;
    void OnNativePopupCancel(std::string buttonIndex) override; // its only button
    void OnNativePopupOtherButton(std::string) override {}

private:
    void RequestPermissions();
    void RequestNextPermission();
    void OnRequestPermissionsResult(std::string) { RequestNextPermission(); }
    void CheckPermissions();
    void ShowPopup();

    std::vector<eMediaType> ListOfRequiredPermissions{eMediaType::STORAGE};
    std::string m_TargetedView = "AppLauncher"; // a scene
    bool m_UseAPKExpansionFiles = false;        // checks before it explains
    size_t m_NextPermission = 0;
    bool m_AskedPermissionsTwice = false;     // the next refusal is the last
    bool m_AllPermissionPromptsAsked = false; // from now on it continues once they are granted
};

} // namespace Plumo
