#pragma once

#include "core/Wrapping.h"

#include <vector>

namespace morvane {

class AWorldNode;

// A candidate that a lock-on search has accepted, with its sort keys. The low 32 bits of a key are compared; the high
// ones hold the candidate's team index.
struct SearchActor {
    enum EKey : int { ByDistance = 1, ByHpRate, BySp, ByAttack, ByHp, ByCharm };

    AWorldNode* pNode = nullptr;
    int64_t rode = 0;
    int64_t sqrtDistance = 0; // the horizontal distance squared, in hundredths
    int64_t HpRate = 0;       // ten-thousandths
    int64_t Hp = 0;
    int64_t Sp = 0;     // ten-thousandths
    int64_t Attack = 0; // hundredths
    int64_t charm = 0;  // four 16-bit parts, from the lowest: attack group, 1 if charmed, z to the caller, team index

    static int64_t SearchActor::*KeyOf(int type); // null if `type` is no EKey
    int CompareTo(int type, const SearchActor& other) const;
    void Destroy() {}
};

// The reusable list of a search's accepted candidates.
class SearchCatch {
public:
    using List = std::vector<SearchActor>;
    enum class EOrder { Ascending, Descending };
    static constexpr SearchActor DEFAULE{};

    List& GetSearchs(); // empties the list first
    void Clear() { m_vSearchTargets.clear(); }

    static void Sort(List& list, SearchActor::EKey key, EOrder order);

    void CompareFarDistance() { Descend(SearchActor::ByDistance); }
    void CompareNearDistance() { Ascend(SearchActor::ByDistance); }
    void CompareLowerHpRate() { Ascend(SearchActor::ByHpRate); }
    void CompareToperHpRate() { Descend(SearchActor::ByHpRate); }
    void CompareLowerSp() { Ascend(SearchActor::BySp); }
    void CompareToperSp() { Descend(SearchActor::BySp); }
    void CompareLowerAttack() { Ascend(SearchActor::ByAttack); }
    void CompareToperAttack() { Descend(SearchActor::ByAttack); }
    void CompareLowerHp() { Ascend(SearchActor::ByHp); }
    void CompareToperHp() { Descend(SearchActor::ByHp); }
    void CompareCharm() { Descend(SearchActor::ByCharm); }

private:
    void Ascend(SearchActor::EKey key) { Sort(m_vSearchTargets, key, EOrder::Ascending); }
    void Descend(SearchActor::EKey key) { Sort(m_vSearchTargets, key, EOrder::Descending); }

    List m_vSearchTargets;
};

}
