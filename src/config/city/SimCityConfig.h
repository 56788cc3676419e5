#pragma once

#include "config/city/CityZoom.h"
#include "engine/math/Color.h"
#include "framework/data/CurrentAsset.h"

namespace engine {
class Material;
class Mesh;
}

namespace morvane {

class InstanceAbleHandler;

struct CityCameraSetting {
    static const CityCameraSetting DEF;

    float cameraFov = 20;
    Vector3 cameraPosition;
    Vector3 cameraEulerAngle{45, 45, 0}, farCameraEulerAngle{45, 45, 0}; // zoomed in, and zoomed out
    Vector3 cameraClampAngleX{-360, 360, 0}, cameraClampAngleY{-360, 360, 0};
    FIELDS(cameraFov, cameraPosition, cameraEulerAngle, farCameraEulerAngle, cameraClampAngleX, cameraClampAngleY)
};

struct CityRoadMesh {
    Ref<Material> useMaterial, gridCell;
    std::vector<Ref<Mesh>> roadMeshs;
    FIELDS(useMaterial, gridCell, roadMeshs)
};

// The settings of the home city, for the scripts that run it: camera limits, zones, the building editor ("DIY") and the
// wandering people. The static functions read the component that woke last, and have a fallback when there is none.
// A zoom factor is 0 when the camera is zoomed in and 1 when it is zoomed out.
class SimCityConfig : public Current<SimCityConfig, Component> {
    TYPE(SimCityConfig, Component)
public:
    struct WanderNpc {
        uint32_t configId = 0;
        float speedLower = 10, speedUpper = 20, scale = 2;
        uint8_t group = 0;
        bool bExpand = false;
        FIELDS(configId, speedLower, speedUpper, scale, group, bExpand)
    };

    static constexpr Color DefaultCanDragColor{0, 0.8f, 0, 0.8f}, DefaultForbidDragColor{1, 0, 0, 0.8f};

    float limitZoomRange = 10, farLimitZoomRange = 5; // how far the camera's target may stray; no limit if both are < 0
    float lerpTweenSpeed = -1;
    bool cameraOverrid = false;
    CityCameraSetting cityCamera, diyCamera;
    bool fixedCameraSlide = false; // the camera goes from zone to zone instead of moving freely
    float fixedCameraSlideThreshold = 1, fixedCameraSlideScale = 1;
    int defaultFixedCameraIndex = 0;

    std::string diyBlockFile;
    Ref<InstanceAbleHandler> diyDragArrow;
    Color diyCanDragColor = DefaultCanDragColor, diyForbidDragColor = DefaultForbidDragColor;
    float diyFocusCameraDistance = 100;
    CityRoadMesh cityRoad;

    std::vector<WanderNpc> wanderNpcConfigIDs;
    float wanderHeroScale = 2, wanderSpeedLower = 10, wanderSpeedUpper = 50;
    int wanderHeroMaxCnt = 6, wanderNpcMaxCnt = 20, wanderNpcEachPathCnt = 1;

    Ref<Material> GridMaterial;
    std::vector<Ref<CityZoom>> cityZooms;
    float markerLOD = -1;
    bool crowdCameraView = true, limitRotate = true;

    void Awake() override { MakeCurrent(); }

    // ---- The free camera

    static CityCameraSetting GetCityCamera(bool bDiy);
    static bool CameraOverrid() { return Read(&SimCityConfig::cameraOverrid, false); }
    static bool CrowdCameraView() { return Read(&SimCityConfig::crowdCameraView, true); }
    static bool LimitRotate() { return Read(&SimCityConfig::limitRotate, false); }
    static float LerpTweenSpeed() { return Read(&SimCityConfig::lerpTweenSpeed, -1); }
    static float MarkerLOD() { return Read(&SimCityConfig::markerLOD, -1); }
    static float LimitZoomRange() { return Read(&SimCityConfig::limitZoomRange, 10); }
    static float FarLimitZoomRange() { return Read(&SimCityConfig::farLimitZoomRange, 10); }
    static Vector3 ZoomCenter();
    static float GetCurZoomRange(float fFactor); // 0 without a limit
    static void AjustDistanceEulerAngle(bool bDIY, Vector3& eulerAngle, float fFactor);
    // Pulls the camera's target back into the circle about ZoomCenter, which `offset` widens. Keeps its height.
    static void LimitInZoom(Vector3& position, float fFactor, float offset);

    // ---- Zones and their fixed cameras, by their index in cityZooms

    static bool IsFixedCameraSlide(); // false without zones
    static void IsFixedCameraSlide(bool slides);
    static int DefaultFixedCameraIndex() { return Read(&SimCityConfig::defaultFixedCameraIndex, 0); }
    static float FixedCameraSlideThreshold() { return Read(&SimCityConfig::fixedCameraSlideThreshold, 1); }
    static float FixedCameraSlideScale() { return Read(&SimCityConfig::fixedCameraSlideScale, 1); }
    static int NextFixedCameraIndex(int curIndex);
    static CityZoom* GetCityZoom(int index);
    static CityZoom::FixdeCamera* GetFixedCamera(int index);
    static float GetFixedCameraLOD(int index);
    static int CheckCityZoomIndex(const Vector3& position); // the first zone that contains it, or -1

    // ---- The building editor

    static Color DiyCanDragColor() { return Read(&SimCityConfig::diyCanDragColor, DefaultCanDragColor); }
    static Color DiyForbidDragColor() { return Read(&SimCityConfig::diyForbidDragColor, DefaultForbidDragColor); }
    static float DiyFocusCameraDistance() { return Read(&SimCityConfig::diyFocusCameraDistance, 100); }
    static std::string DiyBlockFile() { return Read(&SimCityConfig::diyBlockFile, {}); }
    static Material* DiyGridMaterial() { return Read(&SimCityConfig::GridMaterial, {}).Get(); }
    static InstanceAbleHandler* DIYDragArrow() { return Read(&SimCityConfig::diyDragArrow, {}).Get(); }
    static CityRoadMesh CityRoadMeshs() { return Read(&SimCityConfig::cityRoad, {}); }

    // ---- Wandering people

    static const WanderNpc* RandomWanderNpc(); // null if there are none
    static const std::vector<WanderNpc>* RandomWanderNpcs();
    static float WanderSpeedLower(); // the authored bounds may be in either order
    static float WanderSpeedUpper();
    static float WanderRandomSpeed(); // -1 unless a bound is positive
    static float WanderHeroScale() { return Read(&SimCityConfig::wanderHeroScale, 2); }
    static int WanderHeroMaxCnt() { return Read(&SimCityConfig::wanderHeroMaxCnt, 6); }
    static int WanderNpcMaxCnt() { return Read(&SimCityConfig::wanderNpcMaxCnt, 20); }
    static int WanderNpcEachPathCnt() { return Read(&SimCityConfig::wanderNpcEachPathCnt, 1); }

private:
    static bool HasZoomLimit();

    FIELDS(limitZoomRange, farLimitZoomRange, lerpTweenSpeed, cameraOverrid, cityCamera, diyCamera, fixedCameraSlide,
        fixedCameraSlideThreshold, fixedCameraSlideScale, defaultFixedCameraIndex, diyBlockFile, diyDragArrow,
        diyCanDragColor, diyForbidDragColor, diyFocusCameraDistance, cityRoad, wanderNpcConfigIDs, wanderHeroScale,
        wanderSpeedLower, wanderSpeedUpper, wanderHeroMaxCnt, wanderNpcMaxCnt, wanderNpcEachPathCnt, GridMaterial,
        cityZooms, markerLOD, crowdCameraView, limitRotate)
};

}
