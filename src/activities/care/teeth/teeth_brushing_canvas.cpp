/*
 * A touch goes to the base canvas first, then drives the sound, the tube or brush, and the test of
 * the stroke from the finger's last point to its current one. The evaluation sends its own
 * notifications, so a listener has to be registered with both objects, which RegisterWith does.
 * Last points are kept by finger id so that two fingers are never joined into one stroke.
 */
#include "activities/care/teeth/teeth_brushing_canvas.h"

#include "engine/graphics/renderer.h"
#include "media/audio_manager.h"

namespace Plumo {

using engine::Vector2;
using engine::Vector3;

REGISTER_TYPE(TeethBrushingCanvas)

void TeethBrushingCanvas::Describe(engine::Type<TeethBrushingCanvas>& type) {
    type.Inherits<TouchableCanvas>();
    type.Field("m_Evaluation", &TeethBrushingCanvas::m_Evaluation);
    type.Field("m_MaskObjects", &TeethBrushingCanvas::m_MaskObjects);
    type.Field("m_BrushingState", &TeethBrushingCanvas::m_BrushingState);
    type.Field("m_ToothPasteTube", &TeethBrushingCanvas::m_ToothPasteTube);
    type.Field("m_ToothBrushContainer", &TeethBrushingCanvas::m_ToothBrushContainer);
}

void TeethBrushingCanvas::OnCreate() {
    TouchableCanvas::OnCreate();
    for (const auto& mask : m_MaskObjects)
        if (mask && mask->OwnMaterial()) mask->OwnMaterial()->SetMainTexture(CanvasTexture());
}

void TeethBrushingCanvas::RegisterWith(IObserver& observer) {
    RegisterObserver(&observer);
    if (m_Evaluation) m_Evaluation->RegisterObserver(&observer);
}

// All fingers share one sound, which ends when the first of them is lifted.
void TeethBrushingCanvas::PlayRubSound() const {
    const char* sound = m_BrushingState == eBrushinState::TOOTHPASTE
                            ? TeethBrushingSFXConstants::TOOTHPASTE_REVEAL
                            : TeethBrushingSFXConstants::BURSHING;
    AudioManager& audio = AudioManager::Instance();
    // This runs on each move as well, so the loop is started only if it isn't playing; a finger
    // that moves on after another was lifted brings it back.
    if (!audio.IsLoopingSFXPlaying(sound)) audio.PlayLoopingSFX(sound, sound);
}

bool TeethBrushingCanvas::OnTouchBegan(const TouchEvent& evt) {
    if (!TouchableCanvas::OnTouchBegan(evt)) return false;
    PlayRubSound();
    // Entries stay after a finger is lifted, so a new touch must overwrite the old point.
    const Vector3 point = m_LastTouchPositions[evt.fingerId] = evt.WorldPoint();
    MoveToFinger(m_ToothPasteTube, point);
    // Start and end are the same, so a mere tap is tested too.
    if (m_Evaluation) m_Evaluation->TestHits(Vector2(point), Vector2(point));
    return true;
}

void TeethBrushingCanvas::OnTouchMoved(const TouchEvent& evt) {
    TouchableCanvas::OnTouchMoved(evt);
    PlayRubSound();
    // The exchange stores the new point and yields the old one: moving from (1, 2) to (4, 2) tests
    // with both.
    const Vector3 point = evt.WorldPoint(), last = std::exchange(m_LastTouchPositions[evt.fingerId], point);
    MoveToFinger(m_ToothPasteTube, point);
    if (m_BrushingState == eBrushinState::BRUSHING) MoveToFinger(m_ToothBrushContainer, point);
    if (m_Evaluation) m_Evaluation->TestHits(Vector2(point), Vector2(last));
}

void TeethBrushingCanvas::MoveToFinger(const engine::Ref<engine::SceneObject>& object, Vector3 finger) {
    // The object keeps its own depth.
    if (object) object->SetPosition({finger.x, finger.y, object->Position().z});
}

void TeethBrushingCanvas::OnTouchEnded(const TouchEvent& evt) {
    TouchableCanvas::OnTouchEnded(evt);
    AudioManager::Instance().StopAllLoopingSFX();
}

} // namespace Plumo
