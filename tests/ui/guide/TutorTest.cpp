/*
 * Plays guides written as JSON through the tutor and checks when they begin, end and give way to
 * one another. Lessons writes the guides into a merged copy of the game's content, starts the game
 * on it, shows the home panel and traces starts and ends; the tests then fire news, tap and run
 * frames, and compare the trace, the mask, the finger or the log. The last test does without that
 * content: it registers the tutor with the guide system itself and hands it touches and a widget
 * event directly.
 */
#include "engine/base/Json.h"
#include "engine/base/Paths.h"
#include "engine/ui/core/AlphaGroup.h"
#include "framework/module/ATouchInput.h"
#include "TempFolder.h"
#include "ui/home/HomePanel.h"
#include "ui/input/InputStage.h"
#include "ui/panel/PanelData.h"
#include "ui/PanelIds.h"
#include "ui/Player.h"
#include "ui/TipPanel.h"
#include "ui/widgets/list/ListView.h"

#include <doctest/doctest.h>

using namespace morvane;

namespace {

// The sample's home screen, with guides of the test's own.
struct Lessons {
    // Stands before game: members are built in this order, and game's initializer already writes
    // into the folder.
    TempFolder folder;
    SmallGame game;
    ::Player events;
    const GameUI& ui = game.Framework<ScreensFramework>().ui;
    Tutor& tutor = *ui.tutor;
    HomePanel* home = nullptr;
    std::string trace; // "+1 " and "-1 " as guide 1 starts and ends

    // The trace starts listening before the home panel is shown, because a guide can begin as soon
    // as it appears: the test with the missing widget fires no news, and yet its guide runs.
    explicit Lessons(const std::vector<std::string>& guides)
        : game(folder / "game", Merge(folder / "merged", guides), ScreensFramework::type) {
        ui.DefinePanels();
        ui.screens->StartUp();
        ui.tutor->LoadGuides();
        tutor.statusChanged.Add(
            &tutor, [this](int guide, bool runs) { trace += (runs ? "+" : "-") + std::to_string(guide) + " "; });
        home = ui.screens->CastShowUI<HomePanel>();
        game.Run(30);
    }

    // Static, as it runs in the initializer list before game exists. Guide number i goes to
    // Assets/Guides/i.json, and Guides.asset names them in order, so two guides give
    // "asset:Assets/Guides/0.json", "asset:Assets/Guides/1.json".
    static std::string Merge(const std::string& merged, const std::vector<std::string>& guides) {
        const std::string content = MergeContent(merged, {"game/content"});
        std::string list;
        for (size_t i = 0; i < guides.size(); ++i) {
            const std::string file = "Assets/Guides/" + std::to_string(i) + ".json";
            WriteFileOrThrow(content + "/" + file, guides[i]);
            list += (list.empty() ? "\"asset:" : ", \"asset:") + file + "\"";
        }
        WriteFileOrThrow(content + "/Assets/Guides/Guides.asset", R"({"type": "GuideDatas", "datas": [)" + list + "]}");
        return content;
    }

    // Runs frames until the tap's coroutine has ended, then two more so that its effects are in
    // place for the next check. Tests pass null where no particular widget is meant.
    void Tap(const UIRect* widget) {
        const RoutineRef tap =
            game.Framework<ScreensFramework>().StartCoroutine(morvane::Player::Tap(morvane::Player::CenterOf(widget)));
        while (tap) game.Run(1);
        game.Run(2);
    }
};

}

TEST_CASE("tutor: interrupted guides begin again, the latest first, once no panel covers theirs") {
    Lessons lessons({R"({"Guid": 1, "Tag": 1, "vTriggers": [{"Guid": 1, "type": 1, "priority": 1, "nextGuid": 2}],
            "vSteps": [{"Guid": 2, "type": 1}]})",
        R"({"Guid": 2, "Tag": 2, "vTriggers": [{"Guid": 1, "type": 2, "priority": 5, "argvGuids": [1], "Ops": [3]}],
            "vOperates": [{"Guid": 3, "NextNode": 2, "Vars": [{"type": 5, "value": 7, "dummys": [{"nodeGuid": 1, "argvGuid": 1}]}]}],
            "vSteps": [{"Guid": 2, "type": 1, "bOption": true}], "vPorts": [{"guid": 1}]})",
        R"({"Guid": 3, "Tag": 3, "vTriggers": [{"Guid": 1, "type": 2, "priority": 9, "argvGuids": [1], "Ops": [3]}],
            "vOperates": [{"Guid": 3, "NextNode": 2, "Vars": [{"type": 5, "value": 8, "dummys": [{"nodeGuid": 1, "argvGuid": 1}]}]}],
            "vSteps": [{"Guid": 2, "type": 1}], "vPorts": [{"guid": 1}]})"});
    // Guide 1 already runs. News 7 starts guide 2 and news 8 guide 3, as their operations hold
    // these values, and the priorities 1, 5 and 9 let each newcomer interrupt the one before.
    lessons.tutor.Fire(Tutor::News, 7);
    lessons.tutor.Fire(Tutor::News, 8);
    CHECK(lessons.trace == "+1 -1 +2 -2 +3 ");

    // The urgent guide leaves a panel open, which closes by itself.
    lessons.ui.screens->CastShowUI<TipPanel>()->Say("A letter has come.");
    lessons.game.Run(10);
    lessons.Tap(nullptr);
    // The exchange empties the trace, so the check further down sees just the guides that begin
    // again. None is busy yet, although two are waiting, because the tip is still open.
    CHECK(std::exchange(lessons.trace, "") == "+1 -1 +2 -2 +3 -3 ");
    CHECK_FALSE(lessons.tutor.IsBusy());

    // Gives the tip time to close. Guide 2 was interrupted last, so it returns before guide 1, and
    // each tap ends one of them.
    lessons.game.Run(200);
    lessons.Tap(nullptr);
    lessons.Tap(nullptr);
    CHECK(lessons.trace == "+2 -2 +1 -1 ");
    CHECK_FALSE(lessons.tutor.IsBusy());
}

