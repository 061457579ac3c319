#pragma once
// The first scene of a build that can't run without the device's storage: it asks for the permission and then loads the game's
// own first scene. It explains the request beforehand, and again after a refusal; after the second refusal the permission can
// only be given in the device's settings, and the application closes. Normal builds begin without it.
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
    // The saved value is true until the user has confirmed the first explanation.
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
    bool m_UseAPKExpansionFiles = false; // checks the permission first, and explains only if it is missing
    size_t m_NextPermission = 0;
    bool m_AskedPermissionsTwice = false;     // the next refusal quits
    bool m_AllPermissionPromptsAsked = false; // then the game is loaded as soon as they are granted
};

} // namespace Plumo
