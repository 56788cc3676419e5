/*
 * Clones the prefab once per listed place on waking, each copy standing at height 0 of the owning
 * object.
 */
#include "city/Placement.h"

namespace morvane {

REGISTER(Placement)

void Placement::Awake() {
    if (!prefab) return;

    for (const Place& place : places) {
        Transform& copy = prefab->Clone(&Owner()).GetTransform();
        copy.SetLocalPosition({place.x, 0, place.z});
        copy.SetEulerAngles({0, place.turn, 0});
        copy.SetLocalScale(Vector3::One * place.scale);
    }
}

}
