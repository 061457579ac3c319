// Clips in frames of a quarter of a second: what each picture shows, which events fire, and whether the clip plays on.
#include "engine/animation/clip_player.h"
#include "engine/objects/clock.h"
#include "engine/objects/content.h"
#include "engine/objects/log.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "log_capture.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

#include <functional>

using namespace engine;

namespace {

class Puppet : public Component {
public:
    static void Describe(Type<Puppet>& type) {
        type.Inherits<Component>();
        type.Field("m_Smile", &Puppet::m_Smile);
        type.Field("m_Mouth", &Puppet::m_Mouth);
        type.Field("color", &Puppet::m_Color);
        type.Method("Say", &Puppet::Say);
        type.Method("Shout", &Puppet::Say);
    }
    void Say(std::string text) {
        m_Heard += text;
        // The text is recorded before the callback runs, so it stands in the trace whatever the
        // callback does to the player. An empty std::function throws when called, hence the test.
        if (m_Do) m_Do(text);
    }
    void OnLateFrame() override {
        // The exchange empties m_Late before its content is called, so a callback runs in one
        // frame only and may set another for a later one.
        if (m_Late) std::exchange(m_Late, nullptr)();
    }
    float m_Smile = 0;
    std::string m_Mouth, m_Heard;
    Color m_Color;
    std::function<void(const std::string&)> m_Do;
    std::function<void()> m_Late;
};
REGISTER_TYPE(Puppet)

std::shared_ptr<Clip> Read(const std::string& json) {
    DataReader reader("test");
    std::shared_ptr<Clip> clip;
    // Text that makes no clip ends in a ContentError, which passes through here to the caller;
    // FaultyClipsAreRefused relies on that.
    ReadField(clip, ParseContent(json, "clip"), reader);
    return clip;
}

// Moves x from 0 to 100 in a second; events at the beginning, the middle and the end.
std::string MovingClip(const std::string& name, const std::string& more = "") {
    // The text in more is pasted in right behind the curves, so it must be empty or begin with a
    // comma, as EVENTS does.
    return R"({"name": ")" + name + R"(", "curves": {"position.x": ["linear", [0, 0], [1, 100]]})" + more +
           "}";
}
const std::string EVENTS = R"(, "events": [{"time": 0, "method": "Say", "argument": "a"},
    {"time": 0.5, "method": "Say", "argument": "m"}, {"time": 1, "method": "Say", "argument": "z"}])";

// One object with a puppet, a player and two clips of one second: walk moves x and fires a, m and
// z, hop moves y from 10 to 20 and fires nothing. They write different axes, so a position tells
// which of them has been at work.
class Clips : public testing::Test {
protected:
    Clips()
        : m_Owner(SceneObject::Create("puppet"))
        , m_Puppet(m_Owner.AddComponent<Puppet>())
        , m_Player(m_Owner.AddComponent<ClipPlayer>()) {
        // At a quarter of a second per frame, walk at speed 1 moves x by 25 from one picture to
        // the next, which gives the round numbers in the traces.
        Clock::SetFrameLength(0.25);
        m_Player.AddClip(Read(MovingClip("walk", EVENTS)));
        m_Player.AddClip(Read(R"({"name": "hop", "curves": {"position.y": ["linear", [0, 10], [1, 20]]}})"));
    }
    // The frame length is set through a static function of Clock, not on the fixture's own
    // runtime, so it is put back here rather than left to later tests.
    ~Clips() override { Clock::SetFrameLength(0); }

    // What frames show: events, x, and "." when nothing plays any more.
    std::string Frames(int count) {
        std::string trace;
        while (count-- > 0) {
            m_Runtime.Frame();
            // One entry is the texts of the events in the order they fired, then x rounded to a
            // whole number: "za0" means that z and a fired and x ended at 0. The exchange empties
            // m_Heard, so no event shows up in a second entry.
            trace += (trace.empty() ? "" : " ") + std::exchange(m_Puppet.m_Heard, {}) +
                     std::to_string(int(std::lround(m_Owner.LocalPosition().x))) +
                     (m_Player.IsPlaying() ? "" : ".");
        }
        return trace;
    }

    // The references below lead to things made by SceneObject::Create, so the runtime has to exist
    // first. Members are built in the order of their declaration, so this one must stay on top.
    Runtime m_Runtime;
    SceneObject& m_Owner;
    Puppet& m_Puppet;
    ClipPlayer& m_Player;
};

} // namespace

