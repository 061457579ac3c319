#pragma once
// The four steps of brushing teeth. Each shows its hint as soon as it begins, and again when the child hasn't touched
// anything for a while; when it is done there are stars, and a fade to white leads to the next.
#include "activities/care/teeth/teeth_brushing_view.h"
#include "flow/activity_states.h"
#include "flow/reminder.h"

namespace engine {
class Renderer;
}
namespace PlumoStudios::VideoResources {
class VideoResource;
}

namespace Plumo {

class DragHintHand;
class FingerPrintTouchZone;
class GroomingActivityShampoo;
class TeethBrushingCanvas;
class TeethBrushingDraggableItem;
class UIButton;

namespace TeethBrushingStates {
inline constexpr const char* SELECTION = "SELECTION";
inline constexpr const char* REVEAL = "REVEAL";
inline constexpr const char* BRUSHING = "BRUSHING";
inline constexpr const char* WATER = "WATER";
} // namespace TeethBrushingStates

class TeethBrushingState : public MiniGameState {
public:
    static constexpr float STARS_COMPLETION_WAIT_TIME = 1, DEFAULT_HINT_TIMER = 5;

    static void Describe(engine::Type<TeethBrushingState>& type);

    void OnStart() override;
    void OnFrame() override { m_Reminder.Update(); }
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnEnd() override;
    void MiniGameReady(engine::SceneObject* faded) override;

protected:
    explicit TeethBrushingState(float secondsBetweenHints = DEFAULT_HINT_TIMER);
    virtual void ShowHint(); // m_HintTarget pulses
    virtual void StopHint();
    virtual void FinishPainting();

    TeethBrushingView* View() const;
    engine::Ref<SingleAnimationWrapper> m_StarsAnimation;
    engine::Ref<DragHintHand> m_HandHintAnimation; // may be missing
    engine::Ref<engine::Component> m_HintTarget;   // where there is one
    // Set in the two states that paint. It notifies them of each touch, and its evaluation when all is covered.
    engine::Ref<TeethBrushingCanvas> m_Canvas;
    Reminder m_Reminder;
};

// The child drags a brush into one hand and a tube into the other. Visible from the start.
class GameSelectionState final : public TeethBrushingState {
public:
    static constexpr float HINT_TIMER = 15;

    static void Describe(engine::Type<GameSelectionState>& type);
    GameSelectionState()
        : TeethBrushingState(HINT_TIMER) {}

    void OnCreate() override;
    void OnStart() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void MiniGameBegin() override { MiniGameReady(nullptr); }

protected:
    void ShowHint() override;
    void StopHint() override;

private:
    using ItemList = std::vector<engine::Ref<TeethBrushingDraggableItem>>;
    struct Kind { // brushes or tubes
        ItemList Items;
        engine::Ref<SingleAnimationWrapper> Stars;
        engine::Ref<TeethBrushingDraggableItem> Placed; // also while a finger is on it
        bool IsSelected = false, AreStarsPlaying = false;
    };
    Kind& KindOf(const TeethBrushingDraggableItem& item);
    void ReturnOthers(TeethBrushingDraggableItem& item);
    void OnTaken(TeethBrushingDraggableItem& item);
    void OnPlaced(TeethBrushingDraggableItem& item);
    void OnStarsEnded(Kind& kind);
    void EndIfBothChosen();

    engine::Ref<SingleAnimationWrapper> m_ToothBrushStarsAnimation, m_ToothPasteStarAnimation;
    Kind m_Brushes, m_Pastes;
    engine::Ref<TeethBrushingDraggableItem> m_CurrentDragItem;
};

// Paste is rubbed along the bristles.
class RevealState final : public TeethBrushingState {
public:
    static void Describe(engine::Type<RevealState>& type);

    void OnBegin() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void MiniGameReady(engine::SceneObject* faded) override;

protected:
    void ShowHint() override;

private:
    using Renderers = std::vector<engine::Ref<engine::Renderer>>;

    Renderers m_BrushAssets, m_ToothPasteLightAssets, m_ToothPasteDarkAssets;
    Renderers m_ToothPasteTubeAssets, m_ToothPasteTubePasteAssets; // in two colours
    engine::Ref<engine::SceneObject> m_HandHintStartPosition, m_HandHintEndPosition;
};

// The brush moves to any finger that touches, leaves foam and whitens the teeth.
class BrushingState final : public TeethBrushingState {
public:
    static constexpr const char* BUBLE_PREFAB_PATH_PREFIX = "Prefabs/GameScene/MiniGames/TeethBrushing/";
    static constexpr float INACTIVITY_TIMER = 10;

    static void Describe(engine::Type<BrushingState>& type);
    BrushingState();

    void OnBegin() override;
    void OnStart() override;
    void OnFrame() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void MiniGameReady(engine::SceneObject* faded) override;

protected:
    void FinishPainting() override;

private:
    engine::Ref<GroomingActivityShampoo> m_ToothBrush;
    engine::Ref<PlumoSprite> m_ToothBrushSprite, m_ToothPasteSprite;
    Reminder m_VoiceReminder; // after the brush was released
};

// A tap on the glass, and the film begins. Until then a finger can leave prints on the misted mirror.
class WaterState final : public TeethBrushingState {
public:
    static constexpr float VO_HINT_TIMER = 6;
    static constexpr int HINT_ROTATION = 2; // of which one is spoken

    static void Describe(engine::Type<WaterState>& type);
    WaterState();

    void OnStart() override;
    void OnFrame() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void MiniGameReady(engine::SceneObject* faded) override;

private:
    void PlayMovie(const engine::Value&);

    engine::Ref<UIButton> m_WaterGlass;
    engine::Ref<FingerPrintTouchZone> m_TouchZone;
    engine::Ref<PlumoStudios::VideoResources::VideoResource> m_Video; // may be missing
    engine::Ref<engine::SceneObject> m_HomeButton;
    bool m_ButtonHasBeenPress = false;
    Reminder m_VoHint;
};

} // namespace Plumo
