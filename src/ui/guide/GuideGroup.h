#pragma once

#include "engine/base/OrderedMap.h"
#include "ui/guide/GuideNodes.h"

namespace morvane::Guide {

// One guide: a small graph, stored as one JSON text. Own it by a shared_ptr, so that it outlives its table while it
// runs. Its nodes point at each other, so the lists must not be resized after Init.
class GuideGroup : public std::enable_shared_from_this<GuideGroup> {
public:
    int Guid = 0;
    int priority = 0;               // For the scripts; the guide system compares those of the triggers.
    uint16_t Tag = NoTag;           // The group no longer starts once this is among the done flags.
    bool bRemoveOver = false;       // A recorded end removes the trigger that started the group.
    bool bChangeStateBreak = false; // The scripts may end the group when the game's state changes.
    std::vector<TriggerNode> vTriggers;
    std::vector<ExcudeNode> vExcudes;
    std::vector<StepNode> vSteps;
    std::vector<GuideOperate> vOperates;
    std::vector<ArgvPort> vPorts;

    GuideGroup() = default;
    GuideGroup(const GuideGroup&) = delete;
    GuideGroup& operator=(const GuideGroup&) = delete;

    // Links the nodes, resets the ports and builds the events, for which the callbacks must be registered. It runs only
    // once unless forced. Links to unknown GUIDs are dropped.
    void Init(bool bForece = false);
    void BuildMapping();
    void Destroy() {}

    ArgvPort* GetPort(int guide) const;
    template<class T> T* GetNode(int guide) const { // Returns null unless the node exists and is a T.
        BaseNode* const* node = m_vNodes.Find(guide);
        return node ? dynamic_cast<T*>(*node) : nullptr;
    }
    const OrderedMap<int, BaseNode*>& GetAllNodes() const { return m_vNodes; }

private:
    OrderedMap<int, ArgvPort*> m_vPorts;
    OrderedMap<int, BaseNode*> m_vNodes;
    bool m_bInited = false;

    FIELDS(Guid, priority, Tag, bRemoveOver, bChangeStateBreak, vTriggers, vExcudes, vSteps, vOperates, vPorts)
};

using GuideTable = OrderedMap<int, std::shared_ptr<GuideGroup>>; // By Guid.

}
