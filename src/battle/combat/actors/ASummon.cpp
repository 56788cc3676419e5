/*
 * Brings a summon into the battle, at its master's side if it has one, and takes it out again.
 * SetFollow performs the whole entry in order: master and slot, level, inherited attributes,
 * battle state, place, and at last the runtime parameters. From then on a set lifetime counts
 * down, and death or removal hands the slot back.
 */
#include "battle/combat/actors/ASummon.h"

#include "actor/agent/ActorAgent.h"

namespace morvane {

REGISTER(ASummon)

void ASummon::InnerCreated() {
    Base::InnerCreated();

    m_bFollowed = true;
    m_FollowOffset = m_FollowEulerOffset = {};
    m_pFollow = nullptr;
    m_nSummonFormatIndex = NoSlot;
    m_fLifeTime = 0;
}

void ASummon::SetFollow(Actor* pNode, bool bFollowed, const Vector3& offset, const Vector3& eulerOffset,
    int externLevel, int summonFormatIndex) {
    m_nSummonFormatIndex = summonFormatIndex;
    m_pFollow = pNode;
    m_FollowOffset = offset;
    m_FollowEulerOffset = eulerOffset;
    m_bFollowed = bFollowed;
    if (bFollowed && GetActorAgent()) GetActorAgent()->FollowTarget(pNode, GetRunSpeed(), offset, eulerOffset);
    // Master and slot are already stored here, so OnFlagDirty can still give the slot back.
    if (!GetContextData()) return SetDestroy();

    // A master of level 10 and 5 extra levels give 15. Without a master the count starts from 0,
    // and a result of -5 is raised to 1.
    const int level = WrapAdd(externLevel, pNode ? pNode->GetActorParameter()->GetLevel() : 0);
    GetActorParameter()->SetLevel(static_cast<uint16_t>(std::clamp(level, 1, UINT16_MAX)), true);
    if (m_pFollow) OnInheritFollowAttr(GetFollow());

    JoinBattle();
    TakePlace();
    GetActorParameter()->ResetRunTimeParameter(true, false, true);
}

void ASummon::JoinBattle() {
    EnableLogic(true);
    EnableAI(true);
    SetTerrain(FVector3::zero, FVector3::up);
    SetVisible(true);
    SetSpatial(true);
    EnableSkill(true);
    if (m_pFollow) SetAttackGroup(m_pFollow->GetAttackGroup());
    SetActived(true);
    StartActionByType(EActionStateType::Idle, 0, 1, true);
}

void ASummon::TakePlace() {
    constexpr float Clearance = 0.1f;
    const Actor* master = GetFollow();
    if (master) {
        const float bodies = (GetPhysicRadius() + master->GetPhysicRadius()).ToFloat();
        // Keeps the two bodies apart: with radii of 0.5 and 1, an offset of length 1 is stretched
        // to 1.6 in the same direction.
        if (Length(m_FollowOffset) <= bodies) m_FollowOffset = Normalize(m_FollowOffset) * (bodies + Clearance);
    }

    SetFinalPosition((master && m_bFollowed ? master->GetPosition() : FVector3::zero) + FVector3(m_FollowOffset));
    SetEulerAngleImmediately((master ? master->GetEulerAngle() : FVector3::zero) + FVector3(m_FollowEulerOffset));
}

void ASummon::InnerUpdate(FFloat fTime) {
    Base::InnerUpdate(fTime);

    if (m_fLifeTime > 0) {
        m_fLifeTime = (FFloat(m_fLifeTime) - fTime).ToFloat();
        if (m_fLifeTime <= 0) SetDestroy();
    }
}

void ASummon::OnFlagDirty(EWorldNodeFlag flag, bool bUsed) {
    Base::OnFlagDirty(flag, bUsed);
    if (flag != EWorldNodeFlag::Killed && flag != EWorldNodeFlag::Destroy) return;

    // Whichever of Killed and Destroy comes first also clears the master, so the slot is given
    // back just once.
    if (m_pFollow) m_pFollow->SetSummonPosition(m_nSummonFormatIndex, false);
    m_pFollow = nullptr;
    m_nSummonFormatIndex = NoSlot;
}

}
