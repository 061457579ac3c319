#pragma once
// Mirrors listed values (resource "CloudSaving/CloudSaveKeys") to the maker's account service, so that a family can
// go on playing on a new device. The save manager reports every value that it saves; changed ones are sent in
// batches.
//
// What must hold, whatever request fails:
// - The service ends up with the latest values. A changed key stays marked as unsent until the service has confirmed
//   it, and marked keys are sent again at the next start. Each table has at most one update in flight, so an older
//   one can't overwrite a newer one.
// - No progress is lost. The first read of an installation saves the service's values here, and sends those that the
//   service lacks. A local change that still waits to be sent wins over the service's value; a secure value wins over
//   an empty one.
// - A failing server isn't flooded with requests. They stop until the next start after a few tries, or at once when
//   the server reports an error of its own (HTTP 5xx).
//
// Nothing is sent or read before the configuration "CloudSaving" has come from the data server in this run.
#include "core/time/timer.h"
#include "engine/objects/runtime_scoped.h"
#include "services/cloud/change_queue.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace PlumoStudios::Configurations {
class DynamicConfiguration;
}

namespace com::plumo::saving::cloud {

class CloudConfiguration;
struct CloudRequestError;

// Logs why a login failed, if a developer has switched that on.
struct CloudSavingLogger {
    bool DisplayLogs = false;
    void Log(std::string_view message) const;
};

class ICloudSaving {
public:
    virtual ~ICloudSaving() = default;
    // Called for each value that was just saved. They don't block.
    virtual void Save(const std::string& key, int32_t value, bool isEncrypted) = 0;
    virtual void Save(const std::string& key, float value, bool isEncrypted) = 0;
    virtual void Save(const std::string& key, const std::string& value, bool isEncrypted) = 0;
    // Calls back with whether the account service knows the user; at once when that is known already.
    virtual void ValidateUser(engine::Callback<bool> onComplete) = 0;
};

// Raised when this installation's first read from the account service has ended, once a run at most. Handlers that
// are added later are called at once.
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

class CloudSaving final : public engine::Object, public ICloudSaving {
public:
    static constexpr const char* SAVE_KEYS_PATH = "CloudSaving/CloudSaveKeys";
    // Keys under which cloud saving keeps its own state. The first read has occurred, or was cancelled:
    static constexpr const char* READ_HAS_OCCURRED_SAVE_KEY = "CloudSaveReadHasOccurred";
    static constexpr const char* FORCE_SYNC_REQUESTED_SAVE_KEY = "CloudSavingForceSyncRequested";
    // The next read doesn't overwrite local values:
    static constexpr const char* SEND_LOCAL_DATA_ON_LAUNCH_KEY = "SendLocalCloudDataOnLaunch";
    static constexpr const char* WILDCARD_KEYS_SAVE_KEY = "com.plumo.saving.cloud.WildcardKeys";
    static constexpr const char* IS_SENT_KEY_SUFFIX = "IsSent"; // appended to a key; true if missing
    // Never written here. Allows a device without a public id to request one.
    static constexpr const char* CLOUD_SAVING_ACTIVE_SAVE_KEY = "com.plumo.saving.cloud.CloudSavingActive";

    inline static engine::RuntimeScoped<ReadCompleteEvent> ReadComplete;
    static bool IsReadComplete();

    explicit CloudSaving(std::string url); // of the account service, unless the configuration names another
    bool Initialize();                     // once; false without the list of keys

    void Save(const std::string& key, int32_t value, bool isEncrypted) override;
    void Save(const std::string& key, float value, bool isEncrypted) override;
    void Save(const std::string& key, const std::string& value, bool isEncrypted) override;
    void ValidateUser(engine::Callback<bool> onComplete) override;
    bool IsReading() const { return m_ReadingData; }

    CloudSavingLogger Logger;

    // Overwrites the service's values with this device's: all of them, or only those that the service already has.
    void ForceSyncLocalData(bool sendExistingRemoteData);

private:
    using KeyValue = TableKey::KeyValue;
    struct Retry {
        Plumo::Timer Wait;
        float AttemptTime = 0;
        bool Start(); // waits 5 s longer each time; false once the wait was a minute long
    };
    enum class eRetryPolicy { WHEN_ONLINE, RETRY, NEXT_LAUNCH };

    void OnConfigurationUpdated(PlumoStudios::Configurations::DynamicConfiguration& configuration);
    void OnInternetReachabilityChanged(bool isReachable);
    void TimerUpdate();
    eRetryPolicy ClassifyError(const CloudRequestError& error, const char* location);

    void RefreshKeys();
    void LoadWildcardKeys();
    KeyValue* FindOrCreateEntry(TableKey& table, const std::string& key);
    TableKey* FindTable(const std::string& tableName);

    void Queue(const std::string& tableName, const KeyValue& entry, const std::string& value);
    void SendIfFull();
    void SendChangedValues();
    void OnUpdated(const TableKey& reply);
    void OnUpdateError(const std::string& tableName, const CloudRequestError& error);

    bool CanValidate() const;
    void Validate();
    void OnValidated(const std::string& id);
    void OnValidationError(const CloudRequestError& error);
    void EndValidation(bool isKnown);

    void ReadCloudData();
    void OnRead(const TableKey& reply);
    void OnReadError(const CloudRequestError& error);
    void ApplyRemoteValue(TableKey& table, const KeyValue& remote);
    void SyncTable(const std::string& tableName, const TableKey* reply);
    void QueueLocalValues(const std::string& tableName,
                          const std::function<bool(const std::string& key)>& isWanted);

    std::string m_Url;
    std::shared_ptr<CloudConfiguration> m_Configuration;
    bool m_ConfigurationFileReceived = false;

    std::vector<TableKey> m_CloudKeys; // with the values last read from the service or sent to it
    ChangeQueue m_Changes;
    int m_FailedUpdates = 0;
    Plumo::Timer m_BatchTimer;

    bool m_ValidationInProgress = false, m_UserIsValidated = false, m_IsRefused = false;
    engine::Event<bool> m_OnValidated;
    Retry m_ValidationRetry;

    bool m_ReadingData = false, m_IsReadGivenUp = false;
    size_t m_TableToRead = 0;
    Retry m_ReadRetry;
};

} // namespace com::plumo::saving::cloud
