#pragma once

#include <type_traits>
#include <utility>

namespace engine {

// Gives a variable another value until the end of the scope, also when an exception leaves it:
//
//     const Scoped updating(m_bUpdating, true);
//     const Scoped deeper(m_nNesting, m_nNesting + 1);
template<class T> class Scoped {
public:
    Scoped(T& variable, std::type_identity_t<T> value)
        : variable(variable), before(std::exchange(variable, std::move(value))) {}
    ~Scoped() { variable = std::move(before); }
    Scoped(const Scoped&) = delete;

private:
    T& variable;
    T before;
};

}
