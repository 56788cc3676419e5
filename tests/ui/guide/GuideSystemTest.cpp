/*
 * Plays small guide groups, written as JSON, through the one shared guide system and compares the
 * words that the callbacks leave in the trace. The fixture registers itself with an empty table
 * for each case and clears the system at the end, while switches that a case sets on the system
 * are set back by the case. Input goes in as triggers, clicks, touches or time, and reactions call
 * back into the system in the middle of a step. The last case feeds GuideDatas with texts that are
 * whole, cut short or altered.
 */
#include "Allocations.h"
#include "engine/base/Log.h"
#include "engine/scene/Destroy.h"
#include "GuideScript.h"
#include "ui/guide/GuideDatas.h"

#include <random>

using namespace morvane;
using namespace morvane::Guide;

// Group `id` has the trigger 1 of type `id`, and the steps 2 and 3.
static std::string TwoSteps(int id, int priority, const std::string& groupKeys = "", const std::string& stepKeys = "") {
    const std::string number = std::to_string(id);
    return "{" + groupKeys + R"("Guid": )" + number + R"(, "Tag": )" + number +
        R"(, "vTriggers": [{"Guid": 1, "nextGuid": 2, "type": )" + number + R"(, "priority": )" +
        std::to_string(priority) + R"(}], "vSteps": [{)" + stepKeys + R"("Guid": 2, "nextGuid": 3}, {"Guid": 3}]})";
}

TEST_CASE_FIXTURE(GuideScript, "guide: priorities and done flags decide which group starts") {
    Load(TwoSteps(3, 3));
    Load(TwoSteps(7, 7));
    Load(TwoSteps(5, 5, R"("bRemoveOver": true,)"));
    Load(TwoSteps(1, 1)).vTriggers[0].type = 5;
    // Load refreshed the system before the trigger got type 5, so it is refreshed again.
    guides.ResetRefresh({});

    // Groups 5 and 1 both answer to type 5, and the higher priority wins. While group 5 runs, its
    // own trigger returns true but starts nothing, and type 3 is refused because priority 3 is
    // below 5.
    CHECK(Fire(5));
    CHECK(Taken() == "+5 n1 n2 ");
    CHECK(Fire(5));
    CHECK_FALSE(Fire(3));
    CHECK(Taken() == "");

    // OverGuide(false) leaves group 5 able to start again. The takeover by group 7 counts as a
    // recorded end, so bRemoveOver takes group 5 out, and the last Fire(5) reaches group 1.
    guides.OverGuide(false);
    Fire(5);
    CHECK(Fire(7));
    guides.OverGuide(true);
    CHECK(Fire(5)); // only a recorded end removes the trigger
    CHECK(Taken() == "-5 +5 n1 n2 -5 +7 n1 n2 -7 +1 n1 n2 ");

    // A group listed as done starts neither by its trigger nor by DoGuide. AddGuide brings it
    // back, and the node given to OnTrigger makes it begin at step 3 instead of step 2.
    guides.ResetRefresh({7});
    CHECK_FALSE(Fire(7));
    CHECK_FALSE(guides.DoGuide(7, 0, nullptr, false));
    guides.AddGuide(*guides.datas()->Find(7), true);
    CHECK(guides.OnTrigger(7, (*guides.datas()->Find(7))->GetNode<BaseNode>(3), true));
    CHECK(Taken() == "-1 +7 n1 n3 ");

    // Without EnableSkip, the request leaves the guide running.
    guides.OnStuckSkipGuide(3);
    CHECK(guides.bDoing());
    guides.EnableSkip(true);
    guides.OnStuckSkipGuide(3);
    guides.EnableSkip(false);
    CHECK_FALSE(Fire(3));

    Fire(5);
    guides.Enable(false);
    CHECK_FALSE(Fire(5));
    CHECK_FALSE(guides.bDoing());
    // The system outlives the fixture, so it has to be enabled again for later cases.
    guides.Enable(true);
}

TEST_CASE_FIXTURE(
    GuideScript, "guide: a step follows the first finger only, and a refused touch keeps an optional one") {
    Load(TwoSteps(1, 0, "", R"("bOption": true,)"));
    GuideSystem::OnGuideNoForce.Add(this, [this] { Note("optional"); });
    Fire(1);
    CHECK(Taken() == "optional +1 n1 n2 ");

    // GuideScript accepts a touch whose x is the step's GUID. Finger 4 begins at 9, which matches
    // nothing, and finger 5 is ignored although it is at 2. Finger 4 then completes step 2 by
    // ending at 2. Once it is lifted, its move to 3 no longer counts, and step 3 keeps waiting.
    guides.OnTouchBegin(4, {9, 0}, {});
    guides.OnTouchMove(5, {2, 0}, {});
    CHECK(guides.bNoForceDoing());
    guides.OnTouchEnd(4, {2, 0}, {});
    guides.OnTouchMove(4, {3, 0}, {});
    CHECK(Taken() == "n3 ");
    guides.OnCustomCallback(0, 3);
    CHECK(Taken() == "-1 ");
}

