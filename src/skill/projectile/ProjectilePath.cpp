/*
 * Builds the curve a projectile flies along and moves it there. The row's offsets are turned into
 * the launch direction and stored as timed keys, and the time of the last key becomes the
 * projectile's life. The life used up so far is then the time at which the curve is read, so
 * scaling the time step changes the pace without changing the curve.
 */
#include "skill/projectile/AProjectile.h"

#include <algorithm>

// The curve of a TrackPath projectile: cubic Bezier pieces, timed by the straight distances between their ends.

namespace morvane {

static FVector3 TurnOffset(const FQuaternion& rotation, const Vector3& offset) {
    return CommonUtility::FRoateAround(FVector3::zero, offset, rotation);
}

void AProjectile::BuildTrackPathKeyframe(const FVector3& vStart, const FVector3& vEnd, float fSpeed) {
    using enum EProjectileParabolicType;
    if (!projectile) return;
    const ProjectileData& row = *projectile;

    // A speed of 0 asks for a random one from the row's range.
    if (row.IsValidTrackPath()) speed.x = fSpeed == 0 ? Draw(row.speedLerp.x, row.speedLerp.y) : fSpeed;
    has_speed = speed.sqrMagnitude() > 0;
    if (!row.IsValidTrackPath() || speed.x <= 0) return;

    m_vTrackKeyframes.clear();
    // Equal ends give no direction to turn the offsets into, so the path stays empty.
    if (vEnd == vStart) {
        has_speed = speed.sqrMagnitude() > 0.1f;
        return;
    }

    if (!IsLaunchFlaged(ELaunchFlag::DirectionLuanch)) init_direction = (vEnd - vStart).normalized();
    const FQuaternion rotation = FQuaternion::LookRotation(init_direction, FVector3::up);

    // The y of the first acceleration holds the shape of the path, while its x holds the speed of
    // a key.
    const auto shape = static_cast<EProjectileParabolicType>(ToInteger<int32_t>(row.accelerations[0].y));
    if (shape == TrackPath || shape == TrackPathLinkEnd)
        AddPathKeys(vStart, rotation, shape == TrackPath ? nullptr : &vEnd);
    else if (shape == StartEnd && row.speedMaxs.size() == 2) AddArcKeys(vStart, vEnd, rotation);
    else return;

    life_time = remain_life_time = m_vTrackKeyframes.back().time;
    // y is the current pace and z the pace it moves towards; 1 is the normal pace.
    speed.y = speed.z = 1;
    has_speed = true;
}

// Times grow with the straight distance covered: at speed 10, points 20 and then 30 further on get
// the times 2 and 5.
void AProjectile::AddPathKeys(const FVector3& vStart, const FQuaternion& rotation, const FVector3* pEnd) {
    const ProjectileData& row = *projectile;
    m_vTrackKeyframes.push_back({0, 1, vStart, {}, {}});

    FFloat length;
    auto add = [&](FFloat keySpeed, const FVector3& point, const FVector3& inTan, const FVector3& outTan) {
        const FFloat distance = (point - m_vTrackKeyframes.back().point).magnitude();
        length += distance;
        // A point that repeats the last one is skipped, since two keys of equal time would make
        // EvaluateTrackPath divide by zero.
        if (distance > 0) m_vTrackKeyframes.push_back({length / speed.x, keySpeed, point, inTan, outTan});
    };

    for (size_t i = 0; i < row.speedMaxs.size(); ++i)
        add(row.accelerations[i].x, vStart + TurnOffset(rotation, row.speedMaxs[i]),
            TurnOffset(rotation, row.speedLows[i]), TurnOffset(rotation, row.speedUppers[i]));
    if (pEnd) add(m_vTrackKeyframes.back().time, *pEnd, {}, {});
}

void AProjectile::AddArcKeys(const FVector3& vStart, const FVector3& vEnd, const FQuaternion& rotation) {
    const ProjectileData& row = *projectile;
    // Ends 30 apart at speed 15 take 2 seconds, however far the curve swings out.
    const FFloat duration = (vEnd - vStart).magnitude() / speed.x;

    m_vTrackKeyframes.push_back({0, row.accelerations[0].x, vStart + TurnOffset(rotation, row.speedMaxs[0]), {},
        TurnOffset(rotation, row.speedUppers[0])});
    m_vTrackKeyframes.push_back({duration, row.accelerations[1].x, vEnd + TurnOffset(rotation, row.speedMaxs[1]),
        TurnOffset(rotation, row.speedLows[1]), {}});
}

bool AProjectile::EvaluateTrackPath(FFloat fTime, FVector3& vPosition, FFloat& fSpeed) {
    std::vector<ProjectileKeyframe>& keys = m_vTrackKeyframes;
    fSpeed = 1;
    if (!projectile || projectile->type != EProjectileType::TrackPath || life_time <= 0 || keys.empty()) return false;

    // Only the point moves and its time stays, so the last piece stretches to meet the target.
    if (pTargetNode && IsLaunchFlaged(ELaunchFlag::RefreshEndPoint) && UpdateTrackPosition())
        keys.back().point = InLane(targetPosition);

    // Times outside the path are held at its ends, which also guarantees the search below a key on
    // either side.
    if (fTime <= keys.front().time || fTime >= keys.back().time) {
        vPosition = fTime <= keys.front().time ? keys.front().point : keys.back().point;
        return true;
    }

    // With keys at 0, 2 and 5, a time of 3 lies between 2 and 5 and gives a t of one third.
    const auto next = std::ranges::upper_bound(keys, fTime, {}, &ProjectileKeyframe::time);
    const ProjectileKeyframe &from = next[-1], &to = *next;
    const FFloat t = (fTime - from.time) / (to.time - from.time);
    vPosition = CommonUtility::FBezier4(t, from.point, from.point + from.outTan, to.point + to.inTan, to.point);
    fSpeed = FMath::Lerp(from.speed, to.speed, t);
    return true;
}

void AProjectile::MoveAlongPath(FFloat& dt) {
    FFloat keySpeed;
    // Nothing moves while the launch delay is still running.
    if (delta <= 0 && EvaluateTrackPath(life_time - remain_life_time, position, keySpeed)) {
        speed.z = FMath::Max(FFloat(speed.z.ToLong()), 0);
        const FVector3 moved = position - last_position;
        if (moved.sqrMagnitude() > 0) direction = moved.normalized();
    }

    // The pace closes part of the gap each step: from 1 towards 2 with a dt of 0.05 it reaches
    // 1.5.
    speed.y = FMath::Lerp(speed.y, speed.z, dt * 10);

    // Without a path the pace is 0, which would keep the projectile alive for ever.
    if (!m_vTrackKeyframes.empty()) dt *= speed.y;
}

// It stays there for the rest of this frame. The manager must not find it spent before the hit pass has seen it.
void AProjectile::ReachPathEnd() {
    const FVector3 before = position;
    FFloat keySpeed;
    if (!EvaluateTrackPath(life_time, position, keySpeed)) return;

    last_position = before;
    // Just above the limit at which UpdateProjectile calls it spent.
    remain_life_time = LeastLife + FFloat::EPSILON;
    // With the keys gone, a second call returns early.
    m_vTrackKeyframes.clear();
    MoveNode();
}

}
