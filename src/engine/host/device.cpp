/*
 * Keeps what is known about the device and its screen in one DeviceProfile, which the host changes
 * through Edit. Values that it leaves empty are worked out on demand: the id from the data folder
 * and the preferences, the country from the locale, dpi and safe area from the screen's size. A
 * turn of the screen runs from AllowOrientations through Rotate to Resize, which updates the
 * profile and then raises OnResized.
 */
#include "engine/host/device.h"

#include "engine/host/files.h"
#include "engine/host/preferences.h"
#include "engine/objects/runtime.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <random>

namespace engine {

namespace {

constexpr float BASE_DPI = 132; // at which a sprite's pixel is a unit of the world
constexpr float BASE_HEIGHT = 768;

RuntimeScoped<DeviceProfile> s_Profile;
RuntimeScoped<Event<>> s_OnResized;

struct Orientations {
    bool Landscape = true, Portrait = true;
    // A square screen counts as landscape.
    bool Allows(int width, int height) const { return width < height ? Portrait : Landscape; }
};
RuntimeScoped<Orientations> s_Orientations;

} // namespace

void DeviceProfile::Describe(Type<DeviceProfile>& type) {
    type.Field("Name", &DeviceProfile::Name);
    type.Field("Package", &DeviceProfile::Package);
    type.Field("Version", &DeviceProfile::Version);
    type.Field("VersionCode", &DeviceProfile::VersionCode);
    type.Field("Model", &DeviceProfile::Model);
    type.Field("DeviceName", &DeviceProfile::DeviceName);
    type.Field("OperatingSystem", &DeviceProfile::OperatingSystem);
    type.Field("ApiLevel", &DeviceProfile::ApiLevel);
    type.Field("Architecture", &DeviceProfile::Architecture);
    type.Field("ProcessorType", &DeviceProfile::ProcessorType);
    type.Field("ProcessorCount", &DeviceProfile::ProcessorCount);
    type.Field("MemoryMegabytes", &DeviceProfile::MemoryMegabytes);
    type.Field("Id", &DeviceProfile::Id);
    type.Field("BatteryState", &DeviceProfile::BatteryState);
    type.Field("BatteryLevel", &DeviceProfile::BatteryLevel);
    type.Field("Volume", &DeviceProfile::Volume);
    type.Field("AudioOutput", &DeviceProfile::AudioOutput);
    type.Field("HasMicrophone", &DeviceProfile::HasMicrophone);
    type.Field("FreeBytes", &DeviceProfile::FreeBytes);
    type.Field("TotalBytes", &DeviceProfile::TotalBytes);
    type.Field("Width", &DeviceProfile::Width);
    type.Field("Height", &DeviceProfile::Height);
    type.Field("Dpi", &DeviceProfile::Dpi);
    type.Field("SafeArea", &DeviceProfile::SafeArea);
    type.Field("Locale", &DeviceProfile::Locale);
    type.Field("Country", &DeviceProfile::Country);
    type.Field("StoreCountry", &DeviceProfile::StoreCountry);
    type.Field("StoreCurrency", &DeviceProfile::StoreCurrency);
    type.Field("InstallReferrer", &DeviceProfile::InstallReferrer);
    type.Field("Reachability", &DeviceProfile::Reachability);
    type.Field("GrantsPermissions", &DeviceProfile::GrantsPermissions);
    type.Field("InstalledApps", &DeviceProfile::InstalledApps);
    type.Field("Settings", &DeviceProfile::Settings);
}

const DeviceProfile& Device::Profile() { return s_Profile; }
DeviceProfile& Device::Edit() { return s_Profile; }

// The device's id is stored twice in a row, so that damage shows: the halves differ. Returns the id; empty when damaged.
static std::string ParseStoredId(const std::string& stored) {
    // Half of "ab12ab12" is "ab12", which doubled gives the text again. An odd length can't match,
    // because the division rounds down. Empty text passes the test, but its result is the same
    // empty string as for damage.
    const std::string half = stored.substr(0, stored.size() / 2);
    const bool isWhole =
        stored == half + half && std::ranges::all_of(half, [](uint8_t c) { return std::isgraph(c); });
    return isWhole ? half : std::string();
}

std::string Device::Id() {
    // An id set in the profile wins and isn't stored. An id found or made below is kept here too,
    // so the storage is read once.
    if (!s_Profile.Id.empty()) return s_Profile.Id;
    // Signed and encrypted data can't be read without this id, so it is kept in two places, and each restores the other. The
    // file comes first: preferences may have been copied from another device.
    constexpr const char *FILE = "device-id", *KEY = "DeviceId";
    const std::string written = Files::Read(FILE).value_or(""), own = ParseStoredId(written);
    const std::string copy = ParseStoredId(Preferences::GetText(KEY));
    // Older versions wrote the id into the file only once
    s_Profile.Id = !own.empty() ? own : !copy.empty() ? copy : written;
    // Nothing found, or too little: four random numbers with eight hex digits each make 32
    // characters, and the 33rd holds the terminating zero.
    if (s_Profile.Id.size() < 10) {
        std::random_device random; // not engine::Random: its seed may be the same on many devices
        char id[33];
        std::snprintf(id, sizeof(id), "%08x%08x%08x%08x", random(), random(), random(), random());
        s_Profile.Id = id;
    }
    // When the file was missing, damaged or held the id only once, own is empty and the file is
    // written again in the doubled form.
    if (own != s_Profile.Id) Files::Write(FILE, s_Profile.Id + s_Profile.Id);
    Preferences::SetText(KEY, s_Profile.Id + s_Profile.Id);
    return s_Profile.Id;
}

std::string Device::Country() {
    if (!s_Profile.Country.empty()) return s_Profile.Country;
    const size_t begin = s_Profile.Locale.find('_');
    if (begin == std::string::npos) return {};
    // In "zh_CN_#Hans" the underscores are at 2 and 5, so 5 - 2 - 1 = 2 characters are taken:
    // "CN". "en_US" has no second one; the length is then huge, and substr stops at the end of the
    // text: "US".
    return s_Profile.Locale.substr(begin + 1, s_Profile.Locale.find('_', begin + 1) - begin - 1);
}

int Screen::Width() { return s_Profile.Width; }
int Screen::Height() { return s_Profile.Height; }

float Screen::Dpi() {
    if (s_Profile.Dpi > 0) return s_Profile.Dpi;
    return BASE_DPI * float(Density());
}

int Screen::Density() {
    const float exact = float(Height()) / BASE_HEIGHT;
    // The limits are 844.8 and 1689.6 rows: a height of 844 still gives 1, 845 to 1689 give 2, and
    // 1690 gives 4.
    return exact <= 1.1f ? 1 : exact <= 2.2f ? 2 : 4;
}

Rect Screen::SafeArea() {
    const Rect whole{0, 0, float(Width()), float(Height())};
    const Rect& area = s_Profile.SafeArea; // of the screen's first orientation; it may have been turned since
    // An area 944 wide fits a screen of 1024x768 but not the same screen turned to 768x1024, which
    // then counts as a whole. The empty default area takes the same way.
    const bool isInside = area.width > 0 && area.height > 0 && std::min(area.x, area.y) >= 0 &&
                          area.x + area.width <= whole.width && area.y + area.height <= whole.height;
    return isInside ? area : whole;
}

Event<>& Screen::OnResized() { return s_OnResized; }

void Screen::Resize(int width, int height) {
    width = std::max(width, 1);
    height = std::max(height, 1);
    // An unchanged size raises no event. Otherwise both fields are set first, so that listeners
    // already read the new size.
    if (width == s_Profile.Width && height == s_Profile.Height) return;
    s_Profile.Width = width;
    s_Profile.Height = height;
    s_OnResized();
}

void Screen::AllowOrientations(bool landscape, bool portrait) {
    s_Orientations.Landscape = landscape;
    s_Orientations.Portrait = portrait;
    // With only portrait allowed, 1024x768 becomes 768x1024. With neither allowed, Rotate refuses
    // as well and the size stays.
    if (!s_Orientations.Allows(Width(), Height())) Rotate();
}

void Screen::Rotate() {
    if (s_Orientations.Allows(Height(), Width())) Resize(Height(), Width());
}

} // namespace engine
