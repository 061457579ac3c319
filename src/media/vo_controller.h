#pragma once
// Plays voice lines ("VO", voice-over), one at a time. Forced lines interrupt the current one, queued lines
// wait, plain lines are dropped while another one plays. A line without a clip counts as played, and so does
// every line while the voice is switched off, so that no caller waits forever.
//
//     VOController::Instance().PlayVO(VOConstants::BATH_TOBIK_LAUNCH);
//     VOController::Instance().PlayShuffledVO(VOConstants::MINIGAME_COMPLETED);
#include "core/patterns/singleton.h"
#include "engine/objects/event.h"
#include "media/vo_constants.h"

#include <deque>
#include <map>
#include <span>

namespace Plumo {

class VOController final : public SceneSingleton<VOController> {
public:
    static constexpr float DEFAULT_DO_NOT_PLAY_TIME = 180;

    bool PlayVO(const sVOInfo& vo);                                   // true when it plays now or was queued
    bool PlayShuffledVO(std::span<const sVOLine> voInfos);            // each once before any is repeated
    static const sVOLine& PickLine(std::span<const sVOLine> voInfos); // the line itself; needs at least one
    // Plays after the current line, and replaces the queue.
    bool PlayNextVO(const sVOInfo& vo);
    void PlayQueuedVO(const sVOInfo& queuedVO);    // plays at once, and keeps the queue
    void StopVO();                                 // clears the queue, too
    void SuspendThisFrame();                       // no queued line starts, plain ones are dropped
    bool IsSuspended() const;                      // while the home button's dialog is open: hints wait, too
    bool CanPlayVO() const { return m_CanPlayVO; } // nothing plays, nothing is queued
    bool IsPlaying(std::string_view path) const { return m_IsVOPlaying && path == m_VOInfoToPlay.m_VOPath; }
    bool CanPlayVOInfo(const sVOInfo& voInfo) const; // false while the line's DoNotPlayTime runs

    engine::Event<> m_OnQueuedVOsEnded; // the last line has ended
    bool m_Verbose = false;             // logs why lines aren't played

    void OnFrame() override;

private:
    void PlayCurrent();
    void LogInfo(const std::string& decision) const;

    std::deque<sVOInfo> m_QueuedVOs;
    sVOInfo m_VOInfoToPlay;
    bool m_CanPlayVO = true;
    bool m_IsVOPlaying = false; // the current line was given to the AudioManager
    uint64_t m_SuspendedUntilFrame = 0;
    std::map<std::string, float> m_CurrentDoNotPlays; // seconds left, by path
};

} // namespace Plumo
