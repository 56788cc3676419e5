/*
 * Turns a node's axes into Euler angles, and moves an effect object to its computed anchor, part
 * by part as the bind bits ask.
 */
#include "actor/model/EffectPlacement.h"

#include "core/BaseUtil.h"
#include "framework/instance/AParticleController.h"
#include "world/AWorldNode.h"

namespace morvane {

Vector3 FacingOf(const AWorldNode& node) {
    return BaseUtil::DirectionToEulersAngle(Vector3(node.GetDirection()), Vector3(node.GetUp()));
}

void EffectPlacement::ApplyTo(
    AInstanceAble& able, uint8_t bindBit, float scale, bool isFirst, const AWorldNode& owner) const {
    auto follows = [bindBit](ESlotBindBit part) { return (bindBit & static_cast<uint8_t>(part)) != 0; };

    if (isFirst || follows(ESlotBindBit::Position)) able.SetPosition(position);
    if (follows(ESlotBindBit::Rotation)) able.SetEulerAngle(eulerAngles);
    able.SetScale((follows(ESlotBindBit::Scale) ? anchorScale : Vector3::One) * scale);
    // Last, since it projects the position that the object has by then, whether set just now or on
    // an earlier call.
    if (follows(ESlotBindBit::TerrainY)) able.SetPosition(Vector3(owner.ProjectileTerrain(able.GetPosition())));
}

}
