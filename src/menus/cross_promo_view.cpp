#include "menus/cross_promo_view.h"

#include "engine/objects/clock.h"
#include "engine/picture/renderer.h"
#include "flow/flow_manager.h"
#include "media/audio_manager.h"
#include "presentation/widgets/ui_button.h"
#include "services/telemetry/age_gate_telemetry.h"
#include "services/telemetry/plumo_telemetry.h"

namespace Plumo {

using namespace engine;
using PlumoStudios::Telemetry::PlumoTelemetry;

REGISTER_TYPE(CrossPromoView)

void CrossPromoView::Describe(Type<CrossPromoView>& type) {
    type.Inherits<View>();
    type.Field("m_CenterContinueButton", &CrossPromoView::m_CenterContinueButton);
    type.Field("m_WhiteScreenRenderer", &CrossPromoView::m_WhiteScreenRenderer);
    type.Field("m_CrossPromoSceneMusic", &CrossPromoView::m_CrossPromoSceneMusic);
    type.Field("m_FadeDuration", &CrossPromoView::m_FadeDuration);
}

void CrossPromoView::OnViewLoaded(const Table& parameters) {
    View::OnViewLoaded(parameters);
    if (m_CenterContinueButton) m_CenterContinueButton->RegisterObserver(this);
    m_ActivateFade = m_WhiteScreenRenderer != nullptr;
    PlumoTelemetry::StartTimedEvent("CrossPromo.CrossPromoScene.TimeSpent");
    PlumoTelemetry::LogEvent("CrossPromo.CrossPromoScene.Impressions");
    AudioManager& audio = AudioManager::Instance();
    audio.SetMusicAsLooping(true);
    audio.PlayMusic(m_CrossPromoSceneMusic);
}

void CrossPromoView::OnFrame() {
    if (!m_ActivateFade || !m_WhiteScreenRenderer) return;
    m_FadeTimer += Clock::Delta();
    m_ActivateFade = m_FadeTimer < m_FadeDuration;
    m_WhiteScreenRenderer->SetAlpha(m_ActivateFade ? 1 - m_FadeTimer / m_FadeDuration : 0);
}

void CrossPromoView::OnNotify(ISubject* subject, const Value& args) {
    View::OnNotify(subject, args);
    if (UIButtonExtensions::IsFired(m_CenterContinueButton.Get(), subject, args))
        PlumoTelemetry::LogEvent("CrossPromo.CrossPromoScene.ContinueButtonPressed");
}

void CrossPromoView::OnPause(bool isPaused) {
    if (isPaused) FlowManager::Instance().TriggerAction(NEXT_SCENE);
}

void CrossPromoView::OnViewClosed() {
    View::OnViewClosed();
    PlumoTelemetry::EndTimedEvent("CrossPromo.CrossPromoScene.TimeSpent");
    Telemetry::AgeGateTelemetry::ClearAgeGateTelemetry();
}

} // namespace Plumo
