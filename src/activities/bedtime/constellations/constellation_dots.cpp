/*
 * Lets a child join the stars of a constellation in order, by dragging a line or by tapping the
 * next star. SetConstellation has to load the layout before OnBegin, which darkens the stars,
 * draws the faint guide lines and starts the game. From then on the two OnDotTouched overloads
 * share m_NextDot: one moves it along m_Dots, the other joins it when it is tapped. Observers are
 * told of the name, the progress and the end, so music and game states can follow along.
 */
#include "activities/bedtime/constellations/constellation_dots.h"

#include "activities/bedtime/constellations/constellation_states.h"
#include "activities/bedtime/dots/dot_hints.h"
#include "engine/animation/clip_player.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/random.h"
#include "engine/objects/scene_object.h"
#include "flow/game_definitions.h"
#include "media/vo_controller.h"
#include "presentation/sprites/object_hierarchy.h"
#include "presentation/sprites/plumo_sprite.h"

namespace Plumo {

using engine::Vector3;

REGISTER_TYPE(CustomDot)
REGISTER_TYPE(CustomDotCursor)
REGISTER_TYPE(CustomDotsController)

// --- A star

void CustomDot::Describe(engine::Type<CustomDot>& type) {
    type.Inherits<Dot>();
    type.Field("m_DotHint", &CustomDot::m_DotHint);
}

void CustomDot::OnCreate() {
    Dot::OnCreate();
    // Has to follow Dot::OnCreate, which sets up the touch component that Handler() reads.
    Handler().m_HandleMultipleTouch = true;
}

void CustomDot::SetState(eDotState state) {
    m_State = state;
    if (auto* sprite = FindInChildren<PlumoSprite>())
        sprite->SwitchSprite(state == eDotState::Light       ? STAR_ON
                             : state == eDotState::ToBeLight ? STAR_TO_BE
                                                             : STAR_OFF);
    if (auto* player = FindComponent<engine::ClipPlayer>())
        player->Play(state == eDotState::ToBeLight ? NEXT_CLIP : IDLE_CLIP);
    // Dark neither starts nor resets the hints, so a star that was next has to pass through Light
    // to quiet them, as the controller makes it do.
    if (!m_DotHint) return;
    if (state == eDotState::ToBeLight) m_DotHint->StartHints();
    if (state == eDotState::Light) m_DotHint->ResetHints();
}

void CustomDot::OnTouched() {
    Dot::OnTouched();
    SetState(eDotState::Light);
}

// A star that isn't next reacts to a touch, too.
bool CustomDot::OnTouchBegan(const TouchEvent& evt) {
    // Dot::OnTouchBegan raises an event whose listener may light this star before the call
    // returns. Comparing the state before and after tells such a joining tap from a touch on a
    // star that isn't next; the first gets no TAPPED_CLIP.
    const eDotState before = m_State;
    const bool isClaimed = Dot::OnTouchBegan(evt);
    if (m_State != before || m_State == eDotState::ToBeLight) return isClaimed;
    if (auto* player = FindComponent<engine::ClipPlayer>()) player->Play(TAPPED_CLIP);
    TriggerHint();
    return isClaimed;
}

void CustomDotCursor::OnCreate() {
    DotCursor::OnCreate();
    Handler().m_HandleMultipleTouch = true;
}

// --- The controller

void CustomDotsController::Describe(engine::Type<CustomDotsController>& type) {
    type.Inherits<DotsController>();
    type.Field("m_PathToPrefabs", &CustomDotsController::m_PathToPrefabs);
    type.Field("m_PathToFadedLinePrefab", &CustomDotsController::m_PathToFadedLinePrefab);
    type.Field("m_PathToLinePrefab", &CustomDotsController::m_PathToLinePrefab);
    type.Field("m_HintObject", &CustomDotsController::m_HintObject);
}

CustomDotsController::CustomDotsController()
    : m_InactivityTimerVO(
          {.Seconds = 5, .Lines = Reminder::Line(VOConstants::CONSTELLATIONS_HINT), .Repeats = false}) {}

void CustomDotsController::SetConstellation(const std::string& name) {
    // A later call with another name is ignored, so a second layout isn't loaded on top of the
    // first.
    if (!m_CurrentConstellation.empty()) return;
    LoadDotsFromPath(m_PathToPrefabs + name);
    // Set before the observers are told, because ConstellationSong compares the message with
    // CurrentConstellation() to recognise it as a name.
    m_CurrentConstellation = name;
    NotifyObservers(name);
}

void CustomDotsController::OnBegin() {
    HideStars();
    SpawnLines();
    StartGame();
    m_InactivityTimerVO.Start();
    // The drag hint appears when this timer runs out; OnDotTouched stops the timer if the child
    // has joined a star before that.
    m_DragHint.m_OnDone.Replace(this, &CustomDotsController::StartDrag);
    m_DragHint.Start();
}

void CustomDotsController::OnFrame() {
    m_InactivityTimerVO.Update();
    m_DragHint.Update();
}

void CustomDotsController::HideStars() {
    for (const auto& dot : m_Dots)
        if (auto* star = dynamic_cast<CustomDot*>(dot.Get())) star->SetState(CustomDot::eDotState::Dark);
    // Dot 0 is the start point, so the first star is dot 1; with fewer than two dots m_NextDot
    // stays empty.
    if (Count() < 2) return;
    m_NextDot = dynamic_cast<CustomDot*>(m_Dots[1].Get());
    if (!m_NextDot) return;
    // Hiding the start point doesn't stop it from beginning the chain, as Dot::ContainsPoint tests
    // its box and not its visibility.
    m_Dots[0]->Owner().SetActive(false);
    m_NextDot->SetState(CustomDot::eDotState::ToBeLight);
}

void CustomDotsController::StartDrag() {
    constexpr int LENGTH = 4;
    // LENGTH counts the hidden start point: the path runs through dots 1, 2 and 3, so four dots
    // are needed.
    if (!m_HintObject || Count() < LENGTH) return;
    std::vector<Vector3> path;
    for (int i = 1; i < LENGTH; ++i) {
        path.push_back(m_Dots[size_t(i)]->Owner().Position());
        path.back().z = m_HintObject->Owner().Position().z; // in front of the stars
    }
    m_HintObject->Owner().SetActive(true);
    m_HintObject->StartDragging(std::move(path));
}

// --- Guide lines; the lines that the child draws are those of dot_lines.h

void CustomDotsController::AddLine(const std::string& prefabPath, const engine::Color& color, float z,
                                   int from, int to) {
    if (prefabPath.empty()) return;
    engine::LineRenderer& line = CreateDotLine(prefabPath, Owner());
    int index = 0;
    for (const int dot : {from, to}) {
        const Vector3 position = m_Dots[size_t(dot)]->Owner().LocalPosition();
        // The star gives x and y, while the caller sets the depth: -0.5 for faded lines and -2 for
        // the full one.
        line.SetPoint(index++, {position.x, position.y, z});
    }
    line.SetColors(color, color);
    ChangeShaderMainColorAlpha(line.Owner(), 1);
}

void CustomDotsController::SpawnLines() {
    for (int i = 1; i < Count(); ++i)
        AddLine(m_PathToFadedLinePrefab, BLUE_LINE, FADED_LINE_Z_POSITION, i - 1, i);
    AddLastLine(BLUE_LINE);
}

// The dragon's body closes where its tail begins.
void CustomDotsController::AddLastLine(const engine::Color& color) {
    // Indexes into m_Dots. A dragon of ten dots gets a line from dot 9 to dot 3; a flower's last
    // dot is tied to dot 0, the start point under its first star.
    constexpr int DRAGON_CLOSES_AT = 3, FLOWER_CLOSES_AT = 0;
    const bool isDragon = m_CurrentConstellation == ConstellationContext::DRAGON;
    if (!isDragon && m_CurrentConstellation != ConstellationContext::FLOWER) return;
    const int end = isDragon ? DRAGON_CLOSES_AT : FLOWER_CLOSES_AT;
    if (Count() <= end) return;
    // The colour also chooses the prefab and the depth: yellow stands for the finished outline,
    // any other colour for a guide line.
    if (color == YELLOW_LINE)
        AddLine(m_PathToLinePrefab, color, LINE_Z_POSITION, Count() - 1, end);
    else
        AddLine(m_PathToFadedLinePrefab, color, FADED_LINE_Z_POSITION, Count() - 1, end);
}

// --- Joining

void CustomDotsController::OnDotTouched() {
    DotsController::OnDotTouched();
    if (m_DotToRevealIndex > 0) { // a child who joins stars needs no hint
        m_DragHint.Stop();
        if (m_HintObject) m_HintObject->Owner().SetActive(false);
        m_InactivityTimerVO.Touched();
    }
    // With five dots and index 4, next is 5 and there is no star to mark. DOT_TOUCHED is then not
    // sent, and the end is reported by OnFinished instead.
    const int next = m_DotToRevealIndex + 1;
    auto* star = next < Count() ? dynamic_cast<CustomDot*>(m_Dots[size_t(next)].Get()) : nullptr;
    if (!star) return;
    // At index 0 the next star is dot 1, which HideStars has already marked. It turns Light and
    // then ToBeLight again, so it ends up as the next star all the same.
    if (m_NextDot) m_NextDot->SetState(CustomDot::eDotState::Light);
    m_NextDot = star;
    m_NextDot->SetState(CustomDot::eDotState::ToBeLight);
    NotifyObservers(DOT_TOUCHED);
}

// A tap on the next star joins it at once.
void CustomDotsController::OnDotTouched(Dot* dot) {
    constexpr float PRAISE_PROBABILITY = 0.3f;
    DotsController::OnDotTouched(dot);
    // Touches on other stars end here; CustomDot::OnTouchBegan gives them their reaction.
    if (!m_NextDot || dot != m_NextDot.Get() || !HasNextDot()) return;
    const Vector3 position = dot->Owner().Position();
    m_DotCursor->OnRelease(eReleaseBehaviour::FADE, 0, position, true); // stops a cursor that is gliding back
    ConnectDot(position);
    // ConnectDot may have joined the last star and finished the game, and then no open line is
    // left to place.
    if (!IsGameStarted()) return;
    SetLineEnd(m_DotToRevealIndex - 1, 1, position); // the open line begins on the star
    // About three in ten joining taps are praised; the tap that ends the game has returned above.
    if (engine::Random::Float(0, 1) < PRAISE_PROBABILITY)
        VOController::Instance().PlayShuffledVO(VOConstants::CORRECT_ACTIONS);
}

void CustomDotsController::OnFinished() {
    DotsController::OnFinished();
    // The child's chain ends at the last star, so the line that closes the outline is added here,
    // over its blue guide.
    AddLastLine(YELLOW_LINE);
    m_InactivityTimerVO.Stop();
    NotifyObservers(GameConstants::MINI_GAME_OVER);
}

} // namespace Plumo