TEST_CASE("tutor: the screen stays dark from one guide to the next") {
    Lessons lessons({R"({"Guid": 1, "vTriggers": [{"Guid": 1, "type": 1, "nextGuid": 2}], "vSteps": [{"Guid": 2, "type": 1}]})",
        R"({"Guid": 2, "vTriggers": [{"Guid": 1, "type": 2, "priority": 5, "nextGuid": 2}], "vSteps": [{"Guid": 2, "type": 1}]})"});
    const auto* mask = lessons.ui.screens->GetStaticUIRoot()->Owner().GetInChildren<UIGuideSerialize>();
    REQUIRE(mask);

    lessons.tutor.Fire(Tutor::News, 0);
    // After a single frame, a mask that had begun to fade in anew would still be below full alpha.
    lessons.game.Run(1);
    CHECK(lessons.trace == "+1 -1 +2 ");
    CHECK(AlphaGroup::AlphaOf(&mask->Owner()) == 1);

    lessons.Tap(nullptr); // the first one begins again
    CHECK(lessons.trace == "+1 -1 +2 -2 +1 ");
    CHECK(AlphaGroup::AlphaOf(&mask->Owner()) == 1);

    lessons.Tap(nullptr);
    lessons.game.Run(20);
    CHECK_FALSE(mask->Owner().IsActiveSelf());
}

TEST_CASE("tutor: it goes on pointing at a list's item while the list is refilled") {
    Lessons lessons({R"({"Guid": 1, "vTriggers": [{"Guid": 1, "type": 2, "nextGuid": 2}],
        "vSteps": [{"Guid": 2, "type": 2, "argvGuids": [3, 4]}], "vPorts": [{"guid": 3, "value": 104}, {"guid": 4, "value": 1}]})"});
    lessons.Tap(lessons.home->Widget("heroesTab"));
    lessons.tutor.Fire(Tutor::News, 0);
    lessons.game.Run(5);

    const auto* guide = lessons.ui.screens->GetStaticUIRoot()->Owner().GetInChildren<UIGuideSerialize>();
    REQUIRE(guide);
    CHECK(guide->Fingers[0]->Owner().IsActiveSelf());
    lessons.home->View()->Owner().GetInChildren<ListView>()->RefreshList();
    // One frame is all that the tutor gets to find the item again.
    lessons.game.Run(1);
    CHECK(guide->Fingers[0]->Owner().IsActiveSelf());
}

TEST_CASE("tutor: a step whose widget does not exist is logged, and gives way to the player") {
    // Declared before Lessons, since the error about port 4 is logged while Lessons is being
    // built.
    const log::Capture log;
    Lessons lessons({R"({"Guid": 1, "vTriggers": [{"Guid": 1, "type": 1, "nextGuid": 2}],
        "vSteps": [{"Guid": 2, "type": 2, "argvGuids": [3, 4]}], "vPorts": [{"guid": 3, "value": 1003}]})"});
    int fights = 0;
    lessons.home->battleChosen.Add(lessons.home, [&fights](bool) { ++fights; });
    CHECK(log.Has("error: guide 1, node 2: there is no port 4"));

    lessons.Tap(lessons.home->Widget("fight"));
    // The waiting guide holds back this tap; after 200 frames the tutor has logged its warning and
    // lets the same tap through.
    CHECK(fights == 0);
    lessons.game.Run(200);
    CHECK(log.Has("warning: guide 1, node 2 waits for the widget 1003: it is not shown"));
    lessons.Tap(lessons.home->Widget("fight"));
    CHECK(fights == 1);
}

TEST_CASE_FIXTURE(InputStage, "tutor: the release of a tap that completes a step does not end the words of the next") {
    const auto group = std::make_shared<Guide::GuideGroup>();
    REQUIRE(ReadJson(R"({"vTriggers": [{"Guid": 1, "nextGuid": 2}], "vPorts": [{"guid": 4, "value": 7}],
        "vSteps": [{"Guid": 2, "type": 2, "argvGuids": [4], "nextGuid": 3}, {"Guid": 3, "type": 1}]})",
                valueType<Guide::GuideGroup>, group.get()) == "");
    group->Init();
    auto& guides = Guide::GuideSystem::getInstance();
    Tutor& tutor = *ui().tutor;
    guides.Register(&tutor);
    REQUIRE(guides.OnTrigger(&group->vTriggers[0], nullptr, false));

    TouchData finger;
    finger.touchID = 0;
    tutor.OnTouchBegin(finger);
    // The click on widget 7, the value in port 4, completes step 2 while the finger is still down.
    // The release therefore falls into step 3 and must not end it; that takes a touch which also
    // began there.
    tutor.OnWidgetEvent(EUIEventType::onClick, 7, -1, {});
    REQUIRE(guides.DoingSeqNode()->Guid == 3);
    tutor.OnTouchEnd(finger);
    CHECK(guides.bDoing());

    tutor.OnTouchBegin(finger);
    tutor.OnTouchEnd(finger);
    CHECK_FALSE(guides.bDoing());
}
