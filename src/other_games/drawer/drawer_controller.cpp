/*
 * Drives the tray as a state machine: location rules, timers, button events, network changes and
 * finished downloads lead to ChangeState, which calls Show or Hide on the UI. Init subscribes to
 * the UI's events and starts the icon download, Enable picks a start state for a location, and
 * Disable hides the tray and ends that location. A finished download rebuilds the items and hands
 * them to the scroll list, or marks the list as outdated while the UI is invisible. Close
 * telemetry has to be sent before the change to a hidden state, because Hide empties the list of
 * tapped apps that it counts.
 */
#include "other_games/drawer/drawer_controller.h"

#include "core/texts/dorizuv.h"
#include "engine/objects/clock.h"
#include "engine/objects/resources.h"
#include "engine/objects/template.h"
#include "other_games/downloads/content_provider.h"
#include "other_games/downloads/creatives_configuration.h"
#include "other_games/drawer/drawer.h"
#include "other_games/drawer/drawer_item.h"
#include "other_games/drawer/drawer_tray.h"
#include "other_games/drawer/drawer_user_activity.h"
#include "platform/internet_reachability.h"
#include "presentation/scrolling/scroll_item_controller.h"
#include "services/saving/save_manager.h"
#include "services/telemetry/plumo_telemetry.h"
#include "user/age_gate_telemetry.h"
#include "user/network_utilities.h"

#include <algorithm>
#include <cmath>

