#pragma once
// Manages the hub button, which opens the maker's other apps. Views request it with the name of a location; they needn't
// remove it when they close:
//
//     PlumoNetworkHubButtonManager::Instance().ShowHubButton("MainMenu");
//
// It appears when the location allows it, its icons are downloaded and the hub is loaded, if the requesting view is still the
// current one. A tap opens the hub, if configured behind a parental gate; afterwards the button is shown again. Without a
// configuration that enables it there is no button.
#include "ads/ad_entry.h"
#include "core/patterns/observer.h"
#include "core/start/module_initializer.h"
#include "core/time/timer.h"
#include "engine/objects/runtime_scoped.h"
#include "other_games/button/hub_button.h"
#include "user/gate_types.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {
class Template;
}

namespace Plumo::Advertisements {
class AdStatusListener;
}

namespace Plumo::PlumoNetwork::Hub::Button {

enum class eAnimationType { Simple, Complex };
ENUM_NAMES(eAnimationType, Simple, Complex)

class PlumoNetworkHubButtonManager : public SubjectObserver {
public:
    static constexpr const char* MODULE_NAME = "PlumoNetworkHubButtonManager";
    static constexpr const char* TELEMETRY_HUB_BUTTON_TAPPED = "PlumoNetworkHubButton.ButtonTapped";
    static constexpr const char* TELEMETRY_HUB_BUTTON_IMAGE_TAPPED = "PlumoNetworkHubButton.{0}_Tapped";
    static constexpr const char* PLUMO_NETWORK_BUTTON_SHOWED = "DisplayPLNButton";

    static PlumoNetworkHubButtonManager& Instance(); // survives scene changes
    static bool IsInstanceNull() { return !m_Instance; }
    static bool Initialized() { return m_Initialized; }

    // Does nothing without internet. Requests before the initialisation are kept.
    void Initialize(bool useUnscaledTime);
    // Null before Initialize.
    PlumoNetworkHubButtonConfiguration* Configuration() const { return m_Configuration.get(); }

    // --- For views
    static void ReloadConfiguration(); // does nothing before Initialize
    void ShowHubButton(const std::string& location, engine::SceneObject* parentObject = nullptr);
    void RemovePlumoNetworkHubButton(bool clearCache); // if false, it returns with the internet
    bool IsPlumoNetworkHubButtonVisible() const {
        return m_PlumoNetworkHubButton && m_PlumoNetworkHubButton->IsVisible();
    }
    float PlumoNetworkHubButtonWidth() const;                          // the width of its touch area
    const std::string& ViewLocation() const { return m_ViewLocation; } // of the requesting view

    engine::Event<> OnPaused, OnResumed;
    engine::Event<> OnPlumoNetworkHubButtonTapped, OnPlumoNetworkHubButtonOpening,
        OnPlumoNetworkHubButtonFinished;
    // Raised only by buttons that are created after subscribing.
    engine::Event<eStatus> OnPlumoNetworkHubButtonStatusChanged;

    // --- For the button and the hub
    void OpenPlumoNetworkHub();                   // for a tap on the button
    void PlumoNetworkHubButtonFinishedCallback(); // the hub or its gate was closed
    void Pause(bool pause);                       // pauses or resumes the game and its sounds
    bool UseUnscaledTime() const { return m_UseUnscaledTime; }
    const std::string& CustomOverlayPath() const { return m_PlumoNetworkHubButtonOverlayPath; }
    void SetCustomOverlayPath(std::string path) { m_PlumoNetworkHubButtonOverlayPath = std::move(path); }
    static const std::string& CurrentButtonAnimationName();

    // For the code of an app one of its icons, else the file of that name. Null if it isn't downloaded.
    std::shared_ptr<engine::Texture> GetTexture(const std::string& key) const;
    std::shared_ptr<engine::Texture> GetMaskTexture() const;
    std::shared_ptr<engine::Texture> GetOutlineTexture() const;

