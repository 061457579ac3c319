/*
 * Writes small JSON files into a temporary folder, loads them as scenes and checks the objects,
 * references and messages that come out. The types at the top describe their fields, keys and
 * methods, and the loader finds them by these names. The fixture provides a template and two
 * settings files for its tests, and Refusal turns a failed load into its message. The tests cover
 * references, short keys, bound methods, errors, loading in the background and paths that are
 * refused.
 */
#include "engine/objects/asset.h"
#include "engine/objects/bound_method.h"
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

// The values are single bits, so several moods can be combined into one: the list ["SLEEPY",
// "ASLEEP"] is read as 2 + 4 = 6.
enum class eMood { AWAKE = 1, SLEEPY = 2, ASLEEP = 4 };
ENUM_NAMES(eMood, AWAKE, SLEEPY, ASLEEP)

struct sPillow {
    std::string Name;
    Color Tint;
    static void Describe(Type<sPillow>& type) {
        type.Field("Name", &sPillow::Name);
        type.Field("Tint", &sPillow::Tint);
    }
};

class Blanket : public Component {
public:
    static void Describe(Type<Blanket>& type) {
        type.Inherits<Component>();
        type.Field("m_Warmth", &Blanket::m_Warmth);
        type.Field("m_Colour", &Blanket::m_Colour);
        // With the short key an object can say "blanket": 7 in place of a component with m_Warmth
        // 7. The key also works inside the long form and in the path of a "set".
        type.Key("blanket", "m_Warmth");
        type.Method("Warm", &Blanket::Warm);
    }
    void Warm(float by) { m_Warmth += by; }
    float m_Warmth = 0;
    std::string m_Colour;
};
REGISTER_TYPE(Blanket)

class BedSettings : public Asset {
public:
    static void Describe(Type<BedSettings>& type) {
        type.Inherits<Asset>();
        type.Field("m_Partner", &BedSettings::m_Partner);
        type.Field("m_Springs", &BedSettings::m_Springs);
    }
    Ref<BedSettings> m_Partner;
    int m_Springs = 0;
};
REGISTER_TYPE(BedSettings)

class Bed : public Component {
public:
    static void Describe(Type<Bed>& type) {
        type.Inherits<Component>();
        // Adding a Bed adds a Blanket to the same object if there is none, so a lone Bed still
        // makes two components.
        type.Requires<Blanket>();
        type.Field("m_Mood", &Bed::m_Mood);
        type.Field("m_Pillows", &Bed::m_Pillows);
        type.Field("m_Blanket", &Bed::m_Blanket);
        type.Field("m_Under", &Bed::m_Under);
        type.Field("m_Settings", &Bed::m_Settings);
        type.Field("m_Legs", &Bed::m_Legs);
        type.Field("m_Names", &Bed::m_Names);
        // This key leads to a method, not a field, so that one text can fill two fields.
        type.Key("bed", &Bed::Read);
    }
    // For the text in the example the comma is at 6: the first six characters are the mood, and
    // the character at 8, '4' - '0', gives 4 legs. Just one digit is read, and what follows it is
    // ignored.
    void Read(const Value& value, ContentReader& reader) { // "SLEEPY, 4 legs"
        const size_t comma = value.ToText().find(", ");
        if (comma == std::string::npos) reader.Fail("a mood and a number of legs are expected");
        m_Mood = ParseEnum<eMood>(value.Text().substr(0, comma)).value();
        m_Legs = value.Text()[comma + 2] - '0';
    }
    // Notes whether the object in m_Under was already there, with its Bed, when this callback ran.
    // A test can't see that afterwards, when everything has been loaded anyway.
    void OnCreate() override { m_SawUnder = m_Under && m_Under->FindComponent<Bed>() != nullptr; }
    eMood m_Mood = eMood::AWAKE;
    std::vector<sPillow> m_Pillows;
    Ref<Blanket> m_Blanket;
    Ref<SceneObject> m_Under;
    Ref<BedSettings> m_Settings;
    // Optional, so that a bed whose legs were never given differs from one with 0 legs.
    std::optional<int> m_Legs;
    std::map<eMood, std::string> m_Names;
    bool m_SawUnder = false;
};
REGISTER_TYPE(Bed)

