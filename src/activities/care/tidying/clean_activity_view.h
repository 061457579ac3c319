#pragma once
// Tidying up: nine items lie on the floor, and the child drags each to its box. Observers are notified of the box where
// a picked-up item belongs (eStoringType), of how it was released (DraggableItem::eState), and of MINI_GAME_OVER when the
// room is tidy.
#include "activities/care/tidying/clean_draggable_item.h"
#include "flow/activity_view.h"
#include "flow/reminder.h"
#include "media/sound_clip.h"

namespace Plumo {

class CleanActivityView final : public ActivityView {
public:
    static constexpr float INACTIVE_TIMER = 2.5f, DRAG_VO_TIMER = 7; // seconds
    static constexpr int NUM_CONSECUTIVE_INCORRECT_TRIES_VO_FREQUENCY = 3;
    static constexpr int HINT_ROTATION = 4;
    static constexpr const char* STORAGE_HINT_SFX = "Tobik_KT_SFX_Activity_CleanUp_StorageHint";

    static void Describe(engine::Type<CleanActivityView>& type);
    CleanActivityView();

    void OnFrame() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnViewLoaded(const engine::Table& parameters) override;
    void OnGameBegin() override;

protected:
    void OnUnload() override;

private:
    using eStoringType = CleanStoringBox::eStoringType;

    void ApplyItemsToAnchors();
    void ShufflePieces();
    CleanStoringBox& BoxOf(eStoringType type) const;
    static eStoringType BoxTypeOf(const CleanDraggableItem& item);

    void OpenningHintSequence();
    void RandomHintSelection();
    void StartHint();
    void StopHint();
    void PlayItemVO();

    void OnPickedUp(CleanDraggableItem& item);
    void OnStored(CleanDraggableItem& item);
    void DragEndInWrongZone(const CleanDraggableItem& item);
    void ResetBoxes() const;
    void CheckIfClean();

    std::vector<engine::Ref<engine::SceneObject>> m_ItemsAnchor; // what still lies on the floor
    std::vector<engine::Ref<engine::SceneObject>> m_BookAnchor;
    std::vector<engine::Ref<engine::SceneObject>> m_OpenningHintSequence;
    engine::Ref<CleanStoringBox> m_ToyBox, m_Dresser, m_BookShelf;
    std::string m_PathToItems; // the folder of the items, with its "/"
    float m_OpenningAnimationLength = 1;
    SoundClip m_HintSfx;
    engine::Ref<CleanDraggableItem> m_CurrentDragItem; // the last that was picked up
    Reminder m_Reminder;
    Timer m_DragVOTimer{DRAG_VO_TIMER}, m_OpenningTimer;
    size_t m_CurrentHintItem = 0;
    size_t m_AnchorCounter = 0; // books on the shelf
};

} // namespace Plumo
