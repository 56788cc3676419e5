#include "startup/update/HttpAsyDownload.h"

#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/net/HttpTask.h"
#include "engine/scene/Engine.h"
#include "startup/update/DownloadContent.h"

namespace morvane {

// One transfer, on its thread. The main thread hears of it through reports.
struct HttpAsyDownload::Attempt final : IHttpReceiver, std::enable_shared_from_this<Attempt> {
    explicit Attempt(HttpAsyDownload& owner)
        : owner(&owner), file(owner.file()), url(owner.url() + HttpClient::EscapePath(file.remoteName)),
          content(owner.fullName()) {}

    void Run(HttpClient& client);
    ErrorCode Fetch(HttpClient& client);
    bool IsWhole();
    void OnResponse(const HttpResponse& answer) override;
    bool OnBytes(std::string_view bytes) override;
    void Report();

    const Ref<HttpAsyDownload> owner; // only for the main thread
    const File file;
    const std::string url;
    DownloadContent content;

    int64_t position = 0;   // where the answer has to begin in the file
    int64_t time = 0;       // of the server's file
    bool isReading = false; // the answer is what was asked for, and is being written
    bool isWrong = false;   // what was written is of no use

    std::atomic<int64_t> length = 0, completeLength = 0; // of the file; how much of it is there
    std::atomic<bool> isReported = false;                // a report is on its way
    std::atomic<bool> hasEnded = false;
    ErrorCode error = ErrorCode::None; // at the end
};

void HttpAsyDownload::Attempt::Run(HttpClient& client) {
    error = Fetch(client);
    if (error != ErrorCode::None) {
        if (isReading && !isWrong) content.Keep(time);
        else content.Discard();
    }
    hasEnded = true;
    Report();
}

HttpAsyDownload::ErrorCode HttpAsyDownload::Attempt::Fetch(HttpClient& client) {
    HttpRequest request;
    request.url = url;
    request.idleTimeout = TIMEOUT_TIME / 1000.0;
    request.modifiedSince = content.lastModified();
    HttpResponse answer = client.Exchange(request, this);
    if (answer.status == 304 && answer.result == HttpResponse::Complete) { // the rest still fits
        request.modifiedSince = 0;
        request.rangeStart = position = content.lastTimeCompletedLength();
        answer = client.Exchange(request, this);
    }

    if (answer.result == HttpResponse::Cancelled) return ErrorCode::Cancel;
    if (isReading && answer.result == HttpResponse::Complete && IsWhole() && content.Complete()) return ErrorCode::None;
    const bool isOther = !isReading && !isWrong && answer.status != 0; // than what was asked for
    const std::string problem = isOther   ? "status " + std::to_string(answer.status)
        : isWrong || answer.error.empty() ? "it is not what it should be"
                                          : answer.error;
    log::Warning("HttpAsyDownload - \"" + file.remoteName + "\"download failed!\nMsg:" + problem);
    if (isReading || isWrong) return ErrorCode::DownloadError;
    if (answer.status == 304) return ErrorCode::Abort;
    if (answer.status != 0 || answer.result == HttpResponse::NotSent) return ErrorCode::NoResponse;
    return answer.result == HttpResponse::TimedOut ? ErrorCode::TimeOut : ErrorCode::DownloadError;
}

void HttpAsyDownload::Attempt::OnResponse(const HttpResponse& answer) {
    const bool isAsked = position == 0
        ? answer.status == 200
        : answer.status == 206 && answer.rangeStart == position && answer.lastModified == content.lastModified();
    if (!isAsked) return;
    const int64_t whole = answer.length < 0 ? file.size : position + answer.length;
    isWrong = (file.size >= 0 && whole != file.size) || !content.Begin(position);
    isReading = !isWrong;
    time = answer.lastModified;
    length = std::max<int64_t>(whole, 0);
}

bool HttpAsyDownload::Attempt::OnBytes(std::string_view bytes) {
    if (!isReading || !content.Write(bytes)) return false;
    isWrong = content.Length() > (file.size >= 0 ? file.size : int64_t{HttpClient::MaxBodySize});
    completeLength = content.Length();
    Report();
    return !isWrong;
}

// A file that is too short may have been cut off: then the next transfer goes on with it.
bool HttpAsyDownload::Attempt::IsWhole() {
    if (content.Length() < file.size) return false;
    isWrong = !file.md5.empty() && !content.HasMd5(file.md5);
    return !isWrong;
}

// At most one is on its way, so that a frame has one to read however fast the bytes come.
void HttpAsyDownload::Attempt::Report() {
    if (isReported.exchange(true)) return;
    Engine::Post([self = shared_from_this()] {
        self->isReported = false;
        if (self->owner) self->owner->OnReport(*self);
    });
}

// ---- On the main thread

HttpAsyDownload::HttpAsyDownload(std::string url) : m_strUrl(std::move(url)) {}
HttpAsyDownload::~HttpAsyDownload() = default;

std::string HttpAsyDownload::fullName() const { return JoinPath(m_File.root, m_File.localName); }

void HttpAsyDownload::Start(const File& file, const ChangeCallback& onChange) {
    Abort();
    m_File = file;
    m_ChangeCallback = onChange;
    m_bDone = false;
    m_eError = ErrorCode::None;
    m_lLength = m_lCompleteLength = 0;
    m_pAttempt = std::make_shared<Attempt>(*this);
    m_pTask = std::make_unique<HttpTask>([attempt = m_pAttempt](HttpClient& client) { attempt->Run(client); });
}

void HttpAsyDownload::Abort() {
    if (m_pAttempt) OnEnd(ErrorCode::Abort);
}
void HttpAsyDownload::Cancel() {
    if (m_pAttempt) OnEnd(ErrorCode::Cancel);
    else m_bDone = true;
}

void HttpAsyDownload::OnReport(Attempt& attempt) {
    if (&attempt != m_pAttempt.get()) return; // of an earlier transfer
    if (attempt.hasEnded) return OnEnd(ErrorCode::None);
    ReadProgress(attempt);
    Tell();
}

// `whenStopped` is the error if the transfer has to be stopped for it.
void HttpAsyDownload::OnEnd(ErrorCode whenStopped) {
    m_pTask = nullptr; // it ends now, perhaps after its work was done
    const auto attempt = std::exchange(m_pAttempt, nullptr);
    ReadProgress(*attempt);
    m_eError = attempt->error == ErrorCode::Cancel ? whenStopped : attempt->error;
    m_bDone = m_eError == ErrorCode::None;
    Tell();
}

void HttpAsyDownload::Tell() {
    const ChangeCallback callback = m_ChangeCallback; // it may start the next transfer, or end this object
    callback(*this);
}

void HttpAsyDownload::ReadProgress(const Attempt& attempt) {
    m_lLength = attempt.length;
    m_lCompleteLength = attempt.completeLength;
}

}
