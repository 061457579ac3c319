#pragma once
// Helps a child who does nothing: after so many seconds without a touch something pulses, and now and then a line is
// said. A touch ends the pulse and starts the wait anew; the end of the game stops it.
//
//     #include "media/vo_constants.h"
//     Reminder m_Reminder{{.Seconds = 7.5f, .Lines = Reminder::Line(VOConstants::STORY_HINT), .Every = 2}};
//
//     m_Reminder.m_OnRemind.Add(this, &Story::ChoosePiece);      void ChoosePiece() { m_Reminder.Pulse(AnyPiece()); }
//     m_Reminder.Start();                                        when the game begins
//     void OnFrame() { m_Reminder.Update(); }
//     m_Reminder.Touched();                                      a tap;  Touched(true) while a finger holds something
//     m_Reminder.Stop();
#include "core/time/timer.h"
#include "media/vo_info.h"

#include <span>

namespace Plumo {

class PulseHint;

class Reminder final : public engine::Object {
public:
    struct sRule {
        float Seconds;                       // without a touch, and from one reminder to the next
        std::span<const sVOLine> Lines = {}; // one of them is said, by turns
        int Every = 1, Which = 1;            // lines come with the Which-th of so many reminders
        bool Repeats = true;                 // otherwise it reminds once, until the next touch
        bool OncePerGame = false;            // no touch brings it back, only a new start
        bool HoldsWhilePaused = true;
    };
    static constexpr std::span<const sVOLine> Line(const sVOLine& line) { return {&line, 1}; }

    explicit Reminder(const sRule& rule);

    engine::Event<> m_OnRemind;  // before anything pulses: the moment to choose what does
    void Pulse(PulseHint* hint); // what pulses from the next reminder on; null for nothing
    // Says it now, and again with every reminder; it must stay, as the catalogue's do.
    void Say(const sVOLine& line);

    void Start();
    void Start(float seconds); // the first one sooner or later than the others
    void Touched(bool isHeld = false);
    void Stop();
    void Update();
    bool IsStarted() const { return m_IsStarted; } // waits, or would if no finger were busy

private:
    void Remind();
    void StopPulse();

    sRule m_Rule;
    Timer m_Timer;
    engine::Ref<PulseHint> m_Pulse;
    int m_Count = 0; // of reminders
    bool m_IsStarted = false;
};

} // namespace Plumo
