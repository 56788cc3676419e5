#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>

namespace morvane {

enum class AddressFamily : uint8_t { IPv4, IPv6 };

struct IPAddress {
    AddressFamily family = AddressFamily::IPv4;
    std::array<uint8_t, 16> bytes{}; // in the order of the network; IPv4 uses the first four

    bool operator==(const IPAddress&) const = default;
    static std::optional<IPAddress> Parse(const std::string& text); // numbers only, no names
    std::string ToString() const;
};

struct IPEndPoint {
    IPAddress address;
    uint16_t port = 0;

    bool operator==(const IPEndPoint&) const = default;
};

// Turns text into network addresses. What is no address gives nothing.
namespace NetworkHelper {
std::optional<IPEndPoint> ToIPEndPoint(const std::string& host, int port);
std::optional<IPEndPoint> ToIPEndPoint(const std::string& address); // "127.0.0.1:8080", "::1:8080"

// Asks the resolver, and waits for it: never on the main thread. The first address of this family, or the last of any
// other if the host has none.
std::optional<IPAddress> GetHostAddress(const std::string& hostName, AddressFamily addressFamily);
}

}
