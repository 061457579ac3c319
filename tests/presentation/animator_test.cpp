// PlumoAnimator: the order of clips, and its notifications. BezierPath.
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "log_capture.h"
#include "presentation/animation/bezier_path.h"
#include "presentation/animation/plumo_animator.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

#include <functional>

using namespace engine;
using namespace Plumo;
using PlumoStudios::PlumoAnimations::PlumoAnimator;

namespace {

std::shared_ptr<Clip> MakeClip(const char* name, float length) {
    auto clip = std::make_shared<Clip>();
    clip->Name = name;
    clip->Length = length;
    return clip;
}

// The fixture is itself the observer and the target of callbacks, so both write into the same
// m_Events and their order can be compared.
class Animator : public testing::Test, public Object, public IObserver {
public:
    void OnEnded(const std::string& name) { m_Events += "(" + name + ") "; }

protected:
    // Clips of one second: two idle ones, two actions and two placeholders.
    PlumoAnimator& Build(const std::string& settings = "") {
        // The text of settings is pasted behind the animator's last field, so it has to begin with
        // a comma, as in the cases below.
        std::string clips;
        for (const char* name : {"Wave", "Yawn", "Custom000", "Custom001"})
            clips += std::string(clips.empty() ? "" : ", ") + R"({"name": ")" + name + R"(", "length": 1})";
        m_Files.Write("scenes/Boy.json",
                      R"({"objects": [{"name": "Boy", "active": false, "components": [
            {"type": "ClipPlayer", "m_Clips": [)" +
                          clips + R"(]},
            {"type": "PlumoAnimator", "m_DefaultAnimations": [{"name": "A", "length": 1}, {"name": "B", "length": 1}])" +
                          settings +
                          R"(}], "children": [{"name": "Bones", "children": [{"name": "ROOT"}]}]}]})");
        Scenes::Load("Boy");
        // The scene just loaded is the last one, and Boy is its only root.
        SceneObject& boy = *Scenes::All().back()->Roots().front();
        auto& animator = *boy.FindComponent<PlumoAnimator>();
        // Boy is loaded inactive, so the observer is in place before the first clip starts.
        // Otherwise the first "+A" would be missed.
        animator.RegisterObserver(this);
        boy.SetActive(true);
        return animator;
    }
    void OnNotify(ISubject*, const Value& args) override {
        const auto& told = *args.As<const sNotification*>();
        // A notification with neither of these two keys becomes "x". The second argument is the
        // clip's name.
        const char* what = told.Key == PlumoAnimator::ON_PLAY_ANIMATION    ? "+"
                           : told.Key == PlumoAnimator::ON_ANIMATION_ENDED ? "-"
                                                                           : "x";
        m_Events += what + told.args->at(1).Text() + " ";
    }
    TemporaryContent m_Files;
    std::string m_Events; // before m_Runtime, whose end still raises events
    Runtime m_Runtime{{.Content = {m_Files.Folder()}}};
};

} // namespace

// Each call is made half a second after the start. "+" is the beginning of a clip, "-" its end.
TEST_F(Animator, PlaysClipsInOrder) {
    // Each case runs for 0.5 seconds before its call and 3.8 after it. With clips of one second
    // the idle ones change at 1, 2, 3 and 4, so at 4.3 the fifth clip has begun but not ended.
    const struct {
        const char *Name, *Settings;
        std::function<void(PlumoAnimator&)> Do;
        const char* Expected;
    } CASES[] = {
        {"idle clips follow each other", "", [](auto&) {}, "+A -A +B -B +A -A +B -B +A "},
        {"an action waits for the idle clip", "", [](auto& boy) { boy.Play("Wave", {.Queue = true}); },
         "+A -A +Wave -Wave +B -B +A -A +B "},
        {"an action interrupts", "",
         [](auto& boy) {
             // Without Queue a clip starts at once: Wave cuts A off at 0.5 and Yawn cuts Wave off
             // in the same moment. Yawn ends at 1.5, and the idle clips go on with B, the one
             // after A.
             boy.Play("Wave");
             boy.Play("Yawn");
         },
         "+A -A +Wave -Wave +Yawn -Yawn +B -B +A -A +B "},
        {"the end of an action calls back", "",
         [this](auto& boy) {
             // The cast is needed because "this" is the class that TEST_F generates, while the
             // method belongs to Animator. The callback comes before the observer's "-".
             boy.Play("Wave", {.ClipEndedCallback = {static_cast<Animator*>(this), &Animator::OnEnded}});
         },
         "+A -A +Wave (Wave) -Wave +B -B +A -A +B "},
        {"a looping action ends when another one is queued", R"(, "m_PlayAutomatically": false)",
         [this](auto& boy) {
             // Wave starts at 0.5, so its rounds end at 1.5, 2.5 and 3.5. Yawn is queued at 3.0
             // and waits for the end at 3.5. The rounds between raise no events.
             boy.Play("Wave", {.WrapMode = eWrap::LOOP});
             m_Runtime.RunFor(2.5);
             boy.Play("Yawn", {.Queue = true});
         },
         "+Wave -Wave +Yawn -Yawn "},
        {"a ping-pong action", R"(, "m_PlayAutomatically": false)",
         [this](auto& boy) {
             // It goes back and forth without an end, so no "-" follows even after more than five
             // seconds.
             boy.Play("Wave", {.WrapMode = eWrap::PING_PONG});
             m_Runtime.RunFor(1.5);
         },
         "+Wave "},
        {"backwards", R"(, "m_PlayAutomatically": false)", [](auto& boy) { boy.Play("Wave", {.Speed = -2}); },
         "+Wave -Wave "},
        {"an unknown clip", "", [](auto& boy) { boy.Play("Fly", {.Queue = true}); },
         "+A -A +B -B +A -A +B -B +A "},
        {"a clip for each activation", R"(, "m_OnEnabledAnimation": {"name": "Hello", "length": 1})",
         [](auto& boy) {
             // Hello is reported as ended twice: when the object is switched off and again when it
             // is switched on, before the new start. The idle clips begin only after the second
             // Hello.
             boy.Owner().SetActive(false);
             boy.Owner().SetActive(true);
         },
         "+Hello -Hello -Hello +Hello -Hello +A -A +B -B +A "},
        {"a clip that wasn't among its clips", "",
         [](auto& boy) {
             boy.PlayAnimationClip(MakeClip("Sneeze", 1));
             // A null clip is ignored and doesn't interrupt Sneeze.
             boy.PlayAnimationClip(nullptr);
         },
         "+A -A +Sneeze -Sneeze +B -B +A -A +B "},
        {"deactivated and activated", "",
         [](auto& boy) {
             // The idle clips don't start over: A was cut off, so B is next.
             boy.Owner().SetActive(false);
             boy.Owner().SetActive(true);
         },
         "+A -A -A +B -B +A -A +B -B +A "},
    };
    const LogCapture log;
    for (const auto& c : CASES) {
        // Unloading the scene of the case before may have raised events too.
        m_Events.clear();
        PlumoAnimator& boy = Build(c.Settings);
        m_Runtime.RunFor(0.5);
        c.Do(boy);
        m_Runtime.RunFor(3.8);
        EXPECT_EQ(m_Events, c.Expected) << c.Name;
        m_Events.clear();
        // Has to be read before the scene is unloaded, as boy refers to an object of that scene.
        const bool isBusy = !boy.CurrentAnimation().empty();
        Scenes::Unload("Boy");
        m_Runtime.Frames(2);
        // An "x" must come exactly when a clip was still playing at the unloading.
        EXPECT_EQ(m_Events.find('x') != std::string::npos, isBusy) << c.Name;
    }
}

TEST_F(Animator, APingPongClipDoesNotReverseTheNextOne) {
    // The clip is left in two ways: by another clip, and by switching the object off and on.
    for (const bool isSwitched : {false, true}) {
        PlumoAnimator& boy = Build();
        boy.Play("Yawn", {.WrapMode = eWrap::PING_PONG});
        m_Runtime.RunFor(1.5);
        // The clip lasts one second, so at 1.5 it is on its way back.
        EXPECT_EQ(boy.Speed(), -1);
        if (isSwitched) {
            boy.Owner().SetActive(false);
            boy.Owner().SetActive(true);
        } else {
            boy.Play("Wave");
        }
        m_Runtime.Frames(2);
        const std::string now = boy.CurrentAnimation();
        EXPECT_NE(now, "Yawn");
        EXPECT_GT(boy.Speed(), 0) << now;
        // A clip started with the reversed speed would begin at its end, at 1 instead of near 0.
        EXPECT_LT((*boy.FindComponent<ClipPlayer>())[now].Time, 0.5f)
            << now << " doesn't play from its beginning";
        Scenes::Unload("Boy");
        m_Runtime.Frames(2);
    }
}

TEST_F(Animator, ClipsCanBeAddedAndRemoved) {
    PlumoAnimator& boy = Build();
    // Jump and Sing take the two placeholders, Custom000 and Custom001, so Fly is refused until
    // Jump is removed.
    boy.AddAnimationClip(MakeClip("Jump", 2));
    boy.AddAnimationClip(MakeClip("Sing", 3));
    LogCapture log;
    boy.AddAnimationClip(MakeClip("Fly", 4));
    EXPECT_NE(log.Take().find("slots are full (>= 2)"), std::string::npos);
    boy.RemoveAnimationClip("Jump");
    boy.AddAnimationClip(MakeClip("Fly", 4)); // must not replace "Sing"
    EXPECT_EQ(boy.GetAnimationClipLength("Fly"), 4);
    EXPECT_EQ(boy.GetAnimationClipLength("Sing"), 3);
    EXPECT_FALSE(boy.HasAnimation("Jump"));
    m_Events.clear();
    boy.Play("Sing");
    m_Runtime.RunFor(3.5);
    // The idle A started in Build, before the events were cleared, so only its end is seen. Sing
    // takes 3 of the 3.5 seconds and B follows.
    EXPECT_EQ(m_Events, "-A +Sing -Sing +B ");
    // Hello plays although Sing and Fly occupy both placeholders. It is used at the next
    // activation.
    boy.SetOnEnabledAnimation(MakeClip("Hello", 1));
    boy.Owner().SetActive(false);
    // Clears what switching off raised, so the "-B" below comes from switching on.
    m_Events.clear();
    boy.Owner().SetActive(true);
    m_Runtime.RunFor(1.5);
    EXPECT_EQ(m_Events, "-B +Hello -Hello +A ");
}

TEST_F(Animator, TheRootObjectCanBeHidden) {
    PlumoAnimator& boy = Build();
    EXPECT_TRUE(boy.IsRootActive());
    boy.ToggleRoot(false);
    // The root lies two levels below Boy, so the search must go deeper than the direct children.
    EXPECT_FALSE(boy.Owner().Child("Bones")->Child("ROOT")->IsActive());
    EXPECT_FALSE(boy.IsRootActive());
    // Hiding the root doesn't stop the clip.
    EXPECT_TRUE(boy.IsPlaying());
    LogCapture log;
    // An animator without a root counts as visible, and its missing parts only cause warnings.
    EXPECT_TRUE(SceneObject::Create("Ghost").AddComponent<PlumoAnimator>().IsRootActive())
        << "without a root object";
    EXPECT_EQ(log.Take(),
              "warning: There are no AnimationControllers on Ghost\n"
              "warning: Could not find root. PlumoAnimators expecting root transform named Root\n");
}

// --- Paths

namespace {
class BezierPaths : public testing::Test {
protected:
    // Declared before m_Path, whose object needs a running Runtime.
    Runtime m_Runtime;
    BezierPath& m_Path = SceneObject::Create("Way").AddComponent<BezierPath>();
};
} // namespace

TEST_F(BezierPaths, PathPointsAreEvenlySpaced) {
    // A new path already has a curve of its own.
    EXPECT_NEAR(m_Path.Length(), 1.908, 0.001);
    // Neighbouring curves share an anchor, so n curves need 3n + 1 points: these ten make three.
    m_Path.ControlPoints() = {{0, 0, 0},     {300, 900, 0}, {310, -900, 0}, {600, 0, 0},  {680, 250, 0},
                              {600, 500, 0}, {300, 500, 0}, {0, 500, 0},    {-50, 20, 0}, {-60, -200, 0}};
    // The points were changed directly, so the length has to be computed anew before Length() is
    // used below.
    m_Path.UpdateLength();
    for (const int parts : {200, 400}) {
        m_Path.m_CurveDefinition = BezierPath::eCurveDefinition::SEGMENT;
        m_Path.m_SegmentCount = parts;
        m_Path.PreCalculatePoints();
        const auto& points = m_Path.PathPoints();
        // Both ends are included, hence one point more than there are parts.
        ASSERT_EQ(points.size(), size_t(parts) + 1);
        const float mean = m_Path.Length() / float(parts);
        // Equal steps of a curve's parameter would give unequal distances here, so the points have
        // to be placed by length, within one percent of the mean.
        for (size_t i = 1; i < points.size(); ++i)
            EXPECT_NEAR(glm::distance(points[i - 1], points[i]), mean, mean * 0.01f) << parts << " " << i;
    }
    // The path is moved so that the point and the search for its place have to use the same space.
    // Without an eSpace, GetPointOnPath answers in world space.
    m_Path.Owner().SetPosition({5, 0, 0});
    EXPECT_NEAR(m_Path.GetPointDistance(0.5f), m_Path.Length() / 2, m_Path.Length() * 0.01f);
    EXPECT_NEAR(m_Path.GetNearestPoint(m_Path.GetPointOnPath(0.3f)), 0.3f, 0.011f);
    // A place beyond 1 is held at the end of the path, and SELF leaves out the object's position.
    EXPECT_EQ(m_Path.GetPointOnPath(2, eSpace::SELF), m_Path.ControlPoints().back());
}

TEST_F(BezierPaths, KeepTheirShapeWhenAnAnchorIsAdded) {
    m_Path.ControlPoints() = {{0, 0, 0}, {0, 100, 0}, {100, 100, 0}, {100, 0, 0}};
    m_Path.UpdateLength();
    const float length = m_Path.Length();
    // The anchor goes onto the curve near the given point, not to the point itself. The middle of
    // this curve is at x = 3/8 * 100 + 1/8 * 100 = 50 and y = 2 * 3/8 * 100 = 75.
    m_Path.Add({50, 90, 0});
    ASSERT_EQ(m_Path.ControlPoints().size(), 7u);
    EXPECT_NEAR(glm::distance(m_Path.ControlPoints()[3], Vector3(50, 75, 0)), 0, 0.5);
    EXPECT_NEAR(m_Path.Length(), length, 0.01);
    m_Path.Extend();
    EXPECT_EQ(m_Path.ControlPoints().size(), 10u);
    // Each call takes off one curve of three points, 10 to 7 to 4. The third changes nothing,
    // since one curve must remain.
    m_Path.Reduce();
    m_Path.Reduce();
    m_Path.Reduce();
    EXPECT_EQ(m_Path.ControlPoints().size(), 4u);
    m_Path.GenerateFourPointBezier({{0, 0, 0}, {2, 0, 0}}, 1);
    // The second point lies a third of the way from 0 to 2, so x is 2/3.
    EXPECT_NEAR(glm::distance(m_Path.ControlPoints()[1], Vector3(2 / 3.0f, 2 / 3.0f, 0)), 0, 1e-5);
    m_Path.ControlPoints().clear();
    m_Path.m_CurveDefinition = BezierPath::eCurveDefinition::SEGMENT;
    m_Path.Add({50, 90, 0}); // there is nowhere to add it
    EXPECT_TRUE(m_Path.ControlPoints().empty());
}

TEST_F(BezierPaths, MoveWithTheirObject) {
    auto& places = m_Path.Owner().AddComponent<TweenPath>();
    places.m_PathPoints = {{1, 2, 0}, {3, 4, 0}};
    m_Path.ControlPoints() = {{0, 0, 0}, {0, 10, 0}, {10, 10, 0}, {10, 0, 0}};
    m_Path.UpdateLength();
    m_Path.PreCalculatePoints();
    m_Path.Extend(0.5f); // an anchor in the middle
    EXPECT_NEAR(glm::distance(m_Path.ControlPoints().at(3), Vector3(5, 7.5f, 0)), 0, 0.1);
    m_Path.Owner().SetPosition({100, 0, 0});
    m_Path.Owner().SetLocalScale({2, 2, 2});
    // World places are the local ones doubled and moved by 100: the end at x = 10 comes to 2 * 10
    // + 100 = 120.
    EXPECT_EQ(m_Path.PathWorldPoints().front(), Vector3(100, 0, 0));
    EXPECT_EQ(m_Path.PathWorldPoints().back(), Vector3(120, 0, 0));
    // Nodes that aren't local are taken as world places and ignore the object. Once they are
    // local, (3, 4) becomes (2 * 3 + 100, 2 * 4) = (106, 8).
    EXPECT_EQ(places.GetWorldSpaceNodes().back(), Vector3(3, 4, 0));
    places.m_IsLocal = true;
    EXPECT_EQ(places.GetWorldSpaceNodes().back(), Vector3(106, 8, 0));
}

TEST_F(BezierPaths, AHelperFunctionWorksWhileItsKeyIsHeld) {
    Vector3 pointed{0};
    BezierHelperFunction add(eKey::SPACE, "Add", nullptr, [&](Vector3 place) { return pointed = place; });
    // A place given before the key is pressed has no effect, and TAB isn't this function's key.
    add.ProcessHelperFunction(Vector3(1, 0, 0));
    add.ProcessHelperFunction(eKey::TAB);
    EXPECT_FALSE(add.IsBeingUsed());
    add.ProcessHelperFunction(eKey::SPACE);
    add.ProcessHelperFunction(Vector3(2, 0, 0));
    EXPECT_EQ(pointed.x, 2);
    // A key other than SPACE ends the use, so the next place is ignored and the output stays at 2.
    add.CheckFunctionRelease(eKey::TAB);
    add.ProcessHelperFunction(Vector3(3, 0, 0));
    EXPECT_EQ(add.OutputPosition().x, 2);
}
