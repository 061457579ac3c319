// The scene for activities that are still to be built: the child in the right room, and a button that is done.
#include "engine/motion/clip_player.h"
#include "flow/activity_view.h"
#include "media/vo_controller.h"
#include "presentation/sprites/plumo_sprite.h"
#include "presentation/widgets/ui_button.h"

namespace Plumo {

using namespace engine;

// The scene needs a button, an icon, the stars and the backdrops from content; the icon and the
// stars are used without a check for null.
class StandInActivityView final : public ActivityView {
public:
    static void Describe(Type<StandInActivityView>& type) {
        type.Inherits<ActivityView>();
        type.Field("m_DoneButton", &StandInActivityView::m_DoneButton);
        type.Field("m_Icon", &StandInActivityView::m_Icon);
        type.Field("m_Stars", &StandInActivityView::m_Stars);
        type.Field("m_Backdrops", &StandInActivityView::m_Backdrops);
    }

    void OnViewLoaded(const Table& parameters) override {
        ActivityView::OnViewLoaded(parameters);
        // Without a current activity TOBIK_ROOM is taken, and the icon keeps the sprite it has.
        const auto room = CurrentActivity() ? CurrentActivity()->Room : TobikKT::eRooms::TOBIK_ROOM;
        // The room's value is the index, so the backdrops must be listed in the order of eRooms. A
        // room beyond the list shows none. No other backdrop is switched off here.
        if (size_t(room) < m_Backdrops.size()) m_Backdrops[size_t(room)]->SetActive(true);
        if (CurrentActivity()) m_Icon->SwitchSprite(CurrentActivity()->ActivityName);
    }

    void OnGameBegin() override { Child().Play("Wave"), Child().Queue("Idle"); }

    void OnNotify(ISubject* subject, const Value& args) override {
        ActivityView::OnNotify(subject, args);
        if (!UIButtonExtensions::IsFired(m_DoneButton.Get(), subject, args)) return;
        // Disabled before the praise, so that one tap leads to GameEnd once.
        m_DoneButton->SetEnabled(false);
        m_Stars->SetActive(true);
        Child().Play("Happy");
        VOController::Instance().PlayShuffledVO(VOConstants::CORRECT_ACTIONS);
        GameEnd();
    }

private:
    // Every character other than TOBIK gets m_MirraAssets. The chosen assets must have a
    // ClipPlayer below them, as the result is dereferenced at once.
    ClipPlayer& Child() const {
        return *(CurrentCharacter() == TobikKT::eCharacters::TOBIK ? m_TobikAssets : m_MirraAssets)
                    ->FindInChildren<ClipPlayer>();
    }

    Ref<UIButton> m_DoneButton;
    Ref<PlumoSprite> m_Icon;
    Ref<SceneObject> m_Stars;
    std::vector<Ref<SceneObject>> m_Backdrops;
};
REGISTER_TYPE(StandInActivityView)

} // namespace Plumo
