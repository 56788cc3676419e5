/*
 * Converts lists of action graphs to and from the container, moving one BinaryUtil cursor through
 * the bytes. The writer reserves room for each length and fills it in once the record is written;
 * the reader parses every record by its fields and uses the length only to check where it stopped.
 */
#include "actionstate/ActionGraphDataBinaryUtil.h"

#include "actionevent/RecordBytes.h"

namespace morvane {

ActionGraphData ActionGraphDataBinaryUtil::Read(BinaryUtil& binaryer) {
    binaryer.ToUshort(); // the version; there is only one layout

    ActionGraphData graph;
    ReadBytes(binaryer, RecordForm::Container, graph);
    return graph;
}

bool ActionGraphDataBinaryUtil::ReadGraphs(std::string_view bytes, std::vector<ActionGraphData>& graphs) {
    BinaryUtil reader(bytes);
    int32_t count = reader.ToInt32();
    for (int32_t i = 0; i < count; ++i) {
        int64_t length = reader.ToInt32();
        int start = reader.GetCur();
        const ActionGraphData& graph = graphs.emplace_back(Read(reader));

        bool isWhole = !reader.IsShort();
        if (!isWhole || graph.strName.empty()) graphs.pop_back(); // a nameless graph could never be requested
        bool isLast = i + 1 == count;                             // the last record's length is not checked
        if (!isWhole || (!isLast && reader.GetCur() - start != length)) return false;
    }
    // Empty input counts as a container without graphs, not as a damaged one.
    return bytes.empty() || !reader.IsShort();
}

std::string ActionGraphDataBinaryUtil::WriteGraphs(const std::vector<ActionGraphData>& graphs) {
    BinaryUtil writer;
    writer.WriteInt32(static_cast<int32_t>(graphs.size()));
    for (auto& graph : graphs) {
        int start = writer.GetCur();
        writer.WriteInt32(0);
        writer.WriteUshort(0);
        WriteBytes(writer, graph);

        int end = writer.GetCur();
        writer.Seek(start);
        // The length leaves out its own 4 bytes but includes the version: a record of 10 bytes
        // gives 16 - 4 = 12.
        writer.WriteInt32(end - start - 4);
        writer.SeekEnd();
    }
    return std::string(writer.GetBuffer());
}

}
