#pragma once

#include "actionevent/BaseEventParameter.h"
#include "actionstate/StateFrame.h"

namespace engine {
class Transform;
}

namespace morvane {

class ActionState;
class AInstanceAble;

// A breakable part of an actor's model, as the presentation offers it.
struct IBaseBodyPart {
    virtual const std::string& GetName() const = 0;
    virtual uint32_t GetBodyID() const = 0;
    virtual uint32_t GetFrameID() const = 0;

    virtual void Reset(bool bAimClear) = 0;
    virtual void Brocken() = 0;
    virtual void OnHit() = 0;

    virtual Vector3 GetPosition() const = 0;
    virtual Vector3 GetEulerAngle() const = 0;
    virtual void SetCentroid(Transform* centroid) = 0;
    virtual Transform* GetTransform() const = 0;

    virtual AInstanceAble* GetAmiPoint() const = 0;
    virtual void UpdateAmiPoint(const std::string& strFile) = 0;

    virtual void ApplayEffect(const std::string& propertyName, float fDuration, const SharedCurve& R,
        const SharedCurve& G, const SharedCurve& B, const SharedCurve& A) = 0;
    virtual void ApplayRimEffect(const std::string& propertyName, float fDuration, const SharedCurve& Rim) = 0;
    virtual void SetPropertyColor(const std::string& propertyName, const Color& color) = 0;
    virtual void SetPropertyFloat(const std::string& propertyName, float fValue) = 0;

protected:
    ~IBaseBodyPart() = default;
};

// The same part as the action graph sees it, bound to one of its state frames. Implemented by an Object.
struct IBodyPart : IBaseBodyPart {
    virtual EBodyPartState GetState() const = 0;
    virtual void SetStateFrame(const StateFrame* pFrame) = 0;
    virtual const StateFrame* GetStateFrame() const = 0;

    virtual void OnActionStateBegin(ActionState* pState) = 0;
    virtual void OnActionStateEnd(ActionState* pState) = 0;

protected:
    ~IBodyPart() = default;
};

// A model that has body parts; AActionGraphBinder implements it.
struct IBodyPartBinder {
    virtual int GetBodyPartsCount() const = 0;
    virtual IBodyPart* GetBodyParts(int index) const = 0; // may return null

protected:
    ~IBodyPartBinder() = default;
};

}
