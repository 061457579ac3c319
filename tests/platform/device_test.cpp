// The phone's properties and services, as the game reads them.
#include "core/start/module_initializer.h"
#include "engine/host/device.h"
#include "engine/host/files.h"
#include "engine/host/platform_calls.h"
#include "engine/host/preferences.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "game_program.h"
#include "log_capture.h"
#include "platform/desktop_platform.h"
#include "platform/hardware_device.h"
#include "platform/hardware_manager.h"
#include "platform/internet_reachability.h"
#include "platform/screen_safe_area.h"
#include "platform/store_localization.h"
#include "platform/utils.h"
#include "services/data_server.h"
#include "services/permissions.h"
#include "services/saving/persistent_data.h"
#include "shell/native_popup_proxy.h"
#include "shell/native_utilities_initializer.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <sys/wait.h>

using namespace Plumo;
using namespace engine;

namespace {

// Listeners append short marks here, so one string shows both the order and the number of the
// events. It is static because listeners without captures must reach it.
std::string s_Trace;
// Returns the marks and leaves the string empty, so each expectation sees just what was added
// since the last call.
std::string TakeTrace() { return std::exchange(s_Trace, {}); }

class Phone : public testing::Test {
protected:
    // The trace outlives the fixture, so marks left by an earlier test are dropped first.
    void SetUp() override { TakeTrace(); }
    Runtime m_Runtime;
    LogCapture m_Log;
};

struct ReachabilityListener : Object {
    void OnReachabilityChanged(bool reachable) { s_Trace += reachable ? "+" : "-"; }
};

} // namespace

TEST_F(Phone, ReachabilityIsFalseUntilReportedAndOnlyChangesAreRaised) {
    ReachabilityListener listener;
    auto& reachability = PlumoInternetReachability::Instance();
    reachability.RegisterCallback(&listener, &ReachabilityListener::OnReachabilityChanged);
    // The same callback is registered a second time on purpose: the single "+" below shows that
    // the duplicate adds no second call.
    reachability.RegisterCallback(&listener, &ReachabilityListener::OnReachabilityChanged);
    EXPECT_FALSE(reachability.IsInternetReachable());
    Utils::OpenStore("app", "market://details?id=app");
    EXPECT_EQ(m_Log.Take(), "") << "no store page without internet";
    // The phone's report arrives while frames run. Until then the state is false and OpenStore
    // returns without logging a page.
    m_Runtime.Frames(2);
    EXPECT_EQ(TakeTrace(), "+");
    Utils::OpenStore("app", "market://details?id=app");
    EXPECT_NE(m_Log.Take().find("market://details?id=app"), std::string::npos);
    // Two messages and a new kind of connection give just "-" and "+", so a report that leaves the
    // state as it was raises nothing.
    SendMessage("PlumoInternetReachability", "InternetIsReachableCallback", "true");
    SendMessage("PlumoInternetReachability", "InternetIsReachableCallback", "True");
    Plumo::SetReachability(eReachability::CARRIER);
    m_Runtime.Frames(2);
    EXPECT_EQ(TakeTrace(), "-+");
    DestroyNow(&reachability.Owner());
    // Checked before Instance() is called again, since that call makes a new object, which starts
    // out as not reachable.
    EXPECT_TRUE(PlumoInternetReachability::IsInstanceNull());
    EXPECT_FALSE(PlumoInternetReachability::Instance().IsInternetReachable());
}

TEST_F(Phone, ScreensHaveResolutionClasses) {
    // Ratio is the longer side over the shorter, 480 / 320 = 1.5, whichever way the screen is
    // held. Inches are the diagonal in pixels over the dpi: the root of 320² + 480² is 576.9, and
    // 576.9 / 160 = 3.6056.
    const struct {
        int Width, Height;
        float Dpi;
        eScreenResolutionType Class;
        float Ratio, Inches;
    } CASES[] = {{320, 480, 160, eScreenResolutionType::REZ_1X, 1.5f, 3.6056f},
                 {480, 800, 240, eScreenResolutionType::REZ_2X, 1.6667f, 3.8873f},
                 {1536, 2048, 264, eScreenResolutionType::REZ_4X, 1.3333f, 9.697f},
                 {1920, 1080, 400, eScreenResolutionType::REZ_4X, 1.7778f, 5.5073f}};
    for (const auto& test : CASES) {
        Screen::Resize(test.Width, test.Height);
        Device::Edit().Dpi = test.Dpi;
        // Made anew in each round, after the screen and its dpi are set, so no value of the round
        // before can be carried over.
        const HardwareManager hardware;
        EXPECT_EQ(hardware.ScreenResolutionType(), test.Class);
        EXPECT_NEAR(hardware.ScreenRatio(), test.Ratio, 1e-4);
        EXPECT_NEAR(HardwareManager::GetDeviceScreenSize(), test.Inches, 1e-3);
        EXPECT_EQ(HardwareManager::IsPortrait(), test.Width < test.Height);
    }
    // 512 is the last amount that counts as low-end; one megabyte more doesn't.
    Device::Edit().MemoryMegabytes = 512;
    EXPECT_TRUE(HardwareManager().IsLowEndDevice());
    Device::Edit().MemoryMegabytes = 513;
    EXPECT_FALSE(HardwareManager().IsLowEndDevice());
}

