/*
 * Reads event records from JSON, container bytes, command strings, XML elements and hand-written
 * bytes, and compares what comes out with an expected record. The table-driven cases go through
 * Print, which turns one event into JSON text, so a single comparison covers both the class and
 * its values. The round trips start from records filled by FillRecord and compare the copy with
 * the source. The later cases damage valid texts while one framework serves every read, and call
 * single helpers directly.
 */
#include "actionevent/ActionEventCore.h"
#include "actionevent/EventHelper.h"
#include "actionevent/FillRecord.h"
#include "actionevent/RecordBytes.h"
#include "BattleGame.h"
#include "engine/base/Json.h"
#include "Hex.h"

#include <doctest/doctest.h>
#include <pugixml.hpp>
#include <random>

using namespace morvane;

namespace {

// A record as the list of its class in brief JSON.
std::string Print(EventPtr event) {
    // A reader that refuses its input returns null, which the tables spell as "none". This keeps a
    // refusal apart from an event with only default values, which prints as {"Buffs":[{}]}.
    if (!event) return "none";
    ActionEventCore core;
    // The core takes the event over and files it in the list of its class. The list name in the
    // expected text, "Buffs" for type 6 for example, therefore also shows which class was created.
    core.AddEvent(std::move(event));
    // This form leaves out values that equal their defaults. A value in an expected text thus
    // differs from the default, even when it is 0 or false.
    return ToJson(core, false, true);
}

}

TEST_CASE("event records: every class survives JSON and the container") {
    // The first pass goes through JSON with all fields filled, the second through container bytes.
    // Fields marked IsOutsideContainers stay at their defaults in the second pass, because they
    // would be lost on the way and the final comparison would fail.
    for (bool forContainer : {false, true}) {
        ActionEventCore core;
        FillRecord(core, forContainer);
        std::vector<BaseEventParameter*> events;
        core.BuildEvent(events);
        const auto isFilled = [=](const Field& list) { return !forContainer || !(list.marks & IsOutsideContainers); };
        // FillRecord puts two elements into each list it fills, so BuildEvent must collect twice
        // as many events as there are filled lists. A list that BuildEvent passed over would make
        // the number too small.
        CHECK(std::ssize(events) == 2 * std::ranges::count_if(FieldsOf<ActionEventCore>().fields, isFilled));

        ActionEventCore again;
        if (forContainer) {
            BinaryUtil writer;
            WriteBytes(writer, core);
            BinaryUtil reader(writer.GetBuffer());
            ReadBytes(reader, RecordForm::Container, again);
            // Equal positions show that the reader consumed exactly as many bytes as were written.
            // A field that is written but not read would otherwise go unnoticed if it were the
            // last one.
            CHECK(reader.GetCur() == writer.GetCur());
            CHECK_FALSE(reader.IsShort());
        } else {
            CHECK(FromJson(ToJson(core), again) == "");
        }
        CHECK(Equal(core, again));
        // The texts are compared in addition to Equal, so that a difference which one of the two
        // comparisons overlooks can still show in the other.
        CHECK(ToJson(core) == ToJson(again));
    }
}

