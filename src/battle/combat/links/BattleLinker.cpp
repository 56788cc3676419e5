/*
 * Splits a hit on one member of a group among the whole group, and draws the group as a closed
 * ring. AddLinker takes a Linker from the pool and starts its effects. An update first ages the
 * links and drops bad nodes, then sorts and draws what is left, while Free hands a finished link
 * back to the pool. DoDamageShareLinker deals the partners' parts itself and returns what the
 * target still has to take.
 */
#include "battle/combat/links/BattleLinker.h"

#include "actor/Actor.h"
#include "battle/combat/BattleDamager.h"
#include "engine/base/ForEachCopy.h"

namespace morvane {

REGISTER(BattleLinker)
using Linker = BattleLinker::Linker;
REGISTER(Linker)

// ---- One link

bool BattleLinker::Linker::IsValid() const {
    if (!pMaster || fDuration <= 0 || m_vLinkers.size() < 2) return false;
    return pMaster->IsActived() && pMaster->IsAlive();
}

void BattleLinker::Linker::Remove(AWorldNode* pNode) {
    // Without its master the link is no longer valid, however many nodes are left.
    if (pMaster.Get() == pNode) pMaster = nullptr;
    if (IsContain(pNode)) RemoveAt(IndexOf(pNode));
}

void BattleLinker::Linker::Destroy() {
    strSlot.clear();
    strStandSlot.clear();
    fDuration = 0;
    pMaster = nullptr;
    RemoveAll();
}

// Sorts the nodes by their direction from the one with the greatest x, so that the lines do not cross.
void BattleLinker::Linker::BuildPloygon() {
    constexpr float SameX = 0.01f;
    // With up to three nodes the lines cannot cross in any order.
    if (m_vLinkers.size() < 4) return;

    Vector3 anchor = m_vLinkers[0].GetPosition();
    for (const LinkNode& link : m_vLinkers) {
        const Vector3 place = link.GetPosition();
        if (place.x > anchor.x || (place.x == anchor.x && place.z < anchor.z)) anchor = place;
    }

    // The key is the slope towards lower x. From an anchor at (4, 0), given as x and z, the nodes
    // (0, -4), (2, 0) and (0, 4) get -1, 0 and 1. The anchor, and nodes within SameX of its x, get
    // the greatest value, which also avoids dividing by almost zero.
    for (LinkNode& link : m_vLinkers) {
        const Vector3 offset = link.GetPosition() - anchor;
        link.linkerSole = -offset.x <= SameX ? FFloat::MaxValue.ToFloat() : offset.z / -offset.x;
    }
    SortUtility::QuickSortUp(m_vLinkers, 0);
}

void BattleLinker::Linker::Draw() {
    const Ref<Linker> self = this; // creating the lines runs the game's code
    for (size_t i = 0; self && i < m_vLinkers.size(); ++i) {
        const LinkNode &link = m_vLinkers[i], &next = m_vLinkers[(i + 1) % m_vLinkers.size()];
        if (!link.pNode || !next.pNode) continue;

        link.pStandEffect.Mark(*link.pNode, strStandSlot);
        link.pLinkEffect.Join(*link.pNode, *next.pNode, strSlot);
    }
}

// ---- Life

BattleLinker::~BattleLinker() { Clear(); }

void BattleLinker::OnAwake() {
    // Must precede the next line, as Clear also drops m_pDamager.
    Clear();
    m_pDamager = GetLogic<BattleDamager>();
}

void BattleLinker::Clear() {
    m_pDamager = nullptr;
    m_bHasLinked = false;
    while (!m_vLinkers.empty()) Free(*m_vLinkers.front());
    m_pPools.Clear();
}

void BattleLinker::Free(Linker& linker) {
    // Taken off the list before its effects go, so that code run by their release does not find a
    // half-emptied link there. The pool gets it last.
    std::erase(m_vLinkers, Ref<Linker>(&linker));
    linker.Destroy();
    m_pPools.Return(linker);
}

// ---- The links

void BattleLinker::AddLinker(const std::vector<AWorldNode*>& vLinks, FFloat fDuration, const std::string& linkEffect,
    const std::string& standEffect, const std::string& linkEffectSlot, const std::string& standEffectSlot) {
    if (vLinks.size() < 2 || fDuration <= 0) return;
    ClearLinkerByMaster(vLinks.front());

    Linker& linker = m_pPools.Take();
    linker.fDuration = fDuration;
    linker.strSlot = linkEffectSlot;
    linker.strStandSlot = standEffectSlot;
    linker.pMaster = vLinks.front();

    for (AWorldNode* node : vLinks) {
        LinkNode& link = linker.m_vLinkers.emplace_back();
        link.pNode = node;
        linker.Spawn(link.pLinkEffect, linkEffect);
        linker.Spawn(link.pStandEffect, standEffect);
    }

    m_vLinkers.push_back(&linker);
    // Stays set after the link has ended, until Clear.
    m_bHasLinked = true;
}

BattleLinker::Linker* BattleLinker::FindByMaster(const AWorldNode* pMaster) const {
    for (const Ref<Linker>& linker : m_vLinkers)
        if (linker->IsValid() && linker->IsMaster(pMaster)) return linker.Get();
    return nullptr;
}

void BattleLinker::ClearLinkerByMaster(const AWorldNode* pMaster) {
    if (Linker* linker = FindByMaster(pMaster)) Free(*linker);
}

// Visits each link, and then frees it unless it is still valid.
template<class Visit> void BattleLinker::ForEachLinker(Visit visit) {
    // Works on a copy, since a visit or Free can change m_vLinkers. The link is tested again after
    // the visit, which can run the game's code.
    ForEachCopy(m_vLinkers, [&](const Ref<Linker>& linker) {
        if (linker) visit(*linker);
        if (linker && !linker->IsValid()) Free(*linker);
    });
}

void BattleLinker::InnerUpdate(FFloat fFrameTime) {
    ForEachLinker([fFrameTime](Linker& linker) {
        linker.fDuration -= fFrameTime;
        linker.RemoveInvalid();
    });
    // A second pass, so that links which have just run out are freed and not drawn again.
    ForEachLinker([](Linker& linker) {
        linker.BuildPloygon();
        linker.Draw();
    });
}

void BattleLinker::OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData&) {
    if (IsEnable() && (status == EWorldNodeStatus::Killed || status == EWorldNodeStatus::Destroy))
        ForEachLinker([pNode](Linker& linker) { linker.Remove(pNode); });
}

