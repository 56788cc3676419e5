/*
 * Brings the game's content up to date in a state machine that Update advances frame by frame. It
 * fetches the update list, plans which files are missing, downloads them into a staging folder,
 * and commits them before the next section starts. EndLoadUpdateFile is the waiting state before
 * each attempt, where pauses and questions to the player happen. A failed attempt returns there
 * and fetches the list again, so the plan is made anew from what is already staged.
 */
#include "startup/update/VersionCheck.h"

#include "config/util/GlobalUtil.h"
#include "engine/base/Log.h"
#include "engine/base/Paths.h"
#include "engine/scene/Engine.h"
#include "framework/filesystem/AFileSystem.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "startup/host/FrameworkStartUp.h"
#include "startup/screens/StartUpUpdateUI.h"
#include "startup/update/ServerList.h"

#include <fstream>
#include <sstream>

namespace morvane {

// Localized string ids
static constexpr uint32_t ProgressTip = 80010238, SizeQuestion = 80010210, NetworkQuestion = 80010234,
                          StorageQuestion = 80010260;

// From this many failures in a row, the player is asked instead of retrying automatically.
static constexpr int MaxFailedAttempts = 3;

AFileSystem* VersionCheck::GetFileSystem() const { return FrameworkStartUp::GetFileSystem(); }
StartUpLoading& VersionCheck::GetStartUpLoading() const { return m_StartUp.GetStartUpLoading(); }
int64_t VersionCheck::ConverVersion(const std::string& version) { return FileSystemUtil::ConverVersion(version); }

int64_t VersionCheck::GetTotalDownloadSize(UpdateDownloader::ItemSpan items) {
    int64_t size = 0;
    for (auto& item : items) size += item.size;
    return size;
}

// ---- The section

void VersionCheck::Start() {
    const AFileSystem* files = GetFileSystem();
    if (!files) return log::Error("filesytem no create!");

    std::string address = ServerList::GetHotAddress();
    const bool isAllowed = ServerList::GetVersionIsUpdate() && !address.empty();
    log::Info(std::string("Is Hot Update:") + (isAllowed ? "True" : "False"));

    StartUpLoading& loading = GetStartUpLoading();
    loading.Show();
    loading.ShowLoadTexts(true);
    loading.ShowBG(true);
    loading.ShowProgressBar(true);
    loading.SetProgressTip(ProgressTip, TextAnchor::MiddleRight);
    StartUpLoading::SetAutoHide(!isAllowed);
    if (!isAllowed || files->GetStreamType() == EFileSystemType::AssetData) return Succeed();

    if (!address.ends_with('/')) address += '/';
    log::Info("versionsUrl:" + address);
    // Each platform and published version has its own folder: with address "a/" and version
    // "1.2.0" this is "a/", the platform, then "/1.2.0/".
    m_strUpdateDir = address + FoldPath(theDevice.platform) + "/" + files->GetPlublishVersion() + "/";
    log::Info("Update Dir:" + m_strUpdateDir);

    m_lEarlierBytes = m_lMostBytes = m_lConfirmedKibibytes = 0;
    m_nFailedAttempts = 0;
    m_Folder.emplace(*files);
    m_CurDownloadFile = std::make_unique<FileDownload>(
        m_strUpdateDir, files->GetUpdateDataPath(), UpdateFolder::NextListName, "updates.json");
    m_CurDownloadFile->Start();
    StartUpUpdateUI::BeginDownloadBaseFile();
    m_eVersionState = EState::LoadUpdateFiling;
}

// Any step may enter the next section, which ends this one.
void VersionCheck::Update(float fFrameTime) {
    switch (m_eVersionState) {
    case EState::None: return;
    case EState::LoadUpdateFiling:
        if (m_CurDownloadFile->isDone) return CheckDownLoadDatas();
        if (m_CurDownloadFile->isFailed()) return OnNoList();
        return;
    case EState::EndLoadUpdateFile: return DownloadOrAsk(fFrameTime);
    case EState::DonwloadAssetBundling: return WatchDownload();
    case EState::Abort: return Shutdown();
    }
}

void VersionCheck::Exit() {
    GetStartUpLoading().SetToProgress(100);
    Shutdown();
}

void VersionCheck::Abort() {
    // Only marks the state and leaves the teardown to the next Update, so the objects of a running
    // step are not destroyed under it.
    if (m_eVersionState != EState::None) m_eVersionState = EState::Abort;
}

void VersionCheck::Shutdown() {
    // Must come before the downloader is released, or files finished since the last frame would go
    // unrecorded.
    if (m_pDownload) SaveDownloadCacheData();
    if (m_eAsked) StartUpUpdateUI::ShowTips(false, "", {}, {});

    m_pDownload = nullptr;
    m_CurDownloadFile = nullptr;
    m_PauseInRealTime.reset();
    m_eAsked.reset();
    m_eVersionState = EState::None;
}

void VersionCheck::Install() {
    // A failed commit does not hold up the start: the game goes on with the content it has.
    if (!m_Folder->Commit()) log::Warning("starting without the new update");
    Succeed();
}

void VersionCheck::Succeed() {
    StartUpLoading& loading = GetStartUpLoading();
    loading.ShowLoadTexts(false);
    loading.StopScrollingText();
    loading.ShowProgressBar(true);
    StartUpUpdateUI::SetProgressTip("", TextAnchor::MiddleCenter);
    m_StartUp.SetSection(EStartUpSection::AppAwake);
}

// ---- The update list

void VersionCheck::CheckDownLoadDatas() {
    const AFileSystem& files = *GetFileSystem();
    std::string text;
    (void)engine::ReadFile(m_Folder->PathOf(UpdateFolder::NextListName), text); // An empty list is rejected below.
    UpdateList list;
    const bool isPacked = files.GetStreamType() == EFileSystemType::EncrptyPak;
    // Parse returns a description of the problem, so an empty string means that the list is
    // accepted.
    if (const std::string problem = list.Parse(text, isPacked, files.GetPlublishVersion()); !problem.empty()) {
        log::Error("the update list " + m_strUpdateDir + "updates.json is rejected: " + problem);
        return OnNoList();
    }
    // This also ends a retry: a valid list that no longer offers anything starts the game, whereas
    // an unusable one counts as a failed attempt.
    if (!IsOffer(list)) return Succeed();

    // Must precede the planning, which looks up the recorded digests.
    LoadDownloadCacheData();
    PlanDownloads(list);
    // Nothing is left to fetch, but files staged earlier may still await their commit.
    if (m_vLoadFiles.empty()) return Install();
    // Bytes of earlier attempts stay in the total so that the bar does not jump back. With 30
    // finished and 70 to go, the total is 100 and the next attempt starts at 30.
    GetStartUpLoading().SetTotalProgress(m_lEarlierBytes + GetTotalDownloadSize(m_vLoadFiles));

    // A new downloader has not failed, which lets BeginOrRetry go on to the download instead of
    // fetching the list again. m_nSaved counts within this downloader's items, so it restarts too.
    m_pDownload = std::make_unique<UpdateDownloader>(m_strUpdateDir);
    m_nSaved = 0;
    m_eVersionState = EState::EndLoadUpdateFile;
}

// Without a list the game starts as it is, unless a download has begun: then that is one more failed attempt.
void VersionCheck::OnNoList() {
    if (!m_pDownload) return Succeed();

    m_eVersionState = EState::EndLoadUpdateFile;
    // Counted before the pause is computed from it. The failed downloader is kept, so the next try
    // fetches the list again.
    ++m_nFailedAttempts;
    PauseBeforeRetry();
}

// Returns whether the list has an update for this game, or logs why not.
bool VersionCheck::IsOffer(const UpdateList& list) const {
    const AFileSystem& files = *GetFileSystem();
    const std::string subject = "the update list " + m_strUpdateDir + "updates.json is ignored: ";
    if (!list.hasDatas) {
        log::Warning(subject + "it has no usable \"datas\"");
        return false;
    }

    // Versions are compared only for packed content.
    if (files.GetStreamType() != EFileSystemType::EncrptyPak) return true;
    for (const std::string& installed : {files.GetVersion(), files.GetPlublishVersion()}) {
        // The list must be at least as new as both versions. With 1.3.0 against 1.2.0 and 1.4.0 it
        // is refused; an equal version passes.
        if (FileSystemUtil::CompareVersion(list.version, installed) >= 0) continue;
        log::Warning(subject + "its version \"" + list.version + "\" is older than " + installed);
        return false;
    }
    return true;
}

void VersionCheck::PlanDownloads(const UpdateList& list) {
    const AFileSystem& files = *GetFileSystem();
    std::string text;
    UpdateList installed;
    // An unusable installed list is replaced by an empty one. No file then counts as disposed of,
    // so missing ones are downloaded again.
    if (engine::ReadFile(files.GetLocalUpdateFile(), text) &&
        !installed.Parse(text, files.GetStreamType() == EFileSystemType::EncrptyPak).empty())
        installed = {};

    // A raw file is downloaded once, even if the game deletes it afterwards.
    auto wasDisposedOf = [&](const UpdateList::File& file) {
        // All conditions must hold to skip a missing file: it is disposable, its digest is the
        // same as in the installed list, and that digest is on record as downloaded. A changed
        // digest means new content, which is fetched.
        const UpdateList::File* old = installed.files.Find(file.abName);
        return file.IsDisposable() && old && old->md5 == file.md5 && m_DownloadCatchs.contains(file.md5) &&
            !m_Folder->Exists(file.abName);
    };

    m_vLoadFiles.clear();
    for (auto& [name, file] : list.files) {
        // Without package information no file counts as shipped.
        const bool isShipped = files.GetPackages() && files.GetPackages()->IsShipped(file);
        if (!isShipped && !m_Folder->IsInstalled(file) && !wasDisposedOf(file)) m_vLoadFiles.push_back(file);
    }

    // Staging is told of all files that the update needs. Only then are those already staged taken
    // off the download list.
    m_Folder->BeginStaging(m_vLoadFiles);
    std::erase_if(m_vLoadFiles, [this](auto& item) { return m_Folder->IsStaged(item); });
}

void VersionCheck::LoadDownloadCacheData() {
    m_DownloadCatchs.clear();
    if (!m_Folder->Exists(UpdateFolder::DownloadCatchName)) return;

    std::string text;
    if (!engine::ReadFile(m_Folder->PathOf(UpdateFolder::DownloadCatchName), text))
        return log::Warning("parse download catch file error!");

    // A byte order mark would otherwise stick to the first digest, which would then match no file.
    if (text.starts_with("\xef\xbb\xbf")) text.erase(0, 3);
    std::istringstream digests(FoldPath(text));
    for (std::string md5; digests >> md5;) m_DownloadCatchs.insert(md5);
}

// ---- Downloading

// A question stays until the player answers it or the network changes.
void VersionCheck::DownloadOrAsk(float fFrameTime) {
    m_fPause -= fFrameTime;
    if (m_fPause > 0) return;
    m_PauseInRealTime.reset();

    const NetworkReachability network = theDevice.network;
    // While the network is unchanged the question stands. After a change the checks below run
    // again: a size question asked on mobile data is closed and the download begins once the
    // device is on a local network.
    if (m_eAsked == network) return;

    // Checked before the network, since neither a better connection nor a retry frees storage.
    if (m_pDownload->isDiskError())
        return Ask(GlobalUtil::ToLocalization(
            StorageQuestion, "The update cannot be saved. Free some storage, then try again."));

    // Rounded down, so less than 1024 bytes gives 0 and raises no size question. Consent covers up
    // to the confirmed amount: after agreeing to 5000, a refreshed list that needs 6000 asks
    // again, one that needs 4000 does not.
    const int64_t kibibytes = GetTotalDownloadSize(m_vLoadFiles) / 1024;
    if (network == NetworkReachability::CarrierData && kibibytes > m_lConfirmedKibibytes &&
        kibibytes >= StartUpUpdateUI::GetDownloadTipsSize()) {
        std::string question = GlobalUtil::ToLocalization(SizeQuestion);
        // A translation without the placeholder is shown as it is.
        if (const size_t at = question.find("{0}"); at != question.npos)
            question.replace(at, 3, GlobalUtil::FormBytes(kibibytes * 1024));
        return Ask(question);
    }

    if (network == NetworkReachability::None || m_nFailedAttempts >= MaxFailedAttempts)
        return Ask(GlobalUtil::ToLocalization(NetworkQuestion));
    BeginOrRetry();
}

void VersionCheck::Ask(const std::string& question) {
    // Remembers the network so that DownloadOrAsk neither repeats the question in each frame nor
    // keeps it after a change.
    m_eAsked = theDevice.network;
    StartUpUpdateUI::ShowTips(true, question, {this, &VersionCheck::OnPartialDownload}, {this, [] { Engine::Quit(); }});
}

void VersionCheck::CloseQuestion() {
    StartUpUpdateUI::ShowTips(false, "", {}, {});
    m_eAsked.reset();
}

// The player has confirmed a question, which grants a fresh set of attempts.
void VersionCheck::OnPartialDownload() {
    // An answer that arrives in another state, such as after Abort, is ignored.
    if (m_eVersionState != EState::EndLoadUpdateFile) return;

    m_nFailedAttempts = 0;
    m_lMostBytes = 0;
    // Confirming any of the questions also accepts the present size. The amount is kept because
    // BeginOrRetry may fetch the list first, after which DownloadOrAsk compares again.
    m_lConfirmedKibibytes = GetTotalDownloadSize(m_vLoadFiles) / 1024;
    BeginOrRetry();
}

// After a failure the list goes first. The server may have another update by now, and if it cannot be reached, the
// partial file stays: a transfer without a response would delete it.
void VersionCheck::BeginOrRetry() {
    CloseQuestion();
    if (!m_pDownload->isFailed()) return BeginDonwloadAssetBundle();

    m_CurDownloadFile->Start();
    m_eVersionState = EState::LoadUpdateFiling;
}

void VersionCheck::BeginDonwloadAssetBundle() {
    // The consent is used up here. If this attempt fails, a large remainder on mobile data is
    // asked about again.
    m_lConfirmedKibibytes = 0;
    m_pDownload->Start(m_Folder->StagingPath(), m_vLoadFiles);
    m_eVersionState = EState::DonwloadAssetBundling;
}

void VersionCheck::WatchDownload() {
    GetStartUpLoading().SetToProgress(m_lEarlierBytes + m_pDownload->completedSize());
    // Comes before Install so that the last finished file is noted as staged when the folder is
    // committed.
    SaveDownloadCacheData();

    if (m_pDownload->isDone()) Install();
    else if (m_pDownload->isFailed()) OnDownloadFailed();
}

void VersionCheck::OnDownloadFailed() {
    // With files of 10, 20 and 30 bytes and a failure in the third, 30 bytes move to the earlier
    // total and one file remains.
    for (auto& item : m_pDownload->completeDownloads()) m_lEarlierBytes += item.size;
    const auto remaining = m_pDownload->unCompleteDownloads();
    m_vLoadFiles.assign(remaining.begin(), remaining.end());
    m_eVersionState = EState::EndLoadUpdateFile;
    // Not counted as a failed attempt and not followed by a pause; DownloadOrAsk turns it into the
    // storage question.
    if (m_pDownload->isDiskError()) return log::Error("cannot save the update in " + m_Folder->StagingPath());

    // Both arrays are indexed by the network's enumeration value, so their order must follow it.
    constexpr const char* Networks[] = {"None", "CarrierData", "LocalArea"};
    constexpr const char* Problems[] = {
        "下载失败,当前没有网络", "下载失败,当前为数据状态", "下载失败,当前为wifi状态,直接下载"};
    const auto network = static_cast<int>(theDevice.network);
    log::Error(std::string("下载热更新资源失败,当前网络状态:") + Networks[network]);
    log::Warning(Problems[network]);

    // Progress means finishing a file, or getting further into it than any attempt before. Comparing with only the last
    // attempt would retry for ever against a server that cannot resume.
    if (!m_pDownload->completeDownloads().empty()) m_lMostBytes = -1;
    const int64_t bytes = m_pDownload->currentSize();
    // With a best of 500 bytes, stopping at 300 adds a failure, while reaching 700 resets the
    // count and becomes the new best. After a finished file the best is -1, so even 0 bytes of the
    // next file count as progress.
    m_nFailedAttempts = bytes > m_lMostBytes ? 0 : m_nFailedAttempts + 1;
    m_lMostBytes = std::max(m_lMostBytes, bytes);
    PauseBeforeRetry();
}

void VersionCheck::PauseBeforeRetry() {
    // With the default of one second the first failure waits 1 second and the second 2. The third
    // does not wait, because a question follows; neither does an attempt that made progress.
    m_fPause = m_nFailedAttempts < MaxFailedAttempts ? ms_fRetryPause * static_cast<float>(m_nFailedAttempts) : 0;
    m_PauseInRealTime.emplace();
}

void VersionCheck::SaveDownloadCacheData() {
    const auto finished = m_pDownload->completeDownloads().subspan(m_nSaved);
    if (finished.empty()) return;
    // Raised before writing, so a failed write is reported once and not again in each frame.
    m_nSaved += finished.size();

    const std::string path = m_Folder->PathOf(UpdateFolder::DownloadCatchName);
    std::ofstream file(path, std::ios::app);
    for (auto& item : finished) {
        m_Folder->NoteStaged(item);
        // The file is only appended to, and a digest already in the set is not written twice.
        if (m_DownloadCatchs.insert(item.md5).second) file << item.md5 << '\n';
    }
    if (!file.flush()) log::Warning("save download catch failed:" + path);
}

}
