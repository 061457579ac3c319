/*
 * Keeps the state of each dirty spot and moves it from soaped to showered to dried, with fades for
 * the dirt and its wet mark. Bubbles and drops are counted per piece until enough have landed,
 * while wind dries a piece on contact. Each step is reported to the dirt controller, which
 * finishes the remaining pieces once a large enough share is done and then notifies its own
 * observers. Initialize must come before the pieces can be shown or queried, as it collects them
 * by name. The controller also answers which dirt or which part of the character lies at a
 * position.
 */
#include "activities/care/grooming/grooming_dirt.h"

#include "activities/care/grooming/anchors_finder.h"
#include "activities/care/grooming/grooming_controller.h"
#include "activities/care/grooming/grooming_drops.h"
#include "engine/animation/clip_player.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/collider.h"
#include "engine/graphics/renderer.h"
#include "presentation/animation/animation_components.h"
#include "presentation/sprites/plumo_sprite.h"

#include <algorithm>

namespace Plumo {

using engine::SceneObject;
using eTools = GroomingActivityController::eTools;

REGISTER_TYPE(GroomingActivityDirt)
REGISTER_TYPE(GroomingActivityDirtController)

// --- One piece

// Sets the alpha, then plays the clip, if there is one, from that fraction of its length on.
static void Fade(const engine::Ref<PlumoSprite>& sprite, float alpha,
                 const std::shared_ptr<engine::Clip>& clip = nullptr, float from = 0) {
    if (!sprite) return;
    auto* player = sprite->FindComponent<engine::ClipPlayer>();
    if (player) player->Stop(); // or an earlier fade would go on
    sprite->MeshRenderer().SetAlpha(alpha);
    // Without a player or a clip the alpha set above is final. Otherwise a clip of 2 seconds with
    // a from of 0.6 starts at 1.2 seconds.
    if (!player || !clip) return;
    (*player)[clip->Name].Time = clip->Length * from;
    player->Play(clip->Name);
}

void GroomingActivityDirt::Init(const DirtClips& clips, const std::string& waterName, int bubblesToSoap,
                                int bubblesToShower) {
    m_Clips = clips;
    m_NbOfBubblesRequiredToSoap = bubblesToSoap;
    m_NbOfBubblesRequiredToShower = bubblesToShower;
    m_Dirt = FindComponent<PlumoSprite>();
    // Fade plays clips by name on the sprite's own object, so they are added there first, and
    // those for the wet mark to its object below.
    for (const auto& clip : {clips.DirtFadeIn, clips.DirtFadeOut})
        AnimationLoader::AddAnimation(Owner(), clip);

    std::vector<SceneObject*> spots;
    AnchorsFinder::FindAllObjectsContainingName(waterName, Owner(), spots);
    // Only the first match is used. A piece without a wet mark is fine, as Fade ignores a missing
    // sprite.
    m_WaterSpot = spots.empty() ? nullptr : spots.front()->FindInChildren<PlumoSprite>(true);
    if (m_WaterSpot)
        for (const auto& clip : {clips.WaterFadeIn, clips.WaterFadeOut})
            AnimationLoader::AddAnimation(m_WaterSpot->Owner(), clip);
    Reset();
}

void GroomingActivityDirt::Reset() {
    m_IsSoaped = m_IsShowered = m_IsDried = false;
    Fade(m_Dirt, 0);
    Fade(m_WaterSpot, 0);
}

void GroomingActivityDirt::RevealDirt(bool immediately) {
    // Shows the dirt but keeps the progress flags, unlike the path below, which starts the piece
    // over.
    if (immediately) return Fade(m_Dirt, 1);
    Reset();
    Fade(m_Dirt, 0, m_Clips.DirtFadeIn);
}

void GroomingActivityDirt::Soap(BaseAnimation* bubble) {
    if (bubble) m_SoapBubbles.emplace_back(bubble);
    // With 3 bubbles required, the third one soaps the piece. Bubbles that have vanished still
    // count until RefreshBubbles removes them, and a null bubble adds nothing.
    if (int(m_SoapBubbles.size()) >= m_NbOfBubblesRequiredToSoap) Soap();
}

static constexpr float SOAPED_ALPHA = 0.4f; // alpha of soaped dirt

void GroomingActivityDirt::Soap() {
    // Set before notifying, because the controller may react by finishing other pieces and
    // counting this one again.
    if (std::exchange(m_IsSoaped, true)) return;
    Fade(m_Dirt, SOAPED_ALPHA);
    NotifyObservers(eTools::SHAMPOO);
}

void GroomingActivityDirt::Shower(BaseAnimation* drop) {
    if (drop) m_WaterBubbles.emplace_back(drop);
    // Drops are also counted on unsoaped dirt, but Shower refuses until it is soaped. If enough
    // have gathered by then, the next call rinses it.
    if (int(m_WaterBubbles.size()) >= m_NbOfBubblesRequiredToShower) Shower();
}

void GroomingActivityDirt::SetFade(float rinsed) {
    // Rinsing by a share of 0.25 leaves an alpha of 0.4 * 0.75 = 0.3. Even at 1 the piece is
    // merely invisible: it counts as rinsed only after Shower.
    if (m_IsSoaped && !m_IsShowered) Fade(m_Dirt, SOAPED_ALPHA * (1 - rinsed));
}

void GroomingActivityDirt::Shower() {
    if (!m_IsSoaped || m_IsShowered) return;
    m_IsShowered = true;
    const float alpha = m_Dirt ? m_Dirt->MeshRenderer().GetAlpha() : 0;
    // Soaped dirt at alpha 0.4 enters the clip at 0.6 of its length, and dirt already faded to 0
    // enters at its end.
    Fade(m_Dirt, alpha, m_Clips.DirtFadeOut, 1 - alpha); // it doesn't turn darker first
    Fade(m_WaterSpot, 0, m_Clips.WaterFadeIn);
    NotifyObservers(eTools::SHOWER);
}

void GroomingActivityDirt::Dry() {
    if (!m_IsSoaped || !m_IsShowered || m_IsDried) return;
    m_IsDried = true;
    // A wet mark that is invisible is left alone, since the fade starts at full alpha and would
    // make it flash up.
    if (m_WaterSpot && m_WaterSpot->MeshRenderer().GetAlpha() != 0)
        Fade(m_WaterSpot, 1, m_Clips.WaterFadeOut);
    NotifyObservers(eTools::DRYER);
}

void GroomingActivityDirt::OnOverlap(engine::Collider& other) {
    // Wind may touch a piece repeatedly or too early; Dry ignores both.
    if (other.FindComponent<GroomingActivityHairdryerWind>()) Dry();
}

void GroomingActivityDirt::RefreshBubbles() {
    for (auto* bubbles : {&m_SoapBubbles, &m_WaterBubbles})
        std::erase_if(*bubbles, [](const auto& bubble) { return !bubble; });
}

// --- All of a character

void GroomingActivityDirtController::Describe(engine::Type<GroomingActivityDirtController>& type) {
    using Controller = GroomingActivityDirtController;
    type.Inherits<SubjectObserver>();
    type.Field("m_SoapAutoCompletePercentage", &Controller::m_SoapAutoCompletePercentage);
    type.Field("m_ShowerAutoCompletePercentage", &Controller::m_ShowerAutoCompletePercentage);
    type.Field("m_DirtObjectPrefix", &Controller::m_DirtObjectPrefix);
    type.Field("m_WaterObjectPrefix", &Controller::m_WaterObjectPrefix);
    type.Field("m_NbOfBubblesRequiredToSoap", &Controller::m_NbOfBubblesRequiredToSoap);
    type.Field("m_NbOfBubblesRequiredToShower", &Controller::m_NbOfBubblesRequiredToShower);
    type.Field("m_AnchorFinder", &Controller::m_AnchorFinder);
}

void GroomingActivityDirtController::OnStart() {
    SubjectObserver::OnStart();
    if (!m_AnchorFinder) return;
    // GetHitCharacterPart can only hit parts with a collider. Parts that are added to the finder
    // after this start get none here.
    for (const auto& part : m_AnchorFinder->GetAllAnchors())
        if (part && !part->FindComponent<engine::Collider>()) part->AddComponent<engine::BoxCollider>();
}

void GroomingActivityDirtController::OnDestroy() {
    // The pieces sit on their own objects and may outlive the controller, so they must not keep it
    // as an observer.
    for (const auto& piece : m_DirtPieces)
        if (piece) piece->UnregisterObserver(this);
    m_DirtPieces.clear();
    SubjectObserver::OnDestroy();
}

void GroomingActivityDirtController::Initialize(const DirtClips& clips) {
    std::vector<SceneObject*> objects;
    AnchorsFinder::FindAllObjectsContainingName(m_DirtObjectPrefix, Owner(), objects);
    m_DirtPieces.clear();
    for (SceneObject* object : objects) {
        // Objects that match the name but draw nothing, such as a parent that groups the pieces,
        // don't count as dirt.
        if (!object->FindComponent<engine::Renderer>()) continue;
        auto& piece = object->GetOrAddComponent<GroomingActivityDirt>();
        piece.Init(clips, m_WaterObjectPrefix, m_NbOfBubblesRequiredToSoap, m_NbOfBubblesRequiredToShower);
        // Without a collider neither the wind nor the cast in FindDirt would find the piece.
        if (!object->FindComponent<engine::Collider>()) object->AddComponent<engine::BoxCollider>();
        piece.RegisterObserver(this);
        m_DirtPieces.emplace_back(&piece);
    }
}

void GroomingActivityDirtController::DisplayDirt() {
    // Dirt that is already shown keeps its progress. Otherwise the pieces are hidden and reset,
    // then faded in.
    if (m_DirtActive) return DisplayDirtPieces(true, true);
    DisplayDirtPieces(false, false);
    DisplayDirtPieces(true, false);
}

void GroomingActivityDirtController::DisplayDirtPieces(bool isActive, bool immediately) {
    for (const auto& piece : m_DirtPieces) {
        if (!piece) continue;
        piece->Owner().SetActive(isActive);
        piece->RevealDirt(immediately);
    }
    m_DirtActive = isActive;
}

void GroomingActivityDirtController::SetFade(float rinsed) {
    for (const auto& piece : m_DirtPieces)
        if (piece) piece->SetFade(rinsed);
}

void GroomingActivityDirtController::SetAllRinsed() {
    // Pieces that were never soaped ignore this and stay as they are.
    for (const auto& piece : m_DirtPieces)
        if (piece) piece->Shower();
}

void GroomingActivityDirtController::RefreshDirtBubbles() {
    for (const auto& piece : m_DirtPieces)
        if (piece) piece->RefreshBubbles();
}

size_t GroomingActivityDirtController::Count(Flag flag) const {
    // A piece that no longer exists counts as done, or it would block the sequence for good.
    return size_t(
        std::ranges::count_if(m_DirtPieces, [&](const auto& piece) { return !piece || ((*piece).*flag)(); }));
}

void GroomingActivityDirtController::OnNotify(ISubject* subject, const engine::Value& args) {
    SubjectObserver::OnNotify(subject, args);
    // Completing comes before NotifyObservers, so they see the final state. Drying has no such
    // shortcut: each piece has to be dried itself.
    if (args.Is(eTools::SHOWER))
        AutoComplete(&GroomingActivityDirt::IsShowered, m_ShowerAutoCompletePercentage,
                     &GroomingActivityDirt::Shower);
    else if (args.Is(eTools::SHAMPOO))
        AutoComplete(&GroomingActivityDirt::IsSoaped, m_SoapAutoCompletePercentage,
                     &GroomingActivityDirt::Soap);
    NotifyObservers();
}

// Re-entrant: each piece that is finished here notifies the controller, which calls this function again.
void GroomingActivityDirtController::AutoComplete(Flag isDone, float requiredShare,
                                                  void (GroomingActivityDirt::*finish)()) {
    const size_t done = Count(isDone), all = m_DirtPieces.size();
    // With 4 pieces and a share of 0.75, the third finished piece also finishes the fourth. The
    // first condition ends the nested calls once all are done, and keeps an empty list from
    // dividing by zero.
    if (done >= all || float(done) / float(all) < requiredShare) return;
    // The state is asked again for each piece, since a nested call may have finished it meanwhile.
    // An unsoaped piece refuses to be showered and sends no notification, so it causes no further
    // call.
    for (const auto& piece : m_DirtPieces)
        if (piece && !((*piece).*isDone)()) ((*piece).*finish)();
}

std::vector<GroomingActivityDirt*> GroomingActivityDirtController::FindDirt(engine::Vector3 position,
                                                                            float radius, bool isSoaped,
                                                                            bool isShowered,
                                                                            bool isDried) const {
    constexpr float IN_FRONT = -100;
    std::vector<GroomingActivityDirt*> found;
    // The cast starts in front of the scene at the given x and y; the position's own z plays no
    // part.
    for (const auto& hit : engine::Colliders::SphereCast({position.x, position.y, IN_FRONT}, radius)) {
        auto* piece = hit.Target->FindComponent<GroomingActivityDirt>();
        // All three flags must match exactly: true, false, false finds dirt that is soaped and
        // waits for water.
        if (piece && piece->IsSoaped() == isSoaped && piece->IsShowered() == isShowered &&
            piece->IsDried() == isDried)
            found.push_back(piece);
    }
    return found;
}

SceneObject* GroomingActivityDirtController::GetHitCharacterPart(engine::Vector3 worldPosition) const {
    const engine::Camera* camera = engine::Camera::Main();
    if (!m_AnchorFinder || !camera) return nullptr;
    // Goes through the screen, so the test is what the point covers as seen by the camera,
    // whatever its depth.
    const engine::Ray ray = camera->ScreenRay(engine::Vector2(camera->WorldToScreen(worldPosition)));
    for (const auto& part : m_AnchorFinder->GetAllAnchors()) {
        const auto* collider = part && part->IsActive() ? part->FindComponent<engine::Collider>() : nullptr;
        // The first hit in the finder's order wins, which need not be the part nearest to the
        // camera.
        if (collider && collider->IntersectRay(ray)) return part.Get();
    }
    return nullptr;
}

} // namespace Plumo
