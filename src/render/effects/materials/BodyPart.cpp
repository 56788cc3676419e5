#include "render/effects/materials/BodyPart.h"

#include "actionstate/ActionState.h"
#include "engine/render/Renderer.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "framework/instance/MaterailBlockUtil.h"
#include "render/camera/CameraKit.h"

namespace morvane {

REGISTER(BodyPart)

void BodyPart::Awake() {
    for (Renderer* renderer : Owner().GetAllInChildren<Renderer>())
        if (renderer->Is<MeshRenderer>() || renderer->Is<SkinnedMeshRenderer>()) m_pRenders.emplace_back(renderer);
}

void BodyPart::Update() {
    if (m_bBrokened || !m_pAimParticle) return;
    m_pAimParticle->SetPosition(GetPosition());
    m_pAimParticle->SetEulerAngle(CameraKit::MainCameraEulerAngle());
}

void BodyPart::OnDestroy() {
    RemoveAim(1);
    ClearBlocks();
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
    ClearBlocks();
}

void BodyPart::Brocken() {
    RemoveAim(1);
    if (std::exchange(m_bBrokened, true)) return;

    if (listenActionHide() == 0) Hide();
    ClearBlocks();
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

// The setters below write the block of the whole renderer, which ClearBlock leaves alone.
void BodyPart::ClearBlocks() {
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
