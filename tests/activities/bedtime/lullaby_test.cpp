// The lullaby on its own scene: the song pauses at the end of each bar until the next note is tapped.
#include "activities/bedtime/lullaby/lullaby_activity_view.h"
#include "engine/animation/clip_player.h"
#include "engine/data_folder.h"
#include "engine/graphics/collider.h"
#include "engine/host/input.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "engine/sound/audio_source.h"
#include "flow/activity_steps.h"
#include "game_program.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

using namespace engine;
using namespace Plumo;

namespace {

// Plays the lullaby with a simulated finger and checks that the song stops after each bar until a
// note is tapped, and that the activity also ends without a song. The fixture's constructor pulls
// the toy string first, because notes are waited for only after that; the tests then go on from
// the first note. Two further tests need no fixture: one adds up the lengths of a song's parts,
// the other runs the game from a script and looks for sound in its recording.
class LullabyTest : public DataFolder {
protected:
    // In seconds. The tolerance is a little less than two frames at 60 a second, as the song can
    // only be seen to stop at a frame.
    static constexpr float BAR = 2.4f, TOLERANCE = 0.03f;

    // A tap on the ring comes first and brings the clip "Pull". Only while that plays does the
    // finger take the ring and drag it to the target zone.
    LullabyTest() {
        Scenes::Load("Lullaby"); // the flow opens its view
        Until([] { return Scenes::FindFirst<LullabyToyStringState>()->IsRunning(); });
        m_Runtime.Frames(5);
        const ToyString* string = Scenes::FindFirst<LullabyToyStringState>()->String();
        const Vector2 ring = PixelOf(string->Owner().Position());
        Touch(Input::eTouch::DOWN, ring);
        Touch(Input::eTouch::UP, ring);
        Until([&] { return string->FindComponent<ClipPlayer>()->IsPlaying("Pull"); }); // a hand shows how
        Touch(Input::eTouch::DOWN, ring);
        // Ten moves of a frame each, so that the string sees a drag and not a jump: at i = 5 the
        // finger is halfway.
        for (int i = 1; i <= 10; ++i)
            Touch(Input::eTouch::MOVE, glm::mix(ring, PixelOf(*string->TargetZone()), float(i) / 10));
        Touch(Input::eTouch::UP, PixelOf(*string->TargetZone()));
        Until([] { return Music() && Music()->CurrentNote(); });
    }
    static LullabyMusicState* Music() { return Scenes::FindFirst<LullabyMusicState>(); }
    static const AudioSource& Song() { return *Music()->FindComponent<AudioSource>(); }
    // Gives up after 3600 frames, a minute at 60 a second. The ASSERT leaves only this function,
    // so after a failure the caller still goes on.
    template <class Condition> void Until(Condition condition) {
        for (int i = 0; i < 3600 && !condition(); ++i) m_Runtime.Frame();
        ASSERT_TRUE(condition());
    }
    void Touch(Input::eTouch touch, Vector2 position) {
        Input::Touch(1, touch, position);
        m_Runtime.Frame();
    }
    void TapNote() {
        // The note tapped last can still be the current one, so this waits for one that isn't
        // pressed. Its position is read after the 40 frames, just before the touch.
        Until([] { return !Music()->CurrentNote()->IsPressed(); });
        m_Runtime.Frames(40);
        const Vector2 position = PixelOf(*Music()->CurrentNote());
        Touch(Input::eTouch::DOWN, position);
        Touch(Input::eTouch::UP, position);
    }

    // Built before the constructor's body runs, which needs it to load the scene and to advance
    // frames.
    Runtime m_Runtime{{.Content = {"content", "build/content"}, .Seed = 3}};
};

} // namespace

TEST_F(LullabyTest, TheSongWaitsForEachNote) {
    EXPECT_FALSE(Song().IsPlaying());
    for (int note = 1; note <= 3; ++note) {
        TapNote();
        EXPECT_TRUE(Song().IsPlaying());
        Until([] { return !Song().IsPlaying(); });
        // The first bar is over before the first tap, so note 1 ends at 4.8 s, note 2 at 7.2 s and
        // note 3 at 9.6 s.
        EXPECT_NEAR(Song().Time(), BAR * float(note + 1), TOLERANCE);
        EXPECT_EQ(Music()->NumberOfNotesTapped(), note);
        m_Runtime.Frames(120);
        EXPECT_NEAR(Song().Time(), BAR * float(note + 1), TOLERANCE) << "it still waits";
    }
}

TEST_F(LullabyTest, AMissingSongDoesNotBlockTheActivity) {
    Music()->FindComponent<AudioSource>()->SetClip(nullptr);
    for (int note = 1; note <= LullabyMusicState::NUMBER_OF_NOTES_TO_COMPLETION; ++note) TapNote();
    Until([] { return Music()->IsDone(); });
}

TEST(LullabySongs, MayBeginWithPartsOfTwoLengths) {
    LullabyMusicState::LullabyMusic song;
    song.m_RestOfSegement = 2;
    EXPECT_FLOAT_EQ(song.GetCurrentLength(3, false), 6);
    song = {.m_FirstSegement = 1,
            .m_SecondSegement = 2,
            .m_AlternateFirstSecondSegementCount = 4,
            .m_RestOfSegement = 3};
    // These results are dropped, but the calls come before the two that are checked, which expect
    // 12 and 9.
    song.GetCurrentLength(1, true);
    song.GetCurrentLength(2, true);
    EXPECT_FLOAT_EQ(song.GetCurrentLength(3, false), 1 + 2 + 3 * 3);
    EXPECT_FLOAT_EQ(song.GetCurrentLength(6, false), 1 + 2 + 2 * 3);
}

// The constellations' music is heard, but not when all sounds are switched off.
TEST(ConstellationSongs, FollowTheSoundSettings) {
    TemporaryContent files;
    const std::string folder = files.Folder();
    for (const char* choice : {"true", "false"}) {
        std::string script = "seed 5\n";
        for (const char* sound : {"MusicEnabled", "SoundEffectsEnabled", "VoiceoversEnabled"})
            script += std::string("save ") + sound + " " + choice + "\n";
        files.Write("script.txt",
                    script +
                        "restart\nactivity CONSTELLATIONS\nview CONSTELLATIONS 20\nrecord song.wav\nwait 5\n"
                        "tap Dot_1\nwait 1\ntap Dot_2\nwait 1\n");
        const GameRun run =
            RunGame("--data " + folder + "/data --rehearse " + folder + "/script.txt --pictures " + folder);
        ASSERT_EQ(run.ExitCode, 0) << run.Output;
        std::ifstream song(folder + "/song.wav", std::ios::binary);
        const std::string bytes(std::istreambuf_iterator<char>(song), {});
        // The samples of a plain WAV file begin after a header of 44 bytes. If all bytes from
        // there on are zero, nothing was heard; a file with no samples counts as silent, too.
        const bool isSilent = bytes.find_first_not_of('\0', 44) == bytes.npos;
        EXPECT_EQ(isSilent, choice == std::string("false"));
    }
}
