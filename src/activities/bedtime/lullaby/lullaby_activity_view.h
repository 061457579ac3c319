#pragma once
// The lullaby: the child pulls the string of a musical toy (TOY_STRING), and its song pauses at the end of each bar until the
// child taps the next note on the stave (MUSIC).
#include "activities/bedtime/lullaby/music_note.h"
#include "activities/bedtime/lullaby/toy_string.h"
#include "flow/activity_states.h"
#include "flow/activity_view.h"
#include "flow/character_item.h"
#include "flow/reminder.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {
class AudioSource;
class ClipPlayer;
class Template;
} // namespace engine

namespace Plumo {

class SingleAnimationWrapper;

class LullabyActivityView final : public ActivityView {
public:
    static void Describe(engine::Type<LullabyActivityView>& type) { type.Inherits<ActivityView>(); }
    const std::string& MusicClipPath() const { return m_MusicClipPath; }
    void SetMusicClipPath(std::string path) { m_MusicClipPath = std::move(path); }

    void OnGameBegin() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;

private:
    std::string m_MusicClipPath; // the toy's song
};

// Remembers the toy of this evening.
class LullabyContext final : public CustomContext {
public:
    static void Describe(engine::Type<LullabyContext>& type) { type.Inherits<CustomContext>(); }
    std::string m_CurrentToy;
};

// Both states begin and end without a fade to white, and stay visible after their end.
class LullabyState : public MiniGameState {
public:
    static void Describe(engine::Type<LullabyState>& type);
    void MiniGameReady(engine::SceneObject* faded) override;
    void MiniGameDone(const engine::Value& parameter = {}) override { GoToNextState(nullptr); }
    void OnEnd() override;
    void OnFrame() override { m_InactivityTimerVO.Update(); }

protected:
    explicit LullabyState(const sVOLine& reminder);
    LullabyContext* Context() const { return dynamic_cast<LullabyContext*>(CurrentContext().Get()); }

    engine::Ref<LullabyActivityView> m_View;
    Reminder m_InactivityTimerVO;
};

class LullabyToyStringState final : public LullabyState {
public:
    static constexpr engine::Vector3 FINAL_STRING_POSITION{304.5159f, -100, -0.05f}; // below the toy
    static constexpr float STARS_COMPLETION_WAIT_TIME = 1;

    static void Describe(engine::Type<LullabyToyStringState>& type);
    LullabyToyStringState();
    const ToyString* String() const { return m_ToyString.Get(); }

    void OnCreate() override;
    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnEnd() override;
    void MiniGameBegin() override { MiniGameReady(nullptr); }

private:
    void CreateToy();

    std::vector<CharacterItem> m_CharacterItems; // the toys: their templates
    engine::Ref<ToyString> m_ToyString;
    engine::Ref<SingleAnimationWrapper> m_StarsAnimation;
};

// Its observers are notified of the number of each note that falls asleep.
class LullabyMusicState final : public LullabyState {
public:
    static constexpr int NUMBER_OF_NOTES_TO_COMPLETION = 9;
    static constexpr float LENGTH_FADE_OUT_SEGMENT = 0.265f, STAVE_WAIT_TIME = 0.8f;
    static constexpr float LENGTH_OF_POUF_ANIMATION = 0.535f; // from the next note's appearance to the pause
    static constexpr const char* STAVE_APPEAR_SFX = "Tobik_KT_JIN_Activity_Lullaby_StaveAppearing";

    // Where a toy's song pauses. Its first parts may alternate between two lengths.
    struct LullabyMusic {
        static void Describe(engine::Type<LullabyMusic>& type);
        // The time of this pause. With advance it counts as reached, which matters to parts that alternate.
        float GetCurrentLength(int index, bool advance);

        std::string m_ToyName; // empty: any toy; the last matching entry is used
        bool m_UseFade = false;
        float m_FirstSegement = 0, m_SecondSegement = 0, m_AlternateFirstSecondSegementCount = 0;
        float m_RestOfSegement = 0, m_LengthOfLastSegment = 0;
        int m_FirstCounter = 0, m_SecondCounter = 0;
    };

    static void Describe(engine::Type<LullabyMusicState>& type);
    LullabyMusicState();
    int NumberOfNotesTapped() const { return m_NumberOfNotesTapped; }
    const MusicNote* CurrentNote() const { return m_Note.Get(); }

    void OnNotify(ISubject* subject, const engine::Value& args) override;
    void OnFrame() override;
    void MiniGameBegin() override;
    void MiniGameReady(engine::SceneObject* faded) override;

private:
    void OnStaveReady() { MiniGameReady(nullptr); }
    engine::SceneObject* SpawnOnStave(const std::shared_ptr<engine::Template>& original, int anchor);
    void SpawnNewNote();
    void SetUpAudio();
    void TapNote();
    void PlayLastPart(float time);
    void PlayPart(float time);
    void FadeOut();

    std::vector<LullabyMusic> m_Notes; // the songs
    engine::Ref<engine::ClipPlayer> m_Stave;
    std::shared_ptr<engine::Template> m_TrebleClef;
    std::vector<std::shared_ptr<engine::Template>> m_MusicNotes;
    engine::Ref<engine::AudioSource> m_MusicPlayer;
    engine::Ref<MusicNote> m_Note; // the newest one
    LullabyMusic m_CurrentToy;     // its song
    int m_NumberOfNotesTapped = 0;
    bool m_SpawnedNote = false; // a note was tapped, and the next one hasn't appeared yet
    bool m_IsComplete = false;
    Timer m_FadeOutTimer{LENGTH_FADE_OUT_SEGMENT}, m_WaitTimer{STAVE_WAIT_TIME};
};

} // namespace Plumo
