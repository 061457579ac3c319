#include "core/start/app_initializer.h"

#include "core/texts/text.h"
#include "engine/graphics/window.h"
#include "engine/host/preferences.h"
#include "engine/objects/log.h"
#include "engine/objects/runtime.h"

namespace Plumo {

REGISTER_TYPE(AppInitializer)
REGISTER_TYPE(InitializationScreen)
REGISTER_TYPE(InitializationSettings)
REGISTER_TYPE(InitializationInitializer)

engine::Ref<InitializationScreen> AppInitializer::m_InitializationScreen;

void GameInitializer::Initialize() {
    try {
        InitializeGame();
        OnSuccess();
    } catch (...) {
        OnFailure();
        throw;
    }
}

void InitializationScreen::Describe(engine::Type<InitializationScreen>& type) {
    type.Inherits<engine::Component>();
    type.Field("m_Root", &InitializationScreen::m_Root);
}

void InitializationScreen::Hide() {
    if (m_Root) m_Root->SetActive(false);
    OnHidden();
}

void InitializationScreen::Show() {
    if (m_Root) m_Root->SetActive(true);
    OnShown();
}

void AppInitializer::Describe(engine::Type<AppInitializer>& type) {
    type.Inherits<engine::Component>();
    type.Field("m_ModuleInitializers", &AppInitializer::m_ModuleInitializers);
    type.Field("m_PostInitializationActions", &AppInitializer::m_PostInitializationActions);
    type.Field("m_DeferredInitializers", &AppInitializer::m_DeferredInitializers);
}

void AppInitializer::OnCreate() {
    m_QueuedInitializers.emplace(m_ModuleInitializers.begin(), m_ModuleInitializers.end());
}

void AppInitializer::OnFrame() {
    if (!m_QueuedDeferred.empty()) return StartNextDeferred();
    if (!m_QueuedInitializers) return;
    if (!m_QueuedInitializers->empty()) return Process(*m_QueuedInitializers);
    if (!IsLastModuleDone()) return;
    m_QueuedInitializers.reset();
    InitializeGame();
}

// Start-up must not wait for a last module that never reports.
bool AppInitializer::IsLastModuleDone() const {
    return !m_CurrentInitializer || !m_CurrentInitializer->ReportsCompletion();
}

void AppInitializer::Process(Queue& queue) {
    engine::Window::SkipVsync(); // don't wait for the screen: the picture doesn't change
    m_CurrentInitializer = queue.front();
    queue.pop_front();
    if (!m_CurrentInitializer) return;
    ModuleInitializer& initializer = *m_CurrentInitializer;
    initializer.Failed.Replace(this, &AppInitializer::OnFailed);
    initializer.Succeeded.Replace(this, &AppInitializer::OnSucceeded);
    initializer.Initialize();
}

void AppInitializer::OnSucceeded(ScriptableInitializer&) { m_CurrentInitializer = nullptr; }

void AppInitializer::OnFailed(ScriptableInitializer& initializer) {
    if (!initializer.HaltOnFailure()) m_CurrentInitializer = nullptr;
}

void AppInitializer::InitializeGame() {
    try {
        if (auto* game = engine::Resources::LoadAsset<GameInitializer>(GameInitializer::RESOURCE_PATH)) {
            game->Succeeded.Replace(this, &AppInitializer::OnGameInitializerSuccess);
            game->Initialize();
        } else {
            engine::Log::Warning(
                Format("Missing GameInitializer (\"Resources/{0}\").", GameInitializer::RESOURCE_PATH));
            FinishStartUp();
        }
    } catch (...) {
        engine::Log::Exception("start-up");
    }
}

void AppInitializer::FinishStartUp() {
    if (!m_DeferredInitializers.empty()) Owner().Persist(); // the first view may replace this scene
    m_QueuedDeferred.assign(m_DeferredInitializers.begin(), m_DeferredInitializers.end());
    if (m_InitializationScreen) m_InitializationScreen->Hide();
    for (const auto& action : m_PostInitializationActions)
        if (action) action->Invoke();
}

void AppInitializer::StartNextDeferred() {
    const engine::Ref<ModuleInitializer> initializer = m_QueuedDeferred.front();
    m_QueuedDeferred.pop_front();
    if (initializer) initializer->Initialize();
}

void AppInitializer::Show(const engine::Template& screen) {
    m_InitializationScreen = engine::Instantiate<InitializationScreen>(screen);
    m_InitializationScreen->Hidden.Add(&AppInitializer::OnHidden);
    m_InitializationScreen->Show();
}

void AppInitializer::OnHidden(InitializationScreen& screen) {
    screen.Hidden.Remove(&AppInitializer::OnHidden);
    screen.Destroy();
}

void AppInitializer::Quit() { engine::Runtime::Quit(); }

bool InitializationSceneLoader::IsEnabled() { return engine::Preferences::GetInt(IS_ENABLED, 1) == 1; }
void InitializationSceneLoader::SetEnabled(bool enabled) {
    engine::Preferences::SetInt(IS_ENABLED, enabled ? 1 : 0);
}

// Posted, because the application's first scene is loaded after the load hooks and before the first frame.
void InitializationSceneLoader::InitializeOnLoad() {
    if (!IsEnabled()) return;
    engine::Post([] {
        const bool hasScene = engine::Scenes::All().size() > 1; // beside the one for persistent objects
        if (hasScene && engine::Scenes::Exists(SCENE)) LoadScene(SCENE, engine::eSceneMode::ADDITIVE);
    });
}
LOAD_HOOK(0, InitializationSceneLoader::InitializeOnLoad)

void InitializationSceneLoader::LoadScene(const std::string& name, engine::eSceneMode mode) {
    if (engine::Scenes::Active().Name() != name) engine::Scenes::Load(name, mode);
}

void InitializationSettings::Describe(engine::Type<InitializationSettings>& type) {
    type.Inherits<ModuleSettings>();
    type.Field("m_InitializationScreen", &InitializationSettings::m_InitializationScreen);
}

void InitializationInitializer::InitializeModule() {
    if (!m_Settings || m_Settings->m_InitializationScreen.empty()) return;
    const std::string& path = m_Settings->m_InitializationScreen;
    if (const auto screen = engine::Resources::Load<engine::Template>(path))
        AppInitializer::Show(*screen);
    else
        engine::Log::Warning("missing start-up screen \"" + path + "\"");
}

} // namespace Plumo
