#pragma once

#include "framework/filesystem/Package.h"
#include "startup/update/HttpAsyDownload.h"

#include <span>

namespace morvane {

// Downloads a list of updates, one after the other. Stops at the first that fails; Start goes on from there.
class UpdateDownloader : public Tracked {
public:
    using Items = std::vector<Package::UpdateItem>;

    // From the server's folder `url` to the local folder `path`.
    UpdateDownloader(const std::string& url, const std::string& path, Items items);

    void Start();
    void Abort() { m_Download.Abort(); }

    bool isDone() const { return m_nCompleted == m_vItems.size(); }
    bool isFailed() const { return m_bFailed; }
    int64_t completedSize() const { return m_lCompletedSize + (isDone() ? 0 : m_Download.completeLength()); }
    int64_t totalSize() const { return m_lTotalSize; }
    std::span<const Package::UpdateItem> completeDownloads() const { return {m_vItems.data(), m_nCompleted}; }

private:
    void OnChange(HttpAsyDownload& download);

    const std::string m_strPath;
    const Items m_vItems;
    size_t m_nCompleted = 0; // so many of them, from the first on
    int64_t m_lCompletedSize = 0, m_lTotalSize = 0;
    bool m_bFailed = false;
    HttpAsyDownload m_Download; // of the next one
};

}
