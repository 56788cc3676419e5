/*
 * Enters one transform under both a name and a number, and takes both entries back when the object
 * ends.
 */
#include "framework/instance/ATransformRef.h"

#include "ui/panel/AComSerialized.h"

namespace morvane {

REGISTER(ATransformRef)

void ATransformRef::RefreshRef() {
    // Runs on each enable too, which reclaims a name or number that another object has registered
    // meanwhile.
    Transform* place = refTransform ? refTransform.Get() : &GetTransform();
    DyncmicTransformCollects::Collect(Symbole(), place, refRenderer.Get(), serialized.Get());
    DyncmicTransformCollects::Collect(GUID, place, refRenderer.Get(), serialized.Get());
}

void ATransformRef::OnDestroy() {
    const Transform* place = refTransform ? refTransform.Get() : &GetTransform();
    DyncmicTransformCollects::UnCollect(Symbole(), place);
    DyncmicTransformCollects::UnCollect(GUID, place);
}

}
