/*
 * Evaluates a spawn path at a given time and converts it to and from bytes. Evaluate does the real
 * work, and GetLastFrame is the same call with an infinite time.
 */
#include "actionevent/SpawnSplineData.h"

#include "actionevent/KeyStretch.h"
#include "actionevent/RecordBytes.h"
#include "core/BaseUtil.h"

namespace morvane {

bool SpawnSplineData::Evaluate(float fTime, Vector3& retPos, Vector3& retEuler, Vector3& retScale) const {
    if (Frames.empty()) return false;

    auto stretch = FindStretch(Frames, fTime);
    const KeyFrame &from = Frames[stretch.from], &to = Frames[stretch.to];
    retPos = from.position;
    retEuler = from.eulerAngle;
    retScale = from.scale;
    if (stretch.from == stretch.to) return true;

    float t = stretch.fraction;
    // Tangents are offsets, so they are added to their own frame's position. On one axis, 0 with
    // an outTan of 2 and 10 with an inTan of -3 give the control points 0, 2, 7 and 10, and 4.625
    // halfway.
    retPos = BaseUtil::Bezier4(t, from.position, from.position + from.outTan, to.position + to.inTan, to.position);
    retEuler = Slerp(from.eulerAngle, to.eulerAngle, t);
    retScale = Slerp(from.scale, to.scale, t);
    return true;
}

bool SpawnSplineData::GetLastFrame(Vector3& retPos, Vector3& retEuler, Vector3& retScale) const {
    return Evaluate(INFINITY, retPos, retEuler, retScale);
}

float SpawnSplineData::GetDuration() const { return LatestTime(Frames); }

void SpawnSplineData::Copy(const SpawnSplineData& oth) {
    // The frames are set aside because the assignment overwrites every field. The curve and
    // actions always come from `oth`.
    std::vector<KeyFrame> own = std::move(Frames);
    *this = oth;
    if (Frames.empty()) Frames = std::move(own);
}

bool SpawnSplineData::Read(BinaryUtil& reader) {
    std::vector<KeyFrame> frames;
    ReadBytes(reader, RecordForm::Event, frames);
    // Write stops after an empty list as well, so no curve or strings follow to be read.
    if (frames.empty()) return false;

    Frames = std::move(frames);
    speedCurve = reader.ToCurve();
    for (std::string* action : {&startAction, &loopAction, &endAction}) *action = reader.ToString();
    return true;
}

void SpawnSplineData::Write(BinaryUtil& writer) const {
    WriteBytes(writer, Frames);
    if (Frames.empty()) return;

    writer.WriteCurve(speedCurve.get());
    for (auto* action : {&startAction, &loopAction, &endAction}) writer.WriteString(*action);
}

}
