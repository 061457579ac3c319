#pragma once
// The phone's general services: the results of its plugin classes as typed values. Nothing is cached. URLs and file
// names may come from downloaded documents; the host layer (engine/host) checks them.
#include "engine/objects/event.h"
#include "engine/objects/names.h"
#include "engine/objects/runtime_scoped.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {
class SceneObject;
}

namespace Plumo {

enum class eCameraAvailability { NONE, FRONT, BACK, BOTH, UNSPECIFIED_LOCATION };
ENUM_NAMES(eCameraAvailability, NONE, FRONT, BACK, BOTH, UNSPECIFIED_LOCATION)

// A component that is notified which button of a native alert was pressed: "0" is the cancel button, "1" the next.
class INativePopupListener {
public:
    virtual ~INativePopupListener() = default;
    virtual void OnNativePopupCancel(std::string buttonIndex) = 0;
    virtual void OnNativePopupOtherButton(std::string buttonIndex) = 0;
};

class Utils {
public:
    // --- The application
    static std::string GetVersionCode();
    static std::string GetApplicationRevision() { return GetVersionCode(); }
    static std::string GetNativeApplicationVersion();
    static std::string GetNativeApplicationShortVersion() { return GetNativeApplicationVersion(); }
    static std::string GetVersionLabelString(); // version and version code
    static std::string GetNativeApplicationName();

    // --- The device
    static std::string GetAndroidDeviceArchitecture();
    static std::string GetDeviceName();
    static int32_t GetAndroidAPILevel();
    static std::string GetNativeSystemVersion();
    static std::string GetUserCountry(); // empty when the phone has none
    static int64_t GetDeviceUptime();
    static float GetDeviceVolume(); // 0 to 1
    static bool IsDeviceVolumeOff() { return GetDeviceVolume() == 0; }
    static std::string GetDeviceAudioOutput();
    static eCameraAvailability GetDeviceCameraAvailability();
    static bool IsPrimaryCameraAvailable();
    static bool DeviceHasMicrophone();
    static bool IsInternalDevice(); // one of the maker's own

    // --- Storage, in bytes and in whole megabytes
    static int64_t GetAvailableFreeSpace();
    static int64_t GetTotalDeviceSpace();
    static double GetPreciseDeviceFreeSpace() { return double(GetAvailableFreeSpace() / 1048576); }
    static int32_t GetDeviceFreeSpace() { return int32_t(GetPreciseDeviceFreeSpace()); }
    static double ConvertBytesToMegabytes(int64_t bytes) {
        return double(float(bytes) * (1.0f / 1024) * (1.0f / 1024));
    }
    static std::string GetExternalStorageDirectory();
    static std::string PersistentDataPath();
    static bool CreateLocalFile(const std::string& filePath, const std::string& fileName,
                                const std::string& text);
    static std::string RetrieveLocalFile(const std::string& filePath, const std::string& fileName);
    static bool HasInternalFile(const std::string& filePath, const std::string& fileName);
    static std::string MoveFileFromApkToDisk(const std::string& fileName, const std::string& filePath,
                                             const std::string& destinationAbsolutePath);
    static std::string MoveFileFromObbToDisk(const std::string& fileName, const std::string& filePath,
                                             const std::string& destinationAbsolutePath);
    static bool FileExistsInStreamingAssets(const std::string& filename);
    static std::vector<std::string> GetAndroidAssets(const std::string& path);
    static void ClearData(); // on internal devices only

    // --- Other applications
    static std::string GetInstalledApps(); // joined by ","
    static bool IsAppInstalled(const std::string& urlScheme);
    static bool IsYouTubeAppOnDevice();
    static void OpenUrl(const std::string& url);
    static void OpenGoogleStore(const std::string& url);
    // Only while the internet can be reached.
    static void OpenStore(const std::string& appId, const std::string& url);
    static void OpenSettings();
    // Not available on this platform: they only write to the log.
    static void RequestReview();
    static void SetApplicationIconBadgeNumber(int badgeNumber);

    // --- Dialogs and system bars over the game
    static void HideSystemUI();
    static void TriggerAndroidBackButton();
    // The phone's busy indicator is shown or hidden; touches are off while it is shown (touch_manager.cpp).
    inline static engine::RuntimeScoped<engine::Event<bool>> SpinnerShown;
    static void ShowSpinner(bool show, bool useOverlay = false, const std::string& callbackObjectName = {});
    // An alert needs a cancel button, and a title or a message. The result goes to the delegate's listener,
    // if it has one.
    static void ShowNativePopup(const std::string& title, const std::string& message,
                                const std::string& cancelButtonTitle,
                                const std::vector<std::string>& otherButtonTitles = {},
                                engine::SceneObject* nativePopupDelegate = nullptr,
                                bool setCancelable = false);
};

namespace NativeApp {
// Sends the application's own events, such as links into it, to that object.
void SetListener(const engine::SceneObject& object);
} // namespace NativeApp

} // namespace Plumo
