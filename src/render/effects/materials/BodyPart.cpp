#include "render/effects/materials/BodyPart.h"

#include "actionstate/ActionState.h"
#include "engine/render/Renderer.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/MaterailBlockUtil.h"
#include "render/camera/CameraKit.h"
#include "render/effects/materials/PropertyLerps.h"

namespace morvane {

REGISTER(BodyPart)

void BodyPart::Awake() {
    for (Renderer* renderer : Owner().GetAllInChildren<Renderer>())
        if (renderer->Is<MeshRenderer>() || renderer->Is<SkinnedMeshRenderer>()) m_pRenders.emplace_back(renderer);
}

void BodyPart::Update() {
    if (m_bBrokened) return;

    if (m_ColorLerp) m_ColorLerp->Update(theClock.deltaTime);
    if (m_RimLerp) m_RimLerp->Update(theClock.deltaTime);

    if (!m_pAimParticle) return;
    m_pAimParticle->SetPosition(GetPosition());
    m_pAimParticle->SetEulerAngle(CameraKit::MainCameraEulerAngle());
}

void BodyPart::OnDestroy() {
    RemoveAim(1);
    ClearEffects();
    m_pRenders.clear(); // so that no further lerp is taken
}

Transform* BodyPart::GetTransform() const { return m_pCentroid ? m_pCentroid.Get() : &Component::GetTransform(); }

// ---- Breaking

void BodyPart::SetStateFrame(const StateFrame* stateFrame) {
    m_bBrokened = false;
    m_pStateFrame = stateFrame;
}

void BodyPart::Reset(bool bAimClear) {
    m_bChecked = m_bBrokened = false;
    if (bAimClear) RemoveAim(2);
    Owner().SetActive(true);
    ClearEffects();
}

bool BodyPart::IsChanged() const { return m_bBrokened || m_ColorLerp || m_RimLerp || m_pAimParticle || m_pAimRequest; }

void BodyPart::Brocken() {
    RemoveAim(1);
    if (std::exchange(m_bBrokened, true)) return;

    if (listenActionHide() == 0) Hide();
    ClearEffects();
}

void BodyPart::OnActionStateEnd(ActionState* state) {
    if (!m_bBrokened || m_bChecked || !state || !state->GetCore()) return;
    if (state->GetCore()->id == listenActionHide()) Hide();
}

void BodyPart::Hide() {
    m_bChecked = true;
    RemoveAim(1);
    Owner().SetActive(false);
}

// ---- The aim marker

void BodyPart::UpdateAmiPoint(const std::string& strFile) {
    if (strFile.empty()) return RemoveAim(1);

    InstanceOperiaon* request = FileSystemUtil::SpawnInstance(strFile, true);
    InstanceOperiaon::Replace(m_pAimRequest, request);
    if (!request) return;

    request->OnSign = {this, [this](InstanceOperiaon& signing) { signing.SetUsed(!m_bBrokened); }};
    request->OnCallback = {this, &BodyPart::OnAimSpawned};
}

void BodyPart::OnAimSpawned(InstanceOperiaon& request) {
    m_pAimRequest = nullptr;
    RemoveAim(1);
    m_pAimParticle = request.GetAble();
    if (m_pAimParticle) m_pAimParticle->RegisterCallback(this);
}

void BodyPart::RemoveAim(int recyleMax) {
    InstanceOperiaon::Replace(m_pAimRequest, nullptr);
    if (AInstanceAble* marker = std::exchange(m_pAimParticle, nullptr).Get()) marker->RecyleDestroy(recyleMax);
}

void BodyPart::OnInstanceCallback(AInstanceAble* pAble, EInstanceCallbackType eType) {
    if (IsGone(eType) && m_pAimParticle == pAble) m_pAimParticle = nullptr;
}

// ---- Material properties

void BodyPart::Arm(BasePropertyLerp& lerp, const std::string& propertyName, float fDuration) {
    lerp.binderObject(this);
    lerp.renders = m_pRenders;
    lerp.propertyName = propertyName;
    lerp.fLerp = 0;
    lerp.fDuration = fDuration;
}

void BodyPart::ApplayEffect(const std::string& propertyName, float fDuration, const SharedCurve& R,
    const SharedCurve& G, const SharedCurve& B, const SharedCurve& A) {
    if (m_pRenders.empty()) return;

    if (!m_ColorLerp) m_ColorLerp = ColorPropertyLerp::Malloc();
    Arm(*m_ColorLerp, propertyName, fDuration);
    m_ColorLerp->r = R;
    m_ColorLerp->g = G;
    m_ColorLerp->b = B;
    m_ColorLerp->a = A;
}

void BodyPart::ApplayRimEffect(const std::string& propertyName, float fDuration, const SharedCurve& Rim) {
    if (m_pRenders.empty()) return;

    if (!m_RimLerp) m_RimLerp = FloatPropertyLerp::Malloc();
    Arm(*m_RimLerp, propertyName, fDuration);
    m_RimLerp->value = Rim;
}

void BodyPart::ClearEffects() {
    ColorPropertyLerp::Free(std::exchange(m_ColorLerp, nullptr));
    FloatPropertyLerp::Free(std::exchange(m_RimLerp, nullptr));

    // Effects and setters write the block of the whole renderer, which ClearBlock leaves alone.
    MaterailBlockUtil::ClearBlock(m_pRenders);
    for (const Ref<Renderer>& renderer : m_pRenders)
        if (renderer) renderer->SetPropertyBlock({});
}

void BodyPart::SetPropertyColor(const std::string& propertyName, const Color& color) {
    MaterailBlockUtil::SetRendersColor(m_pRenders, propertyName, color);
}

void BodyPart::SetPropertyFloat(const std::string& propertyName, float fValue) {
    MaterailBlockUtil::SetRendersFloat(m_pRenders, propertyName, fValue);
}

}
