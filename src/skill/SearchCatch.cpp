/*
 * Orders search candidates by one field: a key number is mapped to a member pointer, through which
 * both the single comparison and the sort read their values.
 */
#include "skill/SearchCatch.h"

#include "core/SortUtility.h"

namespace morvane {

// The casts drop the high 32 bits before comparing: (2 << 32) + 5 against (1 << 32) + 7 gives 5 -
// 7 = -2, so the team index has no say.
static int CompareLowHalves(int64_t a, int64_t b) { return WrapSub(static_cast<int32_t>(a), static_cast<int32_t>(b)); }

int64_t SearchActor::*SearchActor::KeyOf(int type) {
    switch (type) {
    case ByDistance: return &SearchActor::sqrtDistance;
    case ByHpRate: return &SearchActor::HpRate;
    case BySp: return &SearchActor::Sp;
    case ByAttack: return &SearchActor::Attack;
    case ByHp: return &SearchActor::Hp;
    case ByCharm: return &SearchActor::charm;
    default: return nullptr;
    }
}

int SearchActor::CompareTo(int type, const SearchActor& other) const {
    const auto key = KeyOf(type);
    return key ? CompareLowHalves(this->*key, other.*key) : pNode != other.pNode;
}

SearchCatch::List& SearchCatch::GetSearchs() {
    Clear();
    return m_vSearchTargets;
}

void SearchCatch::Sort(List& list, SearchActor::EKey key, EOrder order) {
    const auto member = SearchActor::KeyOf(key);
    const int sign = order == EOrder::Ascending ? 1 : -1;
    SortUtility::QuickSort(list, [=](const SearchActor& a, const SearchActor& b) {
        // Widened to 64 bits, the product with -1 cannot overflow, even for the lowest 32-bit
        // result.
        return int64_t{sign} * CompareLowHalves(a.*member, b.*member);
    });
}

}
