#pragma once
// A view is one screen: the component on the root object of its scene; scene, object and the view's `name` in the flow
// graph are the same word. The flow manager calls, in this order:
//
//     OnViewLoading, then (when IsLoading() is false) OnViewLoaded, then OpenView;
//     LoseFocus and GainFocus while a pop-up covers it; CloseView; HandleAction when it is already on top.
//
// A view that plays something while it opens, closes, or loses or gains the focus overrides the matching
// Start...Sequence, and calls the matching OnViewOpened, OnViewClosed, OnFocusLost or OnFocusGain exactly once when
// that is over: the flow manager waits for this call. Observers are notified of every change of state, with the view's
// parameters.
//
// When a new view replaces two or more stacked views, these are unloaded without CloseView. Put what must happen at the
// end of a view in any case, such as a report, into OnUnload.
#include "core/patterns/observer.h"

#include <memory>

namespace PlumoStudios::Telemetry {
class TelemetryContext;
}

namespace Plumo {

class View;

// A component below a view's object that gets the same callbacks as the view. It may refuse an action, but the flow
// manager never waits for it.
class ViewComponent : public SubjectObserver {
public:
    View* CurrentView() const { return m_View.Get(); }
    void SetCurrentView(View* view) { m_View = view; }

    // false refuses the action; parameters may be added
    virtual bool OnTriggerAction(const std::string& action, engine::Table& parameters) { return true; }
    virtual void CloseView(const engine::Table& parameters) {}
    virtual void GainFocus(const engine::Table& parameters) {}
    virtual void HandleAction(const std::string& action, const engine::Table& parameters) {}
    virtual void LoseFocus(const engine::Table& parameters) {}
    virtual void OnFocusGain() {}
    virtual void OnFocusLost() {}
    virtual void OnViewClosed() {}
    virtual void OnViewLoaded(const engine::Table& parameters) {}
    virtual void OnViewOpened() {}
    virtual void OpenView(const engine::Table& parameters) {}
    virtual void OnViewLoading(const engine::Table& parameters) {}
    virtual void StartClosingSequence() {}
    virtual void StartFocusGainingSequence() {}
    virtual void StartFocusLosingSequence() {}
    virtual void StartOpeningSequence() {}

    void OnDestroy() override;

private:
    engine::Ref<View> m_View;
};

class View : public SubjectObserver {
public:
    enum class eStateId { LOADED, OPENING, OPENED, CLOSING, CLOSED, FOCUS_LOSING, FOCUS_LOST };

    static void Describe(engine::Type<View>& type);
    View();
    ~View() override;

    const std::string& Key() const { return m_Key; } // in the flow graph
    void SetKey(std::string key) { m_Key = std::move(key); }
    eStateId State() const { return m_StateId; }
    bool IsLoading() const { return m_IsLoading; }
    void StartLoading() { m_IsLoading = true; } // the flow manager waits until StopLoading
    void StopLoading() { m_IsLoading = false; }
    // From the last call with parameters; null when there is no such key.
    const engine::Value& GetParameter(std::string_view key) const;
    bool HasParameter(std::string_view key) const { return m_Parameters.Contains(key); }
    const std::string& FromViewKey() const { return m_FromViewKey; }
    const std::string& FromActionKey() const { return m_FromActionKey; }

    virtual bool HandlesQueuedActions() const { return true; }
    virtual bool InitialLoadingState() const { return false; }
    void OnCreate() override;

    virtual void OnViewLoaded(const engine::Table& parameters);
    virtual void OpenView(const engine::Table& parameters);
    virtual void GainFocus(const engine::Table& parameters);
    virtual void CloseView(const engine::Table& parameters);
    virtual void LoseFocus(const engine::Table& parameters);
    virtual void HandleAction(const std::string& action, const engine::Table& parameters);
    // False refuses the action; parameters may be added.
    virtual bool OnTriggerAction(const std::string& action, engine::Table& parameters);
    virtual void OnViewLoading(const engine::Table& parameters);

    virtual void StartOpeningSequence();
    virtual void StartFocusGainingSequence();
    virtual void StartClosingSequence();
    virtual void StartFocusLosingSequence();
    virtual void OnViewOpened();
    virtual void OnFocusGain();
    virtual void OnViewClosed();
    virtual void OnFocusLost();
    void Unload(); // called by the flow manager before it unloads the view

protected:
    virtual void OnUnload(); // called once: when the view has closed, or is unloaded without closing
    engine::Table m_Parameters;

private:
    template <class... Parameters, class... Arguments>
    void Forward(void (ViewComponent::*hook)(Parameters...), const Arguments&... arguments);
    void SetState(eStateId state);
    void StartTelemetry();

    std::string m_Key;
    eStateId m_StateId = eStateId::CLOSED;
    bool m_IsLoading = false;
    bool m_IsLoaded = false; // until it is unloaded
    std::vector<engine::Ref<ViewComponent>> m_ViewComponents;
    std::shared_ptr<PlumoStudios::Telemetry::TelemetryContext> m_TelemetryContext;
    std::string m_FromViewKey, m_FromActionKey;
};
ENUM_NAMES(View::eStateId, LOADED, OPENING, OPENED, CLOSING, CLOSED, FOCUS_LOSING, FOCUS_LOST)

} // namespace Plumo
