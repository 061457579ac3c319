#pragma once
// Plays a film by the engine's clock: its texture shows the current picture, its audio source plays the sound. If they are
// more than 0.1 s apart, the picture slows down or speeds up. Playback starts when the first picture is decoded.
//
// ReportEnd sets the callback for the end of playback. It is called exactly once, and never inside the call that
// causes it: the film ran to its end, was stopped (or its player disabled or destroyed), or could not be shown.
// SetFilm keeps the callback, for the new film.
#include "engine/graphics/film.h"
#include "engine/objects/component.h"
#include "engine/sound/audio_source.h"

namespace engine {

enum class eFilmEnd { COMPLETED, STOPPED, FAILED };

class FilmPlayer final : public Component {
public:
    static void Describe(Type<FilmPlayer>&);

    void SetFilm(std::shared_ptr<Film> film); // doesn't start it; with null, Play fails
    // Decodes the current picture without playing. OnPrepared is called when it is there.
    void Prepare();
    const std::shared_ptr<Film>& GetFilm() const { return m_Film; }
    // Null without a film.
    const std::shared_ptr<FilmTexture>& GetTexture() const { return m_Texture; }
    // It plays, pauses, stops and seeks with the film. The caller gives it its clip, such as one of the film's tracks.
    void SetSound(AudioSource* source);

    void Play(); // goes on after a pause
    void Pause();
    void Stop(); // and rewinds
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
    Event<> OnSeekCompleted;  // after SetTime, when the picture of that time is there
    Event<> OnEndReached;     // of each loop, too
    Event<int64_t> OnPicture; // another picture is shown

    void OnFrame() override;
    void OnDisable() override;

private:
    void End(eFilmEnd end);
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
