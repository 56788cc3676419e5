#pragma once

#include "core/Engine.h"
#include "engine/base/OrderedMap.h"
#include "engine/device/Device.h"
#include "startup/update/FileDownload.h"
#include "startup/update/UpdateDownloader.h"

#include <optional>
#include <set>

namespace morvane {

class FrameworkStartUp;

// The second section of start-up: brings the content up to date if the server offers that, then enters `AppAwake`. Asks
// the player before it uses much mobile data, and when something fails. Without a sound list of updates the game starts
// with the content it has.
class VersionCheck : public Tracked {
public:
    explicit VersionCheck(FrameworkStartUp& startUp) : m_StartUp(startUp) {}

    void Start();
    void Update();
    void Exit();
    void Shutdown();

private:
    enum class EState { None, LoadUpdateFiling, EndLoadUpdateFile, DonwloadAssetBundling };

    // These answer an empty text, or why the list is refused.
    std::string ReadPackages(const std::string& text);
    std::string ReadBundles(const std::string& text);
    std::string Need(const Package::UpdateItem& item, bool isRaw = false);
    void ReadList();

    void DownloadOrAsk();
    void Download();
    void WatchDownload();
    void SaveDownloadCacheData();
    void SaveLocalVersion();
    void Succeed();

    FrameworkStartUp& m_StartUp;
    EState m_eVersionState = EState::None;
    std::string m_strUpdateDir;                                // of this build, on the server
    std::unique_ptr<FileDownload> m_CurDownloadFile;           // the list
    std::string m_strServerCatchVersion;                       // of the list; empty unless it was accepted
    std::set<std::string> m_DownloadCatchs;                    // digests of all that was ever downloaded
    OrderedMap<std::string, Package::UpdateItem> m_vLoadFiles; // to be downloaded
    std::unique_ptr<UpdateDownloader> m_pDownload;
    size_t m_nSaved = 0;                         // so many downloads are noted as finished
    int m_nAttempts = 0;                         // since the last that brought a file
    std::optional<NetworkReachability> m_eAsked; // the network for which the player was asked
};

}
