#pragma once
// Brings the application up. The start-up scene, "Initialization", holds an AppInitializer with three authored
// lists. It starts one module a frame, in order, without waiting for their reports; then, when the last one
// has reported, the game's own initialiser (resource "Initialization/GameInitializer"); then it hides the
// start-up screen and runs the actions, one of which shows the first view. What no view needs, such as talking to
// servers, starts after that, one module a frame too, and without waiting for reports.
//
// A module that fails is logged and passed over; only a halting failure of the last one, or of the game's
// initialiser, leaves the start-up screen standing.
#include "core/start/module_initializer.h"
#include "engine/objects/component.h"
#include "engine/objects/scenes.h"

#include <deque>
#include <memory>
#include <optional>
#include <vector>

namespace Plumo {

class GameInitializer : public ScriptableInitializer {
public:
    static constexpr const char* RESOURCE_PATH = "Initialization/GameInitializer";
    // Throws on what InitializeGame threw, after reporting the failure.
    void Initialize() override;

protected:
    virtual void InitializeGame() = 0;
};

// On the root of the screen's template.
class InitializationScreen : public engine::Component {
public:
    static void Describe(engine::Type<InitializationScreen>& type);
    engine::Event<InitializationScreen&> Shown, Hidden;

    virtual void Hide();
    virtual void Show();
    void Destroy() { engine::Destroy(&Owner()); }

protected:
    virtual void OnHidden() { Hidden(*this); }
    virtual void OnShown() { Shown(*this); }

private:
    engine::Ref<engine::SceneObject> m_Root; // what is shown and hidden
};

class AppInitializer final : public engine::Component {
public:
    static void Describe(engine::Type<AppInitializer>& type);

    void OnCreate() override;
    void OnFrame() override;

    static void Show(const engine::Template& screen);
    static void Quit();

private:
    using Queue = std::deque<engine::Ref<ModuleInitializer>>;
    void Process(Queue& queue);
    void OnSucceeded(ScriptableInitializer& initializer);
    void OnFailed(ScriptableInitializer& initializer);
    bool IsLastModuleDone() const;
    void InitializeGame();
    void OnGameInitializerSuccess(ScriptableInitializer&) { FinishStartUp(); }
    void FinishStartUp();
    void StartNextDeferred();
    static void OnHidden(InitializationScreen& screen);

    std::vector<engine::Ref<ModuleInitializer>> m_ModuleInitializers;
    std::vector<engine::Ref<ScriptableAction>> m_PostInitializationActions;
    std::vector<engine::Ref<ModuleInitializer>> m_DeferredInitializers;
    engine::Ref<ModuleInitializer> m_CurrentInitializer; // the one last started, until a report clears it
    std::optional<Queue> m_QueuedInitializers;           // not yet started; nothing before and after start-up
    Queue m_QueuedDeferred;
    static engine::Ref<InitializationScreen> m_InitializationScreen;
};

// Makes sure that the start-up scene is there, whichever scene the application begins with.
class InitializationSceneLoader {
public:
    static constexpr const char* SCENE = "Initialization";
    // A preference: 1, or absent.
    static constexpr const char* IS_ENABLED = "Initialization.SceneLoader.IsEnabled";

    static bool IsEnabled();
    static void SetEnabled(bool enabled);
    static void InitializeOnLoad();
    static void LoadScene(const std::string& name, engine::eSceneMode mode);
};

// --- The module that shows the start-up screen; first of the list.

class InitializationSettings final : public ModuleSettings {
public:
    static void Describe(engine::Type<InitializationSettings>& type);
    std::string m_InitializationScreen; // its template's path
};

class InitializationInitializer final : public ModuleInitializerOf<InitializationSettings> {
public:
    bool ReportsCompletion() const override { return false; }

protected:
    void InitializeModule() override;
    bool IsModuleInitialized() const override { return true; }
};

} // namespace Plumo
