#pragma once
// Navigation between the game's screens. The flow manager keeps the stack of views (a pop-up lies over others) and runs
// the named actions of the flow graph:
//
//     FlowManager::Instance().TriggerAction("GO_TO_PLAY_MENU", {{"ACTIVITY_COMPLETED", {}}});
//
// An action takes these steps: the views that must go are closed, or the top one loses the focus; the new view's scene
// loads while the old one is still visible; the new view opens, or the view below a closed pop-up gets the focus back.
// Each step may take several frames: views report when they are done. Meanwhile the flow manager is busy, touches are
// disabled, and further actions are dropped, or queued when the graph says `queue`.
//
// Invariant: touches never stay disabled, although callbacks of views may trigger actions, close views or throw at any
// of these moments. So a view that fails or is gone is counted as done at once, and an action that finds no view to
// open enables touches again.
#include "core/patterns/singleton.h"
#include "engine/objects/runtime_scoped.h"
#include "engine/objects/scenes.h"
#include "flow/flow_graph.h"

#include <deque>
#include <set>

namespace Plumo {

class LoadingScreen;
class View;

class FlowManager final : public SingletonComponent<FlowManager> {
public:
    using OnViewDisplayed = engine::Callback<>;
    enum class eOrientation { PORTRAIT = 1, LANDSCAPE_LEFT = 3 };

    static constexpr const char* FLOW_ACTION_CLOSE = "CLOSE";
    static constexpr const char* INITIALIZATION_SCENE = "Initialization";
    static constexpr float EXIT_DELAY = 0.5f;

    static void Describe(engine::Type<FlowManager>& type);
    FlowManager();
    ~FlowManager() override;

    // True when the action has started; false when it was queued, dropped or refused.
    bool TriggerAction(const std::string& key, const engine::Table& parameters = {},
                       OnViewDisplayed displayed = nullptr,
                       engine::eSceneMode mode = engine::eSceneMode::ADDITIVE);
    bool IsBusy() const;

    View* CurrentView() const; // the top one, or null
    // Null, too, when there is no flow manager.
    static View* ViewOnTop() { return IsInstanceNull() ? nullptr : Instance().CurrentView(); }
    std::shared_ptr<const ViewNode> CurrentViewNode() const;
    bool IsViewOnTheStack(std::string_view key) const { return IndexOf(key) >= 0; }
    // The view that was on top before the last transition, and the last action that was triggered.
    const std::string& LastActiveViewKey() const { return m_LastActiveViewKey; }
    const std::string& LastUsedActionKey() const { return m_LastUsedActionKey; }
    bool IsIgnoringTouches() const { return m_IsIgnoringTouches; } // disables touches while actions run
    void SetIgnoringTouches(bool isIgnoring) { m_IsIgnoringTouches = isIgnoring; }

    // --- Called by views when they are done
    void OnViewClosedOrFocusLost(const engine::Table& parameters);
    void OnViewOpenedOrFocusGained();

    // --- Start
    bool Initialize(const std::string& resourcePath, const std::string& initialViewKey); // false: no graph
    void Launch();                                                                       // the initial view
    void Launch(const std::string& resourcePath, const std::string& viewKey); // that view, of another graph
    // The same, but then calls `displayed` and triggers the action. With clearViews it first unloads all views.
    void LaunchWithAction(const std::string& resourcePath, const std::string& viewKey, bool clearViews,
                          OnViewDisplayed displayed, std::string action = {}, engine::Table parameters = {});
    void LaunchFromScene(const engine::Scene& scene); // unloads the scene and launches its view
    void SetLoadingScreenPrefab(std::shared_ptr<engine::Template> screen) {
        m_LoadingPrefab = std::move(screen);
    }
    LoadingScreen* GetLoadingScreen() const { return m_LoadingScreen.Get(); }
    void SetLoadingScreen(LoadingScreen* screen); // used instead of the template's; destroys the previous one
    void SetOverlayPrefab(std::shared_ptr<engine::Template> overlay) { m_OverlayPrefab = std::move(overlay); }
    void SetActiveScene(const View& view) const; // new objects are created in its scene from now on
    void ResetActiveScene() const;
    engine::Event<> OnLoadingScreenShown, OnLoadingScreenHidden;

    // --- The platform
    bool IsAndroidBackButtonEnabled() const { return m_IsAndroidBackButtonEnabled; }
    void SetAndroidBackButtonEnabled(bool isEnabled) { m_IsAndroidBackButtonEnabled = isEnabled; }
    // Replaces what the back key does.
    void SetOnBackButtonPressed(engine::Callback<> pressed) { m_OnBackButtonPressed = std::move(pressed); }
    // The handler that is set now.
    const engine::Callback<>& OnBackButtonPressed() const { return m_OnBackButtonPressed; }
    // Raised when the back key is pressed in a view that leaves the game on it; exit_dialog.cpp listens.
    inline static engine::RuntimeScoped<engine::Event<>> OnExitRequested;
    void SetOnOrientationChanged(engine::Callback<eOrientation> changed) {
        m_OnOrientationChanged = std::move(changed);
    }
    void OnOrientationChange(const std::string& orientation); // a message of the platform
    void OnAppleTVBackButton();                               // the view's default action, and nothing else
    static void ExitToHomeScreen();                           // the game goes on in the background

