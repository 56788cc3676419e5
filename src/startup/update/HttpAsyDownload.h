#pragma once

#include "core/Engine.h"
#include "engine/base/Event.h"

#include <memory>
#include <string>

namespace engine {
class HttpTask;
}

namespace morvane {

// Fetches one file at a time into a local folder, while the frames go on. The file is in place only when it is complete
// and is what it should be. A transfer that breaks off is continued by the next one for the same file, if the server's
// file is still the same.
class HttpAsyDownload : public Tracked {
public:
    enum class ErrorCode : int { None, Cancel, NoResponse, DownloadError, TimeOut, Abort };
    using ChangeCallback = Callback<HttpAsyDownload&>;

    // What to fetch: `remoteName` below the server's address, to `localName` below the folder `root`. A size and digest
    // that are known beforehand are checked.
    struct File {
        std::string root, remoteName, localName;
        int64_t size = -1;
        std::string md5;
    };

    static inline int TIMEOUT_TIME = 20000; // milliseconds without a byte from the server

    explicit HttpAsyDownload(std::string url); // the server's address, with all that stands before the files' names
    ~HttpAsyDownload();

    // Gives up what is under way. The callback comes as bytes arrive, and at the end: ask isDone and errorCode.
    void Start(const File& file, const ChangeCallback& onChange);
    void Abort();
    void Cancel(); // if nothing is under way, it counts as done

    const std::string& url() const { return m_strUrl; }
    const File& file() const { return m_File; }
    std::string fullName() const;
    bool isDone() const { return m_bDone; } // the last transfer went well
    ErrorCode errorCode() const { return m_eError; }
    int64_t length() const { return m_lLength; }                 // of the file; 0 until the server told it
    int64_t completeLength() const { return m_lCompleteLength; } // how much of it is there

private:
    struct Attempt;
    void OnReport(Attempt& attempt);
    void OnEnd(ErrorCode whenStopped);
    void ReadProgress(const Attempt& attempt);
    void Tell();

    std::string m_strUrl;
    File m_File;
    bool m_bDone = false;
    ErrorCode m_eError = ErrorCode::None;
    int64_t m_lLength = 0, m_lCompleteLength = 0;
    ChangeCallback m_ChangeCallback;
    std::shared_ptr<Attempt> m_pAttempt; // the transfer under way,
    std::unique_ptr<HttpTask> m_pTask;   // and its thread
};

}
