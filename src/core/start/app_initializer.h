#pragma once
// Starts the application. The start-up scene, "Initialization", has an AppInitializer, which
//  1. starts the modules, one each frame, without waiting for them to report success or failure;
//  2. runs the game's own initialiser (resource "Initialization/GameInitializer") once the last module has reported;
//  3. hides the start-up screen and runs the actions, one of which shows the first view;
//  4. starts the modules that no view needs, such as those for servers, also one each frame.
//
// A module's failure is logged and skipped. The start-up screen stays only if the last module fails with
// m_HaltOnFailure, or the game's initialiser fails.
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
    std::optional<Queue> m_QueuedInitializers; // not yet started; no value before and after start-up
    Queue m_QueuedDeferred;
    static engine::Ref<InitializationScreen> m_InitializationScreen;
};

// Makes sure that the start-up scene is there, whichever scene the application begins with.
class InitializationSceneLoader {
public:
    static constexpr const char* SCENE = "Initialization";
    // A preference; enabled if it is 1 or missing.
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
