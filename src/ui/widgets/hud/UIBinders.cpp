/*
 * Moves UI elements onto other objects. UIBinderTransform picks its target in OnEnable, queues
 * itself for the canvas pass in LateUpdate and is placed in Rebuild; Bind3DTo2D copies a world
 * position in Update, without projecting it.
 */
#include "ui/widgets/hud/UIBinders.h"

#include "engine/render/Renderer.h"
#include "framework/instance/DyncmicTransformCollects.h"
#include "ui/UIKits.h"

namespace morvane {

REGISTER(UIBinderTransform)
REGISTER(Bind3DTo2D)

Transform* UIBinderTransform::BinderTran() const {
    const auto* skin = m_pBinder ? m_pBinder->Owner().Get<SkinnedMeshRenderer>() : nullptr;
    return skin ? skin->rootBone.Get() : nullptr;
}

void UIBinderTransform::Awake() {
    // A target set by code before waking wins over the authored one. OnPooled clears it, so a
    // reused object gets the authored one again.
    if (!binderTrans) binderTrans = m_pAuthored.Get();
}

void UIBinderTransform::OnEnable() {
    m_pBinder = binderName.empty() ? binderTrans.Get() : DyncmicTransformCollects::FindTransformByName(binderName);
}

void UIBinderTransform::Rebuild(CanvasPhase phase) {
    if (phase != CanvasPhase::PostLayout || !m_pBinder || !isUpdate) return;
    if (m_pBinder->Is<UIRect>()) return GetTransform().SetPosition(m_pBinder->Position());

    const Transform* bone = BinderTran();
    Vector3 point;
    if (UIKits::WorldPosToUIPos(bone ? bone->Position() : m_pBinder->Position(), false, point))
        GetTransform().SetPosition(point);
}

void Bind3DTo2D::Awake() {
    if (!MovingObj) MovingObj = m_pAuthored.Get();
}

void Bind3DTo2D::Update() {
    if (MovingObj && FollowingObj) FollowingObj->SetPosition(MovingObj->Position() + Offset);
}

}
