#pragma once

#include "core/Engine.h"
#include "engine/base/Event.h"

#include <memory>
#include <string>

namespace engine {
class HttpTask;
}

namespace morvane {

// Downloads one file at a time into a local folder, on a worker thread. The file appears under its name only once it is
// complete and verified. An interrupted transfer is resumed by the next one for the same file, provided that the
// server's file has not changed.
class HttpAsyDownload : public Tracked {
public:
    enum class ErrorCode : int { None, Cancel, NoResponse, DownloadError, TimeOut, Abort };
    using ChangeCallback = Callback<HttpAsyDownload&>;

    // Downloads `remoteName` under the server's URL to `localName` under the folder `root`. The size and the digest are
    // checked if given. With neither, the file is limited to HttpClient::MaxBodySize.
    struct File {
        std::string root, remoteName, localName;
        int64_t size = -1;
        std::string md5;
        uint64_t roomToLeave = 1 << 20; // Free bytes on the disk, for the player's saves.
    };

    static inline int TIMEOUT_TIME = 20000; // Milliseconds without a byte from the server.

    explicit HttpAsyDownload(std::string url); // The URL is prefixed to remote names as it is.
    ~HttpAsyDownload();

    // Aborts any running transfer first. The callback is called as data arrives and at the end; check isDone and
    // errorCode. Fails while another object is downloading to the same local file.
    void Start(const File& file, const ChangeCallback& onChange);
    void Abort();
    void Cancel(); // If no transfer is running, sets isDone.

    const std::string& url() const { return m_strUrl; }
    const File& file() const { return m_File; }
    const std::string& root() const { return m_File.root; }
    const std::string& localName() const { return m_File.localName; }
    const std::string& remoteName() const { return m_File.remoteName; }
    std::string fullName() const;

    bool isRunning() const { return m_pAttempt != nullptr; }
    bool isDone() const { return m_bDone; } // The last transfer succeeded.
    ErrorCode errorCode() const { return m_eError; }
    bool isDiskError() const { return m_bDiskError; } // The last transfer failed because it could not write.
    int64_t length() const { return m_lLength; }      // The file's size; 0 until the server has announced it.
    int64_t completeLength() const { return m_lCompleteLength; } // The bytes on disk, including resumed ones.

private:
    struct Attempt;
    struct Claim;
    void OnReport(Attempt& attempt);
    void OnEnd(ErrorCode whenStopped);
    void ReadProgress(const Attempt& attempt);
    void Notify();

    std::string m_strUrl;
    File m_File;
    bool m_bDone = false, m_bDiskError = false;
    ErrorCode m_eError = ErrorCode::None;
    int64_t m_lLength = 0, m_lCompleteLength = 0;
    ChangeCallback m_ChangeCallback;
    std::unique_ptr<Claim> m_pClaim;     // The running transfer's claim to its local file.
    std::shared_ptr<Attempt> m_pAttempt; // The running transfer.
    std::unique_ptr<HttpTask> m_pTask;   // The running transfer's thread.
};

}
