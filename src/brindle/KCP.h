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

// Reliable, ordered messages over datagrams that may get lost, doubled or out of order. One object is one end of one
// conversation. It has neither socket nor clock: hand every datagram that arrives to Input, call Update with the time
// in milliseconds, and send what Output is given.
//
//     KCP kcp(1, [&](std::span<const uint8_t> datagram) { socket.Send(datagram); });
//     kcp.Send(message);
//     each frame: kcp.Update(now);  while ((size = kcp.Recv(buffer)) >= 0) ...
//
// Operations answer 0 or a size, and a negative number for what they refuse.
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
        IKCP_LOG_IN_DATA = 16, // four bits for what came in and four for what goes out, in the order of the commands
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

    // -2: too long, which begins at 31 datagrams.
    int Send(std::span<const uint8_t> message);
    // The size of the next message, written to `buffer`. -1: none there, -2: not complete yet, -3: the buffer is too
    // small.
    int Recv(std::span<uint8_t> buffer);
    int PeekSize() const; // of the next message; -1 if it is not complete yet
    // -1: of another conversation or too short to be a datagram, -2: cut off, -3: an unknown command.
    int Input(std::span<const uint8_t> datagram);

    void Update(uint32_t current);
    uint32_t Check(uint32_t current) const; // when the next Update has something to do
    void Flush();                           // sends what is due at once; does nothing before the first Update

    int SetMTU(int mtu);                 // bytes of a datagram; -1 below 50
    int Interval(int interval);          // milliseconds between two flushes, 10 to 5000
    int WndSize(int sndwnd, int rcvwnd); // in segments; 0 leaves one as it is
    void SetMinRTO(int minrto) { rx_minrto = minrto; }
    void SetFastResend(int resend) { fastresend = resend; } // resend after so many later ones arrived; 0: never
    // nodelay 1: short time-outs that grow slowly; nc 1: no congestion control; negative numbers change nothing.
    int NoDelay(int nodelay, int interval, int resend, int nc);
    void SetOutput(Output newOutput) { output = std::move(newOutput); }
    void SetLog(Log newLog, int bits = 2 * IKCP_LOG_OUT_WINS - 1);

    int WaitSnd() const; // segments not yet confirmed
    uint32_t GetConv() const { return conv; }
    int GetState() const { return state; } // -1 once the link is dead: a segment was sent 20 times for nothing

private:
    struct Header { // as in the datagram, little-endian
        uint32_t conv = 0;
        uint8_t cmd = 0;
        uint8_t frg = 0;  // how many fragments of the message follow
        uint16_t wnd = 0; // how many segments the sender has room for
        uint32_t ts = 0;
        uint32_t sn = 0;
        uint32_t una = 0; // all before this one have arrived
        uint32_t len = 0;
    };
    static_assert(sizeof(Header) == IKCP_OVERHEAD);
    struct Segment : Header {
        std::vector<uint8_t> data;
        uint32_t resendts = 0, rto = 0;
        int faskack = 0; // later ones confirmed since it was sent
        int xmit = 0;    // times sent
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

    std::deque<Segment> snd_queue;              // not sent yet
    std::deque<Segment> snd_buf;                // under way, without a gap: snd_una to snd_nxt - 1
    std::deque<std::optional<Segment>> rcv_buf; // arrived beyond a gap; the first is rcv_nxt
    std::deque<Segment> rcv_queue;              // arrived in order
    std::vector<Ack> acklist;                   // arrived since the last flush
    std::vector<uint8_t> datagram;              // being filled by a flush

    uint32_t snd_una = 0, snd_nxt = 0, rcv_nxt = 0;
    int snd_wnd = IKCP_WND_SND, rcv_wnd = IKCP_WND_RCV, rmt_wnd = IKCP_WND_RCV;
    uint32_t cwnd = 0, incr = 0, ssthresh = IKCP_THRESH_INIT; // congestion: window in segments and in bytes

    int rx_srtt = 0, rx_rttval = 0, rx_rto = IKCP_RTO_DEF, rx_minrto = IKCP_RTO_MIN;
    int nodelay = 0, fastresend = 0;
    bool nocwnd = false;

    bool isUpdated = false;
    uint32_t current = 0, interval = IKCP_INTERVAL, ts_flush = IKCP_INTERVAL;
    int probe = 0; // IKCP_ASK_ bits to send with the next flush
    uint32_t ts_probe = 0, probe_wait = 0;
};

}
