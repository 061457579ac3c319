#pragma once
// Controls: what touches and keys can use on a canvas. event_system.h says in which order the callbacks come.
//
// A control shows its state by tinting its target graphic, or by another sprite. Overrides call the base class first, so that
// what they change stays:
//
//     void OnPointerDown(const engine::Pointer& pointer) override {
//         Button::OnPointerDown(pointer);
//         if (IsInteractable() && m_Glow) m_Glow->FadeTint(LIT, 0.1f);
//     }
#include "engine/canvas/graphic.h"
#include "engine/objects/bound_method.h"
#include "engine/objects/event.h"

namespace engine {

class Camera;

// A touch, as callbacks get it.
struct Pointer {
    int Finger = 0;
    Vector2 Position{0}, PressPosition{0}; // in pixels
    bool IsDrag = false;                   // also after a cancelled touch: no click follows
    Ref<const engine::Camera> Camera;      // the camera that shows the control
    Vector3 WorldPosition() const;
};

// Base of everything on a canvas that gets touches.
class Control : public Component {
public:
    static void Describe(Type<Control>& type);

    virtual void OnPointerEnter(const Pointer& pointer) {}
    virtual void OnPointerExit(const Pointer& pointer) {}
    virtual void OnPointerDown(const Pointer& pointer) {}
    virtual void OnPointerUp(const Pointer& pointer) {}
    virtual void OnPointerClick(const Pointer& pointer) {}
    virtual void OnBeginDrag(const Pointer& pointer) {}
    virtual void OnDrag(const Pointer& pointer) {}
    virtual void OnEndDrag(const Pointer& pointer) {}
    virtual void OnSelect() {}
    virtual void OnDeselect() {}
    virtual void OnSubmit() {}

    virtual bool DragsAtOnce() const { return false; } // gets OnDrag from the press on, as sliders do
    virtual bool CanBeUsed() const;
};

struct ColorBlock {
    static void Describe(Type<ColorBlock>& type);
    bool operator==(const ColorBlock&) const = default;

    Color m_NormalColor = ToColor(Color32{255, 255, 255, 255});
    Color m_HighlightedColor = ToColor(Color32{245, 245, 245, 255});
    Color m_PressedColor = ToColor(Color32{200, 200, 200, 255});
    Color m_DisabledColor = ToColor(Color32{200, 200, 200, 128});
    float m_ColorMultiplier = 1;
    float m_FadeDuration = 0.1f;
};

class Selectable;

// Where the arrow keys lead.
struct Navigation {
    enum class eMode { NONE, HORIZONTAL, VERTICAL, AUTOMATIC, EXPLICIT };
    static void Describe(Type<Navigation>& type);

    eMode m_Mode = eMode::AUTOMATIC;
    Ref<Selectable> m_SelectOnUp, m_SelectOnDown, m_SelectOnLeft, m_SelectOnRight;
};
ENUM_NAMES(Navigation::eMode, NONE, HORIZONTAL, VERTICAL, AUTOMATIC, EXPLICIT)

class Selectable : public Control {
public:
    enum class eState { NORMAL, HIGHLIGHTED, PRESSED, DISABLED };
    static void Describe(Type<Selectable>& type);

    bool IsInteractable() const; // also by all CanvasGroups above it
    bool InteractableFlag() const { return m_IsInteractable; }
    void SetInteractableFlag(bool isInteractable);
    bool CanBeUsed() const override { return IsInteractable(); }

    const ColorBlock& Colors() const { return m_Colors; }
    void SetColors(const ColorBlock& colors) { m_Colors = colors; }
    Graphic* TargetGraphic() const { return m_TargetGraphic.Get(); }
    // The image's sprites, normal and while pressed; null keeps the old one.
    void SetSprites(std::shared_ptr<Sprite> normal, std::shared_ptr<Sprite> pressed);
    const Navigation& GetNavigation() const { return m_Navigation; }
    void SetNavigation(const Navigation& navigation) { m_Navigation = navigation; }

    void RefreshState(); // after a CanvasGroup above it changed

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnPointerEnter(const Pointer& pointer) override;
    void OnPointerExit(const Pointer& pointer) override;
    void OnPointerDown(const Pointer& pointer) override;
    void OnPointerUp(const Pointer& pointer) override;
    void OnSelect() override;
    void OnDeselect() override;

protected:
    // Called for each new state.
    virtual void OnState(eState state, bool isImmediate);
    static const Color& ColorOf(const ColorBlock& colors, eState state);
    eState State() const;

private:
    void Show(bool isImmediate);
    void Change(bool& flag, bool value);
    void ShowSprite(eState state) const;

