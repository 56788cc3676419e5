/*
 * Sets up a game whose terrain is made of simple polygon zones. MakeGroundGame creates and awakes
 * a GroundGame, which registers a GroundManager, which in turn creates the TestLayers that keep
 * the zones.
 */
#pragma once

#include "BattleGame.h"
#include "world/terrain/ATerrainManager.h"
#include <doctest/doctest.h>

namespace morvane {

// The simplest terrain: each zone is one polygon.
class TestLayers : public ATerrainLayers {
    TYPE(TestLayers, ATerrainLayers)
protected:
    void OnAddTerrainZoom(
        int guid, const std::vector<Vector3>& vPolygon, const Vector3& centerPos, bool bClear) override {
        if (bClear) m_Zones.zooms.clear();
        // Both bounds begin at the centre and grow with each corner, so they include the centre
        // even if the polygon doesn't surround it.
        Zoom zoom{guid, centerPos, centerPos, {{}}};
        for (const Vector3& corner : vPolygon) {
            // Corners are given relative to the centre.
            zoom.polygons[0].points.push_back(centerPos + corner);
            zoom.start = Min(zoom.start, centerPos + corner);
            zoom.end = Max(zoom.end, centerPos + corner);
        }
        m_Zones.zooms.push_back(zoom);
    }
    void OnRemoveTerrainZoom(int guid) override {
        std::erase_if(m_Zones.zooms, [&](const Zoom& zoom) { return zoom.guid == guid; });
    }
};

class GroundManager : public ATerrainManager {
    TYPE(GroundManager, ATerrainManager)
protected:
    void OnAwake() override { m_Terrains.reset(Create<TestLayers>()); }
};

// A framework with that terrain.
class GroundGame : public BattleGame {
    TYPE(GroundGame, BattleGame)
public:
    GroundManager& terrain() const { return static_cast<GroundManager&>(*m_pTerrainManager); }

protected:
    bool OnAwake(IFrameworkCore* plusSetting) override {
        // Registered before the base class awakes, so that the manager is already in place then.
        m_pTerrainManager = RegisterModule<GroundManager>();
        return BattleGame::OnAwake(plusSetting);
    }
};

inline std::unique_ptr<GroundGame> MakeGroundGame() {
    std::unique_ptr<GroundGame> game(Create<GroundGame>());
    // A failed start ends the test here, so callers get a game that is awake.
    REQUIRE(game->Awake(nullptr));
    return game;
}

}
