#pragma once

#include "agenttree/Variable.h"
#include "engine/base/OrderedMap.h"
#include "engine/base/Pool.h"

#include <array>
#include <functional>

namespace morvane::AT {

// Makes variables at run time and keeps some of each kind for reuse. Also holds the global variables, which every tree
// finds by their GUIDs.
class VariableFactory {
public:
    static constexpr size_t PoolMax = 32; // idle ones of a kind

    // Told of every variable that is handed out.
    static inline std::function<void(Variable&)> OnNewVariable;

    // A reused variable keeps all that its `Destroy` left, but for the GUID. A GUID of 0 stands for a new one. Null if
    // there is no such kind.
    std::unique_ptr<Variable> NewVariableByType(EVariableType type, int nGUID, bool bEditor = false);
    void Recycel(std::unique_ptr<Variable> pVar);

    // Null if there is none, or if it is no T.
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
