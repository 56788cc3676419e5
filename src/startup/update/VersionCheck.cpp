#include "startup/update/VersionCheck.h"

#include "config/util/GlobalUtil.h"
#include "core/Logger.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/MappedFile.h"
#include "engine/base/Paths.h"
#include "engine/scene/Engine.h"
#include "framework/filesystem/AFileSystem.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "startup/host/FrameworkStartUp.h"
#include "startup/native/GameDelegate.h"
#include "startup/screens/StartUpUpdateUI.h"
#include "startup/update/ServerList.h"

#include <filesystem>
#include <fstream>

namespace morvane {

// Texts of the language tables
static constexpr uint32_t ProgressTip = 80010238, SizeQuestion = 80010210, NetworkQuestion = 80010234;

static AFileSystem& Files() { return *FrameworkStartUp::GetFileSystem(); }
static std::string DownloadCatch() { return Files().GetUpdateDataPath() + "download.catch"; }
// The new list takes the old one's place when all that it names is there.
static std::string NewList() { return Files().GetUpdateDataPath() + "updates.next"; }

void VersionCheck::Start() {
    if (!FrameworkStartUp::GetFileSystem()) return log::Error("filesytem no create!");
    std::string address = ServerList::GetHotAddress();
    const bool isAllowed = ServerList::GetVersionIsUpdate() && !address.empty();
    Logger::Info(std::string("Is Hot Update:") + (isAllowed ? "True" : "False"));

    StartUpLoading& loading = m_StartUp.GetStartUpLoading();
    loading.Show();
    loading.ShowLoadTexts(true);
    loading.ShowBG(true);
    loading.ShowProgressBar(true);
    loading.SetProgressTip(ProgressTip, TextAnchor::MiddleRight);
    StartUpLoading::SetAutoHide(!isAllowed);
    if (!isAllowed || Files().GetStreamType() == EFileSystemType::AssetData) return Succeed();

    if (!address.ends_with('/')) address += '/';
    Logger::Info("versionsUrl:" + address);
    m_strUpdateDir = address + FoldPath(theDevice.platform) + "/" + Files().GetPlublishVersion() + "/";
    Logger::Info("Update Dir:" + m_strUpdateDir);
    m_CurDownloadFile =
        std::make_unique<FileDownload>(m_strUpdateDir, Files().GetUpdateDataPath(), "updates.next", "updates.json");
    m_CurDownloadFile->Start();
    m_eVersionState = EState::LoadUpdateFiling;
}

// Each step may end in the next section, and with it this one.
void VersionCheck::Update() {
    switch (m_eVersionState) {
    case EState::None: return;
    case EState::LoadUpdateFiling:
        if (m_CurDownloadFile->isDone) return ReadList();
        if (m_CurDownloadFile->isFailed()) return Succeed();
        return;
    case EState::EndLoadUpdateFile: return DownloadOrAsk();
    case EState::DonwloadAssetBundling: return WatchDownload();
    }
}

void VersionCheck::Exit() {
    m_StartUp.GetStartUpLoading().SetToProgress(100);
    m_eVersionState = EState::None;
}

void VersionCheck::Shutdown() {
    if (m_pDownload) SaveDownloadCacheData();
    m_pDownload = nullptr;
    m_CurDownloadFile = nullptr;
    m_eVersionState = EState::None;
}

void VersionCheck::Succeed() {
    if (!m_strServerCatchVersion.empty()) SaveLocalVersion();
    StartUpLoading& loading = m_StartUp.GetStartUpLoading();
    loading.ShowLoadTexts(false);
    loading.StopScrollingText();
    loading.ShowProgressBar(true);
    StartUpUpdateUI::SetProgressTip("", TextAnchor::MiddleCenter);
    m_StartUp.SetSection(EStartUpSection::AppAwake);
}

// ---- The list of updates

void VersionCheck::ReadList() {
    std::ifstream known(DownloadCatch());
    for (std::string md5; std::getline(known, md5);) m_DownloadCatchs.insert(md5);

    std::string text, oldText;
    (void)engine::ReadFile(NewList(), text); // a missing file reads as empty
    (void)engine::ReadFile(Files().GetLocalUpdateFile(), oldText);
    m_bNewList = text != oldText;
    const bool isPacked = Files().GetStreamType() == EFileSystemType::EncrptyPak;
    const std::string problem = isPacked ? ReadPackages(text) : ReadBundles(text);
    if (!problem.empty()) {
        log::Error("the list of updates is refused: " + problem);
        m_strServerCatchVersion.clear();
        return Succeed();
    }
    if (m_vLoadFiles.IsEmpty()) return Succeed();

    UpdateDownloader::Items items;
    for (auto& [name, item] : m_vLoadFiles) items.push_back(item);
    m_pDownload = std::make_unique<UpdateDownloader>(m_strUpdateDir, Files().GetUpdateDataPath(), std::move(items));
    m_StartUp.GetStartUpLoading().SetTotalProgress(m_pDownload->totalSize());
    m_eVersionState = EState::EndLoadUpdateFile;
}

std::string VersionCheck::ReadPackages(const std::string& text) {
    Package::PakUpdateFiles list;
    if (std::string error = FromJson(text, list); !error.empty()) return error;
    if (FileSystemUtil::CompareVersion(list.version, Files().GetVersion()) < 0) return {};
    m_strServerCatchVersion = list.version;
    for (auto& data : list.datas)
        if (std::string error = Need({data.remotePath, data.remotePath, data.md5, data.size, {}}); !error.empty())
            return error;
    return {};
}

std::string VersionCheck::ReadBundles(const std::string& text) {
    Package::UpdateFiles list;
    if (std::string error = FromJson(text, list); !error.empty()) return error;
    m_strServerCatchVersion = list.version;
    list.Sort();
    for (auto& set : list.datas) {
        if (FileSystemUtil::CompareVersion(set.version, Files().GetVersion()) < 0) continue;
        for (auto* items : {&set.datas, &set.rawDatas})
            for (auto& item : *items) {
                item.remotePath = JoinPath(set.rootDir, item.abName);
                if (std::string error = Need(item, items == &set.rawDatas); !error.empty()) return error;
            }
    }
    return {};
}

// Notes what is to be downloaded. Of several items with one name the last one counts.
std::string VersionCheck::Need(const Package::UpdateItem& item, bool isRaw) {
    constexpr size_t Md5Size = 32;
    constexpr int64_t MaxSize = 1ll << 40; // so that no sum of them can overflow
    const std::string path = JoinPath(Files().GetUpdateDataPath(), item.abName);
    if (path.empty() || JoinPath("", item.remotePath).empty() || item.md5.size() != Md5Size || item.size < 0 ||
        item.size > MaxSize)
        return "an entry for '" + item.abName + "'";

    const Package::EnterData* shipped = Files().FindEnterData(item.abName);
    const bool isHere = (shipped && shipped->md5 == item.md5) ||
        (m_DownloadCatchs.contains(item.md5) && (std::filesystem::exists(path) ? IsSame(path, item) : isRaw));
    if (isHere) m_vLoadFiles.Remove(item.abName);
    else m_vLoadFiles[item.abName] = item;
    return {};
}

// What was downloaded once may have been replaced since. The files of the list in force are checked when they are
// opened; there is no need to read them here, too.
bool VersionCheck::IsSame(const std::string& path, const Package::UpdateItem& item) const {
    return !m_bNewList || GameDelegate::Md5(MappedFile(path).Bytes()) == item.md5;
}

void VersionCheck::SaveLocalVersion() {
    std::error_code error;
    std::filesystem::rename(NewList(), Files().GetLocalUpdateFile(), error);
    const std::string file = Files().GetLocalVersionFile();
    if (error || (m_strServerCatchVersion != Files().GetPlublishVersion() && !WriteFile(file, m_strServerCatchVersion)))
        log::Warning("save local version failed:" + file);
}

// ---- Downloading

// Asks once for each network. Then the answer counts, or the next network that comes.
void VersionCheck::DownloadOrAsk() {
    constexpr int MaxAttempts = 3;
    const NetworkReachability network = theDevice.network;
    if (m_eAsked == network) return;
    m_eAsked = network;

    const int64_t size = (m_pDownload->totalSize() - m_pDownload->completedSize()) / 1024;
    const bool isCostly = network == NetworkReachability::CarrierData && size >= StartUpUpdateUI::GetDownloadTipsSize();
    if (network != NetworkReachability::None && !isCostly && m_nAttempts < MaxAttempts) return Download();
    std::string question = GlobalUtil::ToLocalization(isCostly ? SizeQuestion : NetworkQuestion);
    if (size_t at = question.find("{0}"); isCostly && at != question.npos)
        question.replace(at, 3, GlobalUtil::FormBytes(size * 1024));
    StartUpUpdateUI::ShowTips(true, question, {this, &VersionCheck::Download}, {this, [] { Engine::Quit(); }});
}

void VersionCheck::Download() {
    StartUpUpdateUI::ShowTips(false, "", {}, {});
    ++m_nAttempts;
    m_pDownload->Start();
    m_eVersionState = EState::DonwloadAssetBundling;
}

void VersionCheck::WatchDownload() {
    m_StartUp.GetStartUpLoading().SetToProgress(m_pDownload->completedSize());
    SaveDownloadCacheData();
    if (m_pDownload->isDone()) return Succeed();
    if (!m_pDownload->isFailed()) return;
    constexpr const char* Problems[] = {
        "下载失败,当前没有网络", "下载失败,当前为数据状态", "下载失败,当前为wifi状态,直接下载"};
    Logger::Warning(Problems[static_cast<int>(theDevice.network)]);
    m_eAsked = std::nullopt;
    m_eVersionState = EState::EndLoadUpdateFile;
}

void VersionCheck::SaveDownloadCacheData() {
    const auto finished = m_pDownload->completeDownloads().subspan(m_nSaved);
    if (finished.empty()) return;
    m_nSaved += finished.size();
    m_nAttempts = 0;
    std::ofstream file(DownloadCatch(), std::ios::app);
    for (auto& item : finished) file << item.md5 << '\n';
    if (!file.flush()) log::Warning("save download catch failed:" + DownloadCatch());
}

}
