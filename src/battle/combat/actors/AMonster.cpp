/*
 * Holds the state by which a monster's agent moves it. Creation clears it, the setters fill it,
 * and GetMoveData hands out a copy, so changes made to that copy last only if they are written
 * back through RefreshMoveDataRuntime or SetMoveData.
 */
#include "battle/combat/actors/AMonster.h"

#include "framework/module/AFrameworkModule.h"

namespace morvane {

REGISTER(AMonster)

void AMonster::InnerCreated() {
    Base::InnerCreated();

    LevesExternAttr = nullptr;
    m_MoveType = EMoveType::None;
    m_MoveData.Clear();
    m_TerrainType = ETerrainHeightType::None;
    m_fActiveRadius = m_fVisibleRadius = m_fTerrainOffset = 0;
}

void AMonster::SetTerrainType(ETerrainHeightType type, float heightY) {
    m_TerrainType = type;
    if (type == ETerrainHeightType::TerrainH) m_fTerrainOffset = heightY;
}

void AMonster::SetMoveType(EMoveType type) {
    // Only leaving a rush needs this; setting Rush again lets the present action go on.
    if (m_MoveType == EMoveType::Rush && type != EMoveType::Rush) StartIdleWhenFree();
    m_MoveType = type;
}

void AMonster::SetMoveParam(float fSpeed, const Vector3& offsetPos, const Vector4& userData,
    const Vector3Int& rodeRandom, const Vector3& spawnPos) {
    m_MoveData.Set(fSpeed, offsetPos, userData, rodeRandom, spawnPos);
}

MoveData AMonster::GetMoveData() {
    m_MoveData.RandomRoad(GetGameModule(), AFrameworkBase::GetFixedFrame(GetGameModule(), true));
    return m_MoveData;
}

}
