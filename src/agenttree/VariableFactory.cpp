#include "agenttree/VariableFactory.h"

#include "agenttree/AgentTreeManager.h"
#include "agenttree/VariableSerializes.h"

namespace morvane::AT {

static std::unique_ptr<Variable> MakeVariable(EVariableType type) {
#define KIND(Name)                                                                                                     \
    if (type == Variable##Name::Code) return std::make_unique<Variable##Name>();
    AT_VARIABLE_KINDS(KIND)
#undef KIND
    return nullptr;
}

std::unique_ptr<Variable> VariableFactory::NewVariableByType(EVariableType type, int nGUID, bool bEditor) {
    if (type <= EVariableType::Null || static_cast<size_t>(type) >= m_Pool.size()) return nullptr;
    std::unique_ptr<Variable> variable(bEditor ? nullptr : m_Pool[static_cast<size_t>(type)].TakeIdle());
    if (variable) variable->Destroy();
    else variable = MakeVariable(type);
    variable->GUID = nGUID ? nGUID : AgentTreeManager::AutoGUID();
    if (OnNewVariable) OnNewVariable(*variable);
    return variable;
}

void VariableFactory::Recycel(std::unique_ptr<Variable> pVar) {
    if (!pVar) return;
    pVar->Destroy();
    auto& idle = m_Pool[static_cast<size_t>(pVar->Kind())];
    idle.Return(*pVar.release()); // what was bound to it is no longer
}

Variable* VariableFactory::GetGlobalVariable(int guid, EVariableType newType) {
    if (auto* known = m_vGlobalVariables.Find(guid)) return known->get();
    if (newType == EVariableType::Null) return nullptr;
    return (m_vGlobalVariables[guid] = NewVariableByType(newType, guid)).get();
}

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
