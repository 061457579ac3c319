/*
 * Picks and plays an animal's sounds through AudioManager; a sound that was left unset is logged
 * as an error and nothing is played.
 */
#include "activities/bedtime/sheep/sheep_animal_sounds.h"

#include "core/math/shuffler.h"
#include "engine/objects/log.h"
#include "media/audio_manager.h"

namespace Plumo {

REGISTER_TYPE(SheepAnimalSounds)

void SheepAnimalSounds::Describe(engine::Type<SheepAnimalSounds>& type) {
    type.Inherits<Component>();
    type.Field("m_Moving", &SheepAnimalSounds::m_Moving);
    type.Field("m_Complex", &SheepAnimalSounds::m_Complex);
    type.Method("PlayMoving", &SheepAnimalSounds::PlayMoving);
    type.Method("PlayComplex", &SheepAnimalSounds::PlayComplex);
}

void SheepAnimalSounds::PlayMoving() {
    if (m_Moving.empty()) {
        engine::Log::Error("*** SheepAnimalSounds: m_Moving was not set.");
        return;
    }
    // The check for an empty list must stay above, because m_Moving[0] is read here. With three
    // sounds the count passed is 3, and the result is used as an index from 0 to 2.
    const int next = GenericFunctions::GetShuffledIndex(m_Moving[0], int(m_Moving.size()));
    AudioManager::Instance().PlaySFX(m_Moving[size_t(next)]);
}

void SheepAnimalSounds::PlayComplex() {
    if (m_Complex.empty())
        engine::Log::Error("*** SheepAnimalSounds: m_Complex was not set.");
    else
        AudioManager::Instance().PlaySFX(m_Complex);
}

} // namespace Plumo
