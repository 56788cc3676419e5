#pragma once

#include "engine/base/OrderedMap.h"
#include "engine/scene/Routine.h"
#include "framework/data/ACsvConfig.h"
#include "framework/data/Data_Base.h"
#include "framework/filesystem/AssetOperiaon.h"
#include "framework/module/AModule.h"

#include <functional>

namespace morvane {

// Loads the game's tables: those that an ACsvConfig lists, some each frame, and the assets that go with them.
//
//     ADataManager::OnLoaded = [] { ... };                  // once
//     manager->Init("Assets/Datas/Config/Csv.asset");
//     auto* items = manager->GetCsv<ItemTable>();           // after that
//
// The game's own manager makes the tables, and counts each that it has finished into m_nLoadCnt.
class ADataManager : public AModule {
    TYPE(ADataManager, AModule)
public:
    using AModule::Init;
    bool Init(const std::string& dataFile);
    bool bInited() const { return isInited; } // the list has been read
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
    // A table from its text; none if it can't be made. `parser` is empty and may be used for it.
    virtual std::unique_ptr<Data_Base> Parser(CsvParser& parser, int index, TextAsset* asset, EDataType type) = 0;
    virtual void Mapping() = 0; // all tables are there: links what refers to others
    virtual void OnParserOver() {}
    void CheckLoaded(); // to be called when m_nLoadCnt was raised later than in Parser

    int m_nLoadCnt = 0, m_nTotalCnt = 0; // tables and assets

private:
    void OnLoadGameData(AssetOperiaon& request);
    void OnCommonAsset(AssetOperiaon& request);
    void BeginCsv(const ACsvConfig& config);
    bool ParseNext();
    static Routine InitCsv(Ref<ADataManager> manager);
    void Stop();

    OrderedMap<uint32_t, std::unique_ptr<Data_Base>> m_vDatas; // by class
    Ref<Asset> m_pAssetRef;                                    // the list, while tables are loaded
    CsvParser parser;
    size_t next = 0; // the table to be read next
    RoutineRef walk;
    bool isInited = false;
};

}
