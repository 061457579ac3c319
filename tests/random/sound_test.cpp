// Music and the voice: nothing that was stopped comes back, and after any interruption new sounds are heard.
#include "random/model.h"

#include "core/time/pause_manager.h"
#include "engine/objects/scenes.h"
#include "media/audio_manager.h"
#include "media/sounds.h"
#include "media/vo_controller.h"

#include <set>

using namespace Plumo;

namespace {

// Plays music and spoken lines at random while the music is paused or muted, the voice is switched
// off and the focus comes and goes. The flags at the end of the class mirror what the steps did,
// and Finish uses them to undo the interruptions and to choose what must be heard. ExpectHeard
// then compares this with the audio sources that really sound. Called is never used here, so a
// step that Play keeps for a callback is not played.
class Sounds final : public Model {
public:
    explicit Sounds(unsigned seed)
        : Model(seed) {
        for (const char* line : {"one", "two", "last line"})
            m_Installation.AddContent("resources/Audio/VO/" + std::string(line) + ".wav", Wav(0.5));
        m_Runtime.emplace(m_Installation.Options());
        AudioManager::PrewarmInstance();
        for (const auto& track : {s_Long, s_Short})
            Step("play a " + track->Name() + " track", [this, track] {
                Audio().PlayMusic(track, Roll(2) > 0);
                // The short track replaces the long one and is over before Finish listens, so only
                // the long one is remembered.
                m_IsLongPlaying = track == s_Long;
            });
        Step("stop the music", [this] {
            Audio().StopMusic(Roll(3) > 0);
            m_IsLongPlaying = false;
        });
        Step("pause or resume the music", [this] { PauseMusic(!m_IsMusicPaused); });
        Step("switch the music off or on", [] { Audio().MuteMusic(!Audio().IsMusicMuted()); });
        Step("say a line", [this] { Say(Roll(2) ? "one" : "two", Roll(2), Roll(2)); });
        Step("switch the voice off or on", [] { Audio().EnableVO(!Audio().IsVOEnabled()); });
        Step("the focus is lost or returns", [this] { m_Runtime->Focus(m_HasFocus = !m_HasFocus); });
        // Finish leaves this flag as the steps left it, so its expectations must hold with either
        // value.
        Step("a film begins or ends, which plays without the focus, too",
             [] { Audio().ShouldHandleFocusChange = !Audio().ShouldHandleFocusChange; });
    }

private:
    static AudioManager& Audio() { return AudioManager::Instance(); }
    void PauseMusic(bool isPaused) {
        m_IsMusicPaused = isPaused;
        isPaused ? Audio().PauseMusic() : Audio().PlayMusic();
    }
    static void Say(const char* line, bool isQueued, bool isForced) {
        VOController::Instance().PlayVO(sVOInfo(line, isQueued, isForced));
    }
    // A source counts if it plays, is not muted and has some volume. One that plays below full
    // volume gets another name: "long" at 0.5 becomes "long (low)" and fails, so music that stays
    // lowered is noticed.
    void ExpectHeard(const std::set<std::string>& expected, const std::string& what) {
        std::set<std::string> heard;
        for (const auto* source : engine::Scenes::FindAll<engine::AudioSource>())
            if (source->IsPlaying() && !source->IsMuted() && source->Volume() > 0)
                heard.insert(source->Clip()->Name() + (source->Volume() == 1 ? "" : " (low)"));
        std::string names;
        for (const std::string& name : heard) names += name + ", ";
        Expect(heard == expected, what, "heard: " + names);
    }
    void Finish() override {
        if (!m_HasFocus) m_Runtime->Focus(true);
        Audio().MuteMusic(false);
        Audio().EnableVO(true);
        if (m_IsMusicPaused) PauseMusic(false);
        // Longer than the short track of 0.9 seconds and a line of 0.5, so that what was begun can
        // run out.
        m_Runtime->RunFor(2);
        m_IsLongPlaying ? ExpectHeard({"long"}, "only the music goes on") : ExpectHeard({}, "all sounds end");
        Audio().PlayMusic(s_Last);
        m_Runtime->RunFor(1.5);
        Say("last line", false, false);
        // The line lasts half a second, so it is checked after a few frames, while it still plays.
        // The old music must be gone by then, as the sets have to be equal.
        m_Runtime->Frames(3);
        ExpectHeard({"last", "last line"}, "new music and a new line are heard");
    }

    // No step plays the last track, so hearing it proves that new music can start.
    inline static const auto s_Long = Level("long", 99), s_Short = Level("short", 0.9),
                             s_Last = Level("last", 99);
    bool m_IsLongPlaying = false, m_IsMusicPaused = false, m_HasFocus = true;
};

} // namespace

TEST(Random, Sounds) { PlaySequences<Sounds>(200, 7); }
