/*
 * Finds the handlers under each finger and delivers its events to them. A begin is tested against
 * the colliders that the cameras see, and the hits are offered in order of priority and distance
 * until a claiming handler swallows the finger. Later events go to the handlers that claimed it,
 * which are kept in the active list. Callbacks may unregister handlers, clear the manager or
 * switch input off, so the loops copy their lists or check again after a call. Releases that were
 * not delivered are noted at the end of the frame and cancelled at the next update.
 */
#include "presentation/touch/touch_manager.h"

#include "core/texts/dorizuv.h"
#include "core/texts/text.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/collider.h"
#include "engine/graphics/render_texture.h"
#include "engine/host/device.h"
#include "engine/host/input.h"
#include "engine/objects/runtime.h"
#include "platform/utils.h"

#include <algorithm>

namespace Plumo {

REGISTER_TYPE(TouchManager)

engine::Vector3 TouchEvent::WorldPoint() const {
    return engine::Camera::Main()->ScreenToWorld({position, 0});
}

void TouchManager::Describe(engine::Type<TouchManager>& type) {
    type.Inherits<SubjectObserver>();
    type.Order(-1000); // before other components, so that they react to touches in the same frame
    type.Field("m_Cameras", &TouchManager::m_Cameras);
}

static void RecordMissedReleases() {
    if (!TouchManager::IsInstanceNull()) TouchManager::Instance().RecordMissedReleases();
}
FRAME_HOOK(END, RecordMissedReleases)

// --- Hits

int sTouchHit::CompareTo(const sTouchHit& other) const {
    // Priority outweighs distance: a hit at Interface1 and distance 9 comes before one at Low and
    // distance 1.
    if (m_TouchPriority != other.m_TouchPriority) return m_TouchPriority < other.m_TouchPriority ? -1 : 1;
    if (m_Distance != other.m_Distance) return m_Distance < other.m_Distance ? -1 : 1;
    return 0;
}

std::string sTouchHit::ToString() const {
    return "[sTouchHit: CT=" + (m_ColliderTransform ? m_ColliderTransform->Name() : "null") +
           ", D=" + GeneralText(m_Distance) + ", FId=" + std::to_string(m_FingerId) + "]";
}

// A camera that draws into a texture is touched as if the texture filled the screen.
static engine::Ray TextureRay(const engine::Camera& camera, engine::Vector2 position) {
    const float width = float(engine::Screen::Width()), height = float(engine::Screen::Height());
    // Maps the screen to the camera's view, centred on 0. With size 5 on a 200 x 100 screen, the
    // pixel (150, 50) gives u = 0.25 and v = 0, so local x is 0.25 * 2 * 5 * 2 = 5, halfway to the
    // right edge at 10.
    const float u = position.x / width - 0.5f, v = position.y / height - 0.5f;
    const engine::Vector3 local(u * 2 * camera.Size() * width / height, v * 2 * camera.Size(), 0);
    return {camera.Owner().ToWorld(local), camera.Forward()};
}

// Merges the hits of all active cameras into one sorted list. An object that two cameras see can
// be listed twice.
void TouchManager::GetTouchHits(const TouchEvent& evt, std::vector<sTouchHit>& hits) const {
    hits.clear();
    const auto add = [&](const engine::Collider& collider, float distance) {
        engine::SceneObject& object = collider.Owner();
        // A collider whose object has no registered handler is left out, so it doesn't keep
        // touches from what lies behind it.
        const TouchHandler* handler = FindHandler(object);
        if (!handler) return;
        const sTouchHit hit{&object, distance, evt.fingerId, handler->m_Priority};
        const auto isEarlier = [](const sTouchHit& a, const sTouchHit& b) { return a.CompareTo(b) < 0; };
        // Inserting after equal hits keeps ties in the order in which they were found.
        hits.insert(std::upper_bound(hits.begin(), hits.end(), hit, isEarlier), hit);
    };
    for (const auto& reference : m_Cameras) {
        const engine::Camera* camera = reference.Get();
        if (!camera || !camera->Owner().IsActive()) continue;
        if (camera->Target()) {
            // For a camera with a target, the ray is built from its orthographic size, ignores its
            // layers and tests no 2D colliders.
            if (!camera->IsOrthographic()) continue;
            const engine::Ray ray = TextureRay(*camera, evt.position);
            for (const auto& hit : engine::Colliders::RayCast(ray)) add(*hit.Target, hit.Distance);
            continue;
        }
        const engine::LayerMask layers = camera->Layers();
        const engine::Ray ray = camera->ScreenRay(evt.position);
        for (const auto& hit : engine::Colliders::RayCast(ray, layers)) add(*hit.Target, hit.Distance);
        const engine::Vector2 point(camera->ScreenToWorld({evt.position, 0}));
        // A 2D collider has no ray distance, so its z relative to the camera stands in: an object
        // at z = 2 seen from z = -10 gets 12.
        const float plane = camera->Owner().Position().z;
        for (const engine::Collider2D* collider : engine::Colliders::FindAtPoint(point, layers))
            add(*collider, collider->Owner().Position().z - plane);
    }
}

// Lifting a finger leaves its list in place, which lets end callbacks still ask IsOver. The next
// begin of the same id, or a move delivered to a claimer, overwrites it.
const std::vector<sTouchHit>& TouchManager::GetRaycastHitsList(int fingerId) const {
    static const std::vector<sTouchHit> NONE;
    const auto found = m_PreviousTouchHits.find(fingerId);
    return found == m_PreviousTouchHits.end() ? NONE : found->second;
}

std::vector<sTouchHit> TouchManager::SortTouchHitsToBeProcessed(std::vector<sTouchHit> hits) {
    // The sorter is optional; without one, the order by priority and distance stands.
    return m_TouchManagerSorter ? m_TouchManagerSorter->SortTouchHitsToBeProcessed(std::move(hits)) : hits;
}

// --- Registration of handlers

TouchHandler* TouchManager::FindHandler(const engine::SceneObject& owner) const {
    // An entry whose handler, delegate or owner is gone counts as missing, so that a new handler
    // can take over its key.
    const auto found = m_OwnerTouchHandlerMap.find(owner.Id());
    TouchHandler* handler = found == m_OwnerTouchHandlerMap.end() ? nullptr : found->second.Get();
    return handler && handler->m_delegate && handler->m_delegate->Owner() ? handler : nullptr;
}

// An object has one handler at a time. Replacing a component works because deleting the old one
// unregisters it at once, before the new one is added.
void TouchManager::AddTouchHandler(TouchHandler& handler) {
    const engine::SceneObject* owner = handler.m_delegate ? handler.m_delegate->Owner() : nullptr;
    // A nonzero m_OwnerId marks a handler as registered.
    if (!owner || handler.m_OwnerId || FindHandler(*owner)) {
        Dorizuv::LogWarningFormat(
            "TOUCHMANAGER", "The touch handler was not added on \"{0}\" because it was already registered.",
            owner ? owner->Name() : "");
        return;
    }
    handler.m_OwnerId = owner->Id();
    // Records the order of registration, which CancelAllTouches follows.
    handler.m_Registration = ++m_Registrations;
    m_OwnerTouchHandlerMap[handler.m_OwnerId] = &handler;
}

void TouchManager::RemoveTouchHandler(TouchHandler& handler) {
    if (!handler.m_OwnerId) return;
    const auto found = m_OwnerTouchHandlerMap.find(handler.m_OwnerId);
    // The entry may belong to another handler by now, which must stay registered.
    if (found != m_OwnerTouchHandlerMap.end() && found->second == &handler)
        m_OwnerTouchHandlerMap.erase(found);
    // It gets no more events. RemoveInactiveHandlers removes it from the active list later, because a caller may be
    // iterating over that.
    handler.m_OwnerId = 0;
    RemoveFromAllowableTouches(handler);
}

// Also clears the claims of unregistered handlers, so that they don't come back when a handler is registered
// again.
void TouchManager::RemoveInactiveHandlers() {
    std::erase_if(m_ActiveTouchHandlers, [](const engine::Ref<TouchHandler>& handler) {
        if (handler && !handler->m_OwnerId) handler->m_ClaimedTouches.clear();
        return !handler || handler->m_ClaimedTouches.empty();
    });
}

void TouchManager::AddToAllowableTouches(TouchHandler& handler) {
    auto& allowed = m_AllowedTouchHandlers;
    if (std::find(allowed.begin(), allowed.end(), &handler) == allowed.end()) allowed.push_back(&handler);
}
void TouchManager::AddToAllowableTouches(const std::vector<TouchHandler*>& handlers) {
    for (TouchHandler* handler : handlers) AddToAllowableTouches(*handler);
}
void TouchManager::RemoveFromAllowableTouches(const TouchHandler& handler) {
    std::erase(m_AllowedTouchHandlers, &handler);
}
void TouchManager::RemoveFromAllowableTouches(const std::vector<TouchHandler*>& handlers) {
    for (const TouchHandler* handler : handlers) RemoveFromAllowableTouches(*handler);
}
// An empty list means no restriction, so removing its last handler lets all of them receive new
// fingers again. Fingers that are already claimed aren't affected.
bool TouchManager::IsAllowed(const TouchHandler& handler) const {
    const auto& allowed = m_AllowedTouchHandlers;
    return allowed.empty() || std::find(allowed.begin(), allowed.end(), &handler) != allowed.end();
}

// Filters again, because the list may hold released or unregistered handlers until the next
// cleanup.
std::vector<TouchHandler*> TouchManager::ActiveTouchHandlers() const {
    std::vector<TouchHandler*> active;
    for (const auto& handler : m_ActiveTouchHandlers)
        if (handler && handler->m_OwnerId && !handler->m_ClaimedTouches.empty())
            active.push_back(handler.Get());
    return active;
}

void TouchManager::AddCamera(engine::Camera* camera) {
    // A camera listed twice would double its hits.
    if (camera && !HasCamera(camera)) m_Cameras.push_back(camera);
}
bool TouchManager::HasCamera(const engine::Camera* camera) const {
    return camera && std::find(m_Cameras.begin(), m_Cameras.end(), camera) != m_Cameras.end();
}
void TouchManager::RemoveCamera(const engine::Camera* camera) {
    // Also drops cameras that no longer exist.
    std::erase_if(m_Cameras, [&](const auto& known) { return !known || known == camera; });
}
bool TouchManager::IsOnScreen(engine::Vector2 position) const {
    return std::any_of(m_Cameras.begin(), m_Cameras.end(),
                       [&](const auto& camera) { return camera && camera->PixelRect().Contains(position); });
}

// --- Input

void TouchManager::SetIsHandlingTouches(bool isHandling) {
    if (isHandling == m_IsHandlingTouches) return;
    m_IsHandlingTouches = isHandling; // first: a cancelled button may switch it off too
    if (!isHandling) CancelAllTouches();
}

void TouchManager::CancelAllTouches() {
    // A copy, because callbacks may change the active list during the loop.
    Handlers handlers = m_ActiveTouchHandlers; // other handlers have no claims
    // Must come before the sort, whose comparison reads the registration of both handlers.
    std::erase_if(handlers, [](const auto& handler) { return !handler || !handler->m_OwnerId; });
    std::sort(handlers.begin(), handlers.end(),
              [](const auto& a, const auto& b) { return a->m_Registration < b->m_Registration; });
    for (const auto& handler : handlers)
        if (handler) handler->CancelAllTouches();
}

static TouchEvent ToTouchEvent(const engine::Finger& finger) {
    // The cast relies on both enums giving the same values to the same phases.
    return {finger.Id,   finger.Position, finger.Movement,
            finger.Time, finger.TapCount, TouchPhase(finger.Phase)};
}

// The modifier, if there is one, may change an event before it is dispatched.
void TouchManager::UpdateTouchInput(const Modifier& modifier) {
    if (!m_IsHandlingTouches) return;
    std::vector<int> missed;
    // Old claims are cancelled before this frame's fingers are handled. If a finger id is used
    // again, a leftover claim would make DispatchBegan skip the handler.
    missed.swap(m_MissedReleases);
    for (const int finger : missed)
        for (size_t i = 0; i < m_ActiveTouchHandlers.size(); ++i)
            if (const auto handler = m_ActiveTouchHandlers[i]) handler->CancelTouch(finger);

    const auto fingers = engine::Input::Fingers();
    // A negative limit becomes 0; cast directly, it would turn into a huge count. With a limit of
    // 2 and five fingers, the first two are handled.
    const size_t count = std::min(fingers.size(), size_t(std::max(0, m_MaxTouchesCount)));
    // The flag is checked for each finger, because a callback may switch input off halfway through
    // the frame.
    for (size_t i = 0; i < count && m_IsHandlingTouches; ++i) {
        TouchEvent evt = ToTouchEvent(fingers[i]);
        // As a cancel, the touch is never offered to a handler, so a finger that lands outside all
        // the cameras' areas claims nothing.
        if (evt.phase == TouchPhase::Began && !IsOnScreen(evt.position)) evt.phase = TouchPhase::Canceled;
        // An exception in one handler must not keep touches from the others.
        engine::CatchAndLog(Name(), [&] { HandleTouchEvent(modifier ? modifier(evt) : evt); });
    }
    RemoveInactiveHandlers();
}

// Catches fingers that left in this frame but are still claimed, for example because a callback
// threw or the finger was beyond the limit. Without this their handlers would go on holding them.
void TouchManager::RecordMissedReleases() {
    if (m_ActiveTouchHandlers.empty()) return;
    for (const engine::Finger& finger : engine::Input::Fingers()) {
        if (finger.Phase != engine::eFingerPhase::ENDED && finger.Phase != engine::eFingerPhase::CANCELED)
            continue;
        for (const auto& handler : m_ActiveTouchHandlers)
            if (handler && handler->Claims(finger.Id)) {
                m_MissedReleases.push_back(finger.Id);
                // One entry is enough, since the next update cancels the finger on every active
                // handler.
                break;
            }
    }
}

void TouchManager::HandleTouchEvent(const TouchEvent& evt) {
    switch (evt.phase) {
    case TouchPhase::Began:
        OnTouchBegan(evt);
        DispatchBegan(evt);
        break;
    case TouchPhase::Moved:
        OnTouchMoved(evt);
        DispatchToClaimers(evt);
        break;
    case TouchPhase::Ended:
        // Delivers the last movement first, so that an object is dropped where the finger was lifted.
        if (evt.deltaPosition != engine::Vector2(0)) {
            // The nested call goes one level deep, as a move causes no further events. It also
            // refreshes the hits for claimers, so end callbacks see what lies under the final
            // position.
            TouchEvent move = evt;
            move.phase = TouchPhase::Moved;
            HandleTouchEvent(move);
        }
        OnTouchEnded(evt);
        DispatchToClaimers(evt);
        break;
    case TouchPhase::Canceled: DispatchToClaimers(evt); break;
    case TouchPhase::Stationary: break;
    }
}

void TouchManager::DispatchBegan(const TouchEvent& evt) {
    auto& found = m_PreviousTouchHits[evt.fingerId];
    GetTouchHits(evt, found);
    if (found.empty()) return;
    // The loop runs over a separate sorted list, so callbacks that refresh the stored hits don't
    // disturb it.
    for (const sTouchHit& hit : SortTouchHitsToBeProcessed(found)) {
        const engine::SceneObject* object = hit.m_ColliderTransform.Get();
        // Looked up again for each hit, because an earlier handler's callback may have destroyed
        // this object or unregistered its handler.
        TouchHandler* handler = object ? FindHandler(*object) : nullptr;
        if (!handler || !IsAllowed(*handler) || handler->Claims(evt.fingerId)) continue;
        // A component may unregister or delete itself while it takes the finger. It then gets no
        // claim; its memory stays valid until the end of the frame.
        if (!handler->TouchBegan(evt) || !handler->m_OwnerId) continue;
        // Written after the callback, so a component doesn't find the new finger among its claims
        // during FingerBegin.
        handler->m_ClaimedTouches[evt.fingerId] = evt;
        auto& active = m_ActiveTouchHandlers;
        if (std::find(active.begin(), active.end(), handler) == active.end()) active.push_back(handler);
        if (!m_IsHandlingTouches)
            handler->CancelAllTouches(); // it switched input off while it took the finger
        // Reached only after a claim: a handler that refuses a finger never keeps it from the next
        // one, whatever its flag says.
        if (handler->m_swallowsTouches || !m_IsHandlingTouches) break;
    }
}

void TouchManager::DispatchToClaimers(const TouchEvent& evt) {
    // Runs backwards so that erasing the current entry doesn't skip another.
    for (size_t i = m_ActiveTouchHandlers.size(); i-- > 0;) {
        if (i >= m_ActiveTouchHandlers.size()) continue; // the manager was cleared in a callback
        // Holds its own reference, since a callback may change the list and with it the entry.
        const engine::Ref<TouchHandler> handler = m_ActiveTouchHandlers[i];
        if (!handler || !handler->m_OwnerId || !handler->Claims(evt.fingerId)) continue;
        if (evt.phase == TouchPhase::Moved) {
            GetTouchHits(evt, m_PreviousTouchHits[evt.fingerId]); // an earlier claimer may have moved things
            handler->TouchMoved(evt);
            continue;
        }
        if (evt.phase == TouchPhase::Ended)
            handler->TouchEnded(evt);
        else
            handler->TouchCanceled(evt);
        // Erased after the callback, so the component can still find the finger among its claims
        // while it handles the end.
        handler->m_ClaimedTouches.erase(evt.fingerId);
        // The index is checked again because the end callback may have shortened the list.
        if (handler->m_ClaimedTouches.empty() && i < m_ActiveTouchHandlers.size())
            m_ActiveTouchHandlers.erase(m_ActiveTouchHandlers.begin() + ptrdiff_t(i));
    }
}

// --- Lifecycle

void TouchManager::Initialize() {
    SingletonComponent::Initialize();
    // The main camera is a fallback, used when no cameras were set in the field.
    if (m_Cameras.empty()) AddCamera(engine::Camera::Main());
}

// Showing the spinner switches input off, which also cancels the fingers that are down; hiding it
// switches input on again.
static void OnSpinnerShown(bool isShown) { TouchManager::Instance().SetIsHandlingTouches(!isShown); }
static void ListenToSpinner() { Utils::SpinnerShown.Add(&OnSpinnerShown); }
LOAD_HOOK(0, ListenToSpinner)

void TouchManager::Clear() {
    SingletonComponent::Clear();
    for (const auto& [owner, handler] : m_OwnerTouchHandlerMap)
        if (handler) handler->m_OwnerId = 0; // so that the next manager can register them
    m_OwnerTouchHandlerMap.clear();
    m_ActiveTouchHandlers.clear();
}

} // namespace Plumo