TEST_F(Phone, LocalesAndSystemVersionsAreNormalized) {
    // The phone's "in" becomes "id", and a script after "_#" loses its "#". For zh the script also
    // moves before the country, giving zh_Hans_CN, while for sr it stays behind it, giving
    // sr_RS_Latn.
    for (const auto& [phone, game] :
         std::initializer_list<std::pair<const char*, const char*>>{{"in_ID", "id_ID"},
                                                                    {"zh_CN_#Hans", "zh_Hans_CN"},
                                                                    {"sr_RS_#Latn", "sr_RS_Latn"},
                                                                    {"en_US", "en_US"},
                                                                    {"fr", "fr"}})
        EXPECT_EQ(HardwareManager::NormalizedLocale(phone), game);
    // Just the number between the system's name and the slash is kept. As this isn't an iOS name,
    // iOSVersion answers 0 rather than 8.
    Device::Edit().OperatingSystem = "Android OS 8.1.0 / API-27 (x)";
    EXPECT_EQ(HardwareManager::GetOSVersion(), "8.1.0");
    EXPECT_EQ(HardwareManager::iOSVersion(), 0);
    // Both spellings of the system's name must be understood, and only the major number is
    // returned: 14.2 gives 14.
    for (const char* system : {"iOS 14.2", "iPhone OS 14.2"}) {
        Device::Edit().OperatingSystem = system;
        EXPECT_EQ(HardwareManager::iOSVersion(), 14) << system;
    }
    // A name of neither system is returned whole instead of being cut.
    Device::Edit().OperatingSystem = "Something 5";
    EXPECT_EQ(HardwareManager::GetOSVersion(), "Something 5");
}

TEST_F(Phone, TheInstallationHasAnIdAndPermissionsAreSaved) {
    // The usual text form of a UUID: 32 hexadecimal digits and four hyphens.
    EXPECT_EQ(HardwareManager::Instance().UUID().size(), 36u);
    EXPECT_EQ(Permissions::GetPlumoStatus(eMediaType::MIC), ePermissionStatus::UNKNOWN);
    Permissions::SetPlumoStatus(eMediaType::MIC, ePermissionStatus::DENIED);
    EXPECT_EQ(Permissions::GetPlumoStatus(eMediaType::MIC), ePermissionStatus::DENIED);
    // Pins the key and the number under which the status is stored. Changing either would lose the
    // answers that players have already given.
    EXPECT_EQ(Preferences::GetInt("MIC_PLUMO_PERMISSION_STATUS"), 2);
    Preferences::DeleteAll();
}

TEST_F(Phone, PermissionsThatEarlierVersionsSavedAreFound) {
    int number = 0; // that the phone knows it by
    // The names stand in the order of eMediaType's numbers, from CAMERA as 0 to PHOTO as 8.
    // Reordering the enumeration would make a number read the key of another permission.
    for (const std::string name :
         {"CAMERA", "MIC", "CONTACTS", "LOCATION", "PHONE", "SENSORS", "SMS", "STORAGE", "PHOTO"}) {
        Preferences::SetInt(name + "_PLUMO_PERMISSION_STATUS", 2);
        EXPECT_EQ(Permissions::GetPlumoStatus(eMediaType(number++)), ePermissionStatus::DENIED) << name;
    }
    // A status left under MIC would break the test that expects UNKNOWN at first.
    Preferences::DeleteAll();
}

