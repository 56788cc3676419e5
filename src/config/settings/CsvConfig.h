#pragma once

#include "framework/data/ACsvConfig.h"

namespace morvane {

// The list of the game's tables.
class CsvConfig : public ACsvConfig {
    TYPE(CsvConfig, ACsvConfig)
};

}