// The first picture shows the start time itself and fires nothing, not even an event at that
// instant; later frames fire what they reach or pass. LOOP at speed 3 goes from 0.75 to 1.5: it
// passes z at 1, a at the wrapped 0 and m at 0.5, hence "zam50". PING_PONG fires an event at a
// turning point once. ONCE ends with a "." as soon as it reaches its end, whereas CLAMP holds the
// last pose and still counts as playing.
TEST_F(Clips, TimeWrapsAndFiresInBothDirections) {
    const struct {
        eWrap Wrap;
        float Speed, Time;
        const char* Trace;
    } cases[] = {
        {eWrap::ONCE, 1, 0, "0 25 m50 75 z100. 100."},
        {eWrap::ONCE, 2, 0, "0 m50 z100. 100."},
        {eWrap::ONCE, -1, 1, "100 75 m50 25 a0. 0."},
        {eWrap::ONCE, -1, 0.75f, "75 m50 25 a0."},
        {eWrap::ONCE, -1, 0, "0 0."},
        {eWrap::ONCE, 0, 0.5f, "50 50 50"},
        {eWrap::ONCE, 100, 0, "0 mz100."},
        {eWrap::LOOP, 1, 0, "0 25 m50 75 za0 25 m50"},
        {eWrap::LOOP, -1, 0.25f, "25 az100 75 m50"},
        {eWrap::LOOP, 3, 0, "0 m75 zam50"},
        {eWrap::CLAMP, 1, 0.5f, "50 75 z100 100 100"},
        {eWrap::CLAMP, -1, 0.25f, "25 a0 0"},
        {eWrap::PING_PONG, 1, 0.5f, "50 75 z100 75 m50 25 a0 25 m50"},
        {eWrap::PING_PONG, -1, 0.25f, "25 a0 25 m50"},
    };
    for (const auto& [wrap, speed, time, trace] : cases) {
        // A looping or clamped clip of the case before is still playing, and Play would just let
        // it go on. Stop also rewinds, so it must come before Time is set.
        m_Player.Stop();
        auto& walk = m_Player["walk"];
        walk.Wrap = wrap;
        walk.Speed = speed;
        walk.Time = time;
        EXPECT_TRUE(m_Player.Play("walk"));
        EXPECT_TRUE(m_Player.IsPlaying("walk")) << "from the call on";
        // The entries of a trace are separated by single spaces, so "0 m50 z100. 100." has three
        // spaces and asks for four frames.
        const auto frames = 1 + std::count(trace, trace + std::strlen(trace), ' ');
        EXPECT_EQ(Frames(int(frames)), trace) << NameOf(wrap) << " at speed " << speed << " from " << time;
    }
}

// A clamped clip waits at its end without being over, so a new sign of the speed is enough to set
// it moving. Leaving the end does not fire z again: the entry after the turn is a plain "75".
TEST_F(Clips, AClampedClipMovesAgainWhenItsSpeedChangesSign) {
    auto& walk = m_Player["walk"];
    walk.Wrap = eWrap::CLAMP;
    walk.Time = 0.75f;
    m_Player.Play("walk");
    EXPECT_EQ(Frames(3), "75 z100 100");
    walk.Speed = -1;
    EXPECT_EQ(Frames(2), "75 m50");
    walk.Time = 0.25f; // setting the time crosses nothing
    // The frame starts from the time just set: 0.25 - 0.25 = 0, which fires a. After a Play, the
    // set time would be shown for one picture first.
    EXPECT_EQ(Frames(1), "a0");
}

TEST_F(Clips, PlayingGoesOnAndStoppingRewinds) {
    m_Player.Play("walk");
    Frames(2);
    m_Player.Play("walk");
    EXPECT_EQ(Frames(1), "m50") << "playing what plays does not rewind it";
    m_Player.SetEnabled(false);
    // A disabled player keeps its place and still counts as playing, so there is no "." here, and
    // the next enabled frame goes on to 75.
    EXPECT_EQ(Frames(2), "50 50");
    m_Player.SetEnabled(true);
    EXPECT_EQ(Frames(1), "75");
    m_Player.Play("hop");
    // hop never gets a frame of its own, but it takes walk's place for a moment, and that is
    // enough to send walk from 0.75 back to 0.
    m_Player.Play("walk");
    EXPECT_EQ(Frames(2), "0 25") << "being replaced is a stop";
    m_Player.Stop();
    EXPECT_EQ(m_Player["walk"].Time, 0);
    EXPECT_EQ(Frames(1), "25.") << "the pose stays";
    EXPECT_FALSE(m_Player.Play("no such clip"));
    EXPECT_THROW(m_Player["no such clip"], KeyNotFound);
}

