#pragma once

#include <concepts>
#include <utility>
#include <vector>

namespace morvane {

// What can be ordered by one of several sort keys: CompareTo(key, other) is below 0 if this one sorts before the other.
// Lists may hold the elements themselves or point to them.
template<class T>
concept IQuickSort = requires(const T& a, const T& b) {
    { a.CompareTo(0, b) } -> std::convertible_to<int>;
};

// The sort of the game logic. Elements that compare equal change places in a fixed way that battles depend on, so no
// other sort can stand in for it.
namespace SortUtility {

template<class T> int Order(T a, T b) { return (a > b) - (a < b); } // of two numbers, as CompareTo answers it

template<class T> void Swap(std::vector<T>& vList, int left, int right) {
    if (left != right) std::swap(vList[left], vList[right]);
}

// `function(a, b)` is below 0 if a sorts before b. Sorts from `start` to `end`, both included; -1 stands for the ends
// of the list.
template<class T, class Function>
void QuickSort(std::vector<T>& vList, Function function, int start = -1, int end = -1) {
    int low = start == -1 ? 0 : start;
    if (end == -1) end = static_cast<int>(vList.size()) - 1;
    if (low < 0) return;
    while (low < end) {
        int ordered = low; // a list in strict order is done; the pivots below would make it the slowest case
        while (ordered < end && function(vList[ordered], vList[ordered + 1]) < 0) ++ordered;
        if (ordered == end) return;

        int left = low - 1, right = end;
        if (end - low == 1) {
            if (function(vList[low], vList[end]) > 0) Swap(vList, low, end);
            return;
        }
        while (true) {
            while (left < end && function(vList[++left], vList[end]) < 0) {}
            while (right > low && function(vList[--right], vList[end]) > 0) {}
            if (left >= right) break;
            Swap(vList, left, right);
        }
        Swap(vList, left, end);

        // Recursion takes the smaller part and so never goes deep.
        if (left - low < end - left) {
            if (left > low) QuickSort(vList, function, low, left - 1);
            low = left + 1;
        } else {
            if (left < end) QuickSort(vList, function, left + 1, end);
            end = left - 1;
        }
    }
}

// By the elements' own CompareTo.
template<class T> int Compare(const T& a, const T& b, int useType) {
    if constexpr (IQuickSort<T>) return a.CompareTo(useType, b);
    else return a->CompareTo(useType, *b);
}
template<class T> void QuickSortUp(std::vector<T>& vList, int useType, int start = -1, int end = -1) {
    QuickSort(
        vList, [useType](const T& a, const T& b) { return Compare(a, b, useType); }, start, end);
}
template<class T> void QuickSortDown(std::vector<T>& vList, int useType, int start = -1, int end = -1) {
    auto reversed = [useType](const T& a, const T& b) {
        int order = Compare(a, b, useType);
        return (order < 0) - (order > 0);
    };
    QuickSort(vList, reversed, start, end);
}

}

}
