#pragma once

#include "agenttree/ActionNode.h"
#include "agenttree/EnterNode.h"
#include "agenttree/VariableSerializes.h"

namespace morvane::AT {

// A named group of variables: StructData is the stored form, RuntimeStruct the resolved one.
struct StructData {
    std::string structName;
    std::vector<int> variables; // GUIDs
    FIELDS(structName, variables)
};
struct RuntimeStruct {
    std::vector<Variable*> members;
    static const RuntimeStruct DEFAULT; // without members
};

// A tree as the editor stores it. Loaded trees run directly on these nodes and variables, so all trees of one data
// object share their state; load a copy to get an independent tree. Nothing may be added or removed after the first
// load.
class AgentTreeCoreData {
public:
    bool bEnable = false; // data that is not enabled is not loaded
    VariableSerializes Locals;
    std::vector<ActionNode> vNodes;
    std::vector<APINode> vATApis;
    std::vector<Task> Tasks;
    std::vector<StructData> StructDatas;
    std::vector<RefPort> RefPorts;
    FIELDS(bEnable, Locals, vNodes, vATApis, Tasks, StructDatas, RefPorts)

    AgentTreeCoreData() = default;
    AgentTreeCoreData(const AgentTreeCoreData& other); // copies only the authored state
    AgentTreeCoreData(AgentTreeCoreData&&) = default;
    AgentTreeCoreData& operator=(AgentTreeCoreData&&) = default;

    void Clear(); // only while no tree uses the data

private:
    friend class AgentTree;

    // Builds the GUID maps once. Returns an error message if a key occurs twice, otherwise an empty string.
    std::string Index();
    // Links the ports and nodes (once) and resolves the variables' bindings.
    void Init(AgentTree& tree);

    bool m_bIndexed = false;
    int m_nTrees = 0; // loaded trees that use this data
    int m_nMaxGUID = 0;
    VariableMap m_Variables;
    OrderedMap<int, ExcudeNode*> m_vNodes;
    OrderedMap<int, RefPort*> m_vRefPorts;
    OrderedMap<std::string, RuntimeStruct> m_vStructData;
};

// The asset that holds a tree's data. Loaded trees keep the data alive after the asset is destroyed.
class AAgentTreeData : public DataAsset {
    TYPE(AAgentTreeData, DataAsset)
public:
    std::shared_ptr<AgentTreeCoreData> Data;
    FIELDS(Data)

protected:
    AAgentTreeData() = default;
};

class AgentTreeData : public AAgentTreeData {
    TYPE(AgentTreeData, AAgentTreeData)
};

}
