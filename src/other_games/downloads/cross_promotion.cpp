/*
 * Chains start-up requests through callbacks: a reachable internet starts the load of the
 * creatives, their response starts the load of the distribution, and its response starts
 * advertising. Ready advertising then initializes the listed modules. The two statics link this
 * chain to WhenConfigured, whose callers wait in s_Configured until IsConfigured holds.
 * Advertising doesn't wait for that condition, so it also starts while the content server's
 * address is empty.
 */
#include "other_games/downloads/cross_promotion.h"

#include "ads/advertisement_helper.h"
#include "core/start/module_initializer.h"
#include "core/texts/dorizuv.h"
#include "other_games/downloads/creatives_configuration.h"
#include "platform/internet_reachability.h"
#include "user/network_configuration.h"
#include "user/network_service.h"
#include "user/store_pages.h"

namespace Plumo::PlumoNetwork {

using Advertisements::AdvertisementHelper;
using PlumoStudios::Configurations::DynamicConfiguration;

// Null until the first load begins. It also marks that the load was started, so
// LoadCreativesConfig runs its body once, and it gives IsModuleInitialized its answer.
static engine::RuntimeScoped<std::shared_ptr<PlumoNetworkCreativesConfiguration>> s_Creatives;
static engine::RuntimeScoped<engine::Event<>> s_Configured;

// The creatives and the distribution must both have had a response, and the network configuration
// must have an address, because the creatives hold file names and not whole URLs.
static bool IsConfigured() {
    const PlumoNetworkConfiguration* network = PlumoNetworkService::Configuration();
    return s_Creatives && s_Creatives->DidReceiveServerResponse() &&
           PlumoNetworkDistributionUtility::HasResponse() && network && !network->BaseURI.empty();
}

// The callback runs either before this returns or later from OnConfigurationReceived, so a caller
// must have finished its own set-up before calling.
void CrossPromotion::WhenConfigured(const engine::Callback<>& start) {
    if (IsConfigured())
        start();
    else
        s_Configured.Add(start);
}

class PlumoNetworkCrossPromotionSettings final : public ModuleSettings {};

class PlumoNetworkCrossPromotionInitializer final
    : public ModuleInitializerOf<PlumoNetworkCrossPromotionSettings> {
    using Self = PlumoNetworkCrossPromotionInitializer;

public:
    static void Describe(engine::Type<Self>& type) {
        type.Inherits<ModuleInitializer>();
        // The field names are strings, so renaming a member in C++ leaves them unchanged.
        type.Field("m_PlumoNetworkInitializer", &Self::m_PlumoNetworkInitializer);
        type.Field("m_AdvertisementHelperInitializer", &Self::m_AdvertisementHelperInitializer);
        type.Field("m_CrossPromoInitializers", &Self::m_CrossPromoInitializers);
    }

private:
    void InitializeModule() override {
        auto& internet = PlumoInternetReachability::Instance();
        internet.RegisterCallback(this, &Self::LoadCreativesConfig);
        // Covers an internet that is reachable already, while the callback above covers one that
        // becomes so later. If both report it, the check of s_Creatives makes the second call do
        // nothing.
        LoadCreativesConfig(internet.IsInternetReachable());
        if (auto* network = PlumoNetworkService::Configuration())
            network->Updated.Replace(this, &Self::OnConfigurationReceived);
        // Called without waiting for a response, so a slow server doesn't hold back the module's
        // success.
        OnSuccess();
    }
    bool IsModuleInitialized() const override { return s_Creatives != nullptr; }

    void LoadCreativesConfig(bool isReachable) {
        if (!isReachable || s_Creatives) return;
        s_Creatives = DynamicConfiguration::Create<PlumoNetworkCreativesConfiguration>();
        // The handler is set before Load, so that a response can't come before there is someone to
        // receive it.
        s_Creatives->ServerResponseReceived.Replace(this, &Self::LoadDistributionConfig);
        s_Creatives->Load();
    }
    // Runs after the creatives' response because OnDistributionReceived looks at AppNames, which
    // is filled from the creatives.
    void LoadDistributionConfig(DynamicConfiguration&) {
        PlumoNetworkDistributionUtility::LoadConfiguration({this, &Self::OnDistributionReceived});
    }
    void OnDistributionReceived(DynamicConfiguration& distribution) {
        const PlumoNetworkConfiguration* network = PlumoNetworkService::Configuration();
        if (network && network->BaseURI.empty() && !PlumoNetworkCreativesConfiguration::AppNames().empty())
            Dorizuv::LogWarning(
                "PlumoNetwork",
                "The maker's other games don't appear: their pictures need the address of a content server, "
                "\"m_ContentUrl\" in Initialization/Settings/PlumoNetwork.json.");
        // The exchange sets the flag and returns its old value: false on the first response, which
        // starts advertising, and true on later ones, which skip it.
        if (!std::exchange(m_HasStartedAdvertising, true)) StartAdvertising();
        OnConfigurationReceived(distribution);
    }
    // Reached from the distribution's response and from updates of the network configuration, in
    // either order. Whichever completes the conditions releases the waiting callers.
    void OnConfigurationReceived(DynamicConfiguration&) {
        if (!IsConfigured()) return;
        s_Configured();
        // Clearing makes each waiting callback run once, although later updates come here again. A
        // callback that calls WhenConfigured during the event is started at once and not added, as
        // IsConfigured already holds.
        s_Configured.Clear();
    }

    void StartAdvertising() {
        // Both handlers are registered before the helper's initializer runs at the end, so that
        // nothing it reports on the way is missed.
        AdvertisementHelper::OnAdvertisementsReady({this, &Self::InitializeCrossPromoModules});
        if (m_PlumoNetworkInitializer)
            AdvertisementHelper::OnServerResponseReceivedCallback.Replace(m_PlumoNetworkInitializer.Get(),
                                                                          &ModuleInitializer::Initialize);
        if (m_AdvertisementHelperInitializer) m_AdvertisementHelperInitializer->Initialize();
    }
    void InitializeCrossPromoModules() {
        // Once advertising is ready, further server responses must no longer initialize this
        // module.
        if (m_PlumoNetworkInitializer)
            AdvertisementHelper::OnServerResponseReceivedCallback.Remove(m_PlumoNetworkInitializer.Get(),
                                                                         &ModuleInitializer::Initialize);
        for (const engine::Ref<ModuleInitializer>& module : m_CrossPromoInitializers)
            if (module) module->Initialize();
    }

    // An empty reference skips its step, and the rest of the start-up goes on.
    engine::Ref<ModuleInitializer> m_PlumoNetworkInitializer, m_AdvertisementHelperInitializer;
    std::vector<engine::Ref<ModuleInitializer>> m_CrossPromoInitializers; // in their order
    bool m_HasStartedAdvertising = false;
};

REGISTER_TYPE(PlumoNetworkCrossPromotionSettings)
REGISTER_TYPE(PlumoNetworkCrossPromotionInitializer)

} // namespace Plumo::PlumoNetwork
