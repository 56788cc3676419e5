/*
 * Projects an environment image onto nine spherical-harmonics terms and packs them into the seven
 * vectors of SH9Value. BuildSH9Data picks the source by build type. For each texel of one mip
 * level, MapXYSToDir gives direction and weight, TexelSums adds up light times basis, and
 * Normalized turns the sums into coefficients for GetVelmoParams to pack. WriteShaderSource prints
 * SH9Value, so it has to follow a bake. Coefficients lie as red, green, blue triples in the order
 * of SHCoefficients. A null source yields no coefficients and leaves SH9Value as it was.
 */
#include "render/lighting/LightSHConfig.h"

#include "core/Logger.h"
#include "engine/base/Paths.h"

#include <charconv>
#include <filesystem>

namespace morvane {

using Coefficients = LightSHConfig::Coefficients;

// ---- Coefficients

static bool IsCoefficientIndex(int index) { return index >= 0 && index < 9; }

// Coefficient 2, for example, occupies elements 6, 7 and 8.
Vector3 LightSHConfig::GetStandardParams(const Coefficients& values, int index) {
    if (!IsCoefficientIndex(index)) return {};
    return {values[3 * index], values[3 * index + 1], values[3 * index + 2]};
}

void LightSHConfig::SetStandardParams(Coefficients& values, int index, const Vector3& value) {
    if (!IsCoefficientIndex(index)) return;
    values[3 * index] = value.x;
    values[3 * index + 1] = value.y;
    values[3 * index + 2] = value.z;
}

void LightSHConfig::AddStandardParam(Coefficients& values, int index, const Vector3& value) {
    SetStandardParams(values, index, GetStandardParams(values, index) + value);
}

void LightSHConfig::ScaleValues(Coefficients& values, float s) {
    for (float& value : values) value *= s;
}

std::vector<Vector4> LightSHConfig::GetVelmoParams(const Coefficients& values) {
    std::vector<Vector4> vectors(SHValue::PropertyNames.size());
    for (int channel = 0; channel < 3; ++channel) {
        auto c = [&](int index) { return values[3 * index + channel]; };
        // The term 3zz - 1 is split: its -1 is constant and joins c(0), its 3zz goes into the
        // second vector. With c(0) = 1 and c(6) = 0.1 the constant becomes 0.9 and the factor of
        // zz 0.3.
        vectors[channel] = {c(3), c(1), c(2), c(0) - c(6)};
        vectors[3 + channel] = {c(4), c(5), 3 * c(6), c(7)};
    }

    // The term xx - yy has one number per channel left over, so the three channels share the last
    // vector.
    const Vector3 last = GetStandardParams(values, 8);
    vectors.back() = {last.x, last.y, last.z, 1};
    return vectors;
}

// A cubic approximation of the sRGB curve without a call to pow: 0.5 becomes about 0.215, and 1
// stays 1 but for rounding.
Color LightSHConfig::GammaToLinearSpace(const Color& color) {
    auto linear = [](float c) { return c * (c * (c * 0.30530602f + 0.6821711f) + 0.012522878f); };
    return {linear(color.r), linear(color.g), linear(color.b), 0};
}

// ---- One texel

Vector3 LightSHConfig::MapXYSToDir(int x, int y, int face, int size, float& weight) {
    // The face spans -1 to 1 and is read at texel centres: with size 4, x = 0 lies at 0.5 * 0.5 -
    // 1 = -0.75.
    const float texel = 2.0f / size;
    const Vector3 direction = Cubemap::Direction(face, (x + 0.5f) * texel - 1, (y + 0.5f) * texel - 1);
    const float inverseLength = 1 / Length(direction);
    // The solid angle of a texel falls with the cube of its distance from the cube's centre: the
    // weight is 4 at distance 1 and about 0.77 at a corner, at distance 1.73. The factor 4 cancels
    // out in Normalized.
    weight = 4 * inverseLength * inverseLength * inverseLength;
    return direction * inverseLength;
}

Vector3 LightSHConfig::MapXYSToDir(int x, int y, Vector2Int size, float& weight) {
    // Texel centres again: in an image of 4 by 2 texels, texel (0, 0) has pitch 45 and yaw -135
    // degrees.
    const float pitch = (0.5f - (y + 0.5f) / size.y) * 180;
    const float yaw = ((x + 0.5f) / size.x - 0.5f) * 360;
    weight = 4;
    return Quaternion::Euler(pitch, yaw, 0) * Vector3::Forward;
}

// The values include the normalization constants, which Normalized multiplies in a second time.
// The direction must have unit length, because 3zz - 1 and the constant term assume it.
static std::array<float, 9> BasisAlong(const Vector3& direction) {
    const auto [x, y, z] = direction;
    const auto& c = LightSHConfig::SHCoefficients;
    return {c[0], c[1] * y, c[2] * z, c[3] * x, c[4] * x * y, c[5] * y * z, c[6] * (3 * z * z - 1), c[7] * x * z,
        c[8] * (x * x - y * y)};
}

Coefficients LightSHConfig::DirToSH9Col(const Vector3& dir, const Color& color, float weight) {
    const std::array<float, 9> basis = BasisAlong(dir);
    // Starts uninitialized; the loop below writes all 27 elements.
    Coefficients values;
    for (int i = 0; i < 9; ++i) SetStandardParams(values, i, Vector3{color.r, color.g, color.b} * (basis[i] * weight));
    return values;
}

// ---- The bake

namespace {
// Sums texels. Each row is summed on its own and the rows in double, or a large image would lose digits.
class TexelSums {
public:
    explicit TexelSums(bool hdr2ldr) : isEncoded(hdr2ldr) {}

