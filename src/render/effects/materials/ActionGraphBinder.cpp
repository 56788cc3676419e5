#include "render/effects/materials/ActionGraphBinder.h"

namespace morvane {

REGISTER(ActionGraphBinder)
REGISTER(ActionGraphAssets)

IBodyPart* ActionGraphBinder::GetBodyParts(int index) const {
    return index >= 0 && index < GetBodyPartsCount() ? bodyParts[index].Get() : nullptr;
}

// The base resets only the parts that have a state frame.
void ActionGraphBinder::OnRecyle() {
    Base::OnRecyle();
    for (size_t i = 0; i < bodyParts.size(); ++i)
        if (BodyPart* part = bodyParts[i].Get(); part && part->IsChanged()) part->Reset(true);
}

}
