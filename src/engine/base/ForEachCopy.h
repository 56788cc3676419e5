#pragma once

#include <cstddef>
#include <vector>

namespace engine {

// The copies that ForEachCopy walks. Nested walks stack theirs at the end.
template<class T> std::vector<T>& CopyStack() {
    static auto& stack = *new std::vector<T>;
    return stack;
}

// Calls `visit` for each item that the list holds now, even if the calls add, remove or reorder items. It does not
// allocate once warmed up. Main thread only.
template<class T, class Visit> void ForEachCopy(const std::vector<T>& list, Visit visit) {
    if (list.empty()) return;

    std::vector<T>& stack = CopyStack<T>();
    struct Restore {
        std::vector<T>& stack;
        size_t size;
        ~Restore() { stack.resize(size); }
    } before{stack, stack.size()};
    for (const T& item : list) stack.push_back(item);

    for (size_t i = before.size, end = stack.size(); i < end; ++i) visit(T(stack[i]));
}

}
