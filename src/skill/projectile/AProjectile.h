#pragma once

#include "framework/instance/FollowedTransform.h"
#include "skill/projectile/ProjectileData.h"
#include "skill/projectile/ProjectileState.h"
#include "world/AWorldNode.h"

namespace morvane {

class Actor;
class ProjectileManager;
struct HitFrameActor;

// A shot in flight. The ProjectileManager launches and stops it, the world moves it, and the damage pass asks it what
// it touches. It runs on its owner's time, and so stands still during the owner's hit-stop.
//
// The game's framework creates this class, or one derived from it, for EActorType::Projectile, and gives it its effect
// in OnLaunchProjectile. Any callback may stop a projectile: check `projectile` before using its row again.
class AProjectile : public AWorldNode, public ProjectileState {
    TYPE(AProjectile, AWorldNode)
public:
    static constexpr FFloat LeastLife = 0.01f; // with no more life than this, it is spent

    std::string owner_bind_slot;      // where it waits on its owner; for FollowTarget, the target's slot
    FollowedTransform trackTransform; // the slot that it homes on
    std::string launch_effect, launch_sound, hit_target_effect, hit_target_sound;
    std::vector<Ref<Actor>> vHoldHoles; // the actors that a BlackHole has caught

    // ---- Launch, in the order of the calls

    virtual void Reset();
    void SetData(const ProjectileData* pData, AWorldNode* pOwnerActor, AWorldNode* pTarget, const FVector3& vPosition,
        FVector3 vDirection, FFloat damagePower, uint32_t trackFrameId, uint32_t trackBodyId);
    void InitEffect(bool bBound); // a link of a chain prefers the row's `bound_` effects and sounds
    // `index` selects the entry of the row's velocities. `vPosition` is not used.
    void SetSpeed(const FVector3& vPosition, FVector3 vDirection, int index);
    void SetBoundSpeed(const FVector3& vPosition, const FVector3& vDirection, int index);
    void SetTrack(Transform* pTrackSlot, const FVector3& offset);
    // Sets the life to the duration of the path. An `fSpeed` of 0 is drawn from the row's range.
    void BuildTrackPathKeyframe(const FVector3& vStart, const FVector3& vEnd, float fSpeed);

    // ---- Flight (ProjectileFlight.cpp, ProjectilePath.cpp)

    bool UpdateTrackPosition(); // refreshes `targetPosition`; false if it does not track
    bool EvaluateTrackPath(FFloat fTime, FVector3& vPosition, FFloat& fSpeed);
    const std::vector<ProjectileKeyframe>& GetTrackKeyframes() const { return m_vTrackKeyframes; }
    void SetBounceTypeCount(int bounceCount) { m_nBounceTypeBounceCount = bounceCount; }
    bool IsLaunchFlaged(ELaunchFlag flag) const { return launch_flag & static_cast<uint32_t>(flag); }
    // For a ballistic row with a warning effect: sets `final_drop_pos` to the way from here to about where it lands.
    bool TestFinalDropPos();

    // Gives the point the x of the lane `targetPosRode`, if there is such a lane.
    FVector3 InLane(FVector3 point, FFloat offsetX = 0) const;
    // Where a slot of the node's model is, also while the node is hidden. `offset` is along the world's axes.
    static FVector3 PlaceOfSlot(const AWorldNode* node, const Transform& slot, const Vector3& offset = {});
    // `offset` is along the slot's axes.
    static FVector3 PointAtSlot(const AWorldNode& owner, const Transform& slot, const Vector3& offset);

    // ---- Hits (ProjectileHits.cpp)

    bool CanHit(const AWorldNode* pNode) const;
    bool Admits(bool isFriend) const { return target_attack_type_filer & (isFriend ? 1 : 2); }
    bool CanSceneTest() const;
    // A box projectile also sweeps its last move. A capsule must reach the centre of the box, or the node's position.
    bool IsIntersecition(const FMatrix4x4& mtTrans, const FVector3& vCenter, const FVector3& vHalf);
    bool IsIntersecition(AWorldNode* pNode);

