#pragma once
// The entry point of all touches. Once a frame it reads the device's fingers. A finger that begins is offered
// to the handlers whose colliders lie under it, by priority, then from near to far, until one that swallows
// touches claims it. Later events of that finger go only to the handlers that claimed it, the latest claim
// first.
//
// A handler belongs to one object, and its colliders are those of that object. Callbacks may register,
// unregister, cancel and destroy handlers, and switch input off.
#include "core/patterns/singleton.h"
#include "engine/objects/event.h"
#include "presentation/touch/touch_handler.h"

#include <functional>
#include <map>
#include <unordered_map>
#include <vector>

namespace engine {
class Camera;
}

namespace Plumo {

// A collider under a finger.
struct sTouchHit {
    engine::Ref<engine::SceneObject> m_ColliderTransform;
    float m_Distance = 0; // from the camera's plane
    int m_FingerId = 0;
    TouchHandler::Priority m_TouchPriority = TouchHandler::DEFAULT_PRIORITY;

    int CompareTo(const sTouchHit& other) const; // by priority, then by distance
    std::string ToString() const;
};

// May put the hits of an event into another order, or drop some.
class ITouchManagerSorter {
public:
    virtual ~ITouchManagerSorter() = default;
    virtual std::vector<sTouchHit> SortTouchHitsToBeProcessed(std::vector<sTouchHit> hits) = 0;
};

class TouchManager : public SingletonComponent<TouchManager> {
public:
    static void Describe(engine::Type<TouchManager>& type);

    // Raised before the handlers get the event.
    engine::Event<const TouchEvent&> OnTouchBegan, OnTouchMoved, OnTouchEnded;

    void AddTouchHandler(TouchHandler& handler);
    void RemoveTouchHandler(TouchHandler& handler);

    // Hit tests use only these cameras; a finger that lands outside all of them is ignored.
    void AddCamera(engine::Camera* camera);
    bool HasCamera(const engine::Camera* camera) const;
    void RemoveCamera(const engine::Camera* camera);

    // The switch for transitions. Switching off cancels all claimed fingers, and touches are ignored until it
    // is on again. Disabling the component instead only suspends the fingers.
    bool IsHandlingTouches() const { return m_IsHandlingTouches; }
    void SetIsHandlingTouches(bool isHandling);
    void CancelAllTouches();

    // While there are allowed handlers, only they may claim new fingers.
    void AddToAllowableTouches(TouchHandler& handler);
    void AddToAllowableTouches(const std::vector<TouchHandler*>& handlers);
    void RemoveFromAllowableTouches(const TouchHandler& handler);
    void RemoveFromAllowableTouches(const std::vector<TouchHandler*>& handlers);
    void ClearAllowableTouches() { m_AllowedTouchHandlers.clear(); }

    // What lay under the finger when it began or last moved; empty for a finger that never began.
    const std::vector<sTouchHit>& GetRaycastHitsList(int fingerId) const;
    void GetTouchHits(const TouchEvent& evt, std::vector<sTouchHit>& hits) const; // what lies there now

    bool IsAppleTV() const { return false; } // nothing here is played with a remote control

    // The handlers that have a claimed finger now.
    std::vector<TouchHandler*> ActiveTouchHandlers() const;

    int MaxTouchesCount() const { return m_MaxTouchesCount; }
    void SetMaxTouchesCount(int count) { m_MaxTouchesCount = count; }
    ITouchManagerSorter* TouchManagerSorter() const { return m_TouchManagerSorter.Get(); }
    void SetTouchManagerSorter(ITouchManagerSorter* sorter) { m_TouchManagerSorter = sorter; }

    using Modifier = std::function<TouchEvent(const TouchEvent&)>;
    void UpdateTouchInput(const Modifier& modifier = nullptr);

    void OnFrame() override { UpdateTouchInput(); }

    // Called at the end of each frame. Remembers fingers that were lifted while the manager was disabled:
    // their claims are cancelled when touches are read again.
    void RecordMissedReleases();

protected:
    void Initialize() override;
    void Clear() override;
    virtual std::vector<sTouchHit> SortTouchHitsToBeProcessed(std::vector<sTouchHit> hits);

private:
    using Handlers = std::vector<engine::Ref<TouchHandler>>;

    void HandleTouchEvent(const TouchEvent& evt);
    void DispatchBegan(const TouchEvent& evt);
    void DispatchToClaimers(const TouchEvent& evt);
    void RemoveInactiveHandlers();
    TouchHandler* FindHandler(const engine::SceneObject& owner) const;
    bool IsOnScreen(engine::Vector2 position) const;
    bool IsAllowed(const TouchHandler& handler) const;

    // All handlers, by the owner's id.
    std::unordered_map<uint64_t, engine::Ref<TouchHandler>> m_OwnerTouchHandlerMap;
    Handlers m_ActiveTouchHandlers; // those with a claimed finger, in the order of their first claim
    Handlers m_AllowedTouchHandlers;
    std::map<int, std::vector<sTouchHit>> m_PreviousTouchHits; // by finger
    std::vector<engine::Ref<engine::Camera>> m_Cameras;
    std::vector<int> m_MissedReleases;
    engine::Ref<ITouchManagerSorter> m_TouchManagerSorter;
    uint64_t m_Registrations = 0;
    int m_MaxTouchesCount = 5;
    bool m_IsHandlingTouches = true;
};

} // namespace Plumo
