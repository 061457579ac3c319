/*
 * Finds or creates the user's private id, reads the public one and holds both in one shared state.
 * LoadData does this until it has succeeded once, and the getters only return what it left there,
 * so it must run first. An id is looked for among the encrypted values, then under the current
 * key, then in the network record; a new one is made only when all three give nothing.
 */
#include "services/saving/persistent_data.h"

#include "core/documents/json.h"
#include "core/texts/dorizuv.h"
#include "engine/objects/clock.h"
#include "engine/objects/random.h"
#include "engine/objects/runtime.h"
#include "platform/hardware_manager.h"
#include "services/saving/save_manager.h"

#include <cstdio>
#include <random>
#include <utility>

namespace com::plumo::saving::cloud {

using ::Plumo::Dorizuv;
using ::Plumo::SaveManager;

namespace {

constexpr const char* TAG = "CloudSaving";
constexpr const char* NETWORK_SAVE_KEY = "PlumoNetwork"; // the network service's record of its user

// IsLoading stops a nested load and IsLoaded a repeated one. IsNew is set only when the private id
// had to be made.
struct State {
    std::string PrivateId, PublicId;
    bool IsNew = false, IsLoaded = false, IsLoading = false;
    engine::Event<> OnLoaded;
};
engine::RuntimeScoped<State> s_State;

std::string Masked(const std::string& id) { return id.substr(0, 4) + "..."; }

// Ids must be unique, so they don't come from the game's random generator, whose seed may repeat. It is used in
// virtual time only, where everything follows the seed.
uint32_t RandomBits() {
    static std::random_device device;
    return engine::Clock::IsVirtual() ? uint32_t(engine::Random::Bits()) : device();
}

std::string MakeId() {
    // Drawn in separate declarations, because the order in which function arguments are evaluated
    // isn't fixed, and in virtual time the same seed must give the same id.
    const uint32_t a = RandomBits(), b = RandomBits(), c = RandomBits(), d = RandomBits();
    char id[37];
    // The layout of a random (version 4) UUID: 36 characters and the closing NUL. With b =
    // 0x12345678 the second and third groups are "1234-4678". The fourth keeps 14 bits of c and
    // sets the top two to binary 10, so 0xFFFF becomes "bfff".
    std::snprintf(id, sizeof(id), "%08x-%04x-4%03x-%04x-%04x%08x", a, b >> 16, b & 0xFFF,
                  0x8000 | (c >> 16 & 0x3FFF), c & 0xFFFF, d);
    return id;
}

std::string ReadRecordedId(const std::string& record) {
    try {
        return PlumoStudios::JsonUtilities::hashtableFromJson(record)["PlumoID"].Or(std::string());
    } catch (const engine::FormatError&) {
        return {}; // damaged
    }
}

// Older versions kept the id among the encrypted values, or only in the network service's record.
std::string MigrateOldId(SaveManager& saved) {
    if (saved.ContainsEncryptedKey(PersistentData::PRIVATE_SAVE_KEY)) {
        saved.AddEncryptedKey(PersistentData::PRIVATE_SAVE_KEY);
        // The old and the new place share one key, so the id is read, removed and only then saved
        // again; removing it last would lose it. An empty value falls through to the other
        // sources.
        const std::string id = saved.Load(PersistentData::PRIVATE_SAVE_KEY, "");
        saved.Remove(PersistentData::PRIVATE_SAVE_KEY);
        if (!id.empty()) {
            Dorizuv::Log(TAG, "-CloudSaving- Loaded Private ID from old source (encrypted save file) is: " +
                                  Masked(id));
            saved.Save(PersistentData::PRIVATE_SAVE_KEY, id);
            return id;
        }
    }
    const std::string id = saved.Load(PersistentData::PRIVATE_SAVE_KEY, "");
    if (!id.empty()) return id;
    const std::string recorded = ReadRecordedId(saved.Load(NETWORK_SAVE_KEY, ""));
    if (!recorded.empty()) {
        Dorizuv::Log(
            TAG, "-CloudSaving- Detected Plumo Network persistent data hashtable. Moving the private ID to "
                 "current saved location as part of an update.");
        // Saved under the current key, so the next start finds it without the network record,
        // which stays as it is.
        saved.Save(PersistentData::PRIVATE_SAVE_KEY, recorded);
    }
    return recorded;
}

void LoadIds(SaveManager& saved) {
    s_State.PrivateId = MigrateOldId(saved);
    if (s_State.PrivateId.empty()) {
        s_State.IsNew = true;
        s_State.PrivateId = MakeId();
        // Saved at once, or the next start would make another id and the user would seem new
        // again.
        saved.Save(PersistentData::PRIVATE_SAVE_KEY, s_State.PrivateId);
    }
    Dorizuv::Log(TAG, "-CloudSaving- Loaded Private ID is: " + Masked(s_State.PrivateId));
    // An id that SavePublicId set before the load is kept. Unlike the private id, a missing public
    // one stays empty.
    if (s_State.PublicId.empty()) s_State.PublicId = saved.Load(PersistentData::PUBLIC_SAVE_KEY, "");
    if (!s_State.PublicId.empty())
        Dorizuv::Log(TAG, "-CloudSaving- Loaded Public ID is: " + Masked(s_State.PublicId));
}

} // namespace

void PersistentData::LoadData(engine::Callback<> onLoaded) {
    // Added before the checks, so a call made during a load is answered by the load already
    // running.
    s_State.OnLoaded.Add(std::move(onLoaded));
    if (s_State.IsLoading) return; // called during the load, which will call back
    if (!s_State.IsLoaded) {
        s_State.IsLoading = true;
        const bool isRead = engine::CatchAndLog("user ids", [] { LoadIds(SaveManager::Instance()); });
        s_State.IsLoading = false;
        // After a failure the callbacks stay queued, and the next call tries again.
        if (!isRead) return;
        s_State.IsLoaded = true;
    }
    // The list is emptied before it is called, so each callback runs once, and one that calls
    // LoadData again adds to a fresh list and not to the one being run.
    std::exchange(s_State.OnLoaded, {})();
}

static void RegisterProvider() {
    Plumo::HardwareManager::UUIDProvider.Add(+[](std::string& id) {
        // The provider may be asked before anything has loaded the ids. No callback is needed,
        // since LoadData does its work before it returns.
        PersistentData::LoadData(nullptr);
        id = s_State.PrivateId;
    });
}
LOAD_HOOK(0, RegisterProvider)

const std::string& PersistentData::PrivateId() { return s_State.PrivateId; }
const std::string& PersistentData::PublicId() { return s_State.PublicId; }
bool PersistentData::NewPrivateId() { return s_State.IsNew; }
bool PersistentData::IsLoadInProgress() { return s_State.IsLoading; }

void PersistentData::SavePublicId(std::string id) {
    s_State.PublicId = std::move(id);
    SaveString(PUBLIC_SAVE_KEY, s_State.PublicId);
}

// The callback runs before this returns, with an empty text for a missing key. The text is a
// temporary, so a callback that needs it later must copy it.
void PersistentData::LoadString(std::string_view key, engine::Callback<const std::string&> onLoaded) {
    onLoaded(SaveManager::Instance().Load(key, ""));
}
void PersistentData::SaveString(std::string_view key, std::string_view value) {
    SaveManager::Instance().Save(key, value);
}
void PersistentData::Remove(std::string_view key) { SaveManager::Instance().Remove(key); }

} // namespace com::plumo::saving::cloud
