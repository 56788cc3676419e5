#pragma once

#include "core/UserData.h"
#include "startup/update/HttpAsyDownload.h"

namespace morvane {

// Downloads a single file, and exposes its progress as fields that can be polled.
//
//     FileDownload download(ServerList::GetHotAddress(), files->GetUpdateDataPath(), "updates.json");
//     download.Start();                                                            // then in later frames:
//     if (download.isDone) ... else if (download.isFailed()) ...
class FileDownload : public Tracked {
public:
    FileDownload(const std::string& url, const std::string& path, const std::string& fileName,
        const std::string& remoteFileName = {}); // By default the remote name is `fileName`.

    // Prepares the download of another file. Also clears the callback and its user data.
    void Reset(const std::string& url, const std::string& path, const std::string& fileName,
        const std::string& remoteFileName = {});
    void Start();
    void Cancel();
    void Abort();
    void OnUpdateState(); // Refreshes the fields below. They are also refreshed before each callback.

    std::string url, path, fileName, remoteFileName;
    bool isDone = false;
    HttpAsyDownload::ErrorCode errorCode = HttpAsyDownload::ErrorCode::None;
    bool isFailed() const { return errorCode != HttpAsyDownload::ErrorCode::None; }
    int64_t completeSize = 0, totalSize = 0; // The total is 0 until the server has announced it.

    // Called as data arrives and at the end; check isDone and isFailed.
    Callback<FileDownload&> OnDownloaded;
    UserData userCallData;

private:
    void OnChange(HttpAsyDownload& download);

    std::unique_ptr<HttpAsyDownload> m_Download;
};

}
