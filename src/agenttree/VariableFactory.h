#pragma once

#include "agenttree/Variable.h"
#include "engine/base/OrderedMap.h"
#include "engine/base/Pool.h"

#include <array>
#include <functional>

namespace morvane::AT {

// Creates and pools variables at run time. Also holds the global variables, which every tree can find by GUID.
class VariableFactory {
public:
    static constexpr size_t PoolMax = 32; // pooled variables per type

    // Called for every variable that is handed out.
    static inline std::function<void(Variable&)> OnNewVariable;

    // A reused variable keeps whatever its `Destroy` left, except the GUID. A GUID of 0 requests a new one. Returns
    // null for an invalid type.
    std::unique_ptr<Variable> NewVariableByType(EVariableType type, int nGUID, bool bEditor = false);
    void Recycel(std::unique_ptr<Variable> pVar);

    // Returns null if the variable does not exist or is not a T.
    template<class T> T* GetGlobalVariable(int guid, bool bAutoNew) {
        return VariableAs<T>(GetGlobalVariable(guid, bAutoNew ? T::Code : EVariableType::Null));
    }

private:
    Variable* GetGlobalVariable(int guid, EVariableType newType);

    struct Idle : Pool<Variable> {
        Idle() : Pool(PoolMax, PoolOrder::OldestFirst) {}
    };
    std::array<Idle, 36> m_Pool; // by kind
    OrderedMap<int, std::unique_ptr<Variable>> m_vGlobalVariables;
};

}
