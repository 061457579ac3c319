#pragma once
// Connects a view's canvas with the camera, the touches, and the size and orientation of the device's screen.
#include "engine/animation/tween.h"
#include "engine/canvas/event_system.h"
#include "engine/canvas/gui_canvas.h"
#include "presentation/touch/touch_blocker.h"

#include <vector>

namespace PlumoStudios::PlumoUI {

class PLUICanvas : public engine::Component {
public:
    static void Describe(engine::Type<PLUICanvas>& type);

    bool IsTouchable() const; // always true without a CanvasGroup
    void SetIsTouchable(bool isTouchable);
    static engine::Camera* GetCamera(); // the UI camera; the main camera while there is none
    void SetDepth(float depth);

    void OnCreate() override;
    void OnEnable() override;

private:
    engine::eCanvasMode m_RenderModeOnEnable = engine::eCanvasMode::WORLD;
    engine::Ref<engine::GuiCanvas> m_Canvas;
    engine::Ref<engine::CanvasGroup> m_CanvasGroup;
};

// An event system whose drag threshold is a physical distance on the screen.
class PLUIEventSystem : public engine::EventSystem {
public:
    static void Describe(engine::Type<PLUIEventSystem>& type);

    void SetPhysicalDragThreshold(const engine::GuiCanvas* canvas, float inches);
    static int InchesToPixels(float orthographicSize, float inches);
    // In the current event system, if there is one; null clears it.
    static void SetSelected(engine::Control* control);

    void OnStart() override { SetPhysicalDragThreshold(m_Canvas.Get(), m_ThresholdInches); }

protected:
    void OnKeysBegin() override; // enables the ShakeButtonEffects

private:
    engine::Ref<engine::GuiCanvas> m_Canvas;
    float m_ThresholdInches = 0.5f;
};

// Keeps touches on a panel from the sprites beneath it.
class PLUITouchBlocker : public Plumo::TouchBlocker, public engine::ISizeListener {
public:
    void OnCreate() override { OnSizeChanged(); }
    void OnSizeChanged() override; // also when the size that its camera shows changes
};

// The size that the UI camera sees, in units, measured once.
namespace ScreenUtility {
float ScreenHeight();
float ScreenWidth();
inline float HalfScreenHeight() { return ScreenHeight() / 2; }
inline float HalfScreenWidth() { return ScreenWidth() / 2; }
// Whether a point is on the screen, or at most edgeBuffer outside. A negative edgeBuffer demands that
// distance inside.
bool IsPointOnScreen(engine::Vector3 point, float edgeBuffer);
} // namespace ScreenUtility

// Keeps its rectangle clear of notches and rounded corners, by the same amount on both sides.
class SafeAreaPadding : public engine::Component {
public:
    static void Describe(engine::Type<SafeAreaPadding>& type);
    void OnCreate() override;
};

// Changes its object's scale in the given orientation, portrait or landscape.
class OrientationSpecificScaler : public engine::Component {
public:
    enum class eOrientation { LANDSCAPE, PORTRAIT };
    static void Describe(engine::Type<OrientationSpecificScaler>& type);
    void OnCreate() override;

private:
    eOrientation m_Orientation = eOrientation::LANDSCAPE;
    engine::Vector3 m_Scale{1};
};
ENUM_NAMES(OrientationSpecificScaler::eOrientation, LANDSCAPE, PORTRAIT)

// Fades several graphics in and out together.
class GraphicFader : public engine::Component {
public:
    static void Describe(engine::Type<GraphicFader>& type);
    void FadeIn();
    void FadeOut();
    float GetAlpha() const; // of the first; 0 without any
    void SetAlpha(float alpha);
    void SetTargetGraphicRaycastsEnabled(bool isEnabled);
    void CrossFadeAlpha(float alpha, float seconds, engine::eEase ease,
                        engine::Callback<> completed = nullptr);

    void OnStart() override;

private:
    void OnFadedIn() { SetTargetGraphicRaycastsEnabled(true); }
    void OnFadedOut() { SetTargetGraphicRaycastsEnabled(false); }

    std::vector<engine::Ref<engine::Graphic>> m_TargetGraphics;
    engine::eEase m_EaseInType = engine::eEase::IN_QUAD, m_EaseOutType = engine::eEase::OUT_QUAD;
    bool m_IsVisibleOnAwake = true;
    bool m_ToggleRaycastTarget = true; // faded-out graphics take no touches
    float m_EaseInDuration = 0.25f, m_EaseOutDuration = 0.25f;
    float m_MaxAlpha = 1, m_MinAlpha = 0;
};

} // namespace PlumoStudios::PlumoUI
