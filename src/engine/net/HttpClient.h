#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

struct HttpRequest {
    std::string url; // http:// or https://
    std::string method = "GET";
    std::string body, contentType; // of a method that sends something
    double timeout = 0;            // seconds for the whole exchange; 0: as long as it goes on
    double patience = 20;          // seconds without a byte
    int64_t rangeStart = 0;        // asks for the rest of the file from there on: status 206
    int64_t modifiedSince = 0;     // unless the file is newer, asks for no more than status 304; in seconds since 1970
    bool followsRedirects = true;
};

struct HttpAnswer {
    enum Result {
        Complete, // whatever the status
        NotSent,  // no server was reached
        Broken,   // or refused by its receiver
        TimedOut,
        Cancelled,
    };
    Result result = NotSent;
    std::string error;        // what went wrong, unless Complete
    int status = 0;           // 0: no answer came, not even a part
    int64_t length = -1;      // of the body, as announced; -1: it was not
    int64_t rangeStart = -1;  // where the body begins in the file, of status 206
    int64_t lastModified = 0; // of the file, in seconds since 1970; 0: not told
    std::string body;         // unless a receiver took it

    bool IsSuccess() const { return result == Complete && status >= 200 && status < 400; }
};

// Takes an answer as it comes.
struct IHttpReceiver {
    virtual void OnAnswer(const HttpAnswer& answer) = 0; // once, if one comes: all but its body and result
    virtual bool OnBytes(std::string_view bytes) = 0;    // the next ones of the body; false ends the exchange

protected:
    ~IHttpReceiver() = default;
};

// Talks to web servers and waits for their answers: for threads that may wait. See HttpTask.
class HttpClient {
public:
    static constexpr size_t MaxHeaderSize = 64 << 10, MaxBodySize = 16 << 20; // receivers set their own limits

    HttpClient();
    ~HttpClient();
    HttpClient(const HttpClient&) = delete;

    HttpAnswer Exchange(const HttpRequest& request, IHttpReceiver* receiver = nullptr);
    // From any thread: ends the exchange under way at once, and every later one.
    void Cancel();

    // A path for a URL: all but letters, digits and / is escaped where it could mean something else.
    static std::string EscapePath(std::string_view path);

private:
    void* multi;
    std::atomic<bool> isCancelled = false;
};

}
