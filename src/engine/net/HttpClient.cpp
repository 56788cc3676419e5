/*
 * Runs one HTTP exchange at a time on libcurl's multi interface, blocking the caller until it
 * ends. Exchange sets up an easy handle, then alternates between letting libcurl work and sleeping
 * until there is activity, a deadline passes or Cancel wakes it. Meanwhile libcurl calls back into
 * Incoming, which enforces the size limits, fills in the response and passes the body to the
 * receiver, or stores it if there is none.
 */
#include "engine/net/HttpClient.h"

#include <algorithm>
#include <chrono>
#include <curl/curl.h>
#include <memory>

namespace engine {

// A steady clock, so that changes to the system time cannot trigger or delay a timeout.
static double Now() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

namespace {
// The state of one exchange, shared with libcurl's callbacks.
struct Incoming {
    CURL* easy;
    HttpResponse& response;
    IHttpReceiver* receiver;
    // Moved forward by received headers and body bytes only; the idle timeout counts from here.
    double lastByte = Now();
    size_t headerSize = 0;
    bool isAnnounced = false;

    // Adds up the header lines of the whole exchange, including those of redirects. Returning less
    // than the size received makes libcurl abort the transfer, which is how both callbacks refuse
    // data.
    static size_t OnHeader(const char*, size_t size, size_t count, void* self) {
        auto& incoming = *static_cast<Incoming*>(self);
        incoming.lastByte = Now();
        incoming.headerSize += size * count;
        return incoming.headerSize <= HttpClient::MaxHeaderSize ? size * count : 0;
    }
    static size_t OnBody(const char* bytes, size_t size, size_t count, void* self) {
        auto& incoming = *static_cast<Incoming*>(self);
        incoming.lastByte = Now();
        return incoming.Take({bytes, size * count}) ? size * count : 0;
    }

    // Announces first, so that a receiver gets OnResponse before any bytes. Returns false to stop
    // the exchange: when the receiver says so, or when the stored body would exceed its limit, in
    // which case these bytes are not added.
    bool Take(std::string_view bytes) {
        Announce();
        if (receiver) return receiver->OnBytes(bytes);
        if (response.body.size() + bytes.size() > HttpClient::MaxBodySize) return false;
        response.body += bytes;
        return true;
    }

    // Reads the status and headers, once: before the first body byte, or at the end of a response without a body.
    void Announce() {
        if (isAnnounced) return;
        isAnnounced = true;

        long status = 0;
        // Stays -1 where the server did not tell.
        curl_off_t length = -1, time = -1;
        curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
        curl_easy_getinfo(easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
        curl_easy_getinfo(easy, CURLINFO_FILETIME_T, &time);
        response.status = static_cast<int>(status);
        response.length = length;
        // In a partial response (206) the content length covers only the part sent, so the full
        // length has to come from Content-Range below.
        response.fileLength = status == 206 ? -1 : length;
        response.lastModified = time > 0 ? time : 0;

        curl_header* range = nullptr;
        if (status == 206 && curl_easy_header(easy, "Content-Range", 0, CURLH_HEADER, -1, &range) == CURLHE_OK) {
            long long start = -1, whole = -1; // The second is '*' if the server does not know it.
            // "bytes 100-199/500" gives start 100 and whole 500; the end, 199, is skipped. With
            // '*' the second number does not match, so `whole` stays -1.
            std::sscanf(range->value, "bytes %lld-%*d/%lld", &start, &whole);
            response.rangeStart = start;
            response.fileLength = whole;
        }

        // A status of 0 means that no response arrived, so the receiver is not told of one.
        if (status > 0 && receiver) receiver->OnResponse(response);
    }
};

using Easy = std::unique_ptr<CURL, decltype(&curl_easy_cleanup)>;
using Headers = std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)>;
}

// libcurl copies the option strings, but not the request body, the header list or `incoming`.
// These must outlive the transfer.
static void SetUp(CURL* easy, const HttpRequest& request, curl_slist* headers, Incoming& incoming) {
    // curl_easy_setopt is variadic and converts nothing, so each value must already have the exact
    // type that its option expects, such as long.
    auto set = [easy](CURLoption option, auto value) { curl_easy_setopt(easy, option, value); };
    // A request that starts out encrypted may not be redirected to plain http.
    const bool isSecure = request.url.starts_with("https:");

    set(CURLOPT_URL, request.url.c_str());
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_REDIR_PROTOCOLS_STR, isSecure ? "https" : "http,https");
    set(CURLOPT_FOLLOWLOCATION, long{request.followsRedirects});
    set(CURLOPT_MAXREDIRS, 8L);
    set(CURLOPT_NOSIGNAL, 1L);

    // Do not wait for a stuck name lookup when the exchange ends; its thread finishes by itself.
    set(CURLOPT_QUICK_EXIT, 1L);
    set(CURLOPT_FILETIME, 1L);
    set(CURLOPT_HTTPHEADER, headers);

    // GET is libcurl's default and needs no option. The size of a body is given explicitly, so it
    // may contain zero bytes.
    if (request.method == "HEAD") set(CURLOPT_NOBODY, 1L);
    else if (request.method != "GET") {
        set(CURLOPT_POST, 1L);
        // A method named explicitly is kept on a redirect, where a POST may have to become a GET.
        if (request.method != "POST") set(CURLOPT_CUSTOMREQUEST, request.method.c_str());
        set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
        set(CURLOPT_POSTFIELDS, request.body.data());
    }

