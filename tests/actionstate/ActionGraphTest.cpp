/*
 * Checks the binary container of action graphs against their JSON form, and how the reader copes
 * with wrong input. A container is a four-byte count followed by the graphs, each a four-byte
 * length and a record. One case spells a record out in hex, so that reader and writer cannot share
 * a mistake unnoticed; the others write containers with WriteGraphs and read them back, whole,
 * changed or cut short. ReadGraphs reports success separately from the graphs it delivers, so the
 * cases check both.
 */
#include "actionevent/FillRecord.h"
#include "actionstate/ActionGraphDataBinaryUtil.h"
#include "actionstate/ActionGraphRecordReaders.h"
#include "Allocations.h"
#include "engine/base/Json.h"
#include "Hex.h"

#include <doctest/doctest.h>
#include <random>

using namespace morvane;
using namespace ActionGraphDataBinaryUtil;

// Two hex digits make one byte, so count is in bytes, not in digits.
static std::string Zeros(int count) { return std::string(2 * count, '0'); }

TEST_CASE("action graphs: a hand-written container reads as its JSON") {
    // Numbers are stored low byte first: 0000803F is the float 0x3F800000, which is 1, and
    // 0000003F is 0.5.
    const std::string one = "0000803F";
    const std::string frame = "03 0000 0100" + Zeros(12) + one + Zeros(8) + "03000000" // a volume
        + "FFFFFFFF 01 02 00 00 05000000 06 0101 00000000 0100 62 07" + Zeros(12) + "0000 0100 63" + Zeros(12) +
        "01 0000003F 0100";
    // Among the hit values, 00007A44 is the float 1000 for hit_rate_base and FF00 is the 16-bit
    // number 255.
    const std::string timed = one + "0000003F 03" // start, duration, frame; then the hit
        + "00 0000003F 01 00007A44 FF00 0100 0200 0300 01000000 02000000 03000000 04000000" + Zeros(8) +
        "0100 68 0000 0000 09000000" + Zeros(12) + "02 0A000000 0B000000";
    // The leading 0100 is the list's count of one; the event itself starts at 80000000, which is
    // 128. Its own fields come first, and the trigger time of 0.5 follows them.
    const std::string lock = "0100 80000000 01 00  0000003F FFFF 0000803F 00F0 02 01";
    const std::string motion = "0100 00 00 0000" + Zeros(45) + "01 0000003F 0100 70";
    const std::string state = "0100 73 1F01 0500 0600 0200 0000 0100 0100 0100 61 01000000 02 0000003F 03000000" + one +
        "04000000 0000 " + one + "00 01 00 00 01 000080BF 01 00 00000000 00 FFFF 0200 01" + one + "00000040" +
        Zeros(8) + "00 01 00" + Zeros(8) + "00" + one + Zeros(8) + "0100" + timed + Zeros(2 * 41) + lock +
        Zeros(2 * 4) + motion;
    // Strings carry a two-byte length, so 0100 67 is "g". The record has to spell out fields that
    // the JSON below leaves at their defaults, for example CDCC1C41, which is 9.8.
    const std::string graph = "0000 0100 67 0100 74 00 01 00000040" + one + "00000000 0000003F CDCC1C41" + one + one +
        "0201" + Zeros(20) + "07000000 0100" + frame + "0100 0100 64 0000" + one + Zeros(16) + "0100" + state +
        "0100 1F00 02000000 0100 1E00 03000000"                           // cancel rules
        + "0100 1F00 00000000 0200 0000 FFFF 00 0100 01000000 32 0200 01" // successor rules
        + "00000040" + Zeros(12) + "0100 0100 6D 0000 07" + Zeros(24) + "0100 1F000000 00000000" + one + "01 08000000";
    // Only the two low bytes of the length are filled in, so the record must stay below 65536
    // bytes.
    std::string record = FromHex(graph), length(4, 0);
    length[0] = static_cast<char>(record.size());
    length[1] = static_cast<char>(record.size() >> 8);
    std::vector<ActionGraphData> graphs;
    // The same record is stored twice, so the second copy reads correctly only if the first was
    // consumed to its exact end.
    REQUIRE(ReadGraphs(FromHex("02000000") + length + record + length + record, graphs));
    REQUIRE(graphs.size() == 2);

    ActionGraphData expected;
    CHECK(FromJson(R"({"strName": "g", "action_template": "t", "hard_body": true, "object_scale": 2, "ai_id": 7,
        "frames": [{"id": 3, "total_volume": [{"max": {"x": 1}, "flag": 3}], "air": true, "attack_layer_id": 2,
            "penetrable": false, "bodyPartID": 5, "bodyPartPriority": 6, "bodyPartState": 1, "bind_slot": "b",
            "target_grab_slot": "c", "use_grab_slot_direction": true, "grab_lerp_time": 0.5, "grab_hold_action": 1}],
        "stance_desc": [{"stance_name": "d", "run_speed": 1, "stance_action_state_core": [{
            "name": "s", "type": 31, "id": 5, "tag": 6, "animLoadType": 2, "seqType": 1,
            "animations": [["a", 1, 2, 0.5, 3, 1, 4]], "duration": 1, "bOverride": true, "hard_body": true,
            "scale_animation_speed": true, "loop": -1, "cancle_priority": 2, "cancle_on_hit": true, "cancle_begin": 1,
            "cancle_end": 2, "attack_speed": false, "actor_name_offset": {"x": 1},
            "frame": [{"start": 1, "duration": 0.5, "frameID": 3, "action_parameter": false, "stuck_time_hit": 0.5,
                "target_direction_postion": true, "hit_rate_base": 1000, "target_action_hit_ground": 255,
                "target_action_hit_ground_back": 1, "target_action_hit_air": 2, "target_action_hit_air_back": 3,
                "target_property_hit_ground": 1, "target_property_hit_ground_back": 2, "target_property_hit_air": 3,
                "target_property_hit_air_back": 4, "target_effect_hit": "h", "sound_hit_id": 9, "target_hit_flag": 2,
                "damage": 10, "buff": 11}],
            "action_event_core": {"Locks": [{"triggetTime": 0.5, "nLockBit": 128, "autoUnLock": false}]},
            "action_property_data": [{"propertyFlags": 1, "fTriggerTime": 0.5, "strName": "p"}]}]}],
        "action_state_cancle": [{"origin": [31, 2], "states": [[30, 3]]}],
        "succeed_action_state": [{"parent": [31], "continues": [[[], -1], [[[1, 50]], 2, true]]}],
        "min_attack_distance": 2, "slotAvatars": [{"prefab": "m", "bindBit": 7, "hideInState": [31], "scale": 1,
            "visible": true, "bindSymbolID": 8}]})",
              expected) == "");
    // The second graph is compared because any drift in reading the first would show up here.
    CHECK(ToJson(graphs[1], false, true) == ToJson(expected, false, true));
}