    // `directionOf(x, y, weight)` returns the unit direction of a texel.
    template<class DirectionOf> void Add(const std::vector<Color>& texels, Vector2Int size, DirectionOf directionOf) {
        constexpr float EncodedRange = 5;
        for (int y = 0; y < size.y; ++y) {
            std::array<Vector4, 9> row{}; // w sums the weights, so that all four lanes do the same work
            for (int x = 0; x < size.x; ++x) {
                float weight;
                const std::array<float, 9> basis = BasisAlong(directionOf(x, y, weight));
                const Color& texel = texels[static_cast<size_t>(y) * size.x + x];
                // Decoding scales the light but not the weight, so a texel with alpha 0 still
                // counts as a black area in the average.
                const float scale = isEncoded ? texel.a * EncodedRange * weight : weight;
                const Vector4 light{texel.r * scale, texel.g * scale, texel.b * scale, weight};
                for (int i = 0; i < 9; ++i) row[i] += light * basis[i];
            }
            AddRow(row);
        }
    }

    // Scales the weighted sums to an integral over the sphere. The extra basis constant lets a
    // reader evaluate plain polynomials such as xy. A uniformly white image gives 0.2820948 *
    // 12.566 * 0.2820948 = 1 as its first coefficient. Without texels, everything stays zero.
    Coefficients Normalized(float sphereArea) const {
        Coefficients values{};
        for (size_t i = 0; weightSum > 0 && i < values.size(); ++i)
            values[i] = static_cast<float>(sums[i] * sphereArea / weightSum) * LightSHConfig::SHCoefficients[i / 3];
        return values;
    }

private:
    void AddRow(const std::array<Vector4, 9>& row) {
        for (size_t i = 0; i < row.size(); ++i) {
            sums[3 * i] += row[i].x;
            sums[3 * i + 1] += row[i].y;
            sums[3 * i + 2] += row[i].z;
        }
        // Lane w of entry 0 holds the weights times the constant first basis value, so dividing by
        // that value recovers their sum.
        weightSum += row[0].w / LightSHConfig::SHCoefficients[0];
    }

