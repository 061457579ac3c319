#pragma once
// What the game remembers between runs: integers, floats, texts and booleans, each under a key.
//
//     auto& saved = SaveManager::Instance();
//     saved.AddEncryptedKey("LaunchCount");                     // at start-up, before its first use
//     saved.Save("LaunchCount", saved.Load("LaunchCount", 0) + 1);
//
// Plain values are stored in the preferences. Secure ones (AddEncryptedKey) are stored in the signed save file, or
// encrypted in the preferences while no save file can be used. For a key in both, the save file's value is used. The
// configuration "SaveManager" can override all of them.
//
// The next start finds the newest values that reached the disk, whenever the process was killed and whichever of the
// two files couldn't be written:
//  - At the end of a frame the whole save file is written first, then the preferences. If the save file can't be
//    written, the preferences get a copy of its text. Copies are numbered, and the next save file contains the last
//    number: the copy is used only if its number is greater than the file's.
//  - So a value that moves into the save file is deleted from the preferences at once. When a key is removed from the
//    save file, the preferences are written first; if that fails, the key stays in the file.
//  - Values that are saved while no save file can be used are marked with the time. The save file that takes them over
//    later keeps that mark, so it does so only once, even if they can't be deleted from the preferences.
//
// In the background there may be no further frame, so each change is written at once. The backup of the save file is
// written at a pause, not with each change: a power failure can damage all files that were written just before.
//
// Main thread only, except SaveThreadSafe.
#include "core/patterns/singleton.h"
#include "services/saving/cloud_storage.h"
#include "services/saving/signed_save_file.h"

#include <concepts>
#include <deque>
#include <mutex>
#include <set>

namespace Plumo {

class SaveManagerConfiguration;

class SaveManager final : public SingletonComponent<SaveManager> {
public:
    static constexpr const char* MY_ROUTINE_CURRENT_USER_KEY = "MY_ROUTINE_CURRENT_USER";
    static constexpr const char* FREE_LOOP_COMPLETED_KEY = "FREE_LOOP_COMPLETED_KEY";

    SaveManager();
    ~SaveManager() override;

    int32_t Load(std::string_view key, int32_t defaultValue);
    float Load(std::string_view key, float defaultValue);
    std::string Load(std::string_view key, std::string_view defaultValue);
    template <std::same_as<bool> T> bool Load(std::string_view key, T defaultValue) {
        return Load(key, int32_t(defaultValue)) > 0;
    }

    void Save(std::string_view key, int32_t value, bool allowICloud = true);
    void Save(std::string_view key, float value, bool allowICloud = true);
    void Save(std::string_view key, std::string_view value, bool allowICloud = true);
    template <std::same_as<bool> T> void Save(std::string_view key, T value) { Save(key, int32_t(value)); }
    void Count(std::string_view key); // adds 1, up to INT32_MAX
    // From any thread. Values are queued, and one is saved each frame.
    void SaveThreadSafe(std::string key, engine::Value value);

    // Also true for every key declared secure, with or without a value.
    bool ContainsKey(std::string_view key) const;
    bool ContainsEncryptedKey(std::string_view key) const; // whether the save file has it
    // What is stored, of whatever kind; null when nothing is.
    engine::Value Find(std::string_view key) const;
    void Remove(std::string_view key);

    // Declares a key secure; a value that it has already moves into the save file.
    void AddEncryptedKey(std::string_view key);
    void AddCloudKey(std::string_view key, bool useEncryption);

    void Load(); // once a run
    void Save(); // the whole save file, now
    // The handler is called when the run's first load has ended.
    template <class Owner, class Method> void AddOnLoad(Owner* owner, Method method) {
        m_OnLoad.Replace(owner, method);
    }
    template <class Owner, class Method> void RemoveOnLoad(Owner* owner, Method method) {
        m_OnLoad.Remove(owner, method);
    }

    bool IsFirstLaunch() const { return m_IsFirstLaunch; } // of this installation
    bool IsFreeLoopCompleted() const { return m_IsFreeLoopCompleted; }
    void SetFreeLoopCompleted(bool isCompleted);

    // The same as in UserPreferences, for older code.
    static bool IsMusicOn();
    static void SetMusicOn(bool isOn);
    static bool IsSFXOn();
    static void SetSFXOn(bool isOn);
    static bool IsVOSFXOn();
    static void SetVOSFXOn(bool isOn);
    static bool IsCellDataEnabled();
    static void SetCellDataEnabled(bool isEnabled);

    void ClearPlayerPrefs();
    void Reset();

    // The platform's own cloud storage (cloud_storage.h); Android has none.
    bool iCloudEnabled() const { return m_CloudStorage->IsCloudAvailable(); }
    void SyncCloudService() { m_CloudStorage->Sync(); }
    void PushCloudValues();
    void DebugClearCloudStorage() { m_CloudStorage->ClearCloudAccount(); }
    void RegisterCloudSync(); // from now on with each new view, when that is allowed
    void SetAllowPushCloudValues(bool isAllowed);
    void SetCloudStorage(std::unique_ptr<ICloudStorageService> service); // another platform's

    void Initialize() override;
    void Clear() override;
    void OnFrame() override { SaveQueued(); }
    void OnLateFrame() override { WriteIfChanged(); }
    void OnPause(bool isPaused) override;
    void OnQuit() override;

private:
    template <class T> T LoadValue(std::string_view key, const T& defaultValue);
    template <class T> T LoadLocal(std::string_view key, const T& defaultValue) const;
    template <class T> void SaveValue(std::string_view key, const T& value, bool allowICloud);
    bool SaveQueued(); // the next one; false when there was none

    void OpenFile();
    void AttemptFileFormatUpgrade();
    void MergeSingleValues();
    bool MoveIntoFile(const std::string& key); // false when there was nothing to move
    void WriteFile(bool withBackup);
    bool WriteCopy(); // false when the preferences can't be written either
    void WriteIfChanged();

    std::set<std::string, std::less<>> m_CloudKeys, m_SecureKeys;
    std::unique_ptr<ICloudStorageService> m_CloudStorage;
    engine::Ref<CloudSyncListener> m_CloudSyncListener;
    std::unique_ptr<SignedSaveFile> m_SecureSaveFile; // null while it can't be used
    std::vector<std::string> m_RemovedKeys;           // removed from the file since it was written
    std::shared_ptr<SaveManagerConfiguration> m_Configuration;
    engine::Event<> m_OnLoad;
    std::mutex m_QueueMutex;
    std::deque<std::pair<std::string, engine::Value>> m_SaveQueue;
    int32_t m_CurrentUser = 0;
    bool m_IsFirstLaunch = true;
    bool m_IsFreeLoopCompleted = false;
    bool m_CloudValuesPending = false;
    bool m_IsLoading = false, m_IsSaving = false;
    bool m_IsInBackground = false; // or quitting
    double m_NextWrite = 0;        // after a failed one
};

} // namespace Plumo
