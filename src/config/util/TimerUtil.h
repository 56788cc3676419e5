#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace morvane {

// Formats durations in seconds, and dates. The words for days and hours are localized.
namespace TimerUtil {

std::string GetTimeForString(int64_t seconds, bool bHideZeroHour = false); // "01:02:05"
std::string GetTimeForStringDayFormat(int64_t seconds);                    // "01:02:05", or "2 days 3 hours"
std::string GetTimeForStringHourFormat(int64_t seconds);                   // "2 days3 hours"
std::string GetTimeFormatForString(int64_t seconds);                       // "2 days", "3 hours" or "02:05"
std::string GetTimeFormatForString2(int64_t seconds);                      // "01:02:05", or "2 days03:04:05"
// Returns "1h2m", "2m5s" or "59s". With `bBoundary`, exactly one hour is "1h" instead of "60m".
std::string GetTimeString(int64_t seconds, bool bBoundary = false);
std::string GetMillisecondTime(float seconds); // With hundredths: "02:05:50", or "01:02:05:50".

// Return the time since 1970-01-01 00:00 UTC.
int64_t GetClientTimeStamp(); // In milliseconds.
int64_t GetClientTimeStampSecond();
// Formats a date at UTC+8, whatever the device's time zone. yyyy, MM, dd, HH, mm, ss and f are replaced; other
// characters are copied.
std::string GetTimeStringFromTimeStamp(int64_t timeStamp, std::string_view format = "yyyy-MM-dd HH:mm:ss:ffff");

}

}
