#pragma once
// The device that the program runs on. On a desktop the defaults below stand for an Android tablet; a profile file changes
// any of them ("--profile FILE", a JSON object with the names of the fields below).
#include "engine/objects/event.h"
#include "engine/objects/type.h"
#include "engine/objects/value.h"
#include "engine/objects/vectors.h"

#include <map>
#include <string>

namespace engine {

enum class eReachability { NONE, CARRIER, LAN };
ENUM_NAMES(eReachability, NONE, CARRIER, LAN)
enum class eBatteryState { Unknown, Charging, Discharging, NotCharging, Full };
ENUM_NAMES(eBatteryState, Unknown, Charging, Discharging, NotCharging, Full)

struct DeviceProfile {
    static void Describe(Type<DeviceProfile>& type);

    // The application
    std::string Name = "Game";
    std::string Package = "com.example.game"; // as the stores know it
    std::string Version = "1.0";
    std::string VersionCode = "1";

    // The device
    std::string Model = "Desktop Tablet";
    std::string DeviceName = "Tablet"; // as its owner calls it
    std::string OperatingSystem = "Android OS 11 / API-30 (desktop)";
    int ApiLevel = 30;
    std::string Architecture = "x86_64";
    std::string ProcessorType = "x86_64";
    int ProcessorCount = 4;
    int MemoryMegabytes = 4096;
    std::string Id; // unique to this device; empty: made once and kept in the data folder
    eBatteryState BatteryState = eBatteryState::Unknown;
    float BatteryLevel = -1; // 0..1; -1 without a battery
    float Volume = 1;        // 0..1
    std::string AudioOutput = "Speaker";
    bool HasMicrophone = false;
    int64_t FreeBytes = -1, TotalBytes = -1; // -1: of the data folder's disk

    // The screen in pixels; the window's size as soon as there is a window
    int Width = 1024, Height = 768;
    float Dpi = 0;             // 0: 132 times 1, 2 or 4, the first not below height / 768
    Rect SafeArea{0, 0, 0, 0}; // empty: the whole screen

    // The owner
    std::string Locale = "en_US";            // "zh_CN_#Hans"
    std::string Country;                     // empty: the locale's
    std::string StoreCountry, StoreCurrency; // both empty: unknown
    std::string InstallReferrer; // where the store says that the installation came from; empty: unknown
    eReachability Reachability = eReachability::LAN;
    bool GrantsPermissions = true;
    std::string InstalledApps; // joined by ","

    // Other values for modules' settings, such as a server to try: "DataServerClientSettings.m_Url".
    std::map<std::string, Value> Settings;
};

class Device {
public:
    static const DeviceProfile& Profile();
    static DeviceProfile& Edit(); // for the host, developer switches and tests; reset when the runtime ends

    static std::string Id(); // at least 10 characters, the same at every start
    static std::string Country();
};

// The screen; on a desktop, the window.
class Screen {
public:
    static int Width();
    static int Height();
    static float Dpi();
    // The resolution of the pictures to load: 1, 2 or 4 pixels a unit, when 768 units fill the screen's height. Pictures are
    // enlarged by up to a tenth before the next resolution is used, which needs four times the memory.
    static int Density();
    static Rect SafeArea(); // the part without notches; pixels, from the lower left corner
    static Event<>& OnResized();
    static void Resize(int width, int height); // by the host
    // The allowed orientations: landscape and portrait. A screen in one that isn't allowed turns at once, and Rotate never
    // turns it into one.
    static void AllowOrientations(bool landscape, bool portrait);
    static void Rotate(); // the device was rotated from landscape to portrait, or back
};

} // namespace engine
