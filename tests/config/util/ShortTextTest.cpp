/*
 * Checks the short texts made from large numbers, byte sizes, durations, timestamps and language
 * values. Two of the tests build a table of pairs, in which the call runs while the table is
 * filled, and a loop then compares each text with the expected one. Unit words, the current time
 * and the device language come from global state, so a test sets these before the calls that read
 * them. The values stay set when the test ends.
 */
#include "config/util/GlobalUtil.h"
#include "config/util/TimerUtil.h"
#include "engine/assets/Resources.h"
#include "engine/device/Device.h"
#include "framework/module/TimeHelper.h"

#include <doctest/doctest.h>

using namespace morvane;

TEST_CASE("numbers: are abbreviated from their thresholds on") {
    // SetNum rounds its first number up and its second down, so 10001 of 10001 reads 11K/10K; the
    // colour tag appears when the first is below the second. GetShortNum abbreviates above its
    // limit, not at it: 1000 stays as it is. FormBytes moves to the next unit at half of it, so
    // 512 bytes give 0.50 KB, and GB is the last unit.
    const std::pair<std::string, std::string> cases[] = {
        {GlobalUtil::GetNumString(9999, 10000, 10000000, false), "9999"},
        {GlobalUtil::GetNumString(12500, 10000, 10000000, false), "13K"},
        {GlobalUtil::GetNumString(12500, 10000, 10000000), "12K"},
        {GlobalUtil::GetNumString(12000, 10000, 10000000, false), "12K"},
        {GlobalUtil::GetNumString(25000000, 10000, 10000000), "25M"},
        {GlobalUtil::SetNum(8000, 12000), "<color=#FF8C8C>8000</color>/12K"},
        {GlobalUtil::SetNum(8000, 12000, false), "8000/12K"},
        {GlobalUtil::SetNum(10001, 10001), "11K/10K"},
        {GlobalUtil::SetNum(INT64_MAX, INT64_MAX), "9223372036855M/9223372036854M"},
        {GlobalUtil::GetShortNum(1000), "1000"},
        {GlobalUtil::GetShortNum(1500), "1K"},
        {GlobalUtil::GetShortNum(1000001), "1M"},
        {GlobalUtil::GetShortNum(2500000000), "2B"},
        {GlobalUtil::GetNumFormat(99999), "99999"},
        {GlobalUtil::GetNumFormat(100000), "100K"},
        {GlobalUtil::GetNumFormat(123450), "123.5K"}, // Halves round away from zero.
        {GlobalUtil::GetNumFormat(1234567), "1234K"},
        {GlobalUtil::GetNumFormat(12345678), "12.3M"},
        {GlobalUtil::GetNumFormat(123456789), "123M"},
        {GlobalUtil::FormBytes(-1), "Unknown"},
        {GlobalUtil::FormBytes(511), "511.00 B"},
        {GlobalUtil::FormBytes(512), "0.50 KB"},
        {GlobalUtil::FormBytes(1152), "1.13 KB"},
        {GlobalUtil::FormBytes(524287), "512.00 KB"},
        {GlobalUtil::FormBytes(524288), "0.50 MB"},
        {GlobalUtil::FormBytes(536870911), "512.00 MB"},
        {GlobalUtil::FormBytes(536870912), "0.50 GB"},
        {GlobalUtil::FormBytes(int64_t(5) << 40), "5120.00 GB"},
    };
    for (auto& [text, expected] : cases) CHECK(text == expected);
}

