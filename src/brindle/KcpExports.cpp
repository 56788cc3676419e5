/*
 * Offers the KCP class as plain functions that take an untyped handle. ikcp_create allocates a
 * Control and returns its address as the handle, the other functions cast that back to reach the
 * KCP inside, and ikcp_release deletes it, after which the handle is dead.
 */
#include "brindle/Brindle.h"
#include "brindle/Host.h"
#include "brindle/KCP.h"

#include <cstring>

using namespace brindle;
using morvane::KCP;

namespace {
// The object behind an ikcp_ handle.
struct Control {
    uint32_t conv; // First, as in a datagram, since ikcp_getconv reads both.
    void* user;
    // Built from the member above, so `conv` must stay declared before it.
    KCP kcp{conv};
};
}
static KCP& KcpOf(void* control) { return static_cast<Control*>(control)->kcp; }

void* ikcp_create(uint32_t conv, void* user) { return new Control{conv, user}; }
void ikcp_release(void* kcp) { delete static_cast<Control*>(kcp); }

void ikcp_setoutput(void* kcp, KcpOutput output) {
    // The user pointer is copied when the callback is set, so a later change of the Control's
    // `user` would not reach it.
    KcpOf(kcp).SetOutput([=, user = static_cast<Control*>(kcp)->user](std::span<const uint8_t> datagram) {
        if (output) output(datagram.data(), static_cast<int32_t>(datagram.size()), kcp, user);
    });
}

void ikcp_setlog(void* kcp, KcpLog log) {
    // A null callback is passed on as an empty Log, because the lambda below would call it
    // untested.
    if (!log) return KcpOf(kcp).SetLog({});
    KcpOf(kcp).SetLog([=, user = static_cast<Control*>(kcp)->user](
                          std::string_view text) { log(text.data(), static_cast<int32_t>(text.size()), kcp, user); });
}

int32_t ikcp_recv(void* kcp, uint8_t* buffer, int32_t index, int32_t len) {
    return KcpOf(kcp).Recv(Part(buffer, len, index));
}
int32_t ikcp_send(void* kcp, const uint8_t* buffer, int32_t offset, int32_t len) {
    return len < 0 ? -1 : KcpOf(kcp).Send(Part(buffer, len, offset));
}
int32_t ikcp_input(void* kcp, const uint8_t* data, int32_t offset, int32_t size) {
    return KcpOf(kcp).Input(Part(data, size, offset));
}
void ikcp_update(void* kcp, uint32_t current) { KcpOf(kcp).Update(current); }
uint32_t ikcp_check(void* kcp, uint32_t current) { return KcpOf(kcp).Check(current); }
void ikcp_flush(void* kcp) { KcpOf(kcp).Flush(); }
int32_t ikcp_peeksize(void* kcp) { return KcpOf(kcp).PeekSize(); }
int32_t ikcp_setmtu(void* kcp, int32_t mtu) { return KcpOf(kcp).SetMTU(mtu); }
int32_t ikcp_wndsize(void* kcp, int32_t sndwnd, int32_t rcvwnd) { return KcpOf(kcp).WndSize(sndwnd, rcvwnd); }
int32_t ikcp_waitsnd(void* kcp) { return KcpOf(kcp).WaitSnd(); }
int32_t ikcp_nodelay(void* kcp, int32_t nodelay, int32_t interval, int32_t resend, int32_t nc) {
    return KcpOf(kcp).NoDelay(nodelay, interval, resend, nc);
}
uint32_t ikcp_getconv(void* kcp) {
    uint32_t conv;
    // The argument may be a handle or a raw datagram; memcpy also reads one that is not aligned
    // for uint32_t.
    std::memcpy(&conv, kcp, sizeof conv);
    return conv;
}
void ikcp_setminrto(void* kcp, int32_t minrto) { KcpOf(kcp).SetMinRTO(minrto); }
