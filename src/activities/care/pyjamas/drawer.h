#pragma once
// One of the three drawers. Its icon opens and closes it; while it is closed it may shake as a hint.
#include "activities/care/pyjamas/drawer_item.h"
#include "presentation/widgets/ui_button.h"

namespace Plumo {

class Drawer final : public SubjectObserver {
public:
    static constexpr float DRAWER_SPEED = 500, DRAWER_HINT_SPEED = 100; // units a second
    static constexpr engine::Vector3 HINT_OFFSET{-50, 0, 0};
    static constexpr int HINT_MOVEMENT_NUMBER = 2; // out and back

    enum class eState { OPEN, CLOSE, HINT };

    static void Describe(engine::Type<Drawer>& type);

    eState CurrentState() const { return m_CurrentState; }
    const std::vector<engine::Ref<DrawerItem>>& Items() const { return m_DrawerItems; }
    engine::Vector3 HintStart() const; // where a hand would take a garment
    bool AllItemsInDrawer() const;

    void Open();
    void Close();
    void PlayHint();
    void StopHint();

    void OnCreate() override;
    void OnStart() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;

private:
    void Move(eState state, engine::Vector3 destination, const std::string& icon, const char* sound);
    void EnableAllItemsInDrawer();

    engine::Vector3 m_OpenPosition{0}, m_ClosePosition{0}; // local
    std::vector<engine::Ref<DrawerItem>> m_DrawerItems;    // none listed: all below this object
    engine::Ref<engine::SceneObject> m_HintStartPosition;
    engine::Ref<PlumoSprite> m_DrawerIcon;
    std::string m_IconOpenSpriteName, m_IconCloseSpriteName; // empty: no change
    eState m_CurrentState = eState::CLOSE;
};

// The button of a drawer.
class DrawerIcon final : public UIButton {
public:
    static void Describe(engine::Type<DrawerIcon>& type);
    Drawer* GetDrawer() const { return m_Drawer.Get(); }

private:
    engine::Ref<Drawer> m_Drawer;
};

} // namespace Plumo