    bool isEncoded;
    std::array<double, 27> sums{};
    double weightSum = 0;
};
}

// Logs the level and its size.
static int ChooseMip(const Texture& texture, float blur) {
    // The last level, a single texel, has no directional detail and is left out. A 256-texel image
    // has 9 levels, so blur 1 chooses level 7, which is 2 texels wide. An image with one level
    // uses level 0.
    const int mip = ToInteger<int>(std::max(texture.MipCount() - 2, 0) * Clamp01(blur));
    Logger::Info(std::to_string(mip));
    Logger::Info(std::to_string(texture.MipSize(mip).x));
    return mip;
}

std::optional<Coefficients> LightSHConfig::CalculateCube(const Cubemap* cube, bool hdr2ldr, float blur) {
    if (!cube) return std::nullopt;
    const int mip = ChooseMip(*cube, blur);
    const Vector2Int size = cube->MipSize(mip);

    TexelSums sums(hdr2ldr);
    for (int face = 0; face < Cubemap::FaceCount; ++face)
        sums.Add(cube->GetPixels(face, mip), size,
            [=](int x, int y, float& weight) { return MapXYSToDir(x, y, face, size.x, weight); });
    return sums.Normalized(12.56636f);
}

std::optional<Coefficients> LightSHConfig::CalculateCube2D(const Texture2D* texture, bool hdr2ldr, float blur) {
    if (!texture) return std::nullopt;
    const int mip = ChooseMip(*texture, blur);
    const Vector2Int size = texture->MipSize(mip);

    TexelSums sums(hdr2ldr);
    sums.Add(
        texture->GetPixels(mip), size, [=](int x, int y, float& weight) { return MapXYSToDir(x, y, size, weight); });
    return sums.Normalized(SphereArea);
}

void LightSHConfig::BuildSH(const Cubemap* cube, bool hdr2ldr, float blur) {
    if (auto values = CalculateCube(cube, hdr2ldr, blur)) SH9Value.SHParams = GetVelmoParams(*values);
}

void LightSHConfig::BuildSH(const Texture2D* texture, bool hdr2ldr, float blur) {
    if (auto values = CalculateCube2D(texture, hdr2ldr, blur)) SH9Value.SHParams = GetVelmoParams(*values);
}

void LightSHConfig::BuildSH9Data() {
    if (buildType == BuildType::MatCap) {
        // Returning here also skips the shader source, so an existing SH9.txt is not rewritten
        // from an old result.
        if (!mCube2D) return Logger::Error("Create SH Failed: mMatCap == null");
        BuildSH(mCube2D.Get(), IsHDRToLDR, Blur);
    } else {
        if (!mCubeMap) return Logger::Error("Create SH Failed: mCubeMap == null");
        BuildSH(mCubeMap.Get(), IsHDRToLDR, Blur);
    }

    if (IsBuildSHDataForGLSL) WriteShaderSource();
}

// Up to seven significant digits, as in 0.25 and 1E-05, whatever the locale.
static std::string ShaderNumber(float value) {
    // Negative zero compares equal too, and would otherwise print as -0.
    if (value == 0) return "0";

    char digits[32];
    std::string text(digits, std::to_chars(digits, std::end(digits), value, std::chars_format::general, 7).ptr);
    std::ranges::replace(text, 'e', 'E');
    return text;
}

void LightSHConfig::WriteShaderSource() const {
    std::string text;
    for (size_t i = 0; i < SHValue::PropertyNames.size(); ++i) {
        // Indexes without a check: SHParams must hold all seven vectors, as it does after a
        // successful BuildSH.
        const Vector4& v = SH9Value.SHParams[i];
        text += std::string("const vec4\t\t") + SHValue::PropertyNames[i] + " = vec4(" + ShaderNumber(v.x) + "," +
            ShaderNumber(v.y) + "," + ShaderNumber(v.z) + "," + ShaderNumber(v.w) + ");\r\n";
    }

    std::error_code error;
    const std::string path = std::filesystem::current_path(error).string() + "/SH9.txt";
    // The error is tested first, because a failed current_path returns an empty path and the file
    // would land in the root directory.
    if (!error && WriteFile(path, text)) Logger::Info(path + " has been refresh.");
    else Logger::Error("Could not write " + path);
}

}
