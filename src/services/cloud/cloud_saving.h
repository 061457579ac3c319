#pragma once
// Mirrors listed values (resource "CloudSaving/CloudSaveKeys") to the maker's account service, so that a new device of a
// family goes on where the old one was. The save manager tells of every value that it saves; changed ones travel in batches.
//
// What must hold, whatever fails on the way:
// - The service ends with the last values. A key is marked as unsent from its change until the service has confirmed it,
//   and what is marked goes out again at the next start. One update of a table is under way at a time, so none overtakes.
// - Nothing is taken back. The first read of an installation fills in what this device lacks, and the service learns what it
//   lacks itself; a change made here that waits to be sent stands against it, and so does any value against an empty one.
// - A server in trouble is left alone: after a few tries, or at once when it says so, until the next start.
//
// Nothing happens before the configuration "CloudSaving" has come from the data server in this run.
#include "core/time/timer.h"
#include "engine/objects/per_run.h"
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

// Why a login fails is of interest to developers only.
struct CloudSavingLogger {
    bool DisplayLogs = false;
    void Log(std::string_view message) const;
};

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

class CloudSaving final : public engine::Object, public ICloudSaving {
public:
    static constexpr const char* SAVE_KEYS_PATH = "CloudSaving/CloudSaveKeys";
    // Saved values of the service's own. The first read has occurred, or is not wanted any more:
    static constexpr const char* READ_HAS_OCCURRED_SAVE_KEY = "CloudSaveReadHasOccurred";
    static constexpr const char* FORCE_SYNC_REQUESTED_SAVE_KEY = "CloudSavingForceSyncRequested";
    // The next read keeps what is here:
    static constexpr const char* SEND_LOCAL_DATA_ON_LAUNCH_KEY = "SendLocalCloudDataOnLaunch";
    static constexpr const char* WILDCARD_KEYS_SAVE_KEY = "com.plumo.saving.cloud.WildcardKeys";
    static constexpr const char* IS_SENT_KEY_SUFFIX = "IsSent"; // behind a key's name; never saved is true
    // Only read: lets a device without a public id ask for one.
    static constexpr const char* CLOUD_SAVING_ACTIVE_SAVE_KEY = "com.plumo.saving.cloud.CloudSavingActive";

    inline static engine::PerRun<ReadCompleteEvent> ReadComplete;
    static bool IsReadComplete();

    explicit CloudSaving(std::string url); // of the account service, unless the configuration names another
    bool Initialize();                     // once; false without the list of keys

    void Save(const std::string& key, int32_t value, bool isEncrypted) override;
    void Save(const std::string& key, float value, bool isEncrypted) override;
    void Save(const std::string& key, const std::string& value, bool isEncrypted) override;
    void ValidateUser(engine::Callback<bool> onComplete) override;
    bool IsReading() const { return m_ReadingData; }

    CloudSavingLogger Logger;

    // Sends every value that this device has; or only those that the service holds too, in their place.
    void ForceSyncLocalData(bool sendExistingRemoteData);

private:
    using KeyValue = TableKey::KeyValue;
    struct Retry {
        Plumo::Timer Wait;
        float AttemptTime = 0;
        bool Start(); // each time 5 s later; false after those of a minute
    };
    enum class eCure { CONNECTION, RETRY, NEXT_LAUNCH };

    void OnConfigurationUpdated(PlumoStudios::Configurations::DynamicConfiguration& configuration);
    void OnInternetReachabilityChanged(bool isReachable);
    void TimerUpdate();
    eCure Judge(const CloudRequestError& error, const char* location);

    void RefreshKeys();
    void LoadWildcardKeys();
    KeyValue* Declare(TableKey& table, const std::string& key);
    TableKey* Declared(const std::string& tableName);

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
    void TakeValue(TableKey& table, const KeyValue& answer);
    void SyncTable(const std::string& tableName, const TableKey* reply);
    void QueueOwn(const std::string& tableName, const std::function<bool(const std::string& key)>& isWanted);

    std::string m_Url;
    std::shared_ptr<CloudConfiguration> m_Configuration;
    bool m_ConfigurationFileReceived = false;

    std::vector<TableKey> m_CloudKeys; // with the values that the service has, or is just given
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
