/*
 * Offers the phone's plugin classes as plain static functions: each names an operation, passes its
 * arguments and converts the untyped result. Get is for operations with a result and Call for
 * those without. Some functions check their arguments or the device first and then leave the
 * platform alone, and a few use the engine or the log instead of a plugin.
 */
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

// A null result becomes the default of the type: an empty text, 0, false or an empty list. Callers
// therefore can't tell "no answer" from a real 0 or an empty text. The type is a string unless the
// caller names another, as in Get<bool>.
template <class T = std::string> T Get(std::string_view operation, const engine::List& arguments = {}) {
    const engine::Value result = engine::CallPlatform(CLASS, operation, arguments);
    return result.IsNull() ? T() : result.As<T>();
}

void Call(std::string_view operation, const engine::List& arguments = {}) {
    engine::CallPlatform(CLASS, operation, arguments);
}

} // namespace

std::string Utils::GetVersionCode() { return Get("GetApplicationVersionCode"); }
std::string Utils::GetNativeApplicationVersion() { return Get("GetApplicationVersion"); }
// Version "1.2" with code "34" gives "1.2 34". The space is there even when one part is empty.
std::string Utils::GetVersionLabelString() { return GetNativeApplicationVersion() + " " + GetVersionCode(); }
std::string Utils::GetNativeApplicationName() { return Get("GetApplicationName"); }

std::string Utils::GetAndroidDeviceArchitecture() { return Get("GetDeviceArchitecture"); }
std::string Utils::GetDeviceName() { return Get("GetDeviceName"); }
int32_t Utils::GetAndroidAPILevel() { return Get<int32_t>("GetDeviceAPILevel"); }
// This is the codename of the API, a text; its number comes from GetAndroidAPILevel.
std::string Utils::GetNativeSystemVersion() { return Get("GetDeviceAPICodename"); }
// Operations are found by name at run time, so the spelling has to match the plugin exactly,
// including the small first letter here. The compiler can't notice a mistake.
std::string Utils::GetUserCountry() { return Get("getUserCountry"); }
int64_t Utils::GetDeviceUptime() { return Get<int64_t>("GetDeviceUptime"); }
float Utils::GetDeviceVolume() { return Get<float>("GetDeviceVolume"); }
std::string Utils::GetDeviceAudioOutput() { return Get("GetDeviceAudioSource"); }
eCameraAvailability Utils::GetDeviceCameraAvailability() {
    // The number is cast without a check of its range, so the plugin has to count in the order of
    // the enum: 0 is NONE, 3 is BOTH. No answer gives NONE too.
    return eCameraAvailability(Get<int32_t>("GetDeviceCameraAvailability"));
}
bool Utils::IsPrimaryCameraAvailable() { return Get<bool>("CheckIfPrimaryCameraAvailable"); }
bool Utils::DeviceHasMicrophone() { return Get<bool>("DeviceHasMicrophone"); }
bool Utils::IsInternalDevice() { return Hardware::Device::IsInternal(); }

// Gives 0 when the platform doesn't answer. The check at the start and the budget of PlumoUnzipper
// then behave as if the disk were full.
int64_t Utils::GetAvailableFreeSpace() { return Get<int64_t>("GetDeviceFreeSpace"); }
int64_t Utils::GetTotalDeviceSpace() { return Get<int64_t>("GetTotalDeviceSpace"); }
std::string Utils::GetExternalStorageDirectory() { return Get("GetExternalStorageDirectory"); }
std::string Utils::PersistentDataPath() { return Get("PersistentDataPath"); }

bool Utils::CreateLocalFile(const std::string& filePath, const std::string& fileName,
                            const std::string& text) {
    // The plugin gets folder and name separately; they are joined only for the message. No answer
    // counts as a failure.
    if (Get<bool>("CreateLocalFile", {filePath, fileName, text})) return true;
    Dorizuv::LogErrorFormat(DEBUG_TAG,
                            "Failed to create file (\"{0}\"). Check WRITE_EXTERNAL_STORAGE permission!",
                            filePath + "/" + fileName);
    return false;
}
std::string Utils::RetrieveLocalFile(const std::string& filePath, const std::string& fileName) {
    // The result is empty for an empty file and also when the platform returns null;
    // HasInternalFile is the separate question whether a file is there.
    return Get("RetrieveLocalFile", {filePath, fileName});
}
bool Utils::HasInternalFile(const std::string& filePath, const std::string& fileName) {
    return Get<bool>("HasInternalFile", {filePath, fileName});
}
std::string Utils::MoveFileFromApkToDisk(const std::string& fileName, const std::string& filePath,
                                         const std::string& destinationAbsolutePath) {
    return Get("MoveFileFromApkToDisk", {fileName, filePath, destinationAbsolutePath});
}
std::string Utils::MoveFileFromObbToDisk(const std::string& fileName, const std::string& filePath,
                                         const std::string& destinationAbsolutePath) {
    return Get("MoveFileFromObbToDisk", {fileName, filePath, destinationAbsolutePath});
}
bool Utils::FileExistsInStreamingAssets(const std::string& filename) {
    return Get<bool>("fileExistsInStreamingAssets", {filename});
}
std::vector<std::string> Utils::GetAndroidAssets(const std::string& path) {
    std::vector<std::string> names;
    // Get returns the list by value, and the loop keeps that temporary alive until its end.
    // Without an answer there are no names.
    for (const engine::Value& name : Get<engine::List>("getAssetList", {path})) names.push_back(name.Text());
    return names;
}
void Utils::ClearData() {
    // The check keeps the data on players' phones: there the call does nothing, and logs nothing
    // either.
    if (IsInternalDevice()) Call("clearAllData");
}

