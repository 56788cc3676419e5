#pragma once

#include "actionstate/ActionGraphData.h"
#include "engine/scene/EngineObject.h"

namespace morvane {

// Events that every state of one kind carries, in every graph.
struct GSA_EventData {
    EActionStateType eType = EActionStateType::Idle;
    uint32_t tag = 0;
    ActionEventCore eventCore;
    FIELDS(eType, tag, eventCore)
};

// Stances, states and rules that all graphs naming this template share.
struct GSA_ActionGraphTemplate : IActionGraphData {
    std::string strName;
    FIELDS(strName, stance_desc, action_state_cancle, succeed_action_state)
};

// The rules that hold for all graphs.
struct GlobalSucceedAction {
    std::vector<GSA_SucceedData> Succeeds;
    std::vector<GSA_CanceldData> Cancels;
    std::vector<GSA_EventData> Events;
    std::vector<GSA_ActionGraphTemplate> GraphTemplates;
    FIELDS(Succeeds, Cancels, Events, GraphTemplates)

    // Hooks for tools; the loader does the work.
    void Init() {}
    void Apply() {}
};

// The asset that holds a GlobalSucceedAction as JSON.
class AGlobalSucceedData : public DataAsset {
    TYPE(AGlobalSucceedData, DataAsset)
public:
    std::string jsonConent;
    FIELDS(jsonConent)
};

// The asset that lists all graphs. Each text asset holds one ActionGraphData as JSON and gives it its name.
class AActionGraphAssets : public DataAsset {
    TYPE(AActionGraphAssets, DataAsset)
public:
    std::vector<Ref<TextAsset>> datas;
    FIELDS(datas)
};

}
