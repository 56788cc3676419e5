/*
 * Prepares stored tree data for running. Index builds the GUID and name maps and rejects duplicate
 * keys; Init then links variables, ports and nodes through a tree and resolves the structures. The
 * maps point into the data's own vectors, so Index has to succeed before Init, and a copy starts
 * without maps and builds its own on its first load.
 */
#include "agenttree/AgentTreeData.h"

#include "agenttree/AgentTree.h"

#include <cassert>

namespace morvane::AT {

REGISTER(AAgentTreeData)
REGISTER(AgentTreeData)

const RuntimeStruct RuntimeStruct::DEFAULT;

AgentTreeCoreData::AgentTreeCoreData(const AgentTreeCoreData& other) {
    CopyFields(FieldsOf<AgentTreeCoreData>(), &other, this);
    Locals.ForEach([]<class V>(V& variable) {
        if constexpr (IsListKind(V::Code)) // lists would otherwise stay shared
            if (auto& list = variable.mValueDef) list = std::make_shared<typename V::Value::element_type>(*list);
    });
}

void AgentTreeCoreData::Clear() {
    assert(m_nTrees == 0 && "trees still run on this data");
    // Assigning a fresh object also resets m_bIndexed, so refilled data is indexed again at its
    // next load.
    bool wasEnabled = bEnable;
    *this = {};
    bEnable = wasEnabled;
}

std::string AgentTreeCoreData::Index() {
    if (m_bIndexed) return {};

    // A failed attempt leaves m_bIndexed false and the maps partly filled; without clearing, a
    // retry would report false duplicates.
    m_Variables.Clear();
    m_vNodes.Clear();
    m_vRefPorts.Clear();
    m_vStructData.Clear();
    auto twice = [](const char* what, const std::string& key) { return "there are two " + (what + (' ' + key)); };

    if (const Variable* variable = Locals.InitRuntime(m_Variables, m_nMaxGUID))
        return twice("variables", std::to_string(variable->GUID));

    // Both node types share one GUID space: an action node and an API node with GUID 12 count as
    // duplicates.
    std::vector<ExcudeNode*> nodes;
    for (ActionNode& node : vNodes) nodes.push_back(&node);
    for (APINode& node : vATApis) nodes.push_back(&node);
    for (ExcudeNode* node : nodes)
        if (!m_vNodes.Add(node->GUID, node)) return twice("nodes", std::to_string(node->GUID));

    for (RefPort& port : RefPorts)
        if (!m_vRefPorts.Add(port.id, &port)) return twice("reference ports", std::to_string(port.id));
    for (StructData& data : StructDatas)
        if (!m_vStructData.Add(data.structName, {})) return twice("structures", data.structName);
    m_bIndexed = true;
    return {};
}

void AgentTreeCoreData::Init(AgentTree& tree) {
    Locals.ForEach([&](Variable& variable) { variable.Init(tree); });
    for (RefPort& port : RefPorts) port.Init(tree);
    for (ActionNode& node : vNodes) node.Init(tree);
    for (APINode& node : vATApis) node.Init(tree);

    for (StructData& data : StructDatas) {
        auto& members = m_vStructData[data.structName].members;
        // Init runs for each tree that loads the data, and this keeps a second tree from appending
        // the same members again.
        if (!members.empty()) continue;
        for (int guid : data.variables)
            if (Variable* variable = tree.FindVariable(guid)) members.push_back(variable);
    }
}

}
