#include "startup/update/FileDownload.h"

namespace morvane {

FileDownload::FileDownload(
    const std::string& url, const std::string& path, const std::string& fileName, const std::string& remoteFileName) {
    Reset(url, path, fileName, remoteFileName);
}

void FileDownload::Reset(
    const std::string& url, const std::string& path, const std::string& fileName, const std::string& remoteFileName) {
    m_Download = std::make_unique<HttpAsyDownload>(url);
    this->url = url;
    this->path = path;
    this->fileName = fileName;
    this->remoteFileName = remoteFileName.empty() ? fileName : remoteFileName;

    OnDownloaded = {};
    userCallData = {};
    OnUpdateState();
}

void FileDownload::Start() {
    HttpAsyDownload::File file;
    file.root = path;
    file.remoteName = remoteFileName;
    file.localName = fileName;
    file.roomToLeave = 1 << 16; // Such files are small. Without an update's list, the player is not asked to make room.

    const Ref<FileDownload> self = this; // Aborting a running transfer calls OnDownloaded, which may destroy this.
    m_Download->Start(file, {this, &FileDownload::OnChange});
    if (self) OnUpdateState();
}
void FileDownload::Cancel() { m_Download->Cancel(); }
void FileDownload::Abort() { m_Download->Abort(); }

void FileDownload::OnUpdateState() {
    isDone = m_Download->isDone();
    errorCode = m_Download->errorCode();
    completeSize = m_Download->completeLength();
    totalSize = m_Download->length();
}

void FileDownload::OnChange(HttpAsyDownload&) {
    OnUpdateState();
    const auto callback = OnDownloaded; // A copy: the call may reset or destroy this object.
    callback(*this);
}

}
