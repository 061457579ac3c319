#pragma once
// The options of the settings screen: music, effects, voices, mobile data, advertisements. All are saved; the three for
// sound have an event each.
//
//     UserPreferences::SetMusicEnabled(false);
//     UserPreferences::PreferenceSaved.Add(this, &Lamp::OnPreferenceSaved);    key and value
#include "engine/objects/event.h"
#include "engine/objects/runtime_scoped.h"
#include "engine/objects/value.h"

#include <string>

namespace PlumoStudios::Settings::Configurations {

// The keys under which they are saved. The settings' configuration can change them, except the one for
// advertisements.
struct UserPreferenceKeys {
    std::string MobileDataEnabledKey = "MobileDataEnabled", MusicEnabledKey = "MusicEnabled";
    std::string SoundEffectsEnabledKey = "SoundEffectsEnabled", VoiceoversEnabledKey = "VoiceoversEnabled";
};

class UserPreferences {
public:
    inline static engine::RuntimeScoped<engine::Event<const std::string&, const engine::Value&>>
        PreferenceSaved, PreferenceLoaded;
    inline static engine::RuntimeScoped<engine::Event<const std::string&>> PreferenceDeleted;

    // Raised with the new state at each change, even if it isn't saved, and at the start.
    inline static engine::RuntimeScoped<engine::Event<bool>> MusicSwitched, SoundEffectsSwitched,
        VoiceoversSwitched;

    inline static engine::RuntimeScoped<UserPreferenceKeys> Keys;

    static bool MusicEnabled() { return Load(Keys.MusicEnabledKey, true); }
    static bool SoundEffectsEnabled() { return Load(Keys.SoundEffectsEnabledKey, true); }
    static bool VoiceoversEnabled() { return Load(Keys.VoiceoversEnabledKey, true); }
    static bool MobileDataEnabled() { return Load(Keys.MobileDataEnabledKey, false); }
    static bool AdvertisementsEnabled() { return Load(ADVERTISEMENTS_KEY, true); }
    static void SetMusicEnabled(bool isEnabled, bool saveState = true);
    static void SetSoundEffectsEnabled(bool isEnabled, bool saveState = true);
    static void SetVoiceoversEnabled(bool isEnabled, bool saveState = true);
    static void SetMobileDataEnabled(bool isEnabled) { Save(Keys.MobileDataEnabledKey, isEnabled); }
    static void SetAdvertisementsEnabled(bool isEnabled) { Save(ADVERTISEMENTS_KEY, isEnabled); }

    // Moves the values of older releases to the new keys, and raises the events for sound.
    static void Load();

    // Booleans, 32-bit integers, floats and texts. An empty key, a null value or one of another type is logged as an
    // error.
    static void Save(const std::string& key, const engine::Value& value);
    template <class T> static T Load(const std::string& key, T defaultValue);
    static void Delete(const std::string& key);

private:
    static constexpr const char* ADVERTISEMENTS_KEY = "AdvertisementPromoKey";
    static void Transfer(const char* from, const std::string& to, bool defaultValue);
};

} // namespace PlumoStudios::Settings::Configurations
