#pragma once
// The game-wide pause. Only Pause and Resume change it; the application going to the background does not.
//
// Code holds while paused by reading IsPaused every frame, by subscribing to Paused and Resumed, or by deriving
// from PausableBehaviour.
#include "core/patterns/singleton.h"
#include "engine/objects/per_run.h"

namespace Plumo {

class PauseManager : public Singleton<PauseManager> {
public:
    inline static engine::PerRun<engine::Event<>> Paused;  // before the flag is set
    inline static engine::PerRun<engine::Event<>> Resumed; // after it is cleared

    bool IsPaused() const { return m_IsPaused; }
    void Pause();
    void Resume();

private:
    bool m_IsPaused = false;
};

// Is told of pause and resume while it is enabled.
class PausableBehaviour : public engine::Component {
public:
    void OnEnable() override;
    void OnDisable() override;

protected:
    virtual void OnPaused() = 0;
    virtual void OnResumed() = 0;
};

} // namespace Plumo
