/*
 * Checks how light from a sky image is turned into spherical harmonics and handed to the shaders.
 * Test images are painted from known functions and baked, and the resulting vectors or
 * coefficients are evaluated again by the helpers here and compared with the source. One bake
 * gives seven vectors for degree 2, the other fills three 4x4 matrices by random sampling. Further
 * cases cover the basis and its rotation, the written shader source, light probes, and the time
 * during which a baked sky stays in the shader globals. Several cases read their result from a
 * captured log.
 */
#include "engine/base/Log.h"
#include "engine/scene/Random.h"
#include "render/lighting/GlobalShaderConfig.h"
#include "render/lighting/GlobalShaderController.h"
#include "render/lighting/SHFunc.h"
#include "render/lighting/SHRotate.h"
#include "render/Stage.h"
#include "TempFolder.h"

using namespace morvane;

namespace {
// Every term of degree 2 or less appears in some channel, and all values lie between 0 and 1.
Color Polynomial(const Vector3& direction) {
    const auto [x, y, z] = direction;
    return {0.5f + 0.3f * x + 0.2f * y * z, 0.3f + 0.2f * y + 0.3f * z * z - 0.1f * x * y,
        0.5f - 0.2f * z + 0.25f * (x * x - y * y) + 0.1f * x * z};
}
Vector3 Rgb(const Color& color) { return {color.r, color.g, color.b}; }

Cubemap& Painted(int size, const std::function<Color(const Vector3&)>& colorOf) {
    Cubemap& cube = Keep(Cubemap::Make("sky", size));
    cube.Paint(colorOf);
    return cube;
}

Vector3 RandomDirection(engine::Random& random) {
    // Normalizing a point from a cube favours the directions of its corners, which does no harm
    // where any direction will do.
    return Normalize(Vector3::Make([&](auto) { return random.Range(-1.0f, 1.0f); }));
}

Vector3 LightFromVectors(const std::vector<Vector4>& p, const Vector3& n) {
    // The first three vectors hold the linear part and the constant of red, green and blue, the
    // next three the products xy, yz, zz and xz, and the seventh the term xx - yy for all
    // channels. Its w is not used, and the list must have at least seven entries.
    const Vector4 a{n.x, n.y, n.z, 1}, b{n.x * n.y, n.y * n.z, n.z * n.z, n.x * n.z};
    const Vector3 sum{Dot(p[0], a) + Dot(p[3], b), Dot(p[1], a) + Dot(p[4], b), Dot(p[2], a) + Dot(p[5], b)};
    return sum + Xyz(p[6]) * (n.x * n.x - n.y * n.y);
}

// The function that coefficients stand for, in the basis of SHFunc or in the one without its factor (-1)^m.
Vector3 FunctionAt(std::span<const Vector3> coefficients, const Vector3& direction, bool hasPhase) {
    Vector3 sum;
    for (int k = 0; k < std::ssize(coefficients); ++k) {
        int l, m;
        SHFunc::tranferK(k, l, m);
        const float basis = SHFunc::SH(l, m, std::acos(direction.z), std::atan2(direction.y, direction.x));
        // For a negative odd m the remainder is -1, which still counts as true, so the sign is
        // flipped for odd orders on both sides of zero.
        sum += coefficients[k] * (!hasPhase && m % 2 ? -basis : basis);
    }
    return sum;
}

std::vector<Vector3> Unpacked(const LightSHConfig& config) {
    std::vector<Vector3> coefficients;
    for (int k = 0; k < 16; ++k)
        coefficients.push_back({config.matR(k / 4, k % 4), config.matG(k / 4, k % 4), config.matB(k / 4, k % 4)});
    return coefficients;
}

// The half of a unit sphere that faces -z, with a vertex at the centre of each pixel of a screen `pixels` wide.
Mesh& Dome(int pixels) {
    Mesh& mesh = Mesh::Make("dome", {}, {});
    for (int row = 0; row < pixels; ++row)
        for (int column = 0; column < pixels; ++column) {
            const float x = (column + 0.5f) * 2 / pixels - 1, y = (row + 0.5f) * 2 / pixels - 1;
            // Pixels outside the circle would need the root of a negative number, so their depth
            // is cut off at 0. Such vertices are not on the sphere, and a caller should leave out
            // the rim.
            mesh.vertices.push_back({x, y, -std::sqrt(std::max(1 - x * x - y * y, 0.0f))});
            // A cell is built from its last corner, so the first row and column only supply
            // vertices. For 24 pixels, vertex 25 closes the first cell with 1, 0 and 24.
            if (row == 0 || column == 0) continue;
            const uint32_t at = row * pixels + column, below = at - pixels;
            for (uint32_t index : {at, below, below - 1, below - 1, at - 1, at})
                mesh.subMeshes[0].indices.push_back(index);
        }
    // On a unit sphere around the origin the position is also the normal.
    mesh.normals = mesh.vertices;
    mesh.RecalculateBounds();
    return mesh;
}
}

