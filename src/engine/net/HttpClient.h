#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

struct HttpRequest {
    std::string url; // http:// or https://
    std::string method = "GET";
    std::string body, contentType; // For methods that upload.
    double timeout = 0;            // Seconds for the whole exchange; 0 means no limit.
    double idleTimeout = 0;        // Seconds without receiving a byte; 0 means no limit.
    int64_t rangeStart = 0;        // Requests the file from this offset on (status 206).
    int64_t modifiedSince = 0;     // Seconds since 1970. A file that is not newer returns status 304.
    bool followsRedirects = true;
};

struct HttpResponse {
    enum Result {
        Complete, // With any status.
        NotSent,  // No server was reached.
        Broken,   // The connection broke, or the receiver stopped the exchange.
        TimedOut,
        Cancelled,
    };
    Result result = NotSent;
    std::string error;        // Empty if the result is Complete.
    int status = 0;           // 0 if no response arrived at all.
    int64_t length = -1;      // The announced body length, or -1.
    int64_t fileLength = -1;  // The announced length of the whole file, of which status 206 sends a part; or -1.
    int64_t rangeStart = -1;  // With status 206, the body's offset in the file.
    int64_t lastModified = 0; // Seconds since 1970, or 0 if the server did not say.
    std::string body;         // Empty if a receiver was given.

    bool IsSuccess() const { return result == Complete && status >= 200 && status < 400; }
};

// Receives a response as it arrives.
struct IHttpReceiver {
    virtual void OnResponse(const HttpResponse& response) = 0; // Called once, with the status and headers.
    virtual bool OnBytes(std::string_view bytes) = 0;          // Returning false stops the exchange.

protected:
    ~IHttpReceiver() = default;
};

// A blocking HTTP client, for worker threads. See HttpTask.
class HttpClient {
public:
    static constexpr size_t MaxHeaderSize = 64 << 10, MaxBodySize = 16 << 20; // Receivers set their own body limit.

    HttpClient();
    ~HttpClient();
    HttpClient(const HttpClient&) = delete;

    [[nodiscard]] HttpResponse Exchange(const HttpRequest& request, IHttpReceiver* receiver = nullptr);
    // Stops the current exchange and all later ones. May be called from any thread.
    void Cancel();

    // Percent-encodes a path for use in a URL. Slashes are kept.
    static std::string EscapePath(std::string_view path);

private:
    void* multi;
    std::atomic<bool> isCancelled = false;
};

}