    void LogShowButtonTelemetry();
    void LogTelemetryEventWithLocation(const std::string& eventName) const;

    static std::string GetActiveLanguageTag(); // empty without one
    static std::vector<std::string> GetFallbackLocaleIdentifiers();
    static bool IsRunning2xResolution();

    void OnFrame() override { m_TappedTimeoutTimer.Update(); }
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnDestroy() override;

protected:
    virtual void InternetStatusChange(bool isReachable);
    virtual bool CreatePlumoNetworkHubButton();

private:
    const LocationEntry* FindLocation(const std::string& location) const; // null for an unknown one
    static bool ShouldShow(const LocationEntry& entry);
    void OnLocationsRemoved() { RemovePlumoNetworkHubButton(true); }

    void InitiateDownload(PlumoStudios::Configurations::DynamicConfiguration&);
    void OnDownloadsComplete();

    // The hub that the button opens is an advertisement with a location of its own.
    void CheckForHubButtonAdLocation(const LocationEntry& entry);
    void RegisterAdLocation();
    void LoadHub(engine::SceneObject* parentObject = nullptr);
    void ConfigurationOnUpdated(PlumoStudios::Configurations::DynamicConfiguration&) { RegisterAdLocation(); }
    void PreloadAdvertisement();
    void OnPreloadComplete(bool success, const std::string& location);
    void OnAdstatusReceived(Advertisements::AdStatusListener& listener);

    void ShowFromCache();
    void ShowPlumoNetworkHubButton(const std::string& location, std::string path,
                                   engine::SceneObject* parent);
    bool TryCreatePlumoNetworkHubButton();
    void DestroyPlumoNetworkHubButton();
    std::string GetAnimationType();
    std::string GetRandomSimpleAnimation();
    std::string GetComplexAnimation();

    void OnAgeGateClosed(PlumoStudios::AgeGates::eResult result);
    void OpenHub();
    void OnTappedTimeoutTimerDone() { ShowFromCache(); }

    inline static engine::RuntimeScoped<engine::Ref<PlumoNetworkHubButtonManager>> m_Instance;
    inline static engine::RuntimeScoped<bool> m_Initialized;
    inline static engine::RuntimeScoped<int>
        m_AnimationIndex; // in the location's list; continues at the next location

    std::shared_ptr<PlumoNetworkHubButtonConfiguration> m_Configuration;
    engine::Ref<PlumoNetworkHubButton> m_PlumoNetworkHubButton;
    engine::Ref<engine::SceneObject> m_PlumoNetworkHubButtonObject, m_ParentObject;
    std::string m_ButtonPrefabPath, m_PrefabPathCache; // of the existing button; of the next one
    std::string m_LocationCache, m_ViewLocation;       // the requested location, and the requesting view
    LocationEntry m_LocationEntry;
    Advertisements::AdConfig::AdEntry m_HubButtonAdEntry;
    std::string m_PlumoNetworkHubButtonOverlayPath;
    int m_ComplexAnimationIndex = -1;
    bool m_CanShowHubButton = false, m_IsOpeningHub = false;
    bool m_IsViewCovered = false; // the hub is loaded: the button appears once the view is on top again
    bool m_AppWasPaused = false, m_UseUnscaledTime = false;
    Timer m_TappedTimeoutTimer; // shows the button again one frame after the hub was closed
};

class PlumoNetworkHubButtonSettings final : public ModuleSettings {
public:
    static void Describe(engine::Type<PlumoNetworkHubButtonSettings>& type);
    std::string m_OverlayPrefabPath;
    bool m_UseUnscaledTime = false;
};

class PlumoNetworkHubButtonInitializer final : public ModuleInitializerOf<PlumoNetworkHubButtonSettings> {
protected:
    void InitializeModule() override;
    bool IsModuleInitialized() const override { return PlumoNetworkHubButtonManager::Initialized(); }
};

} // namespace Plumo::PlumoNetwork::Hub::Button
