#pragma once
// The interface of the drawer with the maker's other apps. A view enables it with the name of a location, for which the
// configuration has rules, and disables it when it closes.
//
//     if (!CrossPromoDrawer::IsInstanceNull()) CrossPromoDrawer::Instance().Enable("LandingPage");
//
// Its module creates it when advertising is ready. It can be used after the data server's first response
// (ConfigurationUpdated).
#include "core/patterns/singleton.h"
#include "core/start/module_initializer.h"
#include "engine/objects/runtime_scoped.h"
#include "other_games/drawer/drawer_controller.h"

#include <memory>
#include <string>

namespace Plumo::CrossPromo {

class CrossPromoUI;

class CrossPromoDrawer final : public SingletonComponent<CrossPromoDrawer> {
public:
    static constexpr const char* LAUNCH_COUNT_KEY = "CrossPromoLaunchCount";
    static constexpr const char* GAME_LOOPS_COUNT_KEY = "CrossPromoGameLoopsCount";
    static constexpr const char* PREFAB_PATH = "Prefabs/CrossPromoController";

    inline static engine::RuntimeScoped<engine::Event<CrossPromoConfiguration&>> ConfigurationUpdated;

    void Initialize() override;
    CrossPromoConfiguration& Configuration() { return *m_Configuration; }
    bool IsReady() const { return m_IsReady; } // the data server has responded

    void Enable(const std::string& location); // or disables it, depending on the configuration
    void Disable();
    std::string CurrentLocationName() const;     // the last location if there is none now
    CrossPromoLocation* CurrentLocation() const; // null if there is none now
    bool IsActive() const { return CurrentLocation() != nullptr; }
    CrossPromoController::eState CurrentState() const;
    bool ShouldSkipLocation(std::string_view locationName) const; // in the first launches

    // Hides or shows the whole drawer without disabling it.
    void SetVisible(bool visible, bool instant);
    bool IsVisible() const;
    engine::Event<> TrayOpened, TrayClosed;
    // Called each time the tray hides, with the apps that were tapped since the last time.
    engine::Event<const std::vector<std::string>&> OnCrossPromoControllerCloseAction;

    // Whether icons open the store without a parental gate. If configured, this is set after the first gate was passed.
    bool SuppressExitGate = false;
    void ShouldSuppressExitGate(); // takes the configuration's answer

    static void GameLoopCompleted() { IncrementAndSaveCounter(GAME_LOOPS_COUNT_KEY); }
    static void IncrementAndSaveCounter(const char* saveKey);

    // Starts to load the configuration asset at the path, or a new configuration if there is none.
    template <class T> static std::shared_ptr<T> Load(const std::string& overrideResourcePath) {
        return PlumoStudios::Configurations::DynamicConfiguration::Load<T>(overrideResourcePath, [](T&) {});
    }

private:
    void OnConfigurationUpdated(PlumoStudios::Configurations::DynamicConfiguration&);

    std::shared_ptr<CrossPromoConfiguration> m_Configuration;
    engine::Ref<CrossPromoController> m_CrossPromoController;
    engine::Ref<CrossPromoUI> m_CrossPromoUI;
    bool m_IsReady = false;
};

class CrossPromoSettings final : public ModuleSettings {
public:
    static void Describe(engine::Type<CrossPromoSettings>& type);
    std::string m_CrossPromoSceneMusic; // of the landing page
};

class CrossPromoInitializer final : public ModuleInitializerOf<CrossPromoSettings> {
public:
    static const CrossPromoSettings* Settings(); // null when the framework settings list none

protected:
    void InitializeModule() override;
    bool IsModuleInitialized() const override { return !CrossPromoDrawer::IsInstanceNull(); }
};

} // namespace Plumo::CrossPromo
