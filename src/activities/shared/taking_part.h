#pragma once
// Whoever is on the screen takes part in what the child does: eyes follow the finger, water closes them, stars make glad.
#include "engine/objects/component.h"

#include <string>
#include <vector>

namespace Plumo {

// On the object of a puppet's eyes. They look where the finger is; what a clip shows there, a blink or happy eyes, goes
// first. The atlas has "EyesOpen", "EyesLeft", "EyesRight", "EyesUp" and "EyesDown"; one that it lacks is never shown.
class LookingEyes : public engine::Component {
public:
    static constexpr const char* OPEN = "EyesOpen";

    static void Describe(engine::Type<LookingEyes>& type) { type.Inherits<Component>(); }
    void OnLateFrame() override;

private:
    const char* Direction() const;

    std::string m_Meant = OPEN; // by clips and scenes
    std::string m_Shown;
};

// While this object is shown, everybody in the scenes whose player knows the clip plays it, and then goes on with the
// default one if that plays by itself.
//
//     { "type": "Reaction", "m_Clip": "Happy" }       among the stars that end an activity
//
// Whom the clip puts in another place is there at once with "m_FadeTime": 0, and doesn't fly through the walls. While one of
// "m_After" is still to come this evening ("DINNER": any dinner), nobody plays it.
class Reaction : public engine::Component {
public:
    static void Describe(engine::Type<Reaction>& type);
    void OnEnable() override;
    void OnDisable() override;

private:
    std::string m_Clip;
    float m_FadeTime = 0.15f;
    std::vector<std::string> m_After;
};

} // namespace Plumo
