// Views of the flow: whatever is triggered and when, each view is opened, covered and closed in turn, and the next action works.
#include "random/model.h"

#include "engine/objects/resources.h"
#include "engine/objects/scenes.h"
#include "flow/flow_manager.h"
#include "flow/loading_screen.h"
#include "flow/view.h"
#include "presentation/touch/touch_manager.h"

#include <regex>

using namespace Plumo;

namespace {

// The ways of opening a view that the random steps mix: plain, behind the loading screen, and as a
// pop-up that is queued, loaded again or put in place of others. The closing action stands inside
// P and Q instead of beside the rest, so the constructor adds its step by hand.
constexpr const char* FLOW = R"(<flow>
  <action key="open screen A" view="A"/>
  <action key="open screen B behind the loading screen" view="B" loading="true"/>
  <action key="open B as a pop-up" view="B" popup="true"/>
  <action key="open pop-up P" view="P" popup="true"/>
  <action key="open pop-up P, later if the flow is busy" view="P" popup="true" queue="true"/>
  <action key="open pop-up Q, loaded again" view="Q" popup="true" reload="true"/>
  <action key="open pop-up Q in place of the top one" view="Q" popup="true" unstackPreviousPopup="true"/>
  <action key="open pop-up Q in place of all" view="Q" popup="true" unstackAllPopup="true"/>
  <view key="A" name="A"/> <view key="B" name="B"/>
  <view key="P" name="P"><action key="close the pop-up"/></view>
  <view key="Q" name="Q"><action key="close the pop-up"/></view>
</flow>)";

// A view without animations: each of its four sequences waits s_Frames frames, notes its name in
// m_Life, reports back to View and lets the model check the notes so far.
class RandomView final : public View {
public:
    static void Describe(engine::Type<RandomView>& type) { type.Inherits<View>(); }
    std::string Life() const { return Key() + ":" + m_Life; } // the callbacks so far

    inline static int s_Frames; // that each callback is delayed by
    inline static std::function<void(const RandomView&)> s_Called;

private:
    void StartOpeningSequence() override { StartRoutine(Call(" opened", &View::OnViewOpened)); }
    void StartFocusLosingSequence() override { StartRoutine(Call(" covered", &View::OnFocusLost)); }
    void StartFocusGainingSequence() override { StartRoutine(Call(" uncovered", &View::OnFocusGain)); }
    void StartClosingSequence() override { StartRoutine(Call(" closed", &View::OnViewClosed)); }
    // A coroutine, so the name comes by value: the caller's temporary string is gone by the time a
    // delayed step reads it.
    engine::Routine Call(std::string name, void (View::*callback)()) {
        for (int i = 0; i < s_Frames; ++i) co_await engine::NextFrame();
        // Noted before the callback, so that a sequence started from within the callback adds its
        // own note after this one.
        m_Life += name;
        (this->*callback)();
        s_Called(*this);
    }
    std::string m_Life;
};
REGISTER_TYPE(RandomView)

class Views final : public Model {
public:
    explicit Views(unsigned seed)
        : Model(seed) {
        m_Installation.AddContent("resources/XML/Flow.xml", FLOW);
        m_Installation.AddContent(
            "resources/Screen.json",
            R"({"components": [{"type": "ScreenBufferLoadingScreen", "m_FadeDuration": 0.1}]})");
        for (const std::string name : {"A", "B", "P", "Q"})
            m_Installation.AddContent("scenes/" + name + ".json",
                                      R"({"objects": [{"components": [{"type": "RandomView"}], "name": ")" +
                                          name + "\"}]}");
        m_Runtime.emplace(m_Installation.Options());
        FlowDefaults unused;
        // Takes the steps from the same file that Launch gets, so an action added beside the
        // others in FLOW is tried without further code.
        for (const auto& action : FlowGraph::Load("XML/Flow", unused).Actions)
            Step(action->Key, [this, action] { Trigger(action->Key); });
        Step("close the pop-up", [this] { Trigger("close the pop-up"); });
        // Toggles between 0 and 3 frames: 3 - 0 is 3, and 3 - 3 is 0 again.
        Step("views change slowly or at once", [] { RandomView::s_Frames = 3 - RandomView::s_Frames; });
        // Both statics outlive the model, so each new one sets them again. It must happen before
        // Launch, as the first view to open calls s_Called, and an empty std::function throws.
        RandomView::s_Frames = 0;
        RandomView::s_Called = [this](const RandomView& view) {
            // The whole text has to match: "P: opened covered uncovered closed" does, and so does
            // "P: opened covered closed", for a view closed while it lies under another. "P:
            // opened uncovered" and "P: opened closed covered" don't.
            static const std::regex SOUND("\\w: opened( covered uncovered)*( covered)?( closed)?");
            Expect(std::regex_match(view.Life(), SOUND), "a view's callbacks come in turn", view.Life());
            Called("the last callback of " + view.Life());
        };
        Flow().SetLoadingScreenPrefab(engine::Resources::Load<engine::Template>("Screen"));
        Flow().Launch("XML/Flow", "A");
        m_Runtime->Frames(5);
    }

private:
    static FlowManager& Flow() { return FlowManager::Instance(); }
    void Trigger(const std::string& action) {
        FlowManager::OnViewDisplayed displayed;
        if (!Flow().IsBusy()) displayed = {&Flow(), [this] { --m_Awaited; }}; // else it may be dropped later
        // Counts up only after TriggerAction returns. If the callback comes during the call, the
        // count passes through -1 and is back at 0 here, which is why it's signed and checked only
        // in Finish.
        if (Flow().TriggerAction(action, {}, displayed)) ++m_Awaited;
    }
    void Finish() override {
        // Fades, delayed callbacks and queued pop-ups need time to end, since the checks below
        // hold only for a flow at rest.
        m_Runtime->Frames(60);
        Expect(!Flow().IsBusy(), "the flow isn't busy");
        Expect(TouchManager::Instance().IsHandlingTouches(), "touches are handled");
        Expect(m_Awaited == 0, "each accepted action calls back once");
        // Goes through the views that still exist, so one that has left the stack and wasn't
        // destroyed is found too.
        for (const auto* view : engine::Scenes::FindAll<RandomView>(true)) {
            Expect(Flow().IsViewOnTheStack(view->Key()), "views that were left are gone", view->Life());
            const bool isTop = view == Flow().CurrentView();
            Expect(view->State() == (isTop ? View::eStateId::OPENED : View::eStateId::FOCUS_LOST),
                   "the top view is open, the others are covered", view->Life());
        }
    }

    int m_Awaited = 0; // callbacks of accepted actions
};

} // namespace

TEST(Random, Views) { PlaySequences<Views>(200, 8); }
