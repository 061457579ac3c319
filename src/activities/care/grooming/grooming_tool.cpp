/*
 * Lets the player drag a tool over a character and leaves drops on the body while it is held. A
 * touch fixes the tool's offset from the finger and starts a countdown; OnFrame runs it down and
 * calls the virtual AddDrop, which soap and water extend to work on nearby dirt. The tool observes
 * its drops: a removed one waits in m_EndingDrops until it reports its end, and OnNotify then
 * destroys it. The touch area at the end of the file passes the touches of one finger at a time on
 * to a tool.
 */
#include "activities/care/grooming/grooming_tool.h"

#include "core/time/pause_manager.h"
#include "engine/animation/tween.h"
#include "engine/graphics/collider.h"
#include "engine/host/input.h"
#include "engine/objects/clock.h"
#include "engine/objects/random.h"
#include "engine/objects/resources.h"
#include "engine/objects/scenes.h"
#include "presentation/animation/cycle_animation.h"
#include "services/configuration/tunables.h"

#include <algorithm>

namespace Plumo {

using engine::Collider;
using engine::SceneObject;
using engine::Vector2;
using engine::Vector3;

REGISTER_TYPE(GroomingActivityTool)
REGISTER_TYPE(GroomingActivityShampoo)
REGISTER_TYPE(GroomingActivityShower)
REGISTER_TYPE(GroomingActivityHairdryer)
REGISTER_TYPE(GroomingToolBounds)

void GroomingActivityTool::Describe(engine::Type<GroomingActivityTool>& type) {
    using Tool = GroomingActivityTool;
    type.Inherits<SubjectObserver>();
    type.Field("m_SnapAnchor", &Tool::m_SnapAnchor);
    type.Field("m_TouchPriority", &Tool::m_TouchPriority);
    type.Field("m_DropLocalDepth", &Tool::m_DropLocalDepth);
    type.Field("m_BubblePrefabPath", &Tool::m_BubblePrefabPath);
    type.Field("m_NbBubblesOnHit", &Tool::m_NbBubblesOnHit);
    type.Field("m_MaxNbBubbles", &Tool::m_MaxNbBubbles);
    type.Field("m_BubblePositionRadius", &Tool::m_BubblePositionRadius);
    type.Field("m_BubbleMinDistance", &Tool::m_BubbleMinDistance);
    type.Field("m_AddingDropDelay", &Tool::m_AddingDropDelay);
    type.Field("m_DropPositionOffset", &Tool::m_DropPositionOffset);
    type.Field("m_ZoneWithoutBubble", &Tool::m_ZoneWithoutBubble);
}

void GroomingActivityTool::OnCreate() {
    CreateTouchComponent();
    // MoveToStart brings the tool back to the place it had at creation.
    m_InitialPosition = Owner().Position();
}

void GroomingActivityTool::CreateTouchComponent() {
    RegisterTouches(m_TouchableComponent, *this, m_TouchPriority, {.Multiple = m_HandleMultipleTouch});
    m_TouchableComponent->m_HasSingleHolder = true;
}

void GroomingActivityTool::OnDestroy() {
    // Drops that are still playing their end belong to the tool as well. Each is unregistered
    // before it is destroyed, so it can't notify a tool that is going away.
    for (const auto* drops : {&m_Drops, &m_EndingDrops})
        for (const auto& drop : *drops) {
            if (!drop) continue;
            drop->UnregisterObserver(this);
            engine::Destroy(&drop->Owner());
        }
    m_Drops.clear();
    m_EndingDrops.clear();
    SubjectObserver::OnDestroy();
}

// --- Touches

bool GroomingActivityTool::OnTouchBegan(const TouchEvent& evt) {
    // The mode is tested here and not in OnToolTouchBegin, so GroomingToolBounds, which calls the
    // latter directly, bypasses this test.
    return m_CurrentMode == GroomingActivityController::eMode::FREE && OnToolTouchBegin(evt);
}

bool GroomingActivityTool::OnToolTouchBegin(const TouchEvent& evt) {
    engine::Tweens::Kill(&Owner()); // a running tween would move it away from the finger
    m_IsTouched = true;
    m_CurrentDropDelay = GetAddingDropDelay();
    const auto* collider = FindComponent<Collider>();
    // The offset keeps the snap anchor, or else the collider's centre, under the finger. With the
    // tool at x = 5 and its anchor at x = 3 the offset is 2, so a touch at x = 10 moves the tool
    // to 12 and the anchor to 10.
    if (m_SnapAnchor)
        m_TouchDistance = Owner().Position() - m_SnapAnchor->Position();
    else
        m_TouchDistance = collider ? Owner().Position() - collider->WorldBounds().Center() : Vector3(0);
    m_TouchDistance.z = 0;
    Move(evt.WorldPoint());
    NotifyObservers(eTouch::TouchBegan);
    return true;
}

void GroomingActivityTool::OnTouchMoved(const TouchEvent& evt) { Move(evt.WorldPoint()); }

void GroomingActivityTool::OnTouchEnded(const TouchEvent&) {
    m_IsTouched = false;
    // Zero halts the countdown in OnFrame until the next touch sets a new delay.
    m_CurrentDropDelay = 0;
    NotifyObservers(eTouch::TouchEnded);
}

// The offset that moves a range inside another one. When it doesn't fit, `prefersHigh` chooses the edge that stays inside.
static float ClampOffset(float low, float high, float min, float max, bool prefersHigh) {
    // For 8 to 12 within 0 to 10, down is -2 and up is 0, so both preferences give -2. The range
    // -1 to 12 doesn't fit: down is -2 and up is 1, so prefersHigh gives -3 to 10, and otherwise
    // the result is 0 to 13.
    const float down = max < high ? max - high : 0, up = min > low ? min - low : 0;
    return prefersHigh ? (down != 0 ? down : up) : (up != 0 ? up : down);
}

void GroomingActivityTool::Move(Vector3 position) {
    const Vector3 now = Owner().Position();
    Vector3 target(position.x + m_TouchDistance.x, position.y + m_TouchDistance.y, now.z);
    const auto* collider = FindComponent<Collider>();
    if (m_Limits && collider) {
        const engine::Bounds& limits = m_Limits->WorldBounds();
        // The bounds belong to the present position, so they are shifted by the planned movement
        // to test where the collider would end up.
        const Vector3 low = collider->WorldBounds().Min + target - now,
                      high = collider->WorldBounds().Max + target - now;
        // A tool larger than its limits keeps its Max.x edge inside horizontally and its Min.y
        // edge inside vertically.
        target.x += ClampOffset(low.x, high.x, limits.Min.x, limits.Max.x, true);
        target.y += ClampOffset(low.y, high.y, limits.Min.y, limits.Max.y, false);
    }
    Owner().SetPosition(target);
}

void GroomingActivityTool::MoveToStart(engine::Callback<> arrived) {
    // An earlier tween on the tool must not compete with the way back.
    engine::Tweens::Kill(&Owner());
    const float speed = GameConstants::Get(GameConstants::ITEM_MOVE_BACK_SPEED);
    engine::Tweens::Move(Owner(), m_InitialPosition, engine::PerSecond(speed))
        .Ease(engine::eEase::OUT_QUAD)
        .OnComplete(arrived);
}

bool GroomingActivityTool::IsUsable() const {
    const auto* collider = FindComponent<Collider>();
    return collider && collider->IsEnabled();
}

void GroomingActivityTool::SetUsable(bool usable) {
    // Touches are cancelled while the collider is still enabled, so a tool that is being held is
    // let go before it becomes unusable. The collider's enabled flag is the only record of this
    // state, and IsUsable reads it back.
    if (!usable && m_TouchableComponent) m_TouchableComponent->getTouchHandler().CancelAllTouches();
    if (auto* collider = FindComponent<Collider>()) collider->SetEnabled(usable);
}

// --- Drops

void GroomingActivityTool::OnFrame() {
    if (!m_IsTouched || m_CurrentDropDelay <= 0 || PauseManager::Instance().IsPaused()) return;
    // With a delay of 0.25 and frames of 0.1, the drop is due on the third frame. The excess of
    // 0.05 isn't carried over to the next delay.
    m_CurrentDropDelay -= engine::Clock::Delta();
    if (m_CurrentDropDelay > 0) return;
    // A try that returns no drop, for instance because the finger is beside the body, waits only
    // for NEXT_FRAME and not for the full delay.
    m_CurrentDropDelay = AddDrop() ? GetAddingDropDelay() : NEXT_FRAME;
}

bool GroomingActivityTool::IsInCharacterCollider(Vector3 position, SceneObject*& part) const {
    // An active zone that contains the point rules it out even when a body part lies there.
    // Inactive zones are ignored.
    const bool isLeftOut = std::ranges::any_of(m_ZoneWithoutBubble, [&](const auto& zone) {
        return zone && zone->Owner().IsActive() && zone->Contains(Vector2(position));
    });
    part = m_DirtController && !isLeftOut ? m_DirtController->GetHitCharacterPart(position) : nullptr;
    return part != nullptr;
}

bool GroomingActivityTool::IsNewDropFarEnough(float minDistance, Vector3 position) const {
    // Drops that are already ending are not in m_Drops, so they don't keep new ones away.
    return std::ranges::none_of(m_Drops, [&](const auto& drop) {
        return drop && glm::distance(drop->Owner().Position(), position) < minDistance;
    });
}

BaseAnimation* GroomingActivityTool::AddDrop() {
    if (!m_DirtController) return nullptr;
    const Vector2 direction(engine::Random::Float(-1, 1), engine::Random::Float(-1, 1));
    const float distance = engine::Random::Float(0, m_BubblePositionRadius), length = glm::length(direction);
    Vector3 position = DropCenter();
    // Scales the random direction to the chosen distance: (0.3, 0.4) has length 0.5, so a distance
    // of 2 gives the offset (1.2, 1.6). A zero direction can't be scaled and leaves the drop at
    // the centre.
    if (length > 0) position += Vector3(direction * (distance / length), 0);
    position.z = m_DirtController->Owner().Position().z;

    SceneObject* part = nullptr;
    if (!IsInCharacterCollider(position, part) || !IsNewDropFarEnough(m_BubbleMinDistance, position))
        return nullptr;
    const auto original = engine::Resources::Load<engine::Template>(m_BubblePrefabPath);
    if (!original) return nullptr;
    // The drop becomes a child of the body part that was hit, so it follows that part's movements.
    SceneObject& object = engine::Instantiate(*original, part);
    object.SetPosition(position);
    const Vector3 local = object.LocalPosition();
    // Only the depth is replaced, and it has to come after SetPosition, which would overwrite it.
    object.SetLocalPosition({local.x, local.y, m_DropLocalDepth});

    auto* drop = object.FindComponent<BaseAnimation>();
    if (!drop) {
        engine::Destroy(&object);
        return nullptr;
    }
    drop->RegisterObserver(this);
    drop->Play();
    // Room is made before the new drop joins the list, so the random choice can't fall on the new
    // one. With a maximum of 5 and 5 drops present, one starts to end and the list is back at 5. A
    // maximum below 1 counts as 1.
    if (int(m_Drops.size()) >= std::max(1, m_MaxNbBubbles)) RemoveOldDrop();
    m_Drops.emplace_back(drop);
    return drop;
}

void GroomingActivityTool::RemoveOldDrop(BaseAnimation* drop) {
    // A drop that is already ending is no longer in m_Drops, so it isn't stopped twice.
    if (std::erase(m_Drops, drop) == 0 || !drop) return;
    // The drop must be in this list before Stop, because OnNotify may run inside that call and has
    // to find the entry to erase it.
    m_EndingDrops.emplace_back(drop);
    drop->Stop(); // may end it at once
}

void GroomingActivityTool::RemoveOldDrop() {
    if (!m_Drops.empty()) RemoveOldDrop(engine::Random::Pick(m_Drops).Get());
}

void GroomingActivityTool::StopAllDrops() {
    // RemoveOldDrop erases from m_Drops, so the loop needs its own copy. The test for null skips
    // drops that were destroyed along the way.
    const auto drops = m_Drops; // the end of one may end others
    for (size_t i = drops.size(); i-- > 0;)
        if (drops[i]) RemoveOldDrop(drops[i].Get());
}

void GroomingActivityTool::OnNotify(ISubject* subject, const engine::Value& args) {
    SubjectObserver::OnNotify(subject, args);
    auto* drop = dynamic_cast<BaseAnimation*>(subject);
    // Water drops report their end without an argument, and cycle animations with END_COMPLETED.
    // Other states, such as a finished intro, leave the drop alive.
    if (!drop || !(args.IsNull() || args.Is(CycleAnimation::eState::END_COMPLETED))) return;
    drop->UnregisterObserver(this);
    // Both lists are searched, since a drop ended by wind or foam was never moved to
    // m_EndingDrops.
    std::erase(m_Drops, drop);
    std::erase(m_EndingDrops, drop);
    engine::Destroy(&drop->Owner());
    NotifyObservers();
}

// A drop affects the dirt within the radius of its capsule.
BaseAnimation* GroomingActivityTool::AddDropsAndApply(bool isSoaped,
                                                      void (GroomingActivityDirt::*apply)(BaseAnimation*)) {
    BaseAnimation* drop = nullptr;
    for (int i = 0; i < m_NbBubblesOnHit; ++i) {
        // The qualified name is essential: the overrides of AddDrop call this method, so a virtual
        // call would recurse without end.
        drop = GroomingActivityTool::AddDrop();
        const auto* capsule = drop ? drop->FindComponent<engine::CapsuleCollider>() : nullptr;
        // A drop without a capsule stays on the body but has no effect on dirt.
        if (!capsule || !m_DirtController) continue;
        const Vector3 position = drop->Owner().Position();
        for (auto* dirt : m_DirtController->FindDirt(position, capsule->Radius(), isSoaped, false, false))
            (dirt->*apply)(drop);
    }
    // The result is that of the last try, and it decides which delay OnFrame sets next.
    return drop;
}

// --- Soap

void GroomingActivityShampoo::Describe(engine::Type<GroomingActivityShampoo>& type) {
    type.Inherits<GroomingActivityTool>();
    type.Field("m_ShampooAnimations", &GroomingActivityShampoo::m_ShampooAnimations);
}

bool GroomingActivityShampoo::OnToolTouchBegin(const TouchEvent& evt) {
    // The base method returns true in every case, so its result needs no test.
    GroomingActivityTool::OnToolTouchBegin(evt);
    for (const auto& animation : m_ShampooAnimations)
        if (animation) animation->Play();
    return true;
}

void GroomingActivityShampoo::OnTouchEnded(const TouchEvent& evt) {
    GroomingActivityTool::OnTouchEnded(evt);
    for (const auto& animation : m_ShampooAnimations)
        if (animation) animation->Stop();
}

BaseAnimation* GroomingActivityShampoo::AddDrop() {
    // Selects dirt that hasn't been soaped yet. The parameter type of AddDropsAndApply picks the
    // overload of Soap that takes the bubble.
    return AddDropsAndApply(false, &GroomingActivityDirt::Soap);
}

// --- Water

void GroomingActivityShower::Describe(engine::Type<GroomingActivityShower>& type) {
    type.Inherits<GroomingActivityTool>();
    type.Field("m_Water", &GroomingActivityShower::m_Water);
    type.Field("m_Foam", &GroomingActivityShower::m_Foam);
}

static void Run(const engine::Ref<CycleAnimation>& animation) {
    if (!animation) return;
    // Hide switches the object off, so it has to be active again before it plays.
    animation->Owner().SetActive(true);
    animation->Play();
}

static void Hide(const engine::Ref<CycleAnimation>& animation) {
    if (animation) animation->Owner().SetActive(false);
}

// A hidden animation has already ended.
static void End(const engine::Ref<CycleAnimation>& animation) {
    if (animation && animation->Owner().IsActive()) animation->Stop();
}

void GroomingActivityShower::OnCreate() {
    GroomingActivityTool::OnCreate();
    Hide(m_Water);
    Hide(m_Foam);
    // The states that the water reports drive the foam through OnNotify.
    if (m_Water) m_Water->RegisterObserver(this);
}

bool GroomingActivityShower::OnToolTouchBegin(const TouchEvent& evt) {
    GroomingActivityTool::OnToolTouchBegin(evt);
    Run(m_Water);
    return true;
}

void GroomingActivityShower::OnTouchEnded(const TouchEvent& evt) {
    GroomingActivityTool::OnTouchEnded(evt);
    // Only the water is ended here. The foam goes on until the water reports END_COMPLETED.
    End(m_Water);
}

void GroomingActivityShower::PlayFoam() { Run(m_Foam); }
void GroomingActivityShower::StopFoam() { End(m_Foam); }

void GroomingActivityShower::OnNotify(ISubject* subject, const engine::Value& args) {
    // Neither the foam nor the water may reach the base handler, which would destroy an animation
    // that reports END_COMPLETED as if it were a drop.
    if (subject == static_cast<ISubject*>(m_Foam.Get())) return;
    if (subject != static_cast<ISubject*>(m_Water.Get()))
        return GroomingActivityTool::OnNotify(subject, args);
    if (args.Is(CycleAnimation::eState::INTRO_COMPLETED)) OnWaterIntroCompleted();
    if (args.Is(CycleAnimation::eState::EVENT_REACHED)) OnWaterIntroEventReached();
    if (args.Is(CycleAnimation::eState::END_COMPLETED)) StopFoam();
}

BaseAnimation* GroomingActivityShower::AddDrop() {
    // Selects dirt that is soaped but not yet showered, so water has no effect on unsoaped pieces.
    return AddDropsAndApply(true, &GroomingActivityDirt::Shower);
}

// --- Wind

void GroomingActivityHairdryer::Describe(engine::Type<GroomingActivityHairdryer>& type) {
    type.Inherits<GroomingActivityTool>();
    type.Field("m_Wind", &GroomingActivityHairdryer::m_Wind);
}

void GroomingActivityHairdryer::OnCreate() {
    GroomingActivityTool::OnCreate();
    Hide(m_Wind);
}

bool GroomingActivityHairdryer::OnTouchBegan(const TouchEvent& evt) {
    // The wind starts only if the tool accepts the touch, which requires FREE mode.
    if (!GroomingActivityTool::OnTouchBegan(evt)) return false;
    Run(m_Wind);
    return true;
}

void GroomingActivityHairdryer::OnTouchEnded(const TouchEvent& evt) {
    GroomingActivityTool::OnTouchEnded(evt);
    End(m_Wind);
}

// --- The touch area

void GroomingToolBounds::Describe(engine::Type<GroomingToolBounds>& type) {
    type.Inherits<Subject>();
    type.Field("m_GroomingTool", &GroomingToolBounds::m_GroomingTool);
    type.Field("m_SwallowTouches", &GroomingToolBounds::m_SwallowTouches);
}

void GroomingToolBounds::RegisterTouchComponent() {
    // Repeated calls must not register the area a second time.
    if (m_TouchComponent) return;
    RegisterTouches(m_TouchComponent, *this, TouchHandler::Priority::Interface6,
                    {.Swallows = m_SwallowTouches, .Multiple = true});
}

void GroomingToolBounds::TakeTool(const TouchEvent& evt) {
    // The tool stays with its finger while it is touched, until HasRested becomes true for that
    // finger. Another finger may then take it even though no end of the touch was received.
    const bool isInUse = m_GroomingTool->IsTouched() && !engine::Input::HasRested(m_Finger);
    if (isInUse || engine::Input::HasRested(evt.fingerId)) return;
    m_Finger = evt.fingerId;
    m_GroomingTool->OnToolTouchBegin(evt);
}

bool GroomingToolBounds::OnTouchBegan(const TouchEvent& evt) {
    if (!m_GroomingTool) return false;
    TakeTool(evt);
    // True even if another finger holds the tool, because OnTouchMoved lets this one take over
    // later.
    return true;
}

void GroomingToolBounds::OnTouchMoved(const TouchEvent& evt) {
    if (!m_GroomingTool) return;
    // A finger that was refused at first tries again with each move. If finger 1 lets go while
    // finger 2 is down, the next move of finger 2 picks up the tool.
    TakeTool(evt);
    if (evt.fingerId != m_Finger) return;
    m_GroomingTool->OnTouchMoved(evt);
    NotifyObservers(GroomingActivityTool::eTouch::TouchMoved);
}

void GroomingToolBounds::OnTouchEnded(const TouchEvent& evt) {
    // The end of a finger that doesn't hold the tool must not release it. m_Finger keeps its value
    // afterwards, and the tool counts as free because IsTouched is false.
    if (!m_GroomingTool || evt.fingerId != m_Finger) return;
    m_GroomingTool->OnTouchEnded(evt);
    NotifyObservers(GroomingActivityTool::eTouch::TouchEnded);
}

} // namespace Plumo