// The number before the colon picks the class, then come the six base values and then the values
// of the class itself. Spaces are dropped even inside a number, so "1 2:" means type 12. A list
// with a count must deliver its elements: "12:$,1,7,2,100" promises two and holds one, which
// refuses the whole record instead of storing a shorter list.
TEST_CASE("event records: command strings are parsed by the rules of each field type") {
    struct Case {
        std::string text, result;
    };
    // In order these are triggetTime, totalTriggertCount, triggerRate, triggerBit, actionWithBit
    // and canTriggerAfterKilled. As they equal the defaults, they add nothing to the expected
    // texts.
    const std::string base = "0,-1,1,61440,2,1"; // the defaults of the base class, in place of "$"
    // In "12:$,1,7,3,100,200,100,-5" the 3 is the count, the repeated 100 is stored once, and -5
    // still lands in nCDRate because all three elements were consumed. Enums keep their low byte,
    // so buffType 260 becomes 4. The 65538 before "#" is 1 * 65536 + 2, giving postWrapMode 1 and
    // preWrapMode 2. In types 3 and 23 a packed key with too few parts, such as "1@2", is skipped,
    // while a complete one with a malformed number refuses the record.
    for (const Case& entry : std::initializer_list<Case>{
             // the base values must all be there
             {"6:0.5,-1,1,61440,2,1", R"({"Buffs":[{"triggetTime":0.5}]})"},
             {" \t6 : 0.5 ,-1, 1,61440,2,1 \n", R"({"Buffs":[{"triggetTime":0.5}]})"},
             {"1 2:1e1,5,.5,4096,33,0",
                 R"({"SkillCDs":[{"triggetTime":10,"totalTriggertCount":5,"triggerRate":0.5,"triggerBit":4096,)"
                 R"("actionWithBit":33,"canTriggerAfterKilled":false}]})"},
             {"6:0,-1,1,61440,2,2", R"({"Buffs":[{}]})"},
             {"6:0,-1,1,61440,2", "none"},
             {"6:0,-1,1,61440,2,x", "none"},
             {"6:0,-1,x,61440,2,1", "none"},
             {"6:0,-1,1,61440,256,1", "none"},
             // the type must have a class
             {"", "none"},
             {"$", "none"},
             {"6:", "none"},
             {" 6: ", "none"},
             {":$", "none"},
             {"6.0:$", "none"},
             {"0:$", "none"},
             {"25:$", "none"},
             {"30:$", "none"},
             {"402:$", "none"},
             {"-6:$", "none"},
             // own values in order; the text may end anywhere
             {"6:$,9,501,hand,1,2,3,4,5,6,2,260,768,2,1,0,-100,3,too,many",
                 R"({"Buffs":[{"ctl":9,"buffId":501,"parent_slot":"hand","offset":{"x":1,"y":2,"z":3},)"
                 R"("euler":{"x":4,"y":5,"z":6},"scale":2,"buffType":4,"buffEffect":768,"ctlCount":2,"bindBit":1,)"
                 R"("bTriggerEvent":false,"externParam":-100,"removeLayer":3}]})"},
             {"6:$,9,501,hand,1", R"({"Buffs":[{"ctl":9,"buffId":501,"parent_slot":"hand","offset":{"x":1}}]})"},
             // a malformed number ends the record, a malformed enum is skipped, a flag is true only for 1
             {"6:$,9,501,hand,1,x,3", R"({"Buffs":[{"ctl":9,"buffId":501,"parent_slot":"hand","offset":{"x":1}}]})"},
             {"6:$,x,501", R"({"Buffs":[{"buffId":501}]})"},
             {"6:$,9,-1,hand", R"({"Buffs":[{"ctl":9}]})"},
             {"18:$,128,true,1", R"({"Locks":[{"nLockBit":128,"bApplay":false}]})"},
             // integer vectors are strict
             {"5:$,2,1,7,8", R"({"LockHitTargets":[{"LockType":2,"ConditionType":1,"ConditionParam":{"x":7,"y":8}}]})"},
             {"5:$,2,1,7,x,9", "none"},
             // counted lists
             {"12:$,1,7,3,100,200,100,-5",
                 R"({"SkillCDs":[{"ctlType":1,"skillTypes":7,"skillSets":[100,200],"nCDRate":-5}]})"},
             {"12:$,1,7,0,-5", R"({"SkillCDs":[{"ctlType":1,"skillTypes":7,"nCDRate":-5}]})"},
             {"12:$,1,7,x", "none"},
             {"12:$,1,7,2,100", "none"},
             {"12:$,1,7,2,100,x", "none"},
             {"12:$,1,7,2000000000,100", "none"},
             {"17:$,9,1,2,2,a,b,c,",
                 R"({"UIs":[{"uiType":9,"bAllUI":true,"type":2,"Params":[{"key":"a","value":"b"},{"key":"c"}]}]})"},
             {"17:$,9,1,2,2,a,b,c", "none"},
             {"305:$,0,2,3,0,2,1,2,3,4,5,6",
                 R"({"LockMovePoints":[{"lockTarget":false,"fMoveSpeed":2,"moveBack":3,"localMove":false,)"
                 R"("points":[{"x":1,"y":2,"z":3},{"x":4,"y":5,"z":6}]}]})"},
             {"305:$,0,2,3,0,1,1,x,3", "none"},
             {"29:$,2,3,9,2,1,2,-3,4.5,1",
                 R"({"CameraZoomLocks":[{"flags":[3,9],"values":[{"x":1,"y":2},{"x":-3,"y":4.5}],"bApplay":true}]})"},
             {"29:$,1,256", "none"},
             {"29:$", "none"},
             {"23:$", R"({"CameraSplines":[{}]})"},
             // packed values
             {"3:$,2,event:/hit,7,65538#0@1@2@3@4@5@0|1@2|6@7@8@9@10@11@3,1,0.5",
                 R"({"Sounds":[{"soundType":2,"strFile":"event:/hit","audioId":7,"Fade":{"keys":[)"
                 R"({"value":1,"inTangent":2,"outTangent":4,"inWeight":3,"outWeight":5},)"
                 R"({"time":6,"value":7,"inTangent":8,"outTangent":10,"inWeight":9,"outWeight":11,"weightedMode":3}],)"
                 R"("preWrapMode":2,"postWrapMode":1},"use3D":true,"minVolume":0.5}]})"},
             {"3:$,2,,7,,1", R"({"Sounds":[{"soundType":2,"audioId":7,"use3D":true}]})"},
             {"3:$,2,,7,0@1@x@3@4@5@0", "none"},
             {"23:$,2,1@2@3@4@5@6@7@8@9@10@0@180@0@60,1@2,8,1,3,2",
                 R"({"CameraSplines":[{"KeyFrames":[{"time":1,"position":{"x":2,"y":3,"z":4},)"
                 R"("inTan":{"x":5,"y":6,"z":7},"outTan":{"x":8,"y":9,"z":10},)"
                 R"("rotation":{"y":0.9999,"w":8e-04},"fov":60}],"useFlags":8,"splineType":1,"playType":3,)"
                 R"("playSpeed":2}]})"},
             {"23:$,1,1@2@3@4@5@6@7@8@9@10@0@0@0@x", "none"},
             {"300:$,1/1/0@1@2@3@4@5@6@7@8@9@10@11@12/1/2/3/0/4/5/1/6/7/1/8/9/1/10/11/2,1",
                 R"({"ActionStatePropertys":[{"property":{"bUseFrame":true,"bUseEnd":true,"Frames":[{)"
                 R"("position":{"x":1,"y":2,"z":3},"eulerAngle":{"x":4,"y":5,"z":6},"inTan":{"x":7,"y":8,"z":9},)"
                 R"("outTan":{"x":10,"y":11,"z":12}}],"physic":{"bUseHorSpeed":true,"fHorSpeed":2,"fToHorSpeed":3,)"
                 R"("fVerSpeed":4,"fToVerSpeed":5,"bUseDeepSpeed":true,"fDeepSpeed":6,"fToDeepSpeed":7,)"
                 R"("bUseGravity":true,"fGravity":8,"fToGravity":9,"bUseFraction":true,"fFraction":10,)"
                 R"("fToFraction":11},"propertyFlags":2},"bApplayLockTarget":true}]})"},
             {"300:$,0/0/0@1/1/x/3/0/0/0/0/0/0/0/0/0/0/0/0",
                 R"({"ActionStatePropertys":[{"property":{"physic":{"bUseHorSpeed":true,"fToHorSpeed":3}}}]})"},
             {"300:$,0/0//0/0/0/0/0/0/0/0/0/0/0/0/0/0", "none"},
             {"303:$,run//end/1@2@3@4@5@6@7@8@9@10@11@12@13@14@15@16/0@1@0@0@0@0@0",
                 R"({"SpawnSplines":[{"spawnData":{"Frames":[{"time":1,"position":{"x":2,"y":3,"z":4},)"
                 R"("eulerAngle":{"x":5,"y":6,"z":7},"scale":{"x":8,"y":9,"z":10},"inTan":{"x":11,"y":12,"z":13},)"
                 R"("outTan":{"x":14,"y":15,"z":16}}],"speedCurve":{"keys":[{"value":1,"inWeight":0,"outWeight":0}]},)"
                 R"("startAction":"run","endAction":"end"}}]})"},
             {"303:$,run//end/1@2", "none"},
             {"303:$,run/end", "none"},
             {"70:$,0,,FF000080", R"({"PostRenders":[{"curve":null,"fadeParam":"FF000080"}]})"},
         }) {
        std::string text = entry.text;
        // Only the first "$" is replaced, and texts without one are passed on as they stand. That
        // lets the first rows spell out base values of their own.
        if (size_t place = text.find('$'); place != text.npos) text.replace(place, 1, base);
        // Captured after the replacement, so a failure shows the text that was really parsed.
        CAPTURE(text);
        CHECK(Print(BaseEventParameter::NewEvent(nullptr, text)) == entry.result);
    }
}

