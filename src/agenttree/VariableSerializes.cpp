/*
 * Makes a tree's stored variables findable by GUID and clones them through the factory. The map
 * points into the stored vectors, so adding to or clearing those vectors leaves it dangling.
 */
#include "agenttree/VariableSerializes.h"

#include "agenttree/AgentTreeManager.h"

namespace morvane::AT {

const Variable* VariableSerializes::InitRuntime(VariableMap& vMap, int& maxInstance) {
    const Variable* duplicate = nullptr;
    ForEach([&]<class V>(V& variable) {
        // Serialized strings and lists are empty, never null.
        if constexpr (std::is_same_v<V, VariableString>) variable.mValueDef = variable.mValueDef.value_or("");
        if constexpr (IsListKind(V::Code))
            if (!variable.mValueDef) variable.mValueDef = std::make_shared<typename V::Value::element_type>();

        // A duplicate does not stop the scan: GUIDs 3, 9, 3 still raise maxInstance from 0 to 9.
        if (!vMap.Add(variable.GUID, &variable) && !duplicate) duplicate = &variable;
        maxInstance = std::max(maxInstance, variable.GUID);
    });
    return duplicate;
}

std::vector<std::unique_ptr<Variable>> VariableSerializes::CloneNew(bool bIncludeGuid) {
    std::vector<std::unique_ptr<Variable>> clones;
    ForEach([&](Variable& variable) {
        auto& manager = AgentTreeManager::getInstance();
        clones.push_back(manager.NewVariableByType(variable.Kind(), bIncludeGuid ? variable.GUID : 0));
        // Passing false keeps the GUID that the factory has just assigned.
        clones.back()->Copy(variable, false);
    });
    return clones;
}

}
