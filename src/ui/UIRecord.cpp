/*
 * Takes snapshots of the rectangles below the component and writes them back. Each layout is
 * recorded while the rectangles stand in it; CompareData then reduces both lists to the entries
 * that differ, and OnLandscape or OnPortrait applies one list. Entries are paired by their
 * position in the lists, so the hierarchy must stay the same between the two recordings.
 */
#include "ui/UIRecord.h"

#include "core/Logger.h"
#include "engine/scene/SceneObject.h"

#include <stdexcept>

namespace morvane {

REGISTER(UIRecord)

constexpr const char* MissingRect = "ui is  null!";

UIRecord::RecordData::RecordData(UIRect* ui) : ui(ui) {
    if (!ui) throw std::invalid_argument("ui");
    UpdateData();
}

void UIRecord::RecordData::UpdateData() {
    if (!ui) return Logger::Error(MissingRect);

    anchorPos = ui->AnchoredPosition();
    anchors = {ui->AnchorMin().x, ui->AnchorMin().y, ui->AnchorMax().x, ui->AnchorMax().y};
    size = ui->SizeDelta();
    scale = ui->LocalScale();
}

void UIRecord::RecordData::SynData() const {
    if (!ui) return Logger::Error(MissingRect);

    ui->SetAnchoredPosition(anchorPos);
    ui->SetAnchors({anchors.x, anchors.y}, {anchors.z, anchors.w});
    ui->SetSizeDelta(size);
    ui->SetLocalScale(scale);
}

bool UIRecord::RecordData::Equals(const RecordData& other) const {
    // Compares the squared distance, so values less than about 0.00001 apart count as equal and
    // rounding does not.
    auto isNear = [](const auto& a, const auto& b) { return Dot(a - b, a - b) < 1e-10f; };
    // An entry without a rectangle can match any other, but two different rectangles are never
    // equal.
    return (!ui || !other.ui || ui == other.ui) && isNear(anchorPos, other.anchorPos) &&
        isNear(anchors, other.anchors) && isNear(size, other.size) && isNear(scale, other.scale);
}

std::vector<UIRecord::RecordData> UIRecord::Record() const {
    std::vector<RecordData> records;
    for (UIRect* rect : Owner().GetAllInChildren<UIRect>(true)) records.emplace_back(rect);
    Logger::Info("recorded " + std::to_string(records.size()) + " rectangles below '" + Name() + "'");
    return records;
}

void UIRecord::CompareData() {
    if (vDataLandscape.size() != vDataPortrait.size())
        return Logger::Error("the two layouts of '" + Name() + "' have different numbers of rectangles");

    // Goes backwards, so that erasing an entry does not move those still to be visited. Both lists
    // lose the same index, which keeps the remaining pairs aligned.
    for (auto i = std::ssize(vDataLandscape); i-- > 0;) {
        if (!vDataLandscape[i].Equals(vDataPortrait[i])) continue;
        vDataLandscape.erase(vDataLandscape.begin() + i);
        vDataPortrait.erase(vDataPortrait.begin() + i);
    }
    Logger::Info(
        std::to_string(vDataLandscape.size()) + " rectangles below '" + Name() + "' depend on the orientation");
}

void UIRecord::OnLandscape() const {
    // Iterates over a copy, so the loop stays valid even if writing a rectangle leads to a change
    // of the list.
    for (const RecordData& record : std::vector(vDataLandscape)) record.SynData();
}

void UIRecord::OnPortrait() const {
    for (const RecordData& record : std::vector(vDataPortrait)) record.SynData();
}

}