// An element names its values, so their order is free and absent ones keep their defaults.
// Strictness depends on the place: offset="1,x,3" on the event refuses the record, while the same
// text in a list of points gives a point whose y is 0. Key frames are strict again, and one that
// has only its time refuses the record.
TEST_CASE("event records: XML elements are parsed by the rules of each field type") {
    struct Case {
        std::string text, result;
    };
    // Two attribute names, totalTriCount and triggerCnt, both fill totalTriggertCount. Flags
    // differ between base and own values: canTriggerAfterKilled="false" leaves the flag true, as
    // only "0" clears it, whereas bTriggerEvent="true" gives false, as only "1" sets it. When
    // Params occurs twice, the items of the second element are the ones kept. There "a,b,c" gives
    // key a and value b, and an item without a comma gives an empty pair.
    for (const Case& entry :
        std::initializer_list<Case>{
            // values of the base class: a broken number is 0, a flag is false only for 0
            {R"(<e type="6" triggetTime="0.5" totalTriCount="3" canTriggerAfterKilled="false" triggerRate="x"/>)",
                R"({"Buffs":[{"triggetTime":0.5,"totalTriggertCount":3,"triggerRate":0}]})"},
            {R"(<e type=" 6 " triggerCnt="4" canTriggerAfterKilled="0" triggerBit="1" actionWithBit="8"/>)",
                R"({"Buffs":[{"totalTriggertCount":4,"triggerBit":1,"actionWithBit":8,"canTriggerAfterKilled":false}]})"},
            {R"(<e/>)", "none"},
            {R"(<e type="x"/>)", "none"},
            {R"(<e type="402"/>)", "none"},
            {R"(<e type="25"/>)", "none"},
            // own values: a malformed number refuses the record, a vector of another length is ignored
            {R"(<e type="6" buffId="501" ctl="x" parent_slot="a&amp;b" offset="1,2,3" euler="1,2" bTriggerEvent="true"/>)",
                R"({"Buffs":[{"buffId":501,"parent_slot":"a&b","offset":{"x":1,"y":2,"z":3},"bTriggerEvent":false}]})"},
            {R"(<e type="6" buffType="260"/>)", R"({"Buffs":[{"buffType":4}]})"},
            {R"(<e type="6" buffId="-1"/>)", "none"},
            {R"(<e type="6" buffId=""/>)", "none"},
            {R"(<e type="6" offset="1,x,3"/>)", "none"},
            {R"(<e type="5" ConditionParam="1,2,3"/>)",
                R"({"LockHitTargets":[{"ConditionParam":{"x":1,"y":2,"z":3}}]})"},
            // lists
            {R"(<e type="12" skillSets="100,200,100"/>)", R"({"SkillCDs":[{"skillSets":[100,200]}]})"},
            {R"(<e type="12" skillSets="100,"/>)", "none"},
            {R"(<e type="17" uiType="3"><Params><p value="x,y"/></Params>
                 <Params><p value="a,b,c"/><!-- none --><p value="d"/><p/></Params></e>)",
                R"({"UIs":[{"uiType":3,"Params":[{"key":"a","value":"b"},{},{}]}]})"},
            {R"(<e type="305"><points><p value="1,x,3"/><p value="1,2"/></points></e>)",
                R"({"LockMovePoints":[{"points":[{"x":1,"z":3},{}]}]})"},
            {R"(<e type="29" flags="3,9" bApplay="1"><values><v value="1,2"/></values></e>)",
                R"({"CameraZoomLocks":[{"flags":[3,9],"values":[{"x":1,"y":2}],"bApplay":true}]})"},
            {R"(<e type="29" flags="256"/>)", "none"},
            {R"(<e type="23" playSpeed="2"><KeyFrames><k time="1" positionX="2" positionY="3" positionZ="4" inTanX="5"
                 inTanY="6" inTanZ="7" outTanX="8" outTanY="9" outTanZ="10" eulerAngleX="0" eulerAngleY="180"
                 eulerAngleZ="0" fov="60"/></KeyFrames></e>)",
                R"({"CameraSplines":[{"KeyFrames":[{"time":1,"position":{"x":2,"y":3,"z":4},)"
                R"("inTan":{"x":5,"y":6,"z":7},"outTan":{"x":8,"y":9,"z":10},"rotation":{"y":0.9999,"w":8e-04},"fov":60}],)"
                R"("playSpeed":2}]})"},
            {R"(<e type="23"><KeyFrames><k time="1"/></KeyFrames></e>)", "none"},
            // what this form does not carry
            {R"(<e type="300" property="1/1" bApplayLockTarget="1"/>)",
                R"({"ActionStatePropertys":[{"bApplayLockTarget":true}]})"},
            {R"(<e type="3" Fade="0@1" use3D="1"/>)", R"({"Sounds":[{"use3D":true}]})"},
        }) {
        CAPTURE(entry.text);
        pugi::xml_document document;
        // A typing error in the row itself must stop the test here. Otherwise the damaged document
        // could print as "none" and satisfy a row that expects a refusal.
        REQUIRE(document.load_string(entry.text.c_str()));
        CHECK(Print(BaseEventParameter::NewEvent(nullptr, document.document_element())) == entry.result);
    }
}

