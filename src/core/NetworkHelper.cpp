/*
 * Turns text into network addresses, by two separate routes. The endpoint functions go through
 * IPAddress::Parse, which only reads numeric notation, while GetHostAddress asks the system's
 * resolver. Failure on either route comes back as an empty optional.
 */
#include "core/NetworkHelper.h"
#include "core/Engine.h"
#include "engine/base/Numbers.h"

#include <arpa/inet.h>
#include <cstring>
#include <memory>
#include <netdb.h>

namespace morvane {

static int SocketFamily(AddressFamily family) { return family == AddressFamily::IPv4 ? AF_INET : AF_INET6; }

std::optional<IPAddress> IPAddress::Parse(const std::string& text) {
    for (AddressFamily family : {AddressFamily::IPv4, AddressFamily::IPv6}) {
        // A fresh address for each family leaves the bytes that IPv4 doesn't use at zero, which
        // the defaulted comparison relies on.
        IPAddress address{family};
        if (inet_pton(SocketFamily(family), text.c_str(), address.bytes.data()) == 1) return address;
    }
    return std::nullopt;
}

std::string IPAddress::ToString() const {
    char text[INET6_ADDRSTRLEN];
    return inet_ntop(SocketFamily(family), bytes.data(), text, sizeof text);
}

namespace NetworkHelper {

std::optional<IPEndPoint> ToIPEndPoint(const std::string& host, int port) {
    auto address = IPAddress::Parse(host);
    if (!address || port < 0 || port > UINT16_MAX) return std::nullopt;
    return IPEndPoint{*address, static_cast<uint16_t>(port)};
}

std::optional<IPEndPoint> ToIPEndPoint(const std::string& address) {
    // The last colon starts the port, so "::1:8080" splits into "::1" and 8080. Brackets around an
    // IPv6 address are not stripped, and inet_pton rejects them.
    size_t colon = address.rfind(':');
    if (colon == address.npos) return std::nullopt;

    auto port = ParseNumber<int>(std::string_view(address).substr(colon + 1));
    return port ? ToIPEndPoint(address.substr(0, colon), *port) : std::nullopt;
}

std::optional<IPAddress> GetHostAddress(const std::string& hostName, AddressFamily addressFamily) {
    addrinfo hints{}, *entry = nullptr;
    hints.ai_socktype = SOCK_STREAM; // lists each address only once
    if (getaddrinfo(hostName.c_str(), nullptr, &hints, &entry) != 0) return std::nullopt;
    // Keeps the head of the list, so the whole list is freed although `entry` moves along it.
    std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> owner(entry, &freeaddrinfo);

    std::optional<IPAddress> found;
    for (; entry; entry = entry->ai_next) {
        if (entry->ai_family == AF_INET) {
            // Starts again from a zeroed IPv4 address, which discards an IPv6 one from an earlier
            // entry.
            found.emplace();
            std::memcpy(found->bytes.data(), &reinterpret_cast<sockaddr_in*>(entry->ai_addr)->sin_addr, 4);
        } else if (entry->ai_family == AF_INET6) {
            found = IPAddress{AddressFamily::IPv6};
            std::memcpy(found->bytes.data(), &reinterpret_cast<sockaddr_in6*>(entry->ai_addr)->sin6_addr, 16);
        } else continue;
        if (found->family == addressFamily) break;
    }
    return found;
}

}

}
