/*
 * Moves the game from view to view by keeping a stack of open views, the bottom one first.
 * TriggerAction resolves an action and asks the views that must go to close, or the covered one to
 * lose its focus. When the last of them has reported back, StartDisplay runs the Display routine,
 * which pops the old views, loads the new scene and opens its view. That view's own report then
 * ends the sequence and calls the caller back. Two flags and two counters mark the time in
 * between, during which further actions go to a queue or are dropped.
 */
#include "flow/flow_manager.h"

#include "engine/graphics/pending_textures.h"
#include "engine/graphics/window.h"
#include "engine/host/input.h"
#include "engine/host/platform_calls.h"
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "flow/loading_screen.h"
#include "flow/view.h"
#include "presentation/screen/camera_manager.h"
#include "presentation/touch/touch_manager.h"

#include <algorithm>

namespace Plumo {

using namespace engine;

REGISTER_TYPE(FlowManager)

void FlowManager::Describe(Type<FlowManager>& type) {
    type.Inherits<SubjectObserver>();
    type.Method("OnOrientationChange", &FlowManager::OnOrientationChange);
}

FlowManager::FlowManager() = default;
FlowManager::~FlowManager() = default;

// --- The stack

int FlowManager::IndexOf(std::string_view key) const {
    // Gives the position from the bottom, so that a greater index means a view further up; -1 when
    // the key isn't on the stack.
    const auto found = std::ranges::find(m_ViewStack, key, &StackedView::Key);
    return found == m_ViewStack.end() ? -1 : int(found - m_ViewStack.begin());
}

View* FlowManager::CurrentView() const {
    // Null for an empty stack, and also when the stacked view itself is gone, so a filled stack is
    // no proof of a view.
    return m_ViewStack.empty() ? nullptr : m_ViewStack.back().Target.Get();
}

// Looks the key up in the graph on each call. After Initialize has replaced the graph, a view that
// is still stacked gets its new node, or null if the new graph lacks the key.
std::shared_ptr<const ViewNode> FlowManager::CurrentViewNode() const {
    return m_ViewStack.empty() ? nullptr : m_Graph.FindView(m_ViewStack.back().Key);
}

// The flag of TriggerAction covers the checks, the closing counter the wait for old views,
// m_IsLoading the Display routine, and the opening counter the wait for the new view's report.
bool FlowManager::IsBusy() const {
    return m_IsTriggeringAction || m_IsLoading || m_NbClosingViews > 0 || m_NbOpeningViews > 0;
}

// --- Triggering actions

// Values that are already in `parameters` win.
static void Merge(Table& parameters, const Table& added) {
    // The order of the calls thus sets the priority. If MOOD is "calm" in the parameters and
    // "wild" in the added ones, it stays "calm" and the clash is logged.
    for (const auto& [key, value] : added) {
        if (const Value* existing = parameters.Find(key))
            Log::Info("Tried to add the parameter " + key + " twice with the values \"" + existing->ToText() +
                      "\" and \"" + value.ToText() + "\"");
        else
            parameters.Append(key, value);
    }
}

// Keeps an action that comes during a transition, if it is marked for queuing; an unknown or
// unmarked one is dropped.
bool FlowManager::Queue(const std::string& key, const Table& parameters, OnViewDisplayed displayed,
                        eSceneMode mode) {
    const auto current = CurrentViewNode();
    // Searches the view that the running transition started from, then the current one, then the
    // graph. An action found in the first is tied to that view by `node`; the others are stored
    // with null and may run on any view.
    std::shared_ptr<const ViewNode> node = m_ViewNodeOnActionTriggered;
    ActionRef action = node ? node->GetAction(key) : nullptr;
    if (!action) {
        if (current && current != node) action = current->GetAction(key);
        if (!action) action = m_Graph.FindAction(key);
        node = nullptr;
    }
    if (action && action->Queue)
        m_QueuedActions.push_back({key, parameters, std::move(displayed), mode, node});
    // False in both cases: the caller learns that nothing has started, not whether the action was
    // queued.
    return false;
}

bool FlowManager::Reject(const std::string& key, const std::string& reason) {
    Log::Info("Can't trigger the action " + key + " as " + reason);
    // Undoes the flag that TriggerAction has set. If it stayed, IsBusy would hold from then on and
    // later actions would no longer start.
    m_IsTriggeringAction = false;
    return false;
}

// True means that the transition has started; `displayed` tells when the view is there. False
// means rejected, queued or dropped.
bool FlowManager::TriggerAction(const std::string& key, const Table& parameters, OnViewDisplayed displayed,
                                eSceneMode mode) {
    if (IsBusy()) return Queue(key, parameters, std::move(displayed), mode);
    m_IsTriggeringAction = true;
    const auto node = CurrentViewNode();
    if (!node) return Reject(key, "the current view is null");
    // A view's own action hides one of the graph with the same key.
    ActionRef action = node->GetAction(key);
    if (!action) action = m_Graph.FindAction(key);
    if (!action) return Reject(key, "it isn't defined in the view " + node->Key);
    m_LastUsedActionKey = action->Key;
    // An action without a view passes this check, since it closes the top view and needs no
    // target.
    if (!action->View.empty() && !m_Graph.FindView(action->View))
        return Reject(key, "the view " + action->View + " isn't defined");

    // Starts from the caller's parameters, so they win over those of the action. The view is asked
    // with the merged set.
    Table merged = parameters;
    Merge(merged, action->Parameters);
    View* view = CurrentView();
    bool isAllowed = true; // an exception of the view must not leave the flow manager busy
    if (view) CatchAndLog(view->Name(), [&] { isAllowed = view->OnTriggerAction(key, merged); });
    if (!isAllowed)
        return Reject(key, "the current view " + node->Key +
                               " canceled it in the virtual function OnTriggerAction");

    // CompleteSequence turns the touches on again, or ShowNewView when there is no view to open.
    if (m_IsIgnoringTouches) TouchManager::Instance().SetIsHandlingTouches(false);
    // All four members have to be set before CloseViews: a view may report from inside its
    // CloseView, and OnViewClosedOrFocusLost goes on with what is stored here.
    m_ViewNodeOnActionTriggered = node;
    m_CurrentOnViewDisplayed = displayed;
    m_CurrentActionNode = action;
    m_CurrentLoadSceneMode = mode;
    if (!CloseViews(*action, merged)) StartDisplay(action, merged, std::move(displayed), mode);
    // A transition that is still running is now marked as busy by the closing counter, by
    // m_IsLoading or by the opening counter.
    m_IsTriggeringAction = false;
    return true;
}

// Must agree with PopViews: a view that was closed and stays on the stack would get the focus back later.
bool FlowManager::WillUnload(size_t index, const ActionNode& action) const {
    // The top view is the last entry. An action without a view closes this one alone.
    const bool isTop = index + 1 == m_ViewStack.size();
    if (action.View.empty()) return isTop;
    // With the stack A, B, C and an action to B, the target is 1: C at 2 must go, A at 0 stays,
    // and B goes only if the action reloads it.
    if (const int target = IndexOf(action.View); target >= 0)
        return int(index) > target || (int(index) == target && action.Reload);
    if (!action.Popup) return true;
    // The bottom view stays under a pop-up in either case. With A, B, C, UnstackAllPopup closes B
    // and C, UnstackPreviousPopup just C.
    return index > 0 && (action.UnstackAllPopup || (isTop && action.UnstackPreviousPopup));
}

// Closes the views that must go, or takes the focus from the one that will be covered. Returns false when there is no
// view to wait for. A new view that replaces two or more stacked views closes none of them: Display unloads them all.
bool FlowManager::CloseViews(const ActionNode& action, const Table& parameters) {
    const bool isTargetOpen = !action.View.empty() && IndexOf(action.View) >= 0;
    // A single stacked view doesn't take this shortcut: it is asked to close, and Display waits
    // for its report.
    if (!isTargetOpen && m_ViewStack.size() >= 2 && !action.Popup && !action.View.empty() &&
        !action.UnstackAllPopup && !action.UnstackPreviousPopup)
        return false;
    // Gathered before the first view is closed, because the last report starts Display, which pops
    // entries from the stack.
    std::vector<Ref<View>> closing;
    for (size_t i = 0; i < m_ViewStack.size(); ++i)
        if (m_ViewStack[i].Target && WillUnload(i, action)) closing.push_back(m_ViewStack[i].Target);
    if (!closing.empty()) {
        // Set to the full number before the first call. A view that reports at once would
        // otherwise find 0, and its report would be ignored. With three views the counter goes 3,
        // 2, 1, 0 and the last report starts Display.
        m_NbClosingViews = int(closing.size());
        for (const Ref<View>& view : closing) {
            if (view && CatchAndLog(view->Name(), [&] { view->CloseView(parameters); })) continue;
            OnViewClosedOrFocusLost(parameters); // count a view that fails or is gone as done
        }
        return true;
    }
    View* top = CurrentView();
    // Nobody has to lose the focus when the top view is the target itself, when the stack has no
    // live view on top, or when a closing action found no view to close.
    if (action.View.empty() || !top || m_ViewStack.back().Key == action.View) return false;
    // Losing the focus uses the same counter and the same report as closing, so the rest of the
    // sequence is equal for both.
    m_NbClosingViews = 1;
    if (!CatchAndLog(top->Name(), [&] { top->LoseFocus(parameters); })) OnViewClosedOrFocusLost(parameters);
    return true;
}

void FlowManager::OnViewClosedOrFocusLost(const Table& parameters) {
    // A report that nobody waits for is ignored, such as a late one after Relaunch has reset the
    // counter. While other views are still closing, it just counts down.
    if (m_NbClosingViews <= 0 || --m_NbClosingViews > 0) return;
    const Table copy = parameters; // the calling view, which owns the parameters, may be destroyed
    StartDisplay(m_CurrentActionNode, copy, m_CurrentOnViewDisplayed, m_CurrentLoadSceneMode);
}

void FlowManager::OnViewOpenedOrFocusGained() {
    // Differs from the closing side: a report at counter 0 also completes the sequence. At 2 it
    // counts down to 1 and waits, at 1 it completes.
    if (m_NbOpeningViews > 0 && --m_NbOpeningViews > 0) return;
    CompleteSequence();
}

void FlowManager::CompleteSequence() {
    // Emptied before the call, so that the callback runs once and an action that it triggers can
    // store its own callback here without losing it afterwards.
    const OnViewDisplayed displayed = std::exchange(m_CurrentOnViewDisplayed, nullptr);
    if (displayed.IsAlive()) CatchAndLog("view displayed", [&] { displayed(); });
    // The callback may have triggered the next action already.
    if (m_IsIgnoringTouches && !IsBusy()) TouchManager::Instance().SetIsHandlingTouches(true);
}

// --- Display: unloads the old views, loads and opens the new one

void FlowManager::StartDisplay(ActionRef action, const Table& parameters, OnViewDisplayed displayed,
                               eSceneMode mode) {
    // One Display at a time. This test comes before the callback is stored, so a refused start
    // leaves that of the running transition alone.
    if (m_IsLoading || !action) return;
    m_IsLoading = true;
    m_CurrentOnViewDisplayed = std::move(displayed);
    StartRoutine(Display(std::move(action), parameters, mode));
}

// Runs the three parts one after the other, without a frame between them.
Routine FlowManager::Display(ActionRef action, Table parameters, eSceneMode mode) {
    const auto target = action->View.empty() ? nullptr : m_Graph.FindView(action->View);
    // Lives in this routine's frame, which outlasts the three parts, so they can keep a pointer to
    // it while they wait over several frames. It carries the loaded view and the focus decision
    // from one part to the next.
    Transition transition{action, target, parameters, mode};
    // Each part is stepped by hand, and what it waits for is passed on as this routine's own wait.
    Routine leave = LeaveOldViews(&transition);
    while (leave.Step()) co_await leave.Current();
    Routine load = LoadNewView(&transition);
    while (load.Step()) co_await load.Current();
    Routine show = ShowNewView(&transition);
    while (show.Step()) co_await show.Current();
}

// Pops the views that the new one replaces. With a loading screen they are unloaded behind it; otherwise they stay visible
// until the new view has loaded.
Routine FlowManager::LeaveOldViews(Transition* transition) {
    const ActionNode& action = *transition->Action;
    // Read before anything is popped, because it becomes the "FROM" parameter of the next view.
    if (const auto current = CurrentViewNode()) m_LastActiveViewKey = current->Key;
    if (action.Loading) {
        ShowLoadingScreen(transition->Parameters);
        while (IsLoadingScreenBusy()) co_await NextFrame();
        if (m_LoadingScreen) PendingTextures::Begin();
    }
    const size_t before = m_ViewStack.size();
    // Kept for RecoverFromMissingView, which runs when the stack may be empty already.
    if (before > 0) m_BottomViewKey = m_ViewStack.front().Key;
    PopViews(action, transition->Target.get());
    // A smaller stack means that a view below may have come to the top. With A, B and a closing
    // action it shrinks from 2 to 1, and A gets the focus back.
    transition->GivesFocusBack = m_ViewStack.size() < before;
    if (action.Loading && transition->Target) {
        RefreshOverlay(action, nullptr);
        co_await NextFrame(); // the popped views are destroyed by then
    }
}

// Loads the new view, unless it is on the stack already, and unloads the old ones.
Routine FlowManager::LoadNewView(Transition* transition) {
    const ActionNode& action = *transition->Action;
    const ViewNode* node = transition->Target.get();
    const uint64_t begin = Clock::Frame();
    // PopViews has removed everything above a target that was on the stack, so such a target is on
    // top here and isn't loaded again, unless the action reloads it.
    if (node && (m_ViewStack.empty() || m_ViewStack.back().Key != node->Key || action.Reload)) {
        Window::SkipVsync(); // don't wait for the usual frame time: the next frame loads the view
        // Loads in the background when there is something to look at meanwhile: old views or the
        // loading screen. The very first view is loaded directly, with a frame's wait before it is
        // searched.
        if (!m_ViewStack.empty() || !m_ViewsToPop.empty() || action.Loading) {
            const Ref<SceneLoad> load = Scenes::LoadAsync(node->Name, transition->Mode);
            co_await load;
        } else {
            CatchAndLog("flow", [&] { Scenes::Load(node->Name, transition->Mode); });
            co_await NextFrame();
        }
        // A reference into the transition, so that ShowNewView sees the view as well and opens it
        // instead of just giving it the focus.
        Ref<View>& loaded = transition->Loaded;
        loaded = FindLoadedView(node->Name);
        if (loaded) {
            loaded->SetKey(node->Key);
            CatchAndLog(node->Name, [&] { loaded->OnViewLoading(transition->Parameters); });
            while (loaded && loaded->IsLoading()) co_await NextFrame();
        }
        // Tested again, since the view may have gone during the wait above.
        if (loaded)
            Push(*loaded, action, *node);
        else
            OnViewMissing(*node);
    }
    // After loading, because the two views share many resources.
    if (action.Loading) Resources::ReleaseUnusedSince(begin);
    // Holds the views popped with Pop(false), which stayed visible until the new one was ready.
    while (!m_ViewsToPop.empty()) { // the last popped first
        Unload(m_ViewsToPop.back().Get());
        m_ViewsToPop.pop_back();
    }
    if (!action.Loading) RefreshOverlay(action, node);
}

// Opens the view that is on top now, once the loading screen is gone.
Routine FlowManager::ShowNewView(Transition* transition) {
    const bool isLoading = transition->Action->Loading;
    const Ref<View> loaded = transition->Loaded;
    // A closing action is content with whatever view is on top. Otherwise the top must be the
    // target, and for a reload it must also have been loaded by this transition.
    const bool isFound =
        CurrentView() && (!transition->Target || (m_ViewStack.back().Key == transition->Target->Key &&
                                                  (loaded || !transition->Action->Reload)));
    Table parameters;
    if (isFound) {
        if (!CameraManager::IsInstanceNull())
            CameraManager::Instance().RefreshCamerasForScene(m_ViewStack.back().Key);
        // Has to wait until the stack is final, because the top view adds its own parameters.
        parameters = ViewParameters(transition->Parameters);
        // Called while a loading screen still covers the view; OpenView follows after the screen
        // has gone.
        if (loaded) CatchAndLog(loaded->Name(), [&] { loaded->OnViewLoaded(parameters); });
    }
    if (isLoading) {
        if (m_LoadingScreen) PendingTextures::Begin(); // wait for the new view's textures
        while (!PendingTextures::AreComplete()) co_await NextFrame();
        PendingTextures::End();
        HideLoadingScreen();
        while (IsLoadingScreenBusy()) co_await NextFrame();
    }
    // RecoverFromMissingView needs this too, as StartDisplay refuses to start while m_IsLoading is
    // set.
    m_IsTriggeringAction = m_IsLoading = false; // from here on the view may trigger actions
    if (isFound && CurrentView()) {
        // A view has been shown, so those that were missing before may be tried again in a later
        // recovery.
        m_MissingViews.clear();
        // A new view opens, an uncovered one gains the focus. Null stands for a view that was on
        // top before and still is, for example when an action leads to the current view without
        // reloading it.
        const auto opening = loaded                       ? &View::OpenView
                             : transition->GivesFocusBack ? &View::GainFocus
                                                          : nullptr;
        Open(*transition->Action, opening, parameters);
    } else {
        // No view will report here, so CompleteSequence can't be relied on to turn the touches on.
        if (m_IsIgnoringTouches) TouchManager::Instance().SetIsHandlingTouches(true);
        RecoverFromMissingView();
    }
    CheckQueuedActions();
    // With a loading screen, LoadNewView has already released the unused resources.
    if (!isLoading) {
        co_await NextFrame(); // the old view's scene is gone then
        Resources::ReleaseUnused();
    }
}

// Opens the top view or gives it the focus back; a view that was on top all the time only gets the action.
void FlowManager::Open(const ActionNode& action, void (View::*opening)(const Table&),
                       const Table& parameters) {
    const Ref<View> view = CurrentView();
    if (opening) {
        // Counted before the call, because the view may report from inside it.
        ++m_NbOpeningViews;
        const bool hasOpened = CatchAndLog(view->Name(), [&] { (view.Get()->*opening)(parameters); });
        if (!hasOpened) OnViewOpenedOrFocusGained(); // count a view that fails to open as done
    } else {
        CatchAndLog(view->Name(), [&] { view->HandleAction(action.Key, parameters); });
        // HandleAction is followed by no report, so the sequence ends here.
        CompleteSequence();
    }
    // Observers are told once the call has returned, without waiting for the view's report.
    NotifyObservers(parameters);
}

void FlowManager::OnViewMissing(const Plumo::ViewNode& node) {
    Log::Error("No view named \"" + node.Name +
               "\" was found after its scene was loaded: the view's name has to " +
               "match the name of its root object in the scene");
    // Keeps RecoverFromMissingView from trying this view again until another one has been shown.
    m_MissingViews.insert(node.Key);
    if (Scene* scene = Scenes::Find(node.Name)) Scenes::Unload(*scene); // no view in it would ever unload it
}

// Recovers when an action could show no view, so that the screen doesn't stay empty. A covered view gets the focus
// back. Without one, the previous view opens again, unless it has no telemetry (such as a film, which would only lead
// on to the same missing view). If that fails, too, the first view with `exitsOnBack` opens, or
// else the initial one.
void FlowManager::RecoverFromMissingView() {
    if (View* top = CurrentView()) {
        // A top view in any other state is left as it is, since it has no lost focus to regain.
        if (top->State() == View::eStateId::FOCUS_LOST)
            Open(ActionNode({}, {}), &View::GainFocus, ViewParameters({}));
        return;
    }
    // Candidates in order of preference. Each view that turns out to be missing leads back here
    // through another Display and is then skipped, so the search moves on to the next key.
    std::vector<std::string> keys;
    const auto before = m_Graph.FindView(m_BottomViewKey);
    if (before && before->TrackTelemetry) keys.push_back(before->Key);
    for (const auto& node : m_Graph.Views)
        if (node->ExitsOnBack) keys.push_back(node->Key);
    keys.push_back(m_InitialViewKey);
    for (const std::string& key : keys) {
        if (m_MissingViews.contains(key) || !m_Graph.FindView(key)) continue;
        auto action = std::make_shared<ActionNode>(std::string(), key);
        action->Loading = true;
        // Doesn't go through TriggerAction, which rejects every action when no view is current.
        return StartDisplay(std::move(action), {}, nullptr, eSceneMode::ADDITIVE);
    }
}

void FlowManager::PopViews(const ActionNode& action, const ViewNode* target) {
    if (!target) {
        // Not at once, even with a loading screen: LoadNewView unloads it later.
        if (!m_ViewStack.empty()) Pop(false);
        RefreshOverlay(action, nullptr);
        return;
    }
    if (m_ViewStack.empty()) return;
    const int existing = IndexOf(target->Key);
    // With A, B, C and the target A at 0, C and B are popped until one entry is left.
    if (existing >= 0)
        while (int(m_ViewStack.size()) > existing + 1) Pop(action.Loading);
    // True for each target that was on the stack, as the loop above has uncovered it. The branches
    // below therefore deal with targets that are new.
    if (m_ViewStack.back().Key == target->Key) {
        if (action.Reload) Pop(action.Loading);
    } else if (!action.Popup) {
        while (!m_ViewStack.empty()) Pop(action.Loading);
    } else if (action.UnstackAllPopup) {
        while (m_ViewStack.size() > 1) Pop(action.Loading);
        RefreshOverlay(action, nullptr);
    } else if (action.UnstackPreviousPopup && m_ViewStack.size() > 1) {
        Pop(action.Loading);
        RefreshOverlay(action, nullptr);
    }
}

void FlowManager::Pop(bool atOnce) {
    // Copied first, since pop_back destroys the entry that holds it.
    const Ref<View> view = m_ViewStack.back().Target;
    m_ViewStack.pop_back();
    if (atOnce)
        Unload(view.Get());
    else
        m_ViewsToPop.push_back(view);
}

void FlowManager::Unload(View* view) {
    if (!view) return;
    // An exception in the view is logged here, so its scene is still unloaded below.
    CatchAndLog(view->Name(), [&] { view->Unload(); });
    Scene* scene = view->Owner().GetScene();
    // Hides the view right away, whenever its scene actually goes.
    view->Owner().SetActive(false);
    if (scene) Scenes::Unload(*scene);
}

// With two scenes of one name, finds the one loaded last.
View* FlowManager::FindLoadedView(const std::string& name) const {
    View* found = nullptr;
    for (View* view : Scenes::FindAll<View>()) {
        // Skips the views that are already managed. During a reload, the old view with the same
        // name may still wait in m_ViewsToPop and must not be taken for the new one.
        const auto isView = [&](const Ref<View>& other) { return other == view; };
        if (view->Name() == name && std::ranges::none_of(m_ViewStack, isView, &StackedView::Target) &&
            std::ranges::none_of(m_ViewsToPop, isView))
            found = view;
    }
    return found;
}

void FlowManager::Push(View& view, const ActionNode& action, const ViewNode& node) {
    if (action.Reposition) {
        // The size before push_back is the number of views below. With the default depths, a
        // pop-up over one view gets -3 + -1 * 1 = -4, over two views -5; other views get 0.
        const float below = float(m_ViewStack.size());
        view.Owner().SetLocalPosition(
            {0, 0, action.Popup ? m_Defaults.PopupDepth + m_Defaults.PopupDepthOffset * below : 0});
    }
    m_ViewStack.push_back({&view, node.Key, action.Popup && action.Overlay});
}

// "FROM" wins over the caller's parameters, those over the action's, those over the view's own.
Table FlowManager::ViewParameters(const Table& parameters) const {
    Table merged;
    // Merge keeps what is there already, so the values are added from the strongest to the
    // weakest.
    merged.Set(ActionNode::FROM_PARAM, m_LastActiveViewKey);
    Merge(merged, parameters);
    if (const auto node = CurrentViewNode()) Merge(merged, node->Parameters);
    return merged;
}

// --- The overlay behind pop-ups, and the loading screen

void FlowManager::RefreshOverlay(const ActionNode& action, const ViewNode* node) {
    // The action is asked as well, because its pop-up may not be on the stack yet.
    const bool isNeeded =
        std::ranges::any_of(m_ViewStack, &StackedView::NeedsOverlay) || (action.Popup && action.Overlay);
    if (!isNeeded) {
        if (m_OverlayInstance) m_OverlayInstance->SetActive(false);
        return;
    }
    // Created at the first need and then reused; from there on it is just switched on and off.
    if (!m_OverlayInstance) {
        if (!m_OverlayPrefab) return;
        m_OverlayInstance = &Instantiate(*m_OverlayPrefab, &Owner());
    }
    float depth = m_Defaults.OverlayDepth;
    const View* top = CurrentView();
    // With the defaults, a pop-up at -4 and an offset of 1 give -3, which is less than -2.9 and is
    // used. A pop-up at -3 would give -2, so the overlay stays at -2.9.
    if (top && (node || m_Defaults.HasOverlayOffset))
        depth = std::min(
            top->Owner().LocalPosition().z + (node ? node->OverlayOffset : m_Defaults.OverlayOffset), depth);
    m_OverlayInstance->SetLocalPosition({0, 0, depth});
    m_OverlayInstance->SetActive(true);
}

void FlowManager::ShowLoadingScreen(const Table& parameters) {
    if (!m_LoadingScreen && m_LoadingPrefab) m_LoadingScreen = Instantiate<LoadingScreen>(*m_LoadingPrefab);
    // Without a screen and a prefab the transition goes on uncovered: IsLoadingScreenBusy is false
    // then, and Display doesn't wait.
    if (!m_LoadingScreen) return;
    SceneObject& screen = m_LoadingScreen->Owner();
    screen.SetParent(&Owner(), false);
    screen.SetLocalPosition({0, 0, m_Defaults.LoadingDepth});
    m_LoadingScreen->Show({this, &FlowManager::NotifyLoadingScreenShown}, parameters);
}

void FlowManager::SetLoadingScreen(LoadingScreen* screen) {
    // Setting the same screen again changes nothing; a different one, or null, destroys the screen
    // that is still there.
    if (m_LoadingScreen && m_LoadingScreen.Get() != screen) {
        Log::Warning("Tried to set a new loading screen while the previous was not destroyed");
        Destroy(&m_LoadingScreen->Owner());
    }
    m_LoadingScreen = screen;
}

void FlowManager::HideLoadingScreen() {
    if (m_LoadingScreen) m_LoadingScreen->Hide({this, &FlowManager::NotifyLoadingScreenHidden});
}

bool FlowManager::IsLoadingScreenBusy() const { return m_LoadingScreen && m_LoadingScreen->IsBusy(); }

// --- Queued actions

void FlowManager::CheckQueuedActions() {
    const auto node = CurrentViewNode();
    const View* view = CurrentView();
    if (!m_QueuedActions.empty() && view && view->HandlesQueuedActions()) {
        // The due actions are moved out first, because TriggerAction may add to m_QueuedActions
        // through Queue while they are being run.
        std::deque<QueuedAction> due;
        std::erase_if(m_QueuedActions, [&](QueuedAction& action) {
            // An action tied to a view waits until that view is current again; one without a node
            // is due on any view.
            if (action.Node && action.Node != node) return false;
            due.push_back(std::move(action));
            return true;
        });
        // One that finds the flow manager busy goes through Queue again, and stays there only if
        // the queue isn't cleared below.
        for (QueuedAction& action : due)
            TriggerAction(action.Key, action.Parameters, action.Displayed, action.Mode);
    }
    // Read again, because the actions above may have changed the stack.
    const auto now = CurrentViewNode();
    if (m_Defaults.ClearActionQueue || (now && now->ClearActionQueue)) m_QueuedActions.clear();
    m_ViewNodeOnActionTriggered = nullptr;
}

// --- Start

bool FlowManager::Initialize(const std::string& resourcePath, const std::string& initialViewKey) {
    // An empty key keeps the earlier one, which Relaunch makes use of.
    if (!initialViewKey.empty()) m_InitialViewKey = initialViewKey;
    if (resourcePath.empty()) return true;
    m_IsTriggeringAction = m_IsLoading = false;
    // Emptied before loading, so that after a failure no view of the old graph can be found and
    // Launch shows nothing.
    m_Graph = {};
    try {
        m_Graph = FlowGraph::Load(resourcePath, m_Defaults);
    } catch (const std::exception& error) {
        Log::Error(error.what());
        return false;
    }
    return true;
}

void FlowManager::Launch() {
    if (m_InitialViewKey.empty())
        return Log::Error("Cannot launch flow. m_InitialViewKey is null/empty. Was Initialize() called?");
    // Starts the display directly, since TriggerAction needs a current view and there is none yet.
    // A key that the graph doesn't know has no effect.
    if (m_Graph.FindView(m_InitialViewKey))
        StartDisplay(std::make_shared<ActionNode>(std::string(), m_InitialViewKey), {}, nullptr,
                     eSceneMode::ADDITIVE);
}

void FlowManager::Launch(const std::string& resourcePath, const std::string& viewKey) {
    Initialize(resourcePath, viewKey);
    Launch();
}

void FlowManager::LaunchWithAction(const std::string& resourcePath, const std::string& viewKey,
                                   bool clearViews, OnViewDisplayed displayed, std::string action,
                                   Table parameters) {
    // The routine gets its own copies of the texts, because it may wait for frames after this call
    // has returned.
    StartRoutine(Relaunch(resourcePath, viewKey, clearViews, std::move(displayed), std::move(action),
                          std::move(parameters)));
}

Routine FlowManager::Relaunch(std::string resourcePath, std::string viewKey, bool clearViews,
                              OnViewDisplayed displayed, std::string action, Table parameters) {
    while (m_IsLoading) co_await NextFrame(); // a view that is still loading would end up above the new one
    m_NbClosingViews = m_NbOpeningViews = 0;  // don't wait for the old views
    // Leaves m_InitialViewKey as it is: `viewKey` counts for this launch alone.
    Initialize(resourcePath, {});
    // These three wait for FinishLaunching, which runs as the callback of the display started
    // below.
    m_OnFinishLaunching = std::move(displayed);
    m_ActionOnLaunch = std::move(action);
    m_ActionParamOnLaunch = std::move(parameters);
    while (clearViews && !m_ViewStack.empty()) Pop(true);
    if (clearViews && m_OverlayInstance) m_OverlayInstance->SetActive(false);
    if (m_Graph.FindView(viewKey))
        StartDisplay(std::make_shared<ActionNode>(std::string(), viewKey), {},
                     {this, &FlowManager::FinishLaunching}, m_CurrentLoadSceneMode);
}

void FlowManager::FinishLaunching() {
    const OnViewDisplayed displayed = std::exchange(m_OnFinishLaunching, nullptr);
    if (displayed.IsAlive()) displayed();
    const std::string action = std::exchange(m_ActionOnLaunch, {});
    // Runs after the view has reported. If the callback above has started a transition of its own,
    // this action goes to Queue instead.
    if (!action.empty()) TriggerAction(action, std::exchange(m_ActionParamOnLaunch, {}));
}

void FlowManager::SetActiveScene(const View& view) const {
    if (Scene* scene = view.Owner().GetScene()) Scenes::SetActive(*scene);
}

void FlowManager::ResetActiveScene() const {
    // When that scene isn't loaded, the active scene stays.
    if (Scene* scene = Scenes::Find(INITIALIZATION_SCENE)) Scenes::SetActive(*scene);
}

void FlowManager::LaunchFromScene(const Scene& scene) {
    if (scene.Name() == INITIALIZATION_SCENE) return Launch();
    // Compares with the view's name rather than its key, as a view's scene is loaded by that name.
    // A scene that belongs to no view is left alone and nothing is launched.
    const auto view =
        std::ranges::find_if(m_Graph.Views, [&](const auto& node) { return node->Name == scene.Name(); });
    if (view == m_Graph.Views.end()) return;
    m_InitialViewKey = (*view)->Key;
    // Launch loads the scene again as a regular view, so the copy that is already open has to go
    // first.
    Scenes::Unload(scene.Name());
    Launch();
}

// --- The platform

void FlowManager::OnFrame() {
    if (m_IsAndroidBackButtonEnabled && Input::WasReleased(eKey::ESCAPE)) OnBackKey();
}

void FlowManager::OnBackKey() {
    const auto node = CurrentViewNode();
    // While touches are off, as during a transition that ignores them, the back key does nothing
    // either.
    if (!node || !TouchManager::Instance().IsHandlingTouches()) return;
    // A registered callback replaces the view's behaviour entirely; leaving the game comes before
    // the default action.
    if (m_OnBackButtonPressed.IsAlive())
        m_OnBackButtonPressed();
    else if (node->ExitsOnBack)
        OnExitRequested();
    else if (!node->DefaultAction.empty())
        TriggerAction(node->DefaultAction);
}

// Knows the default action alone: the callback, `ExitsOnBack` and the state of the touches play no
// part here.
void FlowManager::OnAppleTVBackButton() {
    const auto node = CurrentViewNode();
    if (node && !node->DefaultAction.empty()) TriggerAction(node->DefaultAction);
}

void FlowManager::OnOrientationChange(const std::string& orientation) {
    if (m_OnOrientationChanged.IsAlive())
        m_OnOrientationChanged(orientation == "PORTRAIT" ? eOrientation::PORTRAIT
                                                         : eOrientation::LANDSCAPE_LEFT);
}

// The argument true lets Android move the task to the back even if this activity isn't its root;
// the game goes on existing there.
void FlowManager::ExitToHomeScreen() { CallPlatform("android.app.Activity", "moveTaskToBack", {true}); }

// Can be called before the flow manager exists or with an empty key, and then returns false. An
// action that was merely queued also gives false.
bool TriggerFlowAction(const std::string& key, const Table& parameters) {
    return !key.empty() && !FlowManager::IsInstanceNull() &&
           FlowManager::Instance().TriggerAction(key, parameters);
}

} // namespace Plumo