TEST_F(Phone, TheIdIsLoadedEvenIfRequestedDuringTheLoad) {
    Preferences::SetText("PlumoNetwork", R"({"PlumoID": "an older one"})");
    // Requests the id during the load, when this line is logged.
    Log::SetListener([](eLogLevel, std::string_view text) {
        // Asks for the id in the middle of the load. The trace then holds the id as it was at that
        // moment, followed by "?".
        if (text.find("Moving the private ID") != text.npos)
            s_Trace += HardwareManager::Instance().UUID() + "?";
    });
    com::plumo::saving::cloud::PersistentData::LoadData(nullptr);
    // A bare "?" means that the line was logged once and that the id was still empty then.
    EXPECT_EQ(TakeTrace(), "?");
    // The early request must neither fix the empty id nor put a new one in the place of the stored
    // one.
    EXPECT_EQ(HardwareManager::Instance().UUID(), "an older one");
    Preferences::DeleteAll();
}

TEST_F(Phone, SymmetricInsetsAreTheLargerOnes) {
    using namespace Hardware::ScreenSafeArea;
    Screen::Resize(2280, 1080);
    // The values are left, bottom, width and height. On the right 2280 - 2200 = 80 pixels remain,
    // and 21.9 is cut to 21, not rounded.
    Device::Edit().SafeArea = {0, 21.9f, 2200, 1058};
    EXPECT_EQ(Insets(), glm::ivec2(0, 21));
    EXPECT_EQ(Size(), glm::ivec2(2200, 1058));
    EXPECT_FLOAT_EQ(NormalizedSize().x, 2200.0f / 2280);
    EXPECT_FLOAT_EQ(NormalizedInsets().y, 21.0f / 1080);
    // Across, the larger of 0 and 80 is taken for both sides, so the symmetric width loses 2 * 80
    // = 160 of 2280 pixels.
    EXPECT_EQ(SymmetricInsets(), glm::ivec2(80, 21));
    EXPECT_FLOAT_EQ(NormalizedSymmetricSize().x, 1 - 160.0f / 2280);
}

TEST_F(Phone, AnAlertRunsTheActionOfItsButtonOnce) {
    auto& alert = SceneObject::Create("alert").AddComponent<NativePopupProxy>();
    alert.Title = "Storage";
    alert.SetButton(0, "No", {&alert, [] { s_Trace += "no"; }});
    alert.SetButton(2, "Yes", {&alert, [] { s_Trace += "yes"; }});
    // The number counts the buttons that are shown. Button 1 gets no name below, so "Yes", set as
    // button 2, is the second one shown and the one pressed in the log.
    Plumo::SetNextAlertButton(1);
    alert.SetButton(1, "", nullptr);
    alert.Show();
    m_Runtime.Frames(1);
    EXPECT_EQ(m_Log.Take(), "alert: \"Storage\" \"\"\nalert: \"Yes\" was pressed\n")
        << "a button without a name isn't shown";
    EXPECT_EQ(TakeTrace(), "");

    // Both calls are refused with an error and show no alert: the first has neither title nor
    // message, the second has a title but an empty third argument, the cancel button.
    Utils::ShowNativePopup("", "", "OK");
    Utils::ShowNativePopup("Title", "", "");
    EXPECT_EQ(m_Log.Take(), "error: Utils: A Native Popup must have a title or a message.\n"
                            "error: Utils: A Native Popup must have a cancel button.\n");
}

TEST_F(Phone, TooLittleStorageFailsTheModuleWhenTheAlertIsClosed) {
    Device::Edit().FreeBytes = 1000;
    auto module = Asset::Create<NativeUtilitiesInitializer>();
    // The plus sign turns the lambda into a plain function pointer. Both listeners are added
    // before Initialize because success is raised during that call, as the trace right after it
    // shows.
    module->Succeeded.Add(+[](ScriptableInitializer&) { s_Trace += "ok"; });
    module->Failed.Add(+[](ScriptableInitializer&) { s_Trace += "failed"; });
    module->Initialize();
    EXPECT_EQ(TakeTrace(), "ok");
    EXPECT_TRUE(module->IsInitialized());
    EXPECT_NE(Scenes::FindObject("SearchAdAttributionDetailsListener"), nullptr)
        << "it receives messages of the phone's plugin";
    // Overrides the module's setting by its class and field name. 1001 is just above the 1000 that
    // the device has free.
    Device::Edit().Settings["NativeUtilitiesSettings.m_RequiredFreeSpace"] = 1001;
    auto crowded = Asset::Create<NativeUtilitiesInitializer>();
    crowded->Failed.Add(+[](ScriptableInitializer&) { s_Trace += "failed"; });
    crowded->Initialize();
    // Nothing is raised while the alert is open: the module fails only after frames have run and
    // the alert was answered.
    EXPECT_EQ(TakeTrace(), "");
    m_Runtime.Frames(2);
    EXPECT_EQ(TakeTrace(), "failed");
    // The object that carried the alert must be gone once it is closed.
    EXPECT_EQ(Scenes::FindObject("NativePopupProxy"), nullptr);
}

