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
    isInited = false;
    m_nLoadCnt = m_nTotalCnt = 0;
    m_vDatas.Clear();
    OnAwake();
}

void ADataManager::OnDestroy() {
    Stop();
    OnLoaded = nullptr;
    m_nLoadCnt = m_nTotalCnt = 0;
    isInited = false;
}

// The walk reads the list, so it ends before the list goes.
void ADataManager::Stop() {
    StopRoutine(std::exchange(walk, nullptr));
    if (m_pAssetRef) m_pAssetRef->Release(0);
    m_pAssetRef = nullptr;
}

float ADataManager::Progress() const {
    return m_nTotalCnt > 0 ? static_cast<float>(m_nLoadCnt) / static_cast<float>(m_nTotalCnt) : 1;
}

bool ADataManager::Init(const std::string& dataFile) {
    if (isInited) CheckLoaded();
    else FileSystemUtil::ReadFile(dataFile, {this, &ADataManager::OnLoadGameData});
    return true;
}

void ADataManager::OnLoadGameData(AssetOperiaon& request) {
    if (!request.isValid()) return;
    request.pAsset->Grab(); // first, as it may be the one that is held
    Stop();
    m_pAssetRef = request.pAsset;
    const double start = theClock.WallTime();
    if (auto* config = m_pAssetRef->GetOrigin<ACsvConfig>()) {
        BeginCsv(*config);
        if (m_pFramework && m_pFramework->frameworkVelmo()) walk = m_pFramework->StartCoroutine(InitCsv(this));
        else
            while (ParseNext()) {}
    } else Logger::Error(m_pAssetRef->Path + " is no list of tables");
    Logger::Info("init csv:" + std::to_string(ToInteger<int>((theClock.WallTime() - start) * 1000)));
    isInited = true;
}

void ADataManager::BeginCsv(const ACsvConfig& config) {
    m_vDatas.Clear();
    next = 0;
    m_nLoadCnt = 0;
    m_nTotalCnt = static_cast<int>(config.Assets.size() + config.CommonAssets.size());
    for (const std::string& path : config.CommonAssets)
        if (!FileSystemUtil::ReadFile(path, {this, &ADataManager::OnCommonAsset})) ++m_nLoadCnt;
}

void ADataManager::OnCommonAsset(AssetOperiaon& request) {
    if (request.pAsset) request.pAsset->Grab();
    ++m_nLoadCnt;
    CheckLoaded();
}

// False after the last table.
bool ADataManager::ParseNext() {
    auto* config = m_pAssetRef ? m_pAssetRef->GetOrigin<ACsvConfig>() : nullptr;
    if (!config) return false;
    parser.Clear();
    if (next == config->Assets.size()) {
        CheckLoaded();
        return false;
    }
    const CsvAsset& entry = config->Assets[next++];
    const std::string name = entry.Asset ? entry.Asset->Name() : std::to_string(next - 1);
    const int counted = m_nLoadCnt + 1; // what is left out counts, too, or loading would never end
    if (entry.nHash == 0) {
        Logger::Break("load csv[" + name + "]");
        m_nLoadCnt = counted;
        return true;
    }
    try {
        if (auto table = Parser(parser, entry.nHash, entry.Asset.Get(), entry.type)) {
            table->SetHashID(entry.nHash);
            const uint32_t key = table->Type().hash;
            m_vDatas[key] = std::move(table);
        }
    } catch (const std::exception& error) { // a cell that can't be read
        Logger::Error("table " + name + ": " + error.what());
        m_nLoadCnt = counted;
    }
    return true;
}

Routine ADataManager::InitCsv(Ref<ADataManager> manager) {
    while (manager && manager->ParseNext())
        if (manager->next % 4 == 1 && manager->m_nLoadCnt < manager->m_nTotalCnt) co_await NextFrame();
}

void ADataManager::CheckLoaded() {
    if (Progress() < 1) return;
    if (m_pAssetRef) {
        Mapping();
        m_pAssetRef->Release(0);
        m_pAssetRef = nullptr;
    }
    OnParserOver();
    if (auto loaded = std::exchange(OnLoaded, nullptr)) loaded();
}

}
