/*
 * Lets an object shrink, grow or shift while its button is pressed, and sweeps a shine over a
 * material. UIButtonEffect subscribes to the button's four responses and settles which object is
 * affected, so derived classes call its OnCreate before they read that object. The shine listens
 * to no button: it runs as an endless routine from OnStart.
 */
#include "presentation/widgets/ui_button_effects.h"

#include "core/time/delay_call.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/clock.h"
#include "presentation/widgets/ui_button.h"

namespace Plumo {

REGISTER_TYPE(UIButtonScaleEffect)
REGISTER_TYPE(UIButtonScaleAndOffsetEffect)
REGISTER_TYPE(UIShineEffect)

// --- UIButtonEffect

void UIButtonEffect::Describe(engine::Type<UIButtonEffect>& type) {
    type.Inherits<Component>();
    type.Field("m_ObjectToEffect", &UIButtonEffect::m_ObjectToEffect);
}

void UIButtonEffect::OnCreate() {
    if (!m_ObjectToEffect) m_ObjectToEffect = &Owner();
    m_Button = FindComponent<UIButton>();
    // Needs a UIButton to have been found, as the subscriptions use it at once.
    m_Button->ButtonCancelResponse.Add(this, &UIButtonEffect::OnButtonCancel);
    m_Button->ButtonDownResponse.Add(this, &UIButtonEffect::OnButtonDown);
    m_Button->ButtonFiredResponse.Add(this, &UIButtonEffect::OnButtonFire);
    m_Button->ButtonUpResponse.Add(this, &UIButtonEffect::OnButtonUp);
}

// --- Scale

void UIButtonScaleEffect::Describe(engine::Type<UIButtonScaleEffect>& type) {
    type.Inherits<UIButtonEffect>();
    type.Field("m_DownScale", &UIButtonScaleEffect::m_DownScale);
    type.Field("m_UseScaleByFactor", &UIButtonScaleEffect::m_UseScaleByFactor);
    type.Field("m_ScaleByFactor", &UIButtonScaleEffect::m_ScaleByFactor);
}

void UIButtonScaleEffect::OnCreate() {
    UIButtonEffect::OnCreate();
    m_InitialScale = m_ObjectToEffect->LocalScale();
    // Replaces the configured m_DownScale. A scale of (2, 2, 1) with a factor of 0.5 gives (1, 1,
    // 0.5): the factor applies to all three axes.
    if (m_UseScaleByFactor) m_DownScale = m_InitialScale * m_ScaleByFactor;
}

void UIButtonScaleEffect::OnButtonDown() {
    if (m_ObjectToEffect) m_ObjectToEffect->SetLocalScale(m_DownScale);
}

void UIButtonScaleEffect::OnButtonUp() {
    if (m_ObjectToEffect) m_ObjectToEffect->SetLocalScale(m_InitialScale);
}

// --- Scale and offset

void UIButtonScaleAndOffsetEffect::Describe(engine::Type<UIButtonScaleAndOffsetEffect>& type) {
    type.Inherits<UIButtonScaleEffect>();
    type.Field("m_Offset", &UIButtonScaleAndOffsetEffect::m_Offset);
    type.Field("m_SetupTiming", &UIButtonScaleAndOffsetEffect::m_SetupTiming);
}

void UIButtonScaleAndOffsetEffect::OnCreate() {
    UIButtonScaleEffect::OnCreate();
    if (m_SetupTiming == eSetupTiming::AWAKE) Setup();
}

void UIButtonScaleAndOffsetEffect::OnStart() {
    if (m_SetupTiming == eSetupTiming::START) Setup();
    // Waits one more frame, so that a position set in the meantime is taken as the original.
    if (m_SetupTiming == eSetupTiming::LATE_START)
        DelayCall::ByOneFrame({this, &UIButtonScaleAndOffsetEffect::Setup});
}

void UIButtonScaleAndOffsetEffect::Setup() {
    // The first reading stays. If a press comes before a delayed Setup, OnButtonDown has stored
    // the original position already, and the later call does not overwrite it with the shifted
    // one.
    if (m_ObjectToEffect && !m_InitialPosition) m_InitialPosition = m_ObjectToEffect->LocalPosition();
}

void UIButtonScaleAndOffsetEffect::OnButtonDown() {
    Setup();
    if (m_ObjectToEffect) m_ObjectToEffect->SetLocalPosition(*m_InitialPosition + m_Offset);
    UIButtonScaleEffect::OnButtonDown();
}

void UIButtonScaleAndOffsetEffect::OnButtonUp() {
    // Without a stored position nothing has been shifted yet, so only the scale is reset.
    if (m_ObjectToEffect && m_InitialPosition) m_ObjectToEffect->SetLocalPosition(*m_InitialPosition);
    UIButtonScaleEffect::OnButtonUp();
}

// --- Shine

void UIShineEffect::Describe(engine::Type<UIShineEffect>& type) {
    type.Inherits<Component>();
    type.Field("m_Renderer", &UIShineEffect::m_Renderer);
    type.Field("m_ShiningTime", &UIShineEffect::m_ShiningTime);
    type.Field("m_ShineLocation", &UIShineEffect::m_ShineLocation);
    type.Field("m_ShineWidth", &UIShineEffect::m_ShineWidth);
}

void UIShineEffect::OnCreate() {
    const auto& material = m_Renderer->OwnMaterial();
    // This location shows until the first sweep, which starts after the pause in Shine.
    material->SetFloat("_ShineLocation", m_ShineLocation);
    material->SetFloat("_ShineWidth", m_ShineWidth);
}

void UIShineEffect::OnStart() { StartRoutine(Shine()); }

engine::Routine UIShineEffect::Shine() {
    constexpr float PAUSE = 3, END = 1.5f;
    while (true) {
        co_await engine::Seconds(PAUSE);
        // Time is added after the check, so the last step reaches or passes the full time. With
        // 0.5 seconds and frames of 0.2, the steps are at 0.2, 0.4 and 0.6, which puts the first
        // two at 0.6 and 1.2 on the way to END.
        for (float time = 0; time <= m_ShiningTime;) {
            time += engine::Clock::Delta();
            m_Renderer->OwnMaterial()->SetFloat("_ShineLocation",
                                                engine::Lerp(0.0f, END, time / m_ShiningTime));
            co_await engine::NextFrame();
        }
    }
}

} // namespace Plumo
