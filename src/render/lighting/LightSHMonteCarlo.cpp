// The Monte-Carlo bake of LightSHConfig.
#include "core/Logger.h"
#include "engine/scene/Random.h"
#include "render/lighting/LightSHConfig.h"
#include "render/lighting/SHFunc.h"
#include "render/lighting/SHRotate.h"

namespace morvane {

// Runs the whole bake: integrates the samples into LightSH, then rotates them into the matrices.
// RotatorMat has to come last because it reads LightSH.
void LightSHConfig::BuildSHDataMat4x4() {
    if (maxSamples <= 0 || maxPower <= 0)
        return Logger::Error(
            "Build Failed: maxSamples == " + std::to_string(maxSamples) + "| maxPower == " + std::to_string(maxPower));

    // Clears the previous bake. The integrators return at once without a texture, and the matrices
    // then become zero instead of keeping old light.
    LightSH.assign(static_cast<size_t>(maxPower), {});
    SHFunc::Init();
    if (buildType == BuildType::MatCap) LightIntegratorMatCap();
    else LightIntegratorCubeMap();
    RotatorMat(rotatorAngle);
}

// The inverse makes up for the factor (-1)^m, which SHFunc has and SHRotate does not expect.
void LightSHConfig::RotatorMat(float rot) {
    const Matrix4x4 inverse = Matrix4x4::TRS({}, Quaternion::Euler(0, rot, 0).Inverse(), Vector3::One);
    // LightSH itself stays unrotated, so repeated calls with other angles do not add up.
    std::vector<Vector3> rotated = SHRotate::Rotate(LightSH, inverse);
    // Pads with zeros or cuts to what the matrices hold. With maxPower 9, entries 9 to 15 are
    // zero; with 10, entry 9 is zero as well, because an incomplete band is not rotated.
    rotated.resize(16);

    for (int i = 0; i < 16; ++i) {
        matR(i / 4, i % 4) = rotated[i].x;
        matG(i / 4, i % 4) = rotated[i].y;
        matB(i / 4, i % 4) = rotated[i].z;
    }
}

std::vector<Vector2> LightSHConfig::MCIntegrator(int maxCount) {
    std::vector<Vector2> samples(static_cast<size_t>(std::max(maxCount, 0)));
    for (Vector2& sample : samples) {
        // Makes cos(theta) equal 1 - 2u for a random u, which spreads the samples evenly by area
        // instead of crowding them at the poles. For u = 0.5, theta is 90 degrees, the equator.
        sample.x = 2 * std::acos(std::sqrt(1 - thePresentationRandom.Value()));
        sample.y = 2 * Pi * thePresentationRandom.Value();
    }
    return samples;
}

void LightSHConfig::LightIntegratorCubeMap() {
    if (mCubeMap) IntegrateSamples(&LightSHConfig::SampleCubeMap);
}

void LightSHConfig::LightIntegratorMatCap() {
    if (mCube2D) IntegrateSamples(&LightSHConfig::SampleCube2D);
}

// Estimates each coefficient as the mean of colour times basis function, multiplied by the area of
// the sphere. That holds only for uniformly spread samples, as MCIntegrator makes them. The cost
// grows with maxSamples times maxPower.
void LightSHConfig::IntegrateSamples(Color (LightSHConfig::*sample)(float, float) const) {
    LightSH.assign(static_cast<size_t>(std::max(maxPower, 0)), {});
    if (maxSamples <= 0) return;

    for (const auto [theta, phi] : MCIntegrator(maxSamples)) {
        const Color color = (this->*sample)(theta, phi);
        for (int k = 0; k < maxPower; ++k) {
            int l, m;
            SHFunc::tranferK(k, l, m);
            LightSH[k] += Vector3{color.r, color.g, color.b} * SHFunc::SH(l, m, theta, phi);
        }
    }
    for (Vector3& coefficient : LightSH) coefficient *= SphereArea / maxSamples;
}

static int NearestTexel(float fraction, int size) { return ToInteger<int>(fraction * size + 0.5f); }

Color LightSHConfig::SampleCubeMap(float theta, float phi) const {
    const Vector3 direction = tranfer(theta, phi);
    const int face = JudgeHitWhatFace(direction);
    if (!mCubeMap || face < 0) return Color::Black;

    const Vector2 point = hitPoint(direction, face);
    return mCubeMap->GetPixel(
        face, NearestTexel(point.x, mCubeMap->Width()), NearestTexel(point.y, mCubeMap->Height()));
}

Color LightSHConfig::SampleCube2D(float theta, float phi) const {
    if (!mCube2D) return Color::Black;
    return mCube2D->GetPixel(
        NearestTexel(std::cos(theta), mCube2D->Width()), NearestTexel(std::sin(phi), mCube2D->Height()));
}

// The longest axis decides, and its sign picks the even or the odd face. The comparisons are
// strict, so a tie such as (1, 1, 0) matches no face.
int LightSHConfig::JudgeHitWhatFace(const Vector3& v) {
    const float x = std::abs(v.x), y = std::abs(v.y), z = std::abs(v.z);
    if (x > y && x > z) return v.x > 0 ? 0 : 1;
    if (y > x && y > z) return v.y > 0 ? 2 : 3;
    if (z > x && z > y) return v.z > 0 ? 4 : 5;
    return -1;
}

Vector2 LightSHConfig::hitPoint(const Vector3& v, int face) {
    // Projects onto the face by dividing by the major axis, then maps -1 to 1 onto 0 to 1. For
    // (0.8, 0, 0.4) on face 0 the point is (0.5 + 0.4 * 0.5 / 0.8, 0.5) = (0.75, 0.5). The major
    // component must not be zero, which holds for the face that JudgeHitWhatFace returns.
    auto onFace = [](float s, float t, float major) {
        return Vector2{0.5f, 0.5f} + Vector2{s, t} * (0.5f / std::abs(major));
    };
    switch (face) {
    case 0: return onFace(v.z, -v.y, v.x);
    case 1: return onFace(-v.z, -v.y, v.x);
    case 2: return onFace(v.x, -v.z, v.y);
    case 3: return onFace(v.x, v.z, v.y);
    case 4: return onFace(-v.x, -v.y, v.z);
    case 5: return onFace(v.x, -v.y, v.z);
    default: return {};
    }
}

Vector3 LightSHConfig::tranfer(float theta, float phi) {
    return {std::sin(theta) * std::cos(phi), std::sin(theta) * std::sin(phi), std::cos(theta)};
}

}
