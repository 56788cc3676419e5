#include "brindle/KCP.h"

#include <algorithm>
#include <bit>
#include <cstdio>
#include <cstring>

namespace morvane {

static_assert(std::endian::native == std::endian::little, "headers are copied without byte swapping");

// Sequence numbers and times wrap around. The result is positive if `a` comes after `b`.
static int Difference(uint32_t a, uint32_t b) { return static_cast<int>(a - b); }

template<class... Args> void KCP::Write(int bit, const char* format, Args... args) const {
    if (!(logmask & bit)) return;
    char text[128];
    int length = std::snprintf(text, sizeof text, format, args...);
    log({text, std::min<size_t>(length, sizeof text - 1)});
}

void KCP::SetLog(Log newLog, int bits) {
    log = std::move(newLog);
    logmask = log ? bits : 0;
}

// ---- Messages

int KCP::Send(std::span<const uint8_t> message) {
    size_t count = std::max<size_t>(1, (message.size() + MaxSegment() - 1) / MaxSegment());
    if (count >= IKCP_WND_RCV) return -2; // It might never fit the peer's receive window.

    Write(IKCP_LOG_SEND, "[send] %zu bytes in %zu segments", message.size(), count);
    while (count-- > 0) {
        auto piece = message.first(std::min<size_t>(message.size(), MaxSegment()));
        message = message.subspan(piece.size());
        Segment& segment = snd_queue.emplace_back();
        segment.frg = static_cast<uint8_t>(count);
        segment.data.assign(piece.begin(), piece.end());
    }
    return 0;
}

int KCP::PeekSize() const {
    size_t size = 0;
    for (const Segment& segment : rcv_queue) {
        size += segment.data.size();
        if (segment.frg == 0) return static_cast<int>(size);
    }
    return -1;
}

int KCP::Recv(std::span<uint8_t> buffer) {
    if (rcv_queue.empty()) return -1;
    int size = PeekSize();
    if (size < 0) return -2;
    if (static_cast<size_t>(size) > buffer.size()) return -3;

    bool wasFull = WindowLeft() == 0;
    for (bool isLast = false; !isLast; rcv_queue.pop_front()) {
        const Segment& segment = rcv_queue.front();
        std::copy(segment.data.begin(), segment.data.end(), buffer.begin());
        buffer = buffer.subspan(segment.data.size());
        isLast = segment.frg == 0;
    }

    TakeInOrder();
    if (wasFull && WindowLeft() > 0) probe |= IKCP_ASK_TELL; // The peer has stopped sending.
    Write(IKCP_LOG_RECV, "[recv] %d bytes", size);
    return size;
}

int KCP::WaitSnd() const {
    auto waiting = std::count_if(snd_buf.begin(), snd_buf.end(), [](auto& segment) { return !segment.isConfirmed; });
    return static_cast<int>(snd_queue.size() + waiting);
}

// ---- Receiving datagrams

int KCP::Input(std::span<const uint8_t> data) {
    Write(IKCP_LOG_INPUT, "[input] %zu bytes", data.size());
    if (data.size() < IKCP_OVERHEAD) return -1;

    uint32_t before = snd_una;
    std::optional<uint32_t> newest;
    while (data.size() >= IKCP_OVERHEAD) {
        Header header;
        std::memcpy(&header, data.data(), sizeof header);
        data = data.subspan(sizeof header);
        if (header.conv != conv) return -1;
        if (header.len > data.size()) return -2;
        if (header.cmd < IKCP_CMD_PUSH || header.cmd > IKCP_CMD_WINS) return -3;
        Write(IKCP_LOG_IN_DATA << (header.cmd - IKCP_CMD_PUSH), "[in] command %d, number %u, %u bytes", header.cmd,
            header.sn, header.len);

        rmt_wnd = header.wnd;
        ConfirmBefore(header.una);
        switch (header.cmd) {
        case IKCP_CMD_ACK:
            if (Difference(current, header.ts) >= 0) MeasureRoundTrip(Difference(current, header.ts));
            Confirm(header.sn);
            if (!newest || Difference(header.sn, *newest) > 0) newest = header.sn;
            break;
        case IKCP_CMD_PUSH: Store(header, data.first(header.len)); break;
        case IKCP_CMD_WASK: probe |= IKCP_ASK_TELL; break;
        }
        data = data.subspan(header.len);
    }

    if (newest)
        for (Segment& segment : snd_buf)
            if (Difference(segment.sn, *newest) < 0) ++segment.faskack;
    if (Difference(snd_una, before) > 0) OpenWindow();
    return 0;
}

void KCP::Confirm(uint32_t sn) {
    uint32_t place = sn - snd_una;
    if (place >= snd_buf.size()) return;
    snd_buf[place].isConfirmed = true;
    ConfirmBefore(snd_una);
}

void KCP::ConfirmBefore(uint32_t una) {
    while (!snd_buf.empty() && (snd_buf.front().isConfirmed || Difference(una, snd_una) > 0)) {
        snd_buf.pop_front();
        ++snd_una;
    }
}

void KCP::MeasureRoundTrip(int rtt) {
    rtt = std::min(rtt, IKCP_RTO_MAX);
    if (rx_srtt == 0) {
        rx_srtt = rtt;
        rx_rttval = rtt / 2;
    } else {
        rx_rttval = (3 * rx_rttval + std::abs(rtt - rx_srtt)) / 4;
        rx_srtt = std::max(1, (7 * rx_srtt + rtt) / 8);
    }

    int rto = rx_srtt + std::max(static_cast<int>(interval), 4 * rx_rttval);
    rx_rto = std::min(std::max(rx_minrto, rto), IKCP_RTO_MAX);
}

void KCP::Store(const Header& header, std::span<const uint8_t> data) {
    int place = Difference(header.sn, rcv_nxt);
    if (place >= rcv_wnd) return;              // Outside the window: the peer will resend it.
    acklist.push_back({header.sn, header.ts}); // Duplicates too, since their first ack may be lost.
    if (place < 0) return;

    if (rcv_buf.size() <= static_cast<size_t>(place)) rcv_buf.resize(place + 1);
    if (rcv_buf[place]) return;
    Segment& segment = rcv_buf[place].emplace();
    segment.frg = header.frg;
    segment.data.assign(data.begin(), data.end());
    TakeInOrder();
}

void KCP::TakeInOrder() {
    while (!rcv_buf.empty() && rcv_buf.front() && WindowLeft() > 0) {
        rcv_queue.push_back(std::move(*rcv_buf.front()));
        rcv_buf.pop_front();
        ++rcv_nxt;
    }
}

// Called when segments are acknowledged. The congestion window doubles each round trip up to the threshold, then grows
// linearly.
void KCP::OpenWindow() {
    uint32_t mss = MaxSegment(), limit = static_cast<uint32_t>(rmt_wnd);
    if (cwnd >= limit) return;

    if (cwnd < ssthresh) {
        ++cwnd;
        incr += mss;
    } else {
        incr = std::max(incr, mss);
        incr += mss * mss / incr + mss / 16;
        if ((cwnd + 1) * mss <= incr) cwnd = (incr + mss - 1) / mss;
    }

    if (cwnd > limit) {
        cwnd = limit;
        incr = limit * mss;
    }
}

// ---- Sending datagrams

void KCP::Update(uint32_t now) {
    current = now;
    if (!isUpdated) {
        isUpdated = true;
        ts_flush = now;
    }

    int late = Difference(now, ts_flush);
    if (std::abs(late) >= 10000) { // The clock has jumped.
        ts_flush = now;
        late = 0;
    }

    if (late < 0) return;
    ts_flush += interval;
    if (Difference(now, ts_flush) >= 0) ts_flush = now + interval;
    Flush();
}

uint32_t KCP::Check(uint32_t now) const {
    int wait = Difference(ts_flush, now);
    if (!isUpdated || wait <= 0 || wait >= 10000) return now;
    for (const Segment& segment : snd_buf)
        if (!segment.isConfirmed) wait = std::min(wait, Difference(segment.resendts, now));
    return now + std::clamp<int>(wait, 0, interval);
}

void KCP::Flush() {
    if (!isUpdated) return;

    auto emit = [this](uint8_t cmd, Ack ack = {}) {
        Header header;
        header.cmd = cmd;
        header.sn = ack.sn;
        header.ts = ack.ts;
        Emit(header);
    };

    for (Ack ack : acklist) emit(IKCP_CMD_ACK, ack);
    acklist.clear();

    AskForWindow();
    if (probe & IKCP_ASK_SEND) emit(IKCP_CMD_WASK);
    if (probe & IKCP_ASK_TELL) emit(IKCP_CMD_WINS);
    probe = 0;

    SendSegments();
    EmitRest();
}

// Probes a peer whose window is full, since its message that the window has reopened may get lost.
void KCP::AskForWindow() {
    if (rmt_wnd > 0) {
        probe_wait = 0;
        return;
    }

    if (probe_wait == 0) probe_wait = IKCP_PROBE_INIT;
    else if (Difference(current, ts_probe) < 0) return;
    else {
        probe |= IKCP_ASK_SEND;
        probe_wait = std::min<uint32_t>(probe_wait + probe_wait / 2, IKCP_PROBE_LIMIT);
    }
    ts_probe = current + probe_wait;
}

void KCP::SendSegments() {
    uint32_t window = std::min(snd_wnd, rmt_wnd);
    if (!nocwnd) window = std::min(window, cwnd);
    while (!snd_queue.empty() && Difference(snd_nxt, snd_una + window) < 0) {
        Segment& segment = snd_buf.emplace_back(std::move(snd_queue.front()));
        snd_queue.pop_front();
        segment.cmd = IKCP_CMD_PUSH;
        segment.sn = snd_nxt++;
    }

    bool hasTimedOut = false, hasSkipped = false;
    for (Segment& segment : snd_buf) {
        if (segment.isConfirmed) continue;
        if (segment.xmit == 0) {
            segment.rto = rx_rto;
            segment.resendts = current + segment.rto + (nodelay ? 0 : rx_rto / 8);
        } else if (Difference(current, segment.resendts) >= 0) {
            segment.rto += nodelay ? rx_rto / 2 : rx_rto;
            segment.resendts = current + segment.rto;
            hasTimedOut = true;
        } else if (fastresend > 0 && segment.faskack >= fastresend) {
            segment.resendts = current + segment.rto;
            hasSkipped = true;
        } else continue;

        ++segment.xmit;
        segment.faskack = 0;
        segment.ts = current;
        Emit(segment, segment.data);
        if (segment.xmit >= IKCP_DEADLINK) state = -1;
    }

    if (hasSkipped) {
        ssthresh = std::max<uint32_t>((snd_nxt - snd_una) / 2, IKCP_THRESH_MIN);
        cwnd = ssthresh + fastresend;
    }
    if (hasTimedOut) {
        ssthresh = std::max<uint32_t>(window / 2, IKCP_THRESH_MIN);
        cwnd = 1;
    }
    if (hasSkipped || hasTimedOut || cwnd < 1) {
        cwnd = std::max(cwnd, 1u);
        incr = cwnd * MaxSegment();
    }
}

void KCP::Emit(Header header, std::span<const uint8_t> data) {
    if (datagram.size() + sizeof header + data.size() > static_cast<size_t>(mtu)) EmitRest();

    header.conv = conv;
    header.wnd = static_cast<uint16_t>(std::min(WindowLeft(), 0xFFFF));
    header.una = rcv_nxt;
    header.len = static_cast<uint32_t>(data.size());
    Write(IKCP_LOG_OUT_DATA << (header.cmd - IKCP_CMD_PUSH), "[out] command %d, number %u, %u bytes", header.cmd,
        header.sn, header.len);

    auto bytes = reinterpret_cast<const uint8_t*>(&header);
    datagram.insert(datagram.end(), bytes, bytes + sizeof header);
    datagram.insert(datagram.end(), data.begin(), data.end());
}

void KCP::EmitRest() {
    if (datagram.empty()) return;
    Write(IKCP_LOG_OUTPUT, "[output] %zu bytes", datagram.size());
    if (output) output(datagram);
    datagram.clear();
}

// ---- Settings

int KCP::SetMTU(int newMtu) {
    if (newMtu < 50) return -1;
    mtu = newMtu;
    return 0;
}

int KCP::Interval(int milliseconds) {
    interval = std::clamp(milliseconds, 10, 5000);
    return 0;
}

int KCP::WndSize(int sndwnd, int rcvwnd) {
    if (sndwnd > 0) snd_wnd = sndwnd;
    if (rcvwnd > 0) rcv_wnd = std::max(rcvwnd, IKCP_WND_RCV); // The longest message must fit.
    return 0;
}

int KCP::NoDelay(int newNodelay, int newInterval, int resend, int nc) {
    if (newNodelay >= 0) {
        nodelay = newNodelay;
        rx_minrto = nodelay ? IKCP_RTO_NDL : IKCP_RTO_MIN;
    }
    if (newInterval >= 0) Interval(newInterval);
    if (resend >= 0) fastresend = resend;
    if (nc >= 0) nocwnd = nc != 0;
    return 0;
}

}
