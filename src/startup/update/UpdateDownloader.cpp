/*
 * Downloads a list of items through one reused transfer, where each finished item starts the next.
 * The index m_nCompleted splits the list into finished and remaining items, so a failure simply
 * leaves it in place.
 */
#include "startup/update/UpdateDownloader.h"

namespace morvane {

bool UpdateDownloader::Start(const std::string& path, Items vDownloadFiles) {
    // Goes first, since a transfer being stopped can still reach OnChange, which must count
    // against the old list.
    Abort();

    m_strPath = path;
    m_vItems = std::move(vDownloadFiles);
    m_nCompleted = 0;
    m_lCompletedSize = m_lTotalSize = 0;
    for (auto& item : m_vItems) m_lTotalSize += item.size;
    m_bFailed = false;

    StartNext();
    return true;
}

// These loop because a transfer that finishes just as it is stopped starts the next one.
void UpdateDownloader::Abort() {
    while (m_Download.isRunning()) m_Download.Abort();
}
void UpdateDownloader::Cancel() {
    while (m_Download.isRunning()) m_Download.Cancel();
}

bool UpdateDownloader::IsDownLoading(const std::string& fileName) const {
    return !isDone() && m_vItems[m_nCompleted].abName == fileName;
}

void UpdateDownloader::StartNext() {
    if (isDone()) return;

    const Package::UpdateItem& item = m_vItems[m_nCompleted];
    // An item without a known size is passed on as -1.
    const int64_t size = item.size > 0 ? item.size : -1;
    m_Download.Start({m_strPath, item.remotePath, item.abName, size, item.md5}, {this, &UpdateDownloader::OnChange});
}

void UpdateDownloader::OnChange(HttpAsyDownload& download) {
    m_bFailed = download.errorCode() != HttpAsyDownload::ErrorCode::None;
    // After a failure the item stays first among the remaining ones.
    if (!download.isDone()) return;

    m_lCompletedSize += download.completeLength();
    ++m_nCompleted;
    StartNext();
}

}
