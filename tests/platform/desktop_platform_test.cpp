/*
 * Checks how the desktop program answers the calls that the game makes to a phone's native
 * classes, both by class and method name and through the game's own wrappers. Facts such as
 * version, locale and installed apps are read from an editable device profile. Answers that a
 * phone would give later come as messages to a named object, where a recording component collects
 * them while frames run. The last test does without the shared fixture, because it needs real time
 * and a real process.
 */
#include "core/texts/text.h"
#include "engine/data_folder.h"
#include "engine/host/device.h"
#include "engine/host/input.h"
#include "engine/host/platform_calls.h"
#include "engine/objects/log.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "log_capture.h"
#include "platform/desktop_platform.h"
#include "platform/hardware_manager.h"
#include "platform/utils.h"
#include "presentation/touch/touch_manager.h"
#include "temporary_content.h"

#include <SDL.h>

#include <fstream>

using namespace engine;
using namespace Plumo;

namespace {

// Records the messages that the platform sends to objects by name.
class Listener : public Component {
public:
    // The messages name their method as text, so each one must be registered here under exactly
    // that name. The letter given to the template marks which method was called.
    static void Describe(Type<Listener>& type) {
        type.Inherits<Component>();
        type.Method("OnNativePopupCancel", &Listener::Receive<'c'>);
        type.Method("OnNativePopupOtherButton", &Listener::Receive<'o'>);
        type.Method("InternetIsReachableCallback", &Listener::Receive<'r'>);
        type.Method("OnOpenUrl", &Listener::Receive<'u'>);
        type.Method("OnPermission", &Listener::Receive<'p'>);
    }
    // A reachability message with the text true is recorded as "r:true ", with a space at the end
    // to separate several messages.
    template <char What> void Receive(std::string text) {
        m_Received += std::string(1, What) + ":" + text + " ";
    }
    std::string m_Received;
};
REGISTER_TYPE(Listener)

constexpr const char *UTILS = "com.NativeUtilities.Utils.Utils",
                     *POPUP = "com.NativeUtilities.NativePopup.NativePopup";

class PlatformTest : public DataFolder {
protected:
    // The object's name is the address that the tests pass to the platform, so the two must agree.
    PlatformTest() { m_Listener = &SceneObject::Create("Listener").AddComponent<Listener>(); }
    // Runs one frame, in which waiting messages are delivered, and empties the record, so each
    // call returns only what came since the last one.
    std::string TakeMessages() {
        m_Runtime.Frame();
        return std::exchange(m_Listener->m_Received, {});
    }
    // The runtime comes first, as the listener's object is created in its scene.
    Runtime m_Runtime;
    Ref<Listener> m_Listener;
};

} // namespace

TEST_F(PlatformTest, UnknownNamesThrow) {
    // Names are compared exactly: here only the small v in version is wrong.
    EXPECT_THROW(CallPlatform(UTILS, "GetApplicationversion"), PlatformError);
    EXPECT_THROW(CallPlatform("com.Utils", "GetApplicationVersion"), PlatformError);
    EXPECT_EQ(CallPlatform(UTILS, "GetApplicationVersion").As<std::string>(), "1.0");
    // An override replaces the built-in answer of the same class and method for later calls.
    OverridePlatformCall(UTILS, "GetApplicationVersion", [](const List&) { return Value("2.5"); });
    EXPECT_EQ(CallPlatform(UTILS, "GetApplicationVersion").As<std::string>(), "2.5");
}

