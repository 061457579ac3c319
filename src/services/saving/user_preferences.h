#pragma once
// What the grown-up chose on the settings screen: music, effects, voices, mobile data, advertisements.
// Setting one of the three for sound is heard at once; all are saved. Everybody else reads them here.
//
//     UserPreferences::SetMusicEnabled(false);
//     UserPreferences::PreferenceSaved.Add(this, &Lamp::OnPreferenceSaved);    key and value
#include "engine/objects/event.h"
#include "engine/objects/per_run.h"
#include "engine/objects/value.h"

#include <string>

namespace PlumoStudios::Settings::Configurations {

class UserPreferences {
public:
    inline static engine::PerRun<engine::Event<const std::string&, const engine::Value&>> PreferenceSaved,
        PreferenceLoaded;
    inline static engine::PerRun<engine::Event<const std::string&>> PreferenceDeleted;

    // Under which each is saved; the settings' configuration may say otherwise. Advertisements have a key of their own.
    static std::string MobileDataEnabledKey, MusicEnabledKey, SoundEffectsEnabledKey, VoiceoversEnabledKey;

    static bool MusicEnabled() { return Load(MusicEnabledKey, true); }
    static bool SoundEffectsEnabled() { return Load(SoundEffectsEnabledKey, true); }
    static bool VoiceoversEnabled() { return Load(VoiceoversEnabledKey, true); }
    static bool MobileDataEnabled() { return Load(MobileDataEnabledKey, false); }
    static bool AdvertisementsEnabled() { return Load(ADVERTISEMENTS_KEY, true); }
    static void SetMusicEnabled(bool isEnabled, bool saveState = true);
    static void SetSoundEffectsEnabled(bool isEnabled, bool saveState = true);
    static void SetVoiceoversEnabled(bool isEnabled, bool saveState = true);
    static void SetMobileDataEnabled(bool isEnabled) { Save(MobileDataEnabledKey, isEnabled); }
    static void SetAdvertisementsEnabled(bool isEnabled) { Save(ADVERTISEMENTS_KEY, isEnabled); }

    // Takes over what an older release saved, and brings the sound in line.
    static void Load();

    // Bools, 32-bit whole numbers, floats and texts. An empty key, a missing value or one of another kind is
    // an error in the log.
    static void Save(const std::string& key, const engine::Value& value);
    template <class T> static T Load(const std::string& key, T otherwise);
    static void Delete(const std::string& key);

private:
    static constexpr const char* ADVERTISEMENTS_KEY = "AdvertisementPromoKey";
    static void Transfer(const char* from, const std::string& to, bool otherwise);
};

} // namespace PlumoStudios::Settings::Configurations
