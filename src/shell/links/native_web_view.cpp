/*
 * Opens web pages over the game and keeps the state of the open page: its callbacks, the
 * single-touch mode and the open flag. OpenNativeWebView checks the URL, applies the options and a
 * domain list, and then has the platform show the page. Messages from the phone come back through
 * HandleWebViewCallback, and closing resets the state before the close callback runs. Initialize
 * has to come first, as it creates the configuration that OpenNativeWebView reads.
 */
#include "shell/links/native_web_view.h"

#include "core/documents/json_file.h"
#include "core/texts/dorizuv.h"
#include "engine/host/platform_calls.h"
#include "engine/objects/scenes.h"
#include "services/telemetry/event_catalogue.h"
#include "shell/native_listener.h"
#include "shell/settings_configuration.h"

#include <utility>

namespace PlumoStudios::NativeUtilities::NativeWebView {

using eType = NativeWebViewOption::eType;

REGISTER_TYPE(NativeWebViewConfiguration)
REGISTER_TYPE(NativeWebViewManager)

// --- Domains

void NativeWebViewConfiguration::LoadFromJsonFile(const Configurations::JSONFile& file) {
    // The current lists are the defaults, so a file without one of the keys keeps that list, while
    // an empty list in the file clears it.
    m_WhiteList = Configurations::Read(file, "Whitelist", m_WhiteList);
    m_BlackList = Configurations::Read(file, "Blacklist", m_BlackList);
}

static std::string JoinDomains(const std::vector<std::string>& domains) {
    std::string text;
    for (const std::string& domain : domains) text += (text.empty() ? "" : ",") + domain;
    return text;
}
std::string NativeWebViewConfiguration::Whitelist() const { return JoinDomains(m_WhiteList); }
std::string NativeWebViewConfiguration::Blacklist() const { return JoinDomains(m_BlackList); }

// --- The phone's web view. Its plugin accepts only a URL, no options.

static void WarnOfMissing(std::string_view method) {
    Plumo::Dorizuv::LogWarningFormat("NativeWebViewWorker(Android)",
                                     "Method {0} is not implemented on this platform", method);
}

std::string NativeWebViewManager::GetCurrentURL() {
    WarnOfMissing("GetCurrentURL");
    return {};
}
void NativeWebViewManager::SetupDomainWhitelist(const std::string&) { WarnOfMissing("SetupDomainWhitelist"); }
void NativeWebViewManager::SetupDomainBlacklist(const std::string&) { WarnOfMissing("SetupDomainBlacklist"); }
void NativeWebViewManager::SetupPageLoadJavascript(const std::string&) {
    WarnOfMissing("SetupPageLoadJavascript");
}
void NativeWebViewManager::SetupAllowScrolling(bool) { WarnOfMissing("SetupAllowScrolling"); }
void NativeWebViewManager::SetupAllowZooming(bool) { WarnOfMissing("SetupAllowZooming"); }

static bool CanShow(const std::string& url) {
    if (engine::CanOpenAddress(url)) return true;
    Plumo::Dorizuv::LogWarningFormat("NativeWebViewWorker(Android)", "refused to show the page \"{0}\"", url);
    return false;
}

// Checks the URL itself, since it can be called without OpenNativeWebView. The state is set before
// the platform call, so that a message about the page finds it complete.
void NativeWebViewManager::OpenUrlInNativeWebView(const std::string& url) {
    if (!CanShow(url)) return;
    NativeWebViewManager& manager = Instance();
    manager.m_SingleTouchMode.emplace();
    manager.m_IsWebViewOpen = true;
    engine::CallPlatform("com.NativeUtilities.NativeWebView.NativeWebViewController", "ShowWebView", {url});
}

static void LogOpenURLTelemetry(const std::string& url) {
    const auto* settings = Settings::SettingsInitializer::Configuration();
    if (!settings) return;
    using Settings::Configurations::SettingsConfiguration;
    const std::string privacyPolicy = settings->GetUrl(SettingsConfiguration::eUrlType::PRIVACY_POLICY);
    // Only an exact match counts, and an unset policy URL matches nothing.
    if (!privacyPolicy.empty() && url == privacyPolicy) Plumo::Telemetry::MainMenu_PrivacyPolicy();
}

// --- The manager

void NativeWebViewManager::Describe(engine::Type<NativeWebViewManager>& type) {
    type.Inherits<SubjectObserver>();
    type.Method("HandleWebViewCallback", &NativeWebViewManager::HandleWebViewCallback);
    type.Method("CloseCurrentWebView", &NativeWebViewManager::CloseCurrentWebView);
}

void NativeWebViewManager::Initialize() {
    SingletonComponent::Initialize();
    m_Configuration = Configurations::DynamicConfiguration::Create<NativeWebViewConfiguration>();
    m_Configuration->Load();
}

void NativeWebViewManager::Clear() {
    // The page may still be open here, and its restriction to one finger shouldn't outlast the
    // manager's work.
    m_SingleTouchMode.reset();
    SingletonComponent::Clear();
}

void NativeWebViewManager::OpenNativeWebView(const std::string& url,
                                             const std::vector<NativeWebViewOption>& options) {
    // A refused URL has to stop here, before the options are applied. Otherwise its callbacks
    // would stay stored, and the next page with a callback of the same type would throw.
    if (!CanShow(url)) return;
    LogOpenURLTelemetry(url);
    for (const NativeWebViewOption& option : options) HandleNativeWebViewOption(option);
    // Only one list is passed on: if both are set, the whitelist wins.
    if (m_Configuration->HasWhitelist())
        SetupDomainWhitelist(m_Configuration->Whitelist());
    else if (m_Configuration->HasBlacklist())
        SetupDomainBlacklist(m_Configuration->Blacklist());
    OpenUrlInNativeWebView(url);
}

void NativeWebViewManager::NativeWebViewShowViewWithCallback(std::string gameObjectName,
                                                             std::string callbackName,
                                                             const std::string& url) {
    // The object is looked up when the page closes, not now, as it may be gone by then; in that
    // case nothing is sent.
    const auto sendMessage = [name = std::move(gameObjectName), method = std::move(callbackName)] {
        if (engine::SceneObject* object = engine::Scenes::FindObject(name)) object->SendMessage(method);
    };
    Instance().OpenNativeWebView(url, {NativeWebViewOption::OnClose(sendMessage)});
}

void NativeWebViewManager::HandleNativeWebViewOption(const NativeWebViewOption& option) {
    switch (option.OptionType()) {
    case eType::Javascript:
        if (const auto& source = option.OptionAs<std::string>(); !source.empty())
            SetupPageLoadJavascript(source);
        return;
    case eType::IsScrollable: return SetupAllowScrolling(option.OptionAs<bool>());
    case eType::IsZoomable: return SetupAllowZooming(option.OptionAs<bool>());
    default: break;
    }
    // Only the three callback types get here. emplace doesn't replace an entry, so a second close
    // callback while the first is still stored is an error rather than a silent loss. An empty
    // action is skipped and takes no place.
    const auto& action = option.OptionAs<NativeWebViewOption::Action>();
    if (action && !m_UserCallbacks.emplace(option.OptionType(), action).second)
        throw engine::ArgumentError("the page that is still open already has this callback");
}

void NativeWebViewManager::CloseNativeWebView() {
    if (!IsInstanceNull()) Instance().HandleWebViewCallback("CLOSE");
}

// The numbers are the positions of the callback types in eType: "0" is CloseCallback, "1" is
// TimeoutCallback and "2" is PageLoadedCallback. Other names are ignored.
void NativeWebViewManager::HandleWebViewCallback(const std::string& callbackName) {
    if (callbackName == "CLOSE" || callbackName == "0")
        OnClose();
    else if (callbackName == "TIMEOUT" || callbackName == "1")
        OnTimeout();
    else if (callbackName == "PAGE_LOAD" || callbackName == "2")
        SafeInvokeCallback(eType::PageLoadedCallback);
}

void NativeWebViewManager::SafeInvokeCallback(eType type) {
    const auto found = m_UserCallbacks.find(type);
    if (found == m_UserCallbacks.end()) return;
    // The copy keeps the action alive: a callback that closes the page empties m_UserCallbacks
    // while it is still running. The entry itself stays, so a later message of the same type calls
    // it again.
    const NativeWebViewOption::Action action = found->second; // it may open the next page
    action();
}

// Resets everything before it calls the callback, which may open the next page.
void NativeWebViewManager::OnClose() {
    m_SingleTouchMode.reset();
    m_IsWebViewOpen = false;
    // Taking out all callbacks leaves an empty map. The close callback can therefore open a page
    // with a close callback of its own without an ArgumentError, and a second "CLOSE" finds
    // nothing to call.
    const auto callbacks = std::exchange(m_UserCallbacks, {});
    if (const auto closed = callbacks.find(eType::CloseCallback); closed != callbacks.end()) closed->second();
}

// The dialog appears even if the page has no timeout callback. The page still counts as open
// afterwards; resetting its state is left to OnClose.
void NativeWebViewManager::OnTimeout() {
    NativeListener::BuildDialogBox("CONFIRM_BUTTON_MSG", "NO_INTERNET_POPUP_MSG", false);
    SafeInvokeCallback(eType::TimeoutCallback);
}

} // namespace PlumoStudios::NativeUtilities::NativeWebView
