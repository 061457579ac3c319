/*
 * Counts finished evenings, decides when a rating request is due, and opens the store page when
 * the user agrees. TriggerPopup calls the platform's TryRate; the handler registered here under
 * that name keeps a 30-day limit of its own and leads through ShowPromptWhenIdle to the game's
 * dialog. Confirming there reaches RateApp, directly or through an age gate, and a page that opens
 * marks the app as rated. The lifetime count and that mark are saved, while the session counters
 * live in the manager.
 */
#include "shell/links/rate_this_app.h"

#include "core/documents/json_file.h"
#include "core/start/module_initializer.h"
#include "core/texts/text.h"
#include "core/time/date_time.h"
#include "engine/host/device.h"
#include "engine/host/platform_calls.h"
#include "engine/objects/clock.h"
#include "engine/objects/runtime.h"
#include "flow/flow_manager.h"
#include "platform/internet_reachability.h"
#include "platform/store_localization.h"
#include "services/saving/save_manager.h"
#include "services/telemetry/plumo_telemetry.h"
#include "shell/gates/age_gate_builder.h"
#include "ui/views/dialog_builder.h"

namespace PlumoStudios::RateThisApp {

using Configurations::Read;

// Names of saved values: under another name, the rated mark and the count of existing players
// would no longer be found.
static constexpr const char* IS_APP_RATED = "IsAppRated";
static constexpr const char* LIFETIME_LOOPS = "RateThisAppLoopsComplete";

REGISTER_TYPE(RateThisAppConfiguration)
REGISTER_TYPE(RateThisAppManager)
REGISTER_TYPE(RateThisAppPromptStars)
REGISTER_TYPE(RateThisAppView)

// --- Components for scenes

void RateThisAppPromptStars::Describe(engine::Type<RateThisAppPromptStars>& type) {
    type.Inherits<Component>();
    type.Field("m_Images", &RateThisAppPromptStars::m_Images);
    type.Field("m_Style", &RateThisAppPromptStars::m_Style);
}

void RateThisAppPromptStars::SetStyle(PlumoUI::PLUIStyleResource* style) {
    m_Style = style;
    if (style) SetColor(m_Images, engine::ToColor(style->PrimaryColor()));
}

void RateThisAppPromptStars::SetColor(const std::vector<engine::Ref<PlumoUI::PLUIImage>>& images,
                                      const engine::Color& color) {
    for (const auto& image : images)
        if (image) image->FadeTint(color, 0);
}

void RateThisAppView::Describe(engine::Type<RateThisAppView>& type) {
    type.Inherits<View>();
    type.Field("m_StarsContainer", &RateThisAppView::m_StarsContainer);
    type.Field("m_Message", &RateThisAppView::m_Message);
    type.Field("NewPosition", &RateThisAppView::NewPosition);
    type.Field("m_RemindLater", &RateThisAppView::m_RemindLater);
}

void RateThisAppView::OnCreate() {
    View::OnCreate();
    // The message moves only when there are stars to hide; without a container it keeps its place.
    if (!m_StarsContainer) return;
    m_StarsContainer->SetActive(false);
    if (m_Message) m_Message->SetPosition(NewPosition);
}

// --- Configuration

void RateThisAppConfiguration::LoadFromJsonFile(const Configurations::JSONFile& file) {
    m_PlatformUrl.Load(Configurations::MembersOf(file)["Url"]);
    MinLoopsSession = Read(file, "MinLoopsSession", 2);
    MinLoopsLifetime = Read(file, "MinLoopsLifetime", 6);
    MaxPerSession = Read(file, "MaxPerSession", 1);
    UseAgeGate = Read(file, "UseAgeGate", false);
}

// Documents may have a whole template: "https://store/details?id={0}".
std::string RateThisAppConfiguration::Url() const {
    std::string url = m_PlatformUrl.GetUrl();
    for (const char end : {'?', '{'})
        if (const size_t at = url.find(end); at != url.npos && at > 0) url.resize(at);
    return url;
}

// --- Manager

void RateThisAppManager::Describe(engine::Type<RateThisAppManager>& type) {
    type.Inherits<SubjectObserver>();
}

void RateThisAppManager::Initialize() {
    SingletonComponent::Initialize();
    // ShouldShowRateThisApp, ShowPrompt and OpenRateThisAppUrl use m_Config without a null check,
    // so this has to run before them.
    m_Config = Configurations::DynamicConfiguration::Create<RateThisAppConfiguration>();
    m_Config->Load();
    Plumo::PlumoInternetReachability::Instance(); // the status is known one frame later
}

bool RateThisAppManager::IsAppRated() { return Plumo::SaveManager::Instance().Load(IS_APP_RATED, false); }
int RateThisAppManager::GameLoopsCompletedLifetime() {
    return Plumo::SaveManager::Instance().Load(LIFETIME_LOOPS, 0);
}

bool RateThisAppManager::ShouldShowRateThisApp() const {
    // Stops at the first condition that fails, so the game's own condition is not called while
    // offline. It must hold a callable: calling an empty std::function throws.
    return Plumo::PlumoInternetReachability::Instance().IsInternetReachable() &&
           HasCompletedInitialCondition() && GameLoopsCompletedLifetime() >= m_Config->MinLoopsLifetime &&
           m_GameLoopsThisSession >= m_Config->MinLoopsSession &&
           m_TriggersThisSession < m_Config->MaxPerSession && !IsAppRated();
}

bool RateThisAppManager::TriggerPopup() {
    // Both counts rise before the check, so the evening that just ended is included. With the
    // default limits and 4 saved evenings, the first one of this session gives 5 and is refused;
    // the second gives 6 and asks. The trigger count is then 1, which refuses the third.
    ++m_GameLoopsThisSession;
    Plumo::SaveManager::Instance().Count(LIFETIME_LOOPS);
    if (!ShouldShowRateThisApp()) return false;
    engine::CallPlatform("com.RateThisApp.RateThisAppWrapper", "TryRate");
    // Counts the call, not a visible dialog: the result of TryRate is ignored, and it may decide
    // to show nothing.
    ++m_TriggersThisSession;
    return true;
}

bool RateThisAppManager::OpenRateThisAppUrl() {
    return engine::OpenAddress(m_Config->Url() + "?id=" + engine::Device::Profile().Package);
}

void RateThisAppManager::HandleRateItPressed() {
    if (!OpenRateThisAppUrl()) return; // no store was opened, so it may ask again
    Plumo::SaveManager::Instance().Save(IS_APP_RATED, true);
    Telemetry::PlumoTelemetry::LogEvent("RateThisApp");
}

std::string RateThisAppManager::GetStoreRegionCode() {
    return Plumo::ToLower(Plumo::StoreLocalization::Locale().CountryCode);
}

// --- The game's own dialog

void RateThisAppManager::ShowPrompt() const {
    RateThisAppDialogBuilder dialog;
    dialog.UseAgeGate = m_Config->UseAgeGate;
    dialog.Show();
}

static void RateApp() {
    if (RateThisAppManager::IsInstanceNull()) return;
    RateThisAppManager::Instance().HandleRateItPressed();
    PlumoUI::TriggerCloseFlowAction(); // after a gate it closes by itself
}

static void ShowAgeGate(int maxAttempts) {
    AgeGates::AgeGateBuilder gate;
    gate.MaxAttempts = maxAttempts;
    gate.OnFailed(&PlumoUI::TriggerCloseFlowAction);
    gate.OnSucceeded(&RateApp);
    gate.ShowAgeGate();
}

void RateThisAppDialogBuilder::Show() const {
    PlumoUI::DialogBuilder dialog;
    dialog.IsLocalized = dialog.IsInternetEnabled = true;
    dialog.TitleText = "RATE_APP_BTN";
    dialog.MessageText = "RATE_THIS_APP_MSG";
    dialog.ConfirmButtonText = "RATE_THIS_APP_YES";
    // Copies both values, because the builder is a local of ShowPrompt and may be gone when the
    // user confirms.
    dialog.OnConfirmed([usesGate = UseAgeGate, attempts = MaxAgeGateAttempts] {
        usesGate ? ShowAgeGate(attempts) : RateApp();
    });
    for (const auto& closed : m_Closed) dialog.OnClosed(closed);
    dialog.ShowDialog();
}

// A desktop has no store prompt, so the game's own dialog is shown. Waits while the flow is busy: after an evening it may still
// be opening the title.
static void ShowPromptWhenIdle() {
    if (RateThisAppManager::IsInstanceNull() || Plumo::FlowManager::IsInstanceNull()) return;
    // Tries again later instead of blocking here. Both singletons are checked anew on each try,
    // since either can disappear in between.
    if (Plumo::FlowManager::Instance().IsBusy()) return engine::Post(&ShowPromptWhenIdle);
    RateThisAppManager::Instance().ShowPrompt();
}

// Simulates the phone's store, which asks at most once in 30 days, however often the game calls it.
static engine::Value TryRate(const engine::List&) {
    constexpr const char* LAST_PROMPT_DAY = "DesktopStore.AskedOnDay";
    constexpr int MIN_DAYS = 30;
    Plumo::SaveManager& saved = Plumo::SaveManager::Instance();
    const int today = int(engine::Clock::Utc() / Plumo::DateTime::DAY);
    // Without a saved day the default of -30 gives today + 30, so the first request passes. After
    // day 20000, day 20029 is refused and day 20030 passes. The absolute value handles a clock
    // that was set back: 10 days back is refused, 30 or more passes.
    if (std::abs(today - saved.Load(LAST_PROMPT_DAY, -MIN_DAYS)) < MIN_DAYS) return {};
    // Saved before the dialog appears, so the day counts as used even if ShowPromptWhenIdle gives
    // up.
    saved.Save(LAST_PROMPT_DAY, today);
    ShowPromptWhenIdle();
    return {};
}
// The class and method names must stay equal to those in TriggerPopup's call.
static const engine::PlatformClass s_Store("com.RateThisApp.RateThisAppWrapper", {{"TryRate", TryRate}});

// --- Launch

class RateThisAppSettings final : public Plumo::ModuleSettings {};

class RateThisAppInitializer final : public Plumo::ModuleInitializerOf<RateThisAppSettings> {
protected:
    void InitializeModule() override {
        // Must come before OnSuccess, since IsModuleInitialized looks for this instance.
        RateThisAppManager::PrewarmInstance();
        OnSuccess();
    }
    bool IsModuleInitialized() const override { return !RateThisAppManager::IsInstanceNull(); }
};
REGISTER_TYPE(RateThisAppSettings)
REGISTER_TYPE(RateThisAppInitializer)

} // namespace PlumoStudios::RateThisApp
