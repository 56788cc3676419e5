#include "engine/base/Json.h"
#include "framework/module/ATouchInput.h"
#include "ui/input/InputStage.h"

#include <doctest/doctest.h>

using namespace morvane;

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
    tutor.OnWidgetEvent(EUIEventType::onClick, 7, -1, {});
    REQUIRE(guides.DoingSeqNode()->Guid == 3);
    tutor.OnTouchEnd(finger);
    CHECK(guides.bDoing());

    tutor.OnTouchBegin(finger);
    tutor.OnTouchEnd(finger);
    CHECK_FALSE(guides.bDoing());
}