namespace Plumo::CrossPromo {

using PlumoNetwork::PlumoNetworkCreativesConfiguration;
using PlumoStudios::Telemetry::PlumoTelemetry;
using Provider = PlumoNetwork::PlumoNetworkContentProvider;

REGISTER_TYPE(CrossPromoController)

static constexpr const char* TAG = "CrossPromoDrawer";
static constexpr const char* SCROLL_DATA_ITEM = "Prefabs/CrossPromoScrollDataItem";

static CrossPromoConfiguration& Configuration() { return CrossPromoDrawer::Instance().Configuration(); }

void CrossPromoController::Describe(engine::Type<CrossPromoController>& type) {
    type.Inherits<Component>();
    type.Field("m_CrossPromoUI", &CrossPromoController::m_CrossPromoUI);
    type.Field("m_ScrollItemController", &CrossPromoController::m_ScrollItemController);
    type.Field("m_ScrollData", &CrossPromoController::m_ScrollData);
    type.Field("m_ScrollSpeed", &CrossPromoController::m_ScrollSpeed);
}

void CrossPromoController::OnStart() {
    // OnTrayScaleChange multiplies this value, so it must be read before the first scale change
    // arrives; until then it is 0 and the padding would become 0 too.
    m_InitialScrollItemPadding = m_ScrollItemController->FixedPadding();
    PlumoInternetReachability::Instance().RegisterCallback(
        this, &CrossPromoController::OnInternetReachabilityChanged);
}

void CrossPromoController::Init() {
    Provider::RequiresCachedAssetCleanup();
    m_CrossPromoUI->Visible.Add(this, &CrossPromoController::OnSetVisible);
    // The state is kept while the UI is invisible, so that OnSetVisible can apply it again later.
    m_CrossPromoUI->Invisible.Add(this, [this](bool) { StopScrolling(); });
    m_CrossPromoUI->TrayButtonFired.Add(this, &CrossPromoController::OnTrayButtonFired);
    m_CrossPromoUI->HideButtonFired.Add(this, &CrossPromoController::OnHideButtonFired);
    m_CrossPromoUI->TrayScaleChange.Add(this, &CrossPromoController::OnTrayScaleChange);
    // Comes after the subscriptions, because it can raise TrayScaleChange and the list's padding
    // has to follow that first scale.
    m_CrossPromoUI->OnConfigurationUpdated();
    DownloadTextures();
}

// --- Locations

CrossPromoLocation* CrossPromoController::CurrentLocation() const {
    // Looked up by name on each call instead of keeping a pointer into the map. The result is null
    // while inactive, and also if the configuration doesn't contain the name, so callers must
    // check it.
    auto& locations = Configuration().Locations;
    const auto found = m_IsActive ? locations.find(m_CurrentLocationName) : locations.end();
    return found == locations.end() ? nullptr : &found->second;
}

void CrossPromoController::Enable(const std::string& location, CrossPromoConfiguration& configuration) {
    // An unknown location is only logged: the state and a location that is already active stay as
    // they were.
    const auto found = configuration.Locations.find(location);
    if (found == configuration.Locations.end())
        return Dorizuv::LogErrorFormat(TAG,
                                       "Location '{0}' was triggered to be Enabled but that location was not "
                                       "found in the CrossPromo.json",
                                       location);
    if (m_IsActive && m_CurrentLocationName == location)
        return Dorizuv::LogErrorFormat(
            TAG,
            "Location '{0}' has already been Enabled and another Enable on this location was attempted. Make "
            "sure to call Disable() before trying to Enable another location.",
            location);
    if (m_IsActive) {
        Dorizuv::LogWarningFormat(
            TAG,
            "Location '{0}' has already been Enabled and an Enable on location {1} was attempted. Calling "
            "Disable() on Location '{0}'. Make sure to Disable a location before Enabling another.",
            m_CurrentLocationName, location);
        Disable();
    }
    CrossPromoLocation& rules = found->second;
    // A location that is switched off still ends in Disable, so the tray is hidden even if nothing
    // was active before.
    if (!rules.Enabled) return Disable();
    m_IsActive = true;
    m_CurrentLocationName = location;
    // SetToAnchor hides the panel at once, so it has to run before EvaluateStartState, which may
    // open the tray.
    m_CrossPromoUI->SetToAnchor(rules.TrayOrientation);
    if (!rules.TrayIsAvailable()) return;
    // Written through the reference into the caller's configuration. The tray counts as available
    // here even if the device turns out to be offline below.
    ++rules.CurrentCountTrayWasAvailable;
    // When offline, the location stays active with automatic opening paused.
    // OnInternetReachabilityChanged lifts the pause and shows the tray button once the connection
    // is back.
    if (!PlumoInternetReachability::Instance().IsInternetReachable()) return;
    m_PauseAutoOpen = false;
    // The location chooses which saved counter its thresholds are compared with: launches or game
    // loops. A counter that was not saved yet counts as 0.
    const bool countsLaunches = rules.FrequencyCountType == FrequencyType::LAUNCHES;
    EvaluateStartState(rules,
                       SaveManager::Instance().Load(countsLaunches ? CrossPromoDrawer::LAUNCH_COUNT_KEY
                                                                   : CrossPromoDrawer::GAME_LOOPS_COUNT_KEY,
                                                    0));
}

void CrossPromoController::EvaluateStartState(CrossPromoLocation& rules, int count) {
    // The thresholds are tested in ascending order. With hidden until 3, closed until 5 and a
    // frequency of 2, counts 0 to 2 show nothing, 3 and 4 show the tray button, 5, 7 and 9 are due
    // to start open, and 6 and 8 are not.
    if (count < rules.TrayHiddenUntilCount) return ChangeState(eState::HIDE_IMMEDIATE_WITHOUT_TRAY_BUTTON);
    if (count < rules.TrayClosedUntilCount) return ChangeState(eState::HIDE_WITH_TRAY_BUTTON);
    // A frequency of 0 means never due, and testing it first also keeps the remainder from
    // dividing by zero.
    const bool isDue =
        rules.TrayOpenFrequency != 0 && (count - rules.TrayClosedUntilCount) % rules.TrayOpenFrequency == 0;
    if (!rules.TrayCanStartOpen() || !isDue) return; // it opens automatically after a while
    ++rules.CurrentCountTrayStartedOpen;
    SendTrayOpenTelemetry(eTelemetryOpenReason::startOpen);
    ChangeState(eState::SHOW);
}

void CrossPromoController::Disable() {
    // Set before hiding so that AutoOpen can't open the tray again while no location is active.
    m_PauseAutoOpen = true;
    // The instant form keeps OnSetVisible from applying the old state again just before the tray
    // is hidden.
    if (!m_CrossPromoUI->IsVisible()) m_CrossPromoUI->SetVisible(true, true);
    if (m_State == eState::SHOW) SendTrayCloseTelemetry(eTelemetryCloseReason::automatic);
    ChangeState(eState::HIDE_IMMEDIATE_WITHOUT_TRAY_BUTTON);
    m_IsActive = false;
    if (Configuration().DestroyCrossPromoOnDisable) engine::Destroy(&CrossPromoDrawer::Instance().Owner());
}

// --- States

bool CrossPromoController::TrayHasContent() const {
    return !Configuration().HideTrayIfNoContent || m_TrayHasContent;
}

void CrossPromoController::ChangeState(eState newState, bool forceChange) {
    // Repeating a state does nothing unless forced. Force is for cases where the state is right
    // but the panels don't show it: after the UI became visible again, or when the first icons
    // arrive.
    if (m_State == newState && !forceChange) return;
    m_State = newState;
    switch (newState) {
    case eState::HIDE_WITH_TRAY_BUTTON: return Hide(false, false);
    case eState::HIDE_IMMEDIATE_WITH_TRAY_BUTTON: return Hide(true, false);
    case eState::HIDE_WITHOUT_TRAY_BUTTON: return Hide(false, true);
    case eState::HIDE_IMMEDIATE_WITHOUT_TRAY_BUTTON: return Hide(true, true);
    case eState::SHOW: return Show();
    }
}

void CrossPromoController::Show() {
    // The state is already SHOW at this point although nothing is displayed. OnDownloadComplete
    // forces the same state again when icons arrive, and that opens the tray.
    if (!TrayHasContent()) return;
    m_PauseScrolling = !Configuration().AutoScrollingEnabled;
    const CrossPromoLocation* rules = CurrentLocation();
    // Without a current location the tray can't be closed by the player.
    m_CrossPromoUI->Show(rules && rules->AllowTrayToClose);
    if (m_IsListOutdated) ResetList();
}

void CrossPromoController::Hide(bool immediately, bool hideTrayButton) {
    // Restarts the wait for automatic opening, so a tray that the player closes opens again after
    // the full delay, unless that is paused.
    m_AutoOpenTimer = 0;
    StopScrolling();
    m_PauseScrolling = true;
    m_CrossPromoUI->Hide(immediately, hideTrayButton, TrayHasContent());
    // The exchange empties the member before the listeners run, so they get the taps of this
    // opening and the next one starts from an empty list. The event is also raised, with an empty
    // list, if nothing was tapped.
    OnCrossPromoControllerCloseAction(std::exchange(m_CurrentAppNamesTapped, {}));
}

void CrossPromoController::ResetList() {
    // While the UI is invisible the rebuild is only noted. Show and OnSetVisible check the flag
    // and catch up later.
    m_IsListOutdated = !m_CrossPromoUI->IsVisible();
    if (!m_IsListOutdated) m_ScrollItemController->SetScrollData(m_ScrollData.Get());
}

void CrossPromoController::OnFrame() {
    AutoScroll();
    AutoOpen();
}

void CrossPromoController::StopScrolling() {
    m_ScrollItemController->StopScroll();
    m_ScrollTimer = 0;
}

void CrossPromoController::AutoScroll() {
    const ScrollItemController& list = *m_ScrollItemController;
    // The timer stands still while the list moves or can't scroll, so the timeout measures idle
    // time only.
    if (m_PauseScrolling || !m_CrossPromoUI->IsVisible() || !list.IsScrollable() || list.IsScrolling())
        return;
    m_ScrollTimer += engine::Clock::Delta();
    if (m_ScrollTimer <= SCROLL_TIMEOUT) return;
    m_ScrollTimer = 0;
    // The sign of the speed selects the direction; 0 counts as forward.
    m_ScrollItemController->ScrollLoop(m_ScrollSpeed, m_ScrollSpeed >= 0);
}

void CrossPromoController::AutoOpen() {
    const float delay = Configuration().AutoOpenTime;
    // A delay of 0 switches automatic opening off.
    if (delay == 0 || m_PauseAutoOpen || m_State == eState::SHOW) return;
    m_AutoOpenTimer += engine::Clock::Delta();
    if (m_AutoOpenTimer <= delay) return;
    m_AutoOpenTimer = 0;
    SendTrayOpenTelemetry(eTelemetryOpenReason::automatic);
    ChangeState(eState::SHOW);
}

// --- Events

// The drawer may be disabled while one of its buttons is pressed.
void CrossPromoController::OnTrayButtonFired() {
    if (!m_IsActive) return;
    if (m_State != eState::SHOW) {
        SendTrayOpenTelemetry(eTelemetryOpenReason::player);
        return ChangeState(eState::SHOW);
    }
    const CrossPromoLocation* rules = CurrentLocation();
    // The tray button also closes an open tray, but only where the location allows it.
    if (rules && rules->AllowTrayToClose) OnHideButtonFired();
}

void CrossPromoController::OnHideButtonFired() {
    if (!m_IsActive) return;
    // Sent while the tapped apps are still known; the state change below clears them.
    SendTrayCloseTelemetry(eTelemetryCloseReason::player);
    ChangeState(eState::HIDE_WITH_TRAY_BUTTON);
}

void CrossPromoController::OnSetVisible(bool instant) {
    // SetVisible has moved the panels to their hidden position, so the unchanged state is forced
    // to bring back whatever was shown. After an instant change the panels are still in place.
    if (!instant) ChangeState(m_State, true);
    if (m_IsListOutdated) ResetList();
}

void CrossPromoController::OnTrayScaleChange(float scale) {
    // Scales the padding from the start and not the current one, so changes don't add up: with 20,
    // a scale of 1.5 gives 30 and a later 1.2 gives 24, not 36.
    m_ScrollItemController->SetFixedPadding(m_InitialScrollItemPadding * scale);
    ResetList();
}

void CrossPromoController::OnInternetReachabilityChanged(bool isReachable) {
    if (!isReachable) {
        // Paused first, as the tray must not open by itself while offline.
        m_PauseAutoOpen = true;
        if (m_State == eState::SHOW) SendTrayCloseTelemetry(eTelemetryCloseReason::automatic);
        return ChangeState(eState::HIDE_WITHOUT_TRAY_BUTTON);
    }
    if (m_IsActive) {
        m_PauseAutoOpen = false;
        ChangeState(eState::HIDE_WITH_TRAY_BUTTON);
    }
    DownloadTextures();
}

void CrossPromoController::OnIconItemFired(const std::string& app) {
    // Taps are not merged: tapping the same app twice adds it twice and counts as 2 in the close
    // telemetry.
    if (!app.empty()) m_CurrentAppNamesTapped.push_back(app);
    const auto found = std::ranges::find(m_CrossPromoItems, app, [](const auto& item) { return item.first; });
    // Positions count from 1, so the third item gives "3"; 0 means that the app is not in the
    // list.
    const std::string position =
        std::to_string(found == m_CrossPromoItems.end() ? 0 : 1 + (found - m_CrossPromoItems.begin()));
    DrawerUserActivity::AddTelemetry(DrawerUserActivity::AppPosition, position);
    DrawerUserActivity::AddDrawerAppTappedPosition(position);
    Telemetry::AgeGateTelemetry::AddProperty(Telemetry::AgeGateTelemetry::PARENT_POSITION_NUMBER, position);
}

// --- Icons

void CrossPromoController::DownloadTextures() {
    std::vector<std::string> uris = Configuration().TextureUris();
    if (!uris.empty())
        Provider::Download(std::move(uris), {this, &CrossPromoController::OnDownloadComplete}, true);
}

// Apps without their icon are left out until the next download.
void CrossPromoController::OnDownloadComplete() {
    CrossPromoConfiguration& configuration = Configuration();
    configuration.ReloadOverrides(); // updates the order of the apps
    configuration.SaveAppCycleSettings();
    UpdateItems();

    // Read before the count below replaces m_TrayHasContent, to notice when the tray gets its
    // first content.
    const bool hadContent = TrayHasContent();
    std::string displayed;
    int count = 0;
    const auto mask = Provider::GetTextureForUri(configuration.MaskImagePath),
               highlight = Provider::GetTextureForUri(configuration.HighlightImagePath);
    for (const auto& [app, item] : m_CrossPromoItems) {
        const auto metadata = PlumoNetworkCreativesConfiguration::GetAppMetadata(app);
        // Items of removed apps were deactivated by UpdateItems and are neither given textures nor
        // counted.
        if (!metadata || !item->Owner().IsActiveSelf()) continue;
        const auto icon = Provider::GetTextureForUri(metadata->SetWeightSelectedURI(metadata->IconURIInfo));
        if (!icon) {
            engine::Destroy(&item->Owner());
            item->Owner().SetActive(false);
            continue;
        }
        item->SetStore(metadata->StoreKey);
        item->SetTextures(icon, mask, highlight);
        Join(displayed, app);
        ++count;
    }
    m_TrayHasContent = count > 0;
    // The component list has to be refreshed first, since ResetList passes this data on to the
    // scroll list.
    m_ScrollData->RefreshComponentList();
    ResetList();
    DrawerUserActivity::AddTelemetry(DrawerUserActivity::NbIconsDisplayed, std::to_string(count));
    DrawerUserActivity::AddTelemetry(DrawerUserActivity::ListIconsDisplayed, displayed);

    // The icons are prepared even without an active location, but then the tray must stay hidden.
    if (!m_IsActive) return;
    if (!TrayHasContent()) {
        if (m_State == eState::SHOW) SendTrayCloseTelemetry(eTelemetryCloseReason::automatic);
        ChangeState(eState::HIDE_WITHOUT_TRAY_BUTTON);
    } else if (!hadContent) {
        // Forced because the state may be unchanged: an earlier Show returned without content, and
        // an earlier Hide left out the tray button.
        ChangeState(m_State == eState::SHOW ? eState::SHOW : eState::HIDE_WITH_TRAY_BUTTON, true);
    }
}

// Creates an item for each app of the configuration. Items of removed apps are kept, but not shown.
void CrossPromoController::UpdateItems() {
    // Destroyed items have to go before the loop below dereferences the rest. Their apps then
    // count as missing and get a new item.
    std::erase_if(m_CrossPromoItems, [](const auto& item) { return !item.second; });
    const auto& apps = Configuration().AppDetails;
    for (const auto& [app, item] : m_CrossPromoItems) item->Owner().SetActive(Contains(apps, app));
    const auto original = engine::Resources::Load<engine::Template>(SCROLL_DATA_ITEM);
    for (const std::string& app : apps) {
        const auto isOf = [&](const auto& item) { return item.first == app; };
        // Without the template no item can be created, and the existing ones stay in use.
        if (!original || std::ranges::any_of(m_CrossPromoItems, isOf)) continue;
        // Created below the scroll data's object, because RefreshComponentList searches the
        // children of that object.
        auto* item = engine::Instantiate<CrossPromoItem>(*original, &m_ScrollData->Owner());
        item->SetApp(app);
        item->ButtonFired.Add(this, &CrossPromoController::OnIconItemFired);
        m_CrossPromoItems.emplace_back(app, item);
    }
}

// --- Telemetry

static std::string ShownCount(const CrossPromoScrollData& data) { return std::to_string(data.Count()); }

void CrossPromoController::SendTrayOpenTelemetry(eTelemetryOpenReason reason) {
    // Reason and time are kept until the tray closes, where SendTrayCloseTelemetry reports them
    // with the duration.
    m_CurrentOpenReason = reason;
    m_TrayOpenTime = PlumoNetwork::Timestamp::GetUnixTimestampUnTruncated();
    PlumoTelemetry::LogEvent("DisplayCrossPromoDrawer", {{"location", m_CurrentLocationName},
                                                         {"open_reason", engine::NameOf(reason)},
                                                         {"nb_icon_displayed", ShownCount(*m_ScrollData)}});
}

void CrossPromoController::SendTrayCloseTelemetry(eTelemetryCloseReason reason) {
    const double duration = PlumoNetwork::Timestamp::GetUnixTimestampUnTruncated() - m_TrayOpenTime;
    // The duration is rounded to a whole number: 12.6 is logged as 13.
    PlumoTelemetry::LogEvent("CloseCrossPromoDrawer",
                             {{"location", m_CurrentLocationName},
                              {"duration", std::to_string(std::lrint(duration))},
                              {"open_reason", engine::NameOf(m_CurrentOpenReason)},
                              {"close_reason", engine::NameOf(reason)},
                              {"nb_icon_displayed", ShownCount(*m_ScrollData)},
                              {"nb_icon_tapped", std::to_string(m_CurrentAppNamesTapped.size())}});
}

} // namespace Plumo::CrossPromo
