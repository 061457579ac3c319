/*
 * Plays a clip on an animated sprite, with one class for each way of ending it. Update advances
 * m_ClipTime, which is counted in frames and grows in reverse, too; GetNextFrame turns it into a
 * frame and says whether the clip is over; SetFrame shows the frame and raises the events of those
 * passed. Listeners may start or stop a clip in the middle of this. Play and Stop therefore raise
 * m_PlayCount, and code that has raised events compares it before it goes on.
 */
#include "presentation/sprites/sprite_animation_behaviour.h"

#include "engine/objects/clock.h"
#include "presentation/sprites/plumo_animated_sprite.h"

#include <algorithm>
#include <cmath>

namespace Plumo {

// --- One behaviour for each wrap mode

namespace {

class PlumoSpriteAnimationBehaviourPlayLoop final : public PlumoSpriteAnimationBehaviour {
    using PlumoSpriteAnimationBehaviour::PlumoSpriteAnimationBehaviour;
    // With four frames, time 5.5 gives 5 % 4 = 1. Update has ruled out an empty clip, so the
    // divisor is not 0.
    Next GetNextFrame() override { return {FrameAt(int(m_ClipTime) % FrameCount())}; }
};

// Forward, the last frame is held for its whole time; in reverse the clip completes as soon as frame 0 is
// reached.
class PlumoSpriteAnimationBehaviourPlayOnce final : public PlumoSpriteAnimationBehaviour {
    using PlumoSpriteAnimationBehaviour::PlumoSpriteAnimationBehaviour;
    Next GetNextFrame() override {
        const int index = int(m_ClipTime), last = FrameCount() - 1;
        // With four frames, forward play completes at time 4 and reverse play at 3. A long step
        // may overshoot, hence the minimum.
        return {FrameAt(std::min(index, last)), index >= (m_IsReversed ? last : last + 1)};
    }
};

// Turns at both ends, whose frames are not repeated: 0, 1, 2, 3, 2, 1, 0, 1 ...
class PlumoSpriteAnimationBehaviourPingPong final : public PlumoSpriteAnimationBehaviour {
public:
    PlumoSpriteAnimationBehaviourPingPong(PlumoAnimatedSprite& sprite, std::string_view name, bool looping)
        : PlumoSpriteAnimationBehaviour(sprite, name)
        , m_Looping(looping) {}

    void Play(int frame, bool playInReverse) override {
        // Set before the base class runs, which asks GoesForward for the first frame.
        m_IsGoingForward = !playInReverse;
        m_HasChangedDirection = false;
        PlumoSpriteAnimationBehaviour::Play(frame, playInReverse);
    }

private:
    bool GoesForward() const override { return m_IsGoingForward; }

    Next GetNextFrame() override {
        const int count = FrameCount();
        // A loop, because one long step may cover several runs between the ends.
        while (m_ClipTime >= float(count)) {
            const int end = FrameAt(count - 1);
            // The second end completes a clip that does not loop, so it finishes on the side where
            // it began.
            if (m_HasChangedDirection && !m_Looping) return {end, true};
            const int play = m_PlayCount;
            // Done before the turn, so that the passed frames' events are raised in the old
            // direction.
            SetFrame(end); // a long frame may have leapt over it
            // A listener started or stopped a clip: time and direction are no longer this run's,
            // and Update discards the result.
            if (play != m_PlayCount) break;
            m_IsGoingForward = !m_IsGoingForward;
            m_HasChangedDirection = true;
            // The end frame has had its time, so the way back starts at 1: with four frames, 4.3
            // becomes 1.3, the frame next to the end. With a single frame the formula would leave
            // the time as it is and the loop would not finish, hence 0.
            m_ClipTime = count > 1 ? m_ClipTime - float(count) + 1 : 0;
        }
        return {FrameAt(int(m_ClipTime))};
    }

