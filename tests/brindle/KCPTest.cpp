/*
 * Drives KCP without a network: datagrams go to a string or straight into another KCP, and time is
 * a number passed to Update. Nothing leaves an endpoint until Update runs, so the tests step the
 * clock in small amounts. They cover the exact bytes sent, the error codes for bad sizes and
 * input, giving up on a silent peer, and recovery from a full receive window.
 */
#include "brindle/KCP.h"
#include "engine/base/Bytes.h"

#include <doctest/doctest.h>
#include <string>

using engine::AsBytes;
using morvane::KCP;

TEST_CASE("KCP: a datagram has the documented wire format") {
    std::string sent;
    KCP kcp(0x11223344, [&](std::span<const uint8_t> datagram) { sent.append(datagram.begin(), datagram.end()); });
    kcp.NoDelay(-1, -1, -1, 1); // With congestion control, the first flush sends nothing.
    REQUIRE(kcp.Send(AsBytes("hi")) == 0);
    kcp.Update(0x01020304);
    const char expected[] = "\x44\x33\x22\x11" // conversation
                            "\x51\x00\x20\x00" // data, last fragment, room for 32 segments
                            "\x04\x03\x02\x01" // time
                            "\x00\x00\x00\x00" // number
                            "\x00\x00\x00\x00" // next number expected from the peer
                            "\x02\x00\x00\x00" // length
                            "hi";
    CHECK(sent == std::string(expected, sizeof expected - 1));
}

TEST_CASE("KCP: oversized messages and malformed datagrams are rejected") {
    KCP kcp(1);
    // 31 * 1376 bytes are the most one message may hold: that size is accepted, and one byte more
    // gives -2.
    std::vector<uint8_t> long31(31 * 1376), bytes(24);
    CHECK(kcp.Send(std::span(long31).first(30 * 1376 + 1)) == 0);
    CHECK(kcp.Send(long31) == 0);
    long31.push_back(0);
    CHECK(kcp.Send(long31) == -2);
    CHECK(kcp.SetMTU(49) == -1);

    CHECK(kcp.Recv(bytes) == -1);
    // The header is 24 bytes long, so 23 cannot hold one.
    CHECK(kcp.Input(std::span(bytes).first(23)) == -1);
    CHECK(kcp.Input(bytes) == -1); // conversation 0
    // Each repair lets the input get one check further: with the conversation right, command 0 is
    // refused, and with a valid command, the length of 1 is refused because no byte follows the
    // header.
    bytes[0] = 1;
    CHECK(kcp.Input(bytes) == -3);
    bytes[4] = KCP::IKCP_CMD_PUSH;
    bytes[20] = 1;
    CHECK(kcp.Input(bytes) == -2);
}

TEST_CASE("KCP: a dead link is detected") {
    KCP kcp(1);
    kcp.Send(AsBytes("anyone there?"));
    uint32_t time = 0;
    // The time limit only ends the loop if the state never changes.
    for (; kcp.GetState() == 0 && time < 600'000; time += 10) kcp.Update(time);
    CHECK(kcp.GetState() == -1);
    CHECK(time > 10'000);
}

TEST_CASE("KCP: sending pauses while the receive window is full, and resumes") {
    bool isCut = false; // Drops the message that the window has reopened.
    // Each output callback needs the other endpoint before it exists, so both go through this
    // array, which is filled before the first Update.
    KCP* ends[2];
    KCP sender(1, [&](auto datagram) { ends[1]->Input(datagram); });
    KCP reader(1, [&](auto datagram) {
        if (!isCut) ends[0]->Input(datagram);
    });
    ends[0] = &sender;
    ends[1] = &reader;
    uint32_t time = 0;
    auto run = [&](uint32_t milliseconds) {
        for (uint32_t end = time + milliseconds; time < end; time += 10) {
            sender.Update(time);
            reader.Update(time);
        }
    };
    for (int i = 0; i < 100; ++i) sender.Send(AsBytes(std::to_string(i)));
    run(10'000);
    // Nobody has read yet, so the messages beyond the reader's window wait here, and the waiting
    // must not count as a dead link.
    CHECK(sender.WaitSnd() > 30);
    CHECK(sender.GetState() == 0);

    char text[8] = {};
    int next = 0;
    auto read = [&] {
        int size;
        while ((size = reader.Recv({reinterpret_cast<uint8_t*>(text), sizeof text})) >= 0)
            CHECK(std::string(text, size) == std::to_string(next++));
    };
    // Reading now frees the window while the reader's datagrams are lost, so the sender has to
    // learn of the free room some other way.
    isCut = true;
    read();
    run(200);
    isCut = false;
    // Reads in turns with running, as the 100 messages do not fit into the window at once.
    for (int i = 0; i < 60; ++i) {
        run(1000);
        read();
    }
    CHECK(next == 100);
    CHECK(sender.WaitSnd() == 0);
}
