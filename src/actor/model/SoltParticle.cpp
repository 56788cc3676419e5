/*
 * Requests the instance of a record, takes it in when it arrives and gives it back when the record
 * is freed. Spawn ties OnSign and OnSpawnCallback to the request: the first can refuse the
 * instance, the second stores it and registers for news of its end. Destroy returns a record to
 * its idle state, and the pools call it before they take the record back. The avatar overrides
 * also run the base step and look after the model's animator and layer.
 */
#include "actor/model/SoltParticle.h"

#include "actor/Actor.h"
#include "engine/animation/Animator.h"
#include "engine/base/Assign.h"
#include "engine/base/Pool.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/ARootsHandler.h"
#include "framework/module/BaseConfig.h"

namespace morvane {

REGISTER(SoltParticle)
REGISTER(AvatarParticle)

bool SoltParticle::Spawn(const std::string& file, Actor& owner, Transform* parent) {
    InstanceOperiaon* request = FileSystemUtil::SpawnInstance(file, true);
    // This also happens when the new request is null, so a failed Spawn does not leave the earlier
    // one pending.
    InstanceOperiaon::Replace(m_pRequest, request);
    if (!request) return false;

    request->pByParent = parent ? parent : ARootsHandler::ParticlesRoot();
    request->OnSign = {this, &SoltParticle::OnSign};
    request->OnCallback = {this, &SoltParticle::OnSpawnCallback};
    request->userData0 = &owner;
    return true;
}

void SoltParticle::LeaveSlot() {
    pSlotTranform.Set(nullptr);
    slot_offset = {};
    // Otherwise an instance still on its way would arrive under the slot just left.
    if (m_pRequest) m_pRequest->pByParent = ARootsHandler::ParticlesRoot();
    if (particle) particle->SetParent(ARootsHandler::ParticlesRoot());
}

void SoltParticle::Destroy() {
    InstanceOperiaon::Replace(m_pRequest, nullptr);
    pSlotTranform.Set(nullptr);
    slot_offset = {};
    guid = 0;
    // An idle record counts as destroyed until Malloc clears the mark. Slot name, bind bits and
    // offsets keep their old values, so whoever takes the record must set them.
    bDestroyed = bVisibleSyncOwner = true;
    bSpawnTransfrom = m_bFreezed = false;
    fLifeTime = fParticleSpeed = -1;
    scaleFactor = 1;
    m_nLayerFlag = -1;

    // The record forgets the instance before recycling it, so a callback from there no longer
    // finds it.
    if (AInstanceAble* able = std::exchange(particle, nullptr).Get()) able->RecyleDestroy(2);
}

void SoltParticle::OnSign(InstanceOperiaon& pOp) {
    const Actor* owner = pOp.GetUserData<Actor>(0);
    if (!owner || !owner->IsAlive() || bDestroyed) pOp.SetUsed(false);
}

void SoltParticle::OnSpawnCallback(InstanceOperiaon& pOp) {
    m_pRequest = nullptr;
    bSpawnTransfrom = true;
    particle = pOp.GetAble();
    // Destroy marks the record, and the next Update then frees it from the lists it counts down.
    if (!particle) return Destroy();

    particle->RegisterCallback(this);
    if (auto* controller = As<AParticleController>(particle)) {
        if (fParticleSpeed > 0) controller->SetSpeed(fParticleSpeed);
        controller->SetDisableCheck(true);
        controller->SetOwner(pOp.GetUserData<Actor>(0)); // it stands still with its owner, also from its start on
    }
}

void SoltParticle::OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) {
    // The comparison ignores news of an instance that the record no longer shows.
    if (IsGone(eType) && particle == pAble) particle = nullptr;
}

void SoltParticle::OnFreezed(bool bFreezed) {
    if (Assign(m_bFreezed, bFreezed) && particle) particle->OnFreezed(bFreezed);
}

// ---- Avatars

bool AvatarParticle::isHide(uint32_t nkey) const {
    // With hideInStates {3, 7}, key 7 hides the avatar and key 5 does not.
    return !bEnable || (nkey != NoState && std::ranges::count(hideInStates, nkey) > 0);
}

void AvatarParticle::LeaveAnimator() {
    if (animator) animator->speed = animatorSpeed;
    animator = nullptr;
}

void AvatarParticle::Destroy() {
    avatar_on_play_actionType = avatar_off_play_actionType = EActionStateType::None;
    avatar_on_play_action_tag = avatar_off_play_action_tag = bindSymbolID = 0;
    // The speed must be given back before the base class recycles the instance.
    LeaveAnimator();
    switch_stance.clear();
    hideInStates.clear();
    avatarFile.clear();
    bEnable = false;
    SoltParticle::Destroy();
}

void AvatarParticle::OnSign(InstanceOperiaon& pOp) {
    SoltParticle::OnSign(pOp);
    // This refuses a model requested before the avatar changed its file, and any model once
    // Destroy has cleared the name.
    if (pOp.strFile.empty() || pOp.strFile != avatarFile) pOp.SetUsed(false);
}

void AvatarParticle::OnSpawnCallback(InstanceOperiaon& pOp) {
    SoltParticle::OnSpawnCallback(pOp);
    // The base step has already called Destroy if no instance came.
    if (!particle) return;

    if (!bEnable) particle->SetPosition(BaseConfig::INVAILD_POS);
    if (m_nLayerFlag != -1) particle->SetRenderLayer(m_nLayerFlag);
    animator = particle->GetComponent<Animator>();
    if (!animator) return;

    animator->SetEnabled(true);
    animatorSpeed = animator->speed;
    bJoins = true;
}

// A recycled instance keeps its animator, which then belongs to the next user.
void AvatarParticle::OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) {
    // The base step runs first, because it clears `particle` and that tells whether the instance
    // is gone.
    SoltParticle::OnInstanceCallback(pAble, eType);
    if (!particle) LeaveAnimator();
}

void AvatarParticle::SetRenderLayer(int layerFlag) {
    // Without an instance the layer is only stored, and OnSpawnCallback applies it.
    if (!Assign(m_nLayerFlag, layerFlag) || !particle) return;

    if (layerFlag == -1) particle->ResetLayer();
    else particle->SetRenderLayer(layerFlag);
}

// ---- Pools

template<class T> static Pool<T>& ParticlePool() {
    // Each record type has its own pool, which is never destroyed, so holders that end during
    // program exit can still return records.
    static auto& pool = *new Pool<T>(128);
    return pool;
}

template<class T> T* ParticleRecyle<T>::Malloc() {
    T& record = ParticlePool<T>().Take();
    record.bDestroyed = false;
    return &record;
}

template<class T> void ParticleRecyle<T>::Free(T* record) {
    if (!record) return;
    // Destroy comes first, so no record lies in the pool with a request or an instance.
    record->Destroy();
    ParticlePool<T>().Return(*record);
}

// The member templates are defined only here, so both kinds must be instantiated for other files
// to link.
template struct ParticleRecyle<SoltParticle>;
template struct ParticleRecyle<AvatarParticle>;

}
