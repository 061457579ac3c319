/*
 * Runs the cat activity from loading a pose to the closing praise. The view observes both the
 * touch area and the animation controller of the cat it creates, so strokes and the end of the
 * game arrive through the same OnNotify. Strokes hide the hint and inform the reminder, while the
 * end stops the reminder, completes the activity and plays the stars, whose callback ends the
 * game.
 */
#include "activities/care/cat/tibbet_activity_view.h"

#include "activities/care/cat/scrubbing.h"
#include "activities/care/cat/scrubbing_animation_controller.h"
#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "engine/objects/scenes.h"
#include "media/vo_constants.h"
#include "presentation/animation/animation_components.h"

namespace Plumo {

using eTouch = Scrubbing::eTouchScrubEvent;

REGISTER_TYPE(TibbetActivityView)

void TibbetActivityView::Describe(engine::Type<TibbetActivityView>& type) {
    type.Inherits<ActivityView>();
    type.Field("m_Hint", &TibbetActivityView::m_Hint);
    type.Field("m_PathToTibbet", &TibbetActivityView::m_PathToTibbet);
    type.Field("m_StarsAnimation", &TibbetActivityView::m_StarsAnimation);
}

TibbetActivityView::TibbetActivityView()
    : m_Reminder({.Seconds = INACTIVE_TIME,
                  .Lines = Reminder::Line(VOConstants::TIBBET_ICON),
                  .PausesWithGame = false}) {
    m_Reminder.m_OnRemind.Add(this, &TibbetActivityView::ShowHint);
}

void TibbetActivityView::OnStart() {
    ActivityView::OnStart();
    SetupTibbet();
    m_Reminder.Start(FIRST_HINT_DELAY);
}

// Picks a random pose and appends its name to the folder. If the template can't be loaded,
// m_HasCat stays false and OnGameBegin ends the game at once.
void TibbetActivityView::SetupTibbet() {
    const std::string path = m_PathToTibbet + CharacterItem::GetRandomItem(m_CharacterItems).m_Data;
    const auto pose = engine::Resources::Load<engine::Template>(path);
    if (!pose) return engine::Log::Error("The cat is missing: " + path);
    const auto& tibbet = engine::Instantiate(*pose, &Owner());
    tibbet.FindInChildren<Scrubbing>()->RegisterObserver(this);
    tibbet.FindInChildren<ScrubbingAnimationController>()->RegisterObserver(this);
    m_HasCat = true;
}

void TibbetActivityView::OnGameBegin() {
    ActivityView::OnGameBegin();
    // OnStart has already started the reminder, so the hint may have been shown by now. In that
    // case the next one waits 10 s instead of 1 s.
    m_Reminder.Start(m_HasPrompted ? INACTIVE_TIME : FIRST_HINT_DELAY);
    if (!m_HasCat) GameEnd(); // without a cat the child would be stuck
}

void TibbetActivityView::ShowHint() {
    m_HasPrompted = true;
    // The hint's object is switched on before it pulses, because OnStroked switches it off.
    m_Hint->Owner().SetActive(true);
    m_Reminder.Pulse(m_Hint.Get());
}

void TibbetActivityView::OnNotify(ISubject* subject, const engine::Value& args) {
    ActivityView::OnNotify(subject, args);
    if (args.Is(GameConstants::MINI_GAME_OVER)) OnAsleep();
    if (args.Is(eTouch::Begin) || args.Is(eTouch::Srubbing)) OnStroked(true);
    if (args.Is(eTouch::NotSrubbing) || args.Is(eTouch::End)) OnStroked(false);
}

void TibbetActivityView::OnStroked(bool isStroked) {
    // Stroke notifications repeat during a drag; only a change between stroked and not stroked
    // gets past this line.
    if (std::exchange(m_IsStroked, isStroked) == isStroked) return;
    m_Reminder.Touched(isStroked);
    if (isStroked) m_Hint->Owner().SetActive(false);
}

void TibbetActivityView::OnAsleep() {
    // Stopped first, so that no hint appears over the stars.
    m_Reminder.Stop();
    Complete();
    SingleAnimationWrapper::PlayOrSkip(m_StarsAnimation, {this, &TibbetActivityView::OnStarAnimationEnd},
                                       STAR_ANIMATION_DELAY);
}

void TibbetActivityView::OnStarAnimationEnd(const engine::Value&) {
    PlayPraiseVO();
    GameEnd();
}

} // namespace Plumo