    uint32_t GetDamageID() const;
    uint32_t GetExplodeDamageID() const;
    FVector3 GetFrameHitPosition(const AWorldNode* pTarget) const;
    FVector3 GetFrameExplodePosition(const AWorldNode* pTarget) const;
    // Adds its power, body part, launching state and kind of hit to a new record.
    void CompleteHit(HitFrameActor& hit) const;

    // A recorded target counts as hit for `fDelay` seconds and one hit step; without `bCheckTime`, for ever.
    void RecodeHit(int nFlagID, float fDelay);
    bool IsHited(int nFlag, bool bCheckTime) const;
    int GetHitStep() const; // milliseconds
    int GetTargetHitCount() const { return static_cast<int>(m_on_hit_actors.size()); }
    void CopyHits(const AProjectile* pProj);

    // True at its first contact with the node.
    bool BeginContact(const AWorldNode& node);

    // The nodes that its bounce chain has used.
    bool IsBounded(const AWorldNode* pNode) const;
    void AddBounded(const AWorldNode* pNode);
    void CopyBoundeds(const AProjectile* pProj);
    bool IsBoundInvert() const { return projectile && projectile->IsBoundFlaged(EBoundFlag::BoundInversion); }

    // ---- As a world node

    using AWorldNode::SetSpeed;
    uint32_t GetConfigID() const override { return projectile ? projectile->id : 0; }
    uint8_t GetClassify() const override { return owner_actor ? owner_actor->GetClassify() : 0; }
    uint32_t GetElementFlags() const override { return owner_actor ? owner_actor->GetElementFlags() : 0; }
    void SetElementFlags(uint32_t) override {}
    AIAgent* GetAI() const override { return owner_actor ? owner_actor->GetAI() : nullptr; }
    FFloat GetPhysicRadius() const override { return 0; }
    FFloat GetTimeSpeed() const override { return owner_actor ? owner_actor->GetTimeSpeed() : Base::GetTimeSpeed(); }

protected:
    void InnerUpdate(FFloat fFrameTime) override;
    void OnInnerSpawnObject() override;
    void OnFlagDirty(EWorldNodeFlag flag, bool bSet) override; // the world's callbacks are not notified
    void OnLeaveWorld() override;
    void OnDestroy() override;

private:
    friend class ProjectileManager;

    struct HitTime {
        int targetID;
        int32_t time; // the framework's milliseconds, with the delay
    };

    // AProjectile.cpp
    FVector3 LaunchDirection(const FVector3& vDirection) const;
    float Draw(float min, float max) const;
    Vector3 Draw(const Vector3& min, const Vector3& max) const;
    void SetVelocity(const FVector3& vDirection, const Vector3& velocity);
    void StayPut(const FVector3& vDirection);
    void MoveNode();

    // ProjectileFlight.cpp
    void UpdateDelay(FFloat dt);
    void Follow();
    FVector3 PlaceByOwner(bool isOnlyZ);
    FVector3 PlaceByTarget(bool isOnlyZ);
    void Fly(FFloat& dt);
    FVector3 Accelerate(FFloat dt);
    void Fall(FFloat dt);
    FVector3 AddedVelocity() const;
    void Steer(FVector3& velocity, FFloat dt);
    void Arrive(FFloat dt);
    void Move(const FVector3& step, bool keepsLane);
    void Reflect(const FVector3& velocity, FFloat dt);

    // ProjectilePath.cpp
    void AddPathKeys(const FVector3& vStart, const FQuaternion& rotation, const FVector3* pEnd);
    void AddArcKeys(const FVector3& vStart, const FVector3& vEnd, const FQuaternion& rotation);
    void MoveAlongPath(FFloat& dt);
    void ReachPathEnd();

    // ProjectileHits.cpp
    bool ReachesPoint(const FVector3& point) const;
    bool TouchesBox(const FMatrix4x4& mtTrans, const FVector3& vCenter, const FVector3& vHalf, bool sweeps);
    int32_t Now() const;
    void SetHitTime(HitTime hit);
    void AddBoundedID(int id);

    std::vector<HitTime> m_on_hit_actors; // one for each target
    std::vector<int> bounded_list;        // instance ids
    std::vector<int> m_vContacts;         // the same, of the obstacles that it has worn
    std::vector<ProjectileKeyframe> m_vTrackKeyframes;
    Ref<ProjectileManager> m_pManager; // from its launch until its stop begins
};

}
