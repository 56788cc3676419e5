#pragma once

#include "engine/base/OrderedMap.h"
#include "engine/scene/Routine.h"
#include "framework/data/ACsvConfig.h"
#include "framework/data/Data_Base.h"
#include "framework/filesystem/AssetOperiaon.h"
#include "framework/module/AModule.h"

#include <functional>

namespace morvane {

// Loads the tables that an ACsvConfig lists, a few per frame, and the assets that go with them.
//
//     ADataManager::OnLoaded = [] { ... };                  // once
//     manager->Init("Assets/Datas/Config/Csv.asset");
//     auto* items = manager->GetCsv<ItemTable>();           // after that
//
// The game's derived manager creates the tables and increments m_nLoadCnt for each one that it has finished.
class ADataManager : public AModule {
    TYPE(ADataManager, AModule)
public:
    using AModule::Init;
    [[nodiscard]] bool Init(const std::string& dataFile);
    bool bInited() const { return m_bInited; } // the ACsvConfig has been read
    float Progress() const;

    template<class T> T* GetCsv() const {
        auto* table = m_vDatas.Find(T::TypeHash);
        return table ? As<T>(table->get()) : nullptr;
    }

    static inline std::function<void()> OnLoaded;

    void Awake() override;
    void OnDestroy() override;

protected:
    virtual void OnAwake() = 0;
    // Creates a table from its asset, or returns null. `parser` is empty and free to use.
    virtual std::unique_ptr<Data_Base> Parser(CsvParser& parser, int index, TextAsset* asset, EDataType type) = 0;
    virtual void Mapping() = 0; // links the tables once all are loaded
    virtual void OnParserOver() {}
    void CheckLoaded(); // call after incrementing m_nLoadCnt outside Parser

    int m_nLoadCnt = 0, m_nTotalCnt = 0; // tables and assets

private:
    void OnLoadGameData(AssetOperiaon& request);
    bool Request(const std::string& file, void (ADataManager::*callback)(AssetOperiaon&));
    void CancelRequests();
    void OnCommonAsset(AssetOperiaon& request);
    void BeginCsv(const ACsvConfig& config);
    [[nodiscard]] bool ParseNext();
    static Routine InitCsv(Ref<ADataManager> manager);
    void Stop();

    OrderedMap<uint32_t, std::unique_ptr<Data_Base>> m_vDatas; // by class
    Ref<Asset> m_pAssetRef;                                    // the ACsvConfig, while loading
    std::vector<Ref<AssetOperiaon>> m_vRequests;
    CsvParser m_Parser;
    size_t m_nNextTable = 0;
    RoutineRef m_pParseRoutine;
    bool m_bInited = false;
};

}
