/*
 * Hands out variables by kind, reusing idle ones from a pool per kind before constructing new
 * ones, and takes them back destroyed. Global variables go through the same creation path but stay
 * owned by the map.
 */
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

    // An editor variable bypasses the pool, so it is always newly constructed and carries nothing
    // over from earlier use.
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
    idle.Return(*pVar.release()); // expires all bindings to it
}

Variable* VariableFactory::GetGlobalVariable(int guid, EVariableType newType) {
    // A known variable is returned whatever its kind: an Int requested as a Float becomes null in
    // the public template, not a replacement.
    if (auto* known = m_vGlobalVariables.Find(guid)) return known->get();
    if (newType == EVariableType::Null) return nullptr;
    return (m_vGlobalVariables[guid] = NewVariableByType(newType, guid)).get();
}

}