TEST_CASE_FIXTURE(GuideScript, "guide: a branch still knows its trigger after an override or a failed start") {
    Load(TwoSteps(1, 0));
    Load(R"({"Guid": 4, "vTriggers": [{"Guid": 1, "type": 4, "priority": 9}]})");
    // Operation 5 leads to node 3 if the port of the visited trigger equals 1: port 1 for trigger
    // 1, port 2 for trigger 9. With two triggers listed, the port can't be told without the record
    // of visited nodes, and a comparison without a port passes. So n3 would show that the record
    // was lost. Fire(2, {0}) puts 0 in port 1, the comparison fails, and operation 6 leads to n4.
    Load(R"({"Guid": 2, "vPorts": [{"guid": 1}, {"guid": 2}],
        "vTriggers": [{"Guid": 1, "type": 2, "argvGuids": [1], "nextGuid": 2}, {"Guid": 9, "argvGuids": [2]}],
        "vSteps": [{"Guid": 2, "Ops": [5, 6]}, {"Guid": 3}, {"Guid": 4}],
        "vOperates": [{"Guid": 5, "NextNode": 3, "Vars": [{"type": 5, "value": 1, "dummys": [[1, 1], [9, 2]]}]},
            {"Guid": 6, "NextNode": 4}]})");

    Fire(1);
    Fire(2, {0});
    // Group 4 has the higher priority but no node to go to, so group 2 must keep running with its
    // record intact.
    CHECK_FALSE(Fire(4));
    trace.clear();
    Click(2);
    CHECK(Taken() == "n4 ");
}

TEST_CASE_FIXTURE(GuideScript, "guide: a callback may end the group, start another or drop the table") {
    Load(TwoSteps(1, 0, "", R"("beginEvents": ["begin"], "endEvents": ["end", ""],)"));
    Load(TwoSteps(2, 0));
    // The reaction strikes at `word`. The other two are the whole trace when it starts group 2 and
    // when it ends the guide.
    const struct {
        const char *word, *afterStart, *afterEnd;
    } cases[] = {
        {"+1", "+1 -1 +2 n1 n2 ", "+1 -1 "},
        {"begin", "+1 n1 begin -1 +2 n1 n2 ", "+1 n1 begin -1 "},
        {"end", "+1 n1 begin n2 end -1 +2 n1 n2 ", "+1 n1 begin n2 end -1 "},
        {"-1", "+1 n1 begin n2 end n3 -1 +2 n1 n2 ", "+1 n1 begin n2 end n3 -1 "},
    };
    for (const auto& [word, afterStart, afterEnd] : cases)
        for (const bool starts : {true, false}) {
            reactions = {{word, [&] { starts ? void(Fire(2)) : guides.OverGuide(true); }}};
            Fire(1);
            // Group 2 has the same step GUIDs, so a click meant for group 1 would move it on too.
            for (const int step : {2, 3})
                if (guides.bDoing() && guides.DoingSeqNode()->guideGroupGUID() == 1) Click(step);
            CHECK(Taken() == (starts ? afterStart : afterEnd));
            CHECK(guides.IsValid() == starts);
            guides.OverGuide(false);
            trace.clear();
        }

    // The table and the running guide go away while step 2 is telling its begin event. Neither the
    // rest of that step, n2, nor anything from the later Update may follow.
    reactions = {{"begin", [&] {
                      guides.datas()->Clear();
                      guides.Clear();
                  }}};
    Fire(1);
    guides.Update(1);
    CHECK(Taken() == "+1 n1 begin -1 ");
}

TEST_CASE_FIXTURE(GuideScript, "guide: a step that its own events complete is followed by the next one, once") {
    Load(TwoSteps(2, 0));
    Load(R"({"Guid": 1, "vTriggers": [{"Guid": 1, "type": 1, "nextGuid": 2}],
        "vSteps": [{"Guid": 2, "beginEvents": ["open"], "nextGuid": 3}, {"Guid": 3, "endEvents": ["close"], "nextGuid": 4},
            {"Guid": 4, "nextGuid": 5}],
        "vExcudes": [{"Guid": 5, "beginEvents": ["run"], "nextGuid": 4}]})");
    // "open" completes step 2 before its n2 is due, so n2 is left out. "close" clicks step 3 while
    // it is already being left, which must not lead on twice.
    reactions = {{"open", [&] { Click(2); }}, {"close", [&] { Click(3); }}, {"run", [&] { Fire(2); }}};
    Fire(1);
    CHECK(Taken() == "+1 n1 open n3 ");
    Click(3);
    CHECK(Taken() == "close n4 ");
    Click(4); // an execution node becomes current, and is carried out again when it is left
    CHECK(Taken() == "run -1 +2 n1 n2 ");

    // The click inside "+1" completes step 2 before it is announced, so n1 and "open" are missing.
    // The click inside "-1" comes when the guide is over and changes nothing.
    reactions = {{"+1", [&] { Click(2); }}, {"-1", [&] { Click(3); }}};
    guides.OverGuide(true);
    Fire(1);
    CHECK(Taken() == "-2 +1 n3 ");
    guides.OverGuide(true);
    CHECK(Taken() == "-1 ");
}

