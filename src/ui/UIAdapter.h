#pragma once

#include "core/Engine.h"
#include "engine/ui/core/UIRect.h"

namespace morvane {

// Keeps a rectangle inside the screen's safe area, by shifting its authored offsets or anchors.
class UIAdapter : public Component {
    TYPE(UIAdapter, Component)
public:
    enum class EAdapterType : int {
        Offset,            // Moves both corners by the left and bottom insets.
        OffsetAndKeepSize, // Also takes the right and top insets off.
        OffsetSizeLeft,    // Moves only the lower left corner.
        OffsetSizeRight,   // Moves only the upper right corner.
    };

    // The insets in canvas units, set by the game's scripts: the safe area's pixels divided by
    // UIKits::GetCanvasScaler(). AdapterRight is the sum of the left and the right one.
    static inline float AdapterLeft = 0, AdapterTop = 0, AdapterPosZ = 0, AdapterRight = 0, AdapterBottom = 0;

    Ref<UIRect> m_Root;       // If null, the object's own rectangle.
    bool offsetType = true;   // Shifts the offsets; otherwise the anchors.
    bool bAutoAdapter = true; // Adapts when it wakes.
    EAdapterType AdapterType = EAdapterType::OffsetAndKeepSize;

    void UpdateAdpter(); // Applies the current insets to the values that the rectangle had when this woke.
    void Awake() override;
    void OnReuse() override;

private:
    UIRect* GetRoot() const;

    Vector2 m_LockAnchorMin, m_LockAnchorMax;

    FIELDS(m_Root, offsetType, bAutoAdapter, AdapterType, m_LockAnchorMin, m_LockAnchorMax)
};

}
