/*
 * Times scrolling lists beside simpler references. The two fling benchmarks run whole engine
 * frames through Scroller::Fling, while the two placeholder benchmarks scroll the content by hand
 * and call their work directly. Each fixture starts from a fresh scene and destroys its root at
 * the end.
 */
#include "engine/scene/Engine.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/layout/GridGroup.h"
#include "engine/ui/layout/LinearGroup.h"
#include "FreshCanvas.h"
#include "ui/widgets/list/DynamicGridBoxMgr.h"
#include "ui/widgets/list/ListView.h"

#include <benchmark/benchmark.h>

using namespace morvane;

namespace {

// A scroll area of 400 x 600 alone in the scene.
template<class Area> struct Scroller : Tracked {
    // Must stay the first member, since the others are created below it in declaration order.
    SceneObject& root = FreshCanvas();
    Area& area = root.AddChild("area").Add<Area>();
    UIRect& content = UIRect::Of(area.Owner().AddChild("viewport").AddChild("content"));
    SceneObject& prefab = root.AddChild("item", false);

    Scroller() {
        area.GetRect().SetSizeDelta({400, 600});
        area.SetContent(&content);
        area.horizontal = false;
        prefab.Add<UIImage>();
    }
    ~Scroller() { DestroyNow(&root); }

    // Takes the remainder before dividing, which gives seven hues: index 9 becomes 2 / 7.
    static void Fill(SceneObject& item, int index) { item.Get<UIImage>()->SetColor({index % 7 / 7.0f, 1, 1}); }

    // Flings back and forth over the first 90 lines, at half a line a frame.
    void Fling(benchmark::State& state) {
        for (int i = 0; i < 4; ++i) Engine::Step(1 / 60.0);
        float speed = 3000;
        for (auto _ : state) {
            const float scroll = content.AnchoredPosition().y;
            // Turns back past 9000, turns forward below 200 and otherwise keeps its direction. At
            // 60 frames a second, 3000 is 50 units a frame.
            speed = scroll > 9000 ? -3000 : scroll < 200 ? 3000 : speed;
            // Set anew in each frame, so a slowdown by the scroll view can't add up.
            area.velocity.y = speed;
            Engine::Step(1 / 60.0);
        }
    }
};

struct Placeholders : Scroller<ScrollView> {
    DynamicGridBoxMgr* box = nullptr;

    Placeholders() {
        // The content stays off until the box has its templates, pool root and prefab, so it
        // becomes active with these fields filled.
        content.Owner().SetActive(false);
        content.SetSizeDelta({400, 600});
        content.Owner().Add<VerticalGroup>();
        box = &content.Owner().Add<DynamicGridBoxMgr>();
        for (Ref<Transform>* field : {&box->TitleTemplate, &box->CellTemplate, &box->ContentTemplate, &box->PoolRoot})
            *field = &UIRect::Of(root.AddChild("template"));
        box->ContentTemplate->Owner().Add<GridGroup>();
        box->PoolObj = &prefab;
        content.Owner().SetActive(true);

        box->Init({1000, 1000}, {this, [](SceneObject* item, int index, int) { Fill(*item, index); }}, {});
        box->RefreshScrollHeight();
        // Gives the layout time to settle before the corners are read and the timing starts.
        for (int i = 0; i < 20; ++i) Engine::Step(1 / 60.0);
        box->GetScrollWorldConner();
    }
    // Moves 20 units and wraps at 20000, so 19990 becomes 10 and any number of iterations stays in
    // range.
    void Scroll() { content.SetAnchoredPosition({0, std::fmod(content.AnchoredPosition().y + 20, 20000.0f)}); }
};

}

static void ListFling(benchmark::State& state) {
    Scroller<ListView> scroller;
    scroller.area.prefab(&UIRect::Of(scroller.prefab));
    // Both counts are flung over the same first lines, so a difference in time comes from the
    // length of the list.
    scroller.area.InitAndShow(state.range(0),
        {&scroller, [](int index, UISerialized* item) { Scroller<ListView>::Fill(item->Owner(), index); }});
    scroller.Fling(state);
}
BENCHMARK(ListFling)->Arg(100)->Arg(100000);

// The reference: a plain scroll view that moves and fills one of seven items for each line that enters.
static void ListFlingPlain(benchmark::State& state) {
    struct Plain : Scroller<ScrollView> {
        std::vector<SceneObject*> items;
        int first = 0;

        void OnMoved(const Vector2&) {
            const int line = std::max(0, static_cast<int>(content.AnchoredPosition().y / 100));
            for (int index = line; index < line + 7; ++index)
                if (index < first || index >= first + 7) {
                    UIRect::Of(*items[index % 7]).SetAnchoredPosition({0, -100.0f * index});
                    Fill(*items[index % 7], index);
                }
            first = line;
        }
    } plain;
    plain.content.SetPivot({0, 1});
    // The fling turns just past 9000 and the view shows 600, so it stays within the content.
    plain.content.SetSizeDelta({400, 10000});
    // Six lines of 100 fill the view of 600, and the seventh covers a line that is partly scrolled
    // in.
    for (int i = 0; i < 7; ++i) plain.items.emplace_back(&plain.prefab.Clone(&plain.content.Owner()))->SetActive(true);
    plain.area.valueChanged.Add(&plain, &Plain::OnMoved);
    plain.Fling(state);
}
BENCHMARK(ListFlingPlain);

static void WrapPlaceholders(benchmark::State& state) {
    Placeholders grid;
    for (auto _ : state) {
        grid.Scroll();
        grid.box->WrapContent();
    }
}
BENCHMARK(WrapPlaceholders)->Unit(benchmark::kMicrosecond);

// The reference: the world corners of every placeholder after the same scroll.
static void PlaceholderCorners(benchmark::State& state) {
    Placeholders grid;
    // Collected once, so the walk through the children isn't timed.
    const std::vector<UIRect*> rects = grid.content.Owner().GetAllInChildren<UIRect>();
    for (auto _ : state) {
        grid.Scroll();
        for (const UIRect* rect : rects) benchmark::DoNotOptimize(rect->WorldCorners());
    }
}
BENCHMARK(PlaceholderCorners)->Unit(benchmark::kMicrosecond);
