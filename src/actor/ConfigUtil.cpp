/*
 * Fills and reads the process-wide battle constants: coefficients, collision filters and buff
 * materials.
 */
#include "actor/ConfigUtil.h"

#include "core/CommonUtility.h"
#include "engine/render/Shader.h"
#include "framework/filesystem/FileSystemUtil.h"

namespace morvane {

int32_t DamageCoefficientParam::GetK(int index) const {
    // The index counts from 1, so 3 reads array element 2, which is K3.
    return index >= 1 && index <= 5 ? std::array{K1, K2, K3, K4, K5}[index - 1] : 0;
}

float DamageCoefficientParam::GetKRate(int index) const {
    return static_cast<float>(GetK(index)) * CommonUtility::WAN_RATE;
}

void ConfigUtil::Init() {
    // Cleared first, so that calling Init again leaves the same elements.
    vCollisionFilterElements.Clear();
    for (int32_t element : {1, 0, 5, 6}) vCollisionFilterElements.Add(element);

    vMonsterCollisionFilterElements.Clear();
    for (int32_t element : {2, 3, 4, 7}) vMonsterCollisionFilterElements.Add(element);
}

uint16_t ConfigUtil::GetObstacleFilter(EActorType type) {
    auto index = static_cast<size_t>(type);
    // A type beyond the table gets 0, an empty mask.
    return index < bitObstacleIgnoreFilter.size() ? bitObstacleIgnoreFilter[index] : 0;
}

bool ConfigUtil::GetBuffMaterial(EBuffEffectBit type, Material*& material, std::string& propertyName) {
    // Reset first, so that a callback which fills in nothing leaves no old values with the caller.
    material = nullptr;
    propertyName.clear();
    return OnBuffEffectFunc(type, material, propertyName);
}

void ConfigUtil::EnableSupportInstancing(bool bEnable) {
    ms_bSupportInstance = bEnable;
    if (!bEnable) theShaderGlobals.keywords.Enable("VELMO_SUPPORT_INSTANCING", false);
}

int64_t ConfigUtil::ConverVersion(std::string_view version) {
    return FileSystemUtil::ConverVersion(std::string(version));
}

}