// Numbers are little-endian: 0000003F is 0x3F000000, the float 0.5, FFFF is -1, and 00F0 is 0xF000
// or 61440. Apart from the time, the shared base bytes hold the defaults, so triggetTime is the
// only base value in the results.
TEST_CASE("event records: hand-written bytes read as expected") {
    struct Case {
        EEventType type;
        std::string bytes, result;
    };
    // type, version, and the values of the base class: time 0.5, no limit, rate 1, bits, actionWithBit, flag
    const std::string base = "0000 07  0000003F FFFF 0000803F 00F0 02 01";
    // In the SkillCD row 0100 is ctlType 1, 0700 is skillTypes 7, 0200 counts two sets, 64000000
    // and C8000000 are 100 and 200, and FBFFFFFF is -5. The byte order need not match the command
    // strings: here a curve key holds both tangents before both weights, and the frames of a
    // property follow its physic values. Missing bytes read as zero and not as the default, so an
    // empty Lock has bApplay false. A list ends with its last whole element, so the count FFFF
    // yields one point.
    for (auto [type, bytes, result] :
        std::initializer_list<Case>{
            {EEventType::Buff,
                "0900 F5010000 0100 61 0000803F 00000040 00004040 000000000000000000000000 00000040 0401 0300 02 01 00 "
                "9CFFFFFF 03",
                R"({"Buffs":[{"triggetTime":0.5,"ctl":9,"buffId":501,"parent_slot":"a",)"
                R"("offset":{"x":1,"y":2,"z":3},"scale":2,"buffType":4,"buffEffect":3,"ctlCount":2,"bindBit":1,)"
                R"("bTriggerEvent":false,"externParam":-100,"removeLayer":3}]})"},
            {EEventType::SkillCD, "0100 0700 0200 64000000 C8000000 FBFFFFFF",
                R"({"SkillCDs":[{"triggetTime":0.5,"ctlType":1,"skillTypes":7,"skillSets":[100,200],"nCDRate":-5}]})"},
            {EEventType::ObjScale, "0100 0000803F 00000040 00004040 00008040 0000A040 0000C040 03 01",
                R"({"ObjScales":[{"triggetTime":0.5,"curve":{"keys":[{"time":1,"value":2,"inTangent":3,)"
                R"("outTangent":4,"inWeight":5,"outWeight":6,"weightedMode":3}]},"bKeep":true}]})"},
            {EEventType::ActionStateProperty,
                "000080BF 01 00000040 00004040 000000000000000000 000000000000000000 000000000000000000 "
                "01 00008040 00000000 01 00 02 "
                "0100 0000803F 0000803F 00000000 00000000 000000000000000000000000 000000000000000000000000 "
                "000000000000000000000000 01",
                R"({"ActionStatePropertys":[{"triggetTime":0.5,"property":{"bUseFrame":true,)"
                R"("Frames":[{"time":1,"position":{"x":1}}],"physic":{"bUseHorSpeed":true,"fHorSpeed":2,"fToHorSpeed":3,)"
                R"("bUseFraction":true,"fFraction":4},"propertyFlags":2,"fTriggerTime":-1},"bApplayLockTarget":true}]})"},
            {EEventType::SpawnSpline, "0000 FF", R"({"SpawnSplines":[{"triggetTime":0.5}]})"},
            // bytes that are missing
            {EEventType::SwapTeam, "03 04", R"({"SwapTeams":[{"triggetTime":0.5,"nTeam1":3,"nTeam2":4}]})"},
            {EEventType::Lock, "", R"({"Locks":[{"triggetTime":0.5,"bApplay":false,"autoUnLock":false}]})"},
            {EEventType::LockMovePoint, "00 00000000 00000000 00 FFFF 0000803F 00000040 00004040 0000803F",
                R"({"LockMovePoints":[{"triggetTime":0.5,"lockTarget":false,"fMoveSpeed":0,"localMove":false,)"
                R"("points":[{"x":1,"y":2,"z":3}]}]})"},
        }) {
        std::string whole = FromHex(base + bytes);
        BinaryUtil reader(whole);
        // The class comes from this argument alone. The type bytes in base are zero for all rows,
        // and the events still read correctly.
        EventPtr event = ActionEventCore::NewEvent(type);
        // Read also reports success for the rows whose bytes end early. A false result is
        // therefore not the way to notice a short record.
        CHECK(event->Read(reader));
        // The version is checked on the event itself, because the printed text does not contain
        // it. Both checks must stand before the move below, which leaves the pointer empty.
        CHECK(event->GetVersion() == 7);
        CHECK(Print(std::move(event)) == result);
    }
}

