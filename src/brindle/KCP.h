#pragma once

#include <algorithm>
#include <cstdint>
#include <deque>
#include <functional>
#include <optional>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

namespace morvane {

// Reliable, ordered messages over datagrams that may be lost, duplicated or reordered. One object is one end of one
// conversation. It has no socket and no clock: pass every received datagram to Input, call Update with the time in
// milliseconds, and send the datagrams that the Output callback receives.
//
//     KCP kcp(1, [&](std::span<const uint8_t> datagram) { socket.Send(datagram); });
//     kcp.Send(message);
//     each frame: kcp.Update(now);  while ((size = kcp.Recv(buffer)) >= 0) ...
//
// Operations return 0 or a size on success, and a negative number on failure.
class KCP {
public:
    static constexpr int IKCP_RTO_NDL = 30, IKCP_RTO_MIN = 100, IKCP_RTO_DEF = 200, IKCP_RTO_MAX = 60000;
    static constexpr uint8_t IKCP_CMD_PUSH = 81, IKCP_CMD_ACK = 82, IKCP_CMD_WASK = 83, IKCP_CMD_WINS = 84;
    static constexpr int IKCP_ASK_SEND = 1, IKCP_ASK_TELL = 2;
    static constexpr int IKCP_WND_SND = 32, IKCP_WND_RCV = 32;
    static constexpr int IKCP_MTU_DEF = 1400, IKCP_OVERHEAD = 24;
    static constexpr int IKCP_ACK_FAST = 3;
    static constexpr int IKCP_INTERVAL = 100;
    static constexpr int IKCP_DEADLINK = 20;
    static constexpr int IKCP_THRESH_INIT = 2, IKCP_THRESH_MIN = 2;
    static constexpr int IKCP_PROBE_INIT = 7000, IKCP_PROBE_LIMIT = 120000;
    enum LogBits {
        IKCP_LOG_OUTPUT = 1,
        IKCP_LOG_INPUT = 2,
        IKCP_LOG_SEND = 4,
        IKCP_LOG_RECV = 8,
        IKCP_LOG_IN_DATA = 16, // The next eight bits follow the order of the commands.
        IKCP_LOG_IN_ACK = 32,
        IKCP_LOG_IN_PROBE = 64,
        IKCP_LOG_IN_WINS = 128,
        IKCP_LOG_OUT_DATA = 256,
        IKCP_LOG_OUT_ACK = 512,
        IKCP_LOG_OUT_PROBE = 1024,
        IKCP_LOG_OUT_WINS = 2048,
    };

    using Output = std::function<void(std::span<const uint8_t> datagram)>;
    using Log = std::function<void(std::string_view text)>;

    // Both ends use the same conversation number.
    explicit KCP(uint32_t conv, Output output = {}) : conv(conv), output(std::move(output)) {}

    // Returns -2 if the message needs more than 31 segments.
    int Send(std::span<const uint8_t> message);
    // Copies the next message to `buffer` and returns its size. Returns -1 if there is none, -2 if it is incomplete,
    // and -3 if the buffer is too small.
    int Recv(std::span<uint8_t> buffer);
    int PeekSize() const; // Returns the next message's size, or -1 if it is incomplete.
    // Returns -1 for a runt or another conversation's datagram, -2 for a truncated one, -3 for an unknown command.
    int Input(std::span<const uint8_t> datagram);

    void Update(uint32_t current);
    uint32_t Check(uint32_t current) const; // Returns the time at which Update next has work.
    void Flush();                           // Sends what is due now. Does nothing before the first Update.

    int SetMTU(int mtu);                 // The datagram size in bytes. Returns -1 below 50.
    int Interval(int interval);          // Milliseconds between flushes, 10 to 5000.
    int WndSize(int sndwnd, int rcvwnd); // In segments; 0 leaves a size unchanged.
    void SetMinRTO(int minrto) { rx_minrto = minrto; }
    // Resends a segment once this many later ones are acknowledged; 0 turns that off.
    void SetFastResend(int resend) { fastresend = resend; }
    // `nodelay` 1 selects short time-outs that grow slowly; `nc` 1 disables congestion control. Negative arguments
    // change nothing.
    int NoDelay(int nodelay, int interval, int resend, int nc);
    void SetOutput(Output newOutput) { output = std::move(newOutput); }
    void SetLog(Log newLog, int bits = 2 * IKCP_LOG_OUT_WINS - 1);

    int WaitSnd() const; // Returns the number of unacknowledged segments.
    uint32_t GetConv() const { return conv; }
    int GetState() const { return state; } // Returns -1 once a segment has been sent 20 times in vain.

private:
    struct Header { // The wire format, little-endian.
        uint32_t conv = 0;
        uint8_t cmd = 0;
        uint8_t frg = 0;  // The number of fragments that follow.
        uint16_t wnd = 0; // The sender's free receive window, in segments.
        uint32_t ts = 0;
        uint32_t sn = 0;
        uint32_t una = 0; // All segments before this one have arrived.
        uint32_t len = 0;
    };
    static_assert(sizeof(Header) == IKCP_OVERHEAD);
    struct Segment : Header {
        std::vector<uint8_t> data;
        uint32_t resendts = 0, rto = 0;
        int faskack = 0; // Later segments acknowledged since this one was sent.
        int xmit = 0;    // How often it has been sent.
        bool isConfirmed = false;
    };
    struct Ack {
        uint32_t sn = 0, ts = 0;
    };

    void Confirm(uint32_t sn);
    void ConfirmBefore(uint32_t una);
    void MeasureRoundTrip(int rtt);
    void Store(const Header& header, std::span<const uint8_t> data);
    void TakeInOrder();
    void OpenWindow();
    void AskForWindow();
    void SendSegments();
    void Emit(Header header, std::span<const uint8_t> data = {});
    void EmitRest();
    template<class... Args> void Write(int bit, const char* format, Args... args) const;

    int WindowLeft() const { return std::max(0, rcv_wnd - static_cast<int>(rcv_queue.size())); }
    uint32_t MaxSegment() const { return mtu - IKCP_OVERHEAD; }

    uint32_t conv;
    Output output;
    Log log;
    int logmask = 0;
    int state = 0;
    int mtu = IKCP_MTU_DEF;

    std::deque<Segment> snd_queue;              // Not sent yet.
    std::deque<Segment> snd_buf;                // In flight: snd_una to snd_nxt - 1, without gaps.
    std::deque<std::optional<Segment>> rcv_buf; // Received out of order; index 0 is rcv_nxt.
    std::deque<Segment> rcv_queue;              // Received in order.
    std::vector<Ack> acklist;                   // Acks to send with the next flush.
    std::vector<uint8_t> datagram;              // Being filled by a flush.

    uint32_t snd_una = 0, snd_nxt = 0, rcv_nxt = 0;
    int snd_wnd = IKCP_WND_SND, rcv_wnd = IKCP_WND_RCV, rmt_wnd = IKCP_WND_RCV;
    uint32_t cwnd = 0, incr = 0, ssthresh = IKCP_THRESH_INIT; // Congestion window: segments, bytes, threshold.

    int rx_srtt = 0, rx_rttval = 0, rx_rto = IKCP_RTO_DEF, rx_minrto = IKCP_RTO_MIN;
    int nodelay = 0, fastresend = 0;
    bool nocwnd = false;

    bool isUpdated = false;
    uint32_t current = 0, interval = IKCP_INTERVAL, ts_flush = IKCP_INTERVAL;
    int probe = 0; // IKCP_ASK_ bits to send with the next flush.
    uint32_t ts_probe = 0, probe_wait = 0;
};

}
