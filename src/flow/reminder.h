#pragma once
// Gives hints to a child who does nothing: after some seconds without a touch an object pulses, and with some of these
// reminders a voice line is played. A touch ends the pulse and restarts the timer. Call Stop when the game ends.
// Which hint is shown, each activity decides in its handler of m_OnRemind.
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
        std::span<const sVOLine> Lines = {}; // voice lines, of which one is played, in shuffled order
        int Every = 1, First = 1;            // {.Every = 3, .First = 2}: a line with reminder 2, 5, 8, ...
        bool Repeats = true;                 // otherwise it reminds once, until the next touch
        bool OncePerGame = false;            // a touch doesn't restart it, only Start does
        bool PausesWithGame = true;
    };
    static constexpr std::span<const sVOLine> Line(const sVOLine& line) { return {&line, 1}; }

    explicit Reminder(const sRule& rule);

    engine::Event<> m_OnRemind;  // at each reminder, before the pulse: choose its object here by Pulse
    void Pulse(PulseHint* hint); // what pulses from the next reminder on; null for nothing
    // Plays the line now and with every reminder. It is kept by reference: pass one of VOConstants.
    void Say(const sVOLine& line);

    void Start();
    void Start(float seconds); // with another time until the first reminder
    void Touched(bool isHeld = false);
    void Stop();
    void Update();
    bool IsStarted() const { return m_IsStarted; } // also while a held finger stops the timer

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
