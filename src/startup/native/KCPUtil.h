#pragma once

#include "brindle/Brindle.h"
#include "startup/native/NativeLibrary.h"

#include <cstdint>
#include <span>

namespace morvane {

// KCP for the game's script modules, implemented by the native library: reliable, ordered messages over datagrams. The
// caller owns the socket: it passes in received datagrams, drives the clock, and sends what the output callback
// receives. See class KCP for the return values.
//
// The Kcp... functions check their arguments and throw std::runtime_error; the ikcp_... functions do not.
class KCPUtil {
public:
    KCPUtil() = delete;

    static constexpr const char* KcpDLL = "Brindle";
    static constexpr int OneM = 1048576, InnerMaxWaitSize = OneM, OuterMaxWaitSize = OneM; // Byte limits for callers.

    static void* KcpCreate(uint32_t conv, void* user);
    static void KcpRelease(void* kcp);
    static void KcpSetoutput(void* kcp, KcpOutput output);
    static void KcpSetLog(void* kcp, KcpLog kcpLog);
    static int KcpRecv(void* kcp, std::span<uint8_t> buffer, int index, int len);
    static int KcpSend(void* kcp, std::span<const uint8_t> buffer, int offset, int len);
    static int KcpInput(void* kcp, std::span<const uint8_t> buffer, int offset, int len);
    static void KcpUpdate(void* kcp, uint32_t current);
    static uint32_t KcpCheck(void* kcp, uint32_t current);
    static void KcpFlush(void* kcp);
    static int KcpPeeksize(void* kcp);
    static int KcpSetmtu(void* kcp, int mtu);
    static int KcpWndsize(void* kcp, int sndwnd, int rcvwnd);
    static int KcpWaitsnd(void* kcp);
    static int KcpNodelay(void* kcp, int nodelay, int interval, int resend, int nc);
    static uint32_t KcpGetconv(void* ptr);
    static void KcpSetminrto(void* kcp, int minrto);

    IMPORT(ikcp_create)
    IMPORT(ikcp_release)
    IMPORT(ikcp_setoutput)
    IMPORT(ikcp_setlog)
    IMPORT(ikcp_recv)
    IMPORT(ikcp_send)
    IMPORT(ikcp_input)
    IMPORT(ikcp_update)
    IMPORT(ikcp_check)
    IMPORT(ikcp_flush)
    IMPORT(ikcp_peeksize)
    IMPORT(ikcp_setmtu)
    IMPORT(ikcp_wndsize)
    IMPORT(ikcp_waitsnd)
    IMPORT(ikcp_nodelay)
    IMPORT(ikcp_getconv)
    IMPORT(ikcp_setminrto)
};

}
