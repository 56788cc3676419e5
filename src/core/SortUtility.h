#pragma once

#include <concepts>
#include <utility>
#include <vector>

namespace morvane {

// A type that can be ordered by one of several sort keys: CompareTo(key, other) is negative if the element sorts before
// `other`. Lists may hold such elements by value or by pointer.
template<class T>
concept IQuickSort = requires(const T& a, const T& b) {
    { a.CompareTo(0, b) } -> std::convertible_to<int>;
};

// The sort of the game logic. It is not stable, and battles depend on the exact order in which it leaves equal
// elements, so it cannot be replaced by std::sort.
namespace SortUtility {

template<class T> int Order(T a, T b) { return (a > b) - (a < b); } // returns -1, 0 or 1, for use in CompareTo

template<class T> void Swap(std::vector<T>& vList, int left, int right) {
    if (left != right) std::swap(vList[left], vList[right]);
}

// `function(a, b)` is negative if a sorts before b. Sorts the inclusive range from `start` to `end`, where -1 stands
// for the first or last element.
template<class T, class Function>
void QuickSort(std::vector<T>& vList, Function function, int start = -1, int end = -1) {
    int low = start == -1 ? 0 : start;
    if (low < 0) return;
    if (end == -1 || end >= std::ssize(vList)) end = static_cast<int>(vList.size()) - 1;

    while (low < end) {
        // Stop if the range is already strictly ascending, which is the worst case for a last-element pivot.
        int ordered = low;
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

        // Recurse into the smaller part and loop on the larger, which keeps the stack shallow.
        if (left - low < end - left) {
            if (left > low) QuickSort(vList, function, low, left - 1);
            low = left + 1;
        } else {
            if (left < end) QuickSort(vList, function, left + 1, end);
            end = left - 1;
        }
    }
}

// Aliases for lists of plain values.
template<class T, class Function>
void QuickSortVar(std::vector<T>& vList, Function function, int start = -1, int end = -1) {
    QuickSort(vList, function, start, end);
}
template<class T> void SwapVar(std::vector<T>& vList, int left, int right) { Swap(vList, left, right); }

// Compare, QuickSortUp and QuickSortDown use the elements' own CompareTo with the sort key `useType`.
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
