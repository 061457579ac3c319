#pragma once
// Captures the log while it exists, from a level on: one line a message, with the level's name from warnings up.
#include "engine/objects/log.h"

#include <string>
#include <utility>

class LogCapture {
public:
    explicit LogCapture(engine::eLogLevel minLevel = engine::eLogLevel::INFO) {
        m_Previous =
            engine::Log::SetListener([this, minLevel](engine::eLogLevel level, std::string_view text) {
                if (level >= minLevel) m_Text.append(engine::Log::Prefix(level)).append(text) += '\n';
            });
    }
    ~LogCapture() { engine::Log::SetListener(std::move(m_Previous)); }
    std::string Take() { return std::exchange(m_Text, {}); }

private:
    std::string m_Text;
    engine::Log::Listener m_Previous;
};
