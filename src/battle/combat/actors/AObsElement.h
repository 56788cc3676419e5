#pragma once

#include "actionevent/Vector3Track.h"
#include "battle/combat/actors/MoveData.h"
#include "engine/base/OrderedMap.h"
#include "world/AWorldNode.h"
#include "world/ETerrainHeightType.h"

namespace morvane {

// Obstacle filters are sets with the bit of each number.
enum class EObstacleType : uint8_t {
    Gold = 0,
    Food = 1,
    SmallWall = 2,
    Wall = 3,
    Sunkens = 4,
    Transfer = 5,
    Trigger = 6,
    Trap = 7,
    BombBox = 8,
    Collect = 9,
    CollectElement = 10,
    None = 255,
};

// A thing that stands in a level: a coin, a wall, a barrel. Actors run into it and projectiles hit it. The game derives
// its elements from it, and sets each one up when it gets its row:
//
//     void Barrel::OnContextDataDirty() {
//         m_BoundBox.Set(row.min, row.max);                // nothing touches an element without a size
//         nCollisionCnt = nElementCollisionCnt = 3;
//     }
class AObsElement : public AWorldNode {
    TYPE(AObsElement, AWorldNode)
public:
    // The collisions that it still survives: of any kind, and with something of its own element. It dies when one is 0.
    int nCollisionCnt = 0, nElementCollisionCnt = 0;
    // It is hidden, and then inactive, until the player has come so near. 0 skips the stage.
    FFloat visibleRadius, activeRadius;

    virtual EObstacleType GetObstacleType() const = 0;
    // Plays "enter", "amazing", "run", "idle", "flee" or "dead". Without a "dead" state, a killed element goes at once.
    virtual bool PlayState(std::string_view state) = 0;
    virtual bool IsTweening() const { return false; } // true: the game destroys it after its death

    int GetExternType() const override { return static_cast<int>(GetObstacleType()); }
    bool IsInFilter(uint32_t filter) const { return filter >> (GetExternType() & 31) & 1; }
    uint32_t GetElementFlags() const override { return m_nElementFlags; }
    void SetElementFlags(uint32_t flags) override { m_nElementFlags = flags; }
    bool IsCanLogic() const override { return Base::IsCanLogic() && m_BoundBox.GetBoundSizeSqr() > 0; }

    bool IsCanPick() const;
    bool IsPicked() const { return m_bPicked; }
    void SetPicked(bool bPicked) { m_bPicked = bPicked; }

    // ---- Collisions

    void HitCollision(uint32_t nElementFlag); // counts one
    void RecodeCollision(int nFlagID);
    bool IsCollisioned(int nFlag) const; // recorded less than GetCollisonGap ago

    // ---- Its place. During a local path run it stands at this place plus the run's offset.

    void SetPosition(const FVector3& vPos) override;
    void SetTransfrom(const FVector3& vPosition, const FVector3& vEulerAngle, const FVector3& vScale) override;

    // With a type it sticks to the ground; TerrainH keeps it `heightY` above it.
    void SetTerrainType(ETerrainHeightType type, float heightY) override;
    ETerrainHeightType GetTerrainHeightType() const { return m_TerrainType; }
    FVector3 GetTerrain() const override { return Base::GetTerrain() + GetTerrainUp() * m_fTerrainOffsetY; }

    // ---- Its own movement (ObstacleMotion.cpp)

    FVector3 GetSpeed() const override { return m_Speed; }
    void SetSpeed(const FVector3& speed) override { m_Speed = speed; }
    void SetSpeedXZ(const FVector3& vSpeed) override { m_Speed = {vSpeed.x, m_Speed.y, vSpeed.z}; }

    EMoveType GetMoveType() const { return m_MoveType; }
    void SetMoveType(EMoveType type); // any other type ends a rush
    void SetMoveParam(float fSpeed, const Vector3& offsetPos, const Vector4& userData, const Vector3Int& rodeRandom,
        const Vector3& spawnPos);
    void SetMoveData(const MoveData& data) { m_MoveData = data; }
    MoveData GetMoveData(); // each call first advances the choice of a lane by one frame

    // Returns -1, and stops the present run, if the two points are the same. A speed of 0 counts as 1.
    using AWorldNode::RunAlongPathPoint;
    FFloat RunAlongPathPoint(const FVector3& srcPos, const FVector3& toPos, FFloat fSpeed, bool bEnsureSucceed,
        bool bUpdateDirection, bool bLocalRun) override;
    void AppendRunAlongPathByTimeStep(const FVector3& point, FFloat fTime, int nInsertIndex) override;
    void StopRunAlongPathPoint() override;
    void PauseRunAlongPathPoint() override { m_Run.isPlaying = false; }
    void ResumeRunAlongPathPoint() override { m_Run.isPlaying = m_Run.isRunning; }
    bool IsRunAlongPath() const override { return m_Run.isRunning; }
    bool IsRunAlongPathPlaying() const override { return m_Run.isPlaying; }
    bool IsLocalRunAlongPath() const override { return m_Run.isLocal; }
    Vector3Track& GetRuningPath() { return m_pPathPointTrack; }

protected:
    virtual float GetCollisonGap() const = 0;               // milliseconds
    virtual void OnActionActiveUpdate(FFloat /*fFrame*/) {} // in each frame that it is awake and alive

    void InnerCreated() override;
    void InnerUpdate(FFloat fFrame) override;
    void OnInnerSpawnObject() override;
    void OnFlagDirty(EWorldNodeFlag flag, bool bUsed) override;
    void OnDestroy() override { ResetElement(); }

    // For the game's sequences of states.
    std::string m_strCurAcitonName;
    float m_fActionSeqDelta = 0;
    uint8_t m_ActionSeqIndex = 0;
    bool m_bActiveAction = false;

private:
    struct Run {
        bool isRunning = false, isPlaying = false, isLocal = false, turns = false;
        FFloat duration, elapsed;
        FVector3 offset; // of a local run
    };

    void ResetElement();
    int Now() const;
    void WaitToShow(const AFrameworkModule& game);
    void WaitToAct(const AFrameworkModule& game);

    // ObstacleMotion.cpp
    void Move(AFrameworkModule& game, FFloat fFrame);
    bool IsWallAhead() const;
    void MoveBySpeed(FFloat fFrame);
    void AdjustTerrainHeight();
    void UpdatePathRun(FFloat fFrame);
    void PlaceInLane(FVector3 place, FFloat fFrame);
    void Wander(AFrameworkModule& game, FFloat fFrame);
    void StandOff(AFrameworkModule& game, FFloat fFrame);

    FVector3 m_Place, m_Speed;
    EMoveType m_MoveType = EMoveType::None;
    MoveData m_MoveData;
    Run m_Run;
    Vector3Track m_pPathPointTrack;

    ETerrainHeightType m_TerrainType = ETerrainHeightType::None;
    FFloat m_fTerrainOffsetY;
    int m_nCheckedTerrain = 0; // frames until the next probe

    bool m_bPicked = false;
    uint32_t m_nElementFlags = 0;
    OrderedMap<int, int> m_CollisionStats; // the framework's milliseconds, by flag id
};

}
