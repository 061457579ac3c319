#pragma once
// The game-wide pause. Only Pause and Resume change it; the application going to the background does not.
//
// Code holds while paused by reading IsPaused every frame, by subscribing to Paused and Resumed, by deriving
// from PausableBehaviour, or by registering a PausableComponent.
#include "core/patterns/singleton.h"

#include <string>
#include <vector>

namespace Plumo {

class IPausable {
public:
    virtual ~IPausable() = default;
    virtual void OnPause() = 0;
    virtual void OnResume() = 0;
};

// Listens on behalf of an owner, which holds it as a member.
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

class PauseManager : public Singleton<PauseManager> {
public:
    static engine::Event<> Paused;  // before the flag is set
    static engine::Event<> Resumed; // after it is cleared

    bool IsPaused() const { return m_IsPaused; }
    void Pause();
    void Resume();

    void RegisterListener(PausableComponent* pausable);
    void UnregisterListener(PausableComponent* pausable);
    void ClearAll() { m_Listeners.clear(); }
    void Clear() override;

private:
    bool m_IsPaused = false;
    std::vector<engine::Ref<PausableComponent>> m_Listeners;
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

// Holds a routine while the game is paused:
//
//     const auto pause = StartRoutine(std::make_shared<WaitIfPaused>());
//     co_await pause;
class WaitIfPaused final : public engine::IRoutine {
public:
    explicit WaitIfPaused(bool waitForEndOfFrame = false)
        : m_WaitForEndOfFrame(waitForEndOfFrame) {}
    bool Step() override;
    engine::Wait Current() const override {
        return m_WaitForEndOfFrame ? engine::EndOfFrame() : engine::NextFrame();
    }
    void Reset() override {}

private:
    bool m_WaitForEndOfFrame;
};

} // namespace Plumo