TEST_F(PlatformTest, ResultsArriveAsMessagesInALaterFrame) {
    // The fourth text holds two further buttons, divided by the separator that follows it in the
    // list.
    const List alert = {"Title", "Text", "No", "Yes__-__Later", "__-__", "Listener", true};
    CallPlatform(POPUP, "ShowPopup", alert);
    // Nothing may arrive during the call itself, since game code expects the answer in a later
    // frame.
    EXPECT_EQ(m_Listener->m_Received, "");
    EXPECT_EQ(TakeMessages(), "c:0 ");
    // Without a choice, the alert answered with button 0 through the cancel method. Button 2 goes
    // to the other method, with its number unchanged.
    SetNextAlertButton(2);
    CallPlatform(POPUP, "ShowPopup", alert);
    EXPECT_EQ(TakeMessages(), "o:2 ");

    CallPlatform("com.NativeUtilities.NetworkReachability.NetworkReachability",
                 "InitializeReachabilityWrapper", {"Listener"});
    EXPECT_EQ(TakeMessages(), "r:true ");
    // Setting the same state twice sends one message, as only a change is reported.
    SetReachability(eReachability::NONE);
    SetReachability(eReachability::NONE);
    EXPECT_EQ(TakeMessages(), "r:false ");

    // The link is kept until a listener registers, and is then delivered to it.
    ReceiveLink("game://story"); // before there is a listener
    EXPECT_EQ(TakeMessages(), "");
    CallPlatform("com.NativeUtilities.NativeApp.NativeApp", "RegisterCallback", {"Listener"});
    EXPECT_EQ(TakeMessages(), "u:game://story ");

    Device::Edit().GrantsPermissions = false;
    CallPlatform("com.Permissions.Permissions", "RequestPermission", {1, "Listener", "OnPermission"});
    // A refused permission also takes time: one frame isn't enough, but a second later the answer
    // is there.
    EXPECT_EQ(TakeMessages(), "") << "the dialog is still open";
    m_Runtime.RunFor(1);
    EXPECT_EQ(TakeMessages(), "p:DENIED ");
}

TEST_F(PlatformTest, FilesStayInTheDataFolder) {
    EXPECT_TRUE(CallPlatform(UTILS, "CreateLocalFile", {".GameFiles", "mark.json", "{}"}).As<bool>());
    EXPECT_TRUE(CallPlatform(UTILS, "HasInternalFile", {".GameFiles", "mark.json"}).As<bool>());
    // A slash at the end of the folder makes no difference.
    EXPECT_EQ(CallPlatform(UTILS, "RetrieveLocalFile", {".GameFiles/", "mark.json"}).As<std::string>(), "{}");
    // A path that leads out of the data folder is refused without an exception: writing returns
    // false and reading returns an empty text.
    EXPECT_FALSE(CallPlatform(UTILS, "CreateLocalFile", {"../..", "escaped", "x"}).As<bool>());
    EXPECT_EQ(CallPlatform(UTILS, "RetrieveLocalFile", {"/etc", "passwd"}).As<std::string>(), "");
    EXPECT_TRUE(CallPlatform(UTILS, "clearAllData").As<bool>());
    // Clearing removes what is in the folder but leaves the folder itself.
    EXPECT_TRUE(std::filesystem::is_empty(m_Folder));
    EXPECT_EQ(CallPlatform("android.content.pm.ApplicationInfo", "dataDir").As<std::string>() + "/files",
              CallPlatform(UTILS, "PersistentDataPath").As<std::string>());
}

TEST_F(PlatformTest, FactsComeFromTheDevicesProfile) {
    // This is a reference to the live profile, so the change of locale near the end takes effect
    // without another call.
    DeviceProfile& phone = Device::Edit();
    phone.Name = "Good Night";
    phone.Version = "2.5";
    phone.VersionCode = "31";
    phone.ApiLevel = 33;
    phone.Locale = "de_AT";
    phone.InstalledApps = "com.plumo.bath,com.plumo.beach";
    phone.HasMicrophone = true;
    // The wrappers are called while this table is built, so the profile must be filled in before
    // it.
    const std::pair<std::string, std::string> TEXTS[] = {
        {Utils::GetVersionLabelString(), "2.5 31"},
        {Utils::GetNativeApplicationName(), "Good Night"},
        {Utils::GetNativeSystemVersion(), "REL"},
        {Utils::GetUserCountry(), "AT"},
        {Utils::GetExternalStorageDirectory(), m_Folder + "/external"},
        {Utils::PersistentDataPath(), m_Folder + "/files"},
        {ToText(HardwareManager::GetDeviceInfo()["Country Code"]), "AT"},
    };
    for (const auto& [found, expected] : TEXTS) EXPECT_EQ(found, expected);
    EXPECT_EQ(Utils::GetAndroidAPILevel(), 33);
    EXPECT_TRUE(Utils::DeviceHasMicrophone());
    EXPECT_TRUE(HardwareManager::Instance().DeviceHasCamera())
        << "as all Android devices are taken to have one";
    EXPECT_EQ(Utils::GetDeviceCameraAvailability(), eCameraAvailability::NONE);
    EXPECT_FALSE(Utils::IsPrimaryCameraAvailable());
    EXPECT_TRUE(Utils::IsAppInstalled("com.plumo.beach"));
    // Only a whole entry of the comma-separated list counts: not the beginning of one, not an
    // empty name and not the list itself.
    for (const char* app : {"com.plumo", "", "com.plumo.bath,com.plumo.beach"})
        EXPECT_FALSE(Utils::IsAppInstalled(app)) << app;
    EXPECT_FALSE(Utils::IsYouTubeAppOnDevice());
    const int64_t uptime = Utils::GetDeviceUptime();
    m_Runtime.RunFor(2);
    // Uptime is in milliseconds, so two seconds add about 2000, with 20 allowed for the length of
    // a frame.
    EXPECT_NEAR(double(Utils::GetDeviceUptime() - uptime), 2000, 20);
    phone.Locale = "fr";
    EXPECT_EQ(NativeLocale::GetCountryCode(), "fr") << "a phone without a country";
}

