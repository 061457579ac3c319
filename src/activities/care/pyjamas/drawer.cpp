/*
 * Slides a drawer between its closed and its open place, and shakes it as a hint. Open and Close
 * both go through Move, which changes state, icon, position and sound together; a shake has its
 * own state and ends in Close by way of StopHint. The drawer also observes its garments, and shows
 * them all again when one is dropped in the zone.
 */
#include "activities/care/pyjamas/drawer.h"

#include "activities/care/pyjamas/pyjama_sfx_constant.h"
#include "engine/animation/tween.h"
#include "media/audio_manager.h"
#include "presentation/sprites/plumo_sprite.h"

#include <algorithm>

namespace Plumo {

REGISTER_TYPE(Drawer)
REGISTER_TYPE(DrawerIcon)

void Drawer::Describe(engine::Type<Drawer>& type) {
    type.Inherits<SubjectObserver>();
    type.Field("m_OpenPosition", &Drawer::m_OpenPosition);
    type.Field("m_DrawerItems", &Drawer::m_DrawerItems);
    type.Field("m_HintStartPosition", &Drawer::m_HintStartPosition);
    type.Field("m_DrawerIcon", &Drawer::m_DrawerIcon);
    type.Field("m_IconOpenSpriteName", &Drawer::m_IconOpenSpriteName);
    type.Field("m_IconCloseSpriteName", &Drawer::m_IconCloseSpriteName);
}

void Drawer::OnCreate() {
    // Where the scene puts the drawer is its closed place, so this must be read before any tween
    // moves it.
    m_ClosePosition = Owner().LocalPosition();
    if (!m_DrawerItems.empty()) return;
    for (DrawerItem* item : Owner().FindAllInChildren<DrawerItem>(true)) m_DrawerItems.emplace_back(item);
}

void Drawer::OnStart() {
    SubjectObserver::OnStart();
    // Relies on OnCreate having filled the list.
    for (const auto& item : m_DrawerItems) item->RegisterObserver(this);
}

engine::Vector3 Drawer::HintStart() const {
    return (m_HintStartPosition ? *m_HintStartPosition : Owner()).Position();
}

bool Drawer::AllItemsInDrawer() const {
    // Also true for a drawer without garments.
    return std::ranges::all_of(m_DrawerItems, [](const auto& item) { return item->IsInDrawer(); });
}

// --- Opening and closing

void Drawer::Open() {
    Move(eState::OPEN, m_OpenPosition, m_IconOpenSpriteName, PyjamaSFXConstant::DRAWER_OPENING);
}

void Drawer::Close() {
    Move(eState::CLOSE, m_ClosePosition, m_IconCloseSpriteName, PyjamaSFXConstant::DRAWER_CLOSING);
}

void Drawer::Move(eState state, engine::Vector3 destination, const std::string& icon, const char* sound) {
    // The state is set even on an early return. Closing a closed drawer thus neither moves nor
    // sounds, which lets callers close them all; from HINT, Close does go on and brings the drawer
    // back.
    if (std::exchange(m_CurrentState, state) == state) return;
    if (m_DrawerIcon && !icon.empty()) m_DrawerIcon->SwitchSprite(icon);
    // Two tweens would pull the drawer about. The new one starts from wherever the old one left
    // it.
    engine::Tweens::Kill(&Owner());
    engine::Tweens::MoveLocal(Owner(), destination, engine::PerSecond(DRAWER_SPEED));
    AudioManager::Instance().PlaySFX(sound);
}

void Drawer::PlayHint() {
    m_CurrentState = eState::HINT;
    engine::Tweens::Kill(&Owner());
    // The offset is relative, and an even number of legs ends where it began: 2 * 2 = 4 legs of 50
    // units, at 100 units a second half a second each. If the shake is cut short, Close still
    // finds the way back, as its target is absolute.
    engine::Tweens::MoveLocal(Owner(), HINT_OFFSET, engine::PerSecond(DRAWER_HINT_SPEED))
        .Relative()
        .Ease(engine::eEase::IN_OUT_QUAD)
        .PingPong(2 * HINT_MOVEMENT_NUMBER)
        .OnComplete({this, &Drawer::StopHint});
    AudioManager::Instance().PlaySFX(SharedSounds::DRAWER_SHAKING);
}

void Drawer::StopHint() {
    // May be called at any time: an open drawer stays open, and for a closed one Move returns
    // early.
    if (m_CurrentState != eState::OPEN) Close();
}

// --- Its garments

// Shows all garments, so that the one that the boy wore until now is back. The new one hides itself after this call.
void Drawer::OnNotify(ISubject*, const engine::Value& args) {
    if (args.Is(DraggableItem::eState::DRAG_ENDED_INSIDE_ZONE)) EnableAllItemsInDrawer();
}

void Drawer::EnableAllItemsInDrawer() {
    // Showing them is enough, since a worn garment was put back in its place, folded, before it
    // was hidden.
    for (const auto& item : m_DrawerItems) item->Owner().SetActive(true);
}

void DrawerIcon::Describe(engine::Type<DrawerIcon>& type) {
    type.Inherits<UIButton>();
    type.Field("m_Drawer", &DrawerIcon::m_Drawer);
}

} // namespace Plumo
