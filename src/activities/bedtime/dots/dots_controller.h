#pragma once
// Joining dots: the child drags a cursor from the last dot reached to the next one. An open line follows the cursor, and
// ends on each dot that is reached.
//
// Invariants: m_DotToRevealIndex is the number of dots reached, and so the index of the next one; only that one can be
// reached, whatever the finger crosses on its way. A released cursor goes back to the last dot reached and accepts touches
// again once it is there.
//
// The dots are listed in the scene, or copied from a layout: a template with a DotsData.
#include "activities/bedtime/dots/dot.h"
#include "activities/bedtime/dots/dot_lines.h"
#include "core/patterns/observer.h"

#include <string>
#include <vector>

namespace engine {
class BoxCollider;
class Template;
} // namespace engine

namespace Plumo {

// What the child drags. Notifies its observers of its position at every touch event.
class DotCursor : public Subject, public ITouchable {
public:
    enum class eAction { ACTION_DOWN, ACTION_UP, ACTION_MOVE };

    static void Describe(engine::Type<DotCursor>& type);

    bool IsActive() const { return m_IsActive; }
    eAction CursorCurrentState() const { return m_CurrentState; }

    void ActivateCursor(bool activate); // false also releases the finger that holds it
    void OnRelease(eReleaseBehaviour releaseType, float animDuration, engine::Vector3 targetPosition,
                   bool activateOnRelease);
    void Reset(engine::Vector3 startPosition);
    void SetPosition(engine::Vector3 newPosition); // keeps its depth

    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnTouchMoved(const TouchEvent& evt) override;
    void OnTouchEnded(const TouchEvent& evt) override;
    void OnCreate() override;

protected:
    TouchHandler& Handler() { return m_DraggableComponent->getTouchHandler(); }

private:
    void RetractCursor(float seconds, engine::Vector3 targetPosition, bool activateOnRelease);

    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Lowest;
    std::unique_ptr<DraggableComponent> m_DraggableComponent;
    bool m_IsActive = false;
    eAction m_CurrentState = eAction::ACTION_UP;
    float m_StartingDepth = 0;
};

// The dots of a layout, in their order.
class DotsData final : public engine::Component {
public:
    static void Describe(engine::Type<DotsData>& type);
    std::vector<engine::Ref<Dot>> m_DotsLocation;
};

class DotsController : public SubjectObserver {
public:
    static void Describe(engine::Type<DotsController>& type);

    engine::Event<> onStart, onFinished;

    bool IsPaused() const { return m_IsPaused; }
    bool IsGameStarted() const { return m_IsGameStarted; }

    void StartGame();
    void Pause();
    void Resume();
    void Stop();
    void StopTouches();
    void Reset(bool startGameAfterReset);

    // --- For editing tools
    void AddDot();       // a copy of the template m_DotPath, or a plain dot, at the controller's own position
    void ClearAllDots(); // also ends the game
    void ResizeColliders(engine::Vector3 colliderSize);
    void RenameDots(); // "Dot_0", "Dot_1"...
    void IndexDots();  // shows 1, 2, 3... on them

    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnStart() override;
    void OnDestroy() override;

protected:
    int Count() const { return int(m_Dots.size()); }
    bool HasNextDot() const { return m_IsGameStarted && m_DotToRevealIndex < Count(); }
    void LoadDotsFromPath(const std::string& path);
    void SetLineEnd(int lineIndex, int positionIndex, engine::Vector3 point); // does nothing without lines
    void ConnectDot(engine::Vector3 position);                                // the next dot, at this place

    virtual void OnDotTouched();         // the next dot has been reached
    virtual void OnDotTouched(Dot* dot); // a finger came down on this one
    virtual void OnFinished();
    virtual void OnHasConnectedToWrongDot() {}
    virtual void OnHasTriedToStartFromWrongDot() {}
    virtual void OnLastDotToConnect() {}

    std::vector<engine::Ref<Dot>> m_Dots; // a looping chain ends with its first one
    engine::Ref<DotCursor> m_DotCursor;
    int m_DotToRevealIndex = 0;

private:
    bool Init();
    engine::SceneObject& CreateCustomDot();
    engine::SceneObject& CreateStandardDot();
    void Append(Dot& dot, engine::Vector3 localPosition);
    void CreateCursor();
    void LoadDotsFromPrefab(const engine::Template* original);
    void SubscribeToDots(bool subscribes);

    void UpdateGameState(engine::Vector3 position);
    void TestForWrongDotConnection(engine::Vector3 position);
    bool IsInRestrictedArea(engine::Vector3 position) const;
    void OnActionUp(bool activateOnRelease);

    std::string m_CursorPath, m_DotsPath;
    std::string m_DotPath, m_textMeshPath; // templates for AddDot and IndexDots
    bool m_IsLooping = false, m_StartOnPlay = false;
    bool m_MakeLineSnap = true; // lines end in the dots, not where the cursor reached them
    std::vector<engine::Ref<engine::BoxCollider>> m_RestrictedAreas;
    engine::Ref<DotLineRendererContainer> m_DotLineRendererContainer;
    eReleaseBehaviour m_ReleaseBehaviour = eReleaseBehaviour::FADE;
    float m_ReleaseTime = 0.5f;
    bool m_IsPaused = false, m_IsGameStarted = false;
};

} // namespace Plumo