std::string Utils::GetInstalledApps() { return Get("GetInstalledApps"); }
bool Utils::IsAppInstalled(const std::string& urlScheme) {
    // An empty scheme counts as not installed, without a call to the platform.
    return !urlScheme.empty() && Get<bool>("IsAppInstalled", {urlScheme});
}
bool Utils::IsYouTubeAppOnDevice() { return Get<bool>("IsYouTubeAppOnDevice"); }
void Utils::OpenUrl(const std::string& url) {
    // Goes through the engine's own function and not through the plugin class, unlike the two
    // store functions below.
    if (!url.empty()) engine::OpenAddress(url);
}
void Utils::OpenGoogleStore(const std::string& url) {
    if (!url.empty()) Call("OpenGoogleStoreWithURL", {url});
}
void Utils::OpenStore(const std::string& appId, const std::string& url) {
    // Reachability is asked for last, only when both texts are there. The caller isn't told when
    // the request is dropped.
    if (appId.empty() || url.empty() || !PlumoInternetReachability::Instance().IsInternetReachable()) return;
    Call("OpenStore", {appId, url});
}
void Utils::OpenSettings() { Call("OpenSettings"); }
void Utils::RequestReview() { engine::Log::Info("RequestReview is only supported on iOS"); }
void Utils::SetApplicationIconBadgeNumber(int) {
    engine::Log::Info("SetApplicationBadgeNumber is only supported on iOS");
}

void Utils::HideSystemUI() { Call("HideSystemUI"); }
void Utils::TriggerAndroidBackButton() { Call("TriggerAndroidBackButton"); }
void Utils::ShowSpinner(bool show, bool useOverlay, const std::string& callbackObjectName) {
    // Listeners hear of it before the phone does, so touches are already off when the indicator
    // appears. The event is raised on each call, even if the state stays the same.
    SpinnerShown(show);
    Call("ShowSpinner", {show, useOverlay, callbackObjectName});
}

void Utils::ShowNativePopup(const std::string& title, const std::string& message,
                            const std::string& cancelButtonTitle,
                            const std::vector<std::string>& otherButtonTitles,
                            engine::SceneObject* nativePopupDelegate, bool setCancelable) {
    // When this check or the next one fails, no alert appears and the delegate hears nothing, so a
    // caller mustn't wait for an answer.
    if (cancelButtonTitle.empty())
        return Dorizuv::LogError("Utils: A Native Popup must have a cancel button.");
    if (title.empty() && message.empty())
        return Dorizuv::LogError("Utils: A Native Popup must have a title or a message.");

    std::string others;
    // The titles travel as one text, with the separator sent beside it so that both sides agree on
    // it. Empty titles are left out and later ones move up: "Yes", "" and "No" become
    // "Yes__-__No". A title that contains the separator itself couldn't be told from two titles.
    for (const std::string& other : otherButtonTitles)
        if (!other.empty()) others += (others.empty() ? "" : NATIVE_POPUP_BUTTON_NAME_SEPARATOR) + other;
    // The platform gets the name of the object, not a pointer. The name is empty when there is no
    // delegate or when it has no INativePopupListener, since nobody could take the answer.
    const bool listens = nativePopupDelegate && nativePopupDelegate->FindComponent<INativePopupListener>();
    engine::CallPlatform("com.NativeUtilities.NativePopup.NativePopup", "ShowPopup",
                         {title, message, cancelButtonTitle, others, NATIVE_POPUP_BUTTON_NAME_SEPARATOR,
                          listens ? nativePopupDelegate->Name() : "", setCancelable});
}

void NativeApp::SetListener(const engine::SceneObject& object) {
    // Only the present name is handed over, so an object that is renamed later has to be
    // registered again.
    engine::CallPlatform("com.NativeUtilities.NativeApp.NativeApp", "RegisterCallback", {object.Name()});
}

} // namespace Plumo
