#pragma once

#include "core/Engine.h"
#include "engine/scene/EngineObject.h"

namespace morvane {

enum class EDataType : uint8_t { None, Binary, Csv, Json };

// One table of the game.
struct CsvAsset {
    int nHash = 0;                                                 // the table's id; 0: skipped
    bool builtinParse = false, dllParse = false, exportAT = false; // for editors only
    EDataType type = EDataType::None;
    Ref<TextAsset> Asset;
    FIELDS(nHash, builtinParse, dllParse, exportAT, type, Asset)
};

// The list of all tables, and of the assets that are loaded with them.
class ACsvConfig : public DataAsset {
    TYPE(ACsvConfig, DataAsset)
public:
    int TileLine = 3;
    bool bBinary = false, dllRead = true;
    std::vector<std::string> CommonAssets; // their paths
    std::vector<CsvAsset> Assets;
    FIELDS(TileLine, bBinary, dllRead, CommonAssets, Assets)
};

}
