/*
 * Mirrors listed saved values to an account service. Initialize loads the keys and queues what an
 * earlier run left unsent; the arrival of the configuration starts the timers and the login. After
 * the login comes either the first read, one table after another, or a sync of local values, and
 * the queued changes go out in batches. m_CloudKeys holds the value last loaded, sent or received
 * for a key, while a newer one waits in m_Changes. Timers and the return of the internet take up
 * the steps that are unfinished.
 */
#include "services/cloud/cloud_saving.h"

#include "core/texts/dorizuv.h"
#include "core/texts/table_reader.h"
#include "core/time/update_runner.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "platform/internet_reachability.h"
#include "services/cloud/cloud_configuration.h"
#include "services/cloud/cloud_request.h"
#include "services/saving/persistent_data.h"
#include "services/saving/save_manager.h"
#include "services/telemetry/plumo_telemetry.h"

#include <algorithm>
#include <utility>

namespace com::plumo::saving::cloud {

using engine::Value;
using ::Plumo::Dorizuv;
using ::Plumo::PlumoInternetReachability;
using ::Plumo::SaveManager;
using ::Plumo::Split;
using PlumoStudios::Telemetry::PlumoTelemetry;

namespace {

constexpr const char* TAG = "CloudSaving";
constexpr float TIME_BETWEEN_REQUEST_ATTEMPTS = 5, MAX_REQUEST_ATTEMPT_TIME = 60;
constexpr int MAX_FAILED_UPDATES = 12;                 // in a row
constexpr size_t MAX_ID_LENGTH = 128, MAX_KEYS = 1000; // of a table, however many a pattern matches

SaveManager& Saved() { return SaveManager::Instance(); }
bool IsReachable() { return PlumoInternetReachability::Instance().IsInternetReachable(); }
bool HasValue(const std::string& key) { return !Saved().Find(key).IsNull(); }
bool IsDefault(const std::string& value) { return value.empty() || value == "0"; }

// What is saved on this device, or the default of the entry's type.
std::string SavedValue(const TableKey::KeyValue& entry) {
    switch (entry.Type) {
    case TableKey::eType::INT: return std::to_string(Saved().Load(entry.KeyName, 0));
    case TableKey::eType::FLOAT: return Plumo::Format("{0}", Saved().Load(entry.KeyName, 0.0f));
    case TableKey::eType::STRING: return Saved().Load(entry.KeyName, "");
    case TableKey::eType::UNKNOWN: break;
    }
    return entry.Value;
}

// An id has no spaces or markup: a captive portal's page isn't taken for one.
bool IsId(const std::string& text) {
    // An empty text passes, because all_of is true for no characters; OnValidated depends on that
    // to see a refusal.
    return text.size() <= MAX_ID_LENGTH && std::ranges::all_of(text, [](unsigned char c) {
               return std::isalnum(c) || std::string_view("-_.:@=+/").find(char(c)) != std::string_view::npos;
           });
}

} // namespace

// Saved as a secure key, like the stars. On a new device without the save file both are missing, so the stars are
// read again.
bool CloudSaving::IsReadComplete() {
    Saved().AddEncryptedKey(READ_HAS_OCCURRED_SAVE_KEY);
    return Saved().Load(READ_HAS_OCCURRED_SAVE_KEY, false);
}

void ReadCompleteEvent::Add(engine::Callback<> handler) {
    if (!engine::Runtime::IsRunning()) return;
    // Completion is saved, so a handler added in a later run, or late in this one, is called at
    // once instead of waiting for an event that has passed.
    if (CloudSaving::IsReadComplete())
        handler();
    else
        m_Handlers.Add(std::move(handler));
}

// The list is emptied before the handlers run, so each runs once, and one that adds another
// handler doesn't change the list being called.
void ReadCompleteEvent::operator()() { std::exchange(m_Handlers, {})(); }

void CloudSavingLogger::Log(std::string_view message) const {
    if (DisplayLogs) Dorizuv::Log(TAG, message);
}

// --- Start

CloudSaving::CloudSaving(std::string url)
    : m_Url(std::move(url)) {
    // Sending comes first, then the restart, which makes this timer repeat. The two retry timers
    // have no restart here: Retry::Start sets each wait.
    m_BatchTimer.m_OnDone.Add(this, &CloudSaving::SendChangedValues);
    m_BatchTimer.m_OnDone.Add(&m_BatchTimer, &Plumo::Timer::Restart);
    m_ValidationRetry.Wait.m_OnDone.Add(this, &CloudSaving::Validate);
    m_ReadRetry.Wait.m_OnDone.Add(this, &CloudSaving::ReadCloudData);
}

bool CloudSaving::Initialize() {
    const auto* keys = engine::Resources::LoadAsset<CloudKeys>(SAVE_KEYS_PATH);
    if (!keys) {
        Dorizuv::LogErrorFormat(TAG,
                                "Unable to locate the CloudKeys which should be in the resources folder: {0}",
                                SAVE_KEYS_PATH);
        return false;
    }
    m_CloudKeys = keys->Keys();
    for (const ICloudKey& key : keys->ICloudKeys()) Saved().AddCloudKey(key.m_KeyName, key.m_IsEncrypted);
    PersistentData::LoadData({this, [] {}});
    // Before RefreshKeys, so that keys that a wildcard matched in earlier runs also get their
    // saved values and their unsent changes back.
    LoadWildcardKeys();
    RefreshKeys();
    PlumoInternetReachability::Instance().RegisterCallback(this, &CloudSaving::OnInternetReachabilityChanged);
    m_Configuration = PlumoStudios::Configurations::DynamicConfiguration::Create<CloudConfiguration>();
    m_Configuration->SetDefaultUrl(m_Url);
    m_Configuration->ServerResponseReceived.Add(this, &CloudSaving::OnConfigurationUpdated);
    m_Configuration->Load();
    return true;
}

void CloudSaving::RefreshKeys() {
    for (TableKey& table : m_CloudKeys) {
        for (KeyValue& entry : table.SaveKeys) {
            if (entry.IsWildcard) continue;
            const std::string& key = entry.KeyName;
            // A secure key has to be registered before its value is loaded below.
            if (entry.IsEncrypted && !Saved().ContainsEncryptedKey(key)) Saved().AddEncryptedKey(key);
            entry.Undeclared = !Saved().ContainsKey(key);
            entry.Value = SavedValue(entry);
            // A key without a mark counts as sent, so this queues just the keys whose last change
            // wasn't confirmed. Those without a saved value are left out, because there is only a
            // default to send.
            if (Saved().Load(key + IS_SENT_KEY_SUFFIX, true) || !HasValue(key)) continue;
            entry.ForceSend = true;
            Queue(table.TableName, entry, entry.Value);
        }
    }
}

void CloudSaving::OnConfigurationUpdated(PlumoStudios::Configurations::DynamicConfiguration&) {
    m_Configuration->ServerResponseReceived.Remove(this, &CloudSaving::OnConfigurationUpdated);
    m_ConfigurationFileReceived = true;
    // When cloud saving is switched off, neither timers nor login start. Changes are still queued
    // and marked as unsent, so a later run with cloud saving on can send them.
    if (!m_Configuration->Enabled() || m_Configuration->TargetUrl().empty()) return;
    if (PersistentData::PublicId().empty() && !Saved().Load(CLOUD_SAVING_ACTIVE_SAVE_KEY, false))
        Dorizuv::LogFormat(TAG,
                           "-CloudSaving- This device has no account and asks for none: no override of the "
                           "configuration \"SaveManager\" sets \"{0}\".",
                           CLOUD_SAVING_ACTIVE_SAVE_KEY);
    m_BatchTimer.Start(m_Configuration->BatchTime());
    Plumo::UpdateRunner::UpdateCallback.Replace(this, &CloudSaving::TimerUpdate);
    Validate();
}

void CloudSaving::TimerUpdate() {
    m_BatchTimer.Update();
    m_ValidationRetry.Wait.Update();
    m_ReadRetry.Wait.Update();
}

void CloudSaving::OnInternetReachabilityChanged(bool isReachable) {
    if (!isReachable) return;
    // Resumes at the first unfinished step: login, then the first read, then sending. A read that
    // was given up in this run isn't tried again.
    if (!m_UserIsValidated)
        Validate();
    else if (!IsReadComplete() && !m_IsReadGivenUp)
        ReadCloudData();
    else
        SendChangedValues();
}

// --- Errors and retries

bool CloudSaving::Retry::Start() {
    // Starting from 0, the waits are 5, 10, 15 and so on up to 60 seconds: twelve retries with 390
    // seconds of waiting, then false.
    if (AttemptTime >= MAX_REQUEST_ATTEMPT_TIME) return false;
    AttemptTime += TIME_BETWEEN_REQUEST_ATTEMPTS;
    Wait.Start(AttemptTime);
    return true;
}

// Sorts a failure into trying again soon, once online, or at the next start. A 404, or a network
// error while the internet is reachable, is retried; a 503 waits for the next start; a 413 is
// retried for an update but not for a read, which would ask for the same table again. Network
// errors are checked first, because they come without a response.
CloudSaving::eRetryPolicy CloudSaving::ClassifyError(const CloudRequestError& error, const char* location) {
    const int status = error.ResponseCode;
    if (error.IsNetworkError) return IsReachable() ? eRetryPolicy::RETRY : eRetryPolicy::WHEN_ONLINE;
    if (!error.IsHttpError || status >= 600) return eRetryPolicy::NEXT_LAUNCH;
    const bool isTooLarge = status == 413 || status == 414 || status == 431;
    if (status < 500 && !isTooLarge) return eRetryPolicy::RETRY;
    PlumoTelemetry::LogEvent("CloudSavingHttpError",
                             {{"http_error_code", std::to_string(status)}, {"location", location}});
    if (isTooLarge) {
        Dorizuv::LogErrorFormat(
            TAG, "-CloudSaving- Error in {0}. URI/Payload too long/large. Error code: {1}", location, status);
        return location == std::string_view("read") ? eRetryPolicy::NEXT_LAUNCH : eRetryPolicy::RETRY;
    }
    // Makes the local values win in a later first read: ApplyRemoteValue checks this flag, and
    // ReadCloudData clears it after the last table.
    Saved().Save(SEND_LOCAL_DATA_ON_LAUNCH_KEY, true);
    return eRetryPolicy::NEXT_LAUNCH;
}

// --- Wildcards. The keys that matched one are saved as "Table*Key~Key|Table*Key".

TableKey* CloudSaving::FindTable(const std::string& tableName) {
    const auto found = std::ranges::find(m_CloudKeys, tableName, &TableKey::TableName);
    return found == m_CloudKeys.end() ? nullptr : &*found;
}

void CloudSaving::LoadWildcardKeys() {
    const std::string all = Saved().Load(WILDCARD_KEYS_SAVE_KEY, "");
    for (const std::string_view entry : Split(all, "|")) {
        const std::vector<std::string_view> parts = Split(entry, "*");
        // With "Stars*Level1~Level2|Settings*Music", Level1 and Level2 go to the table Stars and
        // Music goes to Settings. An entry whose table isn't in the asset is skipped.
        TableKey* table = parts.size() == 2 ? FindTable(std::string(parts[0])) : nullptr;
        if (!table) continue;
        for (const std::string_view key : Split(parts[1], "~")) FindOrCreateEntry(*table, std::string(key));
    }
}

// The table's entry for a key. If a wildcard matches the key, its entry is created. Null for a key that isn't
// mirrored.
TableKey::KeyValue* CloudSaving::FindOrCreateEntry(TableKey& table, const std::string& key) {
    if (KeyValue* entry = table.GetKeyValue(key); entry && !entry->IsWildcard) return entry;
    const KeyValue* pattern = table.GetWildcardKeyValue(key);
    // Marks are saved under the key plus the suffix, so a broad wildcard would otherwise mirror
    // the marks and give them marks in turn. The three characters separate the parts of the saved
    // list, so a key that contains one couldn't be read back.
    if (!pattern || table.SaveKeys.size() >= MAX_KEYS || key.ends_with(IS_SENT_KEY_SUFFIX) ||
        key.find_first_of("|*~") != key.npos)
        return nullptr;
    // Copied before push_back, which can move the entries and leave `pattern` dangling. The new
    // entry takes over the pattern's type, encryption and other settings.
    KeyValue entry = *pattern;
    entry.KeyName = key;
    entry.Value = SavedValue(entry);
    entry.IsWildcard = entry.ForceSend = false;
    entry.Undeclared = true;
    table.SaveKeys.push_back(std::move(entry));

    const std::string all = Saved().Load(WILDCARD_KEYS_SAVE_KEY, "");
    // Splits the saved list into this table's part and the rest. Adding Level2 to Stars when
    // "Settings*Music|Stars*Level1" is saved gives known = "Settings*Music|" and own =
    // "Stars*Level1~", so "Settings*Music|Stars*Level1~Level2" is written.
    std::string known, own = table.TableName + "*";
    for (const std::string_view other : Split(all, "|")) {
        if (other.starts_with(own))
            own = std::string(other) + "~";
        else
            known.append(other) += "|";
    }
    // The separators on both sides keep Level1 from matching inside Level10. A key that is already
    // listed, as when LoadWildcardKeys runs, isn't written again.
    if (("~" + own.substr(table.TableName.size() + 1)).find("~" + key + "~") == own.npos)
        Saved().Save(WILDCARD_KEYS_SAVE_KEY, known + own + key);
    return table.GetKeyValue(key);
}

// --- Changes

void CloudSaving::Save(const std::string& key, int32_t value, bool isEncrypted) {
    Save(key, std::to_string(value), isEncrypted);
}
void CloudSaving::Save(const std::string& key, float value, bool isEncrypted) {
    Save(key, Plumo::Format("{0}", value), isEncrypted);
}
// The caller's encryption flag is ignored; the entry's own setting decides. The key belongs to the
// first table that lists or matches it, and the search ends there.
void CloudSaving::Save(const std::string& key, const std::string& value, bool) {
    for (TableKey& table : m_CloudKeys) {
        KeyValue* entry = FindOrCreateEntry(table, key);
        if (!entry) continue;
        // The entry keeps the last sent or received value while a change waits. A key that goes
        // from 3 to 4 and back to 3 before a batch therefore has nothing left to send.
        if (!entry->IsDifferent(value)) return m_Changes.RemovePending(table.TableName, key);
        Queue(table.TableName, *entry, value);
        return SendIfFull();
    }
}

void CloudSaving::Queue(const std::string& tableName, const KeyValue& entry, const std::string& value) {
    // True for a change made before the login and before the first read, if the entry asks for it:
    // the local data then take precedence.
    const bool isReadCancelled = !m_UserIsValidated && entry.CancelRead && !IsReadComplete();
    if (!m_Changes.Add(tableName, entry, value) || !isReadCancelled) return;
    Dorizuv::Log(
        TAG,
        "-CloudSaving- A request has been made and a read will no longer occur. A force sync of data has "
        "been requested. A force sync will not occur if the user is new.");
    // Saved, not just remembered, so that a login in a later run also skips the read and syncs
    // local data instead.
    Saved().Save(READ_HAS_OCCURRED_SAVE_KEY, true);
    Saved().Save(FORCE_SYNC_REQUESTED_SAVE_KEY, true);
}

// --- Sending

void CloudSaving::SendIfFull() {
    if (m_Configuration && m_Changes.Count() >= m_Configuration->BatchLimit()) SendChangedValues();
}

void CloudSaving::SendChangedValues() {
    if (m_Changes.IsEmpty()) return;
    if (!m_UserIsValidated) {
        // A started wait means that a failed login will be tried again; Validate would stop that
        // wait and shorten the pause. A successful login calls SendChangedValues itself.
        if (!m_ValidationRetry.Wait.IsStarted()) Validate();
        return;
    }
    // The queue is left as it is, so the next timer, the end of the read or the return of the
    // internet can send it.
    if (m_ReadingData || !IsReachable())
        return Dorizuv::LogFormat(
            TAG, "-CloudSaving- Attempted to send changed values but send was cancelled. Details: {0}{1}",
            m_ReadingData ? "A read is in progress. " : "", IsReachable() ? "" : "Internet is unreachable.");
    for (const TableKey& table : m_Changes.TakeBatch()) {
        for (const KeyValue& entry : table.SaveKeys) {
            KeyValue& known = *FindTable(table.TableName)->GetKeyValue(entry.KeyName);
            // Taken as known before the service confirms it, so that later changes are compared
            // with what was sent. OnUpdateError sets ForceSend again if the update fails.
            known.Value = entry.Value;
            known.ForceSend = known.Undeclared = false;
        }
        CloudRequest::Update(m_Configuration->TargetUrl(), PersistentData::PublicId(),
                             PersistentData::PrivateId(), m_Configuration->AccountTable(), table,
                             {this, &CloudSaving::OnUpdated},
                             {this, [this, name = table.TableName](const CloudRequestError& error) {
                                  OnUpdateError(name, error);
                              }});
    }
}

void CloudSaving::OnUpdated(const TableKey& reply) {
    // Comes first, because TakeBatch holds back a table as long as its update counts as in flight.
    m_Changes.Confirm(reply);
    m_FailedUpdates = 0;
    SendIfFull(); // changes that waited for this update
}

// After a temporary error the changes go into the next batch, unless a newer value waits there. Otherwise they are
// sent at the next start, because they stay marked as unsent.
void CloudSaving::OnUpdateError(const std::string& tableName, const CloudRequestError& error) {
    TableKey table = m_Changes.TakeSent(tableName);
    for (KeyValue& entry : table.SaveKeys) // the service doesn't have them
        entry.ForceSend = FindTable(tableName)->GetKeyValue(entry.KeyName)->ForceSend = true;
    const eRetryPolicy policy = ClassifyError(error, "update");
    // Being offline isn't counted. The twelfth failure in a row is still requeued, the thirteenth
    // isn't; its changes stay marked as unsent for the next start.
    if (policy == eRetryPolicy::RETRY) ++m_FailedUpdates;
    if (policy != eRetryPolicy::NEXT_LAUNCH && m_FailedUpdates <= MAX_FAILED_UPDATES)
        m_Changes.Requeue(table);
}

// --- Login

void CloudSaving::ValidateUser(engine::Callback<bool> onComplete) {
    if (!m_UserIsValidated) {
        // Added before Validate, which can end the attempt at once and call it.
        m_OnValidated.Add(std::move(onComplete));
        Validate();
    } else if (onComplete) {
        onComplete(true);
    }
}

bool CloudSaving::CanValidate() const {
    return m_ConfigurationFileReceived && m_Configuration->Enabled() &&
           !m_Configuration->TargetUrl().empty() && !m_IsRefused && !PersistentData::PrivateId().empty() &&
           (!PersistentData::PublicId().empty() || Saved().Load(CLOUD_SAVING_ACTIVE_SAVE_KEY, false));
}

void CloudSaving::Validate() {
    if (m_ValidationInProgress || m_UserIsValidated) return;
    m_ValidationRetry.Wait.Stop();
    if (!CanValidate() || !IsReachable()) {
        Logger.Log(Plumo::Format(
            "Unable to validate user. Configuration file has been received from the server: {0}. "
            "Refused or given up: {1}. Public ID is not empty: {2}. Internet is reachable: {3}",
            m_ConfigurationFileReceived, m_IsRefused, !PersistentData::PublicId().empty(), IsReachable()));
        // Tells the waiting callers no, but a later attempt stays possible, for instance when the
        // configuration or the internet arrives.
        return EndValidation(false);
    }
    // Set before the request, because the answer can come before CloudRequest::Validate returns.
    m_ValidationInProgress = true;
    CloudRequest::Validate(m_Configuration->TargetUrl(), PersistentData::PublicId(),
                           PersistentData::PrivateId(), m_Configuration->AccountTable(),
                           m_Configuration->DistributeNewIDs(), {this, &CloudSaving::OnValidated},
                           {this, &CloudSaving::OnValidationError});
}

void CloudSaving::EndValidation(bool isKnown) { std::exchange(m_OnValidated, {})(isKnown); }

void CloudSaving::OnValidated(const std::string& id) {
    if (!IsReachable()) return OnValidationError({"Unreachable Internet", true});
    // Treated as a network error, so that a captive portal's page leads to another attempt rather
    // than to a refusal.
    if (!IsId(id)) return OnValidationError({"The response isn't an id", true});
    m_ValidationInProgress = false;
    if (id.empty()) {
        Logger.Log("Validate user success but empty string received from the server. This could indicate "
                   "CloudSaving.DistributeNewIDs is false in the configuration file and this device has no "
                   "pre-existing public ID.");
        m_IsRefused = true;
        return EndValidation(false);
    }
    m_UserIsValidated = true;
    const bool isNew = id != PersistentData::PublicId();
    Dorizuv::Log(TAG, isNew ? "-CloudSaving- User ID is new." : "-CloudSaving- User ID is NOT new.");
    if (isNew) {
        PersistentData::SavePublicId(id);
        // A new account has nothing to read, so the read counts as done and the saved local values
        // are sent instead.
        Saved().Save(READ_HAS_OCCURRED_SAVE_KEY, true);
        Saved().Save(FORCE_SYNC_REQUESTED_SAVE_KEY, true);
    }
    if (!IsReadComplete()) {
        ReadCloudData();
    } else if (Saved().Load(FORCE_SYNC_REQUESTED_SAVE_KEY, false)) {
        PlumoTelemetry::LogEvent("CloudSavingReadCancelled");
        // An existing account is read first and gets local values just for the keys it already
        // has; a new one gets those of all keys with a saved value.
        ForceSyncLocalData(!isNew);
    }
    EndValidation(true);
    // If a read has begun, this returns without sending; ReadCloudData calls it again after the
    // last table.
    SendChangedValues();
}

void CloudSaving::OnValidationError(const CloudRequestError& error) {
    m_ValidationInProgress = false;
    Logger.Log("Validate user error occurred. Error message: " + error.ErrorMessage);
    const eRetryPolicy policy = ClassifyError(error, "validation");
    // Callers of ValidateUser keep waiting while the retries last and get their answer when these
    // are used up.
    if (policy == eRetryPolicy::RETRY && m_ValidationRetry.Start()) return;
    // Being offline leaves the way open for OnInternetReachabilityChanged; the other cases end the
    // attempts for this run.
    m_IsRefused = policy != eRetryPolicy::WHEN_ONLINE;
    EndValidation(false);
}

// --- The first read, one table after another

void CloudSaving::ReadCloudData() {
    m_ReadRetry.Wait.Stop();
    if (m_ReadingData) return;
    // m_TableToRead is the index of the next table. It moves on only in OnRead, so a retry repeats
    // the table that failed and not those before it.
    if (m_TableToRead == m_CloudKeys.size()) {
        Saved().Save(SEND_LOCAL_DATA_ON_LAUNCH_KEY, false);
        // Saved before ReadComplete runs, so that its handlers already see IsReadComplete return
        // true.
        Saved().Save(READ_HAS_OCCURRED_SAVE_KEY, true);
        ReadComplete();
        return SendChangedValues();
    }
    m_ReadingData = true;
    const std::string& name = m_CloudKeys[m_TableToRead].TableName;
    Dorizuv::Log(TAG, "-CloudSaving- Read being performed for table: " + name);
    CloudRequest::Read(m_Configuration->TargetUrl(), PersistentData::PublicId(), {name, {}},
                       {this, &CloudSaving::OnRead}, {this, &CloudSaving::OnReadError});
}

void CloudSaving::OnRead(const TableKey& reply) {
    if (!IsReachable()) return OnReadError({"Unreachable Internet", true});
    // Cleared first, or the call of ReadCloudData below would return without reading the next
    // table.
    m_ReadingData = false;
    TableKey& table = m_CloudKeys[m_TableToRead++];
    for (const KeyValue& remote : reply.SaveKeys) ApplyRemoteValue(table, remote);
    // Keys that the service didn't return are queued with their local values, so the account gets
    // what only this device has.
    QueueLocalValues(table.TableName, [&](const std::string& key) { return !reply.ContainsKey(key); });
    ReadCloudData();
}

void CloudSaving::OnReadError(const CloudRequestError& error) {
    m_ReadingData = false;
    const eRetryPolicy policy = ClassifyError(error, "read");
    if (policy == eRetryPolicy::RETRY && m_ReadRetry.Start()) return;
    // Giving up doesn't hold up sending: local changes still go out, and the next start tries the
    // read again.
    m_IsReadGivenUp = policy != eRetryPolicy::WHEN_ONLINE;
}

void CloudSaving::ApplyRemoteValue(TableKey& table, const KeyValue& remote) {
    KeyValue* known = FindOrCreateEntry(table, remote.KeyName);
    if (!known) return; // a key that the game doesn't mirror
    // Works on a copy, so that a value of the wrong type leaves the known entry unchanged.
    KeyValue received = *known;
    if (!received.ReadValue(remote))
        return Dorizuv::LogWarningFormat(TAG,
                                         "-CloudSaving- The operation 'read' was processed with an invalid "
                                         "type for key: {0} and its type: {1}",
                                         remote.KeyName, remote.Type);
    const std::string& key = received.KeyName;
    if (m_Changes.IsInFlight(table.TableName, key)) return; // its value is newer than the response
    // A waiting local change wins over the service's value. If both are equal there is nothing to
    // send, and the change is dropped.
    if (const KeyValue* change = m_Changes.Pending(table.TableName, key)) {
        if (change->Value == received.Value) {
            known->Value = received.Value;
            known->ForceSend = known->Undeclared = false;
            m_Changes.RemovePending(table.TableName, key);
        }
        return;
    }
    // An empty or zero value from the service doesn't overwrite a secure one such as a star. It does overwrite a
    // setting: switching one off on another device is a valid choice.
    const bool isKept = (known->IsEncrypted && IsDefault(received.Value) && !IsDefault(known->Value)) ||
                        (Saved().Load(SEND_LOCAL_DATA_ON_LAUNCH_KEY, false) && HasValue(key));
    if (isKept) {
        // With a secure star of 3 here and 0 from the service, 3 is kept and queued to replace the
        // 0.
        if (known->Value != received.Value) Queue(table.TableName, *known, known->Value);
        return;
    }
    Dorizuv::Log(TAG, "-CloudSaving- Saving cloud data to disk: " + received.ToText());
    received.Undeclared = received.ForceSend = false;
    *known = received; // before saving, so that Save doesn't take it for a local change
    int32_t whole = 0;
    float number = 0;
    if (received.IsEncrypted && !Saved().ContainsEncryptedKey(key)) Saved().AddEncryptedKey(key);
    if (received.Type == TableKey::eType::STRING)
        Saved().Save(key, std::string_view(received.Value));
    else if (received.Type == TableKey::eType::INT && Plumo::TryConvert(received.Value, whole))
        Saved().Save(key, whole);
    else if (received.Type == TableKey::eType::FLOAT && Plumo::TryConvert(received.Value, number))
        Saved().Save(key, number);
}

// --- Overwriting the service's values with local ones

void CloudSaving::ForceSyncLocalData(bool sendExistingRemoteData) {
    Dorizuv::LogFormat(TAG,
                       "-CloudSaving- Forcing a sync of local data to the cloud. sendExistingLocalData: {0} "
                       "sendExistingRemoteData: {1}",
                       !sendExistingRemoteData, sendExistingRemoteData);
    // Runs over a copy, because queuing and sending change the entries of m_CloudKeys during the
    // loop.
    for (const TableKey& table : std::vector(m_CloudKeys)) {
        const std::string& name = table.TableName;
        if (!sendExistingRemoteData) {
            SyncTable(name, nullptr);
            continue;
        }
        // Unlike the first read, these reads don't wait for one another and don't set
        // m_ReadingData, so sending isn't held back.
        CloudRequest::Read(m_Configuration->TargetUrl(), PersistentData::PublicId(), table,
                           {this, [this](const TableKey& reply) { SyncTable(reply.TableName, &reply); }},
                           {this, [this, name](const CloudRequestError& error) {
                                Dorizuv::LogErrorFormat(
                                    TAG,
                                    "-CloudSaving- An error has occurred when reading data from "
                                    "table: {0} during the force sync process. Syncing all local "
                                    "data. Error: {1}",
                                    name, error.ErrorMessage);
                                SyncTable(name, nullptr);
                            }});
    }
}

void CloudSaving::SyncTable(const std::string& tableName, const TableKey* reply) {
    // Without a reply every key with a saved value is wanted; with one, just the keys that the
    // service has.
    QueueLocalValues(tableName, [&](const std::string& key) { return !reply || reply->ContainsKey(key); });
    Saved().Save(FORCE_SYNC_REQUESTED_SAVE_KEY, false);
    SendIfFull();
}

// Skips keys without a saved value: sending their defaults would overwrite another device's values.
void CloudSaving::QueueLocalValues(const std::string& tableName,
                                   const std::function<bool(const std::string& key)>& isWanted) {
    for (const KeyValue& entry : std::vector(FindTable(tableName)->SaveKeys)) {
        const std::string& key = entry.KeyName;
        // A waiting change already holds the newest value, so it is left alone.
        if (entry.IsWildcard || m_Changes.Pending(tableName, key) || !isWanted(key) || !HasValue(key))
            continue;
        // Looked up again, because the loop runs over a copy and the flag has to be set in the
        // real entry.
        KeyValue& known = *FindTable(tableName)->GetKeyValue(key);
        known.ForceSend = true;
        Queue(tableName, known, known.Value);
    }
}

} // namespace com::plumo::saving::cloud