    ColorBlock m_Colors;
    Navigation m_Navigation;
    Ref<Graphic> m_TargetGraphic; // that of its own object when none is given
    std::shared_ptr<Sprite> m_PressedSprite, m_NormalSprite;
    bool m_IsInteractable = true;
    bool m_IsInside = false, m_IsPressed = false, m_IsSelected = false;
    eState m_Shown = eState::NORMAL;
};
ENUM_NAMES(Selectable::eState, NORMAL, HIGHLIGHTED, PRESSED, DISABLED)

class Button : public Selectable {
public:
    static void Describe(Type<Button>& type);
    Event<> Clicked;

    void OnPointerClick(const Pointer& pointer) override;
    void OnSubmit() override;

private:
    void Click();
    BoundMethod m_Click; // named by content; called after Clicked
};

class ToggleGroup;

class Toggle : public Selectable {
public:
    static void Describe(Type<Toggle>& type);

    bool IsOn() const { return m_IsOn; }
    void SetIsOn(bool isOn);
    Event<bool> ValueChanged; // each change, by code too
    ToggleGroup* Group() const { return m_Group.Get(); }
    void SetGroup(ToggleGroup* group);

    void OnEnable() override;
    void OnDisable() override;
    void OnPointerClick(const Pointer& pointer) override;
    void OnSubmit() override;

private:
    friend class ToggleGroup;
    void Change(bool isOn);
    void ShowMark(float fadeSeconds) const;

    bool m_IsOn = false;
    Ref<Graphic> m_Mark; // shown while it is on
    Ref<ToggleGroup> m_Group;
};

// At most one of its toggles is on; the group never switches one on by itself. A toggle that joins while another one is on is
// switched off. The one that is on can only be replaced by another, unless the group allows none.
class ToggleGroup : public Component {
public:
    static void Describe(Type<ToggleGroup>& type);

    bool AllowsNone() const { return m_AllowsNone; }
    void SetAllowsNone(bool allows) { m_AllowsNone = allows; }
    void Register(Toggle& toggle);
    void Unregister(Toggle& toggle);
    bool Has(const Toggle& toggle) const;
    const std::vector<Ref<Toggle>>& Toggles() const { return m_Toggles; } // in the order in which they joined
    Toggle* FirstOn(const Toggle* except = nullptr) const;

private:
    bool m_AllowsNone = false;
    std::vector<Ref<Toggle>> m_Toggles;
};

enum class eDirection { LEFT_TO_RIGHT, RIGHT_TO_LEFT, BOTTOM_TO_TOP, TOP_TO_BOTTOM };
ENUM_NAMES(eDirection, LEFT_TO_RIGHT, RIGHT_TO_LEFT, BOTTOM_TO_TOP, TOP_TO_BOTTOM)

// The handle follows the finger; the fill reaches up to it.
class Slider : public Selectable {
public:
    static void Describe(Type<Slider>& type);

    float Value() const { return m_Value; }
    void SetValue(float value); // kept within its bounds
    float NormalizedValue() const;
    Event<float> ValueChanged;

    void OnCreate() override;
    void OnDrag(const Pointer& pointer) override;
    void OnPointerDown(const Pointer& pointer) override;
    bool DragsAtOnce() const override { return true; }

private:
    void ShowValue();

    float m_Value = 0, m_MinValue = 0, m_MaxValue = 1;
    bool m_IsWhole = false; // rounds to whole numbers
    eDirection m_Direction = eDirection::LEFT_TO_RIGHT;
    Ref<RectTransform> m_Fill, m_Handle;
    float m_GrabOffset = 0; // where on the handle the finger holds it
};

class ScrollView;

// Shows which part of the content is visible. It moves as far as the finger on it; a touch without a movement changes nothing.
class Scrollbar : public Selectable {
public:
    static void Describe(Type<Scrollbar>& type);

    float Value() const { return m_Value; } // 0 bottom or left, 1 the other end
    void SetValue(float value);
    void SetVisibleFraction(float fraction); // the visible part of the content, 0..1
    Event<float> ValueChanged;

    void OnPointerDown(const Pointer& pointer) override;
    void OnDrag(const Pointer& pointer) override;
    bool DragsAtOnce() const override { return true; }

private:
    void ShowValue();

    float m_Value = 1, m_Fraction = 1;
    eLayoutAxis m_Axis = HEIGHT;
    Ref<RectTransform> m_Handle;
    float m_Finger = 0; // where it was last, as a fraction of the way
};
ENUM_NAMES(eLayoutAxis, WIDTH, HEIGHT)

} // namespace engine
