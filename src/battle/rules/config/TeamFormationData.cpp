/*
 * Reads the grid, circle and spline settings of the current asset, and evaluates the splines on
 * which a team leaves and enters. Each query checks for the asset first, so a caller gets a
 * neutral value without one.
 */
#include "battle/rules/config/TeamFormationData.h"

#include "core/BaseUtil.h"
#include "engine/base/FindAt.h"

#include <algorithm>

namespace morvane {

REGISTER(TeamFormationData)

const TeamFormationData::CircleConfig* TeamFormationData::GetCircleFormat(int index) {
    return IsValid() ? FindAt(Instance()->circleTeams, index) : nullptr;
}

Vector3 TeamFormationData::GetProjectileSpeedApends(int index) {
    const Vector3* speed = IsValid() ? FindAt(Instance()->StanceProjectileSpeedApends, index) : nullptr;
    return speed ? *speed : Vector3();
}

const TeamFormationData::Grid* TeamFormationData::FindGrid(int index) {
    return IsValid() ? FindAt(Instance()->gridTeams.vGrid, index) : nullptr;
}

Vector3 TeamFormationData::GetOffset(int index) {
    const Grid* grid = FindGrid(index);
    // The shared offset is added only to a place that exists. An index outside the grid gives
    // zero, not the shared offset.
    return grid ? grid->Offset + Instance()->gridTeams.Offset : Vector3();
}

float TeamFormationData::GetScale(int index) {
    const Grid* grid = FindGrid(index);
    return grid ? grid->Scale : 1;
}

int TeamFormationData::GetRow(int index) {
    const Grid* grid = FindGrid(index);
    return grid ? grid->nRow : 0;
}

int TeamFormationData::EvaluateLeave(float fTime, Vector3& outPos) {
    outPos = {};
    return IsValid() ? Evaluate(Instance()->TurnLeaveSplines, fTime, outPos) : 0;
}

int TeamFormationData::EvaluateEnter(float fTime, Vector3& outPos) {
    outPos = {};
    return IsValid() ? Evaluate(Instance()->TurnEnterSplines, fTime, outPos) : 0;
}

int TeamFormationData::Evaluate(const Spline& vFrames, float fTime, Vector3& outPos) {
    outPos = {};
    if (vFrames.empty()) return 0;
    // With a single key, this test or the next one catches every ordinary time, so the search
    // below has two keys or more.
    if (fTime <= vFrames.front().time) {
        outPos = vFrames.front().position;
        return -1;
    }
    if (fTime >= vFrames.back().time) {
        outPos = vFrames.back().position;
        return 1;
    }

    // Finds the first key later than fTime, which needs the keys sorted by time. Of several keys
    // with an equal time, the last becomes `prev`. A NaN time passes both tests above and ends
    // here with 0.
    const auto next = std::ranges::upper_bound(vFrames, fTime, {}, &SplineFrame::time);
    if (next == vFrames.begin() || next == vFrames.end()) return 0;

    const SplineFrame& prev = next[-1];
    // Keys at 1 and 3 with fTime 1.5 give t = 0.5 / 2 = 0.25.
    const float t = next->time == prev.time ? 0 : (fTime - prev.time) / (next->time - prev.time);
    outPos =
        BaseUtil::Bezier4(t, prev.position, prev.position + prev.outTan, next->position + next->inTan, next->position);
    return 2;
}

}
