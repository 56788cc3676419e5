#pragma once

#include "framework/instance/AInstanceAble.h"
#include "framework/module/AModule.h"
#include "framework/module/FrameworkListeners.h"

namespace morvane {

class AWorldNode;
class InstanceOperiaon;

// Implemented by link effects that follow their two ends. A slot may be null.
struct IChainLightning {
    virtual void SetStart(const Vector3& position, Transform* slot) = 0;
    virtual void SetEnd(const Vector3& position, Transform* slot) = 0;
};

// Stretches effects, such as beams and tethers, between pairs of world nodes. A link ends when either node dies, when
// its time is up, or when the nodes come close enough. It changes no game state.
class LineLinkManager : public AModule, public IUpdate, public IInstanceAbleCallback {
    TYPE(LineLinkManager, AModule)
public:
    void Awake() override {}
    void OnDestroy() override;
    void Update(float fFrame) override;

    // Does nothing if this start and end have a link already. `breakTime` counts from the arrival of the effect; 0 or
    // less is unlimited.
    void AddLink(AWorldNode* pStart, AWorldNode* pEnd, const std::string& strLinkEffect,
        const std::string& strStartSlot, const std::string& strEndSlot, float breakDist, float breakTime);

    void OnSpawnLinkSign(InstanceOperiaon& request);
    void OnSpawnLinkEffect(InstanceOperiaon& request);

private:
    struct LinkData {
        Ref<AWorldNode> pStart, pEnd;
        std::string startSlot, endSlot;
        float breakDistance = 0; // squared
        double breakTime = 0;    // the seconds that are left to it
        Ref<InstanceOperiaon> request = nullptr;
        Ref<AInstanceAble> linkEffect = nullptr;

        bool isValid() const;
        bool IsOver() const;
        void Follow() const;
        void Destroy() const;
    };

    std::vector<LinkData>::iterator FindPending(const InstanceOperiaon& request);
    void OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) override;

    std::vector<LinkData> m_vPendingLinks;
    std::vector<LinkData> m_vLinks; // in the order their effects arrived
};

}
