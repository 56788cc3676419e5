#pragma once

#include "actor/BuffKinds.h"
#include "core/SortUtility.h"
#include "framework/instance/InstanceOperiaon.h"

namespace morvane {

class AWorldNode;

// An effect of a link: first the request for it, then the instance.
struct LinkEffect {
    Ref<InstanceOperiaon> request;
    Ref<AInstanceAble> able;

    void Release(); // cancels the request, or recycles the instance
    // Stretches a line effect between the same slot of two nodes.
    void Join(const AWorldNode& start, const AWorldNode& end, std::string_view slot) const;
    void Mark(const AWorldNode& node, std::string_view slot) const; // puts a marker at the slot, or else at the node
};

// One node of a link, with its effects.
struct LinkNode {
    Ref<AWorldNode> pNode;
    LinkEffect pLinkEffect, pStandEffect;                     // its line and its marker
    EBuffEffectBit validCheckBuffBit = EBuffEffectBit::Count; // it stays linked only with this effect; Count: none
    float linkerSole = 0;                                     // its place in a ring

    bool IsValid() const;
    void Destroy();
    Vector3 GetPosition() const;
    int CompareTo(int /*type*/, const LinkNode& other) const {
        return SortUtility::Order(linkerSole, other.linkerSole);
    }
};

// What both kinds of links have in common: the list of nodes, and effects that arrive late and may end by themselves.
// An effect finds its node through its request, so the list may be sorted and shortened in the meantime.
class LinkList : public IUserData, public IInstanceAbleCallback {
    TYPE(LinkList, IUserData)
public:
    const std::vector<LinkNode>& GetLinkers() const { return m_vLinkers; }
    bool IsContain(const AWorldNode* pNode) const { return IndexOf(pNode) < m_vLinkers.size(); }

protected:
    virtual bool WantsEffects() const = 0;

    size_t IndexOf(const AWorldNode* pNode) const; // the size of the list if it is missing
    void Spawn(LinkEffect& effect, const std::string& file);
    void RemoveAt(size_t index);
    void RemoveInvalid();
    void RemoveAll();

    std::vector<LinkNode> m_vLinkers;
    LinkEffect m_pStandEffect; // the marker of an owner that is not in the list

private:
    template<class Test> LinkEffect* FindEffect(Test test);
    LinkEffect* FindRequest(const InstanceOperiaon& request);
    void OnSpawnLinkSign(InstanceOperiaon& request);
    void OnSpawnLinkEffect(InstanceOperiaon& request);
    void OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) override;
};

}