class Bell : public Component {
public:
    static void Describe(Type<Bell>& type) {
        type.Inherits<Component>();
        type.Field("m_Click", &Bell::m_Click);
    }
    // Written in a file as "id:Type.Method" or "id.Method". It can be called like a function, and
    // tested for whether its target still exists.
    BoundMethod m_Click;
};
REGISTER_TYPE(Bell)

class Contents : public testing::Test {
protected:
    void SetUp() override {
        // "./Cover" starts at the object itself, so each copy of the template finds its own Cover.
        Write("resources/Prefabs/Bed.json",
              R"({ "name": "Bed", "components": [{ "type": "Bed", "m_Blanket": "./Cover" }],
            "children": [{ "name": "Cover", "components": [{ "type": "Blanket", "m_Warmth": 2 }] }] })");
        // The two settings name each other as partners, so loading them must cope with a circle.
        Write("resources/Settings/Big.json",
              R"({ "type": "BedSettings", "m_Partner": "Settings/Small", "m_Springs": 9 })");
        Write("resources/Settings/Small.json", R"({ "type": "BedSettings", "m_Partner": "Settings/Big" })");
    }
    void Write(const std::string& path, const std::string& text) { m_Files.Write(path, text); }
    std::string Refusal(const std::string& objects) {
        Write("scenes/Faulty.json", "{ \"objects\": [\n" + objects + "\n] }");
        try {
            Scenes::Load("Faulty");
        } catch (const ContentError& error) {
            return error.what();
        }
        // No expected message contains this word, so a faulty scene that loads makes the
        // comparison fail.
        return "accepted";
    }
    // Must stay above m_Runtime, whose initializer asks it for the folder.
    TemporaryContent m_Files;
    Runtime m_Runtime{{.Content = {m_Files.Folder()}}};
};

} // namespace

// One refers to Two, which comes later in the file, and to a child that only exists once the
// template is copied. So all objects have to be made and all references filled in before the first
// OnCreate runs.
TEST_F(Contents, ReferencesAreResolvedBeforeTheFirstCallback) {
    Write("scenes/Night.json", R"({ "objects": [
        { "name": "One", "id": "one", "layer": "GUI", "position": [1, 2], "scale": 2, "rotation": 90,
          "components": [{ "type": "Bed", "m_Under": "two", "m_Mood": "SLEEPY", "m_Blanket": "two/Cover", "m_Legs": 4,
              "m_Pillows": [{ "Name": "soft", "Tint": "#FF000080" }, { "Tint": [0, 1, 0] }],
              "m_Settings": "Settings/Big", "m_Names": { "AWAKE": "hello", "ASLEEP": "shh" } }] },
        { "name": "Two", "id": "two", "template": "Prefabs/Bed", "active": false,
          "set": { "Bed.m_Mood": ["SLEEPY", "ASLEEP"], "Cover/Blanket.m_Warmth": 5, "Cover/Object.position": [3, 4, 5] } }
    ] })");
    Scene& scene = Scenes::Load("Night");
    Bed& one = *scene.Roots()[0]->FindComponent<Bed>();
    EXPECT_TRUE(one.m_SawUnder);
    EXPECT_EQ(one.m_Mood, eMood::SLEEPY);
    EXPECT_EQ(one.m_Legs, 4);
    EXPECT_EQ(one.m_Pillows.at(0).Name, "soft");
    // The last two digits are alpha: 0x80 is 128 of 255, about 0.502. A colour of three numbers,
    // as in the second pillow, gets an alpha of 1.
    EXPECT_NEAR(one.m_Pillows.at(0).Tint.a, 0.5f, 0.01f);
    EXPECT_EQ(one.m_Pillows.at(1).Tint, (Color{0, 1, 0, 1}));
    EXPECT_EQ(one.m_Names.at(eMood::ASLEEP), "shh");
    EXPECT_EQ(one.m_Settings->m_Springs, 9);
    // Going round the circle comes back to the same object, so a settings file is loaded once and
    // shared, not read anew for each reference.
    EXPECT_EQ(one.m_Settings->m_Partner->m_Partner, one.m_Settings);
    EXPECT_EQ(one.Owner().Layer(), Layers::GUI);
    // Scale comes first, then rotation, then position: (1, 0, 0) becomes (2, 0, 0), turned by 90
    // degrees (0, 2, 0), and moved by (1, 2) it is (1, 4, 0).
    EXPECT_LT(glm::distance(one.Owner().ToWorld({1, 0, 0}), Vector3(1, 4, 0)), 1e-4f);
    ASSERT_TRUE(one.FindComponent<Blanket>()); // required by Bed
    // Two is inactive, but references reach it all the same.
    Bed& two = *one.m_Under->FindComponent<Bed>();
    EXPECT_EQ(int(two.m_Mood), 6);
    // The value under "set" wins over the 2 in the template.
    EXPECT_EQ(one.m_Blanket->m_Warmth, 5);
    EXPECT_EQ(two.m_Blanket, one.m_Blanket); // the template's own reference leads to the copy
    EXPECT_EQ(one.m_Blanket->Owner().Position(), Vector3(3, 4, 5));
}