TEST_F(PlatformTest, FilesAreCopiedFromTheGamesPackage) {
    const TemporaryContent files{{"streaming/films/moon.txt", "moon"}, {"streaming/stars.txt", "stars"}};
    Resources::SetFolders({files.Folder()});
    // Lists only the direct entries, by name: the folder films appears, but not the file inside
    // it.
    EXPECT_EQ(Utils::GetAndroidAssets("streaming"), (std::vector<std::string>{"films", "stars.txt"}));
    EXPECT_TRUE(Utils::GetAndroidAssets("../").empty());
    EXPECT_TRUE(Utils::FileExistsInStreamingAssets("films/moon.txt"));
    EXPECT_FALSE(Utils::FileExistsInStreamingAssets("films/sun.txt"));
    const std::string place = Utils::PersistentDataPath() + "/unpacked/moon.txt";
    // A copy returns its target path on success and an empty text on failure. The folder unpacked
    // isn't made by the test, so copying has to create it.
    EXPECT_EQ(Utils::MoveFileFromApkToDisk("moon.txt", "films", place), place);
    EXPECT_EQ(Files::Read(place), "moon");
    // The target already exists from the copy above and is overwritten.
    EXPECT_EQ(Utils::MoveFileFromObbToDisk("stars.txt", "", place), place);
    EXPECT_EQ(Files::Read(place), "stars");
    // Neither a missing source nor a target outside the data folder is copied, and the file from
    // before stays in place.
    EXPECT_EQ(Utils::MoveFileFromApkToDisk("sun.txt", "", place), "");
    EXPECT_EQ(Utils::MoveFileFromApkToDisk("stars.txt", "", "/etc/stars.txt"), "");

    // Listens from errors on, so a successful write must leave the log empty and a refused one
    // must name the path.
    LogCapture log(eLogLevel::ERROR);
    EXPECT_TRUE(Utils::CreateLocalFile("notes", "today", "slept well"));
    EXPECT_EQ(Utils::RetrieveLocalFile("notes", "today"), "slept well");
    EXPECT_EQ(log.Take(), "");
    EXPECT_FALSE(Utils::CreateLocalFile("../..", "escaped", "x"));
    EXPECT_NE(log.Take().find("Failed to create file (\"../../escaped\")"), std::string::npos);

    Utils::ClearData();
    EXPECT_TRUE(Files::Exists(place)) << "only internal devices delete their data";
    // The device's name is what marks it as internal, and the same call now deletes the file.
    Device::Edit().DeviceName = "Plumo 3";
    Utils::ClearData();
    EXPECT_FALSE(Files::Exists(place));
}

