#pragma once

#include "agenttree/AgentTreeTypes.h"
#include "core/Engine.h"
#include "engine/base/Fields.h"

namespace morvane::AT {

class AgentTree;

// What tree data consists of: nodes, entries and variables, each under a GUID that is unique in its tree.
class BaseNode {
public:
    int GUID = 0;
    std::string strName; // the editor's label
    uint16_t flags = 0;  // bits of EFlag
    FIELDS(GUID, strName, flags)

    virtual ~BaseNode() = default;

    bool IsFlag(EFlag flag) const { return flags & static_cast<uint16_t>(flag); } // any of its bits

    // Flags and name, and the GUID if asked. Derived classes add what a node of the same class has to give.
    virtual void Copy(const BaseNode& pOther, bool bIncludeID);
    virtual void Destroy() {} // gives up what it owns
    virtual void Reset() {}   // back to the start
    virtual void Init(AgentTree&) { m_bInited = true; }

    // Logs what is wrong with it, once in its life.
    void Complain(std::string_view problem) const;

protected:
    bool m_bInited = false;

private:
    mutable bool m_bComplained = false;
};

}