TEST_CASE("SH9 bake: a polynomial of degree 2 comes back from the seven vectors, and lights a sphere") {
    log::Capture log;
    auto* asset = Create<GlobalShaderConfig>();
    LightSHConfig& config = asset->pbrConfig.SHConfig;
    config.mCubeMap = &Painted(64, Polynomial);
    config.Blur = 0;
    config.BuildSH9Data();
    CHECK(log.Has("64"));

    engine::Random random;
    for (int i = 0; i < 100; ++i) {
        const Vector3 direction = RandomDirection(random);
        CHECK(Distance(LightFromVectors(config.SH9Value.SHParams, direction), Rgb(Polynomial(direction))) < 0.001f);
    }

    asset->OnEnable();
    // The level follows from the size of the cube: 64 is 2 to the power of 6.
    CHECK(theShaderGlobals.properties.Get<float>("maxLod") == 6);
    constexpr int Pixels = 24;
    Mesh& dome = Dome(Pixels);
    stage::Show(stage::Lit(), {}, &dome);
    stage::LookFlat(Pixels, 1);
    const Image image = stage::Photograph();
    // The vertices were made in the order of the pixels, so one index serves both. The limit on z
    // leaves out the rim, where the surface is seen at a flat angle.
    for (size_t i = 0; i < dome.vertices.size(); ++i)
        if (dome.vertices[i].z < -0.5f)
            CHECK(Distance(Rgb(image.pixels[i]), Rgb(Polynomial(dome.vertices[i]))) < 0.01f);
}

TEST_CASE("SH9 bake: Blur picks the mip level, also for a texture without mip levels") {
    const struct {
        bool mipMaps;
        // The log holds the mip level and then the size of its faces: level 4 of a cube of 32 is
        // 32 / 16 = 2 wide. A negative blur and a texture without mip levels both end at level 0.
        float blur;
        const char* logged;
    } cases[] = {{true, 1, "4\n2\n"}, {true, 0.5f, "2\n8\n"}, {true, -3, "0\n32\n"}, {false, 1, "0\n32\n"}};

    // The colour is the same everywhere, so the vectors cannot depend on the level and only the
    // log tells which one was read.
    Cubemap& cube = Painted(32, [](const Vector3&) { return Color{0.2f, 0.4f, 1, 0.5f}; });
    for (const auto& [mipMaps, blur, logged] : cases) {
        log::Capture log;
        cube.mipMaps = mipMaps;
        LightSHConfig config;
        config.BuildSH(&cube, true, blur);
        CHECK(log.Text() == logged);
        // Each channel comes back 2.5 times as large: 0.2 becomes 0.5, 0.4 becomes 1 and 1 becomes
        // 2.5.
        CHECK(Distance(LightFromVectors(config.SH9Value.SHParams, Vector3::Up), Vector3{0.5f, 1, 2.5f}) < 1e-4f);
    }
}

TEST_CASE("SH9 bake: a 2D image has longitude across and latitude upwards") {
    log::Capture log;
    Image image(16, 8, Color::Black);
    for (int y = 0; y < 8; ++y)
        for (int x = 0; x < 16; ++x) image(x, y) = Color{x >= 8 ? 1.0f : 0, y >= 4 ? 1.0f : 0, 1};

    LightSHConfig config;
    config.BuildSH(&Keep(Texture2D::Make("panorama", image)), false, 1);
    const auto& vectors = config.SH9Value.SHParams;
    CHECK(vectors[0].x > 0.5f); // red lies towards +x
    CHECK(vectors[1].y > 0.5f); // green lies above
    CHECK(std::abs(vectors[0].y) < 1e-4f);
}

