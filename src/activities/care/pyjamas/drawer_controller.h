#pragma once
// Keeps at most one drawer open, knows which kinds of clothes the boy has put on, and shows what can be done: a closed
// drawer shakes, or a hand shows how to drag from the open one to the boy.
#include "activities/care/pyjamas/drawer.h"

namespace Plumo {

class DragHintHand;

class DrawerController final : public SubjectObserver {
public:
    static constexpr int HINT_ROTATION = 2;
    static constexpr const char* GAME_FINISH = "GameFinish"; // sent when he wears all three kinds

    static void Describe(engine::Type<DrawerController>& type);

    const std::vector<engine::Ref<Drawer>>& Drawers() const { return m_Drawers; }
    Drawer* OpenDrawer() const;                      // null while all are closed
    bool HasItemBeenSet(const Drawer& drawer) const; // whether he wears something of its kind
    bool CanOpenOrCloseDrawers() const;              // not while a garment is on its way
    void ObserveItems(IObserver* observer) const;

    void PlayHint();
    void StopHint();

    void OnStart() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;

private:
    void Toggle(Drawer& drawer);
    void CloseAllExcept(const Drawer& drawer);
    void OnClothingItemPlaced(const DrawerItem& item);
    void CheckActivityCompletion();
    void PlayOpenDrawerHint(const Drawer& drawer);
    void PlayCloseDrawerHint();

    std::vector<engine::Ref<Drawer>> m_Drawers;
    engine::Ref<DragHintHand> m_HandHintAnimation;    // may be missing
    engine::Ref<engine::SceneObject> m_TobikPosition; // where that hand drags to
    bool m_HasHat = false, m_HasTop = false, m_HasPants = false;
    int m_HintCount = 0;
};

} // namespace Plumo
