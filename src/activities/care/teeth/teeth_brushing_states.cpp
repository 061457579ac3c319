/*
 * Runs four steps on a shared base: choosing a brush and a paste, rubbing the paste on, brushing,
 * and rinsing. The first step writes the choice to the view, and the next two read it there for
 * their colours and sprites. Choosing ends once both kinds are selected and their stars are over.
 * The painting steps end when the canvas's evaluation is complete, through FinishPainting with its
 * praise and stars, and rinsing ends after a press on the glass. Reminders bring up hints in
 * between, and touches hold them back.
 */
#include "activities/care/teeth/teeth_brushing_states.h"

#include "activities/care/grooming/grooming_tool.h"
#include "activities/care/teeth/finger_print_touch_zone.h"
#include "activities/care/teeth/teeth_brushing_canvas.h"
#include "activities/care/teeth/teeth_brushing_draggable_item.h"
#include "activities/shared/drag_hint_hand.h"
#include "core/texts/names.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/random.h"
#include "flow/pickups.h"
#include "media/audio_manager.h"
#include "media/vo_controller.h"
#include "presentation/animation/animation_components.h"
#include "presentation/sprites/plumo_sprite.h"
#include "presentation/widgets/ui_button.h"
#include "video/native_movie_player.h"
#include "video/video_resource.h"

