#pragma once

#include <iterator>

namespace engine {

// Returns a pointer to the element at `index`, or null if that is outside the list.
template<class List> auto* FindAt(List& list, int index) {
    return index >= 0 && index < std::ssize(list) ? &list[index] : nullptr;
}

}
