#pragma once
// The game-wide pause. Only Pause and Resume change it; the application going to the background does not.
//
// Code that stops during the pause reads IsPaused every frame, subscribes to Paused and Resumed, or derives from
// PausableBehaviour. Objects that aren't components hold a PausableComponent. Routines wait for a WaitIfPaused.
#include "core/patterns/singleton.h"
#include "engine/objects/routine.h"
#include "engine/objects/runtime_scoped.h"

#include <string>
#include <vector>

namespace Plumo {

class PausableComponent;

class PauseManager : public Singleton<PauseManager> {
public:
    inline static engine::RuntimeScoped<engine::Event<>> Paused;  // before the flag is set
    inline static engine::RuntimeScoped<engine::Event<>> Resumed; // after it is cleared

    bool IsPaused() const { return m_IsPaused; }
    void Pause();
    void Resume();

    // Called while the flag is set, in the order in which they registered.
    void RegisterListener(PausableComponent* pausable) { m_Listeners.push_back(pausable); }
    void UnregisterListener(PausableComponent* pausable);
    void ClearAll() { m_Listeners.clear(); }

private:
    bool m_IsPaused = false;
    std::vector<engine::Ref<PausableComponent>> m_Listeners;
};

// OnPaused and OnResumed are called while it is enabled.
class PausableBehaviour : public engine::Component {
public:
    void OnEnable() override;
    void OnDisable() override;

protected:
    virtual void OnPaused() = 0;
    virtual void OnResumed() = 0;
};

class IPausable {
public:
    virtual ~IPausable() = default;
    virtual void OnPause() = 0;
    virtual void OnResume() = 0;
};

// Listens on behalf of its owner, which holds it as a member.
class PausableComponent final : public engine::Object {
public:
    // Registers itself. An owner that is no IPausable throws ArgumentError.
    explicit PausableComponent(engine::Object* owner, std::string identifier = {});
    void Unregister();
    void PauseBegin();
    void PauseEnd();
    bool IsPaused() const { return m_isPaused; }
    const std::string& GetIdentifier() const { return m_identifier; }

private:
    engine::Ref<IPausable> m_PausableObj;
    bool m_isPaused = false;
    std::string m_identifier;
};

// A routine that lasts as long as the pause: start it, and wait for it.
class WaitIfPaused final : public engine::IRoutine {
public:
    explicit WaitIfPaused(bool waitForEndOfFrame = false)
        : m_WaitForEndOfFrame(waitForEndOfFrame) {}
    bool Step() override { return !PauseManager::IsInstanceNull() && PauseManager::Instance().IsPaused(); }
    engine::Wait Current() const override {
        return m_WaitForEndOfFrame ? engine::EndOfFrame() : engine::NextFrame();
    }
    void Reset() override {}

private:
    bool m_WaitForEndOfFrame;
};

} // namespace Plumo
