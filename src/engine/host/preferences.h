#pragma once
// Small values that outlive the program, by key. Each is a whole number, a number or a text; asking for one
// that was stored as another kind gives the default.
//
// What a frame changed is written at its end (and at once on pause and quit): beside the old file, which it
// then replaces, so that a program killed at any moment leaves the old state or the new one. Lines of a
// damaged file that can still be read are kept.
#include "engine/objects/value.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

class Preferences {
public:
    static int32_t GetInt(std::string_view key, int32_t otherwise = 0);
    static float GetFloat(std::string_view key, float otherwise = 0);
    static std::string GetText(std::string_view key, std::string_view otherwise = {});
    static void SetInt(std::string_view key, int32_t value);
    static void SetFloat(std::string_view key, float value);
    static void SetText(std::string_view key, std::string_view value);

    static bool Has(std::string_view key);
    static Value Find(std::string_view key); // of whatever kind; null when there is none
    static void Delete(std::string_view key);
    static void DeleteAll();

    // Writes now if anything changed. False when the disk refuses; it is then tried again with the next change.
    static bool Save();
    // Writes, and keeps a copy that a loss of power can't take: for a moment in which the game is left.
    static bool BackUp();
};

} // namespace engine
