/*
 * Runs two KCP endpoints against each other, one a class and one a library behind an opaque
 * handle, and then checks how the library's wrapper validates its arguments. An endpoint's output
 * callback puts datagrams into a BadLink, and the loop later feeds them to the input of the other
 * endpoint. One simulated clock drives both endpoints and both links, and the random generators
 * have fixed seeds, so a failing run can be repeated exactly.
 */
#include "startup/native/KCPUtil.h"

#include "brindle/KCP.h"

#include <cstring>
#include <doctest/doctest.h>
#include <map>
#include <random>
#include <string>
#include <vector>

using namespace morvane;

namespace {
// A link that drops, duplicates and reorders datagrams.
class BadLink {
public:
    explicit BadLink(uint32_t seed) : random(seed) {}

    void Send(std::span<const uint8_t> datagram, uint32_t time) {
        // One datagram in five is lost. The others arrive 10 to 69 ticks later, so a later one can
        // overtake an earlier one.
        if (random() % 5 == 0) return;
        // A second copy draws a delay of its own, so duplicates usually arrive apart.
        for (int copies = random() % 10 == 0 ? 2 : 1; copies > 0; --copies)
            underWay.emplace(time + 10 + random() % 60, std::vector(datagram.begin(), datagram.end()));
    }
    template<class Receive> void Deliver(uint32_t time, Receive receive) {
        // An entry is erased after receive returns, so its bytes stay valid during the call.
        for (; !underWay.empty() && underWay.begin()->first <= time; underWay.erase(underWay.begin()))
            receive(underWay.begin()->second);
    }

private:
    std::mt19937 random;
    std::multimap<uint32_t, std::vector<uint8_t>> underWay;
};

// The number seeds the generator, so the receiving side can rebuild message n and compare it
// without a stored copy. Seven in eight are shorter than 200 bytes and the rest shorter than 5000,
// which fits the receive buffer; an empty message is possible too.
std::vector<uint8_t> MessageOf(uint32_t number) {
    std::mt19937 random(number);
    std::vector<uint8_t> message(random() % 8 ? random() % 200 : random() % 5000);
    for (uint8_t& byte : message) byte = static_cast<uint8_t>(random());
    return message;
}

struct Mode {
    const char* name;
    int nodelay, interval, resend, nc, sendWindow;
};
}

