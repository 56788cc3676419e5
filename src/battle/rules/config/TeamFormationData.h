#pragma once

#include "engine/math/AnimationCurve.h"
#include "engine/math/Vector.h"
#include "framework/data/CurrentAsset.h"

namespace morvane {

// How the game arranges and swaps a team, for its own scripts. The queries read the current asset; without one, or for
// an index outside a list, they return false, 0 or null.
class TeamFormationData : public CurrentAsset<TeamFormationData> {
    TYPE(TeamFormationData, DataAsset)
public:
    struct SplineFrame {
        float time = 0;
        Vector3 position, inTan, outTan; // the tangents are offsets from the position
        FIELDS(time, position, inTan, outTan)

        int CompareTo(int /*type*/, const SplineFrame& other) const {
            return (time > other.time) - (time < other.time);
        }
        void Destroy() {}
    };
    using Spline = std::vector<SplineFrame>; // sorted by time

    struct Grid {
        Vector3 Offset;
        float Scale = 0;
        int16_t nRow = 0;
        FIELDS(Offset, Scale, nRow)
    };

    struct GridConfig {
        Vector3 Offset; // of all places
        std::vector<Grid> vGrid;
        FIELDS(Offset, vGrid)
    };

    struct CircleConfig {
        float leaderScale = -1, memberScale = -1;
        float radius = 1, turnSpeed = 1, turnHeadUISpeed = 0.25f;
        int32_t partitionCnt = 3;
        bool showLeaderHalo = true, onlyShowLeader = true, onlyLeaderDoSkill = true;
        Vector3 offset;
        std::vector<Vector4> partitionOffsets;
        FIELDS(leaderScale, memberScale, radius, turnSpeed, turnHeadUISpeed, partitionCnt, showLeaderHalo,
            onlyShowLeader, onlyLeaderDoSkill, offset, partitionOffsets)
    };

    float SwapSpeed = 1;
    bool SwapPoint = false;
    AnimationCurve SwapForwad, SwapBack;
    Spline TurnLeaveSplines, TurnEnterSplines;
    std::vector<Vector3> StanceProjectileSpeedApends; // by stance
    std::vector<CircleConfig> circleTeams = std::vector<CircleConfig>(2);
    GridConfig gridTeams;
    FIELDS(SwapSpeed, SwapPoint, SwapForwad, SwapBack, TurnLeaveSplines, TurnEnterSplines, StanceProjectileSpeedApends,
        circleTeams, gridTeams)

    static bool IsValid() { return Instance() != nullptr; }
    static bool IsSwapPoint() { return Read(&TeamFormationData::SwapPoint, false); }
    static float GetSwapSpeed() { return Read(&TeamFormationData::SwapSpeed, 0); }
    static const AnimationCurve* GetSwapForwadCurve() { return IsValid() ? &Instance()->SwapForwad : nullptr; }
    static const AnimationCurve* GetSwapBackCurve() { return IsValid() ? &Instance()->SwapBack : nullptr; }
    static const CircleConfig* GetCircleFormat(int index);
    static Vector3 GetProjectileSpeedApends(int index);

    // ---- The places of the grid

    static int GetMaxCount() { return IsValid() ? static_cast<int>(Instance()->gridTeams.vGrid.size()) : 0; }
    static Vector3 GetOffset(int index);
    static float GetScale(int index); // 1 if there is no such place
    static int GetRow(int index);

    // ---- Splines. These return -1 up to the first key, 1 from the last on, 2 between, and 0 without keys.

    static int EvaluateLeave(float fTime, Vector3& outPos);
    static int EvaluateEnter(float fTime, Vector3& outPos);
    static int Evaluate(const Spline& vFrames, float fTime, Vector3& outPos);

private:
    static const Grid* FindGrid(int index);
};

}
