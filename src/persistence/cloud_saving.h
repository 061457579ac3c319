#pragma once
// Where the save manager and others meet the service that keeps values with the maker's account service. The
// service registers itself as ICloudSaving; until then nobody is told anything, and all goes on without it.
#include "engine/objects/event.h"
#include "engine/objects/per_run.h"

#include <cstdint>
#include <string>

namespace com::plumo::saving::cloud {

class ICloudSaving {
public:
    virtual ~ICloudSaving() = default;
    // A value that was just saved. Each returns at once.
    virtual void Save(const std::string& key, int32_t value, bool isEncrypted) = 0;
    virtual void Save(const std::string& key, float value, bool isEncrypted) = 0;
    virtual void Save(const std::string& key, const std::string& value, bool isEncrypted) = 0;
    // Tells whether the account service knows the user; at once when that is settled.
    virtual void ValidateUser(engine::Callback<bool> onComplete) = 0;
};

// The end of this installation's first read from the account service, once a run at most. Whoever comes later
// is called at once.
class ReadCompleteEvent {
public:
    void Add(engine::Callback<> handler);
    void Remove(const engine::Callback<>& handler) { m_Handlers.Remove(handler); }
    template <class Owner, class Method> void Add(Owner* owner, Method method) {
        Add(engine::Callback<>(owner, method));
    }
    template <class Owner, class Method> void Remove(Owner* owner, Method method) {
        Remove(engine::Callback<>(owner, method));
    }
    void operator()(); // by the service

private:
    engine::Event<> m_Handlers;
};

class CloudSaving {
public:
    static constexpr const char* READ_HAS_OCCURRED_SAVE_KEY = "CloudSaveReadHasOccurred";
    inline static engine::PerRun<ReadCompleteEvent> ReadComplete;
    static bool IsReadComplete();
};

} // namespace com::plumo::saving::cloud
