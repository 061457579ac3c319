#pragma once
// An animation clip: curves for the fields of an object and of those below it, and events at certain times.
//
//     {
//       "wrap": "LOOP", "length": 2,                    defaults: ONCE, and the time of the last key
//       "curves": {
//         "position.y": [[0, 0], [1, 12], [2, 0]],
//         "Body/Arm/rotation": [[0, 0], [1, 30]],      a single number rotates about z
//         "Body/scale": [[0, 1], [1, [1.1, 0.9]], [2, 1]],
//         "Hat/active": [[0, false], [0.5, true]],
//         "color.a": [[0, 0], [0.3, 1]],               the first component that has a field "color"
//         "Lamp.m_Brightness": ["linear", [0, 0], [1, 1]],
//         "Mouth/m_CurrentSprite": [[0, "open"], [0.4, "closed"]]
//       },
//       "events": [{ "time": 2, "method": "OnAnimationEvent", "argument": "done" }]
//     }
//
// is a file "NAME.clip.json", and its name in a player is NAME. Events call a method by name on the components of the
// player's object.
#include "engine/animation/curve.h"
#include "engine/objects/type.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {

class Clip {
public:
    struct Text {
        float Time = 0;
        Value Item; // set from this time on
    };
    struct Track {
        std::string Object; // path below the player's object; empty for itself
        // The component's type; empty for the object's transform, or for the first component that has the field.
        std::string Type;
        std::string Field;
        int Channel = -1;          // x, y, z, w or r, g, b, a; -1 for the whole field
        std::vector<Curve> Curves; // one, or one for each channel
        std::vector<Text> Texts;   // in place of curves, for fields that are texts or names
    };
    struct Event {
        float Time = 0;
        std::string Method;
        Value Argument;
        static void Describe(Type<Event>& type);
    };

    std::string Name;
    float Length = 0;
    eWrap Wrap = eWrap::ONCE;
    std::vector<Track> Tracks;
    std::vector<Event> Events; // by time

    // Null when missing; a faulty one throws.
    static std::shared_ptr<Clip> LoadResource(const std::string& path);
    static void Describe(Type<Clip>& type);
    void Complete(); // call it after the rest is filled: sorts the events and sets the length
};

void ReadField(std::vector<Clip::Track>& tracks, const Value& value, ContentReader& reader);
// A path, or the clip itself, written where it is used, with its "name".
void ReadField(std::shared_ptr<Clip>& clip, const Value& value, ContentReader& reader);

} // namespace engine
