#pragma once

#include <map>

namespace morvane {

// A map of maps. `dictionary[key1]` creates the inner map if it is missing.
template<class T1, class T2, class T3> class MultiKeyDictionary : public std::map<T1, std::map<T2, T3>> {
public:
    bool ContainsKey(const T1& key1, const T2& key2) const {
        auto inner = this->find(key1);
        return inner != this->end() && inner->second.contains(key2);
    }
};

}
