// Steps of rehearsals:
//
//     expect saved FREE_LOOP_COMPLETED_KEY true     that value is saved; waits for it up to 5 s
//     save VoiceoversEnabled false                  as if it had been saved earlier; takes effect after `restart`
//     music off                                     at once, as in the settings; the same for effects and voice
#include "core/texts/table_reader.h"
#include "engine/rehearsal.h"
#include "services/saving/save_manager.h"
#include "services/saving/user_preferences.h"

namespace Plumo {

static bool IsSaved(const engine::Value& found, const std::string& expected) {
    int32_t whole = 0;
    if (expected == "true" || expected == "false")
        return !found.IsNull() && (TryConvert(found, whole) && whole > 0) == (expected == "true");
    float number = 0, expectedNumber = 0;
    if (found.IsNumber() && TryConvert(expected, expectedNumber))
        return TryConvert(found, number) && number == expectedNumber;
    return found.Is(engine::Value(expected));
}

static bool ExpectSaved(engine::RehearsalStep& step) {
    const std::string& key = step.Word(0);
    step.Word(1); // there must be one
    const engine::Value found = SaveManager::Instance().Find(key);
    if (IsSaved(found, step.Rest(1))) return true;
    step.FailAfter(5, found.IsNull() ? "nothing is saved there" : "it is \"" + found.ToText() + "\"");
    return false;
}
REHEARSAL_STEP("expect saved", ExpectSaved)

static bool Save(engine::RehearsalStep& step) {
    SaveManager& saved = SaveManager::Instance();
    const std::string text = step.Word(1);
    int32_t number = 0;
    if (text == "true" || text == "false")
        saved.Save(step.Word(0), text == "true");
    else if (TryConvert(text, number))
        saved.Save(step.Word(0), number);
    else
        saved.Save(step.Word(0), step.Rest(1));
    return true;
}
REHEARSAL_STEP("save", Save)

template <auto SET> static bool Switch(engine::RehearsalStep& step) {
    SET(step.IsOn(0), true);
    return true;
}
using PlumoStudios::Settings::Configurations::UserPreferences;
REHEARSAL_STEP("music", Switch<UserPreferences::SetMusicEnabled>)
REHEARSAL_STEP("effects", Switch<UserPreferences::SetSoundEffectsEnabled>)
REHEARSAL_STEP("voice", Switch<UserPreferences::SetVoiceoversEnabled>)

} // namespace Plumo