TEST_CASE("event records: spawn splines read what they wrote") {
    SpawnSplineData flight, again;
    FillRecord(flight, false);
    BinaryUtil writer;
    flight.Write(writer);
    BinaryUtil reader(writer.GetBuffer());
    CHECK(again.Read(reader));
    // The spline must stop exactly at the end of its own bytes, since in a container other values
    // follow it.
    CHECK(reader.GetCur() == writer.GetCur());
    CHECK(Equal(again, flight));
    // After the rewind GetBuffer returns only what is written from here on, so the bytes of the
    // filled spline do not disturb the comparison.
    writer.SeekBegin();
    // A spline without frames is written as two zero bytes and nothing more: neither its speed
    // curve nor its action names follow.
    SpawnSplineData().Write(writer);
    CHECK(writer.GetBuffer() == FromHex("0000"));
}

TEST_CASE("event records: damaged strings give an event or null") {
    // The fixed seed and the direct use of the generator, without a distribution, give the same
    // damage on each run and platform, so a failure can be repeated.
    std::mt19937 random(1);
    // One framework serves all reads, so a value that a damaged text leaves in a reused record
    // could surface in the final comparison.
    std::unique_ptr<BattleGame> framework(Create<BattleGame>());
    auto read = [&](const std::string& text) {
        // The first character decides between the two readers. The loops below never change or
        // remove it, so a damaged text stays with the reader it is meant for.
        if (text[0] != '<') return BaseEventParameter::NewEvent(framework.get(), text);
        pugi::xml_document document;
        // The result is ignored on purpose. After an error pugixml keeps the part it has parsed,
        // so NewEvent gets an incomplete element or an empty handle and has to cope with both.
        document.load_string(text.c_str());
        return BaseEventParameter::NewEvent(framework.get(), document.document_element());
    };
    for (std::string text : {
             "23:0,-1,1,61440,2,1,2,1@2@3@4@5@6@7@8@9@10@0@90@0@60,1@2@3@4@5@6@7@8@9@10@0@90@0@60,8,1,3,2",
             "300:0,-1,1,61440,2,1,1/1/0@1@2@3@4@5@6@7@8@9@10@11@12/1/2/3/0/4/5/1/6/7/1/8/9/1/10/11/2,1",
             "3:0,-1,1,61440,2,1,2,event:/hit,7,65538#0@1@2@3@4@5@0|6@7@8@9@10@11@3,1,0.5",
             "29:0,-1,1,61440,2,1,2,3,9,2,1,2,-3,4.5,1",
             "<e type='29' triggetTime='1' flags='3,9' bApplay='1'><values><v value='1,2'/></values></e>",
             "<e type='305' fMoveSpeed='2'><points><p value='1,2,3'/><p value='4,5,6'/></points></e>",
         }) {
        EventPtr whole = read(text);
        // Without this stop, a text that is refused from the start would compare "none" with
        // "none" at the end and pass.
        REQUIRE(whole);
        // Tries each proper prefix, from the first character up to all but the last, so the text
        // breaks off once at every possible place.
        for (size_t length = 1; length < text.size(); ++length) read(text.substr(0, length));
        for (int i = 0; i < 2000; ++i) {
            // Replaces up to three characters, as positions may repeat. The index runs from 1 to
            // size - 1, and the 21 replacements are digits and separators, which keep the text
            // close enough to valid to get deep into the parsers.
            std::string damaged = text;
            for (int j = 0; j < 3; ++j)
                damaged[1 + random() % (text.size() - 1)] = "0123456789,@|/#:.-e<'"[random() % 21];
            read(damaged);
        }
        CHECK(Print(read(text)) == Print(std::move(whole))); // nothing is left behind in the pool's records
    }
}

