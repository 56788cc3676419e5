/*
 * Lends buffs and global buffs from two stacks and takes them back, marking each with this pool so
 * that it returns here instead of being deleted.
 */
#include "skill/buff/BuffPool.h"

#include "framework/module/AFrameworkBase.h"

namespace morvane {

BufferState* BuffPool::NewBufferState() {
    BufferState* state = m_vBuffs.Get();
    state->Reset();
    state->m_pPool = this;
    return state;
}

void BuffPool::FreeBufferState(BufferState* state) {
    if (!state) return;
    // Free may return it at once, so the pool is set before.
    state->m_pPool = this;
    state->Free();
}

GlobalBufferState* BuffPool::NewGlobalBufferState(AFrameworkBase* framework) {
    GlobalBufferState* state = m_vGlobalBuffs.Get();
    state->framework = framework;
    state->m_pPool = this;
    return state;
}

void BuffPool::FreeGlobalBufferState(GlobalBufferState* state) {
    if (!state) return;
    state->m_pPool = this;
    state->Free();
}

}
