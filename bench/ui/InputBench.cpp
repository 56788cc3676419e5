#include "engine/scene/Scene.h"
#include "partial/ScreensFramework.h"
#include "SmallGame.h"
#include "ui/input/EventTriggerListener.h"

#include <benchmark/benchmark.h>

using namespace morvane;

namespace {

class EmptyReceiver : public UIEventReceiver {
    TYPE(EmptyReceiver, UIEventReceiver)
    void OnDrag(PointerData&) override {}
};
REGISTER(EmptyReceiver)

SceneObject& AddWidget() {
    SceneObject& widget = Scenes::Active().Add("widget");
    UIRect::Of(widget);
    return widget;
}

void SendDrags(benchmark::State& state, SceneObject& widget) {
    PointerData pointer;
    for (auto _ : state) benchmark::DoNotOptimize(SendEvent(&widget, UIEvent::Drag, pointer));
}

}

// A drag passes the sample's framework with its tutor, the agent trees and one callback.
static void EventThroughListener(benchmark::State& state) {
    SmallGame game(ScreensFramework::type);
    auto& listener = AddWidget().Add<EventTriggerListener>();
    listener.param1(&listener);
    listener.onDrag.Add(&listener, [](SceneObject* widget, auto&) { benchmark::DoNotOptimize(widget); });
    SendDrags(state, listener.Owner());
}
BENCHMARK(EventThroughListener);

// The reference: the same event to a handler that does nothing.
static void EventToEmptyReceiver(benchmark::State& state) {
    SendDrags(state, AddWidget().Add<EmptyReceiver>().Owner());
}
BENCHMARK(EventToEmptyReceiver);
