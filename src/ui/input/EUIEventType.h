#pragma once

#include <cstdint>

namespace morvane {

// The codes under which widgets report to the game's framework and to agent trees. 16 to 19 are raised by the scripts.
enum class EUIEventType : uint16_t {
    None,
    onClick,
    onDown,
    onEnter,
    onExit,
    onUp,
    onSelect,
    onUpdateSelect,
    onDrag,
    onDrop,
    onDeselect,
    onScroll,
    onBeginDrag,
    onEndDrag,
    onSubmit,
    onCancel,
    OnShowUI,
    OnHideUI,
    OnListItem,
    OnShowUIEnd,
    onMove,
};

}