TEST_CASE_FIXTURE(GuideScript, "guide: a status callback that throws neither hides a guide nor keeps it") {
    Load(TwoSteps(1, 0));
    log::Capture captured;
    // Note adds the word before it runs the reaction, so a status that throws is still traced.
    reactions = {
        {"+1", [] { throw std::runtime_error("no row"); }}, {"-1", [] { throw std::runtime_error("no row"); }}};
    Fire(1);
    CHECK(Taken() == "+1 n1 n2 ");
    guides.OverGuide(true);
    CHECK_FALSE(guides.bDoing());
}

TEST_CASE_FIXTURE(GuideScript, "guide: cycles end, also one that fires its own trigger") {
    // Operations 2 and 3 lead to each other, so type 1 finds no node to start with. Execution node
    // 5 follows itself and, by bFireCheck, is carried out while the start is still being decided,
    // and its reaction fires the same trigger from within.
    Load(R"({"Guid": 1, "vTriggers": [{"Guid": 1, "type": 1, "Ops": [2]}, {"Guid": 4, "type": 2, "nextGuid": 5}],
        "vOperates": [{"Guid": 2, "NextNode": 3}, {"Guid": 3, "NextNode": 2}],
        "vExcudes": [{"Guid": 5, "bFireCheck": true, "nextGuid": 5}]})");
    reactions["n5"] = [&] { Fire(2); };
    CHECK_FALSE(Fire(1));
    CHECK_FALSE(Fire(2));
}

TEST_CASE_FIXTURE(GuideScript, "guide: a waiting step allocates nothing, and the log needs its switch") {
    Load(TwoSteps(1, 0, "", R"("bAutoSignCheck": true, "bSuccessedListenerBreak": true,)"));
    log::Capture captured;
    Fire(1);
    const UserData arguments[5];
    auto frame = [&] {
        guides.OnUIWidgetTrigger(9, -1, EUIWidgetTriggerType::Drag, arguments);
        guides.Update(0.1f);
    };
    // Only the second frame is counted, which lets the first one fill what is kept between frames.
    frame();
    CHECK(CountAllocations(frame) == 0);
    CHECK(captured.Text() == "");

    guides.bGuideLogEnable = true;
    Fire(1);
    guides.bGuideLogEnable = false;
    CHECK(captured.Has("warning: GuideLog: 检测引导组:1,uiType:,触发类型:1\n"));
}

TEST_CASE_FIXTURE(GuideScript, "guide data: the first group of an id counts, and damage is reported with its place") {
    auto* datas = Create<GuideDatas>();
    datas->datas = {{nullptr}};
    const std::string good = TwoSteps(2, 0, "", R"("Ops": [3], "argvGuids": [1], "beginEvents": ["e"],)");
    for (const std::string& text : {std::string(R"({"Guid": 1})"), TwoSteps(1, 0), good, TwoSteps(3, 0)}) {
        datas->datas->push_back(Create<TextAsset>());
        datas->datas->back()->text = text;
    }
    datas->OnEnable();
    // Four files give three groups. Group 1 comes from the file without a Tag, as the second one
    // would have given Tag 1.
    CHECK(GuideDatas::AllDatas()->Count() == 3);
    CHECK(GuideDatas::GetGuideGroup(1)->Tag == 65535);

    log::Capture captured;
    TextAsset& file = *(*datas->datas)[3];
    // The cuts run from the empty text to one that lacks only the last brace. Reading stops at the
    // damaged file: group 1 stands before it and is kept, while the intact group 3 behind it is
    // not read.
    for (size_t length = 0; length < good.size(); ++length) {
        file.text = good.substr(0, length);
        captured.Clear();
        datas->Mapping();
        CHECK(captured.Has("line 1, column "));
        CHECK(GuideDatas::AllDatas()->Count() == 1);
    }

    std::mt19937 random(3);
    // This passes if reading and playing end without a crash, whatever one changed character does
    // to a link, an id or the syntax. The fixed seed repeats the same 500 texts.
    for (int round = 0; round < 500; ++round) {
        file.text = good;
        file.text[random() % good.size()] = "0123-[]{}\",:x"[random() % 13];
        datas->Mapping();
        GuideDatas::InitData(false);
        guides.datas(GuideDatas::AllDatas());
        guides.ResetRefresh({});
        Fire(2);
        Click(2);
    }

    for (const Ref<TextAsset>& text : *datas->datas) DestroyNow(text.Get());
    DestroyNow(datas);
    DestroyDue();
}