TEST_CASE("times: durations and dates are formatted for the UI") {
    // Must be set before the table below is built, because its rows look up their unit words at
    // once. The words stand in the third column, and their spaces count: "d " yields "0d 2h".
    theResources.replacements["language"] = "notes,,\n,,\n,,\nid,textCN,textEN\n80020126,,d \n80020127,,h\n"
                                            "80022272,, days\n80022273,, hours\n";
    // The limits differ between methods: GetTimeString(3600) still counts minutes, while passing
    // true switches to hours at exactly 3600. In GetMillisecondTime the last part is hundredths,
    // and 0.29f must give 29 although the float lies just below 0.29. Dates are in UTC+8, so stamp
    // 0 reads 08:00. An unclosed quote in a format is copied as it stands.
    const std::pair<std::string, std::string> cases[] = {
        {TimerUtil::GetTimeForString(3725), "01:02:05"},
        {TimerUtil::GetTimeForString(125, true), "02:05"},
        {TimerUtil::GetTimeForString(3600, true), "01:00:00"},
        {TimerUtil::GetTimeForString(360000), "100:00:00"},
        {TimerUtil::GetTimeForStringDayFormat(86399), "23:59:59"},
        {TimerUtil::GetTimeForStringDayFormat(180000), "2 days 2 hours"},
        {TimerUtil::GetTimeForStringHourFormat(7200), "0d 2h"},
        {TimerUtil::GetTimeFormatForString(3600), "00:00"},
        {TimerUtil::GetTimeFormatForString(3601), "1h"},
        {TimerUtil::GetTimeFormatForString(86400), "24h"},
        {TimerUtil::GetTimeFormatForString(90000), "1d "},
        {TimerUtil::GetTimeFormatForString2(90061), "1d 01:01:01"},
        {TimerUtil::GetTimeString(3600), "60m"},
        {TimerUtil::GetTimeString(3600, true), "1h"},
        {TimerUtil::GetTimeString(3661), "1h1m"},
        {TimerUtil::GetTimeString(3659, true), "1h"},
        {TimerUtil::GetTimeString(59), "59s"},
        {TimerUtil::GetTimeString(60), "60s"},
        {TimerUtil::GetTimeString(125), "2m5s"},
        {TimerUtil::GetMillisecondTime(75.5f), "01:15:50"},
        {TimerUtil::GetMillisecondTime(3725.5f), "01:02:05:50"},
        {TimerUtil::GetMillisecondTime(0.29f), "00:00:29"},
        {TimerUtil::GetMillisecondTime(0.7f), "00:00:70"},
        {TimerUtil::GetMillisecondTime(217), "03:37:00"},
        {TimerUtil::GetMillisecondTime(-1e30f), "48:05:47"}, // The longest time that can be counted.
        {TimerUtil::GetTimeStringFromTimeStamp(0), "1970-01-01 08:00:00:0000"},
        {TimerUtil::GetTimeStringFromTimeStamp(1709222399), "2024-02-29 23:59:59:0000"},
        {TimerUtil::GetTimeStringFromTimeStamp(1709222400, "d.M.yy, HH'h"), "1.3.24, 00'h"},
    };
    for (auto& [text, expected] : cases) CHECK(text == expected);

    // A fixed clock in milliseconds makes the results exact; the value in seconds drops the last
    // three digits.
    TimeHelper::clock = [] { return 1709222400123; };
    CHECK(TimerUtil::GetClientTimeStamp() == 1709222400123);
    CHECK(TimerUtil::GetClientTimeStampSecond() == 1709222400);
}

TEST_CASE("languages: each maps to its code") {
    std::string codes;
    // The position of a code in the expected text is the enum value, counted from 0: 27 gives pl,
    // and both 6 and 40 give zh-CH. Inserting an enum value in the middle would shift all codes
    // after it.
    for (int i = 0; i <= 42; ++i) codes += GlobalUtil::GetSystemLanuage(static_cast<SystemLanguage>(i)) + " ";
    CHECK(codes ==
        "en ar en ru en en zh-CH cs en nl en tl fa en fr de el hi hu en id it ja ko en en nb pl pt ro ru en en en es "
        "sv th tr en vi zh-CH zh-TW en ");
    // Without an argument the language is taken from the device.
    theDevice.language = SystemLanguage::Polish;
    CHECK(GlobalUtil::GetSystemLanuage() == "pl");
}
