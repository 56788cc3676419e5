#include "render/effects/materials/PropertyBehaviors.h"

#include "engine/scene/Clock.h"
#include "engine/scene/SceneObject.h"
#include "framework/instance/MaterailBlockUtil.h"

namespace morvane {

REGISTER(PropertyBehavior)
REGISTER(PropertyColorBehavior)
REGISTER(PropertyFloatBehavior)
REGISTER(PropertyVector4Behavior)
REGISTER(PropertyMaterialBehavior)

void PropertyBehavior::Reset(float fPlayTime) {
    m_nLoopCnt = 0;
    m_bForward = true;
    m_fRunning = fPlayTime;
    m_fDuration = curve.Length();
    m_nPropertyNameID = MaterailBlockUtil::BuildPropertyID(strPropertyName);

    const std::vector<Renderer*> renderers = Owner().GetAllInChildren<Renderer>();
    m_pRenders.assign(renderers.begin(), renderers.end());
}

void PropertyBehavior::Update() {
    if (autoAwake) DoUpdate(theClock.deltaTime);
}

void PropertyBehavior::DoUpdate(float fFrameTime) {
    if (!(m_fDuration > 0) || m_nPropertyNameID == 0) return;
    if (loopCount >= 0 && m_nLoopCnt > loopCount) return;

    m_fRunning += m_bForward ? fFrameTime : -fFrameTime;
    DoExcude(curve.Evaluate(m_fRunning));
    if (m_bForward ? m_fRunning < m_fDuration : m_fRunning > 0) return;

    if (loopType == ABaseProperty::ELoopType::Pingpong) m_bForward = !m_bForward;
    m_fRunning = m_bForward ? 0 : m_fDuration;
    if (m_bForward && loopCount >= 1) ++m_nLoopCnt;
}

// ---- The kinds

template<class T> void PropertyBehavior::Write(const T& start, const T& end, float factor) {
    if (!bUseBlock && materialShare) m_Borrowed.Borrow(m_pRenders, m_nPropertyNameID, materialIndex);
    PropertySetter<T>()(
        m_pRenders, strPropertyName, start * (1 - factor) + end * factor, bUseBlock, materialShare, materialIndex);
}

void PropertyColorBehavior::DoExcude(float fFactor) { Write(start, end, fFactor); }
void PropertyFloatBehavior::DoExcude(float fFactor) { Write(start, end, fFactor); }
void PropertyVector4Behavior::DoExcude(float fFactor) { Write(start, end, fFactor); }

void PropertyMaterialBehavior::Reset(float fPlayTime) {
    PropertyBehavior::Reset(fPlayTime);
    if (strPropertyName.empty()) m_nPropertyNameID = -1; // so that DoUpdate runs

    for (const Ref<Renderer>& renderer : m_pRenders) {
        if (strPropertyName.empty()) renderer->SetSharedMaterial(start.Get());
        else renderer->SetSharedMaterials({start, end});
    }
}

void PropertyMaterialBehavior::DoExcude(float fFactor) {
    if (!end) return;
    if (m_nPropertyNameID > 0) {
        m_Borrowed.Borrow(*end, m_nPropertyNameID);
        return end->Set(m_nPropertyNameID, fFactor);
    }
    if (!start) return;

    for (const Ref<Renderer>& renderer : m_pRenders)
        if (Material* own = renderer ? renderer->OwnMaterial() : nullptr) own->Lerp(*start, *end, fFactor);
}

}
