/*
 * Holds a path in fixed point and evaluates it by time. SetFrames replaces the path, turning each
 * frame through AddFrames and then sorting by time, since AddFrames only appends. Evaluate blends
 * the two frames around the time and can drop the path once it is over.
 */
#include "actionevent/SplineTracker.h"

#include "actionevent/KeyStretch.h"
#include "core/BaseUtil.h"
#include "world/AWorldNode.h"

namespace morvane {

SplineTracker::FKeyFrame::FKeyFrame(const KeyFrame& frame)
    : time(frame.time), position(frame.position), eulerAngle(frame.eulerAngle), inTan(frame.inTan),
      outTan(frame.outTan) {}

SplineTracker::FKeyFrame::operator KeyFrame() const {
    auto toFloat = [](const FVector3& vector) { return static_cast<Vector3>(vector); };
    return {time.ToFloat(), toFloat(position), toFloat(eulerAngle), toFloat(inTan), toFloat(outTan)};
}

void SplineTracker::AddFrames(const FKeyFrame& frame, const AWorldNode* pTrigger) {
    FKeyFrame& own = m_vFrames.emplace_back(frame);
    if (!pTrigger) return;

    FQuaternion rotation = FQuaternion::Euler(pTrigger->GetEulerAngle());
    // Turns about the origin by the trigger's rotation alone; the trigger's position is not added.
    auto turned = [&](const FVector3& point) { return BaseUtil::FRoateAround({}, point, rotation); };
    own.position = turned(frame.position);
    // The tangent's end point is turned and made relative again. With a half turn about Y,
    // position (0, 0, 2) and tangent (1, 0, 0) become (0, 0, -2) and (-1, 0, 0). A zero tangent is
    // skipped and stays exactly zero.
    if (frame.outTan.sqrMagnitude() > 0) own.outTan = turned(frame.position + frame.outTan) - own.position;
    if (frame.inTan.sqrMagnitude() > 0) { // this tangent is computed in floats
        Vector3 end = static_cast<Vector3>(turned(frame.position + frame.inTan));
        own.inTan = end - own.position;
    }
}

bool SplineTracker::SetFrames(const std::vector<KeyFrame>& frames, const AWorldNode* pTrigger) {
    if (frames.size() < 2) return false;

    Clear();
    for (const KeyFrame& frame : frames) AddFrames(frame, pTrigger);
    SortUtility::QuickSortUp(m_vFrames, 0);
    return true;
}

float SplineTracker::GetMaxTime() const { return LatestTime(m_vFrames).ToFloat(); }

void SplineTracker::Offset(const FVector3& offset) {
    // Tangents are relative to the position and so move along.
    for (FKeyFrame& frame : m_vFrames) frame.position += offset;
}

bool SplineTracker::Evaluate(FFloat fTime, FVector3& retPos, FVector3& retEuler, bool bAutoClear) {
    if (m_vFrames.empty()) return false;

    auto stretch = FindStretch(m_vFrames, fTime);
    const FKeyFrame &from = m_vFrames[stretch.from], &to = m_vFrames[stretch.to];
    retPos = from.position;
    retEuler = from.eulerAngle;
    if (stretch.from != stretch.to) {
        Vector3 afterFrom = static_cast<Vector3>(from.position + from.outTan);
        Vector3 beforeTo = static_cast<Vector3>(to.position + to.inTan);
        retPos = BaseUtil::FBezier4(stretch.fraction, from.position, afterFrom, beforeTo, to.position);
        // Angles blend as plain numbers: from 350 to 10 the path passes 180, while 350 to 370
        // takes the short way.
        retEuler = FVector3::Lerp(from.eulerAngle, to.eulerAngle, stretch.fraction);
    }

    // Clearing comes last because `from` and `to` refer into the list. This call still returns
    // true with the final pose, and the next one returns false.
    if (stretch.isOver && bAutoClear) Clear();
    return true;
}

}
