/*
 * Splits second counts into days, hours, minutes and seconds by division and remainder, and joins
 * the parts as clock text or with localized words. Padded, Joined and Counted build the pieces,
 * and the public functions choose which parts to show. Dates take another path: a time stamp is
 * shifted to UTC+8, split into date and clock, and written out by a format pattern.
 */
#include "config/util/TimerUtil.h"

#include "config/util/GlobalUtil.h"
#include "engine/base/Numbers.h"
#include "framework/module/TimeHelper.h"

#include <chrono>
#include <cmath>

namespace morvane::TimerUtil {

static constexpr int64_t Minute = 60, Hour = 60 * Minute, Day = 24 * Hour;
static constexpr uint32_t DaysText = 80020126, HoursText = 80020127, LongDaysText = 80022272, LongHoursText = 80022273;

static std::string Padded(int64_t value, size_t digits = 2) {
    const std::string text = std::to_string(value);
    // Limiting the subtraction to `digits` keeps it from wrapping around for longer numbers: 7
    // gives "07", and 123 stays "123".
    return std::string(digits - std::min(digits, text.size()), '0') + text;
}
static std::string Joined(std::initializer_list<int64_t> parts) {
    std::string text;
    for (int64_t part : parts) text += (text.empty() ? "" : ":") + Padded(part);
    return text;
}
static std::string Counted(int64_t count, uint32_t word) {
    // Puts nothing between number and word, so a space there has to come from the localized text.
    return std::to_string(count) + GlobalUtil::ToLocalization(word);
}

std::string GetTimeForString(int64_t seconds, bool bHideZeroHour) {
    // Hours aren't wrapped at a day: 3725 gives "01:02:05", and 90000 gives "25:00:00".
    const int64_t hours = seconds / Hour, minutes = seconds % Hour / Minute, rest = seconds % Minute;
    return bHideZeroHour && hours == 0 ? Joined({minutes, rest}) : Joined({hours, minutes, rest});
}

std::string GetTimeForStringDayFormat(int64_t seconds) {
    if (seconds < Day) return GetTimeForString(seconds);
    return Counted(seconds / Day, LongDaysText) + " " + Counted(seconds % Day / Hour, LongHoursText);
}

std::string GetTimeForStringHourFormat(int64_t seconds) {
    return Counted(seconds / Day, DaysText) + Counted(seconds % Day / Hour, HoursText);
}

std::string GetTimeFormatForString(int64_t seconds) {
    if (seconds > Day) return Counted(seconds / Day, DaysText);
    if (seconds > Hour) return Counted(seconds / Hour, HoursText);
    seconds = std::abs(seconds);
    return Joined({seconds % Hour / Minute, seconds % Minute});
}

std::string GetTimeFormatForString2(int64_t seconds) {
    if (seconds < Day) return GetTimeForString(seconds);
    return Counted(seconds / Day, DaysText) + GetTimeForString(seconds % Day);
}

std::string GetTimeString(int64_t seconds, bool bBoundary) {
    // A value that equals the unit counts only with `bBoundary`. Without it, 3600 falls through to
    // minutes as "60m", and 60 to seconds as "60s".
    auto exceeds = [&](int64_t unit) { return seconds > unit || (bBoundary && seconds == unit); };
    auto ifAny = [](int64_t count, const char* unit) { return count ? std::to_string(count) + unit : ""; };

    // Seconds are dropped once hours are shown, and a part that is zero is left out: 3725 gives
    // "1h2m", and 7200 gives "2h".
    if (exceeds(Hour)) return std::to_string(seconds / Hour) + "h" + ifAny(seconds % Hour / Minute, "m");
    if (exceeds(Minute)) return std::to_string(seconds / Minute) + "m" + ifAny(seconds % Minute, "s");
    return std::to_string(seconds) + "s";
}

std::string GetMillisecondTime(float seconds) {
    constexpr int64_t TicksPerSecond = 10000000;
    // Scale the decimal value that the float stands for: in binary, 0.7f is 0.699..., which would lose a hundredth.
    const double decimal = ParseNumber<double>(FormatNumber(seconds)).value_or(0);
    // Rounds to ticks before splitting, so 0.7 becomes 7000000 ticks and 70 hundredths. The sign
    // is dropped.
    const int64_t ticks = ToInteger<int64_t>(std::abs(std::round(decimal * TicksPerSecond)));
    const int64_t whole = ticks / TicksPerSecond;
    const int64_t minutes = whole % Hour / Minute, rest = whole % Minute, hundredths = ticks / 100000 % 100;
    return seconds > Hour ? Joined({whole % Day / Hour, minutes, rest, hundredths})
                          : Joined({minutes, rest, hundredths});
}

int64_t GetClientTimeStamp() { return TimeHelper::ClientNow(); }
int64_t GetClientTimeStampSecond() { return TimeHelper::ClientNowSeconds(); }

// Takes seconds, so pass the result of GetClientTimeStampSecond, not of GetClientTimeStamp.
std::string GetTimeStringFromTimeStamp(int64_t timeStamp, std::string_view format) {
    using namespace std::chrono;
    // Adding the offset first lets the calendar split below treat local time as if it were UTC.
    // Time stamp 0 therefore reads 08:00 on 1970-01-01.
    const sys_seconds time{seconds(timeStamp) + hours(8)};
    // Rounds down, also before 1970, so the time of day is never negative.
    const auto day = floor<days>(time);
    const year_month_day date(day);
    const hh_mm_ss clock(time - day);

    std::string text;
    while (!format.empty()) {
        const char letter = format[0];
        // The length of the run of equal letters, which is also the smallest number of digits. At
        // the end of the pattern nothing else is found, and the remaining size is used.
        const size_t count = std::min(format.find_first_not_of(letter), format.size());
        switch (letter) {
        // One or two letters give the year within its century, more give the full year: 2024 is
        // "24" for "yy" and "2024" for "yyyy".
        case 'y': text += Padded(int(date.year()) % (count > 2 ? 10000 : 100), count); break;
        case 'M': text += Padded(unsigned(date.month()), count); break;
        case 'd': text += Padded(unsigned(date.day()), count); break;
        case 'H': text += Padded(clock.hours().count(), count); break;
        case 'm': text += Padded(clock.minutes().count(), count); break;
        case 's': text += Padded(clock.seconds().count(), count); break;
        case 'f': text += std::string(count, '0'); break; // Time stamps have no fraction.
        default: text += format.substr(0, count);
        }
        format.remove_prefix(count);
    }
    return text;
}

}
