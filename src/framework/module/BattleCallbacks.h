#pragma once

#include "core/UserData.h"

namespace morvane {

class Actor;
class ActionState;
class AProjectile;
class AWorldNode;
class BufferState;
class DropItem;
class GlobalBufferState;
class Skill;
struct ActorAttackData;
enum class EActorType;
enum class EWorldNodeStatus;

// The notifications that battle modules send to the framework and to the objects registered with it.

struct IWorldNodeCallback {
    virtual void OnWorldNodeStatus(AWorldNode* pNode, EWorldNodeStatus status, const UserData& userVariable) = 0;
};
struct IWorldMallolCallback {
    virtual AWorldNode* OnExcudeWorldNodeMalloc(EActorType type) = 0; // creates the game's node class for the type
};

struct ProjectileManagerCB {
    virtual void OnLaunchProjectile(AProjectile* pProjectile) = 0;
    virtual void OnProjectileHit(
        AProjectile* pProjectile, const ActorAttackData& hitedActor, bool bHitScene, bool bExplode) = 0;
    virtual void OnStopProjectile(AProjectile* pProjectile) = 0;
    virtual void OnDelayStopProjectile(AProjectile* pProjectile) = 0;
    virtual void OnProjectileUpdate(AProjectile* pProjectile) = 0;
};

struct IDropItemManagerCB {
    virtual void OnCreateDropItem(DropItem* pDrop) = 0;
    virtual void OnReadyToPick(DropItem* pDrop) = 0;
    virtual void OnPickedDrop(DropItem* pDrop) = 0;
};

struct ISkillCallback {
    virtual void OnSkillActionState(Actor* pActor, Skill* skill, ActionState* state, bool bBegin) = 0;
    virtual void OnSkillInterruptState(Actor* pActor, Skill* skill, ActionState* pState, bool bBegin) = 0;
    virtual void OnSkillAddAndRemove(Actor* pActor, Skill* skill, bool bAdd) = 0;
};

struct IElementCallback {}; // a marker without notifications

struct IBuffCallback {
    virtual bool OnCheckAddBuff(Actor* pActor, int buff) = 0; // return false to reject the buff
    virtual void OnBeginBuff(Actor* pActor, BufferState* buff) = 0;
    virtual void OnEndBuff(Actor* pActor, BufferState* buff) = 0;
};

// `buffState` is null when the global buff as a whole begins or ends.
struct IGlobalBuffCallback {
    virtual void OnGlobalBuffBegin(GlobalBufferState* buff, BufferState* buffState) = 0;
    virtual void OnGlobalBuffTick(GlobalBufferState* buff, BufferState* buffState) = 0;
    virtual void OnGlobalBuffEnd(GlobalBufferState* buff, BufferState* buffState) = 0;
};

}
