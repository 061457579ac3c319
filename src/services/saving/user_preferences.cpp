/*
 * Gives the options typed access to the save manager and tells listeners about each access.
 * Setters save first and then raise their event; getters go through the Load template, which also
 * reports what it read. At the start, the parameterless Load moves values from the old keys to the
 * present ones and then announces the three sound states, so listeners should be added before it
 * runs.
 */
#include "services/saving/user_preferences.h"

#include "core/texts/dorizuv.h"
#include "engine/host/preferences.h"
#include "engine/objects/runtime.h"
#include "services/saving/save_manager.h"

namespace PlumoStudios::Settings::Configurations {

using engine::Value;
using Plumo::Dorizuv;
using Plumo::SaveManager;

static constexpr std::string_view DEBUG_TAG = "PlumoSettings";

// For the error message: the types that can't be stored.
static const char* TypeOf(const Value& value) {
    switch (value.GetKind()) {
    case Value::Kind::List: return "list";
    case Value::Kind::Table: return "table";
    case Value::Kind::Vector: return "vector";
    case Value::Kind::Enum: return "enumeration";
    default: return "object";
    }
}

void UserPreferences::Save(const std::string& key, const Value& value) {
    if (key.empty()) return Dorizuv::LogError(DEBUG_TAG, "Key is null or empty.");
    if (value.IsNull()) return Dorizuv::LogErrorFormat(DEBUG_TAG, "Value for key \"{0}\" is null.", key);
    SaveManager& saved = SaveManager::Instance();
    // Whole numbers are stored as such, before the branch for other numbers, because a float would
    // round large ones: 16777217 would become 16777216.
    if (value.Holds<bool>())
        saved.Save(key, value.As<bool>());
    else if (value.Holds<int32_t>())
        saved.Save(key, value.As<int32_t>());
    else if (value.IsNumber())
        saved.Save(key, value.As<float>());
    else if (value.IsText())
        saved.Save(key, value.Text());
    else
        Dorizuv::LogErrorFormat(DEBUG_TAG, "Unable to save object of type \"{0}\".", TypeOf(value));
    PreferenceSaved(key, value);
}

template <class T> T UserPreferences::Load(const std::string& key, T defaultValue) {
    const T value = SaveManager::Instance().Load(key, defaultValue);
    // Raised for a default as well, so a listener can't tell it from a saved value.
    PreferenceLoaded(key, value);
    return value;
}
// The template's body is only in this file, so these are the types that can be loaded; another one
// fails to link. A text default must be a std::string, as a literal would make T a const char*.
template bool UserPreferences::Load(const std::string&, bool);
template int32_t UserPreferences::Load(const std::string&, int32_t);
template float UserPreferences::Load(const std::string&, float);
template std::string UserPreferences::Load(const std::string&, std::string);

void UserPreferences::Delete(const std::string& key) {
    SaveManager::Instance().Remove(key);
    PreferenceDeleted(key);
}

// --- Sound

void UserPreferences::SetMusicEnabled(bool isEnabled, bool saveState) {
    // Saved before the event, so that a handler which reads the option gets the new state.
    if (saveState) Save(Keys.MusicEnabledKey, isEnabled);
    MusicSwitched(isEnabled);
}

void UserPreferences::SetSoundEffectsEnabled(bool isEnabled, bool saveState) {
    if (saveState) Save(Keys.SoundEffectsEnabledKey, isEnabled);
    SoundEffectsSwitched(isEnabled);
}

void UserPreferences::SetVoiceoversEnabled(bool isEnabled, bool saveState) {
    if (saveState) Save(Keys.VoiceoversEnabledKey, isEnabled);
    VoiceoversSwitched(isEnabled);
}

// --- Start

void UserPreferences::Transfer(const char* from, const std::string& to, bool defaultValue) {
    // With an empty new key, Save would only log an error and the old value would be deleted all
    // the same, so nothing is moved.
    if (!engine::Preferences::Has(from) || to.empty()) return;
    Save(to, Load(from, defaultValue));
    // Deleted last, after the value has been passed on under its new key.
    Delete(from);
}

void UserPreferences::Load() {
    Transfer("isCellDataEnabled", Keys.MobileDataEnabledKey, false);
    Transfer("isMusicOn", Keys.MusicEnabledKey, true);
    Transfer("isSFXOn", Keys.SoundEffectsEnabledKey, true);
    Transfer("isVOSFXOn", Keys.VoiceoversEnabledKey, true);
    // The getters read the new keys, so the transfers must be done by now. Nothing is saved here,
    // as these values were only just read.
    SetMusicEnabled(MusicEnabled(), false);
    SetSoundEffectsEnabled(SoundEffectsEnabled(), false);
    SetVoiceoversEnabled(VoiceoversEnabled(), false);
}

} // namespace PlumoStudios::Settings::Configurations
