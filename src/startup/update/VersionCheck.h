#pragma once

#include "core/Engine.h"
#include "engine/device/Device.h"
#include "engine/net/HttpTask.h"
#include "framework/filesystem/UpdateFolder.h"
#include "startup/update/FileDownload.h"
#include "startup/update/UpdateDownloader.h"

#include <optional>
#include <set>

namespace morvane {

class FrameworkStartUp;
class StartUpLoading;

// The second start-up section: downloads and installs the update that the server offers, then enters `AppAwake`. Asks
// the player before using much mobile data, and when downloading keeps failing. Without a valid update list the game
// starts with the content it has. UpdateFolder explains how an update takes effect atomically.
class VersionCheck : public Tracked {
public:
    // Seconds before retrying a download that made no progress. Each further retry waits that much longer.
    static inline float ms_fRetryPause = 1;

    explicit VersionCheck(FrameworkStartUp& startUp) : m_StartUp(startUp) {}

    void Start();
    void Update(float fFrameTime);
    void Exit();
    // These two stop the check at the next Update, without entering `AppAwake`. Downloads so far are kept for later.
    void Cancel() { Abort(); }
    void Abort();
    void Shutdown(); // Stops the check at once.

    AFileSystem* GetFileSystem() const;
    StartUpLoading& GetStartUpLoading() const;
    static int64_t ConverVersion(const std::string& version);
    static int64_t GetTotalDownloadSize(UpdateDownloader::ItemSpan items);

private:
    enum class EState { None, LoadUpdateFiling, EndLoadUpdateFile, DonwloadAssetBundling, Abort };

    void CheckDownLoadDatas();
    void OnNoList();
    bool IsOffer(const UpdateList& list) const;
    void PlanDownloads(const UpdateList& list);
    void LoadDownloadCacheData();

    void DownloadOrAsk(float fFrameTime);
    void Ask(const std::string& question);
    void CloseQuestion();
    void OnPartialDownload();
    void BeginOrRetry();
    void BeginDonwloadAssetBundle();
    void WatchDownload();
    void OnDownloadFailed();
    void PauseBeforeRetry();
    void SaveDownloadCacheData();

    void Install();
    void Succeed();

    FrameworkStartUp& m_StartUp;
    EState m_eVersionState = EState::None;
    std::string m_strUpdateDir; // The URL of this build's update folder.
    std::optional<UpdateFolder> m_Folder;
    std::unique_ptr<FileDownload> m_CurDownloadFile; // Downloads the list.
    std::set<std::string> m_DownloadCatchs;          // The digests of all files ever downloaded.

    UpdateDownloader::Items m_vLoadFiles; // What the next attempt downloads.
    std::unique_ptr<UpdateDownloader> m_pDownload;
    size_t m_nSaved = 0;               // How many of this attempt's finished downloads have been recorded.
    int64_t m_lEarlierBytes = 0;       // The size of the files that earlier attempts finished.
    int64_t m_lConfirmedKibibytes = 0; // What the player has agreed to download next.

    int64_t m_lMostBytes = 0;  // The furthest that any attempt has got into the current file.
    int m_nFailedAttempts = 0; // Attempts in a row that got no further.
    float m_fPause = 0;        // Seconds until the next attempt.
    std::optional<HttpTask::Wait> m_PauseInRealTime;
    std::optional<NetworkReachability> m_eAsked; // The network for which a question is being shown.
};

}