TEST_CASE("action graphs: a single event record reads with its own fields first") {
    // These are the bytes of the lock above without the list count, since the reader is called for
    // one event directly.
    const std::string bytes = FromHex("80000000 01 00  0000003F FFFF 0000803F 00F0 02 01");
    BinaryUtil reader(bytes);
    const auto lock = ReadFramework_Core_LockEventParameter(reader, 0);
    CHECK(lock->nLockBit == 128);
    CHECK(lock->triggetTime == 0.5f);
}

TEST_CASE("action graphs: JSON and containers hold the same") {
    std::vector<ActionGraphData> graphs(1), again;
    FillRecord(graphs[0], true);
    // The graph takes two separate routes, container and JSON, and both results must equal the
    // source and each other.
    CHECK(ReadGraphs(WriteGraphs(graphs), again));
    ActionGraphData fromJson;
    CHECK(FromJson(ToJson(graphs[0]), fromJson) == "");
    CHECK(Equal(again[0], graphs[0]));
    CHECK(Equal(again[0], fromJson));
    CHECK(ToJson(again[0]) == ToJson(fromJson));
}

static std::vector<ActionGraphData> Named(std::initializer_list<const char*> names) {
    std::vector<ActionGraphData> graphs(names.size());
    for (size_t i = 0; i < graphs.size(); ++i) graphs[i].strName = names.begin()[i];
    return graphs;
}

