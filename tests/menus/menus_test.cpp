// The title and the house map on their own scenes.
#include "core/time/pause_manager.h"
#include "engine/data_folder.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "engine/picture/renderer.h"
#include "flow/activity_manager.h"
#include "flow/flow_manager.h"
#include "menus/main_menu.h"
#include "menus/play_menu.h"

#include <gtest/gtest.h>

using namespace engine;
using namespace Plumo;

class Menus : public DataFolder {
protected:
    Runtime m_Runtime{{.Content = {"content", "build/content"}, .Seed = 3}};
};

// A star that is owed brings the ceremony. Its seven stars come once: none is seen, vanishes, and comes again.
TEST_F(Menus, TheStarsOfTheCeremonyFadeInOnce) {
    ActivityManager::SetStarOwed(true);
    Scenes::Load("MainMenu"); // the flow opens it
    float shown = 0;
    int frames = 0;
    for (int i = 0; i < 20 * 60 && ActivityManager::IsStarOwed(); ++i) {
        m_Runtime.Frame();
        if (FlowManager::IsInstanceNull() || !FlowManager::Instance().CurrentView()) continue;
        const auto stars = Scenes::FindAll<MainMenuStar>();
        if (stars.empty()) continue;
        const float alpha = stars.front()->FindInChildren<MeshRenderer>()->GetAlpha();
        ASSERT_GE(alpha, shown) << "frame " << frames;
        if (++frames == 1) {
            EXPECT_EQ(alpha, 0);
        }
        shown = alpha;
    }
    EXPECT_FALSE(ActivityManager::IsStarOwed());
    EXPECT_EQ(shown, 1);
}

TEST_F(Menus, IconsHoldStillWhileTheGameIsPaused) {
    auto& icon = SceneObject::Create("icon").AddComponent<Hover>();
    m_Runtime.RunFor(0.5);
    const Vector3 place = icon.Self().LocalPosition();
    m_Runtime.RunFor(0.5);
    EXPECT_NE(icon.Self().LocalPosition(), place);
    PauseManager::Instance().Pause();
    const Vector3 held = icon.Self().LocalPosition();
    m_Runtime.RunFor(0.5);
    EXPECT_EQ(icon.Self().LocalPosition(), held);
}
