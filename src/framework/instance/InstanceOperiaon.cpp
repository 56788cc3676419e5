/*
 * Recycles request objects through one shared pool and keeps each kind's count of pending requests
 * in step with them. Count ties a request to its InstanceKind and raises `requested`; Earse lowers
 * it again, so cancelling or freeing a request also takes it out of the statistics. An erased
 * request stays in the queue until InstancePools serves it, finds it invalid and frees it.
 */
#include "framework/instance/InstanceOperiaon.h"

#include "engine/base/Pool.h"
#include "framework/instance/InstancePools.h"

namespace morvane {

REGISTER(InstanceOperiaon)

static Pool<InstanceOperiaon>& FreeInstanceRequests() {
    // Unlimited, so that a freed request is always found here and never deleted under a stale pointer.
    static auto& pool = *new Pool<InstanceOperiaon>;
    return pool;
}

InstanceOperiaon* InstanceOperiaon::Malloc() { return &FreeInstanceRequests().Take(); }

void InstanceOperiaon::Free(InstanceOperiaon* request) {
    if (!request || FreeInstanceRequests().Has(*request)) return;

    request->Clear();
    FreeInstanceRequests().Return(*request);
}

void InstanceOperiaon::Clear() {
    Earse();
    m_nFlag = 0;
}

void InstanceOperiaon::Earse() {
    // m_pKind is reset right after this, so a request that is erased by Replace and freed later
    // lowers the count only once.
    if (m_pKind) --m_pKind->requested;
    m_pKind = nullptr;
    strFile.clear();
    pAssetPrefab = nullptr;
    pAsset = nullptr;
    pPoolAble = nullptr;
    pByParent = pBySlot = nullptr;
    followByParentLayer = false;
    OnSign = OnCallback = {};
    limitCheckCnt = -1;
    userPointer = nullptr;
    userData0 = userData1 = userData2 = userData3 = {};
}

void InstanceOperiaon::Replace(Ref<InstanceOperiaon>& pending, InstanceOperiaon* request) {
    // Storing the request that is already pending must not cancel it.
    if (pending && pending.Get() != request) pending->Earse();
    pending = request;
}

void InstanceOperiaon::Count(InstanceKind& itsKind) {
    m_pKind = &itsKind;
    ++itsKind.requested;
}

static UserData InstanceOperiaon::*const Slots[] = {&InstanceOperiaon::userData0, &InstanceOperiaon::userData1,
    &InstanceOperiaon::userData2, &InstanceOperiaon::userData3};

void InstanceOperiaon::SetUserData(int index, const UserData& userData) {
    if (index >= 0 && index < 4) this->*Slots[index] = userData;
}

const UserData& InstanceOperiaon::GetUserData(int index) const {
    static const UserData none;
    return index >= 0 && index < 4 ? this->*Slots[index] : none;
}

void InstanceOperiaon::Refresh() {
    if (auto* pools = InstancePools::Current()) pools->Serve(*this, true);
}

}
