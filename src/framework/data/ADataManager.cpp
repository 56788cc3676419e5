/*
 * Loads a config asset, then parses its tables and requests its common assets, counting both in
 * m_nLoadCnt until it reaches m_nTotalCnt. Init requests the config, OnLoadGameData starts the
 * work, and ParseNext handles one table per call, either from a routine or in a plain loop.
 * CheckLoaded is called from several places, as either a table or an asset may finish last; it
 * then links the tables, releases the config and calls OnLoaded. Failed entries must be counted as
 * well, or the end is not reached.
 */
#include "framework/data/ADataManager.h"

#include "core/Logger.h"
#include "engine/base/Numbers.h"
#include "framework/data/BaseData.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/module/AFrameworkBase.h"

namespace morvane {

REGISTER(BaseData)
REGISTER(Data_Base)
REGISTER(ADataManager)

void ADataManager::Awake() {
    m_bInited = false;
    m_nLoadCnt = m_nTotalCnt = 0;
    m_vDatas.Clear();
    OnAwake();
}

void ADataManager::OnDestroy() {
    CancelRequests();
    Stop();
    // OnLoaded is static and would otherwise outlive this manager.
    OnLoaded = nullptr;
    m_nLoadCnt = m_nTotalCnt = 0;
    m_bInited = false;
}

bool ADataManager::Request(const std::string& file, void (ADataManager::*callback)(AssetOperiaon&)) {
    AssetOperiaon* request = FileSystemUtil::ReadFile(file, {this, callback});
    if (request) m_vRequests.push_back(request);
    return request != nullptr;
}

// Requests of an earlier load must not be counted into a later one.
void ADataManager::CancelRequests() {
    // Without its callback, a request that finishes late no longer reaches this manager.
    for (auto& request : std::exchange(m_vRequests, {}))
        if (request) request->OnCallback = nullptr;
}

// The routine reads the config, so it is stopped before the config is released.
void ADataManager::Stop() {
    StopRoutine(std::exchange(m_pParseRoutine, nullptr));
    if (m_pAssetRef) m_pAssetRef->Release(0);
    m_pAssetRef = nullptr;
}

float ADataManager::Progress() const {
    // With nothing to load the progress is 1, so an empty config counts as loaded.
    return m_nTotalCnt > 0 ? static_cast<float>(m_nLoadCnt) / static_cast<float>(m_nTotalCnt) : 1;
}

bool ADataManager::Init(const std::string& dataFile) {
    // Once a config has been read, a further call loads nothing, whatever the file; it reports
    // completion again if loading is over.
    if (m_bInited) {
        CheckLoaded();
    } else {
        CancelRequests();
        Request(dataFile, &ADataManager::OnLoadGameData);
    }
    return true;
}

void ADataManager::OnLoadGameData(AssetOperiaon& request) {
    if (!request.isValid()) {
        if (request.isDone()) Logger::Error(request.strFile + ", the list of all tables, can't be loaded");
        return;
    }

    request.pAsset->Grab(); // before Stop, which may release the same asset
    Stop();
    m_pAssetRef = request.pAsset;

    const double start = theClock.WallTime();
    if (auto* config = m_pAssetRef->GetOrigin<ACsvConfig>()) {
        BeginCsv(*config);
        // The routine spreads the tables over frames; without it, they are parsed before this
        // method returns.
        if (m_pFramework && m_pFramework->frameworkVelmo())
            m_pParseRoutine = m_pFramework->StartCoroutine(InitCsv(this));
        else
            while (ParseNext()) {}
    } else Logger::Error(m_pAssetRef->Path + " is not an ACsvConfig");

    // With the routine, this time leaves out the tables parsed in later frames.
    Logger::Info("init csv:" + std::to_string(ToInteger<int>((theClock.WallTime() - start) * 1000)));
    m_bInited = true;
}

void ADataManager::BeginCsv(const ACsvConfig& config) {
    m_vDatas.Clear();
    m_nNextTable = 0;
    m_nLoadCnt = 0;
    // The total is set before the requests go out, since each callback compares the count with it.
    // Ten tables and two common assets make 12.
    m_nTotalCnt = static_cast<int>(config.Assets.size() + config.CommonAssets.size());
    // A request that could not be started gets no callback, so it is counted here.
    for (const std::string& path : config.CommonAssets)
        if (!Request(path, &ADataManager::OnCommonAsset)) ++m_nLoadCnt;
}

void ADataManager::OnCommonAsset(AssetOperiaon& request) {
    // An asset that failed to load has nothing to hold, but still counts as finished.
    if (request.pAsset) request.pAsset->Grab();
    ++m_nLoadCnt;
    CheckLoaded();
}

// Returns false after the last table.
bool ADataManager::ParseNext() {
    auto* config = m_pAssetRef ? m_pAssetRef->GetOrigin<ACsvConfig>() : nullptr;
    if (!config) return false;

    // Also runs after the last table, so that its cells do not linger.
    m_Parser.Clear();
    if (m_nNextTable == config->Assets.size()) {
        // Parser only increments the count, so completion is checked here, after the last table.
        CheckLoaded();
        return false;
    }

    const CsvAsset& entry = config->Assets[m_nNextTable++];
    // The index has already moved on, hence the - 1 for a table without an asset.
    const std::string name = entry.Asset ? entry.Asset->Name() : std::to_string(m_nNextTable - 1);
    const int counted = m_nLoadCnt + 1; // skipped tables count too, or loading would never end
    if (entry.nHash == 0) {
        Logger::Error("table " + name + " has no nHash, and is skipped");
        Logger::Break("load csv[" + name + "]");
        m_nLoadCnt = counted;
        return true;
    }

    try {
        if (auto table = Parser(m_Parser, entry.nHash, entry.Asset.Get(), entry.type)) {
            table->SetHashID(entry.nHash);
            const uint32_t key = table->Type().hash;
            // Keyed by class for GetCsv, so a second table of the same class replaces the first.
            m_vDatas[key] = std::move(table);
        }
    } catch (const std::exception& error) { // an invalid cell
        Logger::Error("table " + name + ": " + error.what());
        // Assigned, not incremented, because Parser may have counted the table before it threw:
        // from 5, the count becomes 6 either way.
        m_nLoadCnt = counted;
    }
    return true;
}

// The Ref is tested again after each wait, as the manager may be gone by then.
Routine ADataManager::InitCsv(Ref<ADataManager> manager) {
    while (manager && manager->ParseNext())
        if (manager->m_nNextTable % 4 == 1 && manager->m_nLoadCnt < manager->m_nTotalCnt) co_await NextFrame();
}

void ADataManager::CheckLoaded() {
    if (Progress() < 1) return;

    if (m_pAssetRef) {
        // Guarded by the config reference, so the tables are linked once per load, even if this
        // method runs again.
        Mapping();
        m_pAssetRef->Release(0);
        m_pAssetRef = nullptr;
    }

    OnParserOver();
    // Emptied before the call, so it runs once, and the callback may set a new one.
    if (auto loaded = std::exchange(OnLoaded, nullptr)) loaded();
}

}
