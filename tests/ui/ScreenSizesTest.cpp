/*
 * Repeats the same layouts and drags on screens of several shapes and pixel densities, and expects
 * the results to depend on the shape alone when measured in canvas units. The fixture turns units
 * into pixels for the screen and the pointer, and lets a frame pass after a change of size. In the
 * first test, the dragged widgets are destroyed after use so that the next one gets the pointer.
 */
#include "engine/render/Texture.h"
#include "ui/input/DragableMask.h"
#include "ui/input/DragFitImage.h"
#include "ui/input/InputStage.h"
#include "ui/widgets/image/FitImage.h"
#include "ui/widgets/list/GridListBox.h"
#include "ui/widgets/ring/Rotary3DList.h"

#include <doctest/doctest.h>

using namespace morvane;

namespace {

// A canvas of at least 400 x 300 units, on which a widget is dragged by 30 units, and then on to the end.
struct SizedStage : InputStage {
    SceneObject& card = UIRect::Of(stage.root.AddChild("card", false)).Owner();
    Texture2D& picture = Texture2D::Make("picture", Image(500, 300));

    // Expand keeps the whole reference area in view, so a wider or taller screen adds units and
    // cuts none off.
    SizedStage() { stage.root.Get<CanvasScaler>()->screenMatchMode = ScreenMatchMode::Expand; }
    ~SizedStage() { DestroyNow(&picture); }

    static void SetScreen(const Vector2& units, float pixelsPerUnit) {
        theScreen = {static_cast<int>(units.x * pixelsPerUnit), static_cast<int>(units.y * pixelsPerUnit)};
        Wait(1);
    }
    // Distances are given in units, while the pointer moves in pixels. The two readings of the
    // local x let a test leave out whatever the start of a drag swallows.
    std::pair<float, float> Drag(const Transform& moved, float end, float pixelsPerUnit) {
        player.MoveTo({});
        player.Press();
        player.MoveTo({30 * pixelsPerUnit, 0});
        const float first = moved.LocalPosition().x;
        player.MoveTo({end * pixelsPerUnit, 0});
        const float last = moved.LocalPosition().x;
        player.Release();
        return {first, last};
    }
    FitRawImage& AddPicture() {
        auto& image = stage.Add<FitRawImage>({});
        // The picture shares the canvas with the dragged widgets and must not catch the pointer.
        image.raycastTarget = false;
        image.SetTexture(&picture);
        return image;
    }
    DragFitImage& AddMap() {
        auto& map = Add<DragFitImage>({-450, -350, 900, 700});
        map.DragTrasnforms = map.DragContains = {&map.GetTransform()};
        map.SetInputTouchEnable(true);
        return map;
    }
};

}

TEST_CASE_FIXTURE(SizedStage, "screen sizes: pictures, maps, masks and rings are the same in canvas units") {
    const FitRawImage& lasting = AddPicture();
    const std::pair<Vector2, Vector2> cases[] = {{{400, 300}, {400, 240}}, {{534, 300}, {500, 300}},
        {{700, 300}, {400, 240}}, {{400, 700}, {500, 300}}}; // the screen and the picture
    for (const auto& [units, size] : cases)
        for (const float pixels : {0.5f, 1.0f, 2.0f}) {
            CAPTURE(units.x);
            CAPTURE(pixels);
            SetScreen(units, pixels);

            // One picture is new on this screen and the other has lived through the earlier sizes,
            // and both must agree. At 400 x 300 the picture of 500 x 300 is scaled by 400 / 500,
            // to 400 x 240.
            FitRawImage& fitted = AddPicture();
            Wait(1);
            CHECK(fitted.GetRect().Size() == size);
            CHECK(lasting.GetRect().Size() == size); // it follows a turn

            DragFitImage& map = AddMap();
            // The map can move until its edge meets that of the screen. With 400 units this is
            // (900 - 400) / 2 = 250, so the pull to 270 stops short.
            CHECK(Drag(map.GetTransform(), 270, pixels) == std::pair(30.0f, (900 - units.x) / 2));
            DestroyNow(&map.Owner());

            auto& mask = Add<DragableMask>({-50, -50, 100, 100});
            // Limits this wide do not stop the drag, so the way from 30 to 80 must give 50.
            mask.Init(true, -1000, 1000);
            const auto [begun, moved] = Drag(mask.GetTransform(), 80, pixels);
            CHECK(moved - begun == 50);
            DestroyNow(&mask.Owner());

            auto& ring = Add<Rotary3DList>({-200, -50, 400, 100});
            ring.SetData(&card, 4);
            ring.SetList();
            // Measured on the first of the four cards, with a tolerance for the rounding in the
            // turn.
            const auto [turning, turned] = Drag(ring.GetListItemData(0)->go->GetTransform(), 80, pixels);
            CHECK(turned - turning == doctest::Approx(50));
            DestroyNow(&ring.Owner());
            DestroyNow(&fitted.Owner());
        }

    // A map at its border still covers a wider screen.
    SetScreen({400, 300}, 1);
    const DragFitImage& map = AddMap();
    Drag(map.GetTransform(), 270, 1);
    SetScreen({700, 300}, 1);
    Wait(1);
    // The drag ended at 250, but a width of 700 allows only (900 - 700) / 2 = 100. The map has to
    // move back without another drag.
    CHECK(map.GetTransform().LocalPosition().x == 100);
}

TEST_CASE_FIXTURE(SizedStage, "screen sizes: a grid also fills a view that has grown") {
    auto& scroll = stage.Add<ScrollView>({-200, -150, 400, 300});
    UIRect& content = UIRect::Of(scroll.Owner().AddChild("content"));
    scroll.SetContent(&content);
    for (UIRect* rect : {&content, &UIRect::Of(content.Owner().AddChild("cell"))}) rect->SetAnchors({0, 1}, {0, 1});
    auto& grid = scroll.Owner().Add<GridListBox>();
    grid.m_Direction = 1;
    grid.m_Row = 3;
    grid.Init({&grid, [](SceneObject*, int) {}});
    grid.ShowList(90);
    // A cell has an object only if the view needs it, and index 15 is too far down for a height of
    // 300.
    CHECK_FALSE(grid.CellInfos()[15].obj);

    scroll.GetRect().SetSizeDelta({400, 600});
    // Nothing scrolls and the list is not shown again, so the new height alone must bring in the
    // cell.
    Wait(1);
    CHECK(grid.CellInfos()[15].obj);
}
