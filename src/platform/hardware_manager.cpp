/*
 * Collects the device's facts for the rest of the game. The constructor works out the values that
 * are kept: resolution class, aspect ratio, memory and locale. Initialize then requests the
 * installation's id and starts the check for an internal device, whose result arrives later
 * through Hardware::Device. The static methods read the screen or the device profile again at each
 * call, and the text helpers bring the phone's locale and system version into the form the game
 * uses.
 */
#include "platform/hardware_manager.h"

#include "core/texts/text.h"
#include "engine/host/device.h"
#include "engine/host/platform_calls.h"
#include "engine/objects/numbers.h"
#include "platform/hardware_device.h"
#include "platform/utils.h"

#include <algorithm>
#include <cmath>

namespace Plumo {

// Megabytes of memory, for all types up to and including the named one. An Android device reports its own.
static int MemoryOf(DeviceType type) {
    // The first row whose type is not below the wanted one applies, so rows must follow the order
    // of DeviceType: iPhone4S comes after iPad1Gen and before iPadMini1Gen and gets 512. The last
    // row must name the last enumerator, or the search could run off the end.
    static constexpr std::pair<DeviceType, int> MEMORY[] = {
        {DeviceType::iPodTouch2Gen, 128},      {DeviceType::iPad1Gen, 256},
        {DeviceType::iPadMini1Gen, 512},       {DeviceType::iPhoneUnknown, 1024},
        {DeviceType::iPadPro10Inch1Gen, 2048}, {DeviceType::iPhoneX, 3072},
        {DeviceType::iPadPro2Gen, 4096},       {DeviceType::Other, 1024}};
    // Has to come before the search: Android is the lowest enumerator and would match the first
    // row, 128.
    if (type == DeviceType::Android) return engine::Device::Profile().MemoryMegabytes;
    return std::find_if(std::begin(MEMORY), std::end(MEMORY),
                        [&](const auto& row) { return type <= row.first; })
        ->second;
}

HardwareManager::HardwareManager() {
    const float width = float(engine::Screen::Width()), height = float(engine::Screen::Height());
    // At least 1, so that a screen reported with a zero side doesn't cause a division by zero in
    // the ratio.
    const float longer = std::max(width, height), shorter = std::max(std::min(width, height), 1.0f);
    // 1280 x 720 gives REZ_2X and 1920 x 1080 gives REZ_4X, in portrait as in landscape.
    m_ScreenResolutionType = longer <= RESOLUTION_BASE_1X   ? eScreenResolutionType::REZ_1X
                             : longer <= RESOLUTION_BASE_2X ? eScreenResolutionType::REZ_2X
                                                            : eScreenResolutionType::REZ_4X;
    m_ScreenRatio = longer / shorter;
    m_HardwareMemory = MemoryOf(m_DeviceType);
    m_HardwareLocale =
        NormalizedLocale(engine::CallPlatform("com.HardwareManager.PlumoHardwareManager", "GetHardwareLocale")
                             .Or<std::string>("en_US"));
}

void HardwareManager::Initialize() {
    UUID(); // makes one if there is none
    Hardware::Device::UpdateStatus();
}

const std::string& HardwareManager::UUID() {
    // An id that stays empty is requested again at the next call; once filled in, it is kept.
    if (m_UUID.empty()) UUIDProvider(m_UUID);
    return m_UUID;
}

bool HardwareManager::DeviceHasCamera() const {
    constexpr DeviceType WITHOUT[] = {DeviceType::iPodTouch1Gen, DeviceType::iPodTouch2Gen,
                                      DeviceType::iPodTouch3Gen, DeviceType::iPad1Gen,
                                      DeviceType::AppleTV,       DeviceType::Other};
    return std::find(std::begin(WITHOUT), std::end(WITHOUT), m_DeviceType) == std::end(WITHOUT);
}

// Compares megabytes, not the order of the types: for iPhone4S, a device with 512 or less
// qualifies.
bool HardwareManager::IsWorstOrEqualtInMemoryThen(DeviceType type) const {
    return IsWorstOrEqualInMemoryThen(MemoryOf(type));
}

bool HardwareManager::IsInternalDevice() { return Hardware::Device::IsInternal(); }

bool HardwareManager::IsPortrait() { return engine::Screen::Width() < engine::Screen::Height(); }

float HardwareManager::GetDeviceScreenSize() {
    const float dpi = engine::Screen::Dpi();
    // 1920 x 1080 at 400 dpi has a diagonal of about 2203 pixels, or 5.5 inches. The 1 for an
    // unknown dpi lies below TABLET_MIN_SIZE, so such a device counts as no tablet.
    return dpi == 0 ? 1 : std::hypot(float(engine::Screen::Width()), float(engine::Screen::Height())) / dpi;
}

std::string HardwareManager::GetOSVersion() {
    constexpr std::string_view ANDROID = "Android OS ";
    std::string text = engine::Device::Profile().OperatingSystem;
    if (text.find(ANDROID) == std::string::npos) return text;
    for (size_t at; (at = text.find(ANDROID)) != std::string::npos;) text.erase(at, ANDROID.size());
    // "Android OS 11 / API-30" has become "11 / API-30" and is cut to "11". Without a space, find
    // returns npos and the whole text stays.
    return text.substr(0, text.find(' '));
}

float HardwareManager::iOSVersion() {
    const std::string& system = engine::Device::Profile().OperatingSystem;
    // "iPhone OS 14.2" becomes "14.2", of which the part before the point is read as 14.
    const std::string version =
        ReplaceAll(system, system.find("iOS") == std::string::npos ? "iPhone OS " : "iOS ", "");
    float major = 0;
    return engine::ReadNumber(std::string_view(version).substr(0, version.find('.')), major) ? major : 0;
}

engine::Table HardwareManager::GetDeviceInfo() {
    const engine::DeviceProfile& device = engine::Device::Profile();
    return {{"Model", device.Model},
            {"Operating System", device.OperatingSystem},
            {"Processor Count", std::to_string(device.ProcessorCount)},
            {"Processor Type", device.ProcessorType},
            {"Approximate Memory (MB)", std::to_string(device.MemoryMegabytes)},
            {"Country Code", NativeLocale::GetCountryCode()}};
}

std::string HardwareManager::NormalizedLocale(const std::string& phoneLocale) {
    // Starts with one empty part, so parts[0] and parts.back() exist even for an empty locale.
    std::vector<std::string> parts(1);
    for (const char c : phoneLocale) {
        if (c == '_')
            parts.emplace_back();
        else if (c != '#')
            parts.back() += c;
    }
    if (parts[0] == "in") parts[0] = "id";
    const bool isHan = EqualsIgnoringCase(parts.back(), "Hans") || EqualsIgnoringCase(parts.back(), "Hant");
    // "zh_CN_#Hans" becomes "zh_Hans_CN". A locale already in that order ends in its region and is
    // left alone.
    if (parts.size() == 3 && isHan) std::swap(parts[1], parts[2]);

    std::string locale = parts[0];
    for (size_t i = 1; i < parts.size(); ++i) locale += "_" + parts[i];
    return locale;
}

std::string NativeLocale::GetCountryCode() {
    const std::string country = Utils::GetUserCountry();
    if (!country.empty()) return country;
    const std::string& locale = engine::Device::Profile().Locale;
    // "en_US" yields "en"; a locale without an underscore is returned whole.
    return locale.substr(0, locale.find('_'));
}

} // namespace Plumo
