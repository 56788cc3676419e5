#pragma once

#include "agenttree/ActionNode.h"
#include "agenttree/EnterNode.h"
#include "agenttree/VariableSerializes.h"

namespace morvane::AT {

// A named group of variables: as stored, and at run time.
struct StructData {
    std::string structName;
    std::vector<int> variables; // GUIDs
    FIELDS(structName, variables)
};
struct RuntimeStruct {
    std::vector<Variable*> members;
    static const RuntimeStruct DEFAULT; // without members
};

// A tree as the editor stores it. Trees run on these very nodes and variables, so all that are loaded from the same
// data share them, and from the first load on nothing may be added or taken out. A tree that is to be alone needs a
// copy.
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
    AgentTreeCoreData(const AgentTreeCoreData& other); // no tree has run on a copy
    AgentTreeCoreData(AgentTreeCoreData&&) = default;
    AgentTreeCoreData& operator=(AgentTreeCoreData&&) = default;

    void Clear(); // not while a tree runs on it

private:
    friend class AgentTree;

    // Brings all under their GUIDs, once. Answers an empty text, or what occurs twice.
    std::string Index();
    // Leads ports, nodes and tasks to each other, once, and looks up the bindings of the variables.
    void Init(AgentTree& tree);

    bool m_bIndexed = false;
    int m_nTrees = 0; // that run on it
    int m_nMaxGUID = 0;
    VariableMap m_Variables;
    OrderedMap<int, ExcudeNode*> m_vNodes;
    OrderedMap<int, RefPort*> m_vRefPorts;
    OrderedMap<std::string, RuntimeStruct> m_vStructData;
};

// The asset that holds a tree. Trees keep the data beyond the asset's end.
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