TEST_F(PlatformTest, TheBusyIndicatorDisablesTouches) {
    LogCapture log;
    Utils::ShowSpinner(true, true, "Listener");
    EXPECT_FALSE(TouchManager::Instance().IsHandlingTouches());
    Utils::ShowSpinner(false);
    EXPECT_TRUE(TouchManager::Instance().IsHandlingTouches());
    Utils::OpenSettings();
    Utils::RequestReview();
    Utils::HideSystemUI();
    Utils::OpenUrl("");
    // Four lines for six calls: hiding the system's bars and opening an empty address log nothing.
    EXPECT_EQ(log.Take(), "busy: \"True\" \"True\" \"Listener\"\nbusy: \"False\" \"False\" \"\"\n"
                          "opens the device's settings\nRequestReview is only supported on iOS\n");
    Utils::OpenUrl("https://plumo.example/help");
    EXPECT_NE(log.Take().find("https://plumo.example/help"), std::string::npos);
    // The back button reaches the game as the Escape key, one frame later.
    Utils::TriggerAndroidBackButton();
    m_Runtime.Frame();
    EXPECT_TRUE(Input::WasPressed(eKey::ESCAPE));
}

TEST_F(PlatformTest, LocalesBecomeLanguageTags) {
    // Underscores become hyphens and the script moves before the country, so zh_CN_#Hans gives
    // zh-Hans-CN. Without a country only the language is left.
    for (const auto& [locale, tag] :
         {std::pair("zh_CN_#Hans", "zh-Hans-CN"), {"en_US", "en-US"}, {"fr", "fr"}}) {
        Device::Edit().Locale = locale;
        EXPECT_EQ(CallPlatform("com.Plumo.Localization.Localization", "getLocaleID").As<std::string>(), tag);
    }
}

// xdg-open gets the URL as a single argument, and only URLs with allowed schemes.
TEST(AddressTest, OnlyAllowedSchemesAreOpenedAndNeverThroughAShell) {
    const TemporaryContent files;
    const std::string folder = files.Folder();
    const std::string opener = folder + "/xdg-open", seen = folder + "/seen", marker = folder + "/marker";
    // This replacement for the opener writes down how many arguments it got and the first of them.
    // It appends, so a second start would be seen too.
    std::ofstream(opener) << "#!/bin/sh\nprintf '%s\\n' \"$#\" \"$1\" >> '" << seen << "'\n";
    std::filesystem::permissions(opener, std::filesystem::perms::owner_all);
    // Copied into a string, because the pointer from getenv may no longer be valid after setenv.
    const std::string path = std::getenv("PATH");
    setenv("PATH", (folder + ":" + path).c_str(), 1);

    Runtime runtime({{}, false}); // only real time opens anything
    SDL_InitSubSystem(SDL_INIT_EVENTS);
    // Takes the events out of the queue, so each check sees only those of the latest call.
    const auto wasLeft = [] { // the game gets the events of a phone that opens another application
        SDL_Event events[2];
        return SDL_PeepEvents(events, 2, SDL_GETEVENT, SDL_APP_WILLENTERBACKGROUND,
                              SDL_APP_DIDENTERFOREGROUND) == 2;
    };
    // A shell would run the touch command in this text and create the marker file. IFS stands for
    // the space, which an address may not contain.
    const std::string tricky = "https://a.example/?q=$(touch" + std::string("${IFS}") + marker + ")&b='\";x";
    EXPECT_TRUE(OpenAddress(tricky));
    EXPECT_TRUE(wasLeft());
    // These fail by scheme, by having none, or by a space or line break inside. The events are
    // checked too, as a refused address mustn't send the game to the background.
    for (const char* refused : {"file:///etc/passwd", "javascript:alert(1)", "/bin/sh", "-h", "", "https",
                                "http://a b", "HTTPS://a\nb"})
        EXPECT_FALSE(OpenAddress(refused) || wasLeft()) << refused;
    SDL_QuitSubSystem(SDL_INIT_EVENTS);
    setenv("PATH", path.c_str(), 1);

    std::string text;
    // The opener is a separate process, so its file is polled for up to two seconds. The full text
    // is the address plus three characters: the 1 and two line breaks.
    for (int i = 0; i < 200 && text.size() < tricky.size() + 3; ++i) {
        usleep(10000);
        std::ifstream file(seen);
        text.assign(std::istreambuf_iterator<char>(file), {});
    }
    EXPECT_EQ(text, "1\n" + tricky + "\n");
    EXPECT_FALSE(std::filesystem::exists(marker));
}
