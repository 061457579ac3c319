#pragma once
// Decides which line is heard: one at a time. Forced lines interrupt, queued ones wait, plain ones are
// dropped while somebody speaks. A line whose clip is missing, or that is switched off, counts as heard, so
// nothing ever waits in vain.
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

    bool PlayVO(const sVOInfo& vo);                                   // whether it is heard now or later
    bool PlayShuffledVO(std::span<const sVOLine> voInfos);            // each once before any comes again
    static const sVOLine& Shuffled(std::span<const sVOLine> voInfos); // that one, of at least one
    // After the words that are being said, in place of what waits
    bool PlayNextVO(const sVOInfo& vo);
    void PlayQueuedVO(const sVOInfo& queuedVO);    // now, whoever speaks; what waits goes on waiting
    void StopVO();                                 // also what waits
    void WaitInThisFrame();                        // no queued line begins, plain ones are lost
    bool IsWaiting() const;                        // for an answer: nobody shows what to do, either
    bool CanPlayVO() const { return m_CanPlayVO; } // nobody speaks, nobody waits
    bool IsSaying(std::string_view path) const { return m_IsVOPlaying && path == m_VOInfoToPlay.m_VOPath; }
    bool CanPlayVOInfo(const sVOInfo& voInfo) const; // whether it is not too soon for the same line again

    engine::Event<> m_OnQueuedVOsEnded; // it has become quiet
    bool m_Verbose = false;             // logs why lines are not heard

    void OnFrame() override;

private:
    void PlayCurrent();
    void Explain(const std::string& decision) const;

    std::deque<sVOInfo> m_QueuedVOs;
    sVOInfo m_VOInfoToPlay;
    bool m_CanPlayVO = true;
    bool m_IsVOPlaying = false; // the current line was handed over
    uint64_t m_WaitsUntilFrame = 0;
    std::map<std::string, float> m_CurrentDoNotPlays; // seconds left, by path
};

} // namespace Plumo
