#pragma once
// A persistent key-value store for small values: whole numbers, floats and texts. Reading a value as another type than it was
// stored with gives the default.
//
// Changes are saved at the end of the frame, and on pause and quit. The file is replaced atomically, so that a program
// killed at any moment leaves the old state or the new one. Of a damaged file, all readable lines are kept.
#include "engine/objects/value.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

class Preferences {
public:
    static int32_t GetInt(std::string_view key, int32_t defaultValue = 0);
    static float GetFloat(std::string_view key, float defaultValue = 0);
    static std::string GetText(std::string_view key, std::string_view defaultValue = {});
    static void SetInt(std::string_view key, int32_t value);
    static void SetFloat(std::string_view key, float value);
    static void SetText(std::string_view key, std::string_view value);

    static bool Has(std::string_view key);
    static Value Find(std::string_view key); // of whatever kind; null when there is none
    static void Delete(std::string_view key);
    static void DeleteAll();

    // Writes now if anything changed. False when the disk refuses; it is then tried again with the next change.
    static bool Save();
    // Saves, and makes a backup that is flushed to the disk, so that it survives a loss of power. For pause and quit.
    static bool BackUp();
};

} // namespace engine