// In clip time the four pictures of walk are at 0, 0.4, 0.8 and 1.2. The 0.2 beyond the end are
// 0.2 / 1.6 = 0.125 s, and hop gets them in the same frame: y = 10 + 10 * 0.125 = 11.25. Without
// that carry it would show 10. Walk's last pose is written as well, so x is exactly at its end.
TEST_F(Clips, AQueuedClipFollowsWithoutAGap) {
    m_Player["walk"].Speed = 1.6f; // ends 0.125 s into the fourth frame's quarter
    m_Player.Play("walk");
    m_Player.Queue("hop");
    Frames(3);
    EXPECT_TRUE(m_Player.IsPlaying("walk"));
    Frames(1);
    EXPECT_TRUE(m_Player.IsPlaying("hop"));
    EXPECT_FLOAT_EQ(m_Owner.LocalPosition().x, 100);
    EXPECT_NEAR(m_Owner.LocalPosition().y, 11.25f, 1e-3);
    m_Player.Play("hop");
    m_Player.Queue("hop");
    // One hop is playing and another is queued behind it; stopping by name leaves nothing playing.
    m_Player.Stop("hop");
    EXPECT_FALSE(m_Player.IsPlaying());
}

TEST_F(Clips, CrossFadeBlendsFromThePresentPose) {
    m_Owner.SetLocalPosition({0, 50, 0});
    m_Player["hop"].Speed = 0;
    m_Player.CrossFade("hop", 1);
    std::vector<float> heights;
    for (int i = 0; i < 6; ++i) {
        m_Runtime.Frame();
        heights.push_back(m_Owner.LocalPosition().y);
    }
    EXPECT_EQ(heights, (std::vector<float>{50, 40, 30, 20, 10, 10}));
}

