#pragma once

#include "framework/filesystem/Package.h"
#include "startup/update/HttpAsyDownload.h"

#include <span>

namespace morvane {

// Downloads update items one after the other, and stops at the first that fails. To continue, call Start again with the
// items in unCompleteDownloads.
class UpdateDownloader : public Tracked {
public:
    // The downloader itself reports only None and DownloadFailed; the other values are for the scripts.
    enum class ErrorCode : int {
        None,
        ParameterError,
        TimeOut,
        PreprocessError,
        InvalidURL = 1001,
        ServerNoResponse,
        DownloadFailed,
        DownloadMainConfigFileFailed,
        DonwloadAssetBundleFailed,
    };
    using Items = std::vector<Package::UpdateItem>;
    using ItemSpan = std::span<const Package::UpdateItem>;

    static constexpr int CONCURRENCE_DOWNLOAD_MAX = 1;

    explicit UpdateDownloader(const std::string& url) : m_Download(url) {} // `url` is the server's folder.

    // Aborts any running transfer, resets all progress and downloads the items into the folder `path`. An item's size
    // is checked unless it is 0. Always returns true.
    bool Start(const std::string& path, Items vDownloadFiles);
    // These stop the running transfer, whose item then counts as failed. Its partial file is kept.
    void Abort();
    void Cancel();
    void OnPartialDownload() { Abort(); }

    const std::string& url() const { return m_Download.url(); }
    const std::string& path() const { return m_strPath; }
    bool IsDownLoading(const std::string& fileName) const; // Returns whether that is the current item.

    bool isDone() const { return m_nCompleted == m_vItems.size(); }
    bool isFailed() const { return m_bFailed; }
    bool isDiskError() const { return m_bFailed && m_Download.isDiskError(); }
    ErrorCode errorCode() const { return m_bFailed ? ErrorCode::DownloadFailed : ErrorCode::None; }

    // In bytes, for the items of the last Start. A resumed file counts with all that it already has.
    int64_t completedSize() const { return m_lCompletedSize + currentSize(); }
    int64_t currentSize() const { return isDone() ? 0 : m_Download.completeLength(); } // Of the current item.
    int64_t totalSize() const { return m_lTotalSize; }

    ItemSpan completeDownloads() const { return ItemSpan(m_vItems).first(m_nCompleted); }
    ItemSpan unCompleteDownloads() const { return ItemSpan(m_vItems).subspan(m_nCompleted); }
    ItemSpan failedDownloads() const { return unCompleteDownloads().first(m_bFailed ? 1 : 0); }

private:
    void StartNext();
    void OnChange(HttpAsyDownload& download);

    std::string m_strPath;
    Items m_vItems;
    size_t m_nCompleted = 0; // The index of the current item.
    int64_t m_lCompletedSize = 0, m_lTotalSize = 0;
    bool m_bFailed = false;
    HttpAsyDownload m_Download;
};

}
