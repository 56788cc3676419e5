/*
 * Pins down ConfigUtil's battle constants, version parsing and instancing switch, including what
 * out-of-range or malformed input must give.
 */
#include "actor/ConfigUtil.h"
#include "engine/render/Shader.h"

#include <doctest/doctest.h>

using namespace morvane;

TEST_CASE("battle constants: lookups outside their range give 0") {
    DamageCoefficientParam coefficients{1, 2, 2500, 4, 5};
    CHECK(coefficients.GetK(0) == 0);
    CHECK(coefficients.GetK(5) == 5);
    CHECK(coefficients.GetK(6) == 0);
    // Numbers count from 1, so 3 picks the 2500, and the rate is in ten-thousandths: 2500 / 10000
    // = 0.25.
    CHECK(coefficients.GetKRate(3) == doctest::Approx(0.25));
    CHECK(ConfigUtil::GetObstacleFilter(EActorType::Count) == 0);
    CHECK(ConfigUtil::ConverVersion("1.0.12") == 1012);
    CHECK(ConfigUtil::ConverVersion("1.a") == 0);
}

TEST_CASE("battle constants: instancing that was switched off keeps its keyword off") {
    theShaderGlobals.keywords.Enable("VELMO_SUPPORT_INSTANCING");
    ConfigUtil::IsSupportInstancing(false);
    // Being supported again must not bring the keyword back.
    ConfigUtil::IsSupportInstancing(true);
    CHECK(ConfigUtil::IsSupportInstancing());
    CHECK(!theShaderGlobals.keywords.Has("VELMO_SUPPORT_INSTANCING"));
}