// Handlers run in the middle of the player's frame, and what they do to it must not be undone when
// that frame is finished. In "twice", x and y share the time 0.6, so y still fires after x has
// stopped the clip, but "late" at 0.7 does not. Playing walk again from its own end shows the new
// start, hence "z0".
TEST_F(Clips, ChangesByEventHandlersLast) {
    m_Player.AddClip(Read(MovingClip("twice", R"(, "events": [{"time": 0.6, "method": "Say", "argument": "x"},
        {"time": 0.6, "method": "Say", "argument": "y"}, {"time": 0.7, "method": "Say", "argument": "late"}])")));
    const struct {
        const char *Name, *Clip, *On;
        std::function<void()> Do;
        const char* Trace;
        const char* Playing;
    } cases[] = {
        {"the clip has stopped at its end", "walk", "z", [&] { EXPECT_FALSE(m_Player.IsPlaying()); },
         "m50 z100.", ""},
        {"another clip at the end", "walk", "z", [&] { m_Player.Play("hop"); }, "m50 z100", "hop"},
        {"the same clip at the end", "walk", "z", [&] { m_Player.Play("walk"); }, "m50 z0", "walk"},
        {"stopping on the way; only the same instant still fires", "twice", "x", [&] { m_Player.Stop(); },
         "50 xy100.", ""},
        {"switching off its own object", "walk", "z", [&] { m_Owner.SetActive(false); }, "m50 z100.", ""},
        {"replacing the clip that fires", "walk", "m", [&] { m_Player.AddClip(Read(MovingClip("walk"))); },
         "m50. 50.", ""},
    };
    for (const auto& [name, clip, on, act, trace, playing] : cases) {
        // One of the cases switches the object off, and the next one needs it active again.
        m_Owner.SetActive(true);
        m_Player.Stop();
        m_Puppet.m_Do = [&](const std::string& text) {
            if (text == on) act();
        };
        // Half the clip per frame: the first picture, at 0, is dropped below, and the two compared
        // ones are at 0.5 and 1. The speed is set in each case because every clip has its own.
        m_Player[clip].Speed = 2;
        m_Player.Play(clip);
        Frames(1);
        EXPECT_EQ(Frames(2), trace) << name;
        EXPECT_EQ(m_Player.Current() ? m_Player.Current()->GetClip()->Name : "", playing) << name;
    }
}

// Both events lie between the first picture at 0 and the second at 0.25, so one frame fires them.
// Destroy lets that frame finish and y is heard, DestroyNow ends it after x. The texts are kept in
// a local string because the puppet is gone by the time they are compared.
TEST_F(Clips, HandlersMayDestroyThePlayer) {
    for (const bool now : {false, true}) {
        SceneObject& object = SceneObject::Create("short life");
        Puppet& puppet = object.AddComponent<Puppet>();
        auto& player = object.AddComponent<ClipPlayer>();
        player.AddClip(Read(MovingClip("end", R"(, "events": [{"time": 0.1, "method": "Say", "argument": "x"},
                                                       {"time": 0.2, "method": "Say", "argument": "y"}])")));
        std::string heard;
        puppet.m_Do = [&heard, &object, now](const std::string& text) {
            heard += text;
            if (text == "x") now ? DestroyNow(&object) : Destroy(&object);
        };
        const Ref<SceneObject> seen = &object;
        player.Play("end");
        m_Runtime.Frames(3);
        EXPECT_FALSE(seen);
        EXPECT_EQ(heard, now ? "x" : "xy");
    }
}

TEST_F(Clips, TheFirstPictureShowsTheFirstPose) {
    m_Owner.SetLocalPosition({7, 7, 0});
    // Play comes too late for the clips' turn in this frame, yet the picture must show x = 0 and
    // not the 7 from before.
    m_Puppet.m_Late = [&] { m_Player.Play("walk"); }; // after the clips had their turn
    EXPECT_EQ(Frames(2), "0 25");

    // An automatic one plays whenever it comes on, and goes on where it was hidden.
    SceneObject& star = SceneObject::Create("star");
    star.SetActive(false);
    auto& player = star.AddComponent<ClipPlayer>();
    player.SetDefaultClip(Read(MovingClip("burst")));
    m_Runtime.Frame();
    EXPECT_FALSE(player.IsPlaying());
    // Switching the object on starts the default clip at once, without waiting for a frame. The
    // frame spent hidden does not count: two pictures at 0 and 25, then 50 after it comes back,
    // neither rewound nor shown twice.
    star.SetActive(true);
    EXPECT_TRUE(player.IsPlaying("burst"));
    m_Runtime.Frames(2);
    star.SetActive(false);
    m_Runtime.Frame();
    star.SetActive(true);
    m_Runtime.Frame();
    EXPECT_FLOAT_EQ(star.LocalPosition().x, 50);
}

// A path may lead to a child, name a type before the field or leave it out, and end in one
// component of a value. The first frame shows time 0, two more lead to 0.5: position is halfway
// between (1, 2) and (3, 6), and rotation is 360, read back as 0. "active" turns false only at
// 0.6, so the frame at 0.75 shows it.
TEST_F(Clips, CurvesWriteAnyField) {
    SceneObject& hat = SceneObject::Create("hat", &m_Owner);
    Puppet& other = hat.AddComponent<Puppet>();
    m_Player.AddClip(Read(R"({"name": "all", "curves": {
        "hat/position": [[0, [1, 2]], [1, [3, 6]]],
        "hat/rotation": ["linear", [0, 350], [1, 370]],
        "hat/scale": ["linear", [0, 1], [1, 3]],
        "hat/active": [[0, true], [0.6, false]],
        "hat/color.a": ["linear", [0, 0], [1, 1]],
        "Puppet.m_Smile": ["step", [0, 4], [0.5, 8]],
        "m_Mouth": [[0, "open"], [0.5, "closed"]],
        "gone/position.x": [[0, 0]] }})"));
    LogCapture log;
    m_Player.Play("all");
    m_Runtime.Frame();
    EXPECT_EQ(m_Puppet.m_Mouth, "open");
    EXPECT_EQ(m_Puppet.m_Smile, 4);
    EXPECT_EQ(other.m_Color.a, 0);
    m_Runtime.Frames(2);
    EXPECT_EQ(hat.LocalPosition(), Vector3(2, 4, 0));
    EXPECT_EQ(hat.LocalAngles(), Vector3(0, 0, 0));
    EXPECT_EQ(hat.LocalScale(), Vector3(2));
    EXPECT_TRUE(hat.IsActiveSelf());
    // Only alpha is driven by a curve; red, green and blue keep the values they had.
    EXPECT_EQ(other.m_Color, (Color{1, 1, 1, 0.5f}));
    EXPECT_EQ(m_Puppet.m_Smile, 8);
    EXPECT_EQ(m_Puppet.m_Mouth, "closed");
    // The missing object is reported once, not in each of the three frames, and does not keep the
    // other curves from playing.
    EXPECT_EQ(log.Take(), "warning: Clip \"all\" on \"puppet\": gone/position: there is no such object\n");
    m_Runtime.Frame();
    EXPECT_FALSE(hat.IsActiveSelf());
    DestroyNow(&hat); // the clip goes on with the rest
    m_Runtime.Frame();
}

TEST_F(Clips, FaultyClipsAreRefused) {
    const std::pair<const char*, const char*> cases[] = {
        {R"({"curves": {}})", "needs its \"name\""},
        {R"({"name": "x", "curve": {}})", "curve: unknown field"},
        {R"({"name": "x", "curves": {"position": [[0, 1]]}})", "curves: position: a position needs [x, y]"},
        {R"({"name": "x", "curves": {"Nobody.m_X": 1}})", "unknown type \"Nobody\""},
        {R"({"name": "x", "curves": {"scale": [[1, 1], [0, 1]]}})", "order of time"},
        {R"({"name": "x", "curves": {"scale": [[1, 1, "bouncy"]]}})", "bouncy"},
        {R"({"name": "x", "length": 1, "events": [{"time": 2, "method": "Say"}]})", "behind the clip's end"},
        {R"({"name": "x", "events": [{"time": 2}]})", "needs a time and a method"},
    };
    for (const auto& [json, message] : cases) {
        try {
            Read(json);
            ADD_FAILURE() << json;
        } catch (const ContentError& error) {
            // Just a part of the message is compared, so the words around it may change. A text
            // that is accepted fails the test above, and so does an exception of another type.
            EXPECT_NE(std::string(error.what()).find(message), std::string::npos) << error.what();
        }
    }
}

// The clip in the file has no "name" and gets "Wave" from the file's name, while one written
// inline needs its own. A single number, as in nod, is a curve that holds one value.
TEST(ClipFiles, AreFoundByPathAndPlayedByAScene) {
    const TemporaryContent files{
        {"resources/Clips/Wave.clip.json", R"({"curves": {"rotation": [[0, 0], [1, 30]]}})"},
        {"scenes/Room.json", R"({"objects": [{"name": "cat", "components": [
        {"type": "ClipPlayer", "m_Clip": "Clips/Wave", "m_Clips": [{"name": "nod", "curves": {"position.y": 3}}]}]}]})"}};
    Runtime runtime({.Content = {files.Folder()}});
    Scenes::Load("Room");
    auto* player = Scenes::FindFirst<ClipPlayer>();
    ASSERT_TRUE(player);
    EXPECT_TRUE(player->IsPlaying("Wave"));
    EXPECT_TRUE(player->HasClip("nod"));
    runtime.RunFor(1.1);
    EXPECT_EQ(player->Owner().LocalAngles().z, 30);
    // A copy has the clips, and plays them on itself.
    auto* copy = Instantiate(player->Owner()).FindComponent<ClipPlayer>();
    copy->Play("nod");
    runtime.Frame();
    // The copy's player must move the copy. If its curves still led to the first object, that one
    // would be at 3.
    EXPECT_EQ(copy->Owner().LocalPosition().y, 3);
    EXPECT_EQ(player->Owner().LocalPosition().y, 0);
}

