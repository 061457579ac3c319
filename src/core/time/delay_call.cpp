/*
 * Runs callbacks later from UpdateRunner's update, by frames or by time. One-frame calls pass
 * through lists: ByOneFrame queues them, the next InvokeDelayedCalls makes them due, and the one
 * after that calls them. Timed calls stay in one list of reusable slots, where TimedCallsUpdate
 * counts the seconds down and Fire calls what is due. Both updates subscribe when a call is added
 * and unsubscribe when they find nothing left. Callbacks may add or cancel calls meanwhile, which
 * decides much of the order here.
 */
#include "core/time/delay_call.h"

#include "core/texts/dorizuv.h"
#include "core/time/update_runner.h"
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/runtime.h"

#include <cstdlib>
#include <cxxabi.h>
#include <typeinfo>
#include <utility>
#include <vector>

namespace Plumo::DelayCall {

namespace {

// The type of a callback's owner, for the log: the owner may be gone when the call is due.
const std::type_info* OwnerType(const engine::Callback<>& callback) {
    // Type information lasts for the whole run, so the pointer stays valid after the owner is
    // gone. A callback without an owner gives null and is logged as a function.
    const engine::Object* owner = callback.Owner();
    return owner ? &typeid(*owner) : nullptr;
}

struct OneFrameCall {
    engine::Callback<> m_Callback;
    const std::type_info* OwnerType = nullptr;
};

// A complete record is a free slot for the next call, so that calls cost no memory once the list has grown.
struct TimeDelayedCall {
    float SecondsRemaining = 0;
    bool IsComplete = true;
    int ID = 0;
    std::string Tag;
    engine::Callback<> m_Callback;
};

constexpr size_t DEFAULT_QUEUE_SIZE = 5;

engine::RuntimeScoped<std::vector<TimeDelayedCall>> s_TimeDelayedCalls;
engine::RuntimeScoped<std::vector<OneFrameCall>>
    s_QueuedDelayedInvoke;                                        // added since the runner's last update
engine::RuntimeScoped<std::vector<OneFrameCall>> s_DelayedInvoke; // called in its next update
engine::RuntimeScoped<std::vector<OneFrameCall>> s_Running;       // being called; kept for its memory
engine::RuntimeScoped<bool> s_DelayedSubscribed, s_TimedCallsUpdateSubscribed;
engine::RuntimeScoped<uint16_t> s_NextID;

void LogDestroyed(const OneFrameCall& call, const char* reason) {
    std::string owner = "a function";
    if (call.OwnerType) {
        char* name = abi::__cxa_demangle(call.OwnerType->name(), nullptr, nullptr, nullptr);
        owner = name ? name : call.OwnerType->name();
        // The demangled name was allocated with malloc; it is null if demangling failed, which
        // free accepts.
        std::free(name);
    }
    Dorizuv::LogErrorFormat(Dorizuv::DEFAULT_TAG,
                            "{0}: the object of its delayed call has been destroyed ({1}). Pending requests "
                            "should be cancelled before cleaning up.",
                            owner, reason);
}

// An exception drops the rest of the batch.
void InvokeCallback(const std::vector<OneFrameCall>& batch) {
    // Declared outside the try block, so that the handler can name the call that failed.
    const OneFrameCall* current = nullptr;
    try {
        for (const OneFrameCall& call : batch) {
            current = &call;
            if (call.m_Callback.IsAlive())
                call.m_Callback();
            else
                LogDestroyed(call, "not called");
        }
    } catch (const engine::NullReference& error) {
        LogDestroyed(*current, error.what());
    } catch (const std::exception& error) {
        Dorizuv::LogException(error);
    }
}

void InvokeDelayedCalls() {
    if (!s_DelayedInvoke.empty()) {
        // s_Running is empty here, so the swap empties the due list. Callbacks add to the queue
        // and never to the list being walked.
        s_Running.swap(s_DelayedInvoke);
        InvokeCallback(s_Running);
        s_Running.clear();
    }
    // Calls that the callbacks have just added move up here too and run in the next update.
    s_DelayedInvoke.swap(s_QueuedDelayedInvoke);
    if (!s_DelayedInvoke.empty()) return;
    UpdateRunner::UpdateCallback.Remove(&InvokeDelayedCalls);
    s_DelayedSubscribed = false;
}

void Fire(size_t index) {
    // Works by index and ID, because a reference to the slot would dangle once the callback makes
    // the list grow. The slot isn't complete during the call, so a new call can't take it unless
    // the callback cancels itself: then the slot holds, say, ID 8 instead of 7 and stays pending.
    const int id = s_TimeDelayedCalls[index].ID;
    const engine::Callback<> callback = std::exchange(s_TimeDelayedCalls[index].m_Callback, nullptr);
    try {
        callback(); // may add calls: the list may move
    } catch (...) {
        engine::Log::Error("Unable to invoke delayed call '[Non-Debug Build]' as an exception was thrown");
        engine::Log::Exception("a delayed call");
    }
    // A callback that cancels itself frees the slot, which may hold another call by now.
    if (s_TimeDelayedCalls[index].ID == id) s_TimeDelayedCalls[index].IsComplete = true;
}

void Cancel(TimeDelayedCall& call) {
    call.IsComplete = true;
    call.m_Callback = nullptr;
}

void TimedCallsUpdate() {
    bool wasPending = false;
    // The loop includes calls that are added at the end while it runs.
    for (size_t i = 0; i < s_TimeDelayedCalls.size(); ++i) {
        TimeDelayedCall& call = s_TimeDelayedCalls[i];
        if (call.IsComplete) continue;
        // Set before the call is fired, so the unsubscribing waits for an update that finds no
        // pending call at all. A call that the last callback adds to an earlier slot is therefore
        // not forgotten.
        wasPending = true;
        // With updates of 0.02 seconds a delay of 0.05 goes to 0.03, 0.01 and -0.01, and fires in
        // the third.
        call.SecondsRemaining -= engine::Clock::Delta();
        if (call.SecondsRemaining <= 0) Fire(i);
    }
    if (wasPending) return;
    UpdateRunner::UpdateCallback.Remove(&TimedCallsUpdate);
    s_TimedCallsUpdateSubscribed = false;
}

} // namespace

void ByOneFrame(engine::Callback<> callback) {
    if (!callback) throw engine::ArgumentNull("callback");
    // Taken before the callback is moved into the list, because it has to be read from the
    // callback.
    const std::type_info* owner = OwnerType(callback);
    s_QueuedDelayedInvoke.push_back({std::move(callback), owner});
    if (!s_DelayedSubscribed) UpdateRunner::UpdateCallback.Add(&InvokeDelayedCalls);
    s_DelayedSubscribed = true;
}

int BySeconds(float seconds, engine::Callback<> callback, std::string tag) {
    if (!callback) throw engine::ArgumentNull("callback");
    // The 16-bit counter goes from 65535 to 0, which is skipped, so no call has the ID 0. IDs
    // repeat after 65535 calls.
    if (++s_NextID == 0) s_NextID = 1;
    TimeDelayedCall call{seconds, false, s_NextID, std::move(tag), std::move(callback)};

    size_t slot = 0;
    while (slot < s_TimeDelayedCalls.size() && !s_TimeDelayedCalls[slot].IsComplete) ++slot;
    if (slot < s_TimeDelayedCalls.size()) {
        s_TimeDelayedCalls[slot] = std::move(call);
    } else {
        if (s_TimeDelayedCalls.empty()) s_TimeDelayedCalls.reserve(DEFAULT_QUEUE_SIZE);
        s_TimeDelayedCalls.push_back(std::move(call));
    }

    if (!s_TimedCallsUpdateSubscribed) UpdateRunner::UpdateCallback.Add(&TimedCallsUpdate);
    s_TimedCallsUpdateSubscribed = true;
    return s_NextID;
}

bool CancelWithID(int callID) {
    for (TimeDelayedCall& call : s_TimeDelayedCalls) {
        // A completed record keeps its old ID and tag until it is reused, so it has to be left
        // out.
        if (call.IsComplete || call.ID != callID) continue;
        Cancel(call);
        return true;
    }
    return false;
}

bool CancelWithTag(std::string_view callTag) {
    // An empty tag would otherwise match every pending call that has none.
    if (callTag.empty()) return false;
    bool wasPending = false;
    for (TimeDelayedCall& call : s_TimeDelayedCalls) {
        if (call.IsComplete || call.Tag != callTag) continue;
        Cancel(call);
        wasPending = true;
    }
    return wasPending;
}

} // namespace Plumo::DelayCall
