// Components for scenes that mention advertisements.
#include "ads/advertisement_configuration.h"
#include "ads/advertisement_helper.h"
#include "presentation/texts/localized_text.h"

namespace Plumo::Advertisements {

// Keeps its object inactive.
class AdRemoval final : public engine::Component {
public:
    // Runs at creation, so the object is already off before OnFrame is first called.
    void OnCreate() override { Owner().SetActive(false); }
    // Repeated on each frame, so that an activation by other code does not last.
    void OnFrame() override { Owner().SetActive(false); }
};

// Shows a text that explains how to remove advertisements.
class AdStoreText final : public engine::Component {
public:
    static void Describe(engine::Type<AdStoreText>& type) {
        type.Field("m_LocalizedText", &AdStoreText::m_LocalizedText);
    }
    void OnCreate() override {
        // A reference already set through the described field wins; the search is only a fallback.
        // If neither gives a text, nothing is changed.
        if (!m_LocalizedText) m_LocalizedText = FindComponent<LocalizedText>();
        if (m_LocalizedText) m_LocalizedText->SetKey(GetLocalizedKey());
    }

private:
    // The configured override comes first, then one of two built-in keys, depending on
    // CanToggleAdvertisement. It is asked once, in OnCreate, so later configuration changes leave
    // the text as it is.
    static std::string GetLocalizedKey() {
        const std::string& key = AdvertisementHelper::Configuration().RemoveAdsBannerOverrideKey;
        if (!key.empty()) return key;
        return AdvertisementHelper::CanToggleAdvertisement() ? "ADVERTISEMENT_TOGGLE_REMOVES_ADS"
                                                             : "ADVERTISEMENT_REMOVES_ADS";
    }
    engine::Ref<LocalizedText> m_LocalizedText;
};

REGISTER_TYPE(AdRemoval)
REGISTER_TYPE(AdStoreText)

} // namespace Plumo::Advertisements
