/*
 * Checks which messages Logger lets through and where they end up. Capture collects the log text,
 * flags set on the shared Logger instance decide what reaches it, and file output is switched on
 * and off around a group of threads. Flags outlive a test, so the second one sets its own, while
 * the first needs those that Logger starts with.
 */
#include "core/Logger.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "TempFolder.h"

#include <doctest/doctest.h>
#include <stdexcept>
#include <thread>
#include <vector>

using namespace morvane;

TEST_CASE("messages pass while their level is enabled") {
    engine::log::Capture log;
    Logger::Info("one");
    Logger::Warning("two");
    Logger::Error("three");
    Logger::Break("never written");
    Logger::Asset(std::runtime_error("off at first"));
    CHECK(log.Text() == "one\nwarning: two\nerror: three\nbreak: \n");
    CHECK(engine::log::BreakCount() == 1);

    log.Clear();
    Logger& logger = Logger::getInstance();
    // A type with two bits set matches no single level, so nothing is written.
    logger.Log(ELogType(3), "two levels at once");
    logger.SetFlag(4);
    Logger::Warning("off");
    Logger::Break("off");
    Logger::Error("on");
    logger.EnableFlag(32);
    Logger::Asset(std::runtime_error("thrown"));
    CHECK(log.Text() == "error: on\nerror: thrown\n");
    CHECK(engine::log::BreakCount() == 1);
}

TEST_CASE("messages of several threads are appended to a file") {
    engine::log::Capture log;
    TempFolder folder;
    std::string path = folder / "log", text;
    Logger::getInstance().SetFlag(15);
    Logger::getInstance().EnableToFile(true, path);
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([] {
            for (int k = 0; k < 50; ++k) Logger::Info("line");
        });
    for (auto& thread : threads) thread.join();
    // The threads are joined first; a line logged after this would be missing from the count of 4
    // * 50 lines of 5 bytes.
    Logger::getInstance().EnableToFile(false, path);
    Logger::Info("not in the file");
    CHECK(ReadFile(path, text));
    CHECK(text.size() == 4 * 50 * 5);
    CHECK(text.find("file") == text.npos);
}
