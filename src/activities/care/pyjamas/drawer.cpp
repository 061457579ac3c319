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
    m_ClosePosition = Owner().LocalPosition();
    if (!m_DrawerItems.empty()) return;
    for (DrawerItem* item : Owner().FindAllInChildren<DrawerItem>(true)) m_DrawerItems.emplace_back(item);
}

void Drawer::OnStart() {
    SubjectObserver::OnStart();
    for (const auto& item : m_DrawerItems) item->RegisterObserver(this);
}

engine::Vector3 Drawer::HintStart() const {
    return (m_HintStartPosition ? *m_HintStartPosition : Owner()).Position();
}

bool Drawer::AllItemsInDrawer() const {
    return std::ranges::all_of(m_DrawerItems, [](const auto& item) { return item->IsInDrawer(); });
}

// --- Opening and closing

static void Switch(const engine::Ref<PlumoSprite>& icon, const std::string& sprite) {
    if (icon && !sprite.empty()) icon->SwitchSprite(sprite);
}

void Drawer::Open() {
    if (m_CurrentState == eState::OPEN) return;
    Switch(m_DrawerIcon, m_IconOpenSpriteName);
    m_CurrentState = eState::OPEN;
    Move(m_OpenPosition);
    AudioManager::Instance().PlaySFX(PyjamaSFXConstant::DRAWER_OPENING);
}

void Drawer::Close() {
    if (m_CurrentState == eState::CLOSE) return;
    Switch(m_DrawerIcon, m_IconCloseSpriteName);
    m_CurrentState = eState::CLOSE;
    Move(m_ClosePosition);
    AudioManager::Instance().PlaySFX(PyjamaSFXConstant::DRAWER_CLOSING);
}

void Drawer::Move(engine::Vector3 destination) {
    engine::Tweens::Kill(&Owner());
    engine::Tweens::MoveLocal(Owner(), destination, engine::PerSecond(DRAWER_SPEED));
}

void Drawer::PlayHint() {
    m_CurrentState = eState::HINT;
    engine::Tweens::Kill(&Owner());
    engine::Tweens::MoveLocal(Owner(), HINT_OFFSET, engine::PerSecond(DRAWER_HINT_SPEED))
        .Relative()
        .Ease(engine::eEase::IN_OUT_QUAD)
        .PingPong(2 * HINT_MOVEMENT_NUMBER)
        .OnComplete({this, &Drawer::StopHint});
    AudioManager::Instance().PlaySFX(SharedSounds::DRAWER_SHAKING);
}

void Drawer::StopHint() {
    if (m_CurrentState != eState::OPEN) Close();
}

// --- Its garments

// Shows all garments, so that the one that the boy wore until now is back. The new one hides itself after this call.
void Drawer::OnNotify(ISubject*, const engine::Value& args) {
    if (args.Is(DraggableItem::eState::DRAG_ENDED_INSIDE_ZONE)) EnableAllItemsInDrawer();
}

void Drawer::EnableAllItemsInDrawer() {
    for (const auto& item : m_DrawerItems) item->Owner().SetActive(true);
}

void DrawerIcon::Describe(engine::Type<DrawerIcon>& type) {
    type.Inherits<UIButton>();
    type.Field("m_Drawer", &DrawerIcon::m_Drawer);
}

} // namespace Plumo
