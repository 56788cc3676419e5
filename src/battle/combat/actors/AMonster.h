#pragma once

#include "actor/Actor.h"
#include "battle/combat/actors/MoveData.h"
#include "battle/rules/BattleKinds.h"
#include "framework/data/BaseData.h"
#include "world/ETerrainHeightType.h"

namespace morvane {

// An enemy that a level brings on.
class AMonster : public Actor {
    TYPE(AMonster, Actor)
public:
    Ref<BaseData> LevesExternAttr; // for the game's own use

    virtual EMonsterType GetMonsterType() const = 0;
    int GetExternType() const override { return static_cast<int>(GetMonsterType()); }

    // The distances to the player at which it begins to act, and is shown.
    FFloat GetActiveRadius() const { return m_fActiveRadius; }
    void SetActiveRadius(FFloat radius) { m_fActiveRadius = radius; }
    FFloat GetVisibleRadius() const { return m_fVisibleRadius; }
    void SetVisibleRadius(FFloat radius) { m_fVisibleRadius = radius; }

    // TerrainH keeps it `heightY` above the ground from then on, whatever type is set later.
    void SetTerrainType(ETerrainHeightType type, float heightY) override;
    ETerrainHeightType GetTerrainHeightType() const { return m_TerrainType; }
    FVector3 GetTerrain() const override {
        const FVector3 ground = Base::GetTerrain();
        return m_fTerrainOffset == 0 ? ground : ground + GetTerrainUp() * m_fTerrainOffset;
    }

    // ---- Its own movement, which its agent performs

    EMoveType GetMoveType() const { return m_MoveType; }
    void SetMoveType(EMoveType type); // any other type ends a rush
    void SetMoveParam(float fSpeed, const Vector3& offsetPos, const Vector4& userData, const Vector3Int& rodeRandom,
        const Vector3& spawnPos);
    void SetMoveData(const MoveData& data) { m_MoveData = data; }
    void RefreshMoveDataRuntime(const FVector3Int& runtime) { m_MoveData.runtimeParam = runtime; }
    MoveData GetMoveData(); // each call first advances the choice of a lane by one frame

protected:
    void InnerCreated() override;

private:
    EMoveType m_MoveType = EMoveType::None;
    MoveData m_MoveData;
    ETerrainHeightType m_TerrainType = ETerrainHeightType::None;
    FFloat m_fActiveRadius, m_fVisibleRadius, m_fTerrainOffset;
};

}
