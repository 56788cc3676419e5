#pragma once

#include "core/Engine.h"
#include "core/IContextData.h"
#include "engine/base/Type.h"

namespace morvane {

// Base of the rows of the game's tables.
class BaseData : public Object, public IContextData {
    TYPE(BaseData, Object)
};

}