    // A start of 500 gives "500-": from byte 500 to the end.
    if (request.rangeStart > 0) set(CURLOPT_RANGE, (std::to_string(request.rangeStart) + "-").c_str());
    // Asks the server to send the content only if it is newer than this time.
    if (request.modifiedSince > 0) {
        set(CURLOPT_TIMECONDITION, long{CURL_TIMECOND_IFMODSINCE});
        set(CURLOPT_TIMEVALUE_LARGE, static_cast<curl_off_t>(request.modifiedSince));
    }

    set(CURLOPT_HEADERFUNCTION, &Incoming::OnHeader);
    set(CURLOPT_HEADERDATA, &incoming);
    set(CURLOPT_WRITEFUNCTION, &Incoming::OnBody);
    set(CURLOPT_WRITEDATA, &incoming);
}

HttpClient::HttpClient() {
    // A static local, so the global setup runs once, even if several threads create clients.
    static const CURLcode isReady = curl_global_init(CURL_GLOBAL_DEFAULT);
    static_cast<void>(isReady);
    multi = curl_multi_init();
}
HttpClient::~HttpClient() { curl_multi_cleanup(multi); }

// The flag is set before the wakeup, so the loop in Exchange sees it as soon as its poll returns.
// Exchange does not clear the flag, so later exchanges end as cancelled too.
void HttpClient::Cancel() {
    isCancelled = true;
    curl_multi_wakeup(multi);
}

HttpResponse HttpClient::Exchange(const HttpRequest& request, IHttpReceiver* receiver) {
    HttpResponse response;
    Easy easy(curl_easy_init(), curl_easy_cleanup);
    Headers headers(nullptr, curl_slist_free_all);
    if (!request.contentType.empty())
        headers.reset(curl_slist_append(nullptr, ("Content-Type: " + request.contentType).c_str()));
    Incoming incoming{easy.get(), response, receiver};
    SetUp(easy.get(), request, headers.get(), incoming);
    curl_multi_add_handle(multi, easy.get());

    // Both timeouts count from the same moment.
    const double start = incoming.lastByte;
    auto end = [&](HttpResponse::Result result, std::string error) {
        response.result = result;
        response.error = std::move(error);
    };

    while (true) {
        int running = 0, waiting = 0;
        curl_multi_perform(multi, &running);
        // Checked before the result, so a cancelled exchange is reported as such even if it has
        // just finished.
        if (isCancelled) {
            end(HttpResponse::Cancelled, "cancelled");
            break;
        }

        if (!running) {
            const CURLMsg* message = curl_multi_info_read(multi, &waiting);
            // Without a message the transfer never started, which counts as a failure.
            const CURLcode code = message ? message->data.result : CURLE_FAILED_INIT;
            if (code == CURLE_OK) end(HttpResponse::Complete, "");
            else {
                // Tells a request that never left from one that broke off later, which the server
                // may already have acted on.
                long sent = 0;
                curl_easy_getinfo(easy.get(), CURLINFO_REQUEST_SIZE, &sent);
                end(sent > 0 ? HttpResponse::Broken : HttpResponse::NotSent, curl_easy_strerror(code));
            }
            break;
        }

        constexpr double LongestPoll = 60;
        double left = LongestPoll;
        // Sleeps until the nearest deadline; a timeout of 0 means none. With an idle timeout of 10
        // and the last byte 4 seconds ago, 6 are left; with a total of 30 and 28 gone, 2 are left,
        // so `left` is 2.
        if (request.idleTimeout > 0) left = std::min(left, incoming.lastByte + request.idleTimeout - Now());
        if (request.timeout > 0) left = std::min(left, start + request.timeout - Now());
        if (left <= 0) {
            end(HttpResponse::TimedOut, "timed out");
            break;
        }
        // Returns early on network activity or Cancel. The extra millisecond rounds up, so that
        // the loop does not spin with zero-length polls just before a deadline.
        curl_multi_poll(multi, nullptr, 0, static_cast<int>(left * 1000) + 1, nullptr);
    }

    // Covers responses without a body; does nothing if the body has already announced them.
    incoming.Announce();
    // Has to come before `easy` is destroyed, since libcurl wants a handle removed before its
    // cleanup.
    curl_multi_remove_handle(multi, easy.get());
    return response;
}

// Escapes byte by byte but keeps '/', so the path's structure survives: "a b/c" becomes "a%20b/c".
// A '%' is escaped as well, so the path must not be escaped already.
std::string HttpClient::EscapePath(std::string_view path) {
    constexpr std::string_view Plain = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789-._~/";
    constexpr char Digits[] = "0123456789ABCDEF";

    std::string escaped;
    for (char c : path) {
        // The cast matters where char is signed: a byte such as 0xC3 would otherwise be negative
        // and give a negative index. It becomes "%C3".
        if (Plain.find(c) != Plain.npos) escaped += c;
        else escaped += {'%', Digits[static_cast<uint8_t>(c) >> 4], Digits[c & 15]};
    }
    return escaped;
}

}
