/*
 * Runs the popup that asks for an opinion on a planned app, from the flow action that opens it to
 * the one that closes it. The service passes image, location and picture type as parameters; the
 * view hands the image to its picture components through an event and waits for a button. An
 * answer shows the thanks, goes to the telemetry of the hub or the drawer, and starts a delayed
 * close. While the view is open the hub's touches are off and, if the hub is showing, its back
 * button handler is held here; closing the view gives both back.
 */
#include "other_games/hub/user_interest.h"

#include "engine/graphics/particles.h"
#include "flow/flow_manager.h"
#include "localization/localized_text_utility.h"
#include "other_games/drawer/drawer_user_activity.h"
#include "other_games/hub/hub_ad_service.h"
#include "other_games/hub/user_activity.h"
#include "ui/views/dialog_builder.h"

namespace Plumo::PlumoNetwork {

using engine::Value;
using eAsset = TappableHubAsset::eType;

REGISTER_TYPE(PlumoNetworkHubUserInterestView)
REGISTER_TYPE(UIUserInterestAsset)

void PlumoNetworkHubUserInterestService::PresentPopup(const TexturePtr& appImage,
                                                      PlumoNetworkHubUserInterestView::eLocation location,
                                                      eAsset type) {
    using View = PlumoNetworkHubUserInterestView;
    // Touches are disabled only if the popup really opens. They are enabled again by the view's
    // closing, so without a view they would stay off.
    const bool isOpening =
        TriggerFlowAction("GO_TO_USER_INTEREST_POPUP", {{View::APP_ICON_IMAGE, Value::Record(appImage)},
                                                        {View::LOCATION, location},
                                                        {View::ASSET_TYPE, type}});
    if (isOpening) PlumoNetworkHubAdService::DisableTouches();
}

void PlumoNetworkHubUserInterestView::Describe(engine::Type<PlumoNetworkHubUserInterestView>& type) {
    type.Inherits<PLUIView>();
    type.Field("m_YesButton", &PlumoNetworkHubUserInterestView::m_YesButton);
    type.Field("m_NoButton", &PlumoNetworkHubUserInterestView::m_NoButton);
    type.Field("m_ParticleSystem", &PlumoNetworkHubUserInterestView::m_ParticleSystem);
    type.Field("m_Payoff", &PlumoNetworkHubUserInterestView::m_Payoff);
    type.Field("m_PayOffText", &PlumoNetworkHubUserInterestView::m_PayOffText);
}

// The base class goes first, then the layer, and the image event last. A picture component gets
// the image only if it was enabled, and so registered, before this point, because the event isn't
// repeated for latecomers.
void PlumoNetworkHubUserInterestView::OnViewLoaded(const engine::Table& parameters) {
    PLUIView::OnViewLoaded(parameters);
    if (PlumoNetworkHubAdService::MorePlumoHubIsShowing()) MoveToHubLayer();
    // Without parameters the view counts as opened from the hub, with no image and the type None.
    m_Location = parameters[LOCATION].Or(eLocation::Hub);
    PopupImageReceived(
        {parameters[APP_ICON_IMAGE].Or<TexturePtr>(nullptr), parameters[ASSET_TYPE].Or(eAsset::None)});
    if (m_YesButton)
        m_YesButton->Released.Replace(this, &PlumoNetworkHubUserInterestView::OnYesButtonReleased);
    if (m_NoButton) m_NoButton->Released.Replace(this, &PlumoNetworkHubUserInterestView::OnNoButtonReleased);
}

// May be called again: the user can change the answer until the view closes.
void PlumoNetworkHubUserInterestView::Answer(const char* answer) {
    // Drops a close that is still waiting, so the delay starts anew with each answer. With "like"
    // at 0 s and "dislike" at 2 s, the view closes at 4.5 s instead of 2.5 s.
    StopAllRoutines();
    // Compared as string_view because comparing two const char* would compare addresses, not
    // letters.
    const bool isLiked = std::string_view(answer) == "like";
    if (m_PayOffText)
        m_PayOffText->SetValue(isLiked ? LocalizedTextUtility::GetLocalizedText(
                                             "HUB_IDEA_LIKED", "You're awesome, thanks for the feedback!")
                                       : LocalizedTextUtility::GetLocalizedText(
                                             "HUB_IDEA_DISLIKED", "Your feedback is much appreciated!"));
    // The hub and the drawer keep separate telemetry, so the answer goes to the one that the popup
    // was opened from.
    if (m_Location == eLocation::Drawer)
        CrossPromo::DrawerUserActivity::AddTelemetry(UserActivity::EarlyConceptResponse, answer);
    else
        UserActivity::AddToHubTelemery(UserActivity::EarlyConceptResponse, answer);
    if (m_Payoff) m_Payoff->SetActive(true);
    if (isLiked && m_ParticleSystem) m_ParticleSystem->Play();
    StartRoutine(CloseAfterDelay());
}

engine::Routine PlumoNetworkHubUserInterestView::CloseAfterDelay() {
    co_await engine::Seconds(WAIT_TIME_TO_CLOSE);
    OnPromptClosed();
}

// Listeners are dropped before the close is triggered; OnViewClosed does the rest of the cleaning
// up.
void PlumoNetworkHubUserInterestView::OnPromptClosed() {
    if (m_Payoff) m_Payoff->SetActive(false);
    PopupImageReceived.Clear();
    PlumoStudios::PlumoUI::TriggerCloseFlowAction();
}

// The hub's layer is drawn after all others, so a view over the hub has to be on that layer, too.
void PlumoNetworkHubUserInterestView::MoveToHubLayer() {
    PlumoNetworkHubMorePlumoAdService& screens = *PlumoNetworkHubAdService::MorePlumoAdService();
    Owner().SetLayer(screens.MorePlumoHub()->Owner().Layer(), true);
    screens.AdDismissed.Replace(this, &PlumoNetworkHubUserInterestView::OnHubDismissed);
    // The hub's handler has to be fetched before it is replaced by null, or there would be nothing
    // to restore. Until then the back button can't act on the hub beneath this view.
    m_HubsBackButton = FlowManager::Instance().OnBackButtonPressed();
    FlowManager::Instance().SetOnBackButtonPressed(nullptr);
}

// The hub went away while this view is still open. The view returns to the normal GUI layer, and
// the kept handler is forgotten so that OnViewClosed doesn't install one that belongs to a
// dismissed hub.
void PlumoNetworkHubUserInterestView::OnHubDismissed() {
    Owner().SetLayer(engine::Layers::GUI, true);
    m_HubsBackButton = nullptr;
}

// Touches and back button are given back here and not in OnPromptClosed, so that it also happens
// when the view is closed by something other than an answer.
void PlumoNetworkHubUserInterestView::OnViewClosed() {
    PlumoNetworkHubAdService::EnabledHubTouches();
    if (m_HubsBackButton) FlowManager::Instance().SetOnBackButtonPressed(m_HubsBackButton);
    PLUIView::OnViewClosed();
}

void UIUserInterestAsset::Describe(engine::Type<UIUserInterestAsset>& type) {
    type.Inherits<Component>();
    type.Field("m_UserInterestView", &UIUserInterestAsset::m_UserInterestView);
    type.Field("m_TargetImage", &UIUserInterestAsset::m_TargetImage);
    type.Field("m_AssetType", &UIUserInterestAsset::m_AssetType);
}

void UIUserInterestAsset::OnEnable() {
    if (m_UserInterestView)
        m_UserInterestView->PopupImageReceived.Replace(this, &UIUserInterestAsset::SetImage);
}
// Undoes OnEnable, so that the view's event no longer calls a disabled component.
void UIUserInterestAsset::OnDisable() {
    if (m_UserInterestView)
        m_UserInterestView->PopupImageReceived.Remove(this, &UIUserInterestAsset::SetImage);
}

// Each registered component gets the same event, and only those of the matching type take the
// image. The others stay as they are, so one view can hold differently shaped pictures.
void UIUserInterestAsset::SetImage(const PlumoNetworkHubUserInterestView::PopUpAsset& asset) {
    if (!m_TargetImage || asset.Type != m_AssetType) return;
    m_TargetImage->SetTexture(asset.Image);
    m_TargetImage->Owner().SetActive(true);
}

} // namespace Plumo::PlumoNetwork
