/*
 * Connects the brushes and winds placed in a scene to the TerrainManager. An enabled brush joins
 * the shared list ms_AllBrushs, counts down BrushDelay in Update and then registers; afterwards
 * Update passes on its pose when that has changed enough. The static calls walk the list, so they
 * reach brushes at any stage of this, for instance after the manager has been cleared.
 */
#include "render/terrain/TerrainBrush.h"

#include "engine/scene/Clock.h"
#include "engine/scene/Scene.h"
#include "framework/instance/AInstanceAble.h"
#include "render/terrain/TerrainManager.h"

#include <utility>

namespace morvane {

REGISTER(TerrainBrush)
REGISTER(TerrainBrushRoot)
REGISTER(ForceWind)
REGISTER(WaterBrush)
REGISTER(SceneHeightMap)

static constexpr float BrushDelay = 0.5f; // seconds

void TerrainBrush::BrushInstanceRuntime::Destroy() {
    // The handle is emptied before the recycling, so a second call finds nothing to recycle.
    if (AInstanceAble* able = std::exchange(pAble, nullptr).Get()) able->RecyleDestroy(2);
}

void TerrainBrush::UpdateAllBrush(bool bForceUpdate) {
    for (TerrainBrush* brush : ms_AllBrushs) TerrainManager::UpdateBrushDummy(brush);
    if (bForceUpdate) TerrainManager::UpdateDirtyBrush();
}

void TerrainBrush::RegisterAgain() {
    // Brushes that are still counting down are left out, as they register by themselves when the
    // delay ends.
    for (TerrainBrush* brush : ms_AllBrushs) brush->m_bDue = brush->m_fDelayEnabledTime == 0;
}

void TerrainBrush::Start() { m_fDelayEnabledTime = BrushDelay; }

void TerrainBrush::OnEnable() {
    m_fDelayEnabledTime = BrushDelay;
    m_LastPosition = GetTransform().Position();
    m_LastEulerAngle = GetTransform().EulerAngles();
    ms_AllBrushs.push_back(this);
}

void TerrainBrush::Update() {
    if (m_fDelayEnabledTime > 0) {
        // The clamp lets the countdown end at exactly 0, which the next line tests: with 0.01 s
        // left, a frame of 0.016 s gives 0.
        m_fDelayEnabledTime = std::max(m_fDelayEnabledTime - theClock.deltaTime, 0.0f);
        m_bDue = m_fDelayEnabledTime == 0;
    }
    const bool isDue = std::exchange(m_bDue, false);
    if (isDue) TerrainManager::OnEnableBrush(this);

    // A placement whose removal was still pending has kept its old pose.
    const Vector3 position = GetTransform().Position(), eulerAngle = GetTransform().EulerAngles();
    // The comparison is with the last reported pose, not the last frame, so slow movement adds up:
    // steps of 0.06 are reported every second frame.
    if (!isDue && !MovesFoliage(position, m_LastPosition) && !MovesFoliage(eulerAngle, m_LastEulerAngle)) return;
    TerrainManager::UpdateBrushDummy(this);
    m_LastPosition = position;
    m_LastEulerAngle = eulerAngle;
}

void TerrainBrush::OnDisable() {
    TerrainManager::OnDisableBrush(this);
    m_fDelayEnabledTime = 0;
    m_bDue = false;
    std::erase(ms_AllBrushs, this);
}

void TerrainBrush::OnDestroy() { OnDisable(); }

void TerrainBrushRoot::Update() { TerrainManager::SetTerrainBrushRootPos(GetTransform().Position()); }
void TerrainBrushRoot::OnDisable() { TerrainManager::SetTerrainBrushRootPos({}); }

void ForceWind::RegisterAgain() {
    Scenes::Each<ForceWind>([](ForceWind& wind) {
        if (wind.IsActiveAndEnabled() && wind.DampingFactor <= 0) wind.OnEnable();
    });
}

void ForceWind::OnEnable() { TerrainManager::AddForceWind(&GetTransform(), Force, Distance, DampingFactor, false); }
void ForceWind::OnDisable() { TerrainManager::RemoveForceWind(&GetTransform()); }

}
