#include "render/effects/materials/ActionGraphBinder.h"

namespace morvane {

REGISTER(ActionGraphBinder)
REGISTER(ActionGraphAssets)

IBodyPart* ActionGraphBinder::GetBodyParts(int index) const {
    return index >= 0 && index < GetBodyPartsCount() ? bodyParts[index].Get() : nullptr;
}

}
