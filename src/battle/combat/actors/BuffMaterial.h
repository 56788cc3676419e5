#pragma once

#include "actor/BuffKinds.h"
#include "core/FFloat.h"
#include "framework/filesystem/AssetOperiaon.h"

namespace morvane {

class ActorAgent;
class AInstanceAble;
class BufferState;

// The part of GameActorAgent that shows buffs on the actor's model: by the material of a buff effect, or by the one
// that a buff names.
class BuffMaterial : public Tracked {
public:
    explicit BuffMaterial(ActorAgent& agent) : m_Agent(agent) {}
    ~BuffMaterial() { Reset(); }

    void OnBegin(BufferState& buff);
    void OnEnd(const BufferState& buff);
    void Reset();

private:
    AInstanceAble* GetModel() const;
    void ShowEffect(FFloat seconds);
    void OnEffectMaterial(AssetOperiaon& request);
    void ReleaseAsset();

    ActorAgent& m_Agent;
    EBuffEffectBit m_BuffEffectType = EBuffEffectBit::Count; // the effect that is shown; Count for none
    Ref<Asset> m_pMaterialEffectAssetRef;                    // holds one reference
};

}
