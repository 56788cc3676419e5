/*
 * Tests that log lines stay whole across threads, that the innermost capture gets the messages and
 * hands back to the outer one when it ends, and that a sink may log in turn.
 */
#include "engine/base/Log.h"

#include <algorithm>
#include <doctest/doctest.h>
#include <string>
#include <thread>
#include <vector>

using namespace engine;

TEST_CASE("log: messages from many threads are not interleaved") {
    log::Capture outer;
    {
        log::Capture capture;
        std::vector<std::thread> threads;
        for (int i = 0; i < 8; ++i)
            threads.emplace_back([i] {
                for (int j = 0; j < 500; ++j) log::Warning(std::string(20, static_cast<char>('a' + i)));
            });
        for (auto& thread : threads) thread.join();

        std::string text = capture.Text();
        CHECK(std::count(text.begin(), text.end(), '\n') == 8 * 500);
        size_t whole = 0;
        // A line is 9 characters of prefix and 20 equal letters, 29 in all. The text must end in a
        // line break: npos + 1 would start over at 0.
        for (size_t begin = 0; begin < text.size(); begin = text.find('\n', begin) + 1)
            whole += text.substr(begin, 29) == "warning: " + std::string(20, text[begin + 9]);
        CHECK(whole == 8 * 500);
    }

    CHECK(outer.Text().empty());
    int breaks = log::BreakCount();
    log::Write(LogLevel::Break, "stop");
    log::Error("bad");
    log::Info("fine");
    CHECK(outer.Text() == "break: stop\nerror: bad\nfine\n");
    CHECK(log::BreakCount() == breaks + 1);
    outer.Clear();
    CHECK(!outer.Has("bad"));
}

TEST_CASE("log: a sink may log") {
    std::string heard;
    log::Sink before = log::SetSink([&](LogLevel, std::string_view message) {
        heard.append(message) += ';';
        if (message == "first") log::Info("second");
    });
    log::Info("first");
    // The lambda refers to the local string, so it must not stay installed after the test.
    log::SetSink(before);
    CHECK(heard == "first;second;");
}
