#pragma once

namespace engine {

// Keys that write a character have its code, letters that of the small one: KeyCode('a'). The others follow.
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
    Back, // the button of a phone
    Menu,
    Count
};

}
