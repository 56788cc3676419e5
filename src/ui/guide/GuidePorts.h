#pragma once

#include "core/Engine.h"
#include "engine/base/Fields.h"

#include <span>

namespace morvane::Guide {

class BaseNode;
class GuideGroup;

// The nodes that a running group has passed, in the order of their first visits.
using TrackedNodes = std::vector<BaseNode*>;

enum class EArgvFalg : uint8_t { None = 0, Get = 1, Set = 2, All = 3, GetAndPort = 4, SetAndPort = 8, PortAll = 12 };
enum class ERelationType : int { And, Or };
enum class EBitGuiType : int { None, Normal, Offset }; // For editors.

enum class EOpType : int {
    None, // Always passes.
    ValueGreater,
    ValueLess,
    ValueGreaterEqual,
    ValueLessEqual,
    ValueEqual,
    UnEqual,
    Xor, // Despite its name, passes if the two values have a bit in common.
};

class IPort {
public:
    virtual ~IPort() = default;
    virtual int GetGuid() const = 0;
    virtual void SetFlag(EArgvFalg) {}
};

// An argument of a node. A trigger overwrites its current value when it fires.
class ArgvPort : public IPort {
public:
    int guid = 0;
    int value = 0; // The initial value.
    std::string strValue;
    EArgvFalg Flag = EArgvFalg::None;

    void Init() { m_fillVaue = value; }
    int fillValue() const { return m_fillVaue; }
    void fillValue(int current) { m_fillVaue = current; }

    bool bGet() const { return Flag == EArgvFalg::Get || Flag == EArgvFalg::All; }
    bool bSet() const { return Flag == EArgvFalg::Set || Flag == EArgvFalg::All; }
    int GetGuid() const override { return guid; }
    void SetFlag(EArgvFalg flag) override { Flag = flag; }

private:
    int m_fillVaue = 0;

    FIELDS(guid, value, strValue, Flag)
};

struct DummyPort {
    int nodeGuid = 0, argvGuid = 0;
    FIELDS(nodeGuid, argvGuid)
};

// One comparison of an argument with a constant. Which argument it is may depend on the way the guide has taken.
class VarPort : public IPort {
public:
    EOpType type = EOpType::None;
    int value = 0;
    std::vector<DummyPort> dummys;

    void Init(GuideGroup& pGroup);
    void Save() {}
    int GetGuid() const override { return 0; }

    // Returns the only argument, or else that of the node tracked last. Returns null if there is none.
    ArgvPort* GetDummyArgv(const TrackedNodes& vTrackNode) const;
    bool Passes(const TrackedNodes& vTrackNode) const; // True if there is no argument.

private:
    std::map<int, ArgvPort*> m_vDummyPort; // By node.

    FIELDS(type, value, dummys)
};

}