    bool m_IsGoingForward = true;
    bool m_HasChangedDirection = false;
    bool m_Looping;
};

// Goes to frame 0 and completes at the first Update, whatever the time or the direction asked for.
class PlumoSpriteAnimationBehaviourSingleFrame final : public PlumoSpriteAnimationBehaviour {
    using PlumoSpriteAnimationBehaviour::PlumoSpriteAnimationBehaviour;
    bool GoesForward() const override { return true; }
    Next GetNextFrame() override { return {0, true}; }
};

} // namespace

std::shared_ptr<PlumoSpriteAnimationBehaviour>
PlumoSpriteAnimationBehaviour::Create(PlumoAnimatedSprite& sprite, eWrapMode mode) {
    using enum PlumoSpriteAnimationClip::eWrapMode;
    const std::string_view name = engine::NameOf(mode);
    switch (mode) {
    case ONCE: return std::make_shared<PlumoSpriteAnimationBehaviourPlayOnce>(sprite, name);
    case PING_PONG: return std::make_shared<PlumoSpriteAnimationBehaviourPingPong>(sprite, name, true);
    case PING_PONG_ONCE: return std::make_shared<PlumoSpriteAnimationBehaviourPingPong>(sprite, name, false);
    case SINGLE: return std::make_shared<PlumoSpriteAnimationBehaviourSingleFrame>(sprite, name);
    case LOOP: break;
    }
    // Also serves a value outside the enum, which then bears the name of LOOP.
    return std::make_shared<PlumoSpriteAnimationBehaviourPlayLoop>(sprite, engine::NameOf(LOOP));
}

// --- PlumoSpriteAnimationBehaviour

PlumoSpriteAnimationBehaviour::PlumoSpriteAnimationBehaviour(PlumoAnimatedSprite& sprite,
                                                             std::string_view name)
    : m_AnimatedSprite(&sprite)
    , m_BehaviourName(name) {}

int PlumoSpriteAnimationBehaviour::FrameCount() const {
    const PlumoSpriteAnimationClip* clip = m_CurrentClip.Get();
    return clip ? int(clip->m_ClipFrames.size()) : 0;
}

void PlumoSpriteAnimationBehaviour::Play(int frame, bool playInReverse) {
    ++m_PlayCount;
    m_CurrentClip = m_AnimatedSprite->CurrentClipRef();
    m_IsReversed = playInReverse;
    m_IsPaused = false;
    m_ClipTime = float(std::max(0, frame));
    // Nothing has been shown: the frame before the first one.
    const int first = FrameAt(std::max(0, frame));
    // SetFrame thus sees a change and passes just the first frame. With four frames, forward from
    // 0 starts at -1 and reverse from 3 starts at 4.
    m_PreviousFrame = GoesForward() ? first - 1 : first + 1;
    // A negative frame shows nothing yet; the first Update does.
    if (frame >= 0) SetFrame(first);
}

void PlumoSpriteAnimationBehaviour::Stop() {
    ++m_PlayCount;
    m_IsPaused = true;
    m_PreviousFrame = -1;
    m_CurrentClip = {};
}

void PlumoSpriteAnimationBehaviour::Update() {
    const PlumoSpriteAnimationClip* clip = m_CurrentClip.Get();
    if (m_IsPaused || !clip || clip->m_ClipFrames.empty()) return;
    const int play = m_PlayCount;
    // At 24 frames a second, 0.05 seconds add 1.2.
    m_ClipTime += engine::Clock::Delta() * clip->m_FPS;
    const Next next = GetNextFrame();
    // Both GetNextFrame and SetFrame can raise events, so the count is compared after each; a
    // stale result must not touch the new clip.
    if (play == m_PlayCount) SetFrame(next.Frame);
    if (play == m_PlayCount && next.IsCompleted) OnAnimationEnded();
}

void PlumoSpriteAnimationBehaviour::SetFrame(int nextFrame) {
    if (nextFrame == m_PreviousFrame) return;
    const int play = m_PlayCount, count = FrameCount(), previous = m_PreviousFrame;
    if (nextFrame < 0 || nextFrame >= count) throw engine::ArgumentOutOfRange("frame");
    const PlumoSpriteAnimationFrame& frame = m_CurrentClip.Get()->m_ClipFrames[nextFrame];
    // Stored before the events, so that a listener that sets a frame itself starts from the one
    // now shown.
    m_PreviousFrame = nextFrame;
    m_AnimatedSprite->SwitchCollectionAndSprite(frame.m_SpriteAtlas.Get(), frame.SpriteId());

    const int step = GoesForward() ? 1 : -1;
    // Walks from the old frame to the new one in playing direction, around the end if need be:
    // with four frames, 2 to 1 forward passes 3, 0 and 1. The picture has already changed when the
    // events come.
    for (int passed = previous; passed != nextFrame;) {
        passed = (passed + step + count) % count;
        const PlumoSpriteAnimationClip* clip = m_CurrentClip.Get();
        if (play != m_PlayCount || !clip) return; // a listener started another clip
        if (clip->m_ClipFrames[passed].m_TriggerEvent) m_AnimatedSprite->TriggerFrameEvent(passed);
    }
}

void PlumoSpriteAnimationBehaviour::SetClipTime(float time) {
    const int count = FrameCount();
    if (count == 0) return;
    m_ClipTime = time; // first: a listener may play another clip
    // The time is taken as a frame number directly, whatever the direction, and held within the
    // clip.
    SetFrame(int(std::clamp(time, 0.0f, float(count - 1))));
}

void PlumoSpriteAnimationBehaviour::OnAnimationEnded() {
    // Stops first, so that a clip started by a listener of the completion is not stopped again.
    Stop();
    m_AnimatedSprite->OnAnimationCompleted();
}

} // namespace Plumo
