#pragma once

#include "battle/rules/BattleKinds.h"
#include "engine/base/Fields.h"

#include <vector>

namespace morvane {

constexpr uint32_t PassBit(EDungonPassBit type) { return 1u << (static_cast<uint32_t>(type) & 31); }

// The targets of one kind of condition, and the progress towards them. A kind with a single value has one entry, with
// its target in `value1`. The kinds that count by id have an entry for each: `value1` is the id, `value2` the count to
// reach.
struct PassData {
    struct Value {
        int32_t value1 = 0, value2 = 0, runtimeValue = 0;
    };

    std::vector<Value> values;
};
using PassParams = std::vector<PassData>; // by EDungonPassBit; empty while no condition has been set

// A set of conditions in parallel lists. A relation of 0 means that any of them suffices; otherwise all are needed.
struct PassConditionParam {
    uint8_t conditionRelation = 0;
    std::vector<uint8_t> victoryConditionType;
    std::vector<int32_t> conditionParam1, conditionParam2;
    FIELDS(conditionRelation, victoryConditionType, conditionParam1, conditionParam2)

    bool IsValid() const { return !victoryConditionType.empty(); }
};

// A set of conditions as records. This form also allows Gold, FoodUp and several ids of one kind.
struct PassConditionData {
    struct Value {
        int32_t value1 = 0, value2 = 0;
        FIELDS(value1, value2)
    };
    struct ConditionData {
        uint8_t conditionType = 0;
        std::vector<Value> values;
        FIELDS(conditionType, values)
    };

    uint8_t conditionRelation = 0;
    std::vector<ConditionData> passDatas;
    FIELDS(conditionRelation, passDatas)

    bool IsValid() const { return !passDatas.empty(); }
};

// The ways in which BattleStats::CheckPass evaluates conditions.
enum EPassJudgement : int { PassOpen = 0, PassPassed = 1, PassFailed = 2 };

}
