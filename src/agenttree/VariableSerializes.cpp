#include "agenttree/VariableSerializes.h"

#include "agenttree/AgentTreeManager.h"

namespace morvane::AT {

const Variable* VariableSerializes::InitRuntime(VariableMap& vMap, int& maxInstance) {
    const Variable* twice = nullptr;
    ForEach([&]<class V>(V& variable) {
        // Stored texts and lists are empty rather than missing.
        if constexpr (std::is_same_v<V, VariableString>) variable.mValueDef = variable.mValueDef.value_or("");
        if constexpr (IsListKind(V::Code))
            if (!variable.mValueDef) variable.mValueDef = std::make_shared<typename V::Value::element_type>();
        if (!vMap.Add(variable.GUID, &variable) && !twice) twice = &variable;
        maxInstance = std::max(maxInstance, variable.GUID);
    });
    return twice;
}

std::vector<std::unique_ptr<Variable>> VariableSerializes::CloneNew(bool bIncludeGuid) {
    std::vector<std::unique_ptr<Variable>> clones;
    ForEach([&](Variable& variable) {
        auto& manager = AgentTreeManager::getInstance();
        clones.push_back(manager.NewVariableByType(variable.Kind(), bIncludeGuid ? variable.GUID : 0));
        clones.back()->Copy(variable, false);
    });
    return clones;
}

}
