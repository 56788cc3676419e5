#pragma once

#include "core/UserData.h"
#include "startup/update/HttpAsyDownload.h"

namespace morvane {

// Downloads a single file, whose progress can be asked at any time.
//
//     FileDownload download(ServerList::GetHotAddress(), files->GetUpdateDataPath(), "updates.json");
//     download.Start();                                                            // then in later frames:
//     if (download.isDone) ... else if (download.isFailed()) ...
class FileDownload : public Tracked {
public:
    FileDownload(const std::string& url, const std::string& path, const std::string& fileName,
        const std::string& remoteFileName = {}); // the same name on the server if none is given

    // For another file. Also forgets the callback and its data.
    void Reset(const std::string& url, const std::string& path, const std::string& fileName,
        const std::string& remoteFileName = {});
    void Start();
    void Cancel();
    void Abort();

    std::string url, path, fileName, remoteFileName;
    bool isDone = false;
    HttpAsyDownload::ErrorCode errorCode = HttpAsyDownload::ErrorCode::None;
    bool isFailed() const { return errorCode != HttpAsyDownload::ErrorCode::None; }
    int64_t completeSize = 0, totalSize = 0; // the total is 0 until the server has told it

    // Called whenever some of it has come, and at the end: ask isDone and isFailed.
    Callback<FileDownload&> OnDownloaded;
    UserData userCallData;

private:
    void ReadState();
    void OnChange(HttpAsyDownload& download);

    std::unique_ptr<HttpAsyDownload> m_Download;
};

}
