/*
 * Converts between seconds since 1970, calendar fields and texts, with the calendar of
 * std::chrono. The writers take their fields from ToDate. The parsers fill an sDate, check it and
 * only then hand it to FromDate, which checks nothing itself. No function keeps state.
 */
#include "core/time/date_time.h"

#include "core/texts/text.h"
#include "engine/objects/clock.h"
#include "engine/objects/errors.h"

#include <chrono>
#include <cmath>
#include <cstdio>

namespace Plumo::DateTime {

using namespace std::chrono;

sDate ToDate(double time) {
    const double whole = std::floor(time);
    // Rounding down keeps the seconds of the day positive before 1970 too: -1 is day -1 with
    // second 86399, so 1969-12-31 23:59:59. Cutting toward 0 would give day 0 and second -1.
    const auto day = int(std::floor(whole / DAY));
    const year_month_day date{sys_days(days(day))};
    const int second = int(whole - day * DAY);
    return {int(date.year()),          int(unsigned(date.month())),
            int(unsigned(date.day())), second / 3600,
            second / 60 % 60,          second % 60};
}

double FromDate(const sDate& date) {
    const sys_days day =
        year_month_day(year(date.Year), month(unsigned(date.Month)), std::chrono::day(unsigned(date.Day)));
    return day.time_since_epoch().count() * DAY + date.Hour * 3600 + date.Minute * 60 + date.Second;
}

// The result is for display: as a moment it would be off by the zone's offset.
double ToLocal(double utc) { return utc + engine::Clock::ZoneOffset(utc); }

std::string ToInvariantText(double time) {
    const sDate date = ToDate(time);
    char text[64];
    std::snprintf(text, sizeof(text), "%02d/%02d/%04d %02d:%02d:%02d", date.Month, date.Day, date.Year,
                  date.Hour, date.Minute, date.Second);
    return text;
}

std::string ToDayText(double time) {
    const sDate date = ToDate(time);
    return Format("{0:00}/{1:00}/{2:0000}", date.Day, date.Month, date.Year);
}

std::string ToDateText(double time) {
    const sDate date = ToDate(time);
    return Format("{0:0000}-{1:00}-{2:00}", date.Year, date.Month, date.Day);
}

static bool IsValidDate(const sDate& date) {
    return date.Year > 0 &&
           year_month_day(year(date.Year), month(unsigned(date.Month)), day(unsigned(date.Day))).ok();
}

[[noreturn]] static void ThrowNotADate(const std::string& text) {
    throw engine::FormatError("Not a date: \"" + text.substr(0, 40) + "\"");
}

double ParseDate(std::string_view text) {
    sDate date;
    int length = 0;
    const std::string whole(Trimmed(text));
    const int read = std::sscanf(whole.c_str(), "%4d-%2d-%2d%n", &date.Year, &date.Month, &date.Day, &length);
    // %n isn't counted in the result, but tells how far the reading got, so text after the date is
    // refused. IsValidDate refuses days such as 2024-02-30. The time of day stays at its default,
    // midnight.
    if (read != 3 || size_t(length) != whole.size() || !IsValidDate(date)) ThrowNotADate(whole);
    return FromDate(date);
}

double Parse(std::string_view text) {
    sDate date;
    int length = 0;
    const std::string whole(Trimmed(text));
    const int read = std::sscanf(whole.c_str(), "%2d/%2d/%4d %2d:%2d:%2d%n", &date.Month, &date.Day,
                                 &date.Year, &date.Hour, &date.Minute, &date.Second, &length);
    // %2d also reads a sign, hence the checks against 0. 24:00:00 and a leap second 60 are
    // refused.
    const bool isDate = read == 6 && size_t(length) == whole.size() && IsValidDate(date) && date.Hour >= 0 &&
                        date.Hour < 24 && date.Minute >= 0 && date.Minute < 60 && date.Second >= 0 &&
                        date.Second < 60;
    if (!isDate) ThrowNotADate(whole);
    return FromDate(date);
}

int64_t ToUnixTime(double time) { return int64_t(time); }
// The divisor is a twelfth of 365.2425 days. Because of the mean length 365 days are 11 months and
// 0 years, 366 days are 12 months and 1 year.
int32_t GetTotalMonths(double span) { return int32_t(span / DAY / 30.436875f); }
int32_t GetTotalYears(double span) { return int32_t(span / DAY / 365.2425f); }

} // namespace Plumo::DateTime
