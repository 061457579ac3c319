#include "services/saving/android_file_storage.h"

#include "core/texts/dorizuv.h"
#include "engine/host/platform_calls.h"

namespace Plumo::AndroidFileStorage {

template <class T> static T Ask(std::string_view type, std::string_view operation,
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
    return Ask<std::string>("android.content.pm.ApplicationInfo", "dataDir");
}
std::string InternalFilesPath() {
    const std::string folder = GetDataDirectoryPath();
    return folder.empty() ? folder : folder + "/files";
}
std::string ExternalFilesPath() { return Ask<std::string>(PLUGIN, "getExternalFilesDir"); }
std::string PreferredFilesPath() { return Ask<std::string>(PLUGIN, "getFilesDir"); }

bool FileExists(const std::string& path) { return Ask<bool>("java.io.File", "exists", {path}); }

bool IsPermissionGranted(const std::string& name) {
    constexpr int GRANTED = 0, DENIED = -1;
    return Ask("androidx.core.content.ContextCompat", "checkSelfPermission", {name}, DENIED) == GRANTED;
}
bool IsExternalStorageWritable() { return IsPermissionGranted("android.permission.WRITE_EXTERNAL_STORAGE"); }

} // namespace Plumo::AndroidFileStorage