TEST_F(Phone, TheStoreAnnouncesCountryThenCurrency) {
    StoreLocalization::LocaleChanged.Add(
        +[](const StoreLocale& locale) { s_Trace += locale.CountryCode + locale.CurrencyCode + " "; });
    // With neither a country nor a currency there is nothing to announce.
    StoreLocalization::OnStoreReady("");
    EXPECT_EQ(TakeTrace(), "");
    Device::Edit().StoreCountry = "ca";
    // The country is announced first, while the currency is still XXX, then the currency: "caXXX",
    // "caCAD". The same call again changes nothing and stays silent.
    StoreLocalization::OnStoreReady("CAD");
    StoreLocalization::OnStoreReady("CAD");
    // Refreshing without a currency puts XXX back and gives the country in capitals, in a single
    // announcement.
    StoreLocalization::Refresh("");
    EXPECT_EQ(TakeTrace(), "caXXX caCAD CAXXX ");
}

// A plain TEST without the fixture, since the whole game runs as a process of its own and needs no
// Runtime here.
TEST(PhoneGame, ReportsTheStoresCurrencyAndWarnsOfAFullDisk) {
    TemporaryContent files;
    files.Write("profile.json", R"({"StoreCountry": "GB", "StoreCurrency": "GBP", "FreeBytes": 4999999})");
    // The script itself checks the warning about the disk: the rehearsal waits for that log line,
    // so a missing one should show in the exit code.
    files.Write("script.txt", "expect log This device is almost full.\nview LANDING_PAGE 60\nwait 4\n");
    const std::string folder = files.Folder();
    // GAME_PROGRAM must be a string literal, as it is joined to the text after it. Because of "&&"
    // the events are printed only if the game ended with 0, and they become part of run.Output.
    const GameRun run = RunProgram(GAME_PROGRAM " --data " + folder + "/data --profile " + folder +
                                   "/profile.json --rehearse " + folder + "/script.txt && cat " + folder +
                                   "/data/Analytics/events.jsonl");
    EXPECT_EQ(run.ExitCode, 0) << run.Output;
    EXPECT_NE(run.Output.find(R"("ABTEST_STORE_LOCATION":"GBP")"), std::string::npos) << run.Output;
}

// A web server with a certificate of its own, by the system's openssl.
namespace {
class SecureServer {
public:
    SecureServer()
        : m_Files({}) {
        // The key is written to server.pem and the certificate is appended to it, because s_server
        // gets just this one file and reads both from it.
        const std::string pem = m_Files.Folder() + "/server.pem", out = m_Files.Folder() + "/out";
        const std::string make =
            "openssl req -x509 -newkey rsa:2048 -nodes -subj /CN=localhost -days 2 -keyout " + pem +
            " -out " + pem + ".crt 2>/dev/null && cat " + pem + ".crt >> " + pem;
        // EXPECT rather than ASSERT, which would return from the function and can't be used in a
        // constructor.
        EXPECT_EQ(std::system(make.c_str()), 0);
        m_Process = fork();
        if (m_Process == 0) {
            // In the child, the output goes to a file in which the parent looks for the port;
            // input and errors go to /dev/null.
            if (!std::freopen(out.c_str(), "w", stdout) || !std::freopen("/dev/null", "r", stdin) ||
                !std::freopen("/dev/null", "w", stderr))
                _exit(1);
            // Port 0 lets the system choose a free one, so tests running side by side don't
            // collide. execlp returns only if it failed; _exit then ends the child without the
            // parent's exit handlers.
            execlp("openssl", "openssl", "s_server", "-accept", "127.0.0.1:0", "-www", "-cert", pem.c_str(),
                   nullptr);
            _exit(1);
        }
        for (int i = 0; i < 500 && m_Port.empty(); ++i, usleep(10000)) {
            std::ifstream stream(out);
            for (std::string line; std::getline(stream, line);)
                if (line.starts_with("ACCEPT")) m_Port = line.substr(line.rfind(':') + 1);
        }
        std::ifstream certificate(pem + ".crt");
        m_Certificate.assign(std::istreambuf_iterator<char>(certificate), {});
    }
    ~SecureServer() {
        // Waiting after the signal leaves no dead process behind. m_Files is destroyed after this
        // body, so the server's files outlast the server.
        kill(m_Process, SIGTERM);
        waitpid(m_Process, nullptr, 0);
    }
    std::string Url() const { return "https://127.0.0.1:" + m_Port + "/internaldevice.json"; }
    std::string PublicKey() const; // as the configuration writes it

private:
    TemporaryContent m_Files;
    pid_t m_Process = 0;
    std::string m_Port, m_Certificate;
};
} // namespace

