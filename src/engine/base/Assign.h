#pragma once

namespace engine {

// Sets a variable and returns whether that changed it:
//
//     if (!Assign(m_PlayerPosition, position)) return;
template<class T, class U> bool Assign(T& variable, const U& value) {
    if (variable == value) return false;
    variable = value;
    return true;
}

}
