#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>

namespace morvane {

enum class AddressFamily : uint8_t { IPv4, IPv6 };

struct IPAddress {
    AddressFamily family = AddressFamily::IPv4;
    std::array<uint8_t, 16> bytes{}; // network byte order; IPv4 uses the first four

    bool operator==(const IPAddress&) const = default;
    [[nodiscard]] static std::optional<IPAddress> Parse(
        const std::string& text); // numeric addresses only, no host names
    std::string ToString() const;
};

struct IPEndPoint {
    IPAddress address;
    uint16_t port = 0;

    bool operator==(const IPEndPoint&) const = default;
};

// Converts strings to network addresses. Invalid input gives an empty result.
namespace NetworkHelper {
std::optional<IPEndPoint> ToIPEndPoint(const std::string& host, int port);
std::optional<IPEndPoint> ToIPEndPoint(const std::string& address); // "127.0.0.1:8080", "::1:8080"

// Resolves a host name. It blocks, so never call it on the main thread. Returns the first address of the wanted family,
// or the host's last address if it has none of that family.
std::optional<IPAddress> GetHostAddress(const std::string& hostName, AddressFamily addressFamily);
}

}
