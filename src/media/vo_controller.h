#pragma once
// Decides which line is heard: one at a time. Forced lines interrupt, queued ones wait, plain ones are dropped while
// somebody speaks. A line whose clip is missing, or that is switched off, counts as heard, so nothing ever waits in vain.
//
//     VOController::Instance().PlayVO(VOConstants::BATH_TOBIK_LAUNCH);
//     VOController::Instance().PlayShuffledVO(VOConstants::MINIGAME_COMPLETED);
#include "engine/component.h"
#include "engine/event.h"
#include "media/vo_constants.h"

#include <deque>
#include <map>
#include <span>

namespace Plumo {

class VOController final : public engine::Component {
public:
    static constexpr float DEFAULT_DO_NOT_PLAY_TIME = 180;

    static VOController& Instance(); // lives in the scene in which it is first asked for
    static bool IsInstanceNull() { return !m_Instance; }

    bool PlayVO(const sVOInfo& vo);                         // whether it is heard now or later
    bool PlayShuffledVO(std::span<const sVOLine> voInfos);  // each once before any comes again
    void StopVO();                                          // also what waits
    bool CanPlayVO() const { return m_CanPlayVO; }          // nobody speaks, nobody waits
    bool CanPlayVOInfo(const sVOInfo& vo) const;
    engine::Event<> m_OnQueuedVOsEnded;                     // it has become quiet

    void OnCreate() override;
    void OnDestroy() override;
    void OnFrame() override;

private:
    void PlayCurrent();

    static engine::Ref<VOController> m_Instance;
    std::deque<sVOInfo> m_QueuedVOs;
    sVOInfo m_VOInfoToPlay;
    bool m_CanPlayVO = true;
    bool m_IsVOPlaying = false; // the current line was handed over
    std::map<std::string, float> m_CurrentDoNotPlays;
};

} // namespace Plumo
