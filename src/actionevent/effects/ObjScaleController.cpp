/*
 * Multiplies the scale of nodes by a factor read from a curve at the elapsed run time. Each step
 * starts from the node's own scale, not from the last result, so factors do not compound. A scaler
 * leaves the list when its node is gone or its time is up.
 */
#include "actionevent/effects/ObjScaleController.h"

#include "core/BaseUtil.h"
#include "framework/module/AFrameworkBase.h"
#include "world/AWorldNode.h"

namespace morvane {

REGISTER(ObjScaleController)

void ObjScaleController::Add(AWorldNode* pNode, const SharedCurve& curve, bool bUseEnd) {
    const float seconds = BaseUtil::GetCurveMaxTime(curve.get());
    if (!pNode || !m_pFramework || !(seconds > 0)) return;
    if (std::ranges::any_of(m_vScalers, [=](const Scaler& scaler) { return scaler.pNode.Get() == pNode; })) return;

    const int64_t duration = ToInteger<int32_t>(seconds * 1000);
    const FVector3 scale = pNode->GetScale();
    m_vScalers.push_back({pNode, curve, bUseEnd, m_pFramework->GetRunTime(), duration, scale, scale});
}

// A scale that has changed since the last step is the node's own one now.
void ObjScaleController::Scaler::TakeOwnScale() {
    // With an own scale of 1 and 0.5 shown last, finding 2 means other code has set it, so 2
    // becomes the own scale.
    if (pNode->GetScale() != shownScale) backupScale = pNode->GetScale();
}

void ObjScaleController::Scaler::End() {
    if (!pNode || bUseEnd) return;

    TakeOwnScale();
    pNode->SetScale(FVector3::zero); // a node ignores changes below 0.01, which would add up
    pNode->SetScale(backupScale);
}

void ObjScaleController::Update(float) {
    if (m_vScalers.empty()) return;

    const int64_t now = m_pFramework->GetRunTime();
    std::erase_if(m_vScalers, [now](Scaler& scaler) {
        if (!scaler.pNode || scaler.pNode->IsDestroy()) return true;

        // Capped so that the last step reads the curve exactly at its end: at 1510 of 1500
        // milliseconds it evaluates 1.5 seconds.
        const int64_t elapsed = std::min(now - scaler.time, scaler.duration);
        const float factor = scaler.curve->Evaluate(static_cast<float>(elapsed) * 0.001f);
        scaler.TakeOwnScale();
        scaler.pNode->SetScale(static_cast<Vector3>(scaler.backupScale) * factor);
        // Read back because the node may have ignored a tiny change; the requested value would
        // then look like a change from outside.
        scaler.shownScale = scaler.pNode->GetScale();
        if (elapsed < scaler.duration) return false;

        scaler.End();
        return true;
    });
}

void ObjScaleController::Clear() {
    for (Scaler& scaler : m_vScalers) scaler.End();
    m_vScalers.clear();
}

}
