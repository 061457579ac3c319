#pragma once
// The two cameras of the whole run, "MainCamera" for the world and "GUICamera" for the UI, and all other cameras that
// register. All are fitted to the screen: the picture fills it if its aspect ratio is in the supported range; otherwise
// there are bars. Follows a window that changes its size.
#include "engine/objects/asset.h"
#include "engine/objects/component.h"
#include "engine/objects/event.h"
#include "engine/objects/vectors.h"

#include <map>
#include <optional>

namespace engine {
class Camera;
}

namespace Plumo {

// The range of aspect ratios that the game is drawn for; resource "Prefabs/Cameras/CameraAspect".
class CameraAspect final : public engine::Asset {
public:
    enum class eDimension { WIDTH, HEIGHT };
    static void Describe(engine::Type<CameraAspect>& type);

    bool m_ChangeOrthographicSize = true;
    engine::Vector2 m_ScreenSizeTallest{1}, m_ScreenSizeWidest{1};
    eDimension m_FitTo = eDimension::WIDTH; // what stays the same on every screen
    float m_FixedCameraWidth = 768;         // world units
};
ENUM_NAMES(CameraAspect::eDimension, WIDTH, HEIGHT)

// How cameras show the game on a screen of w x h pixels.
struct CameraFit {
    std::optional<float> OrthographicSize; // unset: as it is
    float AspectRatio = 1;
    engine::Rect ViewPort{0, 0, 1, 1};

    static CameraFit Calculate(const CameraAspect& aspect, float w, float h);
};

// Another orthographic size for some views; resource "Prefabs/Cameras/SceneCameraSetup", which may be missing.
class SceneCameraSetup final : public engine::Asset {
public:
    static void Describe(engine::Type<SceneCameraSetup>& type);
    void RefreshCamerasForScene(const std::string& viewKey) const;

private:
    bool m_RespectSafeAreas = true;
    float m_DefaultCameraOrthographicSize = 384;
    float m_MinSupportAspectRatio = 1.3333334f;
    float m_OrthographicSize = 320;
    std::vector<std::string> m_SceneKeys;
};

class CameraManager final : public engine::Component {
public:
    static constexpr const char* MAIN_CAMERA = "MainCamera";
    static constexpr const char* GUI_CAMERA = "GUICamera";
    static engine::Event<> OnOrthograpicCameraSizeChanged; // of the two standard cameras
    static engine::Color CLEAR_COLOR;                      // around a film that doesn't fill the screen

    static CameraManager& Instance();
    static bool IsInstanceNull() { return !m_Instance; }

    engine::Camera* MainCamera() const { return m_MainCamera.Get(); }
    engine::Camera* GUICamera() const { return Find(GUI_CAMERA); }
    engine::Camera* Find(const std::string& name) const; // null, and an error in the log, when there is none
    void RegisterCamera(const std::string& name, engine::Camera& camera, bool applyAspect);
    void UnregisterCamera(const std::string& name);
    std::vector<std::string> RegisteredKeys() const;

    void ApplyAspect(engine::Camera& camera) const;
    void RecalculateAspect(); // for all
    void ChangeOrthographicSize(float size);
    void SetAllCamerasEnabled(bool enabled, const std::vector<std::string>& excluded = {});
    void RefreshCamerasForScene(const std::string& viewKey) const {
        if (m_CameraSetup) m_CameraSetup->RefreshCamerasForScene(viewKey);
    }

    SceneCameraSetup* GetCameraSetup() const { return m_CameraSetup.Get(); }
    void SetCameraSetup(SceneCameraSetup* setup) { m_CameraSetup = setup; } // from the next view on

    void OnCreate() override;
    void OnDestroy() override;

private:
    engine::Camera* CreateCamera(const std::string& name, const std::string& path);

    static engine::Ref<CameraManager> m_Instance;
    std::map<std::string, engine::Ref<engine::Camera>> m_Cameras;
    engine::Ref<engine::Camera> m_MainCamera;
    engine::Ref<CameraAspect> m_AspectLimits;
    engine::Ref<SceneCameraSetup> m_CameraSetup;
    CameraFit m_Fit;
};

// Registers the camera on its object; for cameras that are part of scenes.
class ManagedCamera final : public engine::Component {
public:
    static void Describe(engine::Type<ManagedCamera>& type);
    void OnCreate() override;
    void OnDestroy() override;

private:
    std::string m_CameraName;
};

class CameraSetup final : public engine::Component {
public:
    static void Describe(engine::Type<CameraSetup>& type);
    void OnStart() override;
    void OnDestroy() override;

private:
    bool m_AddToTouchManager = false; // takes part in hit tests
};

} // namespace Plumo