TEST_F(Contents, AShortKeyIsAComponent) {
    Write("scenes/Night.json", R"({ "objects": [
        { "name": "One", "bed": "SLEEPY, 4 legs", "blanket": { "blanket": 3, "m_Colour": "red" } },
        { "name": "Two", "template": "Prefabs/Bed", "blanket": 7, "bed": { "m_Legs": 3, "enabled": false },
          "set": { "Cover/Blanket.blanket": 8 } } ] })");
    Scene& scene = Scenes::Load("Night");
    SceneObject &one = *scene.Roots()[0], &two = *scene.Roots()[1];
    // Bed brings its Blanket along, and the "blanket" key that follows must fill that one instead
    // of adding a third component.
    ASSERT_EQ(one.Components().size(), 2u) << "the bed's own blanket is the one that is described";
    EXPECT_EQ(one.FindComponent<Bed>()->m_Mood, eMood::SLEEPY);
    EXPECT_EQ(one.FindComponent<Bed>()->m_Legs, 4);
    EXPECT_EQ(one.FindComponent<Blanket>()->m_Warmth, 3);
    EXPECT_EQ(one.FindComponent<Blanket>()->m_Colour, "red");
    ASSERT_EQ(two.Components().size(), 2u) << "a copy's component is changed";
    EXPECT_EQ(two.FindComponent<Blanket>()->m_Warmth, 7);
    EXPECT_EQ(two.FindComponent<Bed>()->m_Legs, 3);
    EXPECT_FALSE(two.FindComponent<Bed>()->IsEnabled());
    // Two has a blanket of its own with 7, but the template's reference goes to Cover, and there
    // "set" has put 8.
    EXPECT_EQ(two.FindComponent<Bed>()->m_Blanket->m_Warmth, 8);
}

// Bed's bell rings its own blanket, while Door's names no component and finds the one with a
// method Warm. Copying Bed must lead the copy's bell to the copy's blanket: 1 + 5 = 6 there, and 1
// + 2 = 3 on the first.
TEST_F(Contents, AFieldCanBindAMethod) {
    Write("scenes/Night.json", R"({ "objects": [
        { "name": "Bed", "id": "bed", "blanket": 1, "components": [{ "type": "Bell", "m_Click": "bed:Blanket.Warm" }] },
        { "name": "Door", "components": [{ "type": "Bell", "m_Click": "bed.Warm" }] } ] })");
    Scene& scene = Scenes::Load("Night");
    SceneObject& bed = *scene.Roots()[0];
    SceneObject& copy = Instantiate(bed);
    scene.Roots()[1]->FindComponent<Bell>()->m_Click(2);
    copy.FindComponent<Bell>()->m_Click(5);
    EXPECT_EQ(bed.FindComponent<Blanket>()->m_Warmth, 3);
    EXPECT_EQ(copy.FindComponent<Blanket>()->m_Warmth, 6);
    // Taken before bed is destroyed, since the roots may move up afterwards and index 1 would no
    // longer be the door.
    const Ref<Bell> door = scene.Roots()[1]->FindComponent<Bell>();
    DestroyNow(&bed);
    door->m_Click(1); // does nothing: the target is gone
    EXPECT_FALSE(door->m_Click);
}

