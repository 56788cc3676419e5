/*
 * Keeps a list of linked nodes together with the effects that show them. An effect starts as a
 * request; when its instance arrives, the list looks up which effect waits for it, and either
 * stores the instance or sends it back. Releasing an effect cancels the request or recycles the
 * instance, whichever there is. That can run the game's code, so entries are emptied or taken off
 * the list before it happens.
 */
#include "battle/combat/links/LinkNode.h"

#include "actionevent/effects/LineLinkManager.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/ARootsHandler.h"
#include "world/AWorldNode.h"

namespace morvane {

REGISTER(LinkList)

// ---- Effects

void LinkEffect::Release() {
    // Emptied first: recycling can call back into OnInstanceCallback, which then no longer finds
    // the instance here.
    const LinkEffect old = std::exchange(*this, {});
    if (old.request) old.request->Earse();
    if (old.able) old.able->RecyleDestroy(2);
}

void LinkEffect::Join(const AWorldNode& start, const AWorldNode& end, std::string_view slot) const {
    auto* chain = As<IChainLightning>(able);
    if (!chain) return;

    const auto endPosition = static_cast<Vector3>(end.GetPosition());
    Transform* endSlot = end.FindBindSlot(slot);
    chain->SetStart(static_cast<Vector3>(start.GetPosition()), start.FindBindSlot(slot));
    chain->SetEnd(endPosition, endSlot);
}

void LinkEffect::Mark(const AWorldNode& node, std::string_view slot) const {
    if (!able) return;

    const Transform* place = node.FindBindSlot(slot);
    // Without such a slot the marker sits at the node's own position.
    able->SetPosition(place ? place->Position() : static_cast<Vector3>(node.GetPosition()));
}

// ---- Nodes

bool LinkNode::IsValid() const {
    if (!pNode || !pNode->IsAlive()) return false;
    // With Count as the bit, being alive is enough.
    return validCheckBuffBit == EBuffEffectBit::Count || pNode->HasBuffEffect(validCheckBuffBit);
}

void LinkNode::Destroy() {
    pLinkEffect.Release();
    pStandEffect.Release();
    validCheckBuffBit = EBuffEffectBit::Count;
    linkerSole = 0;
}

Vector3 LinkNode::GetPosition() const { return pNode ? static_cast<Vector3>(pNode->GetPosition()) : Vector3(); }

// ---- The list

size_t LinkList::IndexOf(const AWorldNode* pNode) const {
    auto isIt = [pNode](const LinkNode& link) { return pNode && link.pNode.Get() == pNode; };
    // Gives the size of the list for a null or unlisted node, so the result is no index until that
    // is ruled out.
    return std::ranges::find_if(m_vLinkers, isIt) - m_vLinkers.begin();
}

void LinkList::RemoveAt(size_t index) {
    // The copy outlives the erased entry, and its effects are released last, when the list no
    // longer has the node. The index must be below the size.
    LinkNode link = m_vLinkers[index];
    m_vLinkers.erase(m_vLinkers.begin() + index);
    link.Destroy();
}

void LinkList::RemoveInvalid() {
    const Ref<LinkList> self = this; // recycling an effect runs the game's code
    for (size_t i = 0; self && i < m_vLinkers.size();) {
        if (m_vLinkers[i].IsValid()) ++i;
        else RemoveAt(i);
    }
}

void LinkList::RemoveAll() {
    while (!m_vLinkers.empty()) RemoveAt(0);
    m_pStandEffect.Release();
}

// ---- Spawning

void LinkList::Spawn(LinkEffect& effect, const std::string& file) {
    InstanceOperiaon* request = file.empty() ? nullptr : FileSystemUtil::SpawnInstance(file, true);
    if (!request) return;

    request->OnSign = {this, &LinkList::OnSpawnLinkSign};
    request->OnCallback = {this, &LinkList::OnSpawnLinkEffect};
    request->SetByParent(ARootsHandler::ParticlesRoot());
    effect.request = request;
}

// `test(effect, node)` gets no node for the owner's marker.
template<class Test> LinkEffect* LinkList::FindEffect(Test test) {
    for (LinkNode& link : m_vLinkers)
        for (LinkEffect* effect : {&link.pLinkEffect, &link.pStandEffect})
            if (test(*effect, &link)) return effect;
    return test(m_pStandEffect, nullptr) ? &m_pStandEffect : nullptr;
}

// Returns the effect that waits for the request, if it is still wanted.
LinkEffect* LinkList::FindRequest(const InstanceOperiaon& request) {
    if (!WantsEffects()) return nullptr;
    return FindEffect([&](const LinkEffect& effect, const LinkNode* link) {
        // A node that became invalid while its effect was on the way gets none. The owner's marker
        // has no node to test.
        return effect.request.Get() == &request && (!link || link->IsValid());
    });
}

void LinkList::OnSpawnLinkSign(InstanceOperiaon& request) { request.SetUsed(FindRequest(request)); }

void LinkList::OnSpawnLinkEffect(InstanceOperiaon& request) {
    AInstanceAble* able = request.GetAble();
    if (!able) return;

    LinkEffect* effect = FindRequest(request);
    // No effect would hold the unwanted instance, so it goes back at once.
    if (!effect) return able->RecyleDestroy(2);

    *effect = {nullptr, able};
    // From here on the list hears when the instance goes, and OnInstanceCallback forgets it.
    able->RegisterCallback(this);
}

void LinkList::OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) {
    if (!IsGone(eType)) return;

    LinkEffect* lost = FindEffect([pAble](const LinkEffect& effect, const LinkNode*) { return effect.able == pAble; });
    // Otherwise a later Release would recycle an instance that is already gone.
    if (lost) lost->able = nullptr;
}

}
