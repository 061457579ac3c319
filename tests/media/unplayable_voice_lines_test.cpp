// Activities wait for the end of their last voice line: a line that can't be played must end, too.
#include "engine/objects/runtime.h"
#include "media/audio_manager.h"
#include "media/vo_controller.h"

#include <gtest/gtest.h>

using namespace Plumo;

TEST(UnplayableVoiceLines, EndInTheNextFrame) {
    struct Listener : engine::Object {
        void OnEnded() { ++Ends; }
        int Ends = 0;
    };
    for (const char* path : {"NO_SUCH_LINE", ""}) {
        engine::Runtime runtime;
        AudioManager::PrewarmInstance();
        VOController& voice = VOController::Instance();
        runtime.Frame();
        Listener listener;
        voice.m_OnQueuedVOsEnded.Add(&listener, &Listener::OnEnded);
        EXPECT_TRUE(voice.PlayVO(sVOInfo(path)));
        EXPECT_FALSE(voice.CanPlayVO()) << path;
        runtime.Frame();
        EXPECT_TRUE(voice.CanPlayVO()) << path;
        EXPECT_EQ(listener.Ends, 1) << path;
    }
}
