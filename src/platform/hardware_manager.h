#pragma once
// Facts about the device, read on first use: its type and memory, the screen's resolution class and aspect ratio.
#include "core/patterns/singleton.h"
#include "engine/objects/event.h"
#include "engine/objects/runtime_scoped.h"

#include <string>

namespace Plumo {

enum class eScreenResolutionType { REZ_1X, REZ_2X, REZ_4X };
ENUM_NAMES(eScreenResolutionType, REZ_1X, REZ_2X, REZ_4X)

#define PLUMO_DEVICE_TYPES                                                                                   \
    Android, iPhone, iPhone3G, iPodTouch1Gen, iPodTouch2Gen, iPhone3GS, iPodTouch3Gen, iPodTouch4Gen,        \
        iPad1Gen, iPodTouch5Gen, iPodTouchUnknown, iPhone4, iPhone4S, iPad2Gen, iPadMini1Gen, iPadMini2Gen,  \
        iPad3Gen, iPad4Gen, iPadAir1, iPadUnknown, iPhone5, iPhone5s, iPhone5c, iPhone6, iPhone6Plus,        \
        iPodTouch6Gen, iPadMini3Gen, iPhoneUnknown, AppleTV, iPad5Gen, iPadAir2, iPadMini4Gen, iPhone6S,     \
        iPhone6SPlus, iPhone7, iPhone8, iPhoneSE1Gen, iPadPro10Inch1Gen, iPhone7Plus, iPhone8Plus, iPhoneX,  \
        iPadPro10Inch2Gen, iPadPro1Gen, iPadPro2Gen, iOSUnknown, Other
enum class DeviceType { PLUMO_DEVICE_TYPES };
ENUM_NAMES(DeviceType, PLUMO_DEVICE_TYPES)

class HardwareManager final : public Singleton<HardwareManager> {
public:
    static constexpr float TABLET_MIN_SIZE = 6;                               // inches
    static constexpr int RESOLUTION_BASE_1X = 480, RESOLUTION_BASE_2X = 1536; // limits of the longer side

    HardwareManager();
    void Initialize() override;

    DeviceType HardwareDeviceType() const { return m_DeviceType; }
    bool DeviceHasCamera() const;
    int HardwareMemory() const { return m_HardwareMemory; } // megabytes
    bool IsWorstOrEqualInMemoryThen(int memorySize) const { return memorySize >= m_HardwareMemory; }
    bool IsWorstOrEqualtInMemoryThen(DeviceType type) const;
    bool IsLowEndDevice() const { return IsWorstOrEqualtInMemoryThen(DeviceType::iPhone4S); }
    static bool IsInternalDevice();
    const std::string& UUID(); // of this installation; empty while it can't be read
    // Asks a handler to fill in the saved id (persistent_data.cpp).
    inline static engine::RuntimeScoped<engine::Event<std::string&>> UUIDProvider;

    eScreenResolutionType ScreenResolutionType() const { return m_ScreenResolutionType; }
    bool IsRunning1xResolution() const { return m_ScreenResolutionType == eScreenResolutionType::REZ_1X; }
    bool IsRunning2xResolution() const { return m_ScreenResolutionType == eScreenResolutionType::REZ_2X; }
    bool IsRunning4xResolution() const { return m_ScreenResolutionType == eScreenResolutionType::REZ_4X; }
    float ScreenRatio() const { return m_ScreenRatio; } // longer side / shorter side
    // These three are read from the screen at each call.
    static bool IsPortrait();
    static float GetDeviceScreenSize(); // the diagonal in inches; 1 when the phone doesn't know its dpi
    static bool IsTablet() { return GetDeviceScreenSize() > TABLET_MIN_SIZE; }

    const std::string& HardwareLocale() const { return m_HardwareLocale; } // "en_US", "zh_Hans_CN"
    std::string HardwareLanguage() const { return "EN"; }                  // whatever the locale
    static std::string GetOSVersion();                                     // "11"
    static float iOSVersion();            // the major one of an iPhone's or iPad's system; 0 elsewhere
    static engine::Table GetDeviceInfo(); // for support mails

    // The form that the game uses: the new code for Indonesian, the Han script before the region.
    static std::string NormalizedLocale(const std::string& phoneLocale);

private:
    eScreenResolutionType m_ScreenResolutionType;
    float m_ScreenRatio;
    std::string m_HardwareLocale = "en_US";
    std::string m_UUID;
    DeviceType m_DeviceType = DeviceType::Android;
    int m_HardwareMemory = 0;
};

namespace NativeLocale {
std::string GetCountryCode(); // the language's code where the phone knows no country
}

} // namespace Plumo
