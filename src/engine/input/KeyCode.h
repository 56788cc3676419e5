#pragma once

namespace engine {

// A key that types a character uses that character's code, in lower case: KeyCode('a'). Other keys start at 256.
enum class KeyCode : int {
    None = 0,
    Backspace = 8,
    Tab = 9,
    Return = 13,
    Escape = 27,
    Space = 32,
    Delete = 127,
    Up = 256,
    Down,
    Left,
    Right,
    Home,
    End,
    PageUp,
    PageDown,
    Insert,
    Shift,
    Control,
    Alt,
    F1,
    F12 = F1 + 11,
    Back, // a phone's back button
    Menu,
    Count
};

}
