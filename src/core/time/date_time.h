#pragma once
// Moments are seconds since 1970 in UTC, as doubles, like engine::Clock::Utc(). Dates run from the year 1 to 9999.
#include <cstdint>
#include <string>
#include <string_view>

namespace Plumo::DateTime {

inline constexpr double MIN_TIME = -62135596800.0; // 0001-01-01: "never"
inline constexpr double DAY = 86400;

struct sDate {
    int Year = 1, Month = 1, Day = 1, Hour = 0, Minute = 0, Second = 0;
    bool operator==(const sDate&) const = default;
};

sDate ToDate(double time);
double FromDate(const sDate& date);
double ToLocal(double utc); // the device's clock reading at that moment

// "01/31/2024 13:05:09", fractions dropped; and back. What can't be read throws FormatError.
std::string ToInvariantText(double time);
double Parse(std::string_view text);
std::string ToDayText(double time); // "31/01/2024"
// "2024-01-31", and back in the same way.
std::string ToDateText(double time);
double ParseDate(std::string_view text);

int64_t ToUnixTime(double time); // whole seconds, cut toward 0
constexpr double FromUnixTime(int64_t unixTime) { return double(unixTime); }
constexpr double FromUnixTimeMilli(int64_t unixTime) { return double(unixTime) / 1000; }
// The whole months and years in that many seconds, by their mean length.
int32_t GetTotalMonths(double span);
int32_t GetTotalYears(double span);

} // namespace Plumo::DateTime
