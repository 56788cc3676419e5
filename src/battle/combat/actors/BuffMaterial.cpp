/*
 * Chooses the material that an actor's model wears because of its buffs. A begin, an end and a
 * finished load edit one list of looks and then call Show, which searches the list from the back
 * and hands the first material it finds to the model. The agent's effect bits must be up to date
 * before OnBegin and OnEnd, since RefreshEffect reads them there.
 */
#include "battle/combat/actors/BuffMaterial.h"

#include "actor/Actor.h"
#include "actor/agent/ActorAgent.h"
#include "actor/ConfigUtil.h"
#include "framework/filesystem/FileSystemUtil.h"
#include "skill/buff/BufferState.h"

namespace morvane {

static Material* MaterialOf(EBuffEffectBit effect) {
    Material* material = nullptr;
    std::string property;
    return ConfigUtil::GetBuffMaterial(effect, material, property) ? material : nullptr;
}

void BuffMaterial::OnBegin(BufferState& buff) {
    RefreshEffect(true);
    Show();
    if (buff.effectMaterial.empty()) return;

    AssetOperiaon* request =
        FileSystemUtil::AsyncReadFile(buff.effectMaterial, {this, &BuffMaterial::OnEffectMaterial});
    if (!request) return;
    request->userData = &buff;
    m_vLooks.push_back({EBuffEffectBit::Count, &buff, nullptr}); // keeps its place among the looks while it loads
}

void BuffMaterial::OnEffectMaterial(AssetOperiaon& request) {
    const auto* buff = request.userData.As<BufferState>();
    // The entry of an effect has neither a buff nor an asset, so without the test of `buff` a null
    // one would match it.
    const auto look = std::ranges::find_if(
        m_vLooks, [&](const Look& waiting) { return buff && waiting.buff.Get() == buff && !waiting.asset; });
    // If the buff ended while its material was loading, its entry is gone and no reference is
    // taken.
    if (!request.GetOrigin<Material>() || look == m_vLooks.end()) return;

    request.pAsset->Grab();
    look->asset = request.pAsset;
    Show();
}

void BuffMaterial::OnEnd(const BufferState& buff) {
    Drop([&](const Look& look) { return look.effect == EBuffEffectBit::Count && look.buff.Get() == &buff; });
    RefreshEffect(false);
    Show();
}

void BuffMaterial::Reset() {
    Drop([](const Look&) { return true; });
    m_pShown = nullptr;
    m_ModelUse = nullptr;
}

// Of the actor's effects, the first that has a material counts. One that only comes up again is not the newest look.
void BuffMaterial::RefreshEffect(bool isNewest) {
    auto effect = EBuffEffectBit::Count;
    for (int bit = 0; bit < static_cast<int>(EBuffEffectBit::Count) && effect == EBuffEffectBit::Count; ++bit) {
        const auto candidate = static_cast<EBuffEffectBit>(bit);
        if (m_Agent.IsBuffEffect(candidate) && MaterialOf(candidate)) effect = candidate;
    }

    auto shown = std::ranges::find_if(m_vLooks, [](const Look& look) { return look.effect != EBuffEffectBit::Count; });
    // After an end the entry changes in place: if it lies below a buff's own material, the next
    // effect takes that lower place and the buff's material stays on top. After a begin it is
    // erased and added at the back.
    if (shown != m_vLooks.end() && !isNewest && effect != EBuffEffectBit::Count) shown->effect = effect;
    if (shown != m_vLooks.end() && shown->effect == effect) return;

    if (shown != m_vLooks.end()) m_vLooks.erase(shown);
    if (effect != EBuffEffectBit::Count) m_vLooks.push_back({effect, nullptr, nullptr});
}

template<class Test> void BuffMaterial::Drop(const Test& isDropped) {
    constexpr float KeepSeconds = 60;
    for (size_t i = 0; i < m_vLooks.size();) {
        const Ref<Asset> asset = m_vLooks[i].asset;
        if (!isDropped(m_vLooks[i])) {
            ++i;
            continue;
        }
        m_vLooks.erase(m_vLooks.begin() + static_cast<ptrdiff_t>(i));
        if (asset) asset->Release(KeepSeconds);
    }
}

// A look stays until it is replaced: buffs stand still in a pause, and the material's own time would not.
void BuffMaterial::Show() {
    constexpr float FadeSeconds = 0.5f;
    AInstanceAble* model = m_Agent.GetActor() ? m_Agent.GetActor()->GetObjectAble() : nullptr;
    if (!model) return;

    Material* material = nullptr;
    // An entry that is still loading yields no material and is passed over, so an older look shows
    // until OnEffectMaterial fills it in.
    for (size_t i = m_vLooks.size(); i-- > 0 && !material;) {
        const Look& look = m_vLooks[i];
        if (look.asset) material = look.asset->GetOrigin<Material>();
        else if (look.effect != EBuffEffectBit::Count) material = MaterialOf(look.effect);
    }
    const bool isSameModel = m_ModelUse.Get() == &model->CurrentUse();
    if (m_pShown.Get() == material && isSameModel) return;

    // Only a material put on during this same use of the model has to fade out.
    const bool isShown = m_pShown && isSameModel;
    m_pShown = material;
    m_ModelUse = &model->CurrentUse();
    if (material) model->LerpToMaterial(material, FadeSeconds, 0);
    else if (isShown) model->FadeoutMaterial();
}

}
