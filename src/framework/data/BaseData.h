#pragma once

#include "core/Engine.h"
#include "engine/base/Type.h"

namespace morvane {

// A row of the game's tables, for those who only keep it and pass it on. Rows outlive every battle.
struct IContextData {
    virtual ~IContextData() = default;
};

// Base of such rows.
class BaseData : public Object, public IContextData {
    TYPE(BaseData, Object)
};

}
