/*
 * Ties a building's ambience to the time it is enabled, and lets its render layer be changed and
 * put back. Whichever comes first, enabling or SetRenderLayer, notes the layer that ResetLayer
 * returns to. Destruction stops the sound before it raises OnDelBuilding.
 */
#include "config/city/ABuildingInstance.h"

#include "config/city/CityWayPoints.h"
#include "config/city/CityZoom.h"
#include "config/sound/AudioManager.h"
#include "config/sound/ISound.h"
#include "core/BaseUtil.h"
#include "engine/animation/Animator.h"
#include "engine/scene/SceneObject.h"

namespace morvane {

REGISTER(ABuildingInstance)
REGISTER(BuildingCrowdInstance)
REGISTER(BuildingSystemInstance)
REGISTER(BuildingTransform)

void ABuildingInstance::OnEnable() {
    StopAmbience();
    m_pSound = AudioManager::PlayEvent(fmodEvent);
    RememberLayer();
}

void ABuildingInstance::OnDestroy() {
    StopAmbience();
    OnDelBuilding.Raise(this);
}

void ABuildingInstance::StopAmbience() {
    // The exchange empties m_pSound before Stop runs, so a second call finds null and does
    // nothing.
    if (const Ref<ISound> sound = std::exchange(m_pSound, nullptr)) sound->Stop();
}

int ABuildingInstance::GetLayer() const { return Owner().layer; }

void ABuildingInstance::RememberLayer() {
    // 0 also means "nothing noted yet": a building moved from layer 0 to 5 and then to 7 gets 5 as
    // its default.
    if (m_nDefaultLayerFlag == 0) m_nDefaultLayerFlag = GetLayer();
}

void ABuildingInstance::SetRenderLayer(int layer) {
    if (layer == -1 || layer == GetLayer()) return;

    RememberLayer();
    BaseUtil::SetRenderLayer(&Owner(), layer);
}

void ABuildingInstance::ResetLayer() {
    if (GetLayer() != m_nDefaultLayerFlag) BaseUtil::SetRenderLayer(&Owner(), m_nDefaultLayerFlag);
}

}
