#pragma once

#include "core/Engine.h"
#include "engine/ui/core/UIRect.h"

namespace morvane {

// Records the layout of the rectangles below it for each screen orientation, and switches between the two.
class UIRecord : public Component {
    TYPE(UIRecord, Component)
public:
    struct RecordData {
        RecordData() = default;
        explicit RecordData(UIRect* ui); // Reads the rectangle. Throws std::invalid_argument for null.

        Ref<UIRect> ui;
        Vector2 anchorPos;
        Vector4 anchors; // The minimum's x and y, then the maximum's.
        Vector2 size;
        Vector3 scale;

        void UpdateData();    // Reads the rectangle.
        void SynData() const; // Writes the rectangle.
        bool Equals(const RecordData& other) const;

        FIELDS(ui, anchorPos, anchors, size, scale)
    };

    std::vector<RecordData> vDataLandscape, vDataPortrait;

    void RecordLandscapeData() { vDataLandscape = Record(); }
    void RecordPortraitData() { vDataPortrait = Record(); }
    void CompareData(); // Drops the entries that are the same in both orientations.
    void OnLandscape() const;
    void OnPortrait() const;

private:
    std::vector<RecordData> Record() const;

    FIELDS(vDataLandscape, vDataPortrait)
};

}
