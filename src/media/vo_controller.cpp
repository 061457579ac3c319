#include "media/vo_controller.h"

#include "engine/clock.h"
#include "engine/log.h"
#include "flow/game_definitions.h"
#include "media/audio_manager.h"

#include <algorithm>

namespace Plumo {

using namespace engine;

REGISTER_TYPE(VOController)
Ref<VOController> VOController::m_Instance;

VOController& VOController::Instance() {
    if (!m_Instance) SceneObject::Create("VOController").AddComponent<VOController>();
    return *m_Instance;
}

void VOController::OnCreate() {
    if (!m_Instance) m_Instance = this;
}
void VOController::OnDestroy() {
    if (m_Instance == this) m_Instance = nullptr;
}

bool VOController::CanPlayVOInfo(const sVOInfo& vo) const {
    return vo.m_DoNotPlayTime <= 0 || !m_CurrentDoNotPlays.contains(vo.m_VOPath);
}

bool VOController::PlayVO(const sVOInfo& vo) {
    if (!CanPlayVOInfo(vo)) return false;
    if (vo.m_IsForced || m_CanPlayVO) {
        m_QueuedVOs.clear();
        m_CanPlayVO = false;
        m_VOInfoToPlay = vo;
        PlayCurrent();
        return true;
    }
    const auto isSame = [&](const sVOInfo& other) { return other.m_VOPath == vo.m_VOPath; };
    if (!vo.m_IsQueued || isSame(m_VOInfoToPlay) || std::ranges::any_of(m_QueuedVOs, isSame)) return false;
    m_QueuedVOs.push_back(vo);
    return true;
}

bool VOController::PlayShuffledVO(std::span<const sVOLine> voInfos) {
    if (voInfos.empty()) return false;
    return PlayVO(voInfos[size_t(GenericFunctions::GetShuffledIndex(voInfos[0].Path, int(voInfos.size())))]);
}

void VOController::PlayCurrent() {
    if (AudioManager::IsInstanceNull() || m_VOInfoToPlay.m_VOPath.empty()) return;
    m_IsVOPlaying = true;
    AudioManager& audio = AudioManager::Instance();
    if (!audio.IsVOEnabled()) return;
    const sVOInfo line = m_VOInfoToPlay; // its callback may ask for another
    Log::Info("Voice: " + line.m_VOPath);
    audio.PlayVOSFXWithCallback(line.m_VOPath, nullptr);
    if (line.m_DoNotPlayTime > 0) m_CurrentDoNotPlays[line.m_VOPath] = line.m_DoNotPlayTime;
    if (line.m_OnQueuedVOPlayed.IsAlive()) line.m_OnQueuedVOPlayed(line.m_VOPath);
}

void VOController::OnFrame() {
    const bool isWaiting = !m_CanPlayVO && (m_IsVOPlaying || !m_QueuedVOs.empty());
    if (isWaiting && (AudioManager::IsInstanceNull() ||
                      (!AudioManager::Instance().IsVOSFXPlaying() && !AudioManager::Instance().IsVOSFXPaused()))) {
        m_IsVOPlaying = false;
        if (m_QueuedVOs.empty()) {
            m_CanPlayVO = true;
            m_VOInfoToPlay = {};
            m_OnQueuedVOsEnded();
        } else {
            m_VOInfoToPlay = m_QueuedVOs.front();
            m_QueuedVOs.pop_front();
            PlayCurrent();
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
    m_OnQueuedVOsEnded();
}

} // namespace Plumo
