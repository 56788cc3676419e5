#pragma once

#include "engine/base/Event.h"
#include "engine/base/Type.h"
#include "world/SvrSyncData.h"

#include <vector>

namespace morvane {

class AWorldNode;

struct IServerSyncCallback {
    // Returning false removes the listener. `bIn` tells an incoming record from an outgoing one.
    virtual bool OnServerSyncCallback(AWorldNode* pNode, SvrSyncData syncData, bool bIn) = 0;
};

// The bridge between a world node and the game's network layer. With the node's SvrSyncOut flag, it passes what happens
// to the node to its listeners; with SvrSyncIn, it walks the node along the queued points. The game derives from it,
// owns it, fills the queue and attaches it with AWorldNode::SetServerSync.
class AServerSync : public Object {
    TYPE(AServerSync, Object)
public:
    void Awake(AWorldNode* pNode);
    void Destroy() override; // detaches it; it can be attached again
    void Update(FFloat frameTime);

    void OutSyncData(SvrSyncData syncData);
    void DoCallback(SvrSyncData syncData, bool bIn);

    AWorldNode* GetNode() const { return m_pNode.Get(); }

protected:
    AServerSync() = default;

    virtual void OnAwake(AWorldNode* /*node*/) {}
    virtual void OnInnerOutSyncData(SvrSyncData /*syncData*/) {}
    virtual void OnUpdate(FFloat /*fFrameTime*/) {}
    virtual void OnDestroy() {}

    uint32_t m_nSyncFlags = 0; // for the game's own use
    FFloat m_fSyncSpeed = 1;   // factor on the node's run speed
    bool m_bDisableSync = false;
    Ref<AWorldNode> m_pNode;
    FVector3 m_vFinalEulerangle;        // applied when the queue runs empty
    std::vector<FVector3> m_vRunPoints; // oldest first
    Listeners<IServerSyncCallback> m_vCallback;

private:
    void StartSegment(AWorldNode& node);
    void RunSegment(AWorldNode& node, FFloat frameTime);
    void EndSegment(AWorldNode& node);
    void StopRunning();

    FFloat m_fRunPointDuration; // time spent on the segment
    FFloat m_fRunPointTime;     // its planned time; 0 while there is none
    FVector3 m_FromPosition, m_ToPosition;
    bool m_bRunning = false; // it has made an actor run
};

}
