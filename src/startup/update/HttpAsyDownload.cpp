#include "startup/update/HttpAsyDownload.h"

#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/net/HttpTask.h"
#include "engine/scene/Engine.h"
#include "startup/update/DownloadContent.h"

#include <set>

namespace morvane {

// Keeps two transfers from writing to the same file. Main thread only.
struct HttpAsyDownload::Claim {
    explicit Claim(std::string fullName) : file(std::move(fullName)), isFirst(Files().insert(file).second) {}
    ~Claim() {
        if (isFirst) Files().erase(file);
    }
    Claim(const Claim&) = delete;

    static std::set<std::string>& Files() {
        static auto& files = *new std::set<std::string>; // Never destroyed, because a transfer may be a static object.
        return files;
    }
    const std::string file;
    const bool isFirst;
};

// One transfer, running on its own thread. It reports to the main thread through Engine::Post.
struct HttpAsyDownload::Attempt final : IHttpReceiver, std::enable_shared_from_this<Attempt> {
    explicit Attempt(HttpAsyDownload& owner)
        : owner(&owner), file(owner.file()), isAlone(owner.m_pClaim->isFirst),
          url(owner.url() + HttpClient::EscapePath(file.remoteName)), content(owner.fullName(), file.roomToLeave) {}

    void Run(HttpClient& client);
    ErrorCode Fetch(HttpClient& client);
    std::string Problem(const HttpResponse& response) const;
    bool IsWhole(const HttpResponse& response);
    void OnResponse(const HttpResponse& response) override;
    bool OnBytes(std::string_view bytes) override;
    void Report();

    const Ref<HttpAsyDownload> owner; // Main thread only.
    const File file;
    const bool isAlone; // No other transfer is writing to the same file.
    const std::string url;
    DownloadContent content;

    int64_t position = 0;   // The file offset at which the response must begin.
    int64_t limit = 0;      // The most bytes that the file may have.
    bool isReading = false; // The response was accepted, and its body is being written.
    bool isWrong = false;   // The size or the digest is not the expected one.
    bool isDiskError = false;

