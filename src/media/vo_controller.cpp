/*
 * Decides for each requested line whether it plays now, waits or is dropped, and starts waiting
 * lines by polling. m_CanPlayVO turns false when a line starts or is queued. OnFrame waits for
 * silence, then takes the next line or, with an empty queue, turns the flag true again and raises
 * m_OnQueuedVOsEnded.
 */
#include "media/vo_controller.h"

#include "core/math/shuffler.h"
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "media/audio_manager.h"

#include <algorithm>

namespace Plumo {

using namespace engine;

REGISTER_TYPE(VOController)

void VOController::LogInfo(const std::string& decision) const {
    if (m_Verbose) Log::Info(decision);
}

bool VOController::CanPlayVOInfo(const sVOInfo& voInfo) const {
    return voInfo.m_DoNotPlayTime <= 0 || !m_CurrentDoNotPlays.contains(voInfo.m_VOPath);
}

bool VOController::PlayVO(const sVOInfo& vo) {
    const std::string& path = vo.m_VOPath;
    if (!CanPlayVOInfo(vo)) {
        // The entry exists here, as CanPlayVOInfo just found it, so [] adds nothing.
        LogInfo(path + " has been rejected: " + Value(m_CurrentDoNotPlays[path]).ToText() + " seconds left.");
        return false;
    }
    if (vo.m_IsForced && !path.empty() && IsPlaying(path)) {
        m_QueuedVOs.clear(); // it plays already: don't interrupt it by itself
        return true;
    }
    // A forced line ignores suspension; a plain or queued one starts directly only when idle and
    // not suspended.
    if (vo.m_IsForced || (m_CanPlayVO && !IsSuspended())) {
        if (!m_CanPlayVO) LogInfo(m_VOInfoToPlay.m_VOPath + " interupted by " + path);
        for (const sVOInfo& queued : m_QueuedVOs)
            LogInfo(queued.m_VOPath + " has been removed from the queue.");
        m_QueuedVOs.clear();
        PlayQueuedVO(vo);
        return true;
    }
    if (!vo.m_IsQueued) {
        LogInfo(path + " rejected because " + m_VOInfoToPlay.m_VOPath + " is currently playing.");
        return false;
    }
    if (IsPlaying(path)) return false;
    if (std::ranges::find(m_QueuedVOs, path, &sVOInfo::m_VOPath) != m_QueuedVOs.end()) {
        LogInfo(path + " has been rejected because it's already playing.");
        return false;
    }
    m_QueuedVOs.push_back(vo);
    // Needed when idle but suspended: OnFrame looks at the queue only while this is false, so the
    // line would otherwise stay there.
    m_CanPlayVO = false;
    return true;
}

// Includes the next frame, because the controller may have been updated already in this one.
void VOController::SuspendThisFrame() { m_SuspendedUntilFrame = Clock::Frame() + 2; }
// Called in frame 10, SuspendThisFrame stores 12, so frames 10 and 11 are suspended.
bool VOController::IsSuspended() const { return Clock::Frame() < m_SuspendedUntilFrame; }

bool VOController::PlayShuffledVO(std::span<const sVOLine> voInfos) {
    return !voInfos.empty() && PlayVO(PickLine(voInfos));
}
const sVOLine& VOController::PickLine(std::span<const sVOLine> voInfos) {
    // The first path serves as the key of the shuffle, so the list mustn't be empty, which
    // PlayShuffledVO checks first.
    return voInfos[size_t(GenericFunctions::GetShuffledIndex(voInfos[0].Path, int(voInfos.size())))];
}

bool VOController::PlayNextVO(const sVOInfo& vo) {
    // The queue is emptied even if PlayVO then rejects the line, for example while its
    // DoNotPlayTime runs.
    m_QueuedVOs.clear();
    return PlayVO({vo.m_VOPath, true, false, vo.m_DoNotPlayTime, vo.m_OnQueuedVOPlayed});
}

void VOController::PlayQueuedVO(const sVOInfo& queuedVO) {
    m_CanPlayVO = false;
    m_VOInfoToPlay = queuedVO;
    PlayCurrent();
}

void VOController::PlayCurrent() {
    const sVOInfo line = m_VOInfoToPlay; // its callback may start another line
    m_IsVOPlaying = true;
    // m_IsVOPlaying stays true and the line's callback isn't called; once OnFrame finds silence,
    // it goes on.
    if (line.m_VOPath.empty() || AudioManager::IsInstanceNull() || !AudioManager::Instance().IsVOEnabled())
        return;
    AudioManager& audio = AudioManager::Instance();
    Log::Info("Voice: " + line.m_VOPath);
    if (!audio.PlayVOSFXWithCallback(line.m_VOPath, nullptr))
        LogInfo(line.m_VOPath +
                (audio.IsVOSFXPaused() ? " rejected because VO is paused." : " file not found."));
    // Counts from the start of the line, and also when the clip couldn't be played.
    if (line.m_DoNotPlayTime > 0) m_CurrentDoNotPlays[line.m_VOPath] = line.m_DoNotPlayTime;
    if (line.m_OnQueuedVOPlayed.IsAlive()) line.m_OnQueuedVOPlayed(line.m_VOPath);
}

// The next line begins in the first frame in which the voice is silent.
void VOController::OnFrame() {
    const auto isSilent = [] {
        if (AudioManager::IsInstanceNull()) return true;
        const AudioManager& audio = AudioManager::Instance();
        return !audio.IsVOSFXPlaying() && !audio.IsVOSFXPaused();
    };
    if (!m_CanPlayVO && isSilent()) {
        m_IsVOPlaying = false;
        if (m_QueuedVOs.empty()) {
            // Reset before the event, so a handler can start a new line at once.
            m_CanPlayVO = true;
            m_VOInfoToPlay = {};
            m_OnQueuedVOsEnded();
        } else if (!IsSuspended()) {
            // Taken out before it plays, because its callback may change the queue.
            const sVOInfo next = std::move(m_QueuedVOs.front());
            m_QueuedVOs.pop_front();
            PlayQueuedVO(next);
        }
    }
    for (auto& [path, seconds] : m_CurrentDoNotPlays) seconds -= Clock::Delta();
    std::erase_if(m_CurrentDoNotPlays, [](const auto& entry) { return entry.second <= 0; });
}

void VOController::StopVO() {
    m_QueuedVOs.clear();
    m_CanPlayVO = true;
    m_IsVOPlaying = false;
    m_VOInfoToPlay = {};
    if (!AudioManager::IsInstanceNull()) AudioManager::Instance().StopVOSFX();
    // Raised even if nothing was playing; the DoNotPlayTimes go on running.
    m_OnQueuedVOsEnded();
}

} // namespace Plumo
