/*
 * Asks Android for folders, files and permissions through one helper, TryCall, which turns an
 * exception into a log entry and a default value, so callers see an ordinary "no" or an empty
 * path.
 */
#include "services/saving/android_file_storage.h"

#include "core/texts/dorizuv.h"
#include "engine/host/platform_calls.h"

namespace Plumo::AndroidFileStorage {

template <class T> static T TryCall(std::string_view type, std::string_view operation,
                                    const engine::List& arguments = {}, T defaultValue = {}) {
    try {
        return engine::CallPlatform(type, operation, arguments).Or(defaultValue);
    } catch (const std::exception& failure) {
        Dorizuv::LogException("AndroidFileStorage", failure);
        return defaultValue;
    }
}

static constexpr std::string_view PLUGIN = "com.SaveManager.AndroidFileStorage";

std::string GetDataDirectoryPath() {
    return TryCall<std::string>("android.content.pm.ApplicationInfo", "dataDir");
}
std::string InternalFilesPath() {
    const std::string folder = GetDataDirectoryPath();
    // An empty folder stays empty. With "/files" appended, a failed call would look like a real
    // path.
    return folder.empty() ? folder : folder + "/files";
}
std::string ExternalFilesPath() { return TryCall<std::string>(PLUGIN, "getExternalFilesDir"); }
std::string PreferredFilesPath() { return TryCall<std::string>(PLUGIN, "getFilesDir"); }

bool FileExists(const std::string& path) { return TryCall<bool>("java.io.File", "exists", {path}); }

bool IsPermissionGranted(const std::string& name) {
    // These are Android's own result codes. DENIED must be passed as the default: TryCall's usual
    // one, 0, equals GRANTED, so a failed call would count as permission.
    constexpr int GRANTED = 0, DENIED = -1;
    return TryCall("androidx.core.content.ContextCompat", "checkSelfPermission", {name}, DENIED) == GRANTED;
}
bool IsExternalStorageWritable() { return IsPermissionGranted("android.permission.WRITE_EXTERNAL_STORAGE"); }

} // namespace Plumo::AndroidFileStorage
