#pragma once
// Makes the characters on the screen react to what the child does: their eyes follow the finger, and stars make them happy.
#include "engine/objects/component.h"

#include <string>
#include <vector>

namespace Plumo {

// Makes a character's eyes look at the finger; belongs to the eyes' object. A sprite that a clip shows there, such as a blink
// or happy eyes, takes precedence. The atlas has "EyesOpen", "EyesLeft", "EyesRight", "EyesUp" and "EyesDown"; one that it
// lacks is never shown.
class LookingEyes : public engine::Component {
public:
    static constexpr const char* OPEN = "EyesOpen";

    static void Describe(engine::Type<LookingEyes>& type) { type.Inherits<Component>(); }
    void OnLateFrame() override;

private:
    const char* Direction() const;

    std::string m_RequestedSprite = OPEN; // the sprite that clips and scenes have chosen
    std::string m_AppliedSprite;
};

// While this object is active, every clip player in the scenes that has the clip plays it, and then returns to its default
// clip if that plays automatically.
//
//     { "type": "Reaction", "m_Clip": "Happy" }       among the stars that end an activity
//
// "m_FadeTime": 0 is for clips that move a character to another place: with a fade it would fly there. The clip isn't played
// while an activity of "m_After" is still to come this evening ("DINNER": any dinner).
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
