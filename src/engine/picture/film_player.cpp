/*
 * Moves a film's time forward once a frame and keeps texture and sound in step with it. Play only
 * sets flags; the next OnFrame starts the sound and raises OnStarted, and later ones add the
 * elapsed time times the speed. Stopping, failing and completing all go through End, which clears
 * the flags and hands over the report. Film and texture are set together, so a check for one
 * covers both.
 */
#include "engine/picture/film_player.h"

#include "engine/objects/clock.h"
#include "engine/objects/runtime.h"
#include "engine/picture/window.h"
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

void FilmPlayer::End(eFilmEnd end) {
    m_IsPlaying = m_IsPaused = m_HasStarted = false;
    if (m_Sound) m_Sound->Stop();
    if (!m_Report) return;
    // The exchange empties m_Report before anything is posted, so a second End finds nothing to
    // send. Whether the receiver is still alive is checked when the posted function runs.
    Post([report = std::exchange(m_Report, {}), end] {
        if (report.IsAlive()) report(end);
    });
}

// Doesn't go through End, so a waiting report stays for the new film.
void FilmPlayer::SetFilm(std::shared_ptr<Film> film) {
    if (m_Sound && m_IsPlaying) m_Sound->Stop();
    m_IsPlaying = m_IsPaused = m_HasStarted = false;
    m_Time = 0;
    m_ShownFrame = -1;
    m_Film = std::move(film);
    m_Texture = m_Film ? std::make_shared<FilmTexture>(m_Film) : nullptr;
}

void FilmPlayer::Play() {
    if (!m_Film || !IsActiveAndEnabled()) return End(eFilmEnd::FAILED);
    if (m_IsPaused && m_Sound) m_Sound->UnPause();
    if (!m_IsPaused && m_Time >= m_Film->Length()) SetTime(0); // once more
    m_IsPaused = false;
    m_IsPlaying = true;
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
    // A report also counts when nothing plays, so whoever waits for it hears STOPPED.
    if (m_IsPlaying || m_IsPaused || m_Report) Stop();
}

void FilmPlayer::SetTime(double seconds) {
    if (!m_Film) return;
    m_Time = std::clamp(seconds, 0.0, m_Film->Length());
    m_Texture->SetTime(m_Time);
    if (m_Sound) m_Sound->SetTime(float(m_Time));
}

void FilmPlayer::SetSpeed(float speed) {
    m_Speed = std::max(speed, 0.0f);
    if (m_Sound) m_Sound->SetPitch(m_Speed);
}

// Products can fall just short of a whole number: 0.29 * 100 is 28.999999999999996, which would be
// cut to 28 without the small addition.
int64_t FilmPlayer::Frame() const { return m_Film ? int64_t(m_Time * m_Film->FrameRate() + 1e-6) : -1; }

void FilmPlayer::OnFrame() {
    if (!m_IsPlaying) return;
    Window::StayLively();
    if (!m_HasStarted) {
        m_HasStarted = true;
        if (m_Sound) m_Sound->Play();
        OnStarted();
        if (!m_IsPlaying) return; // a handler thought otherwise
    } else {
        m_Time += double(Clock::Delta()) * m_Speed;
    }
    const double length = m_Film->Length();
    if (m_Time >= length) {
        // Looping keeps the overshoot: at a length of 10, 10.04 goes on at 0.04.
        m_Time = m_Loops ? std::fmod(m_Time, length) : length;
        if (!m_Loops)
            End(eFilmEnd::COMPLETED);
        else if (m_Sound)
            m_Sound->Stop(), m_Sound->SetTime(float(m_Time)), m_Sound->Play();
        m_Texture->SetTime(m_Time);
        OnEndReached();
        if (!m_IsPlaying) return;
    }
    m_Texture->SetTime(m_Time);
    if (const int64_t frame = Frame(); frame != std::exchange(m_ShownFrame, frame)) OnPicture(frame);
}

} // namespace engine
