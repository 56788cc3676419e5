/*
 * Answers questions about the home city from the current SimCityConfig: how far the camera may
 * stray, which zone holds a point, and who wanders how fast. The functions look up Instance() on
 * each call and keep no state of their own. The zone functions build on one another: an index
 * leads through GetCityZoom to the camera stored inside that zone.
 */
#include "config/city/SimCityConfig.h"

#include "config/localization/InstanceAbleHandler.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "engine/scene/Random.h"

namespace morvane {

REGISTER(SimCityConfig)

const CityCameraSetting CityCameraSetting::DEF;

// ---- The free camera

CityCameraSetting SimCityConfig::GetCityCamera(bool bDiy) {
    return Read(bDiy ? &SimCityConfig::diyCamera : &SimCityConfig::cityCamera, CityCameraSetting::DEF);
}

Vector3 SimCityConfig::ZoomCenter() { return Instance() ? Instance()->GetTransform().Position() : Vector3{}; }

// One range of 0 or more is enough for a limit. Without a component the getters return 10, which
// would look like a limit, hence the test of Instance().
bool SimCityConfig::HasZoomLimit() { return Instance() && !(LimitZoomRange() < 0 && FarLimitZoomRange() < 0); }

float SimCityConfig::GetCurZoomRange(float fFactor) {
    // With ranges 10 and 5, a factor of 0.5 gives 7.5.
    return HasZoomLimit() ? LimitZoomRange() * (1 - fFactor) + FarLimitZoomRange() * fFactor : 0;
}

void SimCityConfig::AjustDistanceEulerAngle(bool bDIY, Vector3& eulerAngle, float fFactor) {
    if (!Instance()) return;

    const CityCameraSetting camera = GetCityCamera(bDIY);
    // Each angle is blended as a plain number, not the short way round: 350 and 10 meet at 180.
    // The factor is not clamped here, so values outside 0 to 1 go past the two authored angles.
    eulerAngle = camera.cameraEulerAngle * (1 - fFactor) + camera.farCameraEulerAngle * fFactor;
}

void SimCityConfig::LimitInZoom(Vector3& position, float fFactor, float offset) {
    // This reads the raw flag, so the limit is also off when sliding is on but there are no zones.
    if (!HasZoomLimit() || Instance()->fixedCameraSlide) return;

    const float radius = GetCurZoomRange(Clamp01(fFactor)) + offset;
    const Vector3 center = ZoomCenter();
    const Vector3 away{position.x - center.x, 0, position.z - center.z};
    // Comparing squares saves a root. A target exactly at the centre always returns here, so
    // Normalize never gets a zero vector.
    if (!(Dot(away, away) > radius * radius)) return;

    // With the centre at the origin and radius 7.5, a target at x 30, z 40 is pulled to x 4.5, z
    // 6.
    const Vector3 rim = center + Normalize(away) * radius;
    position = {rim.x, position.y, rim.z};
}

// ---- Zones

bool SimCityConfig::IsFixedCameraSlide() {
    const SimCityConfig* config = Instance();
    return config && config->fixedCameraSlide && !config->cityZooms.empty();
}

void SimCityConfig::IsFixedCameraSlide(bool slides) {
    if (SimCityConfig* config = Instance()) config->fixedCameraSlide = slides;
}

int SimCityConfig::NextFixedCameraIndex(int curIndex) {
    if (!IsFixedCameraSlide()) return curIndex;
    // The check above rules out an empty list, so the divisor is not 0. With three zones, index 2
    // wraps to 0; the 64-bit sum keeps the largest int from overflowing.
    return static_cast<int>((int64_t{curIndex} + 1) % std::ssize(Instance()->cityZooms));
}

CityZoom* SimCityConfig::GetCityZoom(int index) {
    const SimCityConfig* config = Instance();
    // Null can mean a bad index or an empty slot in the list.
    return config && index >= 0 && index < std::ssize(config->cityZooms) ? config->cityZooms[index].Get() : nullptr;
}

CityZoom::FixdeCamera* SimCityConfig::GetFixedCamera(int index) {
    CityZoom* zone = GetCityZoom(index);
    // Points into the zone, so it must not be kept longer than the zone lives.
    return zone ? &zone->fixedCamera : nullptr;
}

float SimCityConfig::GetFixedCameraLOD(int index) {
    const CityZoom::FixdeCamera* camera = IsFixedCameraSlide() ? GetFixedCamera(index) : nullptr;
    return camera && camera->markerLOD > 0 ? camera->markerLOD : MarkerLOD();
}

int SimCityConfig::CheckCityZoomIndex(const Vector3& position) {
    const SimCityConfig* config = Instance();
    // Where zones overlap, the order of the list decides. Empty slots are skipped but still count
    // in the index.
    for (int i = 0; config && i < std::ssize(config->cityZooms); ++i)
        if (config->cityZooms[i] && config->cityZooms[i]->IsInRegion(position)) return i;
    return -1;
}

// ---- Wandering people

const std::vector<SimCityConfig::WanderNpc>* SimCityConfig::RandomWanderNpcs() {
    return Instance() ? &Instance()->wanderNpcConfigIDs : nullptr;
}

const SimCityConfig::WanderNpc* SimCityConfig::RandomWanderNpc() {
    const std::vector<WanderNpc>* people = RandomWanderNpcs();
    if (!people || people->empty()) return nullptr;
    // The upper bound is the size itself, so this relies on an integer Range that excludes its
    // upper end. The pointer is good only until the list changes.
    return &(*people)[thePresentationRandom.Range(0, static_cast<int>(people->size()))];
}

float SimCityConfig::WanderSpeedLower() {
    return Instance() ? std::min(Instance()->wanderSpeedLower, Instance()->wanderSpeedUpper) : 0;
}

float SimCityConfig::WanderSpeedUpper() {
    return Instance() ? std::max(Instance()->wanderSpeedLower, Instance()->wanderSpeedUpper) : 0;
}

float SimCityConfig::WanderRandomSpeed() {
    // The upper speed is the larger bound, so this one test also covers a missing component, where
    // both are 0.
    return WanderSpeedUpper() > 0 ? thePresentationRandom.Range(WanderSpeedLower(), WanderSpeedUpper()) : -1;
}

}
