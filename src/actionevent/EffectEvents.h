#pragma once

#include "actionevent/BaseEventParameter.h"

namespace morvane {

class AInstanceAble;
class PropertyEffecter;

struct ParticleEventParameter : BaseEventParameter {
    EVENT(ParticleEventParameter, Particle)

    std::string partile; // the effect's prefab
    std::string parent_slot;
    Vector3 offset, euler;
    float scale = 1;
    float speed = -1; // negative keeps the effect's own speed
    uint8_t bindBit = 7;
    float lifeTime = -1; // negative gives 10 seconds
    bool visibleSyncOwner = true;
    FIELDS(partile, parent_slot, offset, euler, scale, speed, bindBit, lifeTime, visibleSyncOwner)

    uint8_t GetBindBit() const override { return bindBit; }
    Vector3 GetOffset() const override { return offset; }
    std::string_view GetParentSlot() const override { return parent_slot; }
    void CollectPreload(AFramework*, std::vector<std::string>& vFiles, std::set<std::string>&) override;
};

// Describes an effect for another module to spawn; travels as user data.
struct ParticleParam {
    std::string particleFile, bindSlot;
    Vector3 bindOffset, bindRotateOffset;

    bool IsValid() const { return !particleFile.empty(); }
};

struct SoundEventParameter : BaseEventParameter {
    EVENT(SoundEventParameter, Sound)

    enum class ESoundType : uint8_t { Effect = 0, BG = 1, StopEffect = 2, StopBG = 3 };

    ESoundType soundType = ESoundType::Effect;
    std::string strFile; // an asset, or "event:/..." of the audio system
    uint32_t audioId = 0;
    SharedCurve Fade;
    bool use3D = false;
    float minVolume = 1, maxVolume = 1;
    bool mixBG = false;
    int32_t mixGroup = 0;
    FIELDS(soundType, strFile, audioId, Fade, use3D, minVolume, maxVolume, mixBG, mixGroup)

    void CollectPreload(AFramework*, std::vector<std::string>&, std::set<std::string>& vAssets) override;
};

// An effect stretched between two nodes.
struct LineLinkEventParameter : BaseEventParameter {
    EVENT(LineLinkEventParameter, LineLink)

    std::string linkEffect, startSlot, endSlot;
    bool linkLock = false;   // to each locked target, rather than from the parent node to the target node
    float breakDistance = 0; // it ends once the nodes are this close
    float breakTime = 0;
    FIELDS(linkEffect, startSlot, endSlot, linkLock, breakDistance, breakTime)

    void CollectPreload(AFramework*, std::vector<std::string>& vFiles, std::set<std::string>&) override;
};

// Moves a material property of actors to a value and back.
struct PropertyEffectParameter : BaseEventParameter {
    EVENT(PropertyEffectParameter, PropertyEffect)

    enum class EValueType : int32_t { Value = 0, Vector = 1, Color = 2 };
    enum EApplayFlag : int32_t { MySelf = 1, Friend = 2, Enemy = 4 };

    EValueType valueType = EValueType::Value;
    int32_t applayFlag = MySelf;
    std::string propertyName;
    Vector4 valueVector;
    bool pingpong = true;
    SharedCurve lerpCurve;
    FIELDS(valueType, applayFlag, propertyName, valueVector, pingpong, lerpCurve)

    void ApplayEffect(PropertyEffecter* effector, AInstanceAble* pAble) const; // does nothing if either is null
};

}
