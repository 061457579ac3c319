/*
 * Finds the expansion files on the device and starts the platform's downloader when the main one
 * is missing. The result comes back later as a message to DownloadCompleted or DownloadFailed,
 * which pass it on to the two callbacks. If the file is already there, the success callback runs
 * inside DownloadOBB, so callbacks have to be set before that call.
 */
#include "shell/launch/obb_downloader.h"

#include "core/texts/dorizuv.h"
#include "core/texts/table_reader.h"
#include "engine/host/files.h"
#include "engine/host/platform_calls.h"
#include "platform/utils.h"

namespace Plumo {

REGISTER_TYPE(OBBDownloader)

static constexpr std::string_view ACTIVITY = "android.app.Activity";

void OBBDownloader::Describe(engine::Type<OBBDownloader>& type) {
    type.Inherits<SubjectObserver>();
    // The messages find these methods by the registered names, so the texts must match what the
    // downloader sends.
    type.Method("DownloadCompleted", &OBBDownloader::DownloadCompleted);
    type.Method("DownloadFailed", &OBBDownloader::DownloadFailed);
}

std::string OBBDownloader::GetExpansionFilePath() {
    const bool isMounted =
        engine::CallPlatform("android.os.Environment", "getExternalStorageState").Is("mounted");
    return isMounted ? engine::CallPlatform(ACTIVITY, "getObbDir").Or(std::string()) : "";
}

// With version code 12 and package "com.example.game", the main file is
// "main.12.com.example.game.obb". A file with another version code isn't found, and an empty
// folder ends the search early.
static std::string FindExpansionFile(std::string_view type, const std::string& folder) {
    if (folder.empty()) return {};
    const std::string package = engine::CallPlatform(ACTIVITY, "getPackageName").Text();
    std::string path = Format("{0}/{1}.{2}.{3}.obb", folder, type, Utils::GetVersionCode(), package);
    return engine::Files::Exists(path) ? path : "";
}
std::string OBBDownloader::GetMainOBBPath() { return FindExpansionFile("main", GetExpansionFilePath()); }
std::string OBBDownloader::GetPatchOBBPath(const std::string& expansionFilePath) {
    return FindExpansionFile("patch", expansionFilePath);
}

void OBBDownloader::DownloadOBB() {
    if (!GetMainOBBPath().empty()) return DownloadCompleted({});
    constexpr int FLAG_ACTIVITY_NO_ANIMATION = 65536;
    try {
        engine::CallPlatform(ACTIVITY, "startActivity", {"DownloaderActivity", FLAG_ACTIVITY_NO_ANIMATION});
    } catch (const engine::PlatformError& failure) {
        Dorizuv::LogError(
            "Exception occurred while attempting to start DownloaderActivity - is the AndroidManifest.xml "
            "incorrect?");
        Dorizuv::LogException(failure);
    }
}

void OBBDownloader::DownloadCompleted(std::string) {
    if (m_DownloadSucceeded.IsAlive()) m_DownloadSucceeded();
}
void OBBDownloader::DownloadFailed(std::string reason) {
    // No reason has the number -1, so it ends as "UNKNOWN", like a number outside the enumeration.
    // "0" gives "CANCELED" and "2" gives "FETCHING_URL".
    int32_t number = -1;
    TryConvert(reason, number);
    const std::string_view name = engine::NameOf(eDOWNLOADFAILEDREASON(number));
    if (m_DownloadFailed.IsAlive()) m_DownloadFailed(std::string(name.empty() ? "UNKNOWN" : name));
}

} // namespace Plumo