TEST_CASE("action graphs: a wrong length stops the load, and a nameless graph is skipped") {
    struct Case {
        std::vector<ActionGraphData> graphs;
        int place, value; // a byte that is changed
        const char* loaded;
        bool isGood;
    };
    const auto three = Named({"a", "b", "c"});
    // Without the count's four bytes this is one graph with its length field, so graph i starts at
    // 4 + i * size and its record has size - 4 bytes.
    const int size = static_cast<int>(WriteGraphs(Named({"a"})).size()) - 4;
    // The first row writes the count that is already there and so changes nothing. With a wrong
    // second length, "b" is still delivered but "c" is not, because the start of the next graph is
    // in doubt.
    for (auto& [graphs, place, value, loaded, isGood] : std::initializer_list<Case>{
             {three, 0, 3, "abc", true}, {three, 0, 0, "", true}, {three, 3, 0x80, "", true}, // a count below 0
             {three, 4 + size, size - 3, "ab", false},                                        // one too many
             {three, 4 + size, size - 5, "ab", false},                                        // one too few
             {three, 4 + 2 * size, 0, "abc", true},     // the last length is not checked
             {three, 0, 4, "abc", false},               // there is no fourth
             {Named({"a", "", "a"}), 0, 3, "aa", true}, // the second has no name
         }) {
        std::string bytes = WriteGraphs(graphs), names;
        // Only one byte changes: place 0 is the low byte of the count, and place 3 its top byte,
        // where 0x80 sets the sign.
        bytes[place] = static_cast<char>(value);
        std::vector<ActionGraphData> read;
        CHECK(ReadGraphs(bytes, read) == isGood);
        for (auto& graph : read) names += graph.strName;
        CHECK(names == loaded);
    }
    std::vector<ActionGraphData> none;
    CHECK(ReadGraphs("", none));
}

TEST_CASE("action graphs: damaged containers give whole graphs only") {
    std::vector<ActionGraphData> graphs(2);
    for (auto& graph : graphs) FillRecord(graph, true);
    const std::string bytes = WriteGraphs(graphs);
    // Both graphs are filled alike and take the same space, so this is the offset just behind the
    // first one.
    const size_t half = (bytes.size() - 4) / 2 + 4;
    std::mt19937 random(1);
    // Starts at 1 because empty input counts as success. Up to 500 each length is tried, after
    // that steps of 1 to 100 keep the test short.
    for (size_t length = 1; length < bytes.size(); length += length < 500 ? 1 : 1 + random() % 100) {
        std::vector<ActionGraphData> read;
        CHECK_FALSE(ReadGraphs(std::string_view(bytes).substr(0, length), read));
        CHECK(read.size() == (length >= half));
        if (!read.empty()) CHECK(Equal(read[0], graphs[0]));
    }
    Allocations allocations = WatchAllocations([&] {
        for (int i = 0; i < 300; ++i) {
            std::string damaged = bytes;
            // The count in the first four bytes stays intact, so the damage lands in lengths and
            // records.
            for (int j = 0; j < 5; ++j) damaged[4 + random() % (bytes.size() - 4)] = static_cast<char>(random());
            std::vector<ActionGraphData> read;
            // Either result is acceptable, since a changed byte may still form a valid value.
            std::ignore = ReadGraphs(damaged, read);
        }
    });
    // A damaged element count must not make the reader reserve memory out of proportion to the
    // input.
    CHECK(allocations.largest < 20 * bytes.size());
}
