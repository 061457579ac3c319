// Stubs of an Android phone's own classes for a desktop: facts come from the device's profile, files stay in the
// data folder, and what only a phone can do is written to the log.
#include "platform/desktop_platform.h"

#include "core/texts/text.h"
#include "core/time/delay_call.h"
#include "core/time/update_runner.h"
#include "engine/application.h"
#include "engine/host/files.h"
#include "engine/host/input.h"
#include "engine/host/platform_calls.h"
#include "engine/host/preferences.h"
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "engine/rehearsal.h"
#include "platform/store_localization.h"

#include <SDL.h>
#include <unicode/ucurr.h>
#include <unicode/uloc.h>
#include <unicode/unum.h>
#include <unicode/ustring.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <optional>
#include <set>
#include <utility>

namespace Plumo {

using namespace engine;

namespace {

// The names of the objects that receive messages, links that wait for one, and the button chosen by a test.
struct Listeners {
    // Empty until the game registers a listener. Reachability messages are then dropped, while
    // links wait in the list below.
    std::string Reachability, Links;
    std::vector<std::string> PendingLinks;
    std::optional<int> NextAlertButton;
};
RuntimeScoped<Listeners> s_Listeners;

// Throws when the caller passed too few arguments. The message counts from one, so index 0 is
// reported as "argument 1".
const Value& Argument(const List& arguments, size_t index) {
    if (index >= arguments.size())
        throw ArgumentOutOfRange("argument " + std::to_string(index + 1) + " of a platform call");
    return arguments[index];
}
// The argument has to be there, or Argument throws; the empty text is a fallback only for one that
// is present but gives no text.
std::string Text(const List& arguments, size_t index) {
    return Argument(arguments, index).Or<std::string>({});
}

// Answers calls that have no meaning on a desktop, so that the caller still gets a result, an
// empty one.
Value DoNothing(const List&) { return {}; }

const DeviceProfile& Profile() { return Device::Profile(); }

// --- Files: a folder and a name, below the device's storage unless the folder says otherwise

std::string StoredFile(const List& arguments) {
    // Folder "saves" and name "a.txt" give "saves/a.txt" below the external folder. "/data/" and
    // "a.txt" give "/data/a.txt", since a leading slash marks a full path and a trailing one isn't
    // doubled.
    const std::string folder = Text(arguments, 0), name = Text(arguments, 1);
    const std::string root = folder.starts_with('/') ? "" : Files::ExternalFolder() + "/";
    return root + folder + (folder.empty() || folder.ends_with('/') ? "" : "/") + name;
}

// Accepts names with or without the folder: "intro.mp4" and "streaming/intro.mp4" find the same
// file. An empty result means that there is none, which HasStreamingFile relies on.
std::string StreamingFile(std::string name) {
    static constexpr std::string_view FOLDER = "streaming/";
    return Resources::FindFile(name.starts_with(FOLDER) ? name : std::string(FOLDER) + name);
}
Value HasStreamingFile(const List& arguments) { return !StreamingFile(Text(arguments, 0)).empty(); }

// Name, folder in the content, path on the disk → that path, or an empty text when the file can't be written.
Value CopyStreamingFile(const List& arguments) {
    const std::string folder = Text(arguments, 1), target = Text(arguments, 2);
    const std::string source =
        StreamingFile(folder.empty() ? Text(arguments, 0) : folder + "/" + Text(arguments, 0));
    const std::optional<std::string> bytes = source.empty() ? std::nullopt : Resources::ReadFile(source);
    // A source that isn't found or can't be read also gives the empty text. A file of zero bytes
    // is still copied, because the test asks whether there was a result, not how long it is.
    return bytes && Files::Write(target, *bytes) ? target : std::string();
}

// The names in one folder of the content.
Value ListContentFolder(const List& arguments) {
    const std::string folder = Text(arguments, 0);
    // A set, because several content folders can hold the same name; it is listed once, and the
    // names come out sorted.
    std::set<std::string> names;
    // An empty name stands for the top of the content. A path that fails the check gives an empty
    // list.
    if (folder.empty() || Resources::IsSafePath(folder)) {
        for (const std::string& content : Resources::Folders()) {
            // With an error code, a content folder that lacks this subfolder is passed over;
            // without one, opening it would throw.
            std::error_code error;
            for (const auto& entry : std::filesystem::directory_iterator(content + "/" + folder, error))
                names.insert(entry.path().filename().string());
        }
    }
    return List(names.begin(), names.end());
}

// Preferences are deleted by a call of their own, and the result tells only about the data folder.
Value ClearAllData(const List&) {
    Preferences::DeleteAll();
    return Files::Delete(Files::Folder());
}

// --- Stores and settings

Value OpenStorePage(const List& arguments) { return OpenAddress(Text(arguments, arguments.size() - 1)); }

// Writes the call and its arguments on one line, each argument in quotes: "mail:" with the texts a
// and b becomes mail: "a" "b". The caller gets an empty value.
Value LogCall(const char* what, const List& arguments) {
    std::string line = what;
    for (const Value& argument : arguments) line += " \"" + argument.ToText() + "\"";
    Log::Info(line);
    return {};
}

// The Escape key plays the phone's back button. It is released at once, or it would count as held
// down.
Value PressBack(const List&) {
    Input::Key(eKey::ESCAPE, true);
    Input::Key(eKey::ESCAPE, false);
    return {};
}

// --- Alerts: title, message, cancel button, other buttons joined by a separator, listener, whether it can be
// cancelled

std::vector<std::string> Split(const std::string& text, const std::string& separator) {
    std::vector<std::string> parts;
    // No text means no parts, but gaps inside a text are kept: "A|" split at "|" gives "A" and an
    // empty part.
    if (text.empty()) return parts;
    size_t begin = 0;
    // An empty separator is found at every position without moving on, so it is ruled out first,
    // and the text then stays whole.
    for (size_t end; !separator.empty() && (end = text.find(separator, begin)) != text.npos;
         begin = end + separator.size())
        parts.push_back(text.substr(begin, end - begin));
    parts.push_back(text.substr(begin));
    return parts;
}

// Shows the alert as a message box over the game, and returns the button that was pressed.
int ShowMessageBox(const std::string& title, const std::string& message,
                   const std::vector<std::string>& buttons) {
    std::vector<SDL_MessageBoxButtonData> data;
    // The id of a button is its index, so the result can be used directly as an index into the
    // list. Button 0 is the one that the Escape key presses. The texts are only pointed to, which
    // works because the list outlives the box.
    for (size_t i = 0; i < buttons.size(); ++i)
        data.push_back(
            {i == 0 ? uint32_t(SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT) : 0, int(i), buttons[i].c_str()});
    const SDL_MessageBoxData box{
        0, SDL_GetKeyboardFocus(), title.c_str(), message.c_str(), int(data.size()), data.data(), nullptr};
    int pressed = 0;
    if (SDL_ShowMessageBox(&box, &pressed) != 0) Log::Warning(std::string("no alert: ") + SDL_GetError());
    // A negative id stands for no button at all, and is treated as button 0, the cancel button.
    return std::max(pressed, 0);
}

Value ShowPopup(const List& arguments) {
    const std::string title = Text(arguments, 0), message = Text(arguments, 1), listener = Text(arguments, 5);
    std::vector<std::string> buttons = Split(Text(arguments, 3), Text(arguments, 4));
    // The cancel button goes in front of the others and becomes number 0, which the reply below
    // relies on. With "No" as cancel and "Yes" and "Later" as others, the numbers are 0, 1 and 2.
    // It also means that the list is never empty.
    buttons.insert(buttons.begin(), Text(arguments, 2));
    Log::Info("alert: \"" + title + "\" \"" + message + "\"");
    // Taken and cleared when the alert is requested, so a test's choice serves exactly one alert,
    // even if another is requested before this one is answered.
    const std::optional<int> chosen = std::exchange(s_Listeners.NextAlertButton, std::nullopt);
    // Captures copies, since the posted work may run after this function has returned.
    Post([=] {
        // A test's choice comes first and is clamped to the buttons there are: 7 becomes 2 when
        // there are three. Under a virtual clock the cancel button is taken without a box, because
        // a box would wait for a person.
        const int button = chosen               ? std::clamp(*chosen, 0, int(buttons.size()) - 1)
                           : Clock::IsVirtual() ? 0
                                                : ShowMessageBox(title, message, buttons);
        Log::Info("alert: \"" + buttons[size_t(button)] + "\" was pressed");
        // The listener gets the number as text, and the method depends on it: 0 goes to the cancel
        // method, 2 goes to the other one as "2". Without a listener the press is only logged.
        if (!listener.empty())
            SendMessage(listener, button == 0 ? "OnNativePopupCancel" : "OnNativePopupOtherButton",
                        std::to_string(button));
    });
    return {};
}

// --- Listeners

void NotifyReachability() {
    // Every kind of connection counts as reachable; only NONE doesn't.
    const bool isReachable = Device::Profile().Reachability != eReachability::NONE;
    if (!s_Listeners.Reachability.empty())
        PlatformMessage(s_Listeners.Reachability, "InternetIsReachableCallback",
                        isReachable ? "true" : "false");
}
// The new listener replaces the former one and hears the present state at once. Otherwise it would
// know nothing until the next change.
Value ListenToReachability(const List& arguments) {
    s_Listeners.Reachability = Text(arguments, 0);
    NotifyReachability();
    return {};
}

// Called when a listener registers and when a link arrives, so the two may come in either order.
// Without a listener the links stay in the list; with one they go out in the order of arrival.
void DeliverLinks() {
    if (s_Listeners.Links.empty()) return;
    for (std::string& link : s_Listeners.PendingLinks)
        PlatformMessage(s_Listeners.Links, "OnOpenUrl", std::move(link));
    // The texts were moved out above, so the entries have to go, or the next delivery would send
    // them again.
    s_Listeners.PendingLinks.clear();
}
Value ListenToLinks(const List& arguments) {
    s_Listeners.Links = Text(arguments, 0);
    DeliverLinks();
    return {};
}

// The phone's permission dialog: a message box in a window. In a rehearsal the result comes from the device's profile,
// after a second.
Value RequestPermission(const List& arguments) {
    // Argument 0 isn't read, because the profile has a single answer for all permissions. The
    // other two name the object and the method that get the result.
    const std::string object = Text(arguments, 1), method = Text(arguments, 2);
    // Holds copies of both names, as it is called after this function has returned.
    const auto report = [=](bool isGranted) {
        PlatformMessage(object, method, isGranted ? "GRANTED" : "DENIED");
    };
    if (Clock::IsVirtual())
        DelayCall::BySeconds(1, {&UpdateRunner::Instance(), [=] { report(Profile().GrantsPermissions); }});
    else
        Post([=] {
            // A profile that denies permissions answers without showing the box. Otherwise only
            // button 1, "Yes", grants; Escape gives 0 and so denies.
            report(Profile().GrantsPermissions &&
                   ShowMessageBox(Profile().Name, "Does the game get this permission?", {"No", "Yes"}) == 1);
        });
    return {};
}

// The store reports a second after the start, as on a phone.
void ConnectToStore() {
    // A profile with neither country nor currency stands for a device without a store, so no
    // report comes. One of the two is enough for a report.
    if (Profile().StoreCountry.empty() && Profile().StoreCurrency.empty()) return;
    // The currency is read when the second is over, not when the call is planned. The plus sign
    // turns the lambda into a plain function pointer.
    DelayCall::BySeconds(1, +[] { StoreLocalization::OnStoreReady(Profile().StoreCurrency); });
}
LOAD_HOOK(0, ConnectToStore)

// The game starts only the activity that downloads files from the store. A desktop has no store, so it fails.
Value StartActivity(const List& arguments) {
    // The failure is sent from here because no activity runs that could report it. The call is
    // logged as well.
    PlatformMessage("OBBDownloader", "DownloadFailed", "2");
    return LogCall("starts", arguments);
}

// --- Languages

// "zh_CN_#Hans" → "zh-Hans-CN"
Value LocaleTag(const List&) {
    std::vector<std::string> parts = Split(Device::Profile().Locale, "_");
    // Only a locale of three parts with a marked script is reordered, since the tag wants the
    // script before the country. Others are just joined with hyphens: "pt_BR" becomes "pt-BR", and
    // "en" stays as it is.
    if (parts.size() == 3 && parts[2].starts_with('#')) {
        std::swap(parts[1], parts[2]);
        parts[1].erase(0, 1);
    }
    std::string tag;
    for (const std::string& part : parts) tag += (tag.empty() ? "" : "-") + part;
    return tag;
}

// Formats a price for a locale, in the currency of its country. A locale without a country gets the most likely one; US
// dollars if that has no currency.
Value FormatCurrency(const List& arguments) {
    char locale[ULOC_FULLNAME_CAPACITY] = {};
    // Shared by the steps below. ICU functions do nothing when they are handed a code that already
    // shows a failure, so one check isn't needed after each step.
    UErrorCode error = U_ZERO_ERROR;
    // Fills in script and country, for example "de" becomes "de_Latn_DE", which leads to the euro.
    uloc_addLikelySubtags(Text(arguments, 0).c_str(), locale, sizeof(locale), &error);
    UNumberFormat* format = unum_open(UNUM_CURRENCY, nullptr, 0, locale, nullptr, &error);
    UChar price[64] = {}, currency[4] = {};
    // Has its own error code, because a country without a currency is an expected case and mustn't
    // stop the steps that follow.
    UErrorCode unknown = U_ZERO_ERROR;
    // A currency code has three letters, and the fourth place is for the terminator. Any other
    // length means that none was found.
    if (ucurr_forLocale(locale, currency, 4, &unknown) != 3)
        unum_setTextAttribute(format, UNUM_CURRENCY_CODE, u"USD", 3, &error);
    unum_formatDouble(format, Argument(arguments, 1).Number(), price, 64, nullptr, &error);
    unum_close(format);
    // One UTF-16 unit takes at most 3 bytes in UTF-8, so 64 units fit into 192 bytes. The buffer
    // starts as zeros, so a failure in an earlier step gives an empty text.
    char text[3 * 64] = {};
    u_strToUTF8(text, sizeof text, nullptr, price, -1, &error);
    return text;
}

// Pairs the names of the phone's classes and methods with the functions that answer for them here.
// The functions read the profile when they are called and not when the table is built, so a step
// that edits the profile changes later answers. A method that takes arguments has to read them in
// the order in which the game passes them.
const PlatformClass s_Classes[] = {
    {"com.NativeUtilities.Utils.Utils",
     {
         {"GetApplicationVersionCode", [](const List&) -> Value { return Profile().VersionCode; }},
         {"GetApplicationVersion", [](const List&) -> Value { return Profile().Version; }},
         {"GetApplicationName", [](const List&) -> Value { return Profile().Name; }},
         {"GetDeviceArchitecture", [](const List&) -> Value { return Profile().Architecture; }},
         {"GetDeviceName", [](const List&) -> Value { return Profile().DeviceName; }},
         {"GetDeviceAPICodename", [](const List&) -> Value { return "REL"; }},
         {"GetDeviceAPILevel", [](const List&) -> Value { return Profile().ApiLevel; }},
         {"GetDeviceAudioSource", [](const List&) -> Value { return Profile().AudioOutput; }},
         {"GetDeviceVolume", [](const List&) -> Value { return Profile().Volume; }},
         {"GetDeviceCameraAvailability", [](const List&) -> Value { return 0; }},
         {"CheckIfPrimaryCameraAvailable", [](const List&) -> Value { return false; }},
         {"DeviceHasMicrophone", [](const List&) -> Value { return Profile().HasMicrophone; }},
         {"getUserCountry", [](const List&) -> Value { return Device::Country(); }},
         {"GetDeviceUptime", [](const List&) -> Value { return int64_t(Clock::Real() * 1000); }},
         {"GetDeviceFreeSpace",
          [](const List&) -> Value {
              // A negative number in the profile means that the disk of the desktop is asked. Zero
              // is a real value and plays a full device.
              return Profile().FreeBytes >= 0 ? Profile().FreeBytes : Files::FreeBytes();
          }},
         {"GetTotalDeviceSpace",
          [](const List&) -> Value {
              // Same rule as for the free space: only a negative number falls back to the real
              // disk.
              return Profile().TotalBytes >= 0 ? Profile().TotalBytes : Files::TotalBytes();
          }},
         {"GetExternalStorageDirectory", [](const List&) -> Value { return Files::ExternalFolder(); }},
         {"PersistentDataPath", [](const List&) -> Value { return Files::InternalFolder(); }},
         {"CreateLocalFile",
          [](const List& arguments) -> Value {
              // Folder and name come first, as StoredFile expects them, and the content is the
              // third argument.
              return Files::Write(StoredFile(arguments), Text(arguments, 2));
          }},
         {"RetrieveLocalFile",
          [](const List& arguments) -> Value { return Files::Read(StoredFile(arguments)).value_or(""); }},
         {"HasInternalFile",
          [](const List& arguments) -> Value { return Files::Exists(StoredFile(arguments)); }},
         {"MoveFileFromApkToDisk", CopyStreamingFile},
         {"MoveFileFromObbToDisk", CopyStreamingFile},
         {"fileExistsInStreamingAssets", HasStreamingFile},
         {"getAssetList", ListContentFolder},
         {"clearAllData", ClearAllData},
         {"GetInstalledApps", [](const List&) -> Value { return Profile().InstalledApps; }},
         {"IsAppInstalled",
          [](const List& arguments) -> Value {
              // The list is split at the commas first, so that whole names are compared: "com.a"
              // isn't found in "com.ab".
              return Contains(Split(Profile().InstalledApps, ","), Text(arguments, 0));
          }},
         {"IsYouTubeAppOnDevice", [](const List&) -> Value { return false; }},
         {"OpenGoogleStoreWithURL", OpenStorePage},
         {"OpenStore", OpenStorePage},
         {"OpenSettings",
          [](const List& arguments) { return LogCall("opens the device's settings", arguments); }},
         {"HideSystemUI", DoNothing},
         {"ShowSpinner", [](const List& arguments) { return LogCall("busy:", arguments); }},
         {"TriggerAndroidBackButton", PressBack},
     }},
    {"com.NativeUtilities.NativePopup.NativePopup", {{"ShowPopup", ShowPopup}}},
    {"com.NativeUtilities.NativeApp.NativeApp", {{"RegisterCallback", ListenToLinks}}},
    {"com.NativeUtilities.NetworkReachability.NetworkReachability",
     {{"InitializeReachabilityWrapper", ListenToReachability}}},
    {"com.HardwareManager.PlumoHardwareManager",
     {{"GetHardwareLocale", [](const List&) -> Value { return Profile().Locale; }}}},
    {"com.Permissions.Permissions",
     {{"AreRequiredPermissionsGranted", [](const List&) -> Value { return Profile().GrantsPermissions; }},
      {"CheckPermission", [](const List&) -> Value { return Profile().GrantsPermissions; }},
      {"RequestPermission", RequestPermission}}},
    {"com.PlumoIAP.PurchasingExtensions",
     {{"GetCountryCode",
       [](const List&) -> Value {
           // An unknown country is an empty value and not an empty text, so a caller can tell that
           // there is no answer.
           return Profile().StoreCountry.empty() ? Value() : Value(Profile().StoreCountry);
       }}}},
    {"com.plumo.sharing.SharingManager",
     {{"SendEmail", [](const List& arguments) { return LogCall("mail:", arguments); }}}},
    {"com.Core.OrientationInfo", // 1 portrait, 3 landscape
     {{"GetScreenOrientation",
       [](const List&) -> Value { return Screen::Width() < Screen::Height() ? 1 : 3; }}}},
    {"com.Plumo.Localization.Localization", {{"getLocaleID", LocaleTag}, {"formatCurrency", FormatCurrency}}},
    {"com.plumo.videos.Videos", {{"fileExistsInStreamingAssets", HasStreamingFile}}},
    {"com.SaveManager.AndroidFileStorage",
     {{"getExternalFilesDir", [](const List&) -> Value { return Files::ExternalFolder(); }},
      {"getFilesDir", [](const List&) -> Value { return Files::InternalFolder(); }}}},
    // Android's own
    {"android.app.Activity",
     {{"moveTaskToBack",
       [](const List&) -> Value {
           // Android's method returns whether the task was moved, hence the true.
           Application::MoveToBack();
           return true;
       }},
      {"getPackageName", [](const List&) -> Value { return Profile().Package; }},
      {"getObbDir", [](const List&) -> Value { return Files::ExternalFolder() + "/obb"; }},
      {"startActivity", StartActivity}}},
    {"android.os.Environment", {{"getExternalStorageState", [](const List&) -> Value { return "mounted"; }}}},
    {"android.content.pm.ApplicationInfo",
     {{"dataDir", [](const List&) -> Value { return Files::Folder(); }}}},
    {"androidx.core.content.ContextCompat", // 0 granted, -1 denied
     {{"checkSelfPermission", [](const List&) -> Value { return Profile().GrantsPermissions ? 0 : -1; }}}},
    {"java.io.File",
     {{"exists", [](const List& arguments) -> Value { return Files::Exists(Text(arguments, 0)); }}}},
};

// --- Steps of rehearsals

bool Network(RehearsalStep& step) {
    // Goes through SetReachability, so that the game's listener hears of the change; editing the
    // profile alone would be silent.
    SetReachability(step.IsOn(0) ? eReachability::LAN : eReachability::NONE);
    return true;
}

bool SetPermissions(RehearsalStep& step) {
    // Changes only the profile. Nobody is notified, and the new answer shows at the next check or
    // request. Any word other than "on" denies.
    Device::Edit().GrantsPermissions = step.Word(0) == "on";
    return true;
}

// The store's catalogue was updated: "store CA CAD" gives its country and currency.
bool Store(RehearsalStep& step) {
    // The country is set before the refresh, so code that asks for it during the refresh gets the
    // new one.
    Device::Edit().StoreCountry = step.Word(0);
    StoreLocalization::Refresh(step.Word(1));
    return true;
}

// Takes the whole rest of the line as the link and sends it the same way as any other, so it waits
// if no listener is registered yet.
bool Link(RehearsalStep& step) {
    ReceiveLink(step.Rest());
    return true;
}

REHEARSAL_STEP("network", Network)
REHEARSAL_STEP("permissions", SetPermissions)
REHEARSAL_STEP("store", Store)
REHEARSAL_STEP("link", Link)

} // namespace

void SetReachability(eReachability reachability) {
    // Setting the same state again sends no message, so a listener hears only of changes.
    if (Device::Profile().Reachability == reachability) return;
    // Has to come before the notification, which reads the new state from the profile.
    Device::Edit().Reachability = reachability;
    NotifyReachability();
}

// Meant to be called before the alert appears. 0 is the cancel button, a later call replaces an
// earlier one, and ShowPopup uses the choice up.
void SetNextAlertButton(int button) { s_Listeners.NextAlertButton = button; }

// Each link passes through the waiting list, even when a listener is there, so it can't overtake
// links that arrived earlier.
void ReceiveLink(std::string link) {
    s_Listeners.PendingLinks.push_back(std::move(link));
    DeliverLinks();
}

} // namespace Plumo
