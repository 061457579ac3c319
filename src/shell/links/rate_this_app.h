#pragma once
// Asks parents for a rating, rarely: only after whole evenings, while the device is online, and never again after a rating.
//
//     RateThisAppManager::Instance().TriggerPopup();            after each evening; the store decides what it shows
//     RateThisAppManager::Instance().HandleRateItPressed();     when the user wants to rate
//
// All calls return at once: the game never waits for a rating.
#include "core/patterns/singleton.h"
#include "flow/view.h"
#include "presentation/widgets/ui_button.h"
#include "services/configuration/configuration_urls.h"
#include "services/configuration/filterable_configuration.h"
#include "ui/controls/images.h"
#include "ui/styles/style_resource.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace PlumoStudios::RateThisApp {

// "Configs/RateThisApp": {"Url": {"GOOGLEPLAY": "https://..."}, "MinLoopsLifetime": 6, ...}. With "MaxPerSession" 0 it never
// asks.
class RateThisAppConfiguration final : public Configurations::SwrveDynamicConfiguration {
public:
    std::string Key() const override { return "RateThisApp"; }
    void LoadFromJsonFile(const Configurations::JSONFile& file) override;

    std::string Url() const; // of the store's product page, without its query; empty when there is none
    int MinLoopsSession = 2, MinLoopsLifetime = 6, MaxPerSession = 1; // evenings; number of requests
    bool UseAgeGate = false; // before the store is opened from the game's own dialog

private:
    Configurations::JSON::PlatformSpecificUrl m_PlatformUrl;
};

class RateThisAppManager final : public Plumo::SingletonComponent<RateThisAppManager> {
public:
    static void Describe(engine::Type<RateThisAppManager>& type);

    // Counts an evening, and asks for a rating if one is due. Returns whether it asked.
    bool TriggerPopup();
    bool ShouldShowRateThisApp() const;
    // The game may set its own condition for the first request.
    inline static std::function<bool()> HasCompletedInitialCondition = [] { return true; };

    // Opens the product page. If that succeeds, the application counts as rated.
    void HandleRateItPressed();
    bool OpenRateThisAppUrl();
    // The game's own dialog, for a store that has no prompt.
    void ShowPrompt() const;
    static std::string GetStoreRegionCode(); // "ca"

    static bool IsAppRated();
    static int GameLoopsCompletedLifetime();
    int GameLoopsCompletedThisSession() const { return m_GameLoopsThisSession; }
    int TriggersThisSession() const { return m_TriggersThisSession; }

    void Initialize() override;

private:
    std::shared_ptr<RateThisAppConfiguration> m_Config;
    int m_GameLoopsThisSession = 0, m_TriggersThisSession = 0;
};

// The stars of a dialog that asks for a rating, in the style's primary colour. Hidden until the dialog shows them.
class RateThisAppPromptStars : public engine::Component, public PlumoUI::IPLUIStylable {
public:
    static void Describe(engine::Type<RateThisAppPromptStars>& type);
    void SetStyle(PlumoUI::PLUIStyleResource* style) override;
    static void SetColor(const std::vector<engine::Ref<PlumoUI::PLUIImage>>& images,
                         const engine::Color& color);
    void OnCreate() override { Owner().SetActive(false); }

private:
    std::vector<engine::Ref<PlumoUI::PLUIImage>> m_Images;
    engine::Ref<PlumoUI::PLUIStyleResource> m_Style;
};

// The request for a rating as a view of its own. Hides its stars and moves the message to their place.
class RateThisAppView : public Plumo::View {
public:
    static void Describe(engine::Type<RateThisAppView>& type);
    void OnCreate() override;

private:
    engine::Ref<engine::SceneObject> m_StarsContainer, m_Message;
    engine::Vector3 NewPosition{0}; // of the message, in the world
    engine::Ref<Plumo::UIButton> m_RemindLater;
};

// Asks for a rating, and opens the store behind a parental gate or directly:
//
//     RateThisAppDialogBuilder dialog;
//     dialog.OnClosed([] { ... });
//     dialog.Show();
class RateThisAppDialogBuilder {
public:
    bool UseAgeGate = true;
    int MaxAgeGateAttempts = 2;
    void OnClosed(std::function<void()> action) { m_Closed.push_back(std::move(action)); }
    void Show() const;

private:
    std::vector<std::function<void()>> m_Closed;
};

} // namespace PlumoStudios::RateThisApp
