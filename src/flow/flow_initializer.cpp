// How the flow starts: its module reads the graph, and the last action of start-up shows the first view.
#include "core/patterns/platform_specific.h"
#include "core/start/module_initializer.h"
#include "flow/flow_manager.h"

namespace Plumo {

using namespace engine;

class FlowManagerSettings final : public ModuleSettings {
public:
    // The names given to Field needn't match the members to compile, but each pair has to be kept
    // together when a member is renamed.
    static void Describe(Type<FlowManagerSettings>& type) {
        type.Inherits<ModuleSettings>();
        type.Field("m_FlowResourcePath", &FlowManagerSettings::m_FlowResourcePath);
        type.Field("m_InitialViewKey", &FlowManagerSettings::m_InitialViewKey);
        type.Field("m_LoadingScreen", &FlowManagerSettings::m_LoadingScreen);
        type.Field("m_Overlay", &FlowManagerSettings::m_Overlay);
    }
    std::string m_FlowResourcePath = "XML/Flow";
    PlatformSpecificString m_InitialViewKey{"SPLASH"};
    std::shared_ptr<Template> m_LoadingScreen, m_Overlay;
};
REGISTER_TYPE(FlowManagerSettings)

class FlowManagerInitializer final : public ModuleInitializerOf<FlowManagerSettings> {
protected:
    // Reads the graph but shows nothing yet. An empty resource path counts as success, because
    // Initialize then returns true without loading; a graph that can't be loaded ends in
    // OnFailure.
    void InitializeModule() override {
        FlowManager& flow = FlowManager::Instance();
        // Both prefabs are stored before the first transition can ask for an overlay or a loading
        // screen.
        flow.SetLoadingScreenPrefab(m_Settings->m_LoadingScreen);
        flow.SetOverlayPrefab(m_Settings->m_Overlay);
        if (flow.Initialize(m_Settings->m_FlowResourcePath, m_Settings->m_InitialViewKey.Value()))
            OnSuccess();
        else
            OnFailure();
    }
    bool IsModuleInitialized() const override { return !FlowManager::IsInstanceNull(); }
};
REGISTER_TYPE(FlowManagerInitializer)

class FlowManagerPostInitializationAction final : public ScriptableAction {
public:
    // LaunchFromScene chooses the first view by the active scene: the initial view when start-up
    // began in the initialization scene, else the view whose name is that of the scene.
    void Invoke() override {
        if (!FlowManager::IsInstanceNull()) FlowManager::Instance().LaunchFromScene(Scenes::Active());
    }
};
REGISTER_TYPE(FlowManagerPostInitializationAction)

} // namespace Plumo
