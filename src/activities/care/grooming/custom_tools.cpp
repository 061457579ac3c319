/*
 * Adds sounds, drag depths and mirroring to the general grooming tools. The overrides mostly call
 * their base class and then act on the state it leaves, such as IsTouched or the position after a
 * move. Looping sounds are started from OnFrame while a tool is held and stopped when the touch
 * ends, with a shared tag telling whether one is running. A towel and the hand shower are lifted
 * to a fixed depth while dragged. The towel gets its own depth back through a callback once it has
 * returned.
 */
#include "activities/care/grooming/custom_tools.h"

#include "core/math/shuffler.h"
#include "engine/graphics/collider.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/random.h"
#include "media/audio_manager.h"
#include "presentation/animation/cycle_animation.h"
#include "presentation/sprites/plumo_sprite.h"

namespace Plumo {

using engine::Vector3;

REGISTER_TYPE(CustomSoap)
REGISTER_TYPE(CustomSoapBubble)
REGISTER_TYPE(CustomTowel)
REGISTER_TYPE(CustomShowerWaterDrop)
REGISTER_TYPE(CustomActivityShower)
REGISTER_TYPE(Tap)

// --- Soap

// Both soaps share one sound, which ends when the first of them is released.
void CustomSoap::OnFrame() {
    GroomingActivityShampoo::OnFrame();
    AudioManager& audio = AudioManager::Instance();
    // The tag is the same for both soaps, so the second one held starts no second loop. If one is
    // released while the other is held, the other starts the loop again in a later frame.
    if (IsTouched() && !audio.IsLoopingSFXPlaying(BUBBLE_TAG))
        audio.PlayLoopingSFX(BUBBLE_TAG, BUBBLE_SFX_NAME);
}

bool CustomSoap::OnToolTouchBegin(const TouchEvent& evt) {
    AudioManager::Instance().PlaySFX(SNAP_ITEM);
    return GroomingActivityShampoo::OnToolTouchBegin(evt);
}

void CustomSoap::OnTouchEnded(const TouchEvent& evt) {
    GroomingActivityShampoo::OnTouchEnded(evt);
    AudioManager& audio = AudioManager::Instance();
    if (audio.IsLoopingSFXPlaying(BUBBLE_TAG)) audio.StopLoopingSFX(BUBBLE_TAG, false);
    audio.PlaySFX(RELEASE_ITEM);
}

void CustomSoapBubble::OnCreate() {
    GroomingActivityShampooBubbleCurve::OnCreate();
    const float size = engine::Random::Float(0.5f, 1);
    Owner().SetLocalScale({size, size, 1});
    if (auto* capsule = FindComponent<engine::CapsuleCollider>())
        capsule->SetRadius(capsule->Radius() * size);
}

// --- Towel

void CustomTowel::Describe(engine::Type<CustomTowel>& type) {
    type.Inherits<GroomingActivityHairdryer>();
    type.Field("m_MoveSpriteName", &CustomTowel::m_MoveSpriteName);
    type.Field("m_IdleSpriteName", &CustomTowel::m_IdleSpriteName);
    type.Field("m_IsHandCleaningTowel", &CustomTowel::m_IsHandCleaningTowel);
}

void CustomTowel::OnCreate() {
    GroomingActivityHairdryer::OnCreate();
    // Kept apart because OnTouchBegan overwrites the z of m_InitialPosition with the drag depth.
    // Without this copy the resting depth would be lost after the first touch.
    m_InitialZ = m_InitialPosition.z;
}

void CustomTowel::ShowSprite(const std::string& name) const {
    if (auto* sprite = FindInChildren<PlumoSprite>(true)) sprite->SwitchSprite(name);
}

bool CustomTowel::OnTouchBegan(const TouchEvent& evt) {
    const bool isTaken = GroomingActivityHairdryer::OnTouchBegan(evt);
    if (isTaken) ShowSprite(m_MoveSpriteName);
    AudioManager::Instance().PlaySFX(SharedSounds::SNAP_SOFT_ITEM);
    m_InitialPosition.z = TOUCH_DRAG_DEPTH; // it moves back in front of everything
    return isTaken;
}

void CustomTowel::Move(Vector3 position) {
    GroomingActivityHairdryer::Move(position);
    // Read back after the base class has moved the towel, so that its x and y stand and just the
    // depth is replaced.
    const Vector3 current = Owner().Position();
    Owner().SetPosition({current.x, current.y, TOUCH_DRAG_DEPTH});
}

void CustomTowel::OnTouchMoved(const TouchEvent& evt) {
    GroomingActivityHairdryer::OnTouchMoved(evt);
    AudioManager& audio = AudioManager::Instance();
    // Rubbing is silent until at least one piece of dirt is dry. After that a new sound starts
    // only when the last one chosen has ended, which is why its index is stored.
    if (!m_IsHandCleaningTowel || GetDriedDirtCount() == 0 ||
        audio.IsSFXPlaying(DRAG_TOWEL[size_t(m_SFXIndex)]))
        return;
    m_SFXIndex = GenericFunctions::GetShuffledIndex(DRAG_TOWEL[0], int(DRAG_TOWEL.size()));
    audio.PlaySFX(DRAG_TOWEL[size_t(m_SFXIndex)]);
}

void CustomTowel::OnTouchEnded(const TouchEvent& evt) {
    GroomingActivityHairdryer::OnTouchEnded(evt);
    AudioManager::Instance().PlaySFX(CustomSoap::RELEASE_ITEM);
    // The closing sound waits for the release, even if the last piece dried during the drag.
    // m_CompleteSFXPlayed is never cleared, so a towel plays it once in its life.
    if (!m_IsHandCleaningTowel || m_CompleteSFXPlayed || !m_DirtController ||
        !m_DirtController->IsAllDirtDryed())
        return;
    m_CompleteSFXPlayed = true;
    AudioManager::Instance().PlaySFX(TOWEL_COMPLETE_SFX);
}

int CustomTowel::GetDriedDirtCount() const {
    return m_DirtController ? int(m_DirtController->CountDried()) : 0;
}

void CustomTowel::OnBackToInitialPosition() {
    ShowSprite(m_IdleSpriteName);
    const Vector3 current = Owner().Position();
    // Only a towel that is still at the drag depth is put back to its resting depth; x and y stay
    // as they are.
    if (current.z == TOUCH_DRAG_DEPTH) Owner().SetPosition({current.x, current.y, m_InitialZ});
}

// --- Water

bool WaterTool::OnToolTouchBegin(const TouchEvent& evt) {
    AudioManager::Instance().PlaySFX(SHOWER_START_SFX);
    return GroomingActivityShower::OnToolTouchBegin(evt);
}

void WaterTool::OnFrame() {
    GroomingActivityShower::OnFrame();
    if (!IsTouched()) return;
    AudioManager& audio = AudioManager::Instance();
    // The loop follows the start sound without overlapping it: as long as that one plays, each
    // frame just waits. A tap released before then has no loop to stop, but still gets the end
    // sound.
    if (!audio.IsLoopingSFXPlaying(LOOP_TAG) && !audio.IsSFXPlaying(SHOWER_START_SFX))
        audio.PlayLoopingSFX(LOOP_TAG, LOOP_SFX);
}

void WaterTool::OnTouchEnded(const TouchEvent& evt) {
    GroomingActivityShower::OnTouchEnded(evt);
    AudioManager& audio = AudioManager::Instance();
    if (audio.IsLoopingSFXPlaying(LOOP_TAG)) audio.StopLoopingSFX(LOOP_TAG, false);
    audio.PlaySFX(SHOWER_END_SFX);
}

// The drop is hidden at once. The clip of a hidden object never ends, so it is stopped here.
void CustomShowerWaterDrop::Stop() {
    GroomingActivityShowerWaterDrop::Stop();
    Owner().SetActive(false);
    if (m_Animation) m_Animation->Stop();
}

void CustomActivityShower::Describe(engine::Type<CustomActivityShower>& type) {
    type.Inherits<WaterTool>();
    type.Field("m_LimitZone", &CustomActivityShower::m_LimitZone);
}

void CustomActivityShower::OnCreate() {
    WaterTool::OnCreate();
    // Must be taken before the first SetFacingRight, which overwrites m_DropPositionOffset.
    m_ConfiguredOffset = m_DropPositionOffset;
    SetLimits(m_LimitZone);
}

void CustomActivityShower::OnFrame() {
    WaterTool::OnFrame();
    if (!IsTouched()) return;
    // Water splashes where it lands, never in the air.
    auto* spray = Foam() ? Foam()->FindComponent<engine::Renderer>() : nullptr;
    // The spray is switched every frame, according to whether a visible part of the character lies
    // behind it on the screen. Without a dirt controller it is left as it is.
    if (spray && m_DirtController)
        spray->SetEnabled(m_DirtController->GetHitCharacterPart(spray->Owner().Position()) != nullptr);
}

bool CustomActivityShower::OnToolTouchBegin(const TouchEvent& evt) {
    if (m_SnapAnchor) {
        // The anchor jumps to the finger before the base class handles the touch, and keeps its
        // own depth.
        const Vector3 point = evt.WorldPoint();
        m_SnapAnchor->SetPosition({point.x, point.y, m_SnapAnchor->Position().z});
    }
    return WaterTool::OnToolTouchBegin(evt);
}

void CustomActivityShower::OnTouchMoved(const TouchEvent& evt) {
    WaterTool::OnTouchMoved(evt);
    if (!m_DirtController || !m_SnapAnchor) return;
    const bool wasFacingRight = Owner().LocalScale().x < 0;
    // The character's side decides: with the character at x = 0 and the anchor at x = -3, 0 > -3
    // and the shower faces right. At equal x it faces left.
    const bool isFacingRight = m_DirtController->Owner().Position().x > m_SnapAnchor->Position().x;
    SetFacingRight(isFacingRight);
    if (isFacingRight == wasFacingRight) return;
    m_TouchDistance.x = -m_TouchDistance.x; // keeps the grip under the finger
    // Moves once more so that the changed distance counts at once and not only with the next
    // movement of the finger.
    Move(evt.WorldPoint());
}

void CustomActivityShower::SetFacingRight(bool isRight) {
    Owner().SetLocalScale({isRight ? -1 : 1, 1, 1});
    // Computed from the configured offset and not from the current one, so repeated calls for the
    // same side change nothing. A configured x of 2 becomes -2 on the right and 2 again on the
    // left.
    m_DropPositionOffset = {isRight ? -m_ConfiguredOffset.x : m_ConfiguredOffset.x, m_ConfiguredOffset.y, 0};
}

void CustomActivityShower::Move(Vector3 position) {
    WaterTool::Move(position);
    const Vector3 current = Owner().Position();
    Owner().SetPosition({current.x, current.y, TOUCH_DRAG_DEPTH});
}

void CustomActivityShower::OnTouchEnded(const TouchEvent& evt) {
    WaterTool::OnTouchEnded(evt);
    MoveBackToStartPosition();
}

void CustomActivityShower::MoveBackToStartPosition() {
    SetFacingRight(false); // as in its holder
    MoveToStart();
}

} // namespace Plumo
