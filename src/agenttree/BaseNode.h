#pragma once

#include "agenttree/AgentTreeTypes.h"
#include "core/Engine.h"
#include "engine/base/Fields.h"

namespace morvane::AT {

class AgentTree;

// Base class of the nodes, entries and variables of a tree. Each has a GUID that is unique within its tree.
class BaseNode {
public:
    int GUID = 0;
    std::string strName; // the editor's label
    uint16_t flags = 0;  // bits of EFlag
    FIELDS(GUID, strName, flags)

    virtual ~BaseNode() = default;

    bool IsFlag(EFlag flag) const { return flags & static_cast<uint16_t>(flag); } // any of its bits

    // Copies the flags and name, and optionally the GUID. Derived classes copy their own data from a node of the same
    // class.
    virtual void Copy(const BaseNode& pOther, bool bIncludeID);
    virtual void Destroy() {} // releases the objects it owns
    virtual void Reset() {}   // restores the initial state
    virtual void Init(AgentTree&) { m_bInited = true; }

    // Logs an error about this node; only the first call has an effect.
    void Complain(std::string_view problem) const;

protected:
    bool m_bInited = false;

private:
    mutable bool m_bComplained = false;
};

}
