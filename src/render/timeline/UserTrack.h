#pragma once

#include "engine/timeline/TimelineTrack.h"
#include "framework/instance/AInstanceAble.h"
#include "framework/instance/FollowedTransform.h"
#include "render/timeline/IUserTrackAsset.h"

namespace morvane {

class InstanceOperiaon;

// What the actor track and the event track share.
class UserTrack : public TimelineTrack, public IUserTrackAsset {
    TYPE(UserTrack, TimelineTrack)
public:
    void SetUserPointer(IUserData* pPointer) override { m_pUserPointer = pPointer; }
    IUserData* GetUserPointer() const override { return m_pUserPointer.Get(); }
    Director* GetDirector() const override { return m_Director.Get(); }
    void SetBinder(Transform* pBinder) override;
    Transform* GetBinder() const override { return m_pBinder.Get(); }
    Animator* GetAnimator() const override { return m_pAnimator.Get(); }

protected:
    void ReadBinding(const Director* director);

    Ref<Director> m_Director;

private:
    Ref<IUserData> m_pUserPointer;
    Ref<Transform> m_pBinder;
    Ref<Animator> m_pAnimator;
};

// A clip's behaviour that keeps the instances that were spawned for it at their slots, and recycles them when the
// clip starts again or the run ends:
//
//     request->OnSign = {behaviour, &FollowingBehaviour::OnSpawnSign};
//     request->OnCallback = {behaviour, &FollowingBehaviour::OnSpawnBehaviour};
class FollowingBehaviour : public ClipBehaviour, public IInstanceAbleCallback {
    TYPE(FollowingBehaviour, ClipBehaviour)
public:
    struct UpdateAble {
        Ref<AInstanceAble> pAble;
        FollowedTransform pSlot;
        Vector3 offset, euler;
    };

    void SetBinder(Transform* pBinder) { m_pBinder = pBinder; } // the default slot
    void Destroy() override;                                    // recycles the instances

    void OnSpawnSign(InstanceOperiaon& pCb) const;
    // The request's user data: a position offset and an Euler offset (both Variable3), and optionally the name of a
    // slot in DyncmicTransformCollects (VariableString).
    void OnSpawnBehaviour(InstanceOperiaon& pCb);
    void Keep(AInstanceAble& able); // holds it where it is, instead of at a slot

    void OnCreate() override { Destroy(); }
    void OnGraphStart() override { Destroy(); }
    void OnPlay() override;
    void OnGraphStop() override { Destroy(); }
    void OnDestroy() override { Destroy(); }
    void OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) override;

protected:
    void PlaceInstances() const;

    Ref<Transform> m_pBinder;
    std::vector<UpdateAble> m_vUpdateLists;

private:
    bool m_bDestroyed = false;
};

}
