#pragma once
// The notes and the clef on the stave. A note wakes up, waits for a tap and falls asleep; its observers are notified of the
// first tap only.
#include "core/patterns/observer.h"
#include "presentation/touch/touch_components.h"

#include <memory>

namespace Plumo {

class MusicNote final : public Subject, public ITouchable {
public:
    static constexpr float HINT_INACTIVITY_DELAY = 3;

    static void Describe(engine::Type<MusicNote>& type);
    bool IsPressed() const { return m_AlreadyPressed; }
    void InitializeHint();
    void PlayIdle() { Play("NoteIdle"); } // called by events in its clips
    void PlayPushIdle() { Play("NotePushIdle"); }

    bool OnTouchBegan(const TouchEvent& evt) override;
    void OnStart() override;

private:
    void Play(const char* clip);

    TouchHandler::Priority m_TouchPriority = TouchHandler::Priority::Medium;
    std::unique_ptr<TouchableComponent> m_TouchableComponent;
    bool m_AlreadyPressed = false;
};

class TrebleClef final : public engine::Component {
public:
    static void Describe(engine::Type<TrebleClef>& type);
    void PlayIdle() { Play("NoteIdle"); }
    void PlayPush() { Play("NotePush"); }
    void PlayPushIdle() { Play("NotePushIdle"); }
    void OnStart() override { Play("NoteAppear"); }

private:
    void Play(const char* clip);
};

} // namespace Plumo
