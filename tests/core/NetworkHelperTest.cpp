/*
 * Parses endpoints from text and looks up host addresses, with inputs that must succeed and inputs
 * that must fail.
 */
#include "core/NetworkHelper.h"

#include <doctest/doctest.h>

using namespace morvane;
using namespace NetworkHelper;

TEST_CASE("endpoints are parsed from strings") {
    struct Row {
        const char *text, *host;
        int port;
    };
    // The last colon splits off the port, so "::1:80" is the address ::1 with port 80.
    for (auto [text, host, port] :
        {Row{"127.0.0.1:8080", "127.0.0.1", 8080}, {"::1:80", "::1", 80}, {"fe80::2:1:65535", "fe80::2:1", 65535}}) {
        auto point = ToIPEndPoint(text);
        REQUIRE(point);
        CHECK(point->address.ToString() == host);
        CHECK(point->port == port);
    }
    // The host must be a numeric address, so localhost is refused, and 65536 is one above the
    // highest port.
    for (auto text : {"", "127.0.0.1", "127.0.0.1:", "127.0.0.1:x", "127.0.0.1:65536", "127.0.0.1:-1", "localhost:80",
             "127.0.0:80", "1.2.3.256:80"}) {
        CAPTURE(text);
        CHECK(!ToIPEndPoint(text));
    }
}

TEST_CASE("GetHostAddress prefers the wanted family") {
    CHECK(GetHostAddress("127.0.0.1", AddressFamily::IPv4) == IPAddress::Parse("127.0.0.1"));
    CHECK(GetHostAddress("127.0.0.1", AddressFamily::IPv6) ==
        IPAddress::Parse("127.0.0.1")); // falls back to another family
    CHECK(!GetHostAddress("no such host", AddressFamily::IPv4));
}
