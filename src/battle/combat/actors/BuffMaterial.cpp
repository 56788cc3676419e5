#include "battle/combat/actors/BuffMaterial.h"

#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"
#include "actor/ConfigUtil.h"
#include "engine/render/Material.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "skill/buff/BufferState.h"

namespace morvane {

static constexpr float BuffMaterialFadeSeconds = 0.5f;

AInstanceAble* BuffMaterial::GetModel() const {
    return m_Agent.GetActor() ? m_Agent.GetActor()->GetObjectAble() : nullptr;
}

void BuffMaterial::OnBegin(BufferState& buff) {
    ShowEffect(buff.running_duration - buff.running_delta);
    if (buff.effectMaterial.empty()) return;

    AssetOperiaon* request =
        FileSystemUtil::AsyncReadFile(buff.effectMaterial, {this, &BuffMaterial::OnEffectMaterial});
    if (request) request->userData = &buff;
}

// The first of the actor's effects that has a material.
void BuffMaterial::ShowEffect(FFloat seconds) {
    for (int bit = 0; GetModel() && bit < static_cast<int>(EBuffEffectBit::Count); ++bit) {
        const auto effect = static_cast<EBuffEffectBit>(bit);
        Material* material = nullptr;
        std::string property;
        if (!m_Agent.IsBuffEffect(effect) || !ConfigUtil::GetBuffMaterial(effect, material, property)) continue;

        m_BuffEffectType = effect;
        if (GetModel()) GetModel()->LerpToMaterial(material, BuffMaterialFadeSeconds, 0, seconds.ToFloat(), property);
        return;
    }
}

void BuffMaterial::OnEffectMaterial(AssetOperiaon& request) {
    const auto* buff = request.userData.As<BufferState>();
    auto* material = request.GetOrigin<Material>();
    if (!material || !buff || buff->IsRetired()) return; // nothing would take the material off again

    request.pAsset->Grab();
    ReleaseAsset();
    m_pMaterialEffectAssetRef = request.pAsset;
    if (GetModel()) GetModel()->LerpToMaterial(material, BuffMaterialFadeSeconds, 0);
}

void BuffMaterial::OnEnd(const BufferState& buff) {
    const bool hasEffectEnded = m_BuffEffectType != EBuffEffectBit::Count && !m_Agent.IsBuffEffect(m_BuffEffectType);
    const bool hasOwnMaterial = !buff.effectMaterial.empty();

    if (hasEffectEnded) m_BuffEffectType = EBuffEffectBit::Count;
    if (hasOwnMaterial) ReleaseAsset();
    if ((hasEffectEnded || hasOwnMaterial) && GetModel()) GetModel()->FadeoutMaterial();
}

void BuffMaterial::Reset() {
    m_BuffEffectType = EBuffEffectBit::Count;
    ReleaseAsset();
}

void BuffMaterial::ReleaseAsset() {
    constexpr float KeepSeconds = 60;
    if (Asset* asset = std::exchange(m_pMaterialEffectAssetRef, nullptr).Get()) asset->Release(KeepSeconds);
}

}
