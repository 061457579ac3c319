#pragma once
// A countdown that its owner advances once a frame:
//
//     Timer m_HintTimer{5};
//     m_HintTimer.m_OnDone.Add(this, &Door::ShowHint);   m_HintTimer.Start();
//     void Door::OnFrame() { m_HintTimer.Update(); }
//
// It runs once; a callback may start it again.
#include "engine/objects/event.h"

namespace Plumo {

class Timer : public engine::Object {
public:
    explicit Timer(float time = 0, bool useUnscaledTime = false);

    engine::Event<> m_OnUpdate;          // each frame on which it advanced and isn't done
    engine::Event<> m_OnDone;            // when a run finishes
    engine::Event<Timer&> m_OnTimerDone; // after m_OnDone, for handlers of several timers

    void Start();
    void Start(float time);
    void Restart() { Start(); }
    void Stop(); // leaves the pause as it is
    void Pause() { m_IsPaused = true; }
    void Resume(); // starts one that isn't running
    void Reset();  // stops it and ends its pause
    void Update();

    bool IsStarted() const { return m_IsStarted; }
    bool IsPaused() const { return m_IsPaused; }
    bool IsDone() const { return m_IsDone; }
    float TimeLeft() const { return m_TimeLeft; }
    float TimeSpent() const { return m_StartTime - m_TimeLeft; }
    float DoneTimeOver() const { return m_DoneTimeOver; } // by how much the last frame of a run overshot
    float Ratio() const;                                  // progress, 0 to 1
    float StartTime() const { return m_StartTime; }
    void SetStartTime(float time) { m_StartTime = time; } // for the next start
    virtual float DeltaTime() const;

    // Whether it stops while the game is paused.
    bool IsHandlingPauseManager() const { return m_IsHandlingPauseManager; }
    void SetHandlingPauseManager(bool handling) { m_IsHandlingPauseManager = handling; }

protected:
    float m_StartTime;
    float m_TimeLeft;
    float m_DoneTimeOver = 0;
    bool m_IsStarted = false, m_IsPaused = false, m_IsDone = false;
    bool m_UseUnscaledTime;
    bool m_IsHandlingPauseManager = false;
};

} // namespace Plumo