TEST_CASE("SH9 bake: the shader source is written byte for byte, and only after a successful bake") {
    log::Capture log;
    TempFolder folder;
    // The bake writes SH9.txt by a relative name, so the working directory has to be the temporary
    // folder first.
    std::filesystem::current_path(folder / "");

    LightSHConfig config;
    config.IsBuildSHDataForGLSL = true;
    config.BuildSH9Data();
    CHECK(log.Has("Create SH Failed: mCubeMap == null"));
    CHECK(!std::filesystem::exists("SH9.txt"));

    // One texel for each face: the six axes. Only +X is lit, and weighs a sixth of the sphere.
    config.mCubeMap = &Painted(1, [](const Vector3& d) { return d.x > 0 ? Color{2, 2e-5f, 0} : Color::Black; });
    config.BuildSH9Data();
    CHECK(log.Has(folder / "SH9.txt has been refresh."));

    const char* names[] = {"SHAr", "SHAg", "SHAb", "SHBr", "SHBg", "SHBb", "SHC"};
    std::string expected, text;
    for (int i = 0; i < 7; ++i) {
        const Vector4 v = config.SH9Value.SHParams[i];
        char line[200];
        // Adding 0.0 turns a negative zero into a plain one, which would otherwise be printed as
        // -0.
        std::snprintf(line, sizeof line, "const vec4\t\t%s = vec4(%.7G,%.7G,%.7G,%.7G);\r\n", names[i], v.x + 0.0,
            v.y + 0.0, v.z + 0.0, v.w + 0.0);
        expected += line;
    }
    REQUIRE(ReadFile("SH9.txt", text));
    CHECK(text == expected);
    CHECK(text.find("const vec4\t\tSHAb = vec4(0,0,0,0);\r\n") != text.npos);
    CHECK(text.find("E-06") != text.npos);
    // The linear share is three times the mean of colour times x: 3 * 2 / 6 = 1.
    CHECK(config.SH9Value.SHParams[0].x == doctest::Approx(1));

    // The log still holds the message of the successful bake, which would spoil the last check.
    log.Clear();
    std::filesystem::remove("SH9.txt");
    // A folder that is not empty now has the name of the file, so it can be neither opened for
    // writing nor simply replaced.
    std::filesystem::create_directories("SH9.txt/taken");
    config.BuildSH9Data();
    CHECK(log.Has("Could not write"));
    CHECK(!log.Has("refresh"));
}

TEST_CASE("spherical harmonics: the basis is orthonormal") {
    // The 25 functions are those of degree 0 to 4, since degree l adds 2l + 1 of them.
    constexpr int Steps = 24, Count = 25;
    double products[Count][Count] = {};
    for (int row = 0; row < 2 * Steps; ++row)
        for (int column = 0; column < Steps; ++column) {
            const float theta = (row + 0.5f) * Pi / (2 * Steps), phi = column * 2 * Pi / Steps;
            double basis[Count];
            for (int k = 0, l, m; k < Count; ++k) {
                SHFunc::tranferK(k, l, m);
                basis[k] = SHFunc::SH(l, m, theta, phi);
            }
            for (int a = 0; a < Count; ++a)
                for (int b = 0; b < Count; ++b)
                    products[a][b] += basis[a] * basis[b] * std::sin(theta) * Pi * Pi / (Steps * Steps);
        }

    for (int a = 0; a < Count; ++a)
        for (int b = 0; b < Count; ++b) CHECK(std::abs(products[a][b] - (a == b)) < 0.003);
}

TEST_CASE("spherical harmonics: rotated coefficients stand for the rotated function") {
    engine::Random random;
    LightSHConfig config;
    for (int k = 0; k < 16; ++k) config.LightSH.push_back(RandomDirection(random));

    for (int i = 0; i < 20; ++i) {
        const Vector3 direction = RandomDirection(random);
        const Quaternion any = Quaternion::Euler(RandomDirection(random) * 300);
        const auto rotated = SHRotate::Rotate(config.LightSH, Matrix4x4::TRS({}, any, Vector3::One));
        // A rotated function has at the rotated direction the value that the original has at the
        // unrotated one. Comparing values instead of coefficients needs no second rotation
        // formula.
        CHECK(Distance(FunctionAt(rotated, any * direction, false), FunctionAt(config.LightSH, direction, false)) <
            1e-3f);

        const float degrees = random.Range(-180.0f, 180.0f);
        // RotatorMat leaves its result in the three matrices. They are read in the basis with the
        // phase factor, unlike the result of Rotate above, so the last argument differs. LightSH
        // remains the reference for every pass.
        config.RotatorMat(degrees);
        const Vector3 turned = FunctionAt(Unpacked(config), Quaternion::Euler(0, degrees, 0) * direction, true);
        CHECK(Distance(turned, FunctionAt(config.LightSH, direction, true)) < 1e-3f);
    }
}