// Smoothing may bend the curve between keys but not overshoot them: it rises from 0 over 10 to 11
// without a dip or a bump above 11, although it falls steeply afterwards. Behind the last key its
// value, 0, holds.
TEST(Curves, KeepWithinTheirKeys) {
    Curve curve{{{0, 0}, {1, 10}, {2, 11}, {3, 0}}};
    curve.Smooth();
    float last = -1;
    for (float time = 0; time <= 2; time += 0.05f) {
        EXPECT_GE(curve.At(time), last) << "rises all the way";
        EXPECT_LE(curve.At(time), 11);
        last = curve.At(time);
    }
    EXPECT_EQ(curve.At(9), 0);
    // The line runs from time 1 to 3, not from 0, and is asked at 0, 2, 4 and 6. LOOP shifts by
    // the length of 2, so each of these lands on 2, the middle, as it does with PING_PONG.
    curve = Curve::Linear(1, 0, 3, 20);
    const std::pair<eWrap, std::vector<float>> wraps[] = {{eWrap::CLAMP, {0, 10, 20, 20}},
                                                          {eWrap::LOOP, {10, 10, 10, 10}},
                                                          {eWrap::PING_PONG, {10, 10, 10, 10}}};
    for (const auto& [wrap, values] : wraps) {
        curve.Wrap = wrap;
        for (int i = 0; i < 4; ++i)
            EXPECT_EQ(curve.At(float(2 * i)), values[size_t(i)]) << NameOf(wrap) << 2 * i;
    }
    // The last wrap, PING_PONG, is still set: 3.5 is mirrored at 3 to 2.5, three quarters of the
    // way. LOOP would give 5 and CLAMP 20.
    EXPECT_EQ(curve.At(3.5f), 15);
}