TEST_F(Contents, ErrorsNameFileObjectAndField) {
    // Each case gives the objects and a part of the expected message. The location is made of the
    // file, the path of names down to the object, as in A/B, and the component with its field. A
    // reference that fits two objects is refused rather than led to the first, and a path out of
    // the content counts as a missing template.
    const std::pair<const char*, const char*> cases[] = {
        {R"({ "name": "A", "components": [{ "type": "Sofa" }] })",
         "scenes/Faulty.json: A: unknown type \"Sofa\""},
        {R"({ "name": "A", "components": [{ "type": "Bed", "m_Leg": 4 }] })",
         "scenes/Faulty.json: A: Bed.m_Leg: unknown field of "},
        {R"({ "name": "A", "children": [{ "name": "B", "components": [{ "type": "Bed", "m_Legs": "four" }] }] })",
         "scenes/Faulty.json: A/B: Bed.m_Legs: a number is expected"},
        {R"({ "name": "A", "components": [{ "type": "Bed", "m_Blanket": "b" }] })",
         "scenes/Faulty.json: A: Bed.m_Blanket: \"b\" leads nowhere"},
        {R"({ "name": "A", "id": "a", "children": [{ "name": "B" }, { "name": "B" }], "components": [{ "type": "Bed", "m_Under": "a/B" }] })",
         "scenes/Faulty.json: A: Bed.m_Under: \"a/B\" fits more than one object"},
        {R"({ "name": "A", "id": "a" }, { "name": "B", "id": "a" })", "id is no text, or used twice"},
        {R"({ "name": "A", "components": [{ "type": "Bed", "m_Mood": "CROSS" }] })",
         "eMood has no member CROSS, only AWAKE, SLEEPY, ASLEEP"},
        {R"({ "name": "A", "blanket": "warm" })", "A: Blanket.blanket: a number is expected"},
        {R"({ "name": "A", "id": "a", "blanket": 1, "components": [{ "type": "Bell", "m_Click": "a:Blanket.Cool" }] })",
         "Blanket describes no method Cool"},
        {R"({ "name": "A", "sofa": 1 })", "A: sofa: an object has no such field"},
        {R"({ "name": "A", "template": "Prefabs/Sofa" })", "missing template \"Prefabs/Sofa\""},
        {R"({ "name": "A", "template": "../Bed" })", "missing template"},
        {R"({ "name": "A", "template": "Prefabs/Bed", "set": { "Cover/Bed.m_Legs": 1 } })",
         "has no such component"},
        {R"({ "name": "A" )", "Faulty.json:3: "},
    };
    for (const auto& [objects, message] : cases)
        EXPECT_NE(Refusal(objects).find(message), std::string::npos) << objects << "\n" << Refusal(objects);
    // A refused scene must leave nothing behind, not even a half-filled one under its name.
    EXPECT_EQ(Scenes::Find("Faulty"), nullptr);
}

// LoadAsync only takes the order; the frame does the work, and the scene it loads becomes the
// active one. Unload likewise takes effect in the next frame, so the count is still 3 right after
// it: the runtime's own scene and two named Night.
TEST_F(Contents, AnAsynchronousLoadIsDoneAfterOnStart) {
    Write("scenes/Night.json", R"({ "objects": [{ "name": "One" }] })");
    const Ref<SceneLoad> load = Scenes::LoadAsync("Night");
    EXPECT_TRUE(load->IsWaiting());
    m_Runtime.Frame();
    ASSERT_FALSE(load->IsWaiting());
    EXPECT_EQ(load->Result()->Name(), "Night");
    EXPECT_EQ(&Scenes::Active(), load->Result());
    Scenes::Load("Night");
    EXPECT_TRUE(Scenes::Unload("Night")); // the older one
    EXPECT_EQ(Scenes::All().size(), 3u);
    m_Runtime.Frame();
    EXPECT_EQ(Scenes::All().size(), 2u);
    // Both scenes had an object of this name, so finding it shows that the newer scene is still
    // there.
    EXPECT_TRUE(Scenes::FindObject("One"));
}

TEST(Paths, ThatLeaveTheContentAreRefused) {
    for (const char* path : {"", "/etc/passwd", "../x", "a/../b", "a\\b", "a/.."})
        EXPECT_FALSE(Resources::IsSafePath(path));
    // The length has to be given, because a plain literal would end at the zero character and be
    // read as the harmless "a".
    EXPECT_FALSE(Resources::IsSafePath(std::string_view("a\0b", 3)));
    // Two dots are refused only as a whole part of the path; within a name, or as three dots, they
    // are ordinary characters.
    for (const char* path : {"a", "a/b", "a..b/...", "Fonts/hi/Kruti Dev 010 Regular (Shift-0xD000)"})
        EXPECT_TRUE(Resources::IsSafePath(path));
}