TEST_CASE("KCP: ten thousand messages each way cross a bad link between the library and the class") {
    for (Mode mode :
        {Mode{"tiny windows", 0, 10, 0, 0, 2}, {"fast", 1, 10, 2, 1, 128}, {"careful", 0, 20, 0, 0, 256}}) {
        CAPTURE(mode.name);
        const uint32_t count = mode.sendWindow < 10 ? 1000 : 10'000;
        // This is 256 ticks before the wrap, which 26 steps of 10 reach.
        uint32_t time = 0xFFFFFF00; // Wraps around during the test.
        // The library's callback captures nothing, so the link and the clock reach it through the
        // user pointer. The object must outlive the library handle.
        struct Sender {
            BadLink link{3};
            uint32_t* time;
        } toClass{.time = &time};
        BadLink toLibrary(4);

        void* library = KCPUtil::KcpCreate(5, &toClass);
        KCPUtil::KcpSetoutput(library, [](const uint8_t* bytes, int32_t size, void*, void* user) {
            auto& sender = *static_cast<Sender*>(user);
            sender.link.Send({bytes, static_cast<size_t>(size)}, *sender.time);
            return 0;
        });
        KCP object(5, [&](std::span<const uint8_t> datagram) { toLibrary.Send(datagram, time); });
        KCPUtil::KcpNodelay(library, mode.nodelay, mode.interval, mode.resend, mode.nc);
        KCPUtil::KcpWndsize(library, mode.sendWindow, 128);
        object.NoDelay(mode.nodelay, mode.interval, mode.resend, mode.nc);
        object.WndSize(mode.sendWindow, 128);

        uint32_t sent = 0, atClass = 0, atLibrary = 0;
        std::vector<uint8_t> buffer(5000);
        // The step limit turns a stalled transfer into failed checks below instead of an endless
        // loop.
        for (int step = 0; step < 1'000'000 && (atClass < count || atLibrary < count); ++step, time += 10) {
            // Both sides queue the same message together, and only while neither has 300 segments
            // waiting, which bounds the queues.
            for (; sent < count && object.WaitSnd() < 300 && KCPUtil::KcpWaitsnd(library) < 300; ++sent) {
                std::vector<uint8_t> message = MessageOf(sent);
                REQUIRE(object.Send(message) == 0);
                REQUIRE(KCPUtil::KcpSend(library, message, 0, static_cast<int>(message.size())) == 0);
            }
            KCPUtil::KcpUpdate(library, time);
            object.Update(time);
            toClass.link.Deliver(time, [&](auto& datagram) { REQUIRE(object.Input(datagram) == 0); });
            toLibrary.Deliver(time, [&](auto& datagram) {
                REQUIRE(KCPUtil::KcpInput(library, datagram, 0, static_cast<int>(datagram.size())) == 0);
            });
            auto check = [&](int size, uint32_t number) {
                REQUIRE((std::vector(buffer.begin(), buffer.begin() + size) == MessageOf(number)));
            };
            // A negative size means that no message is complete, while 0 is a valid empty message.
            // The counter supplies the expected number, so a lost, repeated or reordered message
            // fails the comparison.
            for (int size; (size = object.Recv(buffer)) >= 0;) check(size, atClass++);
            for (int size; (size = KCPUtil::KcpRecv(library, buffer, 0, 5000)) >= 0;) check(size, atLibrary++);
        }
        CHECK(atClass == count);
        CHECK(atLibrary == count);
        CHECK(object.GetState() == 0);
        KCPUtil::KcpRelease(library);
    }
}

TEST_CASE("KCP: the checked operations reject bad ranges and null handles") {
    std::string logged;
    void* kcp = KCPUtil::KcpCreate(9, &logged);
    uint8_t bytes[10] = {};
    CHECK(KCPUtil::KcpGetconv(kcp) == 9);
    // Offset 4 plus 6 bytes ends exactly at the end of the array; one byte more is refused.
    CHECK(KCPUtil::KcpSend(kcp, bytes, 4, 6) == 0);
    CHECK_THROWS_WITH(KCPUtil::KcpSend(kcp, bytes, 4, 7), "kcp error, KcpSend 10 4 7");
    CHECK_THROWS_WITH(KCPUtil::KcpSend(kcp, bytes, -1, 5), "kcp error, KcpSend 10 -1 5");
    CHECK_THROWS_WITH(KCPUtil::KcpInput(kcp, bytes, 11, 0), "kcp error, KcpInput 10 11 0");
    // As 32-bit integers these two would add up to -2, so a check of the plain sum would accept
    // them.
    CHECK_THROWS_WITH(
        KCPUtil::KcpRecv(kcp, bytes, 0x7FFFFFFF, 0x7FFFFFFF), "kcp error, KcpRecv error: 2147483647 2147483647");
    CHECK_THROWS_WITH(KCPUtil::KcpRelease(nullptr), "kcp error, kcp point is zero");

    KCPUtil::KcpSetLog(kcp, [](const char* text, int32_t size, void*, void* user) {
        static_cast<std::string*>(user)->append(text, size) += '\n';
    });
    KCPUtil::KcpUpdate(kcp, 0);
    KCPUtil::KcpUpdate(kcp, 100);
    // The 30 bytes are the 6 accepted above plus the 24-byte KCP segment header. The rejected
    // sends have queued nothing.
    CHECK(logged == "[out] command 81, number 0, 6 bytes\n[output] 30 bytes\n");
    KCPUtil::KcpRelease(kcp);
}
