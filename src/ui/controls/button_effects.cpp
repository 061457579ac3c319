/*
 * Connects effects to the button on their object. The base class finds the button and follows the
 * configuration from creation to destruction, but listens to the button's four events only while
 * enabled; it passes them to virtual methods, which the effects override as they need. An effect
 * that overrides OnCreate or OnDisable must call the base version too, or it loses the button or
 * stays subscribed.
 */
#include "ui/controls/button_effects.h"

#include "core/texts/text.h"
#include "engine/objects/clock.h"
#include "flow/flow_manager.h"
#include "media/audio_manager.h"
#include "services/telemetry/plumo_telemetry.h"
#include "ui/controls/images.h"
#include "ui/controls/plui_toggle.h"
#include "ui/views/ui_configuration.h"

#include <cmath>

namespace PlumoStudios::PlumoUI {

REGISTER_TYPE(FlowButtonEffect)
REGISTER_TYPE(TelemetryButtonEffect)
REGISTER_TYPE(SoundButtonEffect)
REGISTER_TYPE(PressedButtonEffect)
REGISTER_TYPE(PressedImageButtonEffect)
REGISTER_TYPE(ShakeButtonEffect)

void PLUIButtonEffect::Describe(engine::Type<PLUIButtonEffect>& type) {
    type.Inherits<Component>();
    type.Field("m_ConfigID", &PLUIButtonEffect::m_ConfigID);
}

void PLUIButtonEffect::OnCreate() {
    m_Button = FindComponent<IPLUIButton>();
    PLUIInitializer::ConfigurationUpdated.Add(this, &PLUIButtonEffect::OnConfigurationUpdated);
    // The configuration may have arrived before this effect was created, and its event would then
    // be missed. The call is virtual, so the derived effect receives it.
    if (PLUIInitializer::Configuration()) OnConfigurationUpdated(PLUIInitializer::Configuration());
}

void PLUIButtonEffect::OnEnable() {
    // Without a button the effect stays silent, though it still receives the configuration.
    if (!m_Button) return;
    m_Button->Deselected.Replace(this, &PLUIButtonEffect::OnButtonDeselected);
    m_Button->Pressed.Replace(this, &PLUIButtonEffect::OnButtonPressed);
    m_Button->Released.Replace(this, &PLUIButtonEffect::OnButtonReleased);
    m_Button->Selected.Replace(this, &PLUIButtonEffect::OnButtonSelected);
}

void PLUIButtonEffect::OnDisable() {
    // The four removals mirror OnEnable; an event added there needs its counterpart here.
    if (!m_Button) return;
    m_Button->Deselected.Remove(this, &PLUIButtonEffect::OnButtonDeselected);
    m_Button->Pressed.Remove(this, &PLUIButtonEffect::OnButtonPressed);
    m_Button->Released.Remove(this, &PLUIButtonEffect::OnButtonReleased);
    m_Button->Selected.Remove(this, &PLUIButtonEffect::OnButtonSelected);
}

void PLUIButtonEffect::OnDestroy() {
    // The event belongs to the initializer and not to this object, so a subscription left behind
    // would call a destroyed effect.
    PLUIInitializer::ConfigurationUpdated.Remove(this, &PLUIButtonEffect::OnConfigurationUpdated);
}

// --- Flow

void FlowButtonEffect::SerializeableKeyValuePair::Describe(engine::Type<SerializeableKeyValuePair>& type) {
    type.Field("m_Key", &SerializeableKeyValuePair::m_Key);
    type.Field("m_Value", &SerializeableKeyValuePair::m_Value);
}

void FlowButtonEffect::Describe(engine::Type<FlowButtonEffect>& type) {
    type.Inherits<PLUIButtonEffect>();
    type.Field("m_Action", &FlowButtonEffect::m_Action);
    type.Field("m_Parameters", &FlowButtonEffect::m_Parameters);
}

void FlowButtonEffect::TriggerFlowAction(const std::string& action,
                                         const std::vector<SerializeableKeyValuePair>& parameters) {
    // No action means nothing to trigger, and the parameters are not even checked for duplicates.
    if (action.empty()) return;
    engine::Table table;
    for (const auto& [key, value] : parameters) {
        // A repeated key is an error and does not overwrite the first value. The exception leaves
        // before the trigger, so no action runs with half of its parameters.
        if (table.Contains(key)) throw engine::ArgumentError("the parameter " + key + " is given twice");
        table[key] = value;
    }
    Plumo::TriggerFlowAction(action, table);
}

void FlowButtonEffect::OnButtonReleased(IPLUIButton&) { TriggerFlowAction(m_Action, m_Parameters); }

void FlowButtonEffect::OnConfigurationUpdated(PlumoUIConfiguration* configuration) {
    // A missing configuration, an unknown id or an empty action keeps the present one. Otherwise
    // the configured action also replaces one given by SetAction; the parameters stay as they are.
    const ButtonEffectsSettings* settings =
        configuration ? configuration->FindButtonEffect(m_ConfigID) : nullptr;
    if (settings && !settings->FlowAction.empty()) m_Action = settings->FlowAction;
}

// --- Telemetry

void TelemetryButtonEffect::Describe(engine::Type<TelemetryButtonEffect>& type) {
    type.Inherits<PLUIButtonEffect>();
    type.Field("m_EventName", &TelemetryButtonEffect::m_EventName);
    type.Field("m_LogDeselectedEvent", &TelemetryButtonEffect::m_LogDeselectedEvent);
    type.Field("m_LogPressedEvent", &TelemetryButtonEffect::m_LogPressedEvent);
    type.Field("m_LogReleasedEvent", &TelemetryButtonEffect::m_LogReleasedEvent);
    type.Field("m_LogSelectedEvent", &TelemetryButtonEffect::m_LogSelectedEvent);
    type.Field("m_IgnoreWhitelist", &TelemetryButtonEffect::m_IgnoreWhitelist);
    type.Field("m_Parameters", &TelemetryButtonEffect::m_Parameters);
}

void TelemetryButtonEffect::LogEvent(std::string_view eventTypeName) {
    // The toggle changes after its release event, so its new state is the opposite of the present one.
    if (const auto* toggle = dynamic_cast<const PLUIToggle*>(m_Button.Get()))
        m_Parameters["Toggled"] = Plumo::ToText(!toggle->IsOn());
    // The span below only views this vector, so it has to live until the call is over.
    std::vector<Telemetry::sParameter> parameters;
    for (const auto& [key, value] : m_Parameters) parameters.push_back({key, value});
    Telemetry::PlumoTelemetry::LogEvent(m_EventName + "_" + std::string(eventTypeName),
                                        std::span<const Telemetry::sParameter>(parameters));
}

// --- Sound

void SoundButtonEffect::Describe(engine::Type<SoundButtonEffect>& type) {
    type.Inherits<PLUIButtonEffect>();
    type.Field("m_PressedSoundEffect", &SoundButtonEffect::m_PressedSoundEffect);
    type.Field("m_ReleasedSoundEffect", &SoundButtonEffect::m_ReleasedSoundEffect);
}

void SoundButtonEffect::PlaySoundEffect(const Plumo::SoundClip& clip) {
    // Either sound may be left empty; that event is then silent.
    if (clip) Plumo::AudioManager::Instance().PlayUISFX(clip, true);
}

// --- Appearance

void PressedButtonEffect::Describe(engine::Type<PressedButtonEffect>& type) {
    type.Inherits<PLUIButtonEffect>();
    type.Field("m_PLUIImage", &PressedButtonEffect::m_PLUIImage);
    type.Field("m_HighlightedColor", &PressedButtonEffect::m_HighlightedColor);
}

// Compared in whole bytes, so tiny differences of the floating point channels vanish. Alpha counts
// too: a half transparent black is not black here.
static bool IsBlack(const Color& color) { return ToColor32(color) == Color32{0, 0, 0, 255}; }

void PressedButtonEffect::OnButtonPressed(IPLUIButton&) {
    // Pictures of another colour are left alone. With the default highlight of 53, a second press
    // before the release also stops here, since the picture is no longer black.
    if (!m_PLUIImage || !IsBlack(m_PLUIImage->GetColor())) return;
    // Exact black, which Restore looks for before it writes the colour back.
    m_PreviousColor = {0, 0, 0, 1};
    m_PLUIImage->SetColor(ToColor(m_HighlightedColor));
}

// Release and deselection both lead here, possibly one after the other; the second call sets the
// same black again.
void PressedButtonEffect::Restore() {
    if (m_PLUIImage && IsBlack(m_PreviousColor)) m_PLUIImage->SetColor(m_PreviousColor);
}

void PressedImageButtonEffect::Describe(engine::Type<PressedImageButtonEffect>& type) {
    type.Inherits<PLUIButtonEffect>();
    type.Field("m_Image", &PressedImageButtonEffect::m_Image);
    type.Field("m_PressedImage", &PressedImageButtonEffect::m_PressedImage);
}

void PressedImageButtonEffect::OnCreate() {
    PLUIButtonEffect::OnCreate();
    // Taken once, at creation: a sprite that the image receives later is replaced by this one at
    // the next release or deselection.
    if (m_Image) m_OriginalSprite = m_Image->GetSprite();
    // Made once here, so that a press only has to exchange two ready sprites.
    m_PressedSprite = Texture2DExtensions::ToSprite(m_PressedImage);
}

void PressedImageButtonEffect::Show(const std::shared_ptr<engine::Sprite>& sprite) {
    if (m_Image) m_Image->SetSprite(sprite);
}

void ShakeButtonEffect::Describe(engine::Type<ShakeButtonEffect>& type) {
    type.Inherits<PLUIButtonEffect>();
    type.Field("m_HorizontalShakeDistance", &ShakeButtonEffect::m_HorizontalShakeDistance);
    type.Field("m_HorizontalShakeMultiplier", &ShakeButtonEffect::m_HorizontalShakeMultiplier);
    type.Field("m_VerticalShakeDistance", &ShakeButtonEffect::m_VerticalShakeDistance);
    type.Field("m_VerticalShakeMultiplier", &ShakeButtonEffect::m_VerticalShakeMultiplier);
    type.Field("m_InitialPosition", &ShakeButtonEffect::m_InitialPosition);
}

void ShakeButtonEffect::OnCreate() {
    PLUIButtonEffect::OnCreate();
    // Comes after the base call, so the button is already known when something enables the effect
    // later.
    SetEnabled(false);
}

void ShakeButtonEffect::OnDisable() {
    // Puts the object back before the events are removed, since after that no deselection would
    // arrive to end the wobble.
    Shake(false);
    PLUIButtonEffect::OnDisable();
}

void ShakeButtonEffect::Shake(bool enable) {
    // Repeated calls must not pass. A second start would take a position in the middle of the
    // wobble as the origin, and a stop without a start would move the object to the zero of an
    // unset m_Origin.
    if (enable == m_ShakeEnabled) return;
    m_ShakeEnabled = enable;
    if (enable) {
        // Zero on all axes stands for "not set", so a button that rests exactly there gets its
        // current position too.
        m_Origin = m_InitialPosition == engine::Vector3(0) ? Owner().LocalPosition() : m_InitialPosition;
        return;
    }
    // The next wobble then begins at angle 0 again.
    m_HorizontalShakeTimer = m_VerticalShakeTimer = 0;
    Owner().SetLocalPosition(m_Origin);
}

void ShakeButtonEffect::OnFrame() {
    if (!m_ShakeEnabled) return;
    constexpr float FULL_CIRCLE = 6.2831853f;
    // The remainder is taken of this frame's step, not of the sum: 0.5 seconds times 15 is 7.5,
    // which becomes about 1.22. A full circle less changes neither sine nor cosine.
    m_HorizontalShakeTimer += std::fmod(engine::Clock::Delta() * m_HorizontalShakeMultiplier, FULL_CIRCLE);
    m_VerticalShakeTimer += std::fmod(engine::Clock::Delta() * m_VerticalShakeMultiplier, FULL_CIRCLE);
    // Measured from the origin and not from the last position, so errors do not add up. With equal
    // distances of 2 and equal multipliers it is a circle of radius 2: angle 0 gives (2, 0), a
    // quarter turn gives (0, 2).
    Owner().SetLocalPosition(m_Origin +
                             engine::Vector3(std::cos(m_HorizontalShakeTimer) * m_HorizontalShakeDistance,
                                             std::sin(m_VerticalShakeTimer) * m_VerticalShakeDistance, 0));
}

} // namespace PlumoStudios::PlumoUI
