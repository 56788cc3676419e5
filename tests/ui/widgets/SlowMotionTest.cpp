/*
 * Steps a tween of length 0.2 and a ring through the same frames, and checks that neither ends
 * while the clock stands still or after 15 frames at half speed, but that both have ended after
 * 30. The clock is global, so its scale is set back at the end.
 */
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/Stage.h"
#include "ui/widgets/motion/ScaleTween.h"
#include "ui/widgets/ring/CricleList.h"

#include <doctest/doctest.h>

using namespace morvane;

TEST_CASE("slow motion: tweens and rings take as much longer as the game") {
    Stage stage;
    auto& tween = stage.Add<ScaleTween>({});
    tween.ScaleCurve = {{0, 0}, {0.2f, 1}};
    tween.Play();
    auto& ring = stage.Add<CricleList>({});
    ring.Template = &stage.Add<UIImage>({}).Owner();
    ring.Init(3, 1);

    for (const auto& [scale, frames, isOver] : {std::tuple{0.0f, 30, false}, {0.5f, 15, false}, {0.5f, 15, true}}) {
        theClock.timeScale = scale;
        for (int frame = 0; frame < frames; ++frame) Stage::Step();
        CHECK((tween.GetTransform().LossyScale().x == 1) == isOver);
        CHECK((ring.CurrentSelectIndex() == 1) == isOver);
    }
    theClock.timeScale = 1;
}