#include <openssl/pem.h>

std::string SecureServer::PublicKey() const {
    // The BIO reads straight from m_Certificate without copying it, so the text must stay
    // unchanged until BIO_free.
    BIO* bio = BIO_new_mem_buf(m_Certificate.data(), int(m_Certificate.size()));
    X509* x509 = PEM_read_bio_X509(bio, nullptr, nullptr, nullptr);
    unsigned char* der = nullptr;
    // With der null, OpenSSL allocates the buffer itself, hence the OPENSSL_free below. The key
    // from X509_get0_pubkey still belongs to x509 and isn't freed separately.
    const int length = i2d_PublicKey(X509_get0_pubkey(x509), &der); // the bare key: modulus and exponent
    char* hex = OPENSSL_buf2hexstr(der, length);
    std::string text;
    // OpenSSL puts colons between the bytes, and they are left out here: "30:82" becomes "3082".
    for (const char* c = hex; *c; ++c)
        if (*c != ':') text += *c;
    OPENSSL_free(hex);
    OPENSSL_free(der);
    X509_free(x509);
    BIO_free(bio);
    return text;
}

TEST_F(Phone, TheMakersNetworkIsRecognisedByItsKey) {
    using Hardware::Device;
    const SecureServer server;
    DataServer documents;
    Device::FileRequestComplete.Add(+[] { s_Trace += Device::IsInternal() ? "internal " : "foreign "; });
    const auto nextStatus = [&] {
        // The answers come over a real connection, so frames are run with a pause of a millisecond
        // until something is traced, 5000 times at most.
        for (int i = 0; i < 5000 && s_Trace.empty(); ++i, usleep(1000)) m_Runtime.Frame();
        return TakeTrace();
    };
    Device::UpdateStatus();
    Device::UpdateStatus();
    EXPECT_EQ(nextStatus(), "foreign foreign ") << "no hosts are configured";
    documents.Start();
    // Publishing the document is enough to start a new check, as UpdateStatus isn't called again.
    // The first host is meant to fail, so the second must still be tried.
    const auto serve = [&](const std::string& key) {
        documents.Answer("LocalNetwork", R"({"Enabled": true, "PublicKey": ")" + key +
                                             R"(", "HostUrls": ["https://127.0.0.1:1/none", ")" +
                                             server.Url() + "\"]}");
    };
    // Both documents name the same server and differ only in the key, so reaching a listed host
    // isn't enough to be internal.
    serve(std::string(280, 'A'));
    EXPECT_EQ(nextStatus(), "foreign ") << "another key";
    serve(server.PublicKey());
    EXPECT_EQ(nextStatus(), "internal ");
}

TEST_F(Phone, ANameOrAMarkerMakesADeviceInternal) {
    EXPECT_FALSE(Hardware::Device::IsInternal());
    Device::Edit().DeviceName = "Tablet of PLUMO 7";
    EXPECT_TRUE(Hardware::Device::IsInternal());
    // The name is made ordinary again, so that only the marker can explain the next answer.
    Device::Edit().DeviceName = "Tablet";
    const std::string marker = Files::ExternalFolder() + "/.PlumoGameFiles/internaldevice.json";
    ASSERT_TRUE(Files::Write(marker, "{}"));
    EXPECT_TRUE(Hardware::Device::IsInternal());
    // A marker left behind would make the device internal in the tests that expect it to be
    // foreign.
    Files::Delete(marker);
}
