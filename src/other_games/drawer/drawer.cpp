/*
 * Gives views one singleton through which they enable, hide and query the tray, and forwards their
 * calls to a controller and a UI found inside the same template. Initialize creates the
 * configuration, builds the tray and then starts the load. Enable has an effect after the first
 * response, which sets m_IsReady. Either tray pointer can be null, so the forwarding methods test
 * them and return a neutral answer. Saved counters of launches decide which locations are still
 * skipped.
 */
#include "other_games/drawer/drawer.h"

#include "ads/advertisement_helper.h"
#include "engine/objects/errors.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/template.h"
#include "other_games/drawer/drawer_tray.h"
#include "services/saving/save_manager.h"

#include <limits>

namespace Plumo::CrossPromo {

using PlumoStudios::Configurations::DynamicConfiguration;

REGISTER_TYPE(CrossPromoDrawer)
REGISTER_TYPE(CrossPromoSettings)
REGISTER_TYPE(CrossPromoInitializer)

void CrossPromoDrawer::Initialize() {
    SingletonComponent::Initialize();
    // Created before the template is tried, because ShouldSkipLocation and ShouldSuppressExitGate
    // use the configuration without a null check, even if there is no tray.
    m_Configuration = DynamicConfiguration::Create<CrossPromoConfiguration>();
    engine::CatchAndLog(PREFAB_PATH, [this] { // without a valid template there is no tray
        const auto original = engine::Resources::Load<engine::Template>(PREFAB_PATH);
        if (!original) throw engine::ContentError("it is missing");
        m_CrossPromoController = engine::Instantiate<CrossPromoController>(*original, &Owner());
        // The controller's and the tray's events are passed on through this class's own events, so
        // listeners can subscribe here without knowing either object.
        m_CrossPromoController->OnCrossPromoControllerCloseAction.Add(
            this, [this](const std::vector<std::string>& apps) { OnCrossPromoControllerCloseAction(apps); });
        m_CrossPromoUI = m_CrossPromoController->FindComponent<CrossPromoUI>();
        // The controller is already stored when this throws, which is why the two pointers are
        // tested separately elsewhere.
        if (!m_CrossPromoUI) throw engine::ContentError("it has no tray");
        m_CrossPromoUI->TrayOpened.Add(this, [this] { TrayOpened(); });
        m_CrossPromoUI->TrayClosed.Add(this, [this] { TrayClosed(); });
    });
    // Subscribed before Load, so that an early response isn't lost.
    m_Configuration->ServerResponseReceived.Add(this, &CrossPromoDrawer::OnConfigurationUpdated);
    m_Configuration->Load();
    IncrementAndSaveCounter(LAUNCH_COUNT_KEY);
}

void CrossPromoDrawer::OnConfigurationUpdated(DynamicConfiguration& configuration) {
    // Removing itself makes this a single step: later responses neither call Init again nor raise
    // ConfigurationUpdated from here.
    configuration.ServerResponseReceived.Remove(this, &CrossPromoDrawer::OnConfigurationUpdated);
    if (m_CrossPromoController) m_CrossPromoController->Init();
    // Set before the event, so that a listener can call Enable from its handler.
    m_IsReady = true;
    ConfigurationUpdated(*m_Configuration);
}

// A refused location also disables the drawer, so a tray opened for an earlier location doesn't
// stay behind. The readiness check comes first, as the configuration's values are defaults until a
// response.
void CrossPromoDrawer::Enable(const std::string& location) {
    if (!m_IsReady || !m_CrossPromoController || !m_Configuration->Enabled || ShouldSkipLocation(location) ||
        Advertisements::AdvertisementHelper::HasUserDisabledAds())
        return Disable();
    m_CrossPromoController->Enable(location, *m_Configuration);
}

void CrossPromoDrawer::Disable() {
    // A passed gate counts until the drawer is disabled, after which icons ask again.
    SuppressExitGate = false;
    if (m_CrossPromoController) m_CrossPromoController->Disable();
}

std::string CrossPromoDrawer::CurrentLocationName() const {
    return m_CrossPromoController ? m_CrossPromoController->CurrentLocationName() : "";
}

CrossPromoLocation* CrossPromoDrawer::CurrentLocation() const {
    return m_CrossPromoController ? m_CrossPromoController->CurrentLocation() : nullptr;
}

CrossPromoController::eState CrossPromoDrawer::CurrentState() const {
    return m_CrossPromoController ? m_CrossPromoController->CurrentState()
                                  : CrossPromoController::eState::HIDE_WITHOUT_TRAY_BUTTON;
}

void CrossPromoDrawer::SetVisible(bool visible, bool instant) {
    if (m_CrossPromoUI) m_CrossPromoUI->SetVisible(visible, instant);
}
bool CrossPromoDrawer::IsVisible() const { return m_CrossPromoUI && m_CrossPromoUI->IsVisible(); }

// A location without rules isn't skipped. With SkipUntilSessionCount 3, launches 1 and 2 are
// skipped (1 < 3, 2 < 3) and the third isn't; the default 0 skips none.
bool CrossPromoDrawer::ShouldSkipLocation(std::string_view locationName) const {
    const auto found = m_Configuration->Locations.find(locationName);
    return found != m_Configuration->Locations.end() &&
           SaveManager::Instance().Load(LAUNCH_COUNT_KEY, 1) < found->second.SkipUntilSessionCount;
}

void CrossPromoDrawer::ShouldSuppressExitGate() { SuppressExitGate = m_Configuration->SuppressExitGate; }

// Restarts before the counter would overflow.
void CrossPromoDrawer::IncrementAndSaveCounter(const char* saveKey) {
    // The highest value stored is 2147483646; the next call finds it and saves 0. A key that was
    // never saved counts from 0, so its first call stores 1.
    constexpr int32_t LAST = std::numeric_limits<int32_t>::max() - 1;
    const int32_t count = SaveManager::Instance().Load(saveKey, 0);
    SaveManager::Instance().Save(saveKey, count >= LAST ? 0 : count + 1);
}

// --- The module

void CrossPromoSettings::Describe(engine::Type<CrossPromoSettings>& type) {
    type.Inherits<ModuleSettings>();
    type.Field("m_CrossPromoSceneMusic", &CrossPromoSettings::m_CrossPromoSceneMusic);
}

const CrossPromoSettings* CrossPromoInitializer::Settings() {
    return FrameworkSettings::Find<CrossPromoSettings>();
}

void CrossPromoInitializer::InitializeModule() {
    // Creating the instance runs the drawer's set-up and makes IsModuleInitialized true. Success
    // doesn't mean that the configuration has arrived; IsReady tells that.
    CrossPromoDrawer::PrewarmInstance();
    OnSuccess();
}

} // namespace Plumo::CrossPromo
