#pragma once
// Minimal sound files, and clips made from them.
#include "engine/sound/audio.h"

#include <cmath>
#include <string>
#include <vector>

// One channel of silence, 8000 samples a second, 8 bits each.
inline std::string Wav(double seconds) {
    const auto size = uint32_t(std::lround(seconds * 8000));
    const auto number = [](uint32_t value, int bytes) {
        std::string text;
        for (int i = 0; i < bytes; ++i) text += char(value >> 8 * i & 0xFF);
        return text;
    };
    return "RIFF" + number(36 + size, 4) + "WAVEfmt " + number(16, 4) + number(1, 2) + number(1, 2) +
           number(8000, 4) + number(8000, 4) + number(1, 2) + number(8, 2) + "data" + number(size, 4) +
           std::string(size, char(128));
}

// A clip whose samples all have this value: a recording of it shows its volume over time.
inline std::shared_ptr<engine::AudioClip> Level(std::string name, double seconds, float level = 0.5f) {
    return engine::AudioClip::FromSamples(
        std::move(name), std::vector<float>(size_t(std::lround(seconds * 44100)), level), 1, 44100);
}
