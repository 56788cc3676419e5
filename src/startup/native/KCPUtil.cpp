/*
 * Forwards KCP calls to the imported ikcp_... functions and passes their results back unchanged.
 * Checked stops a null handle, and HasPart stops a range outside the buffer, before native code
 * can touch the memory; both failures end in FailKcp. A handle comes from KcpCreate and must not
 * be used after KcpRelease, since Checked recognises only null.
 */
#include "startup/native/KCPUtil.h"

#include <stdexcept>
#include <string>

namespace morvane {

// Appends each number after a space: sending 8 bytes from offset 4 of a 10-byte buffer gives "kcp
// error, KcpSend 10 4 8".
template<class... Numbers> [[noreturn]] static void FailKcp(const char* text, Numbers... numbers) {
    std::string message = std::string("kcp error, ") + text;
    ((message += " " + std::to_string(numbers)), ...);
    throw std::runtime_error(message);
}

// Returns its argument so that the check can stand inside the native call's argument list.
static void* Checked(void* kcp) {
    if (!kcp) FailKcp("kcp point is zero");
    return kcp;
}

void* KCPUtil::KcpCreate(uint32_t conv, void* user) { return ikcp_create(conv, user); }
void KCPUtil::KcpRelease(void* kcp) { ikcp_release(Checked(kcp)); }
void KCPUtil::KcpSetoutput(void* kcp, KcpOutput output) { ikcp_setoutput(kcp, output); }
void KCPUtil::KcpSetLog(void* kcp, KcpLog kcpLog) { ikcp_setlog(kcp, kcpLog); }

int KCPUtil::KcpRecv(void* kcp, std::span<uint8_t> buffer, int index, int len) {
    Checked(kcp);
    if (!HasPart(buffer, index, len)) FailKcp("KcpRecv error:", index, len);
    // The start of the buffer and the index are passed separately, so the pointer must not be
    // advanced by the index as well.
    return ikcp_recv(kcp, buffer.data(), index, len);
}
int KCPUtil::KcpSend(void* kcp, std::span<const uint8_t> buffer, int offset, int len) {
    Checked(kcp);
    if (!HasPart(buffer, offset, len)) FailKcp("KcpSend", buffer.size(), offset, len);
    return ikcp_send(kcp, buffer.data(), offset, len);
}
int KCPUtil::KcpInput(void* kcp, std::span<const uint8_t> buffer, int offset, int len) {
    Checked(kcp);
    if (!HasPart(buffer, offset, len)) FailKcp("KcpInput", buffer.size(), offset, len);
    return ikcp_input(kcp, buffer.data(), offset, len);
}

void KCPUtil::KcpUpdate(void* kcp, uint32_t current) { ikcp_update(Checked(kcp), current); }
uint32_t KCPUtil::KcpCheck(void* kcp, uint32_t current) { return ikcp_check(Checked(kcp), current); }
void KCPUtil::KcpFlush(void* kcp) { ikcp_flush(Checked(kcp)); }
int KCPUtil::KcpPeeksize(void* kcp) { return ikcp_peeksize(Checked(kcp)); }
int KCPUtil::KcpSetmtu(void* kcp, int mtu) { return ikcp_setmtu(Checked(kcp), mtu); }
int KCPUtil::KcpWndsize(void* kcp, int sndwnd, int rcvwnd) { return ikcp_wndsize(Checked(kcp), sndwnd, rcvwnd); }
int KCPUtil::KcpWaitsnd(void* kcp) { return ikcp_waitsnd(Checked(kcp)); }
int KCPUtil::KcpNodelay(void* kcp, int nodelay, int interval, int resend, int nc) {
    return ikcp_nodelay(Checked(kcp), nodelay, interval, resend, nc);
}
uint32_t KCPUtil::KcpGetconv(void* ptr) { return ikcp_getconv(Checked(ptr)); }
void KCPUtil::KcpSetminrto(void* kcp, int minrto) { ikcp_setminrto(Checked(kcp), minrto); }

}
