/*
 * Tells a pooled instance's own parts from outside objects; without an instance nothing is
 * outside.
 */
#include "framework/instance/PooledPart.h"

#include "framework/instance/AInstanceAble.h"

namespace morvane {

bool IsOutside(const Component& component, const Tracked& item) {
    AInstanceAble* instance = AInstanceAble::PooledInstanceOf(component.Owner());
    return instance && !instance->IsPart(item);
}

}
