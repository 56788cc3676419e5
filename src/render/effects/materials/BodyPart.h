#pragma once

#include "actionstate/IBodyPart.h"
#include "framework/instance/InstanceOperiaon.h"

namespace morvane {

class BasePropertyLerp;
class ColorPropertyLerp;
class FloatPropertyLerp;

// A breakable piece of a model, such as a shield or an arm. It flashes, shows an aim marker, and hides its object when
// it breaks: at once, or when the action that its state frame names has ended. The battle keeps its hit points.
class BodyPart : public Component, public IBodyPart, public IInstanceAbleCallback {
    TYPE(BodyPart, Component)
public:
    bool brokened() const { return m_bBrokened; }
    uint32_t bodyID() const { return m_pStateFrame ? m_pStateFrame->bodyPartID : StateFrame::None; }
    uint32_t frameID() const { return m_pStateFrame ? m_pStateFrame->id : StateFrame::None; }
    EBodyPartState bodyPartState() const {
        return m_pStateFrame ? m_pStateFrame->bodyPartState : EBodyPartState::Disable;
    }
    uint32_t listenActionHide() const { return m_pStateFrame ? m_pStateFrame->listenActionHide : 0; }

    const std::string& GetName() const override { return Name(); }
    uint32_t GetBodyID() const override { return bodyID(); }
    uint32_t GetFrameID() const override { return frameID(); }
    EBodyPartState GetState() const override { return bodyPartState(); }
    void SetStateFrame(const StateFrame* stateFrame) override;
    const StateFrame* GetStateFrame() const override { return m_pStateFrame; }

    void Reset(bool bAimClear) override; // whole and visible again
    bool IsChanged() const;              // broken, flashing, or with an aim marker that is shown or loading
    void Brocken() override;
    void OnHit() override {}
    void OnActionStateBegin(ActionState*) override {}
    void OnActionStateEnd(ActionState* state) override;

    // Of the centroid if one is set, else of the part's own object.
    Transform* GetTransform() const override;
    Vector3 GetPosition() const override { return GetTransform()->Position(); }
    Vector3 GetEulerAngle() const override { return GetTransform()->EulerAngles(); }
    void SetCentroid(Transform* centroid) override { m_pCentroid = centroid; }

    AInstanceAble* GetAmiPoint() const override { return m_pAimParticle.Get(); }
    void UpdateAmiPoint(const std::string& strFile) override; // an empty name removes the marker

    // Animate a property of its meshes. The last value stays until the part breaks or is reset.
    void ApplayEffect(const std::string& propertyName, float fDuration, const SharedCurve& R, const SharedCurve& G,
        const SharedCurve& B, const SharedCurve& A) override;
    void ApplayRimEffect(const std::string& propertyName, float fDuration, const SharedCurve& Rim) override;
    void SetPropertyColor(const std::string& propertyName, const Color& color) override;
    void SetPropertyFloat(const std::string& propertyName, float fValue) override;

    void Awake() override;
    void Update() override;
    void OnDestroy() override;

private:
    void OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) override;
    void OnAimSpawned(InstanceOperiaon& request);
    void RemoveAim(int recyleMax);
    void Hide();
    void Arm(BasePropertyLerp& lerp, const std::string& propertyName, float fDuration);
    void ClearEffects();

    bool m_bChecked = false; // hidden after breaking
    bool m_bBrokened = false;
    const StateFrame* m_pStateFrame = nullptr;
    Ref<Transform> m_pCentroid;
    Ref<AInstanceAble> m_pAimParticle;
    Ref<InstanceOperiaon> m_pAimRequest;
    std::vector<Ref<Renderer>> m_pRenders;
    ColorPropertyLerp* m_ColorLerp = nullptr; // both are owned
    FloatPropertyLerp* m_RimLerp = nullptr;
};

}
