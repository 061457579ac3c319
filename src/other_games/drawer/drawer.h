#pragma once
// The interface of the drawer with the maker's other apps. A view enables it with the name of a location, for which the
// configuration has rules, and disables it when it closes.
//
//     if (!CrossPromoDrawer::IsInstanceNull()) CrossPromoDrawer::Instance().Enable("LandingPage");
//
// Its module starts it when advertisements are ready. It can be used after the data server's first answer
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
    bool IsReady() const { return m_IsReady; } // the configuration was answered

    void Enable(const std::string& location); // or disables it, if the configuration says so
    void Disable();
    std::string CurrentLocationName() const;     // or the last one's
    CrossPromoLocation* CurrentLocation() const; // null while there is none
    bool IsActive() const { return CurrentLocation() != nullptr; }
    CrossPromoController::eState CurrentState() const;
    bool ShouldSkipLocation(std::string_view locationName) const; // for the first launches

    // Hides or shows the whole drawer without disabling it.
    void SetVisible(bool visible, bool instant);
    bool IsVisible() const;
    engine::Event<> TrayOpened, TrayClosed;
    // Called each time the tray hides, with the apps that were tapped since the last time.
    engine::Event<const std::vector<std::string>&> OnCrossPromoControllerCloseAction;

    // Whether icons open the store without the gate for grown-ups: after one was passed, where the configuration says so.
    bool SuppressExitGate = false;
    void ShouldSuppressExitGate();

    static void GameLoopCompleted() { IncrementAndSaveCounter(GAME_LOOPS_COUNT_KEY); }
    static void IncrementAndSaveCounter(const char* saveKey);

    // The configuration of that type at the path, else a new one; it has begun to load.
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
