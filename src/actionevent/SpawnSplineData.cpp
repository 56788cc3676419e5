#include "actionevent/SpawnSplineData.h"

#include "actionevent/RecordBytes.h"

namespace morvane {

void SpawnSplineData::Copy(const SpawnSplineData& oth) {
    std::vector<KeyFrame> own = std::move(Frames);
    *this = oth;
    if (Frames.empty()) Frames = std::move(own);
}

bool SpawnSplineData::Read(BinaryUtil& reader) {
    std::vector<KeyFrame> frames;
    ReadBytes(reader, RecordForm::Event, frames);
    if (frames.empty()) return false;
    Frames = std::move(frames);
    speedCurve = reader.ToCurve();
    for (std::string* action : {&startAction, &loopAction, &endAction}) *action = reader.ToString();
    return true;
}

void SpawnSplineData::Write(BinaryUtil& writer) const {
    WriteBytes(writer, Frames);
    if (Frames.empty()) return;
    writer.WriteCurve(speedCurve.get());
    for (auto* action : {&startAction, &loopAction, &endAction}) writer.WriteString(*action);
}

}
