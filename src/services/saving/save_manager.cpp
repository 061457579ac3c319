/*
 * Loads and saves values by key across the preferences, the signed save file and the platform's
 * cloud storage. A load asks the configuration's overrides first, then the local stores, then the
 * cloud, whose value replaces the local one. A save changes the file in memory; it reaches the
 * disk at the end of a frame, at a pause, or at once in the background. Opening chooses between
 * the file, its backup and a numbered copy, then moves in what the preferences hold for secure
 * keys. When a write fails, the file's text is kept in the preferences until a later write
 * succeeds.
 */
#include "services/saving/save_manager.h"

#include "core/start/core_services.h"
#include "core/texts/dorizuv.h"
#include "core/texts/table_reader.h"
#include "engine/host/device.h"
#include "engine/host/files.h"
#include "engine/host/preferences.h"
#include "engine/objects/clock.h"
#include "engine/objects/runtime.h"
#include "services/cloud/cloud_saving.h"
#include "services/saving/android_file_storage.h"
#include "services/saving/encrypted_player_prefs.h"
#include "services/saving/encrypted_save_file.h"
#include "services/saving/save_manager_configuration.h"
#include "services/saving/save_manager_telemetry.h"
#include "services/saving/user_preferences.h"

#include <charconv>

namespace Plumo {

using com::plumo::saving::cloud::ICloudSaving;
using engine::Files;
using engine::Preferences;
using engine::Value;

REGISTER_TYPE(SaveManager)

namespace {

constexpr const char* TAG = "SaveManager";
constexpr const char* FILE_TYPE = "SignedSaveFile"; // in reports
constexpr const char* FILE_EXTENSION = ".ssf";
constexpr const char* BACKUP_EXTENSION = ".ssfbackup";
constexpr const char* COPY = "SaveFile";                       // in the preferences: the save file's text
constexpr const char* COPY_NUMBER = "SaveFileCopy";            // in the save file and its copy
constexpr const char* SINGLE_VALUES_TIME = "SingleValuesTime"; // see MergeSingleValues
constexpr double RETRY_SECONDS = 10;                           // on a full disk

engine::RuntimeScoped<bool> s_IsLoaded;

// Clears the flag on every way out, exceptions included; otherwise one failed load or save would
// block the later ones.
struct ScopedFlag {
    explicit ScopedFlag(bool& flag)
        : Flag(flag) {
        Flag = true;
    }
    ~ScopedFlag() { Flag = false; }
    bool& Flag;
};

// The overloads let the templates below use one name for integers, floats and texts.
int32_t Preference(std::string_view key, int32_t defaultValue) {
    return Preferences::GetInt(key, defaultValue);
}
float Preference(std::string_view key, float defaultValue) {
    return Preferences::GetFloat(key, defaultValue);
}
std::string Preference(std::string_view key, const std::string& defaultValue) {
    return Preferences::GetText(key, defaultValue);
}
void SetPreference(std::string_view key, int32_t value) { Preferences::SetInt(key, value); }
void SetPreference(std::string_view key, float value) { Preferences::SetFloat(key, value); }
void SetPreference(std::string_view key, const std::string& value) { Preferences::SetText(key, value); }

std::string TextOf(int32_t value) { return std::to_string(value); }
// Up to seven significant digits, whatever the locale: 0.1f becomes "0.1". Even a long text such
// as "-1.234567e-38" fits into the 32 characters.
std::string TextOf(float value) {
    char text[32];
    return {text, std::to_chars(text, std::end(text), value, std::chars_format::general, 7).ptr};
}
const std::string& TextOf(const std::string& value) { return value; }

std::string FilePath() {
    const std::string folder = AndroidFileStorage::InternalFilesPath();
    return folder.empty() ? folder : folder + ISaveFile::FILE_NAME + FILE_EXTENSION;
}
// Swaps the extension: "x.ssf" gives "x.ssfbackup". The path must end with FILE_EXTENSION. For an
// empty path the length wraps round and only the extension is left, so OpenFile tests the path
// before it uses the backup.
std::string BackupOf(const std::string& path) {
    return path.substr(0, path.size() - std::string_view(FILE_EXTENSION).size()) + BACKUP_EXTENSION;
}

// The save file for a path, with the content that `load` reads; null when that is invalid. Without a file it is empty and not
// trusted.
template <class Load> std::unique_ptr<SignedSaveFile> LoadSignedSaveFile(const std::string& path, Load load) {
    try {
        // Thrown to reach the handler below, so a missing folder is reported like an unreadable
        // file and also gives null.
        if (path.empty()) throw std::runtime_error("the phone names no folder for the save file");
        auto file = std::make_unique<SignedSaveFile>(path, std::vector{engine::Device::Id()});
        load(*file);
        return file;
    } catch (const InvalidSignatureException& failure) {
        SaveManagerTelemetry::SendException(FILE_TYPE, failure);
    } catch (const std::exception& failure) {
        SaveManagerTelemetry::SendException(FILE_TYPE, eEventType::SAVE_FILE_READ_EXCEPTION, failure);
    }
    return nullptr;
}

// A missing file counts as 0, so a copy numbered 1 beats it, while a copy without a number can't
// replace anything: 0 > 0 is false.
int CopyNumberOf(const std::unique_ptr<SignedSaveFile>& file) {
    return file ? file->Load(COPY_NUMBER, 0) : 0;
}

} // namespace

SaveManager::SaveManager()
    : m_CloudStorage(std::make_unique<CloudStorageService_Android>()) {}
SaveManager::~SaveManager() = default;

// --- Values

template <class T> T SaveManager::LoadLocal(std::string_view key, const T& defaultValue) const {
    // The file comes first even for a key that isn't declared secure, which is why SaveValue also
    // updates such a key there.
    if (ContainsEncryptedKey(key)) return m_SecureSaveFile->Load(key, defaultValue);
    if (!m_SecureKeys.contains(key)) return Preference(key, defaultValue);
    // An open file that lacks the key settles the matter: values of declared keys have been moved
    // in already, so the default applies.
    const std::optional<std::string> text =
        m_SecureSaveFile ? std::nullopt : EncryptedPlayerPrefs::GetValue(key);
    T value{};
    return text && TryConvert(*text, value) ? value : defaultValue;
}

template <class T> T SaveManager::LoadValue(std::string_view key, const T& defaultValue) {
    T value{};
    const Value* override =
        m_Configuration && !key.empty() ? m_Configuration->Overrides().Find(key) : nullptr;
    if (override) {
        // An override is returned without being stored, so the saved value counts again once the
        // override is gone. One that can't be converted is passed over.
        if (TryConvert(*override, value)) return value;
        Dorizuv::LogWarningFormat(TAG, "Override {0} is invalid!", key);
    }
    value = LoadLocal(key, defaultValue);
    // The cloud's value wins and is stored locally. The false keeps it from being sent straight
    // back and from marking a push as pending.
    if (m_CloudKeys.contains(key) && m_CloudStorage->ContainsKey(key)) {
        TryConvert(m_CloudStorage->Load(key, value), value);
        SaveValue(key, value, false);
    }
    return value;
}

template <class T> void SaveManager::SaveValue(std::string_view key, const T& value, bool allowICloud) {
    if (allowICloud && m_CloudKeys.contains(key)) {
        m_CloudStorage->Save(key, value);
        m_CloudValuesPending = true;
    }
    // Without a save file, a secure value is encrypted in the preferences instead;
    // MergeSingleValues or MoveIntoFile takes it over later.
    const bool isSecure = m_SecureKeys.contains(key);
    if (!isSecure)
        SetPreference(key, value);
    else if (!m_SecureSaveFile)
        EncryptedPlayerPrefs::SetValue(key, TextOf(value));
    // Values in the file take precedence, so they must be updated, too.
    if (m_SecureSaveFile && (isSecure || m_SecureSaveFile->ContainsKey(key)))
        m_SecureSaveFile->Save(key, value);
    // The account service, if there is one, is given the value too, whatever allowICloud says, and
    // is told whether it is secure.
    if (ICloudSaving* cloud = CoreServices::Get<ICloudSaving>())
        cloud->Save(std::string(key), value, isSecure);
    // In the foreground OnLateFrame writes the file, so many saves in one frame cost one write.
    if (!m_IsInBackground) return;
    WriteIfChanged();
    Preferences::Save();
}

int32_t SaveManager::Load(std::string_view key, int32_t defaultValue) { return LoadValue(key, defaultValue); }
float SaveManager::Load(std::string_view key, float defaultValue) { return LoadValue(key, defaultValue); }
std::string SaveManager::Load(std::string_view key, std::string_view defaultValue) {
    return LoadValue(key, std::string(defaultValue));
}
void SaveManager::Save(std::string_view key, int32_t value, bool allowICloud) {
    SaveValue(key, value, allowICloud);
}
void SaveManager::Save(std::string_view key, float value, bool allowICloud) {
    SaveValue(key, value, allowICloud);
}
void SaveManager::Save(std::string_view key, std::string_view value, bool allowICloud) {
    SaveValue(key, std::string(value), allowICloud);
}

void SaveManager::Count(std::string_view key) {
    // Counts on from what Load gives, so an override or a cloud value is the starting point. The
    // test below avoids overflow.
    const int32_t count = Load(key, 0);
    if (count < INT32_MAX) Save(key, count + 1);
}

// Looks only at what is stored here, without overrides or the cloud. A secure integer 5 among the
// preferences comes back as the text "5".
Value SaveManager::Find(std::string_view key) const {
    if (ContainsEncryptedKey(key)) return m_SecureSaveFile->Find(key);
    if (!m_SecureKeys.contains(key)) return Preferences::Find(key);
    const std::optional<std::string> text = EncryptedPlayerPrefs::GetValue(key);
    return text ? Value(*text) : Value();
}

bool SaveManager::ContainsKey(std::string_view key) const {
    return (m_CloudKeys.contains(key) && m_CloudStorage->ContainsKey(key)) || m_SecureKeys.contains(key) ||
           Preferences::Has(key);
}
bool SaveManager::ContainsEncryptedKey(std::string_view key) const {
    return m_SecureSaveFile && m_SecureSaveFile->ContainsKey(key);
}

void SaveManager::Remove(std::string_view key) {
    // The declarations go too, so a later save of the key is a plain one. The search is needed
    // because std::set can't erase by a string_view before C++23.
    if (const auto found = m_CloudKeys.find(key); found != m_CloudKeys.end()) m_CloudKeys.erase(found);
    if (const auto found = m_SecureKeys.find(key); found != m_SecureKeys.end()) m_SecureKeys.erase(found);
    // From every store: a value that is left in one of them would be used again.
    Preferences::Delete(key);
    EncryptedPlayerPrefs::RemoveKey(key);
    if (!ContainsEncryptedKey(key)) return;
    m_SecureSaveFile->Remove(key);
    // WriteFile needs to know these keys: it must get the preferences onto the disk before it
    // writes a file without them.
    m_RemovedKeys.emplace_back(key);
}

void SaveManager::SaveThreadSafe(std::string key, Value value) {
    const std::scoped_lock lock(m_QueueMutex);
    m_SaveQueue.emplace_back(std::move(key), std::move(value));
}

bool SaveManager::SaveQueued() {
    std::pair<std::string, Value> next;
    {
        // The lock covers only the queue and ends before the value is saved, so other threads
        // don't wait for a disk write.
        const std::scoped_lock lock(m_QueueMutex);
        if (m_SaveQueue.empty()) return false;
        next = std::move(m_SaveQueue.front());
        m_SaveQueue.pop_front();
    }
    const auto& [key, value] = next;
    // Each kind goes to its own overload of Save. A value of another kind is dropped, yet the
    // result is still true, so OnPause goes on with the rest of the queue.
    int32_t whole = 0;
    if (value.Holds<bool>())
        Save(key, value.As<bool>());
    else if (value.Holds<int32_t>() && TryConvert(value, whole))
        Save(key, whole);
    else if (value.Holds<float>())
        Save(key, value.As<float>());
    else if (value.IsText())
        Save(key, value.Text());
    return true;
}

// --- Secure keys and the save file

void SaveManager::AddEncryptedKey(std::string_view key) {
    // Only the first declaration moves a value. Before the file is open nothing moves; OpenFile
    // does it then for the keys declared so far. The backup is written as well, because the
    // preferences have just lost the value.
    const auto [declared, isNew] = m_SecureKeys.emplace(key);
    if (isNew && MoveIntoFile(*declared)) WriteFile(true);
}

void SaveManager::AddCloudKey(std::string_view key, bool useEncryption) {
    if (useEncryption) AddEncryptedKey(key);
    // Without an available cloud the key isn't registered, so loads and saves skip the cloud for
    // it.
    if (iCloudEnabled()) m_CloudKeys.emplace(key);
}

bool SaveManager::MoveIntoFile(const std::string& key) {
    if (!m_SecureSaveFile) return false;
    Value value = Preferences::Find(key);
    // The encrypted value is preferred to a plain one under the same key.
    if (const std::optional<std::string> text = EncryptedPlayerPrefs::GetValue(key)) value = *text;
    if (value.IsNull()) return false;
    // A value already in the file stays: with 7 in the file and 5 in the preferences, 7 is kept
    // and 5 is deleted below.
    if (!m_SecureSaveFile->ContainsKey(key)) m_SecureSaveFile->Save(key, value);
    Preferences::Delete(key);
    EncryptedPlayerPrefs::RemoveKey(key);
    return true;
}

void SaveManager::OpenFile() {
    const std::string path = FilePath(), backup = BackupOf(path);
    m_SecureSaveFile = LoadSignedSaveFile(path, [](SignedSaveFile& file) { file.Load(); });
    // A missing file gives an object that is empty and not trusted, so this also turns to the
    // backup when the file has vanished.
    const bool isGood = m_SecureSaveFile && m_SecureSaveFile->IsTrusted();
    if (!isGood && !path.empty() && Files::Exists(backup)) {
        // It isn't copied to the save file's path first: on a full disk that fails, and an empty save file would then
        // overwrite the backup.
        Dorizuv::LogWarning(TAG, "The save file can't be used; loading its backup.");
        // The object keeps the main path though it reads from the backup, so the next write
        // restores the main file.
        m_SecureSaveFile = LoadSignedSaveFile(path, [&](SignedSaveFile& file) { file.LoadFrom(backup); });
    }
    if (Preferences::Has(COPY)) {
        auto copy =
            LoadSignedSaveFile(path, [](SignedSaveFile& file) { file.LoadText(Preferences::GetText(COPY)); });
        // If the file has number 4 and the copy 5, the file's last write failed and the copy is
        // newer. With equal numbers the file has been written since, and the copy is ignored.
        if (CopyNumberOf(copy) > CopyNumberOf(m_SecureSaveFile)) m_SecureSaveFile = std::move(copy);
    }
    if (m_SecureSaveFile) {
        MergeSingleValues();
    } else {
        Dorizuv::LogWarning(TAG, "No save file can be used; values are kept among the preferences.");
        // From here on the time marks the single values, so an older number must not take part in
        // the next merge.
        Preferences::Delete(COPY_NUMBER);
        Preferences::SetText(SINGLE_VALUES_TIME, RoundTripText(engine::Clock::Utc()));
    }
    AttemptFileFormatUpgrade();
    // Comes last, so that the merge and the import see the preferences before keys are deleted
    // there. What moves is written with the next write of the file.
    for (const std::string& key : m_SecureKeys) MoveIntoFile(key);
}

// Takes over the values that are encrypted one by one in the preferences. They were saved while no save file could be used:
// then the preferences have the time, and a file that has taken them over has the same. Or they were saved by an older version
// that couldn't write the save file: then there is a COPY_NUMBER.
void SaveManager::MergeSingleValues() {
    const int number = Preferences::GetInt(COPY_NUMBER), fileNumber = CopyNumberOf(m_SecureSaveFile);
    const std::string time = Preferences::GetText(SINGLE_VALUES_TIME);
    // With the time "A" in the preferences and none in the file, the single values are newer; once
    // the file has "A" too, they aren't. Without a time the numbers decide: 3 against 2 is newer,
    // 2 against 2 is not.
    const bool isNewer = time.empty() ? number == 0 || number > fileNumber
                                      : time != m_SecureSaveFile->Load(SINGLE_VALUES_TIME, "");
    // Goes through a copy, because Save changes the file's own values. Single values whose keys
    // the file lacks are left alone here; OpenFile moves the declared ones in afterwards.
    for (const auto& [key, value] : m_SecureSaveFile->CopyData()) {
        const std::optional<std::string> text = EncryptedPlayerPrefs::GetValue(key);
        if (text && isNewer) m_SecureSaveFile->Save(key, *text);
        EncryptedPlayerPrefs::RemoveKey(key);
    }
    // The file takes over the higher number. If the deletion below doesn't reach the disk, the
    // next start finds equal numbers and doesn't merge again.
    if (number > fileNumber) m_SecureSaveFile->Save(COPY_NUMBER, number);
    if (!time.empty()) m_SecureSaveFile->Save(SINGLE_VALUES_TIME, time);
    Preferences::Delete(COPY_NUMBER);
}

// Imports the values of an old installation's file that are saved nowhere else. Deletes that file once they are on the
// disk.
void SaveManager::AttemptFileFormatUpgrade() {
    const std::unique_ptr<EncryptedSaveFile> old = EncryptedSaveFile::Find();
    if (!old) return;
    try {
        old->Load();
        // Without a save file the old one is kept, and a later start tries again.
        if (!m_SecureSaveFile) throw std::runtime_error("there is no save file to take its values");
        for (const auto& [key, value] : old->CopyData())
            if (!m_SecureSaveFile->ContainsKey(key) && !Preferences::Has(key) &&
                !EncryptedPlayerPrefs::GetValue(key))
                m_SecureSaveFile->Save(key, value);
        // The old file is deleted last, after the new one and its backup are written and the new
        // one has been read back. A failure at an earlier step leaves it in place, and repeating
        // the import skips the keys already taken.
        m_SecureSaveFile->Save();
        const std::string& path = m_SecureSaveFile->FilePath();
        if (!Files::Copy(path, BackupOf(path))) throw std::runtime_error("the backup can't be written");
        m_SecureSaveFile->Load(); // throws if the next start couldn't read it
        if (!old->Delete()) throw std::runtime_error("it can't be deleted");
        SaveManagerTelemetry::SendEvent(FILE_TYPE, eEventType::MODULE_UPDATE_SUCCESS);
        // Each successful turn has deleted a file, so the recursion ends when Find returns null.
        AttemptFileFormatUpgrade(); // the phone's other folder may have one, too
    } catch (const std::exception& failure) {
        SaveManagerTelemetry::SendException(FILE_TYPE, eEventType::MODULE_UPDATE_FAILURE, failure);
    }
}

// The copy is used instead of the file until the file is written again.
bool SaveManager::WriteCopy() {
    // Needs an open file. The number is raised before the text is made, so the copy contains it:
    // with 4 in the file on the disk, the copy has 5. The file in memory has 5 as well, so its
    // next successful write makes the copy out of date.
    m_SecureSaveFile->Save(COPY_NUMBER, CopyNumberOf(m_SecureSaveFile) + 1);
    Preferences::SetText(COPY, m_SecureSaveFile->Serialize());
    return Preferences::Save();
}

void SaveManager::WriteFile(bool withBackup) {
    try {
        if (!m_SecureSaveFile) throw std::runtime_error("there is no save file");
        // The file outranks the preferences at the next start. If these can't be written, a
        // removed key goes back into the file with the value they have now, unless it has been
        // saved there again in the meantime.
        if (!m_RemovedKeys.empty() && !WriteCopy()) // then the file keeps them
            for (const std::string& key : m_RemovedKeys)
                if (!m_SecureSaveFile->ContainsKey(key)) m_SecureSaveFile->Save(key, Preferences::Find(key));
        m_RemovedKeys.clear();
        // Set before the attempt, because Save may throw. After a failure at 100 s, WriteIfChanged
        // leaves the file alone until 110 s; success sets it back to 0.
        m_NextWrite = engine::Clock::UnscaledNow() + RETRY_SECONDS; // if this one fails
        m_SecureSaveFile->Save();
        m_NextWrite = 0;
        // The copy may stay in the preferences here, since its number is no longer greater than
        // the file's. It is deleted only after the backup is written.
        if (!withBackup) return;
        const std::string& path = m_SecureSaveFile->FilePath();
        if (!Files::Copy(path, BackupOf(path))) throw std::runtime_error("the backup can't be written");
        Preferences::Delete(COPY);
    } catch (const std::exception& failure) {
        SaveManagerTelemetry::SendException(FILE_TYPE, eEventType::SAVE_FILE_WRITE_EXCEPTION, failure);
        // A failed backup also ends here, so the values are then in the file and in the copy.
        if (m_SecureSaveFile) WriteCopy();
    }
}

// --- The whole store

void SaveManager::Load() {
    if (m_IsLoading || m_IsSaving || s_IsLoaded) return;
    // Still set while the handlers below run, so a handler can save single values, but Save()
    // without arguments returns at once there.
    const ScopedFlag busy(m_IsLoading);
    m_CloudStorage->Init();
    m_CloudStorage->Sync();
    // The file first: the configuration's filters may ask for what is saved.
    if (!m_SecureSaveFile) OpenFile();
    if (!m_Configuration) {
        m_Configuration = engine::Asset::Create<SaveManagerConfiguration>();
        m_Configuration->Load();
    }
    // Read after the configuration, so overrides apply to these two as well.
    m_CurrentUser = Load(MY_ROUTINE_CURRENT_USER_KEY, 0);
    m_IsFreeLoopCompleted = Load(FREE_LOOP_COMPLETED_KEY, false);
    s_IsLoaded = true;
    m_OnLoad();
}

void SaveManager::Save() {
    if (m_IsLoading || m_IsSaving) return;
    const ScopedFlag busy(m_IsSaving);
    // A file that couldn't be used at the start gets another chance here, at each pause.
    if (!m_SecureSaveFile) OpenFile();
    Save(MY_ROUTINE_CURRENT_USER_KEY, m_CurrentUser);
    WriteFile(true);
}

void SaveManager::SetFreeLoopCompleted(bool isCompleted) {
    m_IsFreeLoopCompleted = isCompleted;
    // Only completion is stored; false changes just the field, and the saved 1 stays.
    if (isCompleted) Save(FREE_LOOP_COMPLETED_KEY, 1);
}

using PlumoStudios::Settings::Configurations::UserPreferences;
bool SaveManager::IsMusicOn() { return UserPreferences::MusicEnabled(); }
void SaveManager::SetMusicOn(bool isOn) { UserPreferences::SetMusicEnabled(isOn); }
bool SaveManager::IsSFXOn() { return UserPreferences::SoundEffectsEnabled(); }
void SaveManager::SetSFXOn(bool isOn) { UserPreferences::SetSoundEffectsEnabled(isOn); }
bool SaveManager::IsVOSFXOn() { return UserPreferences::VoiceoversEnabled(); }
void SaveManager::SetVOSFXOn(bool isOn) { UserPreferences::SetVoiceoversEnabled(isOn); }
bool SaveManager::IsCellDataEnabled() { return UserPreferences::MobileDataEnabled(); }
void SaveManager::SetCellDataEnabled(bool isEnabled) { UserPreferences::SetMobileDataEnabled(isEnabled); }

// Also deletes the copy of the save file, but not the file itself.
void SaveManager::ClearPlayerPrefs() { Preferences::DeleteAll(); }
void SaveManager::Reset() {
    ClearPlayerPrefs();
    Load();
}

void SaveManager::PushCloudValues() {
    // Set by SaveValue when a cloud key changes. One change is enough to send the stored values of
    // all cloud keys again.
    if (!m_CloudValuesPending) return;
    for (const std::string& key : m_CloudKeys)
        if (const Value value = Find(key); !value.IsNull() && !value.Is("")) m_CloudStorage->Save(key, value);
    m_CloudStorage->Sync();
    m_CloudValuesPending = false;
}

void SaveManager::RegisterCloudSync() {
    // One listener is enough, so further calls do nothing.
    if (!m_CloudSyncListener) m_CloudSyncListener = &Owner().AddComponent<CloudSyncListener>();
}
void SaveManager::SetAllowPushCloudValues(bool isAllowed) {
    // The setting is kept in the listener, so RegisterCloudSync has to come first; an earlier call
    // changes nothing.
    if (m_CloudSyncListener) m_CloudSyncListener->AllowPushCloudValues = isAllowed;
}

void SaveManager::SetCloudStorage(std::unique_ptr<ICloudStorageService> service) {
    // Must not be null, as the other methods use it without a test. After the load nobody else
    // would open the new service, so it is done here.
    m_CloudStorage = std::move(service);
    if (!s_IsLoaded) return; // the load opens it
    m_CloudStorage->Init();
    m_CloudStorage->Sync();
}

// --- The component

void SaveManager::Initialize() {
    SingletonComponent::Initialize();
    Load();
    // Read before the event is sent, because sending stores false under this key. The field
    // therefore stays true for the whole first run.
    m_IsFirstLaunch = Load(SaveManagerTelemetry::FIRST_LAUNCH_EVENT, true);
    SaveManagerTelemetry::SendFirstLaunchEvent();
}

void SaveManager::Clear() {
    // Has to come before the reset, which drops changes that are only in memory.
    WriteIfChanged();
    SingletonComponent::Clear();
    m_CloudKeys.clear();
    m_SecureKeys.clear();
    m_SecureSaveFile.reset();
}

void SaveManager::WriteIfChanged() {
    if (!m_SecureSaveFile || !m_SecureSaveFile->IsChanged()) return;
    // While a retry is waiting, changes go into the copy. It needs no new number: the failed write
    // has already raised the one in memory above the file's.
    if (engine::Clock::UnscaledNow() >= m_NextWrite)
        WriteFile(false);
    else
        Preferences::SetText(COPY, m_SecureSaveFile->Serialize());
}

void SaveManager::OnPause(bool isPaused) {
    // No frame may follow a pause, so the whole queue is saved now instead of one value a frame.
    while (isPaused && SaveQueued()) {
    }
    if (isPaused) Save();
    // Set after Save, so the saves inside it don't each write the files. From here on SaveValue
    // writes at once.
    m_IsInBackground = isPaused;
}

// Handled as a pause that doesn't end: a value saved later during shutdown is still written at
// once.
void SaveManager::OnQuit() { OnPause(true); }

} // namespace Plumo
