#pragma once
// Web pages for parents. The phone shows them over the game; a desktop shows a panel with the URL:
//
//     NativeWebViewManager::Instance().OpenNativeWebView(address, {NativeWebViewOption::OnClose([] { ... })});
//
// While a page is open only one finger is accepted. URLs may come from downloaded texts: those that
// engine::CanOpenAddress rejects are ignored, with a warning in the log.
#include "core/patterns/singleton.h"
#include "engine/host/input.h"
#include "services/configuration/filterable_configuration.h"

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

namespace PlumoStudios::NativeUtilities::NativeWebView {

class NativeWebViewOption {
public:
    enum class eType {
        CloseCallback,
        TimeoutCallback,
        PageLoadedCallback,
        Javascript,
        IsScrollable,
        IsZoomable
    };
    using Action = std::function<void()>;
    using Value = std::variant<Action, std::string, bool>;

    NativeWebViewOption(eType type, Value value)
        : m_Type(type)
        , m_Value(std::move(value)) {}
    static NativeWebViewOption OnClose(Action action) { return {eType::CloseCallback, std::move(action)}; }
    static NativeWebViewOption OnTimeout(Action action) {
        return {eType::TimeoutCallback, std::move(action)};
    }
    static NativeWebViewOption OnPageLoad(Action action) {
        return {eType::PageLoadedCallback, std::move(action)};
    }
    static NativeWebViewOption Javascript(std::string source) {
        return {eType::Javascript, std::move(source)};
    }
    static NativeWebViewOption SetScrollable(bool isOn) { return {eType::IsScrollable, isOn}; }
    static NativeWebViewOption SetZoomable(bool isOn) { return {eType::IsZoomable, isOn}; }

    eType OptionType() const { return m_Type; }
    template <class T> const T& OptionAs() const { return std::get<T>(m_Value); } // throws for another type

private:
    eType m_Type;
    Value m_Value;
};

// Which domains a page may lead to: {"Whitelist": ["example.com"], "Blacklist": []}
class NativeWebViewConfiguration final : public Configurations::FilterableConfiguration {
public:
    std::string Key() const override { return "NativeWebView"; }
    void LoadFromJsonFile(const Configurations::JSONFile& file) override;
    bool HasWhitelist() const { return !m_WhiteList.empty(); }
    bool HasBlacklist() const { return !m_BlackList.empty(); }
    std::string Whitelist() const; // joined by ","
    std::string Blacklist() const;

private:
    std::vector<std::string> m_WhiteList, m_BlackList;
};

class NativeWebViewManager final : public Plumo::SingletonComponent<NativeWebViewManager> {
public:
    static void Describe(engine::Type<NativeWebViewManager>& type);

    // Throws ArgumentError if the last page is still open and has a callback of the same type as one of the options.
    void OpenNativeWebView(const std::string& url, const std::vector<NativeWebViewOption>& options = {});
    // The same for older callers; the second sends a message to an object when the page is closed.
    static void NativeWebViewShowView(const std::string& url) { Instance().OpenNativeWebView(url); }
    static void NativeWebViewShowViewWithCallback(std::string gameObjectName, std::string callbackName,
                                                  const std::string& url);
    static void OpenUrlInNativeWebView(const std::string& url); // without options, domain lists and telemetry
    bool IsWebViewOpen() const { return m_IsWebViewOpen; }
    static void CloseNativeWebView(); // simulates the phone's message that the page was closed

    // --- Not available on Android: these only warn in the log
    static std::string GetCurrentURL(); // always empty
    static void SetupDomainWhitelist(const std::string& domains);
    static void SetupDomainBlacklist(const std::string& domains);
    static void SetupPageLoadJavascript(const std::string& source);
    static void SetupAllowScrolling(bool isAllowed);
    static void SetupAllowZooming(bool isAllowed);

    // --- Messages from the phone
    void HandleWebViewCallback(const std::string& callbackName); // "CLOSE", "TIMEOUT" or "PAGE_LOAD"
    void CloseCurrentWebView(const std::string&) { CloseNativeWebView(); }

    void Initialize() override;
    void Clear() override;

private:
    void HandleNativeWebViewOption(const NativeWebViewOption& option);
    void OnClose();
    void OnTimeout();
    void SafeInvokeCallback(NativeWebViewOption::eType type);

    std::shared_ptr<NativeWebViewConfiguration> m_Configuration;
    // Of the page that is open.
    std::map<NativeWebViewOption::eType, NativeWebViewOption::Action> m_UserCallbacks;
    std::optional<engine::Input::SingleTouchMode> m_SingleTouchMode;
    bool m_IsWebViewOpen = false;
};

} // namespace PlumoStudios::NativeUtilities::NativeWebView
