#pragma once

#include "framework/filesystem/Package.h"
#include "startup/update/HttpAsyDownload.h"

#include <span>

namespace morvane {

// Downloads a list of updates, one after the other. Stops at the first that fails; then OnPartialDownload goes on from
// there.
class UpdateDownloader : public Tracked {
public:
    enum class ErrorCode : int { None, DownloadFailed = 1003 };
    using Items = std::vector<Package::UpdateItem>;

    explicit UpdateDownloader(const std::string& url) : m_Download(url) {}

    void Start(const std::string& path, Items items); // into that folder
    void OnPartialDownload();
    void Abort() { m_Download.Abort(); }
    void Cancel() { m_Download.Cancel(); }

    bool isDone() const { return m_nCompleted == m_vItems.size(); }
    ErrorCode errorCode() const { return m_eError; }
    bool isFailed() const { return m_eError != ErrorCode::None; }
    int64_t completedSize() const { return m_lCompletedSize + (isDone() ? 0 : m_Download.completeLength()); }
    int64_t totalSize() const { return m_lTotalSize; }
    std::span<const Package::UpdateItem> completeDownloads() const { return {m_vItems.data(), m_nCompleted}; }
    std::span<const Package::UpdateItem> unCompleteDownloads() const {
        return std::span(m_vItems).subspan(m_nCompleted);
    }

private:
    void OnChange(HttpAsyDownload& download);

    std::string m_strPath;
    Items m_vItems;
    size_t m_nCompleted = 0; // so many of them, from the first on
    int64_t m_lCompletedSize = 0, m_lTotalSize = 0;
    ErrorCode m_eError = ErrorCode::None;
    HttpAsyDownload m_Download; // of the next one
};

}
