#pragma once

#include "actor/attributes/AttrParams.h"
#include "battle/rules/BattleKinds.h"
#include "core/IContextData.h"
#include "world/EActorType.h"

namespace morvane {

// One kind of actor, as the game's table describes it. Every actor of the sample is created from such a row.
struct ActorRow : IContextData {
    uint32_t id = 0;
    std::string name;
    EActorType kind = EActorType::Player;
    EMonsterType monsterType = EMonsterType::Normal;
    std::string graph; // the name of its action graph
    std::string model; // the path of its prefab; empty for an actor without a model
    float modelHeight = 2;
    BaseAttrParam attributes;
    std::vector<uint32_t> skills; // keys of the table of skills
    std::vector<uint32_t> drops;  // keys of the table of drops
    FIELDS(id, name, kind, monsterType, graph, model, modelHeight, attributes, skills, drops)

    ActorRow() { attributes.AttackSpeedRate = 1; } // at 0 its attacks would never advance
};

}