// ---- Shares

// Lists the shares of the other nodes, and returns the target's. A node in several links gets its share of the first.
FFloat BattleLinker::Divide(const Actor* target, FFloat value) {
    m_vShareTemp.clear();
    for (const Ref<Linker>& linker : m_vLinkers) {
        if (!linker->IsValid() || !linker->IsContain(target)) continue;

        // A hit of 100 on a node in a link of 4 and then in one of 5 becomes 25, then 5: partners
        // from the first get 25 each, new ones from the second 5, and the target keeps 5.
        value /= static_cast<int>(linker->GetLinkers().size());
        for (const LinkNode& link : linker->GetLinkers())
            if (link.pNode.Get() != target && std::ranges::count(m_vShareTemp, link.pNode, &Share::node) == 0)
                m_vShareTemp.push_back({link.pNode, value});
    }
    return value;
}

int BattleLinker::DoDamageShareLinker(Actor* pAttacker, Actor* pTarget, int nValue) {
    if (!m_bHasLinked || !m_pDamager) return nValue;
    const FFloat kept = Divide(pTarget, nValue);

    BattleDamage damage;
    damage.pAttacker = pAttacker;
    damage.damageType = EDamageType::AttackDamage;

    const Ref<Actor> attacker = pAttacker;
    // The next Divide refills m_vShareTemp, so the loop takes a copy in case a passed hit leads
    // back here.
    ForEachCopy(m_vShareTemp, [&](const Share& share) {
        auto* partner = As<Actor>(share.node);
        if (!partner || !m_pDamager) return;

        // A hit of 3 on a link of 4 gives 0.75 each, which is raised to 1.
        damage.finalValue = std::max(1, share.value.ToInt());
        damage.hitPosition = static_cast<Vector3>(partner->GetPosition());
        m_pDamager->DoPassedDamage(damage, attacker.Get(), partner, damage.finalValue);
    });
    return std::max(1, kept.ToInt());
}

}
