#pragma once

#include "engine/render/Texture.h"
#include "engine/scene/SceneObject.h"
#include "render/terrain/Foliage.h"

namespace morvane {

class AInstanceAble;

// True if a position or Euler angles have changed enough for another culling pass.
inline bool MovesFoliage(const Vector3& now, const Vector3& before) {
    constexpr float Least = 0.1f;
    return std::abs(now.x - before.x) > Least || std::abs(now.y - before.y) > Least ||
        std::abs(now.z - before.z) > Least;
}

// A planted area. It registers with the TerrainManager half a second after it is enabled; see BrushDummy. Do not turn
// it: the cells that decide what is in view would stay, so a turned meadow has no flowers.
class TerrainBrush : public Component {
    TYPE(TerrainBrush, Component)
public:
    struct BrushInstanceRuntime {
        Ref<AInstanceAble> pAble;
        void Destroy(); // recycles it
    };

    std::vector<Ref<SceneObject>> Terrains; // only tools use this and the next field
    int InstaceMaxCount = 10;
    float VisiableCheckDepth = 100;
    bool VisiableOnlyDepth = true;
    Vector3 portalStart{-100, -10, 0};
    int portalChunk = 4, portalSizeH = 50, portalSizeV = 30;
    SharedPortals Portals;

    // Reports the poses of all enabled brushes. `bForceUpdate` then culls at once.
    static void UpdateAllBrush(bool bForceUpdate);
    static void RegisterAgain(); // all enabled brushes, in their next update

    void Start() override;
    void OnEnable() override;
    void Update() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    static inline std::vector<TerrainBrush*> ms_AllBrushs;

    Vector3 m_LastPosition, m_LastEulerAngle;
    float m_fDelayEnabledTime = 0;
    bool m_bDue = false; // registers in the next update

    FIELDS(Terrains, InstaceMaxCount, VisiableCheckDepth, VisiableOnlyDepth, portalStart, portalChunk, portalSizeH,
        portalSizeV, Portals)
};

// Moves all brushes by its position. While one is enabled, every culling pass has work to do.
class TerrainBrushRoot : public Component {
    TYPE(TerrainBrushRoot, Component)
public:
    void Update() override;
    void OnDisable() override;
};

// Starts a gust when it is enabled, which fades by itself unless DampingFactor is 0. It blows where the object is.
class ForceWind : public Component {
    TYPE(ForceWind, Component)
public:
    static void RegisterAgain(); // all enabled winds that do not fade

    float Distance = 0; // the radius; must be above 0
    float Force = 10, DampingFactor = 1;

    void OnEnable() override;
    void OnDisable() override;

    FIELDS(Distance, Force, DampingFactor)
};

// Settings of the tool that paints water.
class WaterBrush : public Component {
    TYPE(WaterBrush, Component)
public:
    int depthSize = 64;
    float BrushSize = 1, SubGapColor = 0.01f, AddGapColor = 1;
    bool SubGapColorAmount = true, AddGapColorAmount = true;
    FIELDS(depthSize, BrushSize, SubGapColor, SubGapColorAmount, AddGapColor, AddGapColorAmount)
};

// Holds a scene's height texture for the game's scripts.
class SceneHeightMap : public Component {
    TYPE(SceneHeightMap, Component)
public:
    Ref<Texture> heightTexture;
    FIELDS(heightTexture)
};

}
