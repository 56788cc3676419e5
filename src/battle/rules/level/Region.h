#pragma once

#include "actor/attributes/AttrParams.h"
#include "actor/attributes/ISvrActorData.h"
#include "core/Variables.h"
#include "world/AWorldNode.h"
#include "world/ETerrainHeightType.h"

#include <memory>

namespace morvane {

// One node that a region spawns. The world's callbacks get a copy of it when the node is created.
struct SpawnActor : ISvrActorData {
    FVector3 position, rotate, scale;
    EActorType nodeType = EActorType::Player;
    ETerrainHeightType terrainHeightType = ETerrainHeightType::None;
    uint8_t camp = 0, attackGroup = 0;
    uint32_t configID = 0;
    int32_t assignID = 0; // the node's id; 0: any
    bool actived = false;
    std::vector<uint32_t> events;
    uint8_t teamRow = 0; // 0 in the front half of its region, 1 in the back half
    int32_t userType = 0;
    const IContextData* configData = nullptr; // the game sets it from `configID`; without it no node is created
    uint16_t externLevel = 0;
    std::shared_ptr<const IAttrParam> externAttr;
    bool bReplaceBaseAttr = false;
    UserData userData;
    Ref<AWorldNode> pNode; // set when it is spawned, if it is an actor

    uint32_t GetConfigID() const override { return configID; }
    uint16_t GetLevel() const override { return externLevel; }
    const IContextData* GetContextData() const override { return configData; }
    void SetExternLevel(uint16_t level, bool bAmount) override {
        externLevel = static_cast<uint16_t>(bAmount ? externLevel + level : level);
    }

    int64_t GetGUID() const override { return 0; }
    uint16_t GetExternLevel() const override { return 0; }
    uint8_t GetCareerID() const override { return 0; }
    uint32_t GetWeight() const override { return 0; }
    uint32_t GetBWeight() const override { return 0; }
    const std::vector<UserData>* GetSkills() const override { return nullptr; }
    const std::vector<SlotAvatar>* GetSlotAvatars() const override { return nullptr; }

    void Destroy() {
        if (AWorldNode* node = std::exchange(pNode, nullptr).Get()) node->Destroy();
    }
};

// One wave of a level.
struct Region {
    static const Region DEF;

    int regionId = -1;                  // from 1, in the order of loading
    int npcRegion = -1;                 // the wave's number; 0 if it holds only elements
    FFloat activeRadius, visibleRadius; // the phases begin at half of each; see BattleRegions
    FVector3 position;
    std::vector<SpawnActor> actors;
    std::vector<Variable1> matchCamps;
    std::vector<std::shared_ptr<const IAttrParam>> externAttrs; // added to each of the region's actors

    bool IsValid() const { return regionId >= 0 && !actors.empty(); }
    void Destroy() { *this = {}; }
};
inline const Region Region::DEF;

}
