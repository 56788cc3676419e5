#pragma once

#include "engine/math/Matrix.h"
#include "engine/render/Cubemap.h"
#include "framework/data/AConfig.h"
#include "render/lighting/SHValue.h"

#include <span>

namespace morvane {

// Bakes an environment image into spherical-harmonics lighting. Both bakes read the image texel by texel on the calling
// thread: run them in a tool or while loading, not every frame.
class LightSHConfig : public AConfig {
public:
    enum class BuildType { CubeMap, MatCap };
    using Coefficients = std::array<float, 27>; // red, green and blue of each of the nine coefficients

    // The normalization constants of the basis 1, y, z, x, xy, yz, 3zz - 1, xz, xx - yy.
    static constexpr std::array<float, 9> SHCoefficients = {
        0.2820948f, 0.4886025f, 0.4886025f, 0.4886025f, 1.092548f, 1.092548f, 0.3153916f, 1.092548f, 0.5462742f};

    BuildType buildType = BuildType::CubeMap;
    Ref<Texture2D> mCube2D; // the source of MatCap: longitude across, latitude upwards
    Ref<Cubemap> mCubeMap;

    void Init() override {}
    void Apply() override {} // PBRConfig publishes the result

    // ---- The SH9 bake: integrates every texel of one mip level

    bool IsHDRToLDR = false;           // texels are decoded as rgb * alpha * 5
    float Blur = 1;                    // chooses the level: 0 is full size, 1 is two texels wide
    bool IsBuildSHDataForGLSL = false; // also writes the result as shader source to SH9.txt in the working directory
    SHValue SH9Value;

    void BuildSH9Data(); // without a source, logs an error and keeps the previous result
    void BuildSH(const Cubemap* cube, bool hdr2ldr, float blur);
    void BuildSH(const Texture2D* texture, bool hdr2ldr, float blur);
    static std::optional<Coefficients> CalculateCube(const Cubemap* cube, bool hdr2ldr, float blur);
    static std::optional<Coefficients> CalculateCube2D(const Texture2D* texture, bool hdr2ldr, float blur);
    static std::vector<Vector4> GetVelmoParams(const Coefficients& values); // the seven vectors of SHValue

    // The unit direction of a texel and its weight. Every texel of a 2D image weighs the same.
    static Vector3 MapXYSToDir(int x, int y, int face, int size, float& weight);
    static Vector3 MapXYSToDir(int x, int y, Vector2Int size, float& weight);
    static Coefficients DirToSH9Col(const Vector3& dir, const Color& color, float weight);

    // An index outside 0 to 8 reads as zero and is not written.
    static Vector3 GetStandardParams(const Coefficients& values, int index);
    static void SetStandardParams(Coefficients& values, int index, const Vector3& value);
    static void AddStandardParam(Coefficients& values, int index, const Vector3& value);
    static void ScaleValues(Coefficients& values, float s);
    static Color GammaToLinearSpace(const Color& color); // alpha becomes 0

    // ---- The Monte-Carlo bake: projects random samples. It reads each cube face mirrored against the SH9 bake.

    int maxSamples = 0;
    int maxPower = 0;       // the number of coefficients; the matrices hold 16
    float rotatorAngle = 0; // degrees about y
    std::vector<Vector3> LightSH;
    Matrix4x4 matR, matG, matB; // the rotated coefficients of each channel, row by row

    void BuildSHDataMat4x4();
    void RotatorMat(float rot); // fills the matrices from LightSH, turned by `rot` degrees about y

    static std::vector<Vector2> MCIntegrator(int maxCount); // (theta, phi), uniform over the sphere
    void LightIntegratorCubeMap();
    void LightIntegratorMatCap();
    Color SampleCubeMap(float theta, float phi) const; // black without a texture, and exactly on an edge
    Color SampleCube2D(float theta, float phi) const;
    static int JudgeHitWhatFace(const Vector3& v); // -1 on an edge
    static Vector2 hitPoint(const Vector3& v, int face);
    static Vector3 tranfer(float theta, float phi); // the direction, with z as the polar axis

    FIELDS(buildType, mCube2D, mCubeMap, IsHDRToLDR, Blur, maxSamples, maxPower, LightSH, rotatorAngle,
        IsBuildSHDataForGLSL, matR, matG, matB, SH9Value)

private:
    static constexpr float SphereArea = 12.566371f;

    void WriteShaderSource() const;
    void IntegrateSamples(Color (LightSHConfig::*sample)(float theta, float phi) const);
};

}
