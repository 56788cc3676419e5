// Action events and graphs in all their forms. With a FILE, prints it as JSON; FILE.json OUT.agls packs it.
#include "actionevent/ActionEventCore.h"
#include "actionstate/ActionGraphDataBinaryUtil.h"
#include "engine/base/Json.h"
#include "engine/base/Paths.h"

#include <cstdio>
#include <pugixml.hpp>

using namespace morvane;

// In JSON, events stand in the list of their class.
static std::string ToText(EventPtr event) {
    if (!event) return "no event";
    ActionEventCore events;
    events.AddEvent(std::move(event));
    return ToJson(events, false, true);
}

static std::string FromCommand(const std::string& text) { return ToText(BaseEventParameter::NewEvent(nullptr, text)); }

static std::string FromXml(const std::string& text) {
    pugi::xml_document document;
    document.load_string(text.c_str());
    return ToText(BaseEventParameter::NewEvent(nullptr, document.document_element()));
}

static std::string FromBytes(const std::string& bytes) { // the bytes begin with the type code
    BinaryUtil reader(bytes);
    EventPtr event = ActionEventCore::NewEvent(static_cast<EEventType>(reader.ToShort()));
    // Read starts at the type code again, so the reader goes back once the code has chosen the
    // class.
    reader.SeekBegin();
    // An event that could not be read to its end is dropped, and ToText then says "no event", just
    // as when NewEvent gives none.
    if (event && !event->Read(reader)) event = nullptr;
    return ToText(std::move(event));
}

static std::string FromContainer(const std::string& bytes) {
    std::vector<ActionGraphData> graphs;
    // Whatever the reader has put in the list is printed even if it fails, with the warning below
    // it.
    bool isGood = ActionGraphDataBinaryUtil::ReadGraphs(bytes, graphs);
    return ToJson(graphs, true, true) + (isGood ? "" : "\nThe rest is damaged.");
}

// Reads one graph, or a list of graphs as this program prints it.
static std::string ReadGraphs(const std::string& text, std::vector<ActionGraphData>& graphs) {
    size_t start = text.find_first_not_of(" \t\r\n");
    // Blank text has no first character, hence the npos test. It goes on to FromJson as a single
    // graph.
    bool isList = start != text.npos && text[start] == '[';
    return isList ? FromJson(text, graphs) : FromJson(text, graphs.emplace_back());
}

// Reads graphs or, failing that, lists of events.
static std::string FromJsonText(const std::string& text) {
    std::vector<ActionGraphData> graphs;
    ActionEventCore events;
    std::string error = ReadGraphs(text, graphs);
    if (!error.empty()) return error;
    // A lone graph without a name is the sign that the text may hold events, so only then is the
    // same text read again as events. Two graphs, a single named one or an empty list are printed
    // as graphs.
    if (graphs.size() != 1 || !graphs[0].strName.empty()) return ToJson(graphs, true, true);

    error = FromJson(text, events);
    return error.empty() ? ToJson(events, true, true) : error;
}

static int Fail(const std::string& message) {
    std::puts(message.c_str());
    return 1;
}

static int Pack(const std::string& text, const char* file) {
    std::vector<ActionGraphData> graphs, packed;
    std::string error = ReadGraphs(text, graphs);
    // The first error is kept: names are checked only if the text could be read, and the file is
    // written only if every graph has one.
    for (auto& graph : graphs)
        if (error.empty() && graph.strName.empty()) error = "A graph needs a strName.";

    std::string container = ActionGraphDataBinaryUtil::WriteGraphs(graphs);
    if (error.empty() && !WriteFile(file, container)) error = "The container can't be written.";
    if (!error.empty()) return Fail(error);

    // This reads the bytes in memory, when the file is already written. Lost fields bring only a
    // note, and the exit code stays 0.
    if (!ActionGraphDataBinaryUtil::ReadGraphs(container, packed)) return Fail("The container can't be read back.");
    if (!Equal(graphs, packed)) std::puts("Some fields have no place in a container and were left out.");
    return 0;
}

// The same event, invincible for three seconds, in each form.
static void ShowForms() {
    std::string text = "13:0.5,-1,1,61440,2,1,0,3";
    std::printf("Command text  %s\n              %s\n", text.c_str(), FromCommand(text).c_str());

    std::string xml = R"(<event type="13" triggetTime="0.5" fDuration="3"/>)";
    std::printf("XML           %s\n              %s\n", xml.c_str(), FromXml(xml).c_str());

    constexpr unsigned char bytes[] = {
        13, 0, 0, 0, 0, 0, 0x3F, 0xFF, 0xFF, 0, 0, 0x80, 0x3F, 0, 0xF0, 2, 1, 0, 0, 0, 0, 0, 0, 0x40, 0x40, 1};
    std::printf("Bytes        ");
    // As an unsigned char, 0xFF prints as ff. A signed one would turn negative and print as
    // ffffffff.
    for (unsigned char byte : bytes) std::printf(" %02x", byte);
    // The length is passed because the bytes contain zeros: made from the pointer alone, the
    // string would end after the first byte.
    std::printf("\n              %s\n", FromBytes({reinterpret_cast<const char*>(bytes), sizeof bytes}).c_str());

    std::string json;
    std::vector<ActionGraphData> graphs(1), again;
    if (!ReadFile("examples/records.json", json) || !FromJson(json, graphs[0]).empty()) {
        std::puts("examples/records.json can't be read");
        return;
    }

    std::string container = ActionGraphDataBinaryUtil::WriteGraphs(graphs);
    if (!ActionGraphDataBinaryUtil::ReadGraphs(container, again)) return;

    std::printf("Graph         %zu bytes of JSON, %zu in a container: %s\n", json.size(), container.size(),
        Equal(again[0], graphs[0]) ? "equal" : "different");
    // Only the first stance is listed, and the example graph must have one.
    for (auto& state : again[0].stance_desc[0].stance_action_state_core) {
        std::vector<BaseEventParameter*> events;
        state.action_event_core.BuildEvent(events);
        std::printf("              %s: %zu events\n", state.name.c_str(), events.size());
    }
}

int main(int argc, char** argv) {
    if (argc == 1) {
        ShowForms();
        return 0;
    }

    std::string_view file = argv[1];
    std::string bytes;
    if (!ReadFile(argv[1], bytes)) return Fail("There is no such file.");
    if (argc > 2) return Pack(bytes, argv[2]);

    // The five converters share one signature, so the ending of the name can pick a function. Any
    // other ending means the raw bytes of one event. A failed conversion also comes back as text,
    // and is printed with exit code 0.
    auto convert = file.ends_with("agls") ? FromContainer
        : file.ends_with(".json")         ? FromJsonText
        : file.ends_with(".xml")          ? FromXml
        : file.ends_with(".txt")          ? FromCommand
                                          : FromBytes;
    std::puts(convert(bytes).c_str());
}