TEST_CASE("event records: single values are read on their own, with any separator") {
    pugi::xml_document document;
    document.load_string(R"(<e pair="a,b,c" single="a" vector="1,x,3"/>)");
    const pugi::xml_node xml = document.document_element();
    CHECK(EventHelper::ReadKV(xml, "pair").value == "b");
    // Without a separator the pair stays empty as a whole; the single part does not become the
    // key.
    CHECK(EventHelper::ReadKV(xml, "single").key == "");
    // Only the broken component falls back to 0. The caller gets no sign of it, unlike with
    // offset="1,x,3" on an event, which is refused.
    CHECK(EventHelper::ReadVec3(xml, "vector") == Vector3{1, 0, 3});

    const std::vector<std::string> values = BaseEventParameter::CheckParameter("x,1,2");
    CHECK(EventHelper::ReadVec2(values, 1) == Vector2{1, 2});
    // From index 1 only two values are left, so the result is the zero vector and not a partly
    // filled one.
    CHECK(EventHelper::ReadVec3(values, 1) == Vector3{});
    // Index 0 holds "x", and a malformed component gives no vector at all.
    CHECK_FALSE(EventHelper::ReadVec2(values, 0));

    ActionStatePropertyData property;
    // The text has 17 of the 19 parts, lacking fToFraction and propertyFlags, so the result is
    // false. The part before the last sets bUseFraction, and the last one is fFraction. A caller
    // must not take false to mean that the property is untouched.
    CHECK_FALSE(EventHelper::ReadActionProperty("0;0;;0;0;0;0;0;0;0;0;0;0;0;0;1;5", property, ';'));
    CHECK(property.physic.fFraction == 5); // the parts that exist are stored

    CurveData key;
    // The 14 parts are the time, three each for position, inTan, outTan and the angles, and the
    // fov at the end.
    CHECK(EventHelper::ReadSplineCurveData("1 0 0 0 0 0 0 0 0 0 0 0 0 60", key, ' '));
    CHECK(key.fov == 60);
}
