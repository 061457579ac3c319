/*
 * Replaces the real hub module with one that has an ad ready for whatever entry it is asked about.
 * A show raises the counter and calls its callback with true before returning, so opening and
 * closing fall within one call.
 */
#pragma once
// A hub that only counts how often it is opened.
#include "ads/fake_ad_network.h"

class FakeHub final : public Plumo::Advertisements::AdWrapper {
public:
    // Reads as an int; tests compare it with the number of taps that should get through.
    inline static engine::RuntimeScoped<int> Shown;
    std::optional<bool> IsHubButtonAdLoaded(const AdEntry&) override { return true; }
    bool IsAdsSDK() const override { return false; }
    void ShowAd(const std::string&, float, const Callback& done) override {
        ++Shown;
        done(true);
    }
    void Initialize() override {
        AdWrapper::Initialize();
        SetInitComplete();
    }

protected:
    std::shared_ptr<Plumo::Advertisements::AdWrapperConfiguration> GetWrapperConfiguration() override {
        const auto document =
            PlumoStudios::Configurations::DynamicConfiguration::Create<fake_ads::Document>();
        document->m_Key = ModuleKey();
        return document;
    }
};
