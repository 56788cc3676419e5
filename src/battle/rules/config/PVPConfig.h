/*
 * Holds a duel's layout in serialized fields and hands it out through static queries, so callers
 * need no reference to the component. Awake makes the component the current one, and a later Awake
 * replaces it.
 */
#pragma once

#include "core/Engine.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace morvane {

// The layout of a duel's scene. Its positions are offsets from its own object. The queries return world positions, or
// a default layout while no scene has one.
class PVPConfig : public Component {
    TYPE(PVPConfig, Component)
public:
    float ActiveRadius = 12;
    uint16_t battleSceneCameaID = 14;
    Vector3 teamGap{5, 0, 5};
    // With the object at z 32, these defaults put team 0 at 32 - 26 = 6 and team 1 at 32 + 26 =
    // 58.
    Vector3 team0Position{0, 0, -26}, team1Position{0, 0, 26}, team1PreparePosition{0, 0, 26};
    Vector3 limitZoomMin{-8, 0, -31}, limitZoomMax{8, 0, 31};
    FIELDS(ActiveRadius, battleSceneCameaID, teamGap, team0Position, team1Position, team1PreparePosition, limitZoomMin,
        limitZoomMax)

    void Awake() override { ms_Instance = this; }

    // The fallbacks of this query and the next two repeat the initializers of their fields, so
    // change both together.
    static float activeRadius() { return ms_Instance ? ms_Instance->ActiveRadius : 12; }
    static uint16_t nBattleSceneCameaID() { return ms_Instance ? ms_Instance->battleSceneCameaID : 14; }
    static Vector3 TeamGap() { return ms_Instance ? ms_Instance->teamGap : Vector3{5, 0, 5}; }
    static Vector3 activeRegion();
    static Vector3 zoomMin();
    static Vector3 zoomMax();
    static Vector3 Team0Position() { return Place(&PVPConfig::team0Position, {0, 0, 5}); }
    static Vector3 Team1Position() { return Place(&PVPConfig::team1Position, {0, 0, 20}); }
    static Vector3 Team1PreparePosition() { return Place(&PVPConfig::team1PreparePosition, {0, 0, 20}); }

private:
    static Vector3 Place(Vector3 PVPConfig::*offset, const Vector3& fallback);

    // Nothing here resets this, so the queries test it before each use.
    static inline Ref<PVPConfig> ms_Instance;
};

}
