/*
 * Runs a film from OnFrame: the other methods mostly set flags and times, and OnFrame asks the
 * texture for the picture of m_Time and turns the flags into events. Play doesn't start the clock
 * itself. The first frame that finds the picture READY sets m_HasStarted and starts the sound, and
 * later frames advance m_Time. SetFilm sets m_Film and m_Texture together, so a check of one
 * covers both. Stop, failures and the end of a film that doesn't loop go through End.
 */
#include "engine/graphics/film_player.h"

#include "engine/graphics/window.h"
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/runtime.h"
#include "engine/sound/audio_source.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

REGISTER_TYPE(FilmPlayer)

void FilmPlayer::Describe(Type<FilmPlayer>& type) {
    type.Inherits<Component>();
    type.Field("m_Speed", &FilmPlayer::m_Speed);
    type.Field("m_Loops", &FilmPlayer::m_Loops);
}

// Keeps m_Time and m_IsPrepared. The exchange empties m_Report before anything is posted, so a
// second End finds no callback and can't report twice.
void FilmPlayer::End(eFilmEnd end) {
    m_IsPlaying = m_IsPaused = m_IsPreparing = m_IsSeeking = m_HasStarted = false;
    if (m_Sound) m_Sound->Stop();
    if (!m_Report) return;
    Post([report = std::exchange(m_Report, {}), end] {
        if (report.IsAlive()) report(end);
    });
}

// Bypasses End on purpose: that would use up the callback, which has to stay for the new film.
void FilmPlayer::SetFilm(std::shared_ptr<Film> film) {
    if (m_Sound && m_IsPlaying) m_Sound->Stop();
    m_IsPlaying = m_IsPaused = m_IsPreparing = m_IsPrepared = m_IsSeeking = m_HasStarted = false;
    m_Time = 0;
    m_Film = std::move(film);
    m_Texture = m_Film ? std::make_shared<FilmTexture>(m_Film) : nullptr;
}

void FilmPlayer::SetSound(AudioSource* source) {
    if (m_Sound && source != m_Sound.Get()) m_Sound->Stop();
    m_Sound = source;
    if (source) source->SetPitch(m_Speed);
}

void FilmPlayer::Prepare() {
    if (!m_Film || !IsActiveAndEnabled()) return End(eFilmEnd::FAILED);
    m_IsPreparing = true;
}

void FilmPlayer::Play() {
    if (!m_Film || !IsActiveAndEnabled()) return End(eFilmEnd::FAILED);
    // A completed film rests at its length, so Play rewinds it. A film paused there isn't rewound.
    if (!m_IsPaused && m_Time >= m_Film->Length()) m_Texture->SetTime(m_Time = 0); // from the beginning
    m_IsPaused = false;
    m_IsPlaying = true;
    if (m_HasStarted) PlaySound();
}

void FilmPlayer::Pause() {
    if (!m_IsPlaying) return;
    m_IsPlaying = false;
    m_IsPaused = true;
    if (m_Sound) m_Sound->Pause();
}

void FilmPlayer::Stop() {
    End(eFilmEnd::STOPPED);
    m_Time = 0;
    if (m_Texture) m_Texture->SetTime(0);
}

void FilmPlayer::OnDisable() {
    // A waiting callback is enough to stop, even if nothing plays, as it is owed its report.
    if (m_IsPlaying || m_IsPaused || m_Report) Stop();
}

void FilmPlayer::SetTime(double seconds) {
    if (!m_Film) return;
    seconds = std::clamp(seconds, 0.0, m_Film->Length());
    if (seconds == m_Time) return;
    m_Time = seconds;
    m_Texture->SetTime(m_Time);
    m_IsSeeking = m_IsPlaying || m_IsPaused; // when stopped, Play starts there
    // The sound jumps at once and doesn't wait for the new picture.
    if (m_IsPlaying && m_HasStarted) PlaySound();
}

// Starts the sound at the picture's time, also when it had ended before the film or was out of sync.
void FilmPlayer::PlaySound() {
    if (!m_Sound || !m_Sound->Clip()) return;
    m_Sound->Stop();
    // With the film at 50 s and a clip of 40 s, the sound stays silent, but a looping one starts
    // at 10 s.
    if (m_Time >= m_Sound->Clip()->Length() && !m_Sound->IsLooping()) return;
    m_Sound->SetTime(float(std::fmod(m_Time, m_Sound->Clip()->Length())));
    m_Sound->Play();
}

void FilmPlayer::SetSpeed(float speed) {
    m_Speed = std::max(speed, 0.0f);
    if (m_Sound) m_Sound->SetPitch(m_Speed);
}

// The small addition makes up for rounding: 0.29 s at 100 pictures per second gives 28.999...,
// which would be cut to 28 instead of 29.
int64_t FilmPlayer::Frame() const { return m_Film ? int64_t(m_Time * m_Film->FrameRate() + 1e-6) : -1; }

void FilmPlayer::OnFrame() {
    const bool isWaiting = m_IsPreparing || m_IsSeeking || (m_IsPlaying && !m_HasStarted);
    // The texture is asked only while something waits for it. Otherwise LOADING stands in, which
    // triggers neither branch below.
    const eFilmPicture picture = isWaiting ? m_Texture->State() : eFilmPicture::LOADING;
    if (picture == eFilmPicture::FAILED) {
        Log::Warning("Film " + m_Film->File() + ": none of its pictures can be read");
        return End(eFilmEnd::FAILED);
    }
    if (picture == eFilmPicture::READY) {
        m_IsPrepared = true;
        // Each flag is cleared before its event, so that a callback can prepare or seek again
        // without its request being lost.
        if (std::exchange(m_IsPreparing, false)) OnPrepared();
        if (std::exchange(m_IsSeeking, false)) OnSeekCompleted();
    }
    if (!m_IsPlaying) return;
    Window::KeepFullFrameRate();
    if (!m_HasStarted) {
        if (picture != eFilmPicture::READY) return;
        m_HasStarted = true;
        // No picture has this number, so the first one is reported by OnPicture, too.
        m_ShownFrame = -1;
        PlaySound();
        OnStarted();
        if (!m_IsPlaying) return; // a callback stopped it
    } else {
        double step = Clock::UnclampedDelta() * m_Speed; // the sound goes on during long frames, too
        // But it is late after a change of headphones, or when it began in a long frame. Then the picture slows down, unless
        // the sound device has stopped for good.
        const double lag = m_Sound ? m_Sound->LagBehind(m_Time + step) : 0;
        // With a lag of 0.3 s a step of 0.016 s becomes 0.008 s, with -0.3 s it becomes 0.032 s.
        if (std::abs(lag) > 0.1 && std::abs(lag) < 5) step *= lag > 0 ? 0.5 : 2;
        m_Time += step;
    }
    const double length = m_Film->Length();
    if (m_Time >= length) {
        // In a loop of 60 s, 60.02 s becomes 0.02 s, so the overshoot isn't lost. PlaySound needs
        // the new time.
        m_Time = m_Loops ? std::fmod(m_Time, length) : length;
        if (m_Loops)
            PlaySound();
        else
            End(eFilmEnd::COMPLETED);
        m_Texture->SetTime(m_Time);
        OnEndReached();
        // End has cleared the flag unless the film loops, but a callback may have called Play
        // again, which continues below from 0.
        if (!m_IsPlaying) return;
    }
    m_Texture->SetTime(m_Time);
    // Stores and compares in one step. A jump from picture 10 to 14 is reported once, as 14.
    if (const int64_t frame = Frame(); frame != std::exchange(m_ShownFrame, frame)) OnPicture(frame);
}

} // namespace engine
