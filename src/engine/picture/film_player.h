#pragma once
// Plays a film by the engine's clock: its texture shows the picture of the moment, its audio source follows
// along. It begins when its first picture is there.
//
// Whoever waits for the end of a film asks for its report. It comes exactly once, whatever happens, and never
// inside the call that causes it: the film ran to its end, was stopped (or its player switched off or
// destroyed), or could not be shown. A film that replaces a running one takes over its report.
#include "engine/objects/component.h"
#include "engine/picture/film.h"
#include "engine/sound/audio_source.h"

namespace engine {

enum class eFilmEnd { COMPLETED, STOPPED, FAILED };

class FilmPlayer final : public Component {
public:
    static void Describe(Type<FilmPlayer>&);

    void SetFilm(std::shared_ptr<Film> film); // at its beginning, not playing; null fails when it is played
    // The picture where it stands; OnPrepared tells when it is there
    void Prepare();
    const std::shared_ptr<Film>& GetFilm() const { return m_Film; }
    // Null without a film.
    const std::shared_ptr<FilmTexture>& GetTexture() const { return m_Texture; }
    // Plays, pauses, stops and jumps with the film; its clip is whatever it was given.
    void SetSound(AudioSource* source);

    void Play(); // goes on after a pause
    void Pause();
    void Stop(); // at the beginning
    void ReportEnd(Callback<eFilmEnd> report) { m_Report = std::move(report); }

    bool IsPlaying() const { return m_IsPlaying; }
    bool IsPaused() const { return m_IsPaused; }
    bool IsPrepared() const { return m_IsPrepared; }
    double Time() const { return m_Time; } // seconds
    void SetTime(double seconds);
    int64_t Frame() const; // the picture's number
    float Speed() const { return m_Speed; }
    void SetSpeed(float speed);
    bool IsLooping() const { return m_Loops; }
    void SetLooping(bool loops) { m_Loops = loops; }

    Event<> OnPrepared;
    Event<> OnStarted;        // in the first frame that shows it
    Event<> OnSought;         // after SetTime, when the picture of that time is there
    Event<> OnEndReached;     // each time round, and at the last end
    Event<int64_t> OnPicture; // another picture is shown

    void OnFrame() override;
    void OnDisable() override;

private:
    void End(eFilmEnd end);
    bool Look(); // for the picture of this moment
    void PlaySound();

    std::shared_ptr<Film> m_Film;
    std::shared_ptr<FilmTexture> m_Texture;
    Ref<AudioSource> m_Sound;
    Callback<eFilmEnd> m_Report;
    double m_Time = 0;
    float m_Speed = 1;
    bool m_Loops = false, m_IsPlaying = false, m_IsPaused = false;
    bool m_IsPreparing = false, m_IsPrepared = false, m_IsSeeking = false;
    bool m_HasStarted = false; // its first frame was shown
    int64_t m_ShownFrame = -1;
};

} // namespace engine