TEST_CASE("Monte-Carlo bake: projects the cube map with any number of coefficients") {
    log::Capture log;
    LightSHConfig config;
    config.BuildSHDataMat4x4();
    CHECK(log.Has("Build Failed: maxSamples == 0| maxPower == 0"));

    // A gradient along y, which the mirrored faces leave as it is.
    config.mCubeMap = &Painted(32, [](const Vector3& d) { return Color{0.5f + 0.4f * d.y, 1, 0}; });
    config.maxSamples = 4000;
    for (int power : {1, 3, 4, 10, 16}) {
        CAPTURE(power);
        config.maxPower = power;
        config.BuildSHDataMat4x4();
        // Straight up, the gradient is 0.5 + 0.4 = 0.9. With fewer than four coefficients only the
        // mean of 0.5 is expected, and the constant green is right for any number.
        const Vector3 expected{power < 4 ? 0.5f : 0.9f, 1, 0};
        // The samples are random, so the tolerance is wide, but it is less than half of the 0.4
        // between the two expected reds.
        CHECK(Distance(FunctionAt(Unpacked(config), Vector3::Up, true), expected) < 0.15f);
    }

    // Half of the samples of a 2D image have negative coordinates.
    config.buildType = LightSHConfig::BuildType::MatCap;
    config.mCube2D = &Keep(Texture2D::Make("white", Image(4, 4, Color::White)));
    config.BuildSHDataMat4x4();
    // The first basis function is the constant 1 / sqrt(4 * Pi). Over the whole sphere, white
    // therefore gives 4 * Pi / sqrt(4 * Pi) = sqrt(4 * Pi), about 3.54, provided that every sample
    // finds a white pixel.
    CHECK(config.matR(0, 0) == doctest::Approx(std::sqrt(4 * Pi)).epsilon(1e-3));
}

TEST_CASE("SH values: probes are packed as night colour and day grey, and blend by weight") {
    LightProbe day, night;
    day.coefficients[0] = {1, 1, 0};
    night.coefficients[3] = {1, 2, 3};
    night.coefficients[6] = {0, 0, 2};
    const SHValue probes(day, night);
    // Blue of coefficient 3 becomes the factor of x. Coefficient 6 stands for 3zz - 1, so its blue
    // of 2 gives -2 in the constant here and 6 as the factor of zz in vector 6.
    CHECK(probes.SHParams[2] == Vector4{3, 0, 0, -2});
    // The day probe keeps no colour: its red of 1 and green of 1 become a single grey of 0.89.
    CHECK(probes.SHParams[3].w == doctest::Approx(0.89));
    CHECK(probes.SHParams[6] == Vector4{0, 0, 6, 0});

    const SHValue blend(probes, SHValue(1), SHValue(), {2, 0.5f, 7});
    CHECK(blend.SHParams.size() == 9);
    // The vector is twice the probes plus half of ones: 2 * 3 + 0.5 = 6.5 and 2 * -2 + 0.5 = -3.5.
    // The third value adds nothing, even with a weight of 7.
    CHECK(blend.SHParams[2] == Vector4{6.5f, 0.5f, 0.5f, -3.5f});
}

TEST_CASE("environment lighting: an authored config is published when loaded, without its missing parts") {
    // Set before loading, because the asset has neither baked vectors nor a cube map. Publishing
    // it must leave this vector alone and add no maxLod.
    theShaderGlobals.properties.Set("SHAr", Vector4{1, 2, 3, 4});
    DataAsset* asset = nullptr;
    REQUIRE(ReadDataAsset(R"({"type": "GlobalShaderConfig", "pbrConfig": {"environment_exposure": 2}})", asset) == "");

    const PropertySet& globals = theShaderGlobals.properties;
    CHECK(GlobalShaderConfig::Instance() == asset);
    CHECK(globals.Get<float>("environment_exposure") == 2);
    CHECK(globals.Get<Vector4>("SHAr") == Vector4{1, 2, 3, 4});
    CHECK(!globals.Find("maxLod"));
}

TEST_CASE("environment lighting: a baked sky ends with its level or its asset, and returns with the level") {
    auto isBaked = [] { return theShaderGlobals.properties.Get<Vector4>("SHC").w != 0; };
    std::vector<GlobalShaderConfig*> skies;
    std::vector<GlobalShaderController*> levels;
    for (int i = 0; i < 2; ++i) {
        auto* sky = skies.emplace_back(Create<GlobalShaderConfig>());
        sky->pbrConfig.SHConfig.SH9Value.SHParams.assign(7, Vector4{0, 0, 0, 1});
        sky->IsApplyChangePerFrame = false;
        sky->OnEnable();
        // The level is placed inactive so that it already has its config when it is first enabled.
        auto* level = levels.emplace_back(&stage::Place<GlobalShaderController>({}, false));
        level->globalShaderConfig = sky;
        level->Owner().SetActive(true);
    }

    // The two levels overlap. Closing the newer one must leave the sky of the older one in place,
    // and only closing both removes the baked light.
    levels[1]->Owner().SetActive(false);
    CHECK(isBaked());
    levels[0]->Owner().SetActive(false);
    CHECK(!isBaked());
    levels[0]->Owner().SetActive(true);
    CHECK(isBaked());
    // The level of this sky is closed, so destroying the sky changes nothing. The other sky is in
    // use, and its light has to go with the asset although its level is still open.
    DestroyNow(skies[1]);
    CHECK(isBaked());
    DestroyNow(skies[0]);
    CHECK(!isBaked());
}
