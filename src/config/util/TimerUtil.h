#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace morvane {

// Texts for spans of time, in whole seconds, and for dates. The words for days and hours are those of the language.
namespace TimerUtil {

std::string GetTimeForString(int64_t seconds, bool bHideZeroHour = false); // "01:02:05"
std::string GetTimeForStringDayFormat(int64_t seconds);                    // likewise; from a day on "2 days 3 hours"
std::string GetTimeForStringHourFormat(int64_t seconds);                   // days and hours
std::string GetTimeFormatForString(int64_t seconds);                       // only days, only hours, or "02:05"
std::string GetTimeFormatForString2(int64_t seconds);                      // from a day on "2 days 03:04:05"
// "1h2m", "2m5s", "59s". With `bBoundary` a full hour is one: "1h" and not "60m".
std::string GetTimeString(int64_t seconds, bool bBoundary = false);
std::string GetMillisecondTime(float seconds); // "02:05:50", with hundredths; above an hour "01:02:05:50"

// Since 1970-01-01 00:00 UTC.
int64_t GetClientTimeStamp(); // milliseconds
int64_t GetClientTimeStampSecond();
// The date at UTC+8, whatever the device's zone. yyyy, MM, dd, HH, mm, ss and f stand for its parts, all else for
// itself.
std::string GetTimeStringFromTimeStamp(int64_t timeStamp, std::string_view format = "yyyy-MM-dd HH:mm:ss:ffff");

}

}
