#pragma once

#include "actor/BuffKinds.h"
#include "engine/render/Material.h"
#include "framework/filesystem/AssetOperiaon.h"

namespace morvane {

class ActorAgent;
class BufferState;

// The part of GameActorAgent that shows buffs on the actor's model: by the material of a buff effect, or by the one
// that a buff names. The newest look shows; when it ends, the one before it returns.
class BuffMaterial : public Tracked {
public:
    explicit BuffMaterial(ActorAgent& agent) : m_Agent(agent) {}
    ~BuffMaterial() { Reset(); }

    void OnBegin(BufferState& buff);
    void OnEnd(const BufferState& buff);
    void Show(); // call it when the actor has got another model
    void Reset();

private:
    struct Look {
        EBuffEffectBit effect = EBuffEffectBit::Count; // of the actor; Count: the look of `buff`
        Ref<BufferState> buff;
        Ref<Asset> asset; // the material that `buff` names, null while it loads; holds one reference
    };

    void OnEffectMaterial(AssetOperiaon& request);
    void RefreshEffect(bool isNewest);
    template<class Test> void Drop(const Test& isDropped);

    ActorAgent& m_Agent;
    std::vector<Look> m_vLooks; // the newest last
    Ref<Material> m_pShown;
    Ref<const Tracked> m_ModelUse; // of the model on which it shows
};

}
