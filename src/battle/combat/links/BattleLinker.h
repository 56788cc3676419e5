#pragma once

#include "battle/combat/links/LinkNode.h"
#include "battle/rules/ABattleLogic.h"
#include "engine/base/Pool.h"

namespace morvane {

class BattleDamager;

// The battle logic that keeps the shared links: groups of nodes that split every hit on one of them evenly, and are
// drawn as a ring.
class BattleLinker : public ABattleLogic {
    TYPE(BattleLinker, ABattleLogic)
public:
    // One shared link. It lasts while its master lives and one more node does.
    class Linker : public LinkList {
        TYPE(Linker, LinkList)
    public:
        FFloat fDuration;                  // seconds left
        std::string strSlot, strStandSlot; // where the lines and the markers sit
        Ref<AWorldNode> pMaster;

        bool IsValid() const;
        bool IsMaster(const AWorldNode* pNode) const { return !m_vLinkers.empty() && pMaster.Get() == pNode; }
        void Remove(AWorldNode* pNode);
        void Destroy() override;

    private:
        friend class BattleLinker;
        bool WantsEffects() const override { return IsValid(); }
        void BuildPloygon();
        void Draw();
    };

    ~BattleLinker() override;

    // The first node is the master, and gives up the link that it had. Needs two nodes and a duration.
    void AddLinker(const std::vector<AWorldNode*>& vLinks, FFloat fDuration, const std::string& linkEffect,
        const std::string& standEffect, const std::string& linkEffectSlot, const std::string& standEffectSlot);
    bool HasLinkerByMaster(const AWorldNode* pMaster) const { return FindByMaster(pMaster); }
    void ClearLinkerByMaster(const AWorldNode* pMaster);

    // Deals the other nodes their shares of a hit, and returns the target's. Each link that holds the target divides
    // the value again. Once the battle has had a link, no share is below 1.
    int DoDamageShareLinker(Actor* pAttacker, Actor* pTarget, int nValue);

    void OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData& userVariable) override;

protected:
    void OnAwake() override;
    void OnExit() override { Clear(); }
    void InnerUpdate(FFloat fFrameTime) override;

private:
    struct Share {
        Ref<AWorldNode> node;
        FFloat value;
    };

    Linker* FindByMaster(const AWorldNode* pMaster) const;
    template<class Visit> void ForEachLinker(Visit visit);
    FFloat Divide(const Actor* target, FFloat value);
    void Free(Linker& linker);
    void Clear();

    std::vector<Ref<Linker>> m_vLinkers; // owned; oldest first
    Pool<Linker> m_pPools{4};
    bool m_bHasLinked = false;
    std::vector<Share> m_vShareTemp;
    Ref<BattleDamager> m_pDamager;
};

}
