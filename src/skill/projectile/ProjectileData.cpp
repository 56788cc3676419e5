/*
 * Edits the curve of a TrackPath row, whose points lie spread over four parallel lists. The
 * entries at one index belong to one point, so insertion and removal go through all four lists
 * alike and keep them equally long, as IsValidTrackPath demands.
 */
#include "skill/projectile/ProjectileData.h"

#include <algorithm>
#include <limits>

namespace morvane {

bool ProjectileData::IsValidTrackPath() const {
    const size_t count = speedMaxs.size();
    return count > 0 && speedLows.size() == count && speedUppers.size() == count && accelerations.size() == count;
}

void ProjectileData::AddTrackPoint(const FVector3& point, const FVector3& inTan, const FVector3& outTan) {
    InsertTrackPoint(std::numeric_limits<int>::max(), point, inTan, outTan);
}

void ProjectileData::InsertTrackPoint(int index, const FVector3& point, const FVector3& inTan, const FVector3& outTan) {
    auto insert = [index](std::vector<Vector3>& list, const FVector3& value) {
        // The clamp accepts every index: with three points, 7 appends and -2 puts the new point
        // first.
        list.insert(list.begin() + std::clamp(index, 0, static_cast<int>(list.size())), static_cast<Vector3>(value));
    };
    insert(speedMaxs, point);
    insert(speedLows, inTan);
    insert(speedUppers, outTan);
    insert(accelerations, {1, 0, 0});
}

void ProjectileData::RemoveTrackPoint(int index) {
    for (std::vector<Vector3>* list : {&speedMaxs, &speedLows, &speedUppers, &accelerations})
        if (index >= 0 && index < std::ssize(*list)) list->erase(list->begin() + index);
}

}
