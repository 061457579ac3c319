#pragma once
// Effects on an object while a button is pressed, and a shine that draws attention to a button. Put them on
// the UIButton's object.
#include "engine/objects/component.h"
#include "engine/objects/vectors.h"

#include <optional>

namespace engine {
class Renderer;
}

namespace Plumo {

class UIButton;

class UIButtonEffect : public engine::Component {
public:
    static void Describe(engine::Type<UIButtonEffect>& type);
    void OnCreate() override;

    virtual void OnButtonCancel() = 0;
    virtual void OnButtonDown() = 0;
    virtual void OnButtonFire() = 0;
    virtual void OnButtonUp() = 0;

protected:
    engine::Ref<engine::SceneObject> m_ObjectToEffect; // the button's own object when not given
    engine::Ref<UIButton> m_Button;
};

class UIButtonScaleEffect : public UIButtonEffect {
public:
    static void Describe(engine::Type<UIButtonScaleEffect>& type);
    void OnCreate() override;

    void OnButtonCancel() override { OnButtonUp(); }
    void OnButtonDown() override;
    void OnButtonFire() override { OnButtonUp(); }
    void OnButtonUp() override;
    void ResetSize() { OnButtonUp(); }

protected:
    engine::Vector3 m_DownScale{1};
    bool m_UseScaleByFactor = false; // multiplies the original scale instead of using m_DownScale
    float m_ScaleByFactor = 1;
    engine::Vector3 m_InitialScale{1};
};

class UIButtonScaleAndOffsetEffect : public UIButtonScaleEffect {
public:
    enum class eSetupTiming { AWAKE, START, LATE_START };

    static void Describe(engine::Type<UIButtonScaleAndOffsetEffect>& type);
    void OnCreate() override;
    void OnStart() override;

    void OnButtonDown() override;
    void OnButtonUp() override;

private:
    void Setup();

    engine::Vector3 m_Offset{0};
    // When the original position is read, unless the button is pressed earlier.
    eSetupTiming m_SetupTiming = eSetupTiming::AWAKE;
    std::optional<engine::Vector3> m_InitialPosition;
};
ENUM_NAMES(UIButtonScaleAndOffsetEffect::eSetupTiming, AWAKE, START, LATE_START)

// Sweeps a shine over a renderer's material every few seconds; the material's shader reads "_ShineLocation"
// and "_ShineWidth".
class UIShineEffect : public engine::Component {
public:
    static void Describe(engine::Type<UIShineEffect>& type);
    void OnCreate() override;
    void OnStart() override;

private:
    engine::Routine Shine();

    engine::Ref<engine::Renderer> m_Renderer;
    float m_ShiningTime = 0.5f; // seconds a sweep takes
    float m_ShineLocation = 0.2f;
    float m_ShineWidth = 0.2f;
};

} // namespace Plumo
