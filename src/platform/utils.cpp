#include "platform/utils.h"

#include "core/texts/dorizuv.h"
#include "engine/host/platform_calls.h"
#include "engine/objects/log.h"
#include "engine/objects/scene_object.h"
#include "platform/hardware_device.h"
#include "platform/internet_reachability.h"

namespace Plumo {

namespace {

constexpr std::string_view CLASS = "com.NativeUtilities.Utils.Utils";
constexpr std::string_view DEBUG_TAG = "NativeUtilities";
constexpr const char* NATIVE_POPUP_BUTTON_NAME_SEPARATOR = "__-__";

template <class T = std::string> T Ask(std::string_view operation, const engine::List& arguments = {}) {
    const engine::Value answer = engine::CallPlatform(CLASS, operation, arguments);
    return answer.IsNull() ? T() : answer.As<T>();
}

void Tell(std::string_view operation, const engine::List& arguments = {}) {
    engine::CallPlatform(CLASS, operation, arguments);
}

} // namespace

std::string Utils::GetVersionCode() { return Ask("GetApplicationVersionCode"); }
std::string Utils::GetNativeApplicationVersion() { return Ask("GetApplicationVersion"); }
std::string Utils::GetVersionLabelString() { return GetNativeApplicationVersion() + " " + GetVersionCode(); }
std::string Utils::GetNativeApplicationName() { return Ask("GetApplicationName"); }

std::string Utils::GetAndroidDeviceArchitecture() { return Ask("GetDeviceArchitecture"); }
std::string Utils::GetDeviceName() { return Ask("GetDeviceName"); }
int32_t Utils::GetAndroidAPILevel() { return Ask<int32_t>("GetDeviceAPILevel"); }
std::string Utils::GetNativeSystemVersion() { return Ask("GetDeviceAPICodename"); }
std::string Utils::GetUserCountry() { return Ask("getUserCountry"); }
int64_t Utils::GetDeviceUptime() { return Ask<int64_t>("GetDeviceUptime"); }
float Utils::GetDeviceVolume() { return Ask<float>("GetDeviceVolume"); }
std::string Utils::GetDeviceAudioOutput() { return Ask("GetDeviceAudioSource"); }
eCameraAvailability Utils::GetDeviceCameraAvailability() {
    return eCameraAvailability(Ask<int32_t>("GetDeviceCameraAvailability"));
}
bool Utils::IsPrimaryCameraAvailable() { return Ask<bool>("CheckIfPrimaryCameraAvailable"); }
bool Utils::DeviceHasMicrophone() { return Ask<bool>("DeviceHasMicrophone"); }
bool Utils::IsInternalDevice() { return Hardware::Device::IsInternal(); }

int64_t Utils::GetAvailableFreeSpace() { return Ask<int64_t>("GetDeviceFreeSpace"); }
int64_t Utils::GetTotalDeviceSpace() { return Ask<int64_t>("GetTotalDeviceSpace"); }
std::string Utils::GetExternalStorageDirectory() { return Ask("GetExternalStorageDirectory"); }
std::string Utils::PersistentDataPath() { return Ask("PersistentDataPath"); }

bool Utils::CreateLocalFile(const std::string& filePath, const std::string& fileName,
                            const std::string& text) {
    if (Ask<bool>("CreateLocalFile", {filePath, fileName, text})) return true;
    Dorizuv::LogErrorFormat(DEBUG_TAG,
                            "Failed to create file (\"{0}\"). Check WRITE_EXTERNAL_STORAGE permission!",
                            filePath + "/" + fileName);
    return false;
}
std::string Utils::RetrieveLocalFile(const std::string& filePath, const std::string& fileName) {
    return Ask("RetrieveLocalFile", {filePath, fileName});
}
bool Utils::HasInternalFile(const std::string& filePath, const std::string& fileName) {
    return Ask<bool>("HasInternalFile", {filePath, fileName});
}
std::string Utils::MoveFileFromApkToDisk(const std::string& fileName, const std::string& filePath,
                                         const std::string& destinationAbsolutePath) {
    return Ask("MoveFileFromApkToDisk", {fileName, filePath, destinationAbsolutePath});
}
std::string Utils::MoveFileFromObbToDisk(const std::string& fileName, const std::string& filePath,
                                         const std::string& destinationAbsolutePath) {
    return Ask("MoveFileFromObbToDisk", {fileName, filePath, destinationAbsolutePath});
}
bool Utils::FileExistsInStreamingAssets(const std::string& filename) {
    return Ask<bool>("fileExistsInStreamingAssets", {filename});
}
std::vector<std::string> Utils::GetAndroidAssets(const std::string& path) {
    std::vector<std::string> names;
    for (const engine::Value& name : Ask<engine::List>("getAssetList", {path})) names.push_back(name.Text());
    return names;
}
void Utils::ClearData() {
    if (IsInternalDevice()) Tell("clearAllData");
}

std::string Utils::GetInstalledApps() { return Ask("GetInstalledApps"); }
bool Utils::IsAppInstalled(const std::string& urlScheme) {
    return !urlScheme.empty() && Ask<bool>("IsAppInstalled", {urlScheme});
}
bool Utils::IsYouTubeAppOnDevice() { return Ask<bool>("IsYouTubeAppOnDevice"); }
void Utils::OpenUrl(const std::string& url) {
    if (!url.empty()) engine::OpenAddress(url);
}
void Utils::OpenGoogleStore(const std::string& url) {
    if (!url.empty()) Tell("OpenGoogleStoreWithURL", {url});
}
void Utils::OpenStore(const std::string& appId, const std::string& url) {
    if (appId.empty() || url.empty() || !PlumoInternetReachability::Instance().IsInternetReachable()) return;
    Tell("OpenStore", {appId, url});
}
void Utils::OpenSettings() { Tell("OpenSettings"); }
void Utils::RequestReview() { engine::Log::Info("RequestReview is only supported on iOS"); }
void Utils::SetApplicationIconBadgeNumber(int) {
    engine::Log::Info("SetApplicationBadgeNumber is only supported on iOS");
}

void Utils::HideSystemUI() { Tell("HideSystemUI"); }
void Utils::TriggerAndroidBackButton() { Tell("TriggerAndroidBackButton"); }
void Utils::ShowSpinner(bool show, bool useOverlay, const std::string& callbackObjectName) {
    SpinnerShown(show);
    Tell("ShowSpinner", {show, useOverlay, callbackObjectName});
}

void Utils::ShowNativePopup(const std::string& title, const std::string& message,
                            const std::string& cancelButtonTitle,
                            const std::vector<std::string>& otherButtonTitles,
                            engine::SceneObject* nativePopupDelegate, bool setCancelable) {
    if (cancelButtonTitle.empty())
        return Dorizuv::LogError("Utils: A Native Popup must have a cancel button.");
    if (title.empty() && message.empty())
        return Dorizuv::LogError("Utils: A Native Popup must have a title or a message.");

    std::string others;
    for (const std::string& other : otherButtonTitles)
        if (!other.empty()) others += (others.empty() ? "" : NATIVE_POPUP_BUTTON_NAME_SEPARATOR) + other;
    const bool isHeard = nativePopupDelegate && nativePopupDelegate->FindComponent<INativePopupListener>();
    engine::CallPlatform("com.NativeUtilities.NativePopup.NativePopup", "ShowPopup",
                         {title, message, cancelButtonTitle, others, NATIVE_POPUP_BUTTON_NAME_SEPARATOR,
                          isHeard ? nativePopupDelegate->Name() : "", setCancelable});
}

void NativeApp::SetListener(const engine::SceneObject& object) {
    engine::CallPlatform("com.NativeUtilities.NativeApp.NativeApp", "RegisterCallback", {object.Name()});
}

} // namespace Plumo
