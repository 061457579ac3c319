/*
 * Runs the joining of dots from touches to lines. A touch reaches DotCursor, which notifies its
 * position; OnNotify hands it to UpdateGameState, which joins the next dot, moves the end of the
 * open line, or releases cursor and line. StartGame has to come first: Init loads the dots, makes
 * the cursor and the lines and resets the index that the other steps use. Pausing, lifting the
 * finger and entering a restricted area end in OnActionUp, which sends the cursor back to the last
 * dot reached.
 */
#include "activities/bedtime/dots/dots_controller.h"

#include "engine/animation/tween.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/collider.h"
#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "engine/objects/scenes.h"

#include <algorithm>

namespace Plumo {

using engine::Vector3;

REGISTER_TYPE(DotCursor)
REGISTER_TYPE(DotsData)
REGISTER_TYPE(DotsController)

// --- The cursor

void DotCursor::Describe(engine::Type<DotCursor>& type) {
    type.Field("m_TouchPriority", &DotCursor::m_TouchPriority);
}

void DotCursor::OnCreate() {
    m_StartingDepth = Owner().Position().z;
    RegisterTouches(m_DraggableComponent, *this, m_TouchPriority);
}

bool DotCursor::OnTouchBegan(const TouchEvent& evt) {
    // Refusing the touch leaves it to other objects while the cursor is switched off or gliding
    // back.
    if (!m_IsActive) return false;
    m_CurrentState = eAction::ACTION_DOWN;
    if (engine::Camera::Main()) SetPosition(evt.WorldPoint());
    NotifyObservers(Owner().Position());
    return true;
}

void DotCursor::OnTouchMoved(const TouchEvent&) {
    m_CurrentState = eAction::ACTION_MOVE;
    if (m_IsActive) NotifyObservers(Owner().Position());
}

void DotCursor::OnTouchEnded(const TouchEvent&) {
    m_CurrentState = eAction::ACTION_UP;
    if (m_IsActive) NotifyObservers(Owner().Position());
}

void DotCursor::ActivateCursor(bool activate) {
    m_IsActive = activate;
    if (activate) return;
    m_CurrentState = eAction::ACTION_UP;
    Handler().m_ClaimedTouches.clear();
}

void DotCursor::SetPosition(Vector3 newPosition) {
    newPosition.z = m_StartingDepth;
    Owner().SetPosition(newPosition);
}

void DotCursor::Reset(Vector3 startPosition) {
    engine::Tweens::Kill(&Owner()); // it may be gliding back
    SetPosition(startPosition);
    ActivateCursor(false);
}

// With FADE the cursor jumps to the target and animDuration is not used; with RETRACT it glides
// there, and can accept touches on arrival.
void DotCursor::OnRelease(eReleaseBehaviour releaseType, float animDuration, Vector3 targetPosition,
                          bool activateOnRelease) {
    // An earlier glide still running could switch the cursor on when it arrives, even if the game
    // has been paused since.
    engine::Tweens::Kill(&Owner());
    if (releaseType == eReleaseBehaviour::RETRACT)
        return RetractCursor(animDuration, targetPosition, activateOnRelease);
    SetPosition(targetPosition);
    if (activateOnRelease) ActivateCursor(true);
}

void DotCursor::RetractCursor(float seconds, Vector3 targetPosition, bool activateOnRelease) {
    const auto arrive = [=, this] {
        if (activateOnRelease) ActivateCursor(true);
    };
    engine::Tweens::Move(Owner(), {targetPosition.x, targetPosition.y, m_StartingDepth}, seconds)
        .Ease(engine::eEase::LINEAR)
        .OnComplete({this, arrive});
}

// --- Layouts

void DotsData::Describe(engine::Type<DotsData>& type) {
    type.Field("m_DotsLocation", &DotsData::m_DotsLocation);
}

void DotsController::LoadDotsFromPath(const std::string& path) {
    LoadDotsFromPrefab(engine::Resources::Load<engine::Template>(path).get());
}

void DotsController::LoadDotsFromPrefab(const engine::Template* original) {
    // Checked before ClearAllDots, so a failed load keeps the dots that were there.
    if (!original) return engine::Log::Error("No object was found.");
    ClearAllDots();
    engine::SceneObject& layout = engine::Instantiate(*original, &Owner());
    const auto* data = layout.FindComponent<DotsData>();
    if (!data) engine::Log::Error("The scrip DotsData was not set to the object.");
    const auto dots = data ? data->m_DotsLocation : std::vector<engine::Ref<Dot>>();
    for (const auto& dot : dots)
        if (dot) Append(*dot, dot->Owner().LocalPosition());
    // Comes after the loop, since Append has by then moved the dots out of the layout to the
    // controller; before it, they would be destroyed with the layout. Without a DotsData the
    // layout is removed too and no dots remain.
    engine::DestroyNow(&layout);
}

void DotsController::Append(Dot& dot, Vector3 localPosition) {
    engine::SceneObject& object = dot.Owner();
    object.SetParent(&Owner(), false);
    object.SetLocalPosition(localPosition);
    object.SetLocalAngles(Vector3(0));
    object.SetLocalScale(Vector3(1));
    object.SetName("Dot_" + std::to_string(m_Dots.size()));
    m_Dots.push_back(&dot);
}

engine::SceneObject& DotsController::CreateStandardDot() {
    engine::SceneObject& object = engine::SceneObject::Create("Dot", &Owner());
    object.AddComponent<engine::BoxCollider>();
    object.AddComponent<Dot>();
    return object;
}

engine::SceneObject& DotsController::CreateCustomDot() {
    const auto original = engine::Resources::Load<engine::Template>(m_DotPath);
    return original ? engine::Instantiate(*original, &Owner()) : CreateStandardDot();
}

void DotsController::AddDot() { Append(CreateCustomDot().GetOrAddComponent<Dot>(), Vector3(0)); }

void DotsController::ClearAllDots() {
    for (const auto& dot : m_Dots)
        if (dot) engine::DestroyNow(&dot->Owner());
    m_Dots.clear();
    // Pause and Stop return early when no game is started, which keeps OnActionUp from reading the
    // first dot of an empty list.
    m_IsGameStarted = false;
}

void DotsController::ResizeColliders(Vector3 colliderSize) {
    for (const auto& dot : m_Dots)
        if (dot) dot->Owner().GetOrAddComponent<engine::BoxCollider>().SetSize(colliderSize);
}

void DotsController::RenameDots() {
    for (size_t i = 0; i < m_Dots.size(); ++i)
        if (m_Dots[i]) m_Dots[i]->Owner().SetName("Dot_" + std::to_string(i));
}

void DotsController::IndexDots() {
    for (size_t i = 0; i < m_Dots.size(); ++i)
        if (m_Dots[i]) m_Dots[i]->IndexDot(m_textMeshPath, int(i) + 1);
}

// --- The game

void DotsController::Describe(engine::Type<DotsController>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_DotPath", &DotsController::m_DotPath);
    type.Field("m_CursorPath", &DotsController::m_CursorPath);
    type.Field("m_textMeshPath", &DotsController::m_textMeshPath);
    type.Field("m_DotsPath", &DotsController::m_DotsPath);
    type.Field("m_IsLooping", &DotsController::m_IsLooping);
    type.Field("m_StartOnPlay", &DotsController::m_StartOnPlay);
    type.Field("m_MakeLineSnap", &DotsController::m_MakeLineSnap);
    type.Field("m_Dots", &DotsController::m_Dots);
    type.Field("m_RestrictedAreas", &DotsController::m_RestrictedAreas);
    type.Field("m_DotLineRendererContainer", &DotsController::m_DotLineRendererContainer);
    type.Field("m_DotCursor", &DotsController::m_DotCursor);
    type.Field("m_ReleaseBehaviour", &DotsController::m_ReleaseBehaviour);
    type.Field("m_ReleaseTime", &DotsController::m_ReleaseTime);
}

void DotsController::OnStart() {
    SubjectObserver::OnStart();
    if (m_StartOnPlay) StartGame();
}

void DotsController::OnDestroy() {
    SubscribeToDots(false);
    SubjectObserver::OnDestroy();
}

void DotsController::StartGame() {
    if (!Init()) return engine::Log::Error(Name() + ": there are no dots to join");
    // Set before onStart, so its listeners see a running game. The cursor is switched on last,
    // when dots, lines and subscriptions are ready.
    m_IsGameStarted = true;
    SubscribeToDots(true);
    onStart();
    m_DotCursor->ActivateCursor(true);
}

bool DotsController::Init() {
    if (!m_DotsPath.empty()) LoadDotsFromPath(m_DotsPath);
    if (m_Dots.empty()) return false;
    if (!m_DotCursor) CreateCursor();
    const Vector3 first = m_Dots[0]->Owner().Position();
    m_DotCursor->SetPosition(first);
    m_DotCursor->RegisterObserver(this);
    m_DotToRevealIndex = 0;

    // Keeps a restart from closing the loop again: A B C becomes A B C A at the first start, and
    // at the second the ends already match. A single dot is its own front and back, hence the size
    // test.
    const bool isClosed = m_Dots.size() > 1 && m_Dots.back() == m_Dots.front();
    if (m_IsLooping && !isClosed) m_Dots.push_back(m_Dots[0]);
    // Four entries need three lines. A restart finds them there and asks for 3 - 3 = 0 more.
    if (m_DotLineRendererContainer)
        m_DotLineRendererContainer->CreateLineRenderers(Count() - 1 - m_DotLineRendererContainer->Count());
    SetLineEnd(0, 0, first);
    SetLineEnd(0, 1, first);
    return true;
}

void DotsController::CreateCursor() {
    constexpr Vector3 DEFAULT_SIZE(25, 25, 10);
    const auto original = engine::Resources::Load<engine::Template>(m_CursorPath);
    engine::SceneObject& object = original ? engine::Instantiate(*original, &Owner())
                                           : engine::SceneObject::Create("DotCursor", &Owner());
    object.SetName("DotCursor");
    if (!original) object.AddComponent<engine::BoxCollider>().SetSize(DEFAULT_SIZE);
    m_DotCursor = &object.GetOrAddComponent<DotCursor>();
}

void DotsController::SubscribeToDots(bool subscribes) {
    for (const auto& dot : m_Dots) // the first one of a loop is in the list twice
        if (dot) dot->OnDotTouchedEvent.Listen(subscribes, {this, &DotsController::OnDotTouched});
}

void DotsController::Pause() {
    if (m_IsPaused || !m_IsGameStarted) return;
    m_IsPaused = true;
    OnActionUp(false);
}

void DotsController::Resume() {
    if (!m_IsPaused) return;
    m_IsPaused = false;
    if (m_IsGameStarted) m_DotCursor->ActivateCursor(true);
}

void DotsController::Stop() {
    if (!m_IsGameStarted) return;
    OnActionUp(false);
    m_IsPaused = m_IsGameStarted = false;
}

void DotsController::StopTouches() {
    // Unlike Pause, leaves the open line where it is and sets no flag, so Resume alone does not
    // undo it. The cursor may not exist before the first start.
    if (m_DotCursor) m_DotCursor->ActivateCursor(false);
}

void DotsController::Reset(bool startGameAfterReset) {
    if (m_Dots.empty()) return;
    // StartGame subscribes again below, so the old subscriptions go first; otherwise one touch
    // could be reported twice.
    SubscribeToDots(false);
    const Vector3 first = m_Dots[0]->Owner().Position();
    if (m_DotLineRendererContainer) m_DotLineRendererContainer->Reset(first);
    if (m_DotCursor) m_DotCursor->Reset(first);
    for (const auto& dot : m_Dots) dot->Reset();
    m_DotToRevealIndex = 0;
    if (startGameAfterReset) StartGame();
}

void DotsController::OnNotify(ISubject* subject, const engine::Value& args) {
    const auto* cursor = dynamic_cast<DotCursor*>(subject);
    if (cursor && cursor == m_DotCursor.Get()) UpdateGameState(args.As<Vector3>());
}

void DotsController::UpdateGameState(Vector3 position) {
    if (m_IsPaused || !HasNextDot()) return;
    // Works like lifting the finger: the cursor goes back, and the touch has to start anew.
    if (IsInRestrictedArea(position)) return OnActionUp(true);
    if (m_Dots[size_t(m_DotToRevealIndex)]->ContainsPoint(engine::Vector2(position))) {
        ConnectDot(position);
        // The last dot has ended the game and switched the cursor off, which also sets ACTION_UP;
        // going on would reach OnActionUp and switch it on again.
        if (!m_IsGameStarted) return;
    } else {
        TestForWrongDotConnection(position);
    }
    if (m_DotToRevealIndex > 0) SetLineEnd(m_DotToRevealIndex - 1, 1, position);
    if (m_DotCursor->CursorCurrentState() == DotCursor::eAction::ACTION_UP) OnActionUp(true);
}

void DotsController::ConnectDot(Vector3 position) {
    const int reached = m_DotToRevealIndex;
    const Vector3 lineEnd = m_MakeLineSnap ? m_Dots[size_t(reached)]->Owner().Position() : position;
    // Runs while m_DotToRevealIndex still names the reached dot, because OnDotTouched looks the
    // dot up by it.
    OnDotTouched();
    if (reached > 0) SetLineEnd(reached - 1, 1, lineEnd);
    m_DotToRevealIndex = reached + 1;
    if (m_DotToRevealIndex < Count()) return SetLineEnd(reached, 0, lineEnd);
    OnLastDotToConnect();
    OnFinished();
}

void DotsController::TestForWrongDotConnection(Vector3 position) {
    // Judged when the finger lifts, so dots crossed on the way are no mistakes.
    if (m_DotCursor->CursorCurrentState() != DotCursor::eAction::ACTION_UP) return;
    for (int i = 0; i < Count(); ++i) {
        const bool isAllowed = i == m_DotToRevealIndex || i == m_DotToRevealIndex + 1;
        if (!isAllowed && m_Dots[size_t(i)]->ContainsPoint(engine::Vector2(position)))
            return OnHasConnectedToWrongDot();
    }
}

bool DotsController::IsInRestrictedArea(Vector3 position) const {
    return std::ranges::any_of(
        m_RestrictedAreas, [&](const auto& area) { return area && area->WorldBounds().Contains(position); });
}

void DotsController::SetLineEnd(int lineIndex, int positionIndex, Vector3 point) {
    if (m_DotLineRendererContainer) m_DotLineRendererContainer->SetPosition(lineIndex, positionIndex, point);
}

void DotsController::OnActionUp(bool activateOnRelease) {
    const int last = std::max(m_DotToRevealIndex - 1, 0);
    const Vector3 target = m_Dots[size_t(last)]->Owner().Position();
    // Must precede OnRelease: with FADE that may switch the cursor on at once, and this would undo
    // it.
    m_DotCursor->ActivateCursor(false);
    m_DotCursor->OnRelease(m_ReleaseBehaviour, m_ReleaseTime, target, activateOnRelease);
    if (m_DotLineRendererContainer)
        m_DotLineRendererContainer->OnRelease(m_ReleaseBehaviour, m_ReleaseTime, target, last, 1);
}

void DotsController::OnDotTouched() { m_Dots[size_t(m_DotToRevealIndex)]->OnTouched(); }

void DotsController::OnDotTouched(Dot* dot) {
    // Compared by object, not by index, so in a loop the first dot counts as the next one again at
    // the end.
    if (HasNextDot() && dot != m_Dots[size_t(m_DotToRevealIndex)].Get()) OnHasTriedToStartFromWrongDot();
}

void DotsController::OnFinished() {
    m_DotCursor->ActivateCursor(false);
    // Cleared before onFinished, so a listener sees the game as over and can start it again
    // without the flag being overwritten.
    m_IsGameStarted = false;
    onFinished();
}

} // namespace Plumo