namespace Plumo {

using engine::Color32;
using engine::ToColor;
using engine::Value;
using eTouch = TouchableComponent::TouchableComponentState;

REGISTER_TYPE(GameSelectionState)
REGISTER_TYPE(RevealState)
REGISTER_TYPE(BrushingState)
REGISTER_TYPE(WaterState)

static void Say(const sVOLine& line) { VOController::Instance().PlayVO(line); }

// --- What the states share

void TeethBrushingState::Describe(engine::Type<TeethBrushingState>& type) {
    type.Inherits<MiniGameState>();
    type.Field("m_StarsAnimation", &TeethBrushingState::m_StarsAnimation);
    type.Field("m_HandHintAnimation", &TeethBrushingState::m_HandHintAnimation);
    type.Field("m_Canvas", &TeethBrushingState::m_Canvas);
}

TeethBrushingState::TeethBrushingState(float secondsBetweenHints)
    : m_Reminder({.Seconds = secondsBetweenHints}) {
    // The reminder calls ShowHint through the base class, so a step changes its hint by overriding
    // that method.
    m_Reminder.m_OnRemind.Add(this, &TeethBrushingState::ShowHint);
}

void TeethBrushingState::OnStart() {
    MiniGameState::OnStart();
    if (m_Canvas) m_Canvas->RegisterWith(*this);
}

void TeethBrushingState::MiniGameReady(engine::SceneObject* faded) {
    MiniGameState::MiniGameReady(faded);
    // The first hint comes before the reminder starts, because overrides of ShowHint ask IsStarted
    // whether to speak: this showing is silent, later ones aren't.
    ShowHint();
    m_Reminder.Start();
    // A canvas without check points has nothing to cover, so the step finishes at once instead of
    // waiting for a completion.
    if (m_Canvas && !m_Canvas->HasShape()) FinishPainting();
}

void TeethBrushingState::ShowHint() {
    if (m_HintTarget) Pickups::Pulse(*m_HintTarget);
}

void TeethBrushingState::StopHint() {
    m_Reminder.Touched();
    if (m_HintTarget) Pickups::StopPulsing(*m_HintTarget);
    if (m_HandHintAnimation) m_HandHintAnimation->Hide();
}

void TeethBrushingState::OnEnd() {
    m_Reminder.Stop();
    if (m_ActivityView) m_ActivityView->CountStep();
    MiniGameState::OnEnd();
}

TeethBrushingView* TeethBrushingState::View() const {
    // Null if the activity view is absent or of another class, so each use tests it first.
    return dynamic_cast<TeethBrushingView*>(m_ActivityView.Get());
}

void TeethBrushingState::OnNotify(ISubject* subject, const Value& args) {
    MiniGameState::OnNotify(subject, args);
    const auto* evaluation = dynamic_cast<const CanvasEvaluation*>(subject);
    // Touches on the canvas arrive here too, hence the test of the subject's type.
    if (evaluation && evaluation->IsCompleted()) FinishPainting();
}

void TeethBrushingState::FinishPainting() {
    // No test for null: this is reached from MiniGameReady with a canvas set, or by a notice from
    // the evaluation that the canvas registered.
    m_Canvas->Clear({0, 0, 0, 1});
    StopHint();
    // StopHint only tells the reminder of a touch; stopping it keeps new hints away during the
    // praise and the stars.
    m_Reminder.Stop();
    if (View()) View()->PlayPraiseVO();
    SingleAnimationWrapper::PlayOrSkip(m_StarsAnimation, {this, &TeethBrushingState::MiniGameDone},
                                       STARS_COMPLETION_WAIT_TIME);
}

// --- Choosing

void GameSelectionState::Describe(engine::Type<GameSelectionState>& type) {
    type.Inherits<TeethBrushingState>();
    type.Field("m_ToothBrushStarsAnimation", &GameSelectionState::m_ToothBrushStarsAnimation);
    type.Field("m_ToothPasteStarAnimation", &GameSelectionState::m_ToothPasteStarAnimation);
}

void GameSelectionState::OnCreate() {
    TeethBrushingState::OnCreate();
    Owner().SetActive(true);
}

void GameSelectionState::OnStart() {
    TeethBrushingState::OnStart();
    m_Brushes.Stars = m_ToothBrushStarsAnimation;
    m_Pastes.Stars = m_ToothPasteStarAnimation;
    // Each item below this object joins the list of its kind and reports its drags here. One added
    // later would take no part.
    for (auto* item : Owner().FindAllInChildren<TeethBrushingDraggableItem>()) {
        KindOf(*item).Items.emplace_back(item);
        item->RegisterObserver(this);
    }
}

GameSelectionState::Kind& GameSelectionState::KindOf(const TeethBrushingDraggableItem& item) {
    // Returns a reference, so that callers change the state of the kind itself.
    return item.m_Type == TeethBrushingDraggableItem::eType::TOOTH_BRUSH ? m_Brushes : m_Pastes;
}

void GameSelectionState::ShowHint() {
    if (m_Brushes.IsSelected && m_Pastes.IsSelected) return;
    // Brushes come first while no brush is selected, even if a paste already is. The list is a
    // copy, so leaving out the dragged item below doesn't remove it from its kind.
    ItemList remaining = m_Brushes.IsSelected ? m_Pastes.Items : m_Brushes.Items;
    std::erase(remaining, m_CurrentDragItem);
    if (remaining.empty()) return;
    const TeethBrushingDraggableItem& item = *engine::Random::Pick(remaining);
    Pickups::Pulse(item);
    if (!m_HandHintAnimation) return;
    m_HandHintAnimation->Show(item.Owner().Position(), item.TargetPosition());
    if (!m_Reminder.IsStarted()) return; // as the game begins, the view's first lines say it
    Say(m_Brushes.IsSelected ? VOConstants::TOOTHBRUSH_NO_PASTE_INACTIVITY
                             : VOConstants::TOOTHBRUSH_NO_BRUSH_INACTIVITY);
}

void GameSelectionState::StopHint() {
    TeethBrushingState::StopHint();
    // ShowHint picks an item at random and doesn't record which, so the pulsing is stopped on all
    // of them.
    Pickups::StopPulsing(m_Brushes.Items);
    Pickups::StopPulsing(m_Pastes.Items);
}

void GameSelectionState::OnNotify(ISubject* subject, const Value& args) {
    TeethBrushingState::OnNotify(subject, args);
    auto* item = dynamic_cast<TeethBrushingDraggableItem*>(subject);
    if (!item) return;
    if (args.Is(DraggableItem::eState::DRAG_START)) OnTaken(*item);
    if (args.Is(DraggableItem::eState::DRAG_ENDED_INSIDE_ZONE)) OnPlaced(*item);
    if (args.Is(DraggableItem::eState::DRAG_ENDED_OUTSIDE_ZONE)) {
        // Forgetting the placed item makes a later drop of the same one count as new, with stars
        // again.
        KindOf(*item).Placed = nullptr;
        m_CurrentDragItem = nullptr;
        m_Reminder.Touched();
    }
}

// Clears away the rest of the item's own kind, while the other kind stays put. An item that
// another finger holds is left to that finger, and one at its start has no way to go.
void GameSelectionState::ReturnOthers(TeethBrushingDraggableItem& item) {
    for (const auto& other : KindOf(item).Items)
        if (other.Get() != &item && !other->IsTouched() && !other->IsAtStart())
            other->MoveBackToStartPosition();
}

void GameSelectionState::OnTaken(TeethBrushingDraggableItem& item) {
    m_CurrentDragItem = &item;
    // Stars that end during the drag now find this kind unselected, so they don't end the step.
    // Placed is kept, to recognise the item if it comes straight back.
    KindOf(item).IsSelected = false;
    ReturnOthers(item);
    StopHint();
    // Passed true as the drag starts; each of the ways it can end calls Touched again without it.
    m_Reminder.Touched(true);
}

void GameSelectionState::OnPlaced(TeethBrushingDraggableItem& item) {
    Kind& kind = KindOf(item);
    ReturnOthers(item); // another finger may have placed one before
    AudioManager::Instance().PlaySFX(TeethBrushingSFXConstants::SNAP);
    // The exchange stores the new item and yields the former: with A placed, dropping A again ends
    // here, while dropping B goes on to the stars. If A's first stars are still playing,
    // OnStarsEnded ends the step later.
    if (std::exchange(kind.Placed, &item) == &item) { // only tapped: no stars to wait for
        kind.IsSelected = true;
        m_CurrentDragItem = nullptr;
        m_Reminder.Touched();
        return EndIfBothChosen();
    }
    // The ids go to the view because the reveal and brushing steps read them from it in OnBegin.
    if (TeethBrushingView* view = View()) {
        if (&kind == &m_Brushes)
            view->m_CurrenToothBrush = item.m_ToothBrushId;
        else
            view->m_CurrenToothPaste = item.m_ToothPasteId;
        if (VOController::Instance().CanPlayVO()) view->PlayPraiseVO();
    }
    // Both flags are set before the animation is started: if its callback came at once, setting
    // AreStarsPlaying afterwards would leave it true and the step would never end.
    kind.IsSelected = kind.AreStarsPlaying = true;
    if (kind.Stars) {
        engine::SceneObject& stars = kind.Stars->Owner();
        const engine::Vector3 position = item.TargetPosition();
        // The stars move to the target but keep their own depth.
        stars.SetPosition({position.x, position.y, stars.Position().z});
    }
    m_CurrentDragItem = nullptr;
    m_Reminder.Touched();
    // The kind is captured by reference, which holds because both kinds are members of this state.
    const auto then = [this, &kind](const Value&) { OnStarsEnded(kind); };
    SingleAnimationWrapper::PlayOrSkip(kind.Stars, {this, then}, STARS_COMPLETION_WAIT_TIME);
}

void GameSelectionState::OnStarsEnded(Kind& kind) {
    kind.AreStarsPlaying = false;
    EndIfBothChosen();
}

void GameSelectionState::EndIfBothChosen() {
    // All four conditions are needed. If the paste is placed while the brush's stars play, the end
    // of those stars changes nothing yet; the end of the paste's stars finishes the step.
    if (m_Brushes.IsSelected && m_Pastes.IsSelected && !m_Brushes.AreStarsPlaying &&
        !m_Pastes.AreStarsPlaying)
        MiniGameDone();
}

// --- Paste

namespace {

constexpr Color32 TOOTH_BRUSHES_COLORS[] = {{255, 212, 0}, {237, 28, 36}, {0, 172, 213}}; // by id

struct PasteColors {
    Color32 Light, Dark; // Dark is also the lighter colour on its tube
    Color32 Tube;
};
// Indexed by the paste's id, so the rows must keep the order of eToothPasteId. The brush colours
// and the sprite names further down depend on their enums in the same way.
constexpr PasteColors TOOTH_PASTES_COLORS[] = {{{255, 170, 105}, {245, 130, 42}, {255, 212, 0}},
                                               {{198, 226, 245}, {170, 212, 241}, {0, 172, 213}},
                                               {{22, 201, 99}, {0, 175, 76}, {237, 28, 36}}};

void Paint(const std::vector<engine::Ref<engine::Renderer>>& renderers, Color32 color) {
    for (const auto& renderer : renderers) renderer->SetColor(ToColor(color));
}

// Sets two colours in the renderer's own material, unlike the overload above, which sets the
// renderer's single colour. A renderer without such a material is skipped.
void Paint(const std::vector<engine::Ref<engine::Renderer>>& renderers, Color32 highlight, Color32 base) {
    for (const auto& renderer : renderers) {
        if (!renderer->OwnMaterial()) continue;
        renderer->OwnMaterial()->SetColor("_HighlightColor", ToColor(highlight));
        renderer->OwnMaterial()->SetColor("_BaseColor", ToColor(base));
    }
}

} // namespace

void RevealState::Describe(engine::Type<RevealState>& type) {
    type.Inherits<TeethBrushingState>();
    type.Field("m_BrushAssets", &RevealState::m_BrushAssets);
    type.Field("m_ToothPasteLightAssets", &RevealState::m_ToothPasteLightAssets);
    type.Field("m_ToothPasteDarkAssets", &RevealState::m_ToothPasteDarkAssets);
    type.Field("m_ToothPasteTubeAssets", &RevealState::m_ToothPasteTubeAssets);
    type.Field("m_ToothPasteTubePasteAssets", &RevealState::m_ToothPasteTubePasteAssets);
    type.Field("m_HandHintStartPosition", &RevealState::m_HandHintStartPosition);
    type.Field("m_HandHintEndPosition", &RevealState::m_HandHintEndPosition);
}

void RevealState::OnBegin() {
    TeethBrushingState::OnBegin();
    // Without a view there is no choice to read, and the assets keep the colours they have.
    if (!View()) return;
    Paint(m_BrushAssets, TOOTH_BRUSHES_COLORS[size_t(View()->m_CurrenToothBrush)]);
    const PasteColors& paste = TOOTH_PASTES_COLORS[size_t(View()->m_CurrenToothPaste)];
    Paint(m_ToothPasteLightAssets, paste.Light);
    Paint(m_ToothPasteDarkAssets, paste.Dark);
    // For the paste with id 0, the tube gets highlight (245, 130, 42) on base (255, 212, 0), and
    // the paste on it (255, 170, 105) on (245, 130, 42).
    Paint(m_ToothPasteTubeAssets, paste.Dark, paste.Tube);
    Paint(m_ToothPasteTubePasteAssets, paste.Light, paste.Dark);
}

void RevealState::MiniGameReady(engine::SceneObject* faded) {
    // The instruction is requested before the base call, since that may finish the step at once
    // and ask for praise.
    VOController::Instance().PlayNextVO(VOConstants::TOOTHBRUSH_RUB_PASTE);
    TeethBrushingState::MiniGameReady(faded);
}

void RevealState::ShowHint() {
    // Without a hand the spoken reminder is left out too.
    if (!m_HandHintAnimation) return;
    m_HandHintAnimation->Show(m_HandHintStartPosition->Position(), m_HandHintEndPosition->Position());
    if (m_Reminder.IsStarted())
        Say(VOConstants::TOOTHBRUSH_RUB_PASTE_INACTIVITY); // at first the step's own line
}

void RevealState::OnNotify(ISubject* subject, const Value& args) {
    if (args.EnumType()) StopHint(); // any touch
    TeethBrushingState::OnNotify(subject, args);
}

// --- Brushing

void BrushingState::Describe(engine::Type<BrushingState>& type) {
    type.Inherits<TeethBrushingState>();
    type.Field("m_ToothBrush", &BrushingState::m_ToothBrush);
    type.Field("m_ToothBrushSprite", &BrushingState::m_ToothBrushSprite);
    type.Field("m_ToothPasteSprite", &BrushingState::m_ToothPasteSprite);
}

BrushingState::BrushingState()
    : m_VoiceReminder({.Seconds = INACTIVITY_TIMER,
                       .Lines = Reminder::Line(VOConstants::TOOTHBRUSH_SCRUB_BRUSH_INACTIVITY),
                       .Repeats = false}) {}

void BrushingState::OnBegin() {
    TeethBrushingState::OnBegin();
    if (!View()) return;
    static constexpr std::array TOOTH_BRUSHES_SPRITE_NAMES{"Sc3Toothbrush1", "Sc3Toothbrush2",
                                                           "Sc3Toothbrush3"};
    static constexpr std::array TOOTH_PASTES_SPRITE_NAMES{"Sc3Toothpaste1", "Sc3Toothpaste2",
                                                          "Sc3Toothpaste3"};
    const auto brush = size_t(View()->m_CurrenToothBrush), paste = size_t(View()->m_CurrenToothPaste);
    m_ToothBrushSprite->SwitchSprite(TOOTH_BRUSHES_SPRITE_NAMES[brush]);
    m_ToothPasteSprite->SwitchSprite(TOOTH_PASTES_SPRITE_NAMES[paste]);
    // The path is the prefix plus a name derived from the paste's enum name, so renaming a value
    // of eToothPasteId changes which bubbles are looked up.
    m_ToothBrush->SetBubblePrefabPath(BUBLE_PREFAB_PATH_PREFIX +
                                      EnumToAssetName(engine::NameOf(View()->m_CurrenToothPaste)));
}

void BrushingState::OnStart() {
    TeethBrushingState::OnStart();
    m_ToothBrush->SetDirtController(FindInChildren<GroomingActivityDirtController>()); // where foam sticks
    m_ToothBrush->RegisterObserver(this);
    // The base class's ShowHint pulses this target.
    m_HintTarget = m_ToothBrush.Get();
}

void BrushingState::OnFrame() {
    TeethBrushingState::OnFrame();
    // The base class doesn't know this reminder, so it is advanced here.
    m_VoiceReminder.Update();
}

void BrushingState::MiniGameReady(engine::SceneObject* faded) {
    // Started before the base call: on a canvas without a shape that call finishes the step, and
    // FinishPainting then has to stop this reminder. Started afterwards, it would go on speaking.
    m_VoiceReminder.Start();
    VOController::Instance().PlayNextVO(VOConstants::TOOTHBRUSH_SCRUB_BRUSH);
    TeethBrushingState::MiniGameReady(faded);
}

void BrushingState::OnNotify(ISubject* subject, const Value& args) {
    TeethBrushingState::OnNotify(subject, args);
    // The base class has dealt with the canvas and its evaluation; from here on only the brush's
    // own touches count.
    if (subject != static_cast<ISubject*>(m_ToothBrush.Get())) return;
    if (args.Is(eTouch::TouchBegan)) {
        StopHint();
        m_Reminder.Touched(true);
        // No spoken reminder while the brush is held; lifting it starts the wait again.
        m_VoiceReminder.Stop();
    } else if (args.Is(eTouch::TouchEnded)) {
        m_Reminder.Touched();
        m_VoiceReminder.Start();
    }
}

void BrushingState::FinishPainting() {
    // What belongs to this step alone, the voice reminder and the foam, is shut down before the
    // shared ending starts the praise and the stars.
    m_VoiceReminder.Stop();
    m_ToothBrush->SetDirtController(nullptr); // clean teeth sparkle: no more foam
    m_ToothBrush->StopAllDrops();
    TeethBrushingState::FinishPainting();
}

// --- Rinsing

void WaterState::Describe(engine::Type<WaterState>& type) {
    type.Inherits<TeethBrushingState>();
    type.Field("m_WaterGlass", &WaterState::m_WaterGlass);
    type.Field("m_TouchZone", &WaterState::m_TouchZone);
    type.Field("m_Video", &WaterState::m_Video);
    type.Field("m_HomeButton", &WaterState::m_HomeButton);
}

WaterState::WaterState()
    : m_VoHint({.Seconds = VO_HINT_TIMER,
                .Lines = Reminder::Line(VOConstants::TOOTHBRUSH_RINSE),
                .Every = HINT_ROTATION}) {}

void WaterState::OnStart() {
    TeethBrushingState::OnStart();
    m_WaterGlass->RegisterObserver(this);
    m_HintTarget = m_WaterGlass.Get();
}

void WaterState::OnFrame() {
    TeethBrushingState::OnFrame();
    m_VoHint.Update();
}

void WaterState::MiniGameReady(engine::SceneObject* faded) {
    TeethBrushingState::MiniGameReady(faded);
    m_VoHint.Start(0);
}

void WaterState::OnNotify(ISubject* subject, const Value& args) {
    TeethBrushingState::OnNotify(subject, args);
    // The order matters: the flag is set only once IsDown has confirmed a press on the glass. The
    // exchange yields false for the first press and true for later ones, which therefore do
    // nothing.
    if (!m_WaterGlass->IsDown(subject, args) || std::exchange(m_ButtonHasBeenPress, true)) return;
    StopHint();
    m_Reminder.Stop();
    m_VoHint.Stop();
    if (View()) View()->OnTeethClean();
    if (m_TouchZone) m_TouchZone->RemoveAllFingerPrints();
    AudioManager::Instance().StopMusic();
    // The film is given as the callback of the stars, so it follows them.
    SingleAnimationWrapper::PlayOrSkip(m_StarsAnimation, {this, &WaterState::PlayMovie});
}

void WaterState::PlayMovie(const Value&) {
    VOController::Instance().StopVO();
    if (m_HomeButton) m_HomeButton->SetActive(false);
    if (m_Video)
        NativeMoviePlayer::Play(m_Video.Get());
    else if (View())
        View()->OnRinsed();
}

} // namespace Plumo
