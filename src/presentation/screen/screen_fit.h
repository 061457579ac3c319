#pragma once
// Components that fit what was laid out for 1024 x 768 units to the device's screen. Each acts on its own
// object.
#include "engine/objects/component.h"
#include "engine/objects/event.h"
#include "engine/objects/vectors.h"

#include <string>
#include <vector>

namespace engine {
class Camera;
class Renderer;
} // namespace engine

namespace Plumo {

enum class DeviceType;

// Repositions its object when the visible part of the world changes. It keeps the distance from the nearer
// edge (absolute), or the position relative to the visible size.
class RepositionToResizeCam : public engine::Component {
public:
    enum class eAxis { X_AND_Y, X_ONLY, Y_ONLY };

    static void Describe(engine::Type<RepositionToResizeCam>& type);
    // The fraction of the screen that is free on both sides.
    static engine::Vector2 GetSafeAreaRatiosForSymmetricInsets();

    engine::Event<> PositionUpdated;

    virtual void Refresh() { Refresh(false); }
    virtual void Refresh(bool forceReposition); // when the visible size has changed
    void Reposition() { Reposition(m_ScreenWidth, m_ScreenHeight); }
    void Reposition(float screenWidth, float screenHeight);

    void OnCreate() override;
    void OnFrame() override { Refresh(); }
    void OnDestroy() override;

protected:
    virtual void Setup();
    virtual engine::Vector3 GetNewPosition(float screenWidth, float screenHeight) const;
    virtual bool ShouldReposition() const { return true; }

    engine::Ref<engine::Camera> m_Camera; // the UI camera when not given
    eAxis m_RepositionAxis = eAxis::X_AND_Y;
    engine::Vector2 m_DefaultSize{1024, 768};
    float m_TweakOffset = 0; // moves the point whose relative position is kept
    bool m_UseAbsolutePosition = false;
    bool m_RespectSafeArea = false;
    float m_SafeAreaRatioX = 1, m_SafeAreaRatioY = 1;
    float m_ScreenHeight = 0, m_ScreenWidth = 0; // last applied, in units
    engine::Vector3 m_StartPosition{0};
    bool m_Initialized = false;
};
ENUM_NAMES(RepositionToResizeCam::eAxis, X_AND_Y, X_ONLY, Y_ONLY)

class ScaledOnce : public engine::Component {
public:
    static void Describe(engine::Type<ScaledOnce>& type);
    void OnCreate() override {
        if (m_ApplyOnAwake) UpdateScale();
    }
    void OnStart() override {
        if (!m_ApplyOnAwake) UpdateScale();
    }

protected:
    virtual void UpdateScale() = 0; // multiplies the present scale
    bool m_ApplyOnAwake = true;     // else when it starts
};

// Scales by the first entry that the screen's diagonal, in inches, stays below.
struct ScaleByDeviceScreenSizeData {
    static void Describe(engine::Type<ScaleByDeviceScreenSizeData>& type);
    std::string m_Name;
    float m_ScreenSizeLowerThan = 0;
    float m_ScaleRatio = 1;
};

class ScaleByDeviceScreenSize : public ScaledOnce {
public:
    static void Describe(engine::Type<ScaleByDeviceScreenSize>& type);

protected:
    void UpdateScale() override;
    std::vector<ScaleByDeviceScreenSizeData> m_ScreenSizeData;
};

// The same, with the bounds given as texts.
struct ScaleToScreenSizeData {
    static void Describe(engine::Type<ScaleToScreenSizeData>& type);
    std::string m_ScreenSizeLowerThanKey;
    float m_ScaleRatio = 1;
};

class ScaleToScreenSize : public ScaledOnce {
public:
    static void Describe(engine::Type<ScaleToScreenSize>& type);

private:
    void UpdateScale() override;
    std::vector<ScaleToScreenSizeData> m_ScreenSizeData;
};

// Scales on the listed kinds of device.
class ScaleToDevice : public engine::Component {
public:
    static void Describe(engine::Type<ScaleToDevice>& type);
    void OnCreate() override;

private:
    float m_ScaleRatio = 1;
    std::vector<DeviceType> m_DeviceTypes;
};

// Grows by how much wider or higher than the design the screen is, and moves away from the edge that it is
// anchored to.
class ScaleToResolution : public engine::Component {
public:
    enum class AnchorPos { NONE, LEFT, RIGHT, BOTTOM, TOP };
    enum class ScaleType { ALL, WIDTH_ONLY, HEIGHT_ONLY };

    static void Describe(engine::Type<ScaleToResolution>& type);
    void OnCreate() override;

private:
    engine::Vector2 m_DefaultSize{1024, 768};
    AnchorPos m_Anchor = AnchorPos::NONE;
    ScaleType m_ScaleType = ScaleType::ALL;
    engine::Ref<engine::Camera> m_CameraToUse; // the UI camera when not given
};
ENUM_NAMES(ScaleToResolution::AnchorPos, NONE, LEFT, RIGHT, BOTTOM, TOP)
ENUM_NAMES(ScaleToResolution::ScaleType, ALL, WIDTH_ONLY, HEIGHT_ONLY)

// Has another scale on screens of one aspect ratio.
class ScaleToScreenRatio : public engine::Component {
public:
    static constexpr float SCALE_PADDING = 0.01f;
    enum class eRatioType { RATIO_4_3, RATIO_16_9, RATIO_3_2 };

    static void Describe(engine::Type<ScaleToScreenRatio>& type);
    void OnStart() override;

private:
    eRatioType m_RatioType = eRatioType::RATIO_4_3;
    float m_ScaleX = 1, m_ScaleY = 1;
};
ENUM_NAMES(ScaleToScreenRatio::eRatioType, RATIO_4_3, RATIO_16_9, RATIO_3_2)

// Fits a flat quad that lies in x and z to the aspect ratio of its texture.
class ScaleToRatio : public engine::Component {
public:
    void OnStart() override;
};

// Two ends and a middle that is stretched or repeated until the content fits between them.
class ScalableBox : public engine::Component {
public:
    static void Describe(engine::Type<ScalableBox>& type);
    void OnStart() override;
    void UpdateBoxSize(float contentSize);

private:
    void Measure();
    float SizeOf(const engine::Ref<engine::SceneObject>& piece) const;

    float m_ExtraPct = 0.2f;
    float m_DefaultSize = 0;
    engine::Ref<engine::SceneObject> m_LeftPiece, m_MiddlePiece, m_RightPiece;
    engine::Ref<engine::SceneObject> m_ExpendAnchor; // where the moving end goes
    bool m_IsExpendingRight = true;
    bool m_StretchTexture = false;
    bool m_ExpandVertically = false;
    float m_InitialSize = 0, m_MiddleSize = 0;
};

// Repeats its texture every so many units.
class TilingBackground : public engine::Component {
public:
    static void Describe(engine::Type<TilingBackground>& type);
    void OnStart() override;

private:
    float m_TileSize = 1;
};

// Clips what its shared material draws to the space between two objects, by the shader's parameters.
class WorldWidthClip : public engine::Component {
public:
    static void Describe(engine::Type<WorldWidthClip>& type);
    void OnStart() override;
    void OnFrame() override;

private:
    void UpdateShader();

    engine::Ref<engine::SceneObject> m_ClipLeftTransform, m_ClipRightTransform;
    float m_CurrentLeftPosition = 0, m_CurrentRightPosition = 0;
};

// A marker without behaviour, which scenes may contain.
class iPhoneX : public engine::Component {};

} // namespace Plumo
