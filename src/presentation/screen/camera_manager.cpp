/*
 * Keeps the cameras of the program by name and fits their picture to the shape of the screen, with
 * bars where the screen is taller or wider than the limits allow. A resize leads to
 * RecalculateAspect, which works out one shared fit with CameraFit::Calculate and hands it to the
 * registered cameras through ApplyAspect. Cameras on other objects join and leave through
 * ManagedCamera, and a SceneCameraSetup can change the size of the two built-in ones for each
 * view. The manager comes into being on the first call of Instance, which the module's initializer
 * makes.
 */
#include "presentation/screen/camera_manager.h"

#include "core/start/module_initializer.h"
#include "engine/graphics/camera.h"
#include "engine/host/device.h"
#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "presentation/touch/touch_manager.h"

#include <algorithm>

namespace Plumo {

using namespace engine;

REGISTER_TYPE(CameraAspect)
REGISTER_TYPE(SceneCameraSetup)
REGISTER_TYPE(CameraManager)
REGISTER_TYPE(ManagedCamera)
REGISTER_TYPE(CameraSetup)

Event<> CameraManager::OnOrthograpicCameraSizeChanged;
Color CameraManager::CLEAR_COLOR{0, 0, 0, 1};
Ref<CameraManager> CameraManager::m_Instance;

// These static members outlive the manager object, so subscribers and a changed colour would
// otherwise carry over. The instance pointer is left to OnDestroy.
static void ResetCameras() {
    CameraManager::OnOrthograpicCameraSizeChanged.Clear();
    CameraManager::CLEAR_COLOR = {0, 0, 0, 1};
}
RESET_HOOK(ResetCameras)

void CameraAspect::Describe(Type<CameraAspect>& type) {
    type.Inherits<Asset>();
    type.Field("m_ChangeOrthographicSize", &CameraAspect::m_ChangeOrthographicSize);
    type.Field("m_ScreenSizeTallest", &CameraAspect::m_ScreenSizeTallest);
    type.Field("m_ScreenSizeWidest", &CameraAspect::m_ScreenSizeWidest);
    type.Field("m_FitTo", &CameraAspect::m_FitTo);
    type.Field("m_FixedCameraWidth", &CameraAspect::m_FixedCameraWidth);
}

// Both w and h must be above 0, which RecalculateAspect checks. With limits of 4:3 and 16:9, a
// 2400 x 1080 screen (2.22) is clamped to 1.78: the viewport becomes 1920 / 2400 = 0.8 wide and
// starts at x = 0.1. A 1000 x 1000 screen is clamped to 1.33: the viewport becomes 0.75 high and
// starts at y = 0.125.
CameraFit CameraFit::Calculate(const CameraAspect& aspect, float w, float h) {
    const float tall = aspect.m_ScreenSizeTallest.x / aspect.m_ScreenSizeTallest.y;
    const float wide = aspect.m_ScreenSizeWidest.x / aspect.m_ScreenSizeWidest.y;
    // Sorted here, so it doesn't matter which of the two sizes in the asset is the wider one.
    const float minRatio = std::min(tall, wide), maxRatio = std::max(tall, wide), screen = w / h;
    CameraFit fit;
    const auto letterbox = [&] { // bars above and below, if any
        // Half the height that shows the fixed width: a width of 16 at 4:3 gives 16 / 1.33 * 0.5 =
        // 6. The pillarbox sets no size, so cameras then keep the one they have.
        if (aspect.m_ChangeOrthographicSize)
            fit.OrthographicSize = aspect.m_FixedCameraWidth / fit.AspectRatio * 0.5f;
        fit.ViewPort.height = w / fit.AspectRatio / h;
        fit.ViewPort.y = (1 - fit.ViewPort.height) * 0.5f;
    };
    const auto pillarbox = [&] { // bars left and right, if any
        fit.ViewPort.width = fit.AspectRatio * h / w;
        fit.ViewPort.x = (1 - fit.ViewPort.width) * 0.5f;
    };
    fit.AspectRatio = std::clamp(screen, minRatio, maxRatio);
    // The two modes differ only for a screen within the limits, where neither gives bars: WIDTH
    // takes the letterbox branch and so can set the size, the other mode leaves the size alone.
    const bool isLetterboxed =
        aspect.m_FitTo == CameraAspect::eDimension::WIDTH ? screen <= maxRatio : screen < minRatio;
    if (isLetterboxed)
        letterbox();
    else
        pillarbox();
    return fit;
}

void SceneCameraSetup::Describe(Type<SceneCameraSetup>& type) {
    type.Inherits<Asset>();
    type.Field("m_RespectSafeAreas", &SceneCameraSetup::m_RespectSafeAreas);
    type.Field("m_DefaultCameraOrthographicSize", &SceneCameraSetup::m_DefaultCameraOrthographicSize);
    type.Field("m_MinSupportAspectRatio", &SceneCameraSetup::m_MinSupportAspectRatio);
    type.Field("m_OrthographicSize", &SceneCameraSetup::m_OrthographicSize);
    type.Field("m_SceneKeys", &SceneCameraSetup::m_SceneKeys);
}

// A view that isn't listed gets the default size, which also undoes the size of a listed view
// shown before it.
void SceneCameraSetup::RefreshCamerasForScene(const std::string& viewKey) const {
    const float ratio = float(Screen::Width()) / float(Screen::Height());
    if (!m_RespectSafeAreas || ratio == m_MinSupportAspectRatio) return;
    const bool isListed = std::ranges::find(m_SceneKeys, viewKey) != m_SceneKeys.end();
    CameraManager::Instance().ChangeOrthographicSize(isListed ? m_OrthographicSize
                                                              : m_DefaultCameraOrthographicSize);
}

// --- The manager

CameraManager& CameraManager::Instance() {
    // OnCreate must have set m_Instance by the time AddComponent is done, since it is dereferenced
    // right after.
    if (!m_Instance) SceneObject::Create("CameraManager").AddComponent<CameraManager>().Owner().Persist();
    return *m_Instance;
}

void CameraManager::OnCreate() {
    // A second manager stops here, before it loads cameras or listens to the screen.
    if (m_Instance) return Log::Warning("CameraManager has already been initialized.");
    // Set before the cameras are created: a component on them that calls Instance() would
    // otherwise start another manager.
    m_Instance = this;
    m_CameraSetup = Resources::LoadAsset<SceneCameraSetup>("Prefabs/Cameras/SceneCameraSetup");
    m_AspectLimits = Resources::LoadAsset<CameraAspect>("Prefabs/Cameras/CameraAspect");
    m_MainCamera = CreateCamera(MAIN_CAMERA, "Prefabs/Cameras/MainCamera");
    CreateCamera(GUI_CAMERA, "Prefabs/Cameras/GUICamera");
    // Needs the limits and both cameras, which were registered without an aspect.
    RecalculateAspect();
    Screen::OnResized().Add(this, &CameraManager::RecalculateAspect);
}

void CameraManager::OnDestroy() {
    Screen::OnResized().Remove(this, &CameraManager::RecalculateAspect);
    // The end of a surplus manager must not clear the pointer to the real one.
    if (m_Instance == this) m_Instance = nullptr;
}

Camera* CameraManager::CreateCamera(const std::string& name, const std::string& path) {
    const auto original = Resources::Load<Template>(path);
    Camera* camera = original ? Instantiate<Camera>(*original) : nullptr;
    if (!camera) {
        Log::Error("The camera \"" + path + "\" is missing");
        return nullptr;
    }
    camera->Owner().Persist();
    RegisterCamera(name, *camera, false);
    return camera;
}

// An unknown name and an entry whose camera is gone are treated alike: an error in the log, and
// null.
Camera* CameraManager::Find(const std::string& name) const {
    const auto found = m_Cameras.find(name);
    if (found != m_Cameras.end() && found->second) return found->second.Get();
    Log::Error("Camera is not registered");
    return nullptr;
}

void CameraManager::RegisterCamera(const std::string& name, Camera& camera, bool applyAspect) {
    // Creates an empty entry for a new name. An entry whose reference is empty can be filled
    // again, but a present camera keeps its name and the newcomer is left untouched.
    Ref<Camera>& registered = m_Cameras[name];
    if (registered) return Log::Error("Camera with this name already exists!");
    if (applyAspect) ApplyAspect(camera);
    registered = &camera;
}

void CameraManager::UnregisterCamera(const std::string& name) {
    if (m_Cameras.erase(name) == 0) Log::Warning("Camera already removed!");
}

std::vector<std::string> CameraManager::RegisteredKeys() const {
    std::vector<std::string> keys;
    for (const auto& [name, camera] : m_Cameras) keys.push_back(name);
    return keys;
}

void CameraManager::ApplyAspect(Camera& camera) const {
    if (!m_AspectLimits) return;
    if (m_Fit.OrthographicSize) camera.SetSize(*m_Fit.OrthographicSize);
    camera.SetAspect(m_Fit.AspectRatio);
    camera.SetViewport(m_Fit.ViewPort);
}

void CameraManager::RecalculateAspect() {
    // A size of 0 would mean a division by zero, so the last fit stays in force.
    if (!m_AspectLimits || Screen::Width() <= 0 || Screen::Height() <= 0) return;
    m_Fit = CameraFit::Calculate(*m_AspectLimits, float(Screen::Width()), float(Screen::Height()));
    for (const auto& [name, camera] : m_Cameras)
        if (camera) ApplyAspect(*camera);
}

void CameraManager::ChangeOrthographicSize(float size) {
    for (const char* name : {MAIN_CAMERA, GUI_CAMERA})
        if (Camera* camera = Find(name)) camera->SetSize(size);
    // Raised after both cameras have changed, so listeners see the new size. ApplyAspect can also
    // set a size, but doesn't raise it.
    OnOrthograpicCameraSizeChanged();
}

void CameraManager::SetAllCamerasEnabled(bool enabled, const std::vector<std::string>& excluded) {
    for (const auto& [name, camera] : m_Cameras)
        if (camera && std::ranges::find(excluded, name) == excluded.end()) camera->SetEnabled(enabled);
}

// --- Components on cameras

void ManagedCamera::Describe(Type<ManagedCamera>& type) {
    type.Requires<Camera>();
    type.Field("m_CameraName", &ManagedCamera::m_CameraName);
}
void ManagedCamera::OnCreate() {
    CameraManager::Instance().RegisterCamera(m_CameraName, *FindComponent<Camera>(), true);
}
void ManagedCamera::OnDestroy() {
    // Instance() would create a new manager, cameras included, just to remove a name from it.
    if (!CameraManager::IsInstanceNull()) CameraManager::Instance().UnregisterCamera(m_CameraName);
}

void CameraSetup::Describe(Type<CameraSetup>& type) {
    type.Requires<Camera>();
    type.Field("m_AddToTouchManager", &CameraSetup::m_AddToTouchManager);
}
void CameraSetup::OnStart() {
    if (m_AddToTouchManager) TouchManager::Instance().AddCamera(FindComponent<Camera>());
}
void CameraSetup::OnDestroy() {
    if (m_AddToTouchManager && !TouchManager::IsInstanceNull())
        TouchManager::Instance().RemoveCamera(FindComponent<Camera>());
}

// --- The module

class CameraManagerSettings final : public ModuleSettings {
public:
    static void Describe(Type<CameraManagerSettings>& type) {
        type.Inherits<ModuleSettings>();
        type.Field("m_IsOverlayEnabled", &CameraManagerSettings::m_IsOverlayEnabled);
        type.Field("m_OverlayPrefabs", &CameraManagerSettings::m_OverlayPrefabs);
    }
    bool m_IsOverlayEnabled = true;
    std::vector<std::shared_ptr<Template>> m_OverlayPrefabs;
};
REGISTER_TYPE(CameraManagerSettings)

class CameraManagerInitializer final : public ModuleInitializerOf<CameraManagerSettings> {
protected:
    void InitializeModule() override {
        CameraManager::Instance();
        if (m_Settings->m_IsOverlayEnabled)
            InitializerUtility::DontDestroyOnLoad(
                InitializerUtility::Instantiate(m_Settings->m_OverlayPrefabs));
        OnSuccess();
    }
    // Also true when something else has called Instance() before this module ran.
    bool IsModuleInitialized() const override { return !CameraManager::IsInstanceNull(); }
};
REGISTER_TYPE(CameraManagerInitializer)

} // namespace Plumo
