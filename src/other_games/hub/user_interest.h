/*
 * Declares the feedback popup, the components that show its picture, and the call that opens it.
 * PresentPopup starts the flow with three parameters, the view reads them when it loads, and its
 * event passes the image on to the components. The view and the components know each other only
 * through that event, so a layout can hold several pictures without a change to the view.
 */
#pragma once
// A tap on a planned app opens this view, which asks whether the user likes the idea. The answer is reported to telemetry, and
// the view closes after a thank-you.
#include "other_games/hub/hub_widgets.h"
#include "ui/controls/plui_button.h"
#include "ui/views/plui_view.h"

namespace engine {
// A declaration is enough for the reference below; the source file includes the full type.
class ParticleBurst;
}

namespace Plumo::PlumoNetwork {

class PlumoNetworkHubUserInterestView final : public PlumoStudios::PlumoUI::PLUIView {
public:
    // Keys of the parameters; PresentPopup writes them and OnViewLoaded reads them, so both have
    // to use these constants.
    static constexpr const char* APP_ICON_IMAGE = "APP_ICON_IMAGE";
    static constexpr const char* LOCATION = "Location";
    static constexpr const char* ASSET_TYPE = "AssetType";
    // Seconds, counted from the latest answer.
    static constexpr float WAIT_TIME_TO_CLOSE = 2.5f;
    enum class eLocation { Hub, Drawer };
    struct PopUpAsset {
        TexturePtr Image;
        TappableHubAsset::eType Type = TappableHubAsset::eType::None;
    };

    static void Describe(engine::Type<PlumoNetworkHubUserInterestView>& type);
    // Fired once for each loading of the view.
    engine::Event<const PopUpAsset&> PopupImageReceived;

    void OnViewLoaded(const engine::Table& parameters) override;
    void OnViewClosed() override;

private:
    void OnYesButtonReleased(PlumoStudios::PlumoUI::IPLUIButton&) { Answer("like"); }
    void OnNoButtonReleased(PlumoStudios::PlumoUI::IPLUIButton&) { Answer("dislike"); }
    void Answer(const char* answer);
    engine::Routine CloseAfterDelay();
    void OnPromptClosed();
    void MoveToHubLayer();
    void OnHubDismissed();

    // A layout may leave these unset; the code tests each one before using it.
    engine::Ref<PlumoStudios::PlumoUI::PLUIButton> m_YesButton, m_NoButton;
    engine::Ref<engine::ParticleBurst> m_ParticleSystem;
    engine::Ref<engine::SceneObject> m_Payoff;
    engine::Ref<engine::Text> m_PayOffText;
    eLocation m_Location = eLocation::Hub;
    engine::Callback<> m_HubsBackButton; // restored when this view closes
};
// Keep this list in step with the enumeration above.
ENUM_NAMES(PlumoNetworkHubUserInterestView::eLocation, Hub, Drawer)

// Shows one type of picture in that view.
class UIUserInterestAsset final : public engine::Component {
public:
    static void Describe(engine::Type<UIUserInterestAsset>& type);
    void OnEnable() override;
    void OnDisable() override;

private:
    void SetImage(const PlumoNetworkHubUserInterestView::PopUpAsset& asset);
    engine::Ref<PlumoNetworkHubUserInterestView> m_UserInterestView;
    engine::Ref<PlumoStudios::PlumoUI::PLUIImage> m_TargetImage;
    // Has to equal the type passed to PresentPopup, or this component ignores the image.
    TappableHubAsset::eType m_AssetType = TappableHubAsset::eType::None;
};

struct PlumoNetworkHubUserInterestService {
    static void PresentPopup(const TexturePtr& appImage, PlumoNetworkHubUserInterestView::eLocation location,
                             TappableHubAsset::eType type);
};

} // namespace Plumo::PlumoNetwork
