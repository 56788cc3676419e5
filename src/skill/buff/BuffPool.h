#pragma once

#include "framework/module/ObjectPool.h"
#include "skill/buff/GlobalBufferState.h"

namespace morvane {

// A framework's spare buffs and global buffs: `framework.shareParams().buffPool()`. They are handed out reset.
class BuffPool : public Tracked {
public:
    BufferState* NewBufferState();
    void FreeBufferState(BufferState* state);
    GlobalBufferState* NewGlobalBufferState(AFrameworkBase* framework);
    void FreeGlobalBufferState(GlobalBufferState* state);

private:
    friend class BufferState;
    friend class GlobalBufferState;

    ObjectStackPool<BufferState> m_vBuffs{128, EPoolType::Discard};
    ObjectStackPool<GlobalBufferState> m_vGlobalBuffs{64, EPoolType::Discard};
};

}
