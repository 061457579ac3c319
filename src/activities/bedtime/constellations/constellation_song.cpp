/*
 * Plays short phrases from one audio clip as the stars are joined. Notifications only choose the
 * timings and raise the limit m_PlayToIndex; OnFrame follows with m_CurrentIndex, so phrases queue
 * up when stars are joined faster than they sound. Until the constellation's name has arrived,
 * there are no timings and nothing plays.
 */
#include "activities/bedtime/constellations/constellation_song.h"

#include "activities/bedtime/constellations/constellation_dots.h"
#include "engine/objects/log.h"
#include "engine/sound/audio_source.h"
#include "flow/game_definitions.h"
#include "media/audio_manager.h"

#include <algorithm>

namespace Plumo {

REGISTER_TYPE(ConstellationSong)

void ConstellationSong::ConstellationMusic::Describe(engine::Type<ConstellationMusic>& type) {
    type.Field("m_ConstellationName", &ConstellationMusic::m_ConstellationName);
    type.Field("m_NoteTiming", &ConstellationMusic::m_NoteTiming);
}

void ConstellationSong::Describe(engine::Type<ConstellationSong>& type) {
    type.Inherits<Observer>();
    type.Field("m_Music", &ConstellationSong::m_Music);
    type.Field("m_MusicPlayer", &ConstellationSong::m_MusicPlayer);
}

void ConstellationSong::OnStart() {
    Observer::OnStart();
    if (m_MusicPlayer) AudioManager::Instance().MuteWithMusic(*m_MusicPlayer);
}

void ConstellationSong::OnNotify(ISubject* subject, const engine::Value& args) {
    const auto* dots = dynamic_cast<CustomDotsController*>(subject);
    if (!dots) return;
    if (args.Is(CustomDotsController::DOT_TOUCHED)) {
        ++m_PlayToIndex;
    } else if (args.Is(GameConstants::MINI_GAME_OVER)) {
        // One past the last phrase; the size check in OnFrame keeps the index in range.
        if (m_NoteTiming) m_PlayToIndex = m_NoteTiming->size();
    } else if (const std::string& name = dots->CurrentConstellation(); args.Is(name)) {
        const auto music = std::ranges::find(m_Music, name, &ConstellationMusic::m_ConstellationName);
        if (music == m_Music.end())
            return engine::Log::Warning("scenes/Constellations.json has no music (m_Music) for " + name);
        // Points into m_Music, so that vector must not be changed while a song is in use.
        m_NoteTiming = &music->m_NoteTiming;
    }
}

void ConstellationSong::OnFrame() {
    if (!m_NoteTiming || !m_MusicPlayer) return;
    if (m_ReadyToPlay) {
        // The limit is inclusive: after two DOT_TOUCHED, phrases 0, 1 and 2 may play.
        const bool hasNext = m_CurrentIndex <= m_PlayToIndex && m_CurrentIndex < m_NoteTiming->size();
        if (!hasNext || m_MusicPlayer->IsPlaying()) return;
        m_MusicPlayer->SetTime((*m_NoteTiming)[m_CurrentIndex++]);
        m_MusicPlayer->Play();
        // From here on m_CurrentIndex is at least 1, so the subtraction below can't go under zero.
        // A phrase that begins at 2 seconds is cut once the clip is past 2.521.
        m_ReadyToPlay = false;
    } else if (!m_MusicPlayer->IsPlaying() ||
               m_MusicPlayer->Time() > (*m_NoteTiming)[m_CurrentIndex - 1] + LENGTH_OF_SEGEMENT) {
        m_ReadyToPlay = true;
        m_MusicPlayer->Pause();
    }
}

} // namespace Plumo
