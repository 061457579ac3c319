/*
 * Turns a lifted finger into a print, provided that the limit isn't reached and no earlier print's
 * collider covers the spot. Each print is handed to the fade controller, whose report of a
 * completed fade leads to RemoveFingerPrint. That takes the print off the list and destroys it,
 * which frees both its spot and its place under the limit.
 */
#include "activities/care/teeth/finger_print_touch_zone.h"

#include "activities/care/teeth/teeth_brushing_canvas.h"
#include "engine/graphics/collider.h"
#include "engine/objects/content.h"
#include "engine/objects/scenes.h"
#include "flow/fade_controller.h"
#include "media/audio_manager.h"

#include <algorithm>

namespace Plumo {

using engine::SceneObject;
using engine::Vector2;

REGISTER_TYPE(FingerPrintTouchZone)

void FingerPrintTouchZone::Describe(engine::Type<FingerPrintTouchZone>& type) {
    type.Field("m_TouchPriority", &FingerPrintTouchZone::m_TouchPriority);
    type.Field("m_FingerPrintPrefab", &FingerPrintTouchZone::m_FingerPrintPrefab);
}

void FingerPrintTouchZone::OnCreate() {
    RegisterTouches(m_TouchableComponent, *this, m_TouchPriority, {.Multiple = true});
    FadeController::Instance().m_FadeFromComplete.Add(this, &FingerPrintTouchZone::RemoveFingerPrint);
}

void FingerPrintTouchZone::OnDestroy() {
    // The handler has to be withdrawn before this object goes; the test covers a controller that
    // went first.
    if (!FadeController::IsInstanceNull())
        FadeController::Instance().m_FadeFromComplete.Remove(this, &FingerPrintTouchZone::RemoveFingerPrint);
}

void FingerPrintTouchZone::OnTouchEnded(const TouchEvent& evt) {
    const Vector2 position(evt.WorldPoint());
    SceneObject* print = CanAddFingerPrint(position) ? AddFingerPrint(position) : nullptr;
    if (print) FadeController::Instance().FadeFromColor(FadeController::WHITE, FINGERPRINT_FADE_TIME, print);
}

bool FingerPrintTouchZone::CanAddFingerPrint(Vector2 world) const {
    return m_InstantiatedFingerPrints.size() < MAX_NUMBER_OF_FINGERPRINT &&
           std::ranges::none_of(
               m_InstantiatedFingerPrints,
               [world](const auto& print) {
                   // A print that is gone or has no collider blocks nothing.
                   const auto* shape = print ? print->template FindComponent<engine::Collider2D>() : nullptr;
                   return shape && shape->Contains(world);
               });
}

SceneObject* FingerPrintTouchZone::AddFingerPrint(Vector2 world) {
    if (!m_FingerPrintPrefab) return nullptr;
    SceneObject& print = engine::Instantiate(*m_FingerPrintPrefab, &Owner());
    // The depth is relative to this object: with the zone at z 10, a print lies at 5.
    print.SetPosition({world, Owner().Position().z + FINGERPRINT_Z_DEPTH});
    m_InstantiatedFingerPrints.emplace_back(&print);
    const auto& sounds = TeethBrushingSFXConstants::FINGERPRINTS;
    AudioManager::Instance().PlaySFX(sounds[size_t(m_FingerPrintCount) % std::size(sounds)]);
    // The count wraps at 10 while three sounds rotate, so the tenth print and the one after it
    // both play the first sound.
    m_FingerPrintCount = (m_FingerPrintCount + 1) % int(MAX_NUMBER_OF_FINGERPRINT);
    return &print;
}

void FingerPrintTouchZone::RemoveFingerPrint(SceneObject* print) {
    // Erasing comes first, so a print is destroyed at most once.
    if (std::erase(m_InstantiatedFingerPrints, print) > 0 && print) engine::Destroy(print);
}

void FingerPrintTouchZone::RemoveAllFingerPrints() {
    while (!m_InstantiatedFingerPrints.empty()) RemoveFingerPrint(m_InstantiatedFingerPrints.back().Get());
}

} // namespace Plumo
