#pragma once

#include "actor/Actor.h"

namespace morvane {

// An actor that another one has called into the battle. Create it, and then call SetFollow.
class ASummon : public Actor {
    TYPE(ASummon, Actor)
public:
    static constexpr int NoSlot = -1;

    // Joins the side of the master `pNode`, which may be null, and begins to act. With `bFollowed`, `offset` is
    // relative to the master; otherwise it is a position. Its level is the master's plus `externLevel`; the change of
    // level releases its skills, so the game's UpdateActorAttr has to add them. The master gets the slot
    // `summonFormatIndex` back when the summon dies or leaves.
    void SetFollow(Actor* pNode, bool bFollowed, const Vector3& offset, const Vector3& eulerOffset, int externLevel,
        int summonFormatIndex);
    Actor* GetFollow() const { return m_pFollow.Get(); }
    void SetLifeTime(float lifeTime) { m_fLifeTime = lifeTime; } // seconds; 0 or less: no limit

protected:
    virtual void OnInheritFollowAttr(Actor* pFollow) = 0; // its own attributes have just been computed
    void InnerCreated() override;
    void InnerUpdate(FFloat fTime) override;
    void OnFlagDirty(EWorldNodeFlag flag, bool bUsed) override;

    bool m_bFollowed = true;
    Vector3 m_FollowOffset, m_FollowEulerOffset;

private:
    void JoinBattle();
    void TakePlace();

    Ref<Actor> m_pFollow;
    int m_nSummonFormatIndex = NoSlot;
    float m_fLifeTime = 0;
};

}
