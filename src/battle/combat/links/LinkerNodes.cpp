/*
 * Keeps a timed star of line effects between one owner and its linked nodes. SetEffectParam stores
 * the names that AddLink spawns lines from, and Update counts the time down, places the marker and
 * joins each line to the owner. Clear ends it all once the time is up or the owner is no longer
 * alive.
 */
#include "battle/combat/links/LinkerNodes.h"

#include "world/AWorldNode.h"

namespace morvane {

REGISTER(LinkerNodes)

void LinkerNodes::Clear() {
    // From here on WantsEffects returns false, before RemoveAll lets the effects go.
    m_fDuration = 0;
    m_UserData = {};
    for (std::string* name : {&m_strLinkEffect, &m_strLinkEffectSlot, &m_strStandEffect, &m_strStandEffectSlot})
        name->clear();
    RemoveAll();
}

void LinkerNodes::SetEffectParam(const std::string& linkEffect, const std::string& standEffect,
    const std::string& linkEffectSlot, const std::string& standEffectSlot) {
    m_strLinkEffect = linkEffect;
    m_strLinkEffectSlot = linkEffectSlot;
    m_strStandEffectSlot = standEffectSlot;
    if (standEffect.empty() || standEffect == m_strStandEffect) return;

    m_pStandEffect.Release();
    m_strStandEffect = standEffect;
    Spawn(m_pStandEffect, standEffect);
}

bool LinkerNodes::AddLink(AWorldNode* pNode, EBuffEffectBit validCheckBuff) {
    if (!pNode || !pNode->IsAlive()) return false;
    // A node that is added twice keeps its first validCheckBuffBit.
    if (IsContain(pNode)) return true;

    LinkNode& link = m_vLinkers.emplace_back();
    link.pNode = pNode;
    link.validCheckBuffBit = validCheckBuff;
    Spawn(link.pLinkEffect, m_strLinkEffect);
    return true;
}

void LinkerNodes::Update(AWorldNode* pOwner, float fFrame) {
    if (!pOwner) return;
    if (!pOwner->IsAlive()) return Clear();
    if (m_fDuration <= 0) return;

    // With 0.02 left and a frame of 0.03, the links end in this same frame.
    m_fDuration -= fFrame;
    if (m_fDuration <= 0) return Clear();

    if (m_pStandEffect.able) m_pStandEffect.able->SetScale(static_cast<Vector3>(pOwner->GetScale()));
    m_pStandEffect.Mark(*pOwner, m_strStandEffectSlot);

    RemoveInvalid();
    for (size_t i = 0; i < m_vLinkers.size(); ++i)
        if (const LinkNode& link = m_vLinkers[i]; link.pNode)
            link.pLinkEffect.Join(*pOwner, *link.pNode, m_strLinkEffectSlot);
}

}