    void OnFrame() override;

protected:
    void Initialize() override { SingletonComponent::Initialize(); }

private:
    struct QueuedAction {
        std::string Key;
        engine::Table Parameters;
        OnViewDisplayed Displayed;
        engine::eSceneMode Mode;
        std::shared_ptr<const Plumo::ViewNode> Node; // where the action was found; null for a global one
    };
    struct StackedView {
        engine::Ref<View> Target;
        std::string Key;
        bool NeedsOverlay = false;
    };
    using ActionRef = std::shared_ptr<const ActionNode>;
    // A running transition to another view.
    struct Transition {
        ActionRef Action;
        std::shared_ptr<const ViewNode> Target; // the view to show; null: the one below the top
        engine::Table Parameters;
        engine::eSceneMode Mode;
        bool GivesFocusBack = false; // to a view that was covered
        engine::Ref<View> Loaded;    // null while Target isn't loaded, and when it was on the stack already
    };

    bool Queue(const std::string& key, const engine::Table& parameters, OnViewDisplayed displayed,
               engine::eSceneMode mode);
    bool Reject(const std::string& key, const std::string& reason);
    bool CloseViews(const ActionNode& action, const engine::Table& parameters);
    bool WillUnload(size_t index, const ActionNode& action) const;
    void StartDisplay(ActionRef action, const engine::Table& parameters, OnViewDisplayed displayed,
                      engine::eSceneMode mode);
    engine::Routine Display(ActionRef action, engine::Table parameters, engine::eSceneMode mode);
    engine::Routine LeaveOldViews(Transition* transition);
    engine::Routine LoadNewView(Transition* transition);
    engine::Routine ShowNewView(Transition* transition);
    void Open(const ActionNode& action, void (View::*opening)(const engine::Table&),
              const engine::Table& parameters);
    void OnViewMissing(const Plumo::ViewNode& node);
    void RecoverFromMissingView();
    void PopViews(const ActionNode& action, const ViewNode* target);
    void Pop(bool atOnce);
    void Unload(View* view);
    View* FindLoadedView(const std::string& name) const;
    void Push(View& view, const ActionNode& action, const ViewNode& node);
    engine::Table ViewParameters(const engine::Table& parameters) const;
    void CompleteSequence();
    void RefreshOverlay(const ActionNode& action, const ViewNode* node);
    void ShowLoadingScreen(const engine::Table& parameters);
    void HideLoadingScreen();
    bool IsLoadingScreenBusy() const;
    void CheckQueuedActions();
    int IndexOf(std::string_view key) const; // from the bottom; -1 when it is not there
    engine::Routine Relaunch(std::string resourcePath, std::string viewKey, bool clearViews,
                             OnViewDisplayed displayed, std::string action, engine::Table parameters);
    void FinishLaunching();
    void OnBackKey();
    void NotifyLoadingScreenShown() { OnLoadingScreenShown(); }
    void NotifyLoadingScreenHidden() { OnLoadingScreenHidden(); }

    FlowGraph m_Graph;
    FlowDefaults m_Defaults;
    std::string m_InitialViewKey;
    OnViewDisplayed m_OnFinishLaunching;
    std::string m_ActionOnLaunch;
    engine::Table m_ActionParamOnLaunch;
    std::vector<StackedView> m_ViewStack; // bottom first
    // Removed from the stack, visible until the new view has loaded.
    std::vector<engine::Ref<View>> m_ViewsToPop;
    std::string m_BottomViewKey;          // bottom of the stack before the last transition
    std::set<std::string> m_MissingViews; // views not found in their scenes since the last one that was shown

    bool m_IsTriggeringAction = false, m_IsLoading = false;
    int m_NbClosingViews = 0, m_NbOpeningViews = 0;
    ActionRef m_CurrentActionNode;
    OnViewDisplayed m_CurrentOnViewDisplayed;
    engine::eSceneMode m_CurrentLoadSceneMode = engine::eSceneMode::ADDITIVE;
    std::shared_ptr<const ViewNode> m_ViewNodeOnActionTriggered;
    std::deque<QueuedAction> m_QueuedActions;
    std::string m_LastActiveViewKey, m_LastUsedActionKey;
    bool m_IsIgnoringTouches = true;

    std::shared_ptr<engine::Template> m_LoadingPrefab, m_OverlayPrefab;
    engine::Ref<LoadingScreen> m_LoadingScreen;
    engine::Ref<engine::SceneObject> m_OverlayInstance;

    bool m_IsAndroidBackButtonEnabled = true;
    engine::Callback<> m_OnBackButtonPressed;
    engine::Callback<eOrientation> m_OnOrientationChanged;
};

// Calls FlowManager::TriggerAction; returns false when there is no flow manager or the key is empty.
bool TriggerFlowAction(const std::string& key, const engine::Table& parameters = {});

} // namespace Plumo
