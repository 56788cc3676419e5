/*
 * Turns the name of a slot into a transform, an offset, a position or a whole matrix in the world.
 * The two root names stand for the model's own transform, other names are looked up in the action
 * state graph. Where no anchor is found, positions and matrices fall back on those of the actor
 * itself.
 */
#include "actionstate/ActionStateGraph.h"
#include "actor/Actor.h"
#include "framework/instance/AParticleController.h"
#include "framework/module/BaseConfig.h"

// Places on an Actor's model, in world space.

namespace morvane {

static constexpr std::string_view RootSlot = "Root", RootTopSlot = "RootTop";

static Transform* AnchorOf(const Slot& slot) { return slot.centroid ? slot.centroid.Get() : slot.transform.Get(); }

// Only the z of a slot's offset counts here.
static FVector3 ForwardOffset(const Slot& slot, const FVector3& actorDirection) {
    // The direction is that of the slot's transform, even where AnchorOf prefers the centroid. An
    // offset of (1, 2, 3) leads 3 units forward; the 1 and the 2 are dropped.
    if (slot.transform) return slot.transform->Forward() * slot.offset.z;
    return actorDirection * FFloat(slot.offset.z);
}

static void SetAxisLengths(FMatrix4x4& matrix, const FVector3& scale) {
    // The first three columns are the axes, and their lengths are the scale. The fourth, the
    // position, stays as it is.
    for (int axis = 0; axis < 3; ++axis)
        matrix.SetColumn(axis, FVector3(matrix.GetColumn(axis)).Normalize(scale[axis]));
}

FFloat Actor::GetModelHeight() const {
    // Half the scaled height: 2 at a scale of 1.5 gives 1.5.
    return m_ActorParameter.GetModelHeight() * m_Transform.GetScaleMag() * FFloat::half;
}

Transform* Actor::FindBindSlot(std::string_view strSlot) const {
    if (!m_pActionStateGraph || strSlot.empty()) return nullptr;
    if (m_pObjectAble && (strSlot == RootSlot || strSlot == RootTopSlot)) return m_pObjectAble->GetTransorm();
    return AnchorOf(m_pActionStateGraph->FindSlot(strSlot));
}

Transform* Actor::GetEventSlot(std::string_view strSlot, FVector3& offset) const {
    // Cleared before the first return, so the caller never reads an old offset beside a null
    // result.
    offset = {};
    if (!m_pActionStateGraph || strSlot.empty() || !m_pObjectAble) return nullptr;

    if (strSlot == RootTopSlot) offset.y = GetModelHeight();
    if (strSlot == RootSlot || strSlot == RootTopSlot) return m_pObjectAble->GetTransorm();

    const Slot& slot = m_pActionStateGraph->FindSlot(strSlot);
    offset = ForwardOffset(slot, GetDirection());
    return AnchorOf(slot);
}

FVector3 Actor::PlaceOf(const Transform& bone) const {
    const FVector3 place(bone.Position());
    const bool isParked = m_pObjectAble && m_pObjectAble->GetPosition() == BaseConfig::INVAILD_POS;
    // The bones of a hidden model are parked along with it. A bone 2 above the parking place, for
    // an actor at (5, 0, 3), is taken to be at (5, 2, 3).
    return isParked ? place - FVector3(BaseConfig::INVAILD_POS) + m_Transform.GetPosition() : place;
}

FMatrix4x4 Actor::GetEventBindSlot(std::string_view strSlot, int bindSlot) {
    FMatrix4x4 matrix = GetMatrix();
    if (bindSlot == 0) return matrix;

    FVector3 offset;
    const Transform* anchor = GetEventSlot(strSlot, offset);
    // Root names keep the actor's matrix whatever the bits say; RootTop still gets its height from
    // the offset below.
    if (anchor && strSlot != RootSlot && strSlot != RootTopSlot) {
        auto takes = [bindSlot](ESlotBindBit part) { return (bindSlot & static_cast<int>(part)) != 0; };
        if (takes(ESlotBindBit::Rotation)) {
            // With the rotation, the anchor's whole matrix is taken, and the parts not asked for
            // are put back to the actor's.
            matrix = anchor->LocalToWorld();
            CommonUtility::UpdatePosition(matrix, takes(ESlotBindBit::Position) ? PlaceOf(*anchor) : GetPosition());
            if (!takes(ESlotBindBit::Scale)) SetAxisLengths(matrix, GetScale());
        } else {
            if (takes(ESlotBindBit::Position)) CommonUtility::UpdatePosition(matrix, PlaceOf(*anchor));
            if (takes(ESlotBindBit::Scale)) SetAxisLengths(matrix, anchor->LocalScale());
        }
    }

    CommonUtility::OffsetPosition(matrix, offset);
    return matrix;
}

void Actor::GetReletivePosition(FVector3& vOffset, FVector3& vPosition, std::string_view strSlot) const {
    bool isRoot = m_pObjectAble && (strSlot == RootSlot || strSlot == RootTopSlot);
    // The slot's offset stays in the caller's vOffset, so passing the same variable again would
    // add it twice.
    if (m_pActionStateGraph && !isRoot) vOffset += m_pActionStateGraph->FindSlot(strSlot).offset;
    if (m_pActionStateGraph && isRoot && strSlot == RootTopSlot) vOffset.y += GetModelHeight();

    const Transform* anchor = Actor::FindBindSlot(strSlot);
    vPosition = anchor ? PlaceOf(*anchor) : GetPosition();
    vPosition += GetDirection() * vOffset.z;
    // For an actor that faces +z with +y up, this axis is -x: an offset of 2 moves the place by -2
    // along x.
    vPosition += FVector3::Cross(GetDirection(), GetUp()) * vOffset.x;
    vPosition.y += vOffset.y;

    // This name takes the offset's x as a world coordinate, such as the middle of a lane.
    if (strSlot == "CenterRode") vPosition.x = vOffset.x;
}

}
