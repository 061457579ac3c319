#pragma once
// The two ids by which the account service knows a user: the private one, made once for each installation (it
// also names the device elsewhere), and the public one, which the service hands out. Together they are the
// login, so neither is written to a log in full.
#include "engine/objects/event.h"

#include <string>
#include <string_view>

namespace com::plumo::saving::cloud {

class PersistentData {
public:
    static constexpr const char* PRIVATE_SAVE_KEY = "PLUMO_UNIQUE_USER_ID";
    static constexpr const char* PUBLIC_SAVE_KEY = "CloudSaveId";

    // Reads the ids once a run, making the private one if there is none, then calls back; all before it returns.
    static void LoadData(engine::Callback<> onLoaded);

    static const std::string& PrivateId(); // empty until loaded, like the public one
    static const std::string& PublicId();  // also empty until the service has given one
    static bool NewPrivateId();            // made in this run
    static void SavePublicId(std::string id);

    static void LoadString(std::string_view key, engine::Callback<const std::string&> onLoaded);
    static void SaveString(std::string_view key, std::string_view value);
    static void Remove(std::string_view key);
    static bool IsLoadInProgress();
};

} // namespace com::plumo::saving::cloud
