#pragma once
// The tools that a child drags over a character. While a tool is held it leaves drops on the body around it, and each new drop
// affects the dirt within its radius.
//
// Observers are notified of eTouch::TouchBegan and TouchEnded, and without an argument whenever a drop has been removed.
#include "activities/care/grooming/grooming_controller.h"
#include "presentation/touch/touch_components.h"

#include <memory>

namespace engine {
class Collider2D;
}

namespace Plumo {

class CycleAnimation;

class GroomingActivityTool : public SubjectObserver, public ITouchable {
public:
    using eTouch = TouchableComponent::TouchableComponentState;
    static constexpr int MAXIMUM_NB_BUBBLES = 400;
    static constexpr float BUBBLE_POSITION_RADIUS = 25, MIN_BUBBLES_DISTANCE = 5;

    static void Describe(engine::Type<GroomingActivityTool>& type);

    void SetDirtController(GroomingActivityDirtController* dirt) { m_DirtController = dirt; }
    // The tool's collider stays inside.
    void SetLimits(const engine::Ref<engine::Collider>& limits) { m_Limits = limits; }
    void SetMode(GroomingActivityController::eMode mode) { m_CurrentMode = mode; }
    void SetBubblePrefabPath(std::string path) { m_BubblePrefabPath = std::move(path); }
    size_t ActiveNbDrops() const { return m_Drops.size(); }
    size_t NbDrops() const { return m_Drops.size() + m_EndingDrops.size(); } // with those that play their end
    bool IsTouched() const { return m_IsTouched; }
    bool IsUsable() const; // the activity has enabled it
    // Its drops appear around this point.
    engine::Vector3 DropCenter() const { return Owner().Position() + m_DropPositionOffset; }

    void RemoveOldDrop(BaseAnimation* drop); // it plays its end
    void RemoveOldDrop();                    // any
    void StopAllDrops();

    // --- Touches
    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchMoved(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;
    virtual bool OnToolTouchBegin(const TouchEvent& evt);

    void OnCreate() override;
    void OnFrame() override;
    void OnDestroy() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;

protected:
    // A delay that is over by the next frame.
    static constexpr float NEXT_FRAME = 1e-6f;

    virtual void CreateTouchComponent();
    virtual void Move(engine::Vector3 position);
    virtual BaseAnimation* AddDrop(); // one try; null when it would be too close to others or beside the body
    // Tries m_NbBubblesOnHit times to add a drop. Each new drop affects the dirt within its radius that is soaped, or that
    // isn't. Returns the drop of the last try.
    BaseAnimation* AddDropsAndApply(bool isSoaped, void (GroomingActivityDirt::*apply)(BaseAnimation*));
    // Whether a drop can be there, and on which part of the body.
    bool IsInCharacterCollider(engine::Vector3 position, engine::SceneObject*& part) const;
    virtual float GetAddingDropDelay() const {
        return m_AddingDropDelay > 0 ? m_AddingDropDelay : NEXT_FRAME;
    }
    bool IsNewDropFarEnough(float minDistance, engine::Vector3 position) const;

    // --- For the game's own tools
    void MoveToStart(engine::Callback<> arrived = nullptr); // replaces a running movement
    void SetUsable(bool usable);                            // false also cancels its touches

    engine::Ref<engine::SceneObject> m_SnapAnchor; // the point that the finger holds; may be missing
    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Interface6;
    bool m_HandleMultipleTouch = false; // accepts a touch while other fingers are down
    float m_DropLocalDepth = -1;
    std::string m_BubblePrefabPath;
    int m_NbBubblesOnHit = 2; // tries at a time
    int m_MaxNbBubbles = MAXIMUM_NB_BUBBLES;
    float m_BubblePositionRadius = BUBBLE_POSITION_RADIUS;
    float m_BubbleMinDistance = MIN_BUBBLES_DISTANCE;
    float m_AddingDropDelay = 0; // 0: every frame
    engine::Vector3 m_DropPositionOffset{0};
    std::vector<engine::Ref<engine::Collider2D>> m_ZoneWithoutBubble; // eyes, for example

    engine::Ref<GroomingActivityDirtController> m_DirtController;
    std::unique_ptr<TouchableComponent> m_TouchableComponent;
    engine::Vector3 m_TouchDistance{0};   // from the finger to the tool
    engine::Vector3 m_InitialPosition{0}; // where it moves back to

private:
    bool m_IsTouched = false;
    float m_CurrentDropDelay = 0;
    engine::Ref<engine::Collider> m_Limits;
    std::vector<engine::Ref<BaseAnimation>> m_Drops, m_EndingDrops;
    GroomingActivityController::eMode m_CurrentMode = GroomingActivityController::eMode::FREE;
};

// The tools of one type below an object; registers the observer with each.
template <class Tool>
std::vector<engine::Ref<Tool>> FindAndObserveTools(const engine::SceneObject& root, IObserver& observer) {
    std::vector<engine::Ref<Tool>> tools;
    for (Tool* tool : root.FindAllInChildren<Tool>(true)) {
        tool->RegisterObserver(&observer);
        tools.emplace_back(tool);
    }
    return tools;
}

// Leaves soap bubbles.
class GroomingActivityShampoo : public GroomingActivityTool {
public:
    static void Describe(engine::Type<GroomingActivityShampoo>& type);
    bool OnToolTouchBegin(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;

protected:
    BaseAnimation* AddDrop() override;

private:
    std::vector<engine::Ref<CycleAnimation>> m_ShampooAnimations; // run while it is held
};

// Runs water and leaves drops. Foam appears where the water lands.
class GroomingActivityShower : public GroomingActivityTool {
public:
    static void Describe(engine::Type<GroomingActivityShower>& type);
    void OnCreate() override;
    bool OnToolTouchBegin(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;

protected:
    BaseAnimation* AddDrop() override;
    virtual void OnWaterIntroCompleted() { PlayFoam(); }
    virtual void OnWaterIntroEventReached() {}
    virtual void PlayFoam();
    virtual void StopFoam();
    const CycleAnimation* Foam() const { return m_Foam.Get(); }

private:
    engine::Ref<CycleAnimation> m_Water, m_Foam;
};

// Blows a wind, whose collider dries what it meets.
class GroomingActivityHairdryer : public GroomingActivityTool {
public:
    static void Describe(engine::Type<GroomingActivityHairdryer>& type);
    void OnCreate() override;
    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;
    const CycleAnimation* Wind() const { return m_Wind.Get(); }

private:
    engine::Ref<CycleAnimation> m_Wind;
};

// A touch area that drives the current tool. The tool follows the finger that moves; a resting thumb neither picks it up
// nor keeps it.
class GroomingToolBounds : public Subject, public ITouchable {
public:
    static void Describe(engine::Type<GroomingToolBounds>& type);
    GroomingActivityTool* GroomingTool() const { return m_GroomingTool.Get(); }
    void SetGroomingTool(GroomingActivityTool* tool) { m_GroomingTool = tool; }
    void RegisterTouchComponent();
    void UnregisterTouchComponent() { m_TouchComponent.reset(); }

    void OnCreate() override { RegisterTouchComponent(); }
    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchMoved(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;

private:
    void TakeTool(const TouchEvent& evt);

    std::unique_ptr<TouchableComponent> m_TouchComponent;
    engine::Ref<GroomingActivityTool> m_GroomingTool;
    int m_Finger = -1; // the one that the tool follows
    bool m_SwallowTouches = true;
};

} // namespace Plumo
