#pragma once
// A voice line, and what it does while another one plays.
#include "engine/objects/event.h"

#include <string>

namespace Plumo {

enum class eVOKind {
    PLAIN,            // played only when no other line plays
    QUEUED,           // waits in the queue
    FORCED,           // plays at once: stops the current line and clears the queue
    FORCED_AND_QUEUED // behaves as forced
};

// A line of the catalogue.
struct sVOLine {
    const char* Path; // below "Audio/VO/"
    eVOKind Kind;

    sVOLine Queued() const { return {Path, eVOKind::QUEUED}; }
};

struct sVOInfo {
    using OnQueuedVOPlayed = engine::Callback<const std::string&>;

    sVOInfo() = default;
    explicit sVOInfo(std::string path)
        : m_VOPath(std::move(path)) {}
    sVOInfo(std::string path, bool isQueued, bool isForced, float doNotPlayTime = 0,
            OnQueuedVOPlayed played = nullptr)
        : m_VOPath(std::move(path))
        , m_IsQueued(isQueued)
        , m_IsForced(isForced)
        , m_DoNotPlayTime(doNotPlayTime)
        , m_OnQueuedVOPlayed(std::move(played)) {}
    sVOInfo(const sVOLine& line)
        : sVOInfo(line.Path, line.Kind == eVOKind::QUEUED || line.Kind == eVOKind::FORCED_AND_QUEUED,
                  line.Kind == eVOKind::FORCED || line.Kind == eVOKind::FORCED_AND_QUEUED) {}

    std::string m_VOPath;
    bool m_IsQueued = false;
    bool m_IsForced = true;
    float m_DoNotPlayTime = 0; // seconds in which the same line is refused after it began
    OnQueuedVOPlayed m_OnQueuedVOPlayed;
};

} // namespace Plumo
