#include "startup/update/UpdateDownloader.h"

namespace morvane {

UpdateDownloader::UpdateDownloader(const std::string& url, const std::string& path, Items items)
    : m_strPath(path), m_vItems(std::move(items)), m_Download(url) {
    for (auto& item : m_vItems) m_lTotalSize += item.size;
}

void UpdateDownloader::Start() {
    Abort();
    m_bFailed = false;
    if (isDone()) return;
    const Package::UpdateItem& item = m_vItems[m_nCompleted];
    m_Download.Start(
        {m_strPath, item.remotePath, item.abName, item.size, item.md5}, {this, &UpdateDownloader::OnChange});
}

void UpdateDownloader::OnChange(HttpAsyDownload& download) {
    if (download.isDone()) {
        m_lCompletedSize += m_vItems[m_nCompleted++].size;
        Start();
    } else if (download.errorCode() != HttpAsyDownload::ErrorCode::None) m_bFailed = true;
}

}