    std::atomic<int64_t> length = 0, completeLength = 0;
    std::atomic<bool> isReported = false; // A report is queued.
    std::atomic<bool> hasEnded = false;
    ErrorCode error = ErrorCode::None; // Valid once hasEnded is set.
};

void HttpAsyDownload::Attempt::Run(HttpClient& client) {
    error = isAlone ? Fetch(client) : ErrorCode::DownloadError;
    if (!isAlone) log::Warning("HttpAsyDownload - " + file.localName + " is already being downloaded");
    else if (error != ErrorCode::None) {
        if (isReading && !isWrong) content.Keep();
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
    HttpResponse response = client.Exchange(request, this);
    if (response.status == 304 && response.result == HttpResponse::Complete) { // The file has not changed: resume.
        request.modifiedSince = 0;
        position = content.lastTimeCompletedLength();
        if (position == file.size) --position; // a whole file, left by a kill at the end: no server sends 0 bytes
        request.rangeStart = position;
        response = client.Exchange(request, this);
    }

    if (isReading && IsWhole(response)) {
        isDiskError = !content.Complete();
        if (!isDiskError) return ErrorCode::None;
    }
    if (response.result == HttpResponse::Cancelled) return ErrorCode::Cancel;

    log::Warning(
        "HttpAsyDownload - \"" + file.remoteName + "\"download failed!\nMsg:" + Problem(response) + " (" + url + ")");
    if (isReading || isWrong || isDiskError) return ErrorCode::DownloadError;
    if (response.status == 304) return ErrorCode::Abort;
    if (response.status != 0 || response.result == HttpResponse::NotSent) return ErrorCode::NoResponse;
    return response.result == HttpResponse::TimedOut ? ErrorCode::TimeOut : ErrorCode::DownloadError;
}

std::string HttpAsyDownload::Attempt::Problem(const HttpResponse& response) const {
    if (isDiskError) return "cannot write to " + file.root + "; the disk may be full";
    if (isWrong) return "the file does not have the expected size or digest";
    if (!isReading && response.status != 0) return "status " + std::to_string(response.status);
    return response.error.empty() ? "the file is too short" : response.error;
}

void HttpAsyDownload::Attempt::OnResponse(const HttpResponse& response) {
    if (response.status == 200) position = 0; // A server that cannot resume sends the whole file again.
    const bool isRest = position > 0 && response.status == 206 && response.rangeStart == position &&
        response.lastModified == content.lastModified();
    if (response.status != 200 && !isRest) return;

    // Without any length, the response might never end. A package is much smaller than the second limit.
    constexpr int64_t MostBytes = HttpClient::MaxBodySize, MostWithDigest = int64_t{1} << 30;
    const int64_t whole = response.fileLength < 0 ? file.size : response.fileLength;
    limit = file.size < 0 && file.md5.empty() ? MostBytes : whole < 0 ? MostWithDigest : whole;

    isWrong = file.size >= 0 && whole != file.size;
    isDiskError = !isWrong && !content.Begin(position, response.lastModified);
    isReading = !isWrong && !isDiskError;
    length = std::max<int64_t>(whole, 0);
    if (isReading) completeLength = position;
}

bool HttpAsyDownload::Attempt::OnBytes(std::string_view bytes) {
    if (!isReading) return false;
    isDiskError = !content.Write(bytes);
    if (isDiskError) return false;

    isWrong = content.Length() > limit;
    completeLength = content.Length();
    Report();
    return !isWrong;
}

// A file that is too short is not wrong: the connection may have been cut, and the next transfer resumes it. If both
// the size and the digest are known, it does not matter how the connection ended.
bool HttpAsyDownload::Attempt::IsWhole(const HttpResponse& response) {
    const bool isKnown = content.Length() == file.size && !file.md5.empty();
    if (!isKnown && (response.result != HttpResponse::Complete || content.Length() < length)) return false;
    isWrong = !file.md5.empty() && !content.HasMd5(file.md5);
    return !isWrong;
}

// At most one report is queued, however fast the data arrives.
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
    const File next = file; // Copies, because the callback of an aborted transfer may do anything.
    const ChangeCallback callback = onChange;
    const Ref<HttpAsyDownload> self = this;
    Abort();
    if (!self) return;
    m_pTask = nullptr; // Joins the transfer that it has started, if any.
    m_pClaim = nullptr;

    m_File = next;
    m_ChangeCallback = callback;
    m_bDone = m_bDiskError = false;
    m_eError = ErrorCode::None;
    m_lLength = m_lCompleteLength = 0;

    m_pClaim = std::make_unique<Claim>(fullName());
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
    if (&attempt != m_pAttempt.get()) return; // A report from an earlier transfer.
    if (attempt.hasEnded) return OnEnd(ErrorCode::None);
    ReadProgress(attempt);
    Notify();
}

// `whenStopped` becomes the error code if the transfer is still running and has to be stopped.
void HttpAsyDownload::OnEnd(ErrorCode whenStopped) {
    m_pTask = nullptr; // Joins the thread, which may already have finished its work.
    m_pClaim = nullptr;
    const auto attempt = std::exchange(m_pAttempt, nullptr);

    ReadProgress(*attempt);
    m_eError = attempt->error == ErrorCode::Cancel ? whenStopped : attempt->error;
    m_bDone = m_eError == ErrorCode::None;
    m_bDiskError = attempt->isDiskError;
    Notify();
}

void HttpAsyDownload::Notify() {
    const ChangeCallback callback = m_ChangeCallback; // A copy: the call may restart or destroy this object.
    callback(*this);
}

void HttpAsyDownload::ReadProgress(const Attempt& attempt) {
    m_lLength = attempt.length;
    m_lCompleteLength = attempt.completeLength;
}

}
