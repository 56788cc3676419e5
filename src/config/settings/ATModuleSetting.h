#pragma once

#include "framework/data/CurrentAsset.h"

namespace morvane {

namespace AT {
class AAgentTreeData;
}

// Names the agent trees of the game's core modules. The sound manager loads its own; the scripts load the others.
class ATModuleSetting : public CurrentAsset<ATModuleSetting> {
    TYPE(ATModuleSetting, DataAsset)
public:
    Ref<AT::AAgentTreeData> mainAT, uiMgrAT, soundAT, dialogSystemAT;
    std::vector<Ref<AT::AAgentTreeData>> stateATs;

    // All return null without a current asset.
    static AT::AAgentTreeData* MainAT() { return Read(&ATModuleSetting::mainAT, nullptr).Get(); }
    static AT::AAgentTreeData* UIMgrAT() { return Read(&ATModuleSetting::uiMgrAT, nullptr).Get(); }
    static AT::AAgentTreeData* SoundAT() { return Read(&ATModuleSetting::soundAT, nullptr).Get(); }
    static AT::AAgentTreeData* DialogSystemAT() { return Read(&ATModuleSetting::dialogSystemAT, nullptr).Get(); }
    static AT::AAgentTreeData* GetStateAT(int state);

    FIELDS(mainAT, uiMgrAT, soundAT, dialogSystemAT, stateATs)
};

}
