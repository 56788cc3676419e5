#include "engine/ui/core/CanvasPass.h"

#include "engine/base/Scoped.h"
#include "engine/scene/FrameLists.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/core/Canvas.h"

#include <algorithm>

namespace engine {

// The elements queued for one half of the pass: layout or graphics.
class CanvasQueue {
public:
    explicit CanvasQueue(int half) : half(half) {}

    bool IsEmpty() const { return waiting.empty(); }
    void Add(CanvasElement& element, Component& component) {
        if (!std::exchange(element.isQueued[half], true)) waiting.push_back({&component, &element, 0, 0});
    }

    // Takes the queued elements, parents first. Elements queued after this wait for the next Begin.
    void Begin() {
        std::swap(waiting, called);
        waiting.clear();
        for (size_t i = 0; i < called.size(); ++i) {
            Entry& entry = called[i];
            if (!entry.component) continue;
            entry.element->isQueued[half] = false;
            entry.place = i;
            for (const SceneObject* object = &entry.component->Owner(); object; object = object->Parent())
                ++entry.depth;
        }

        std::sort(called.begin(), called.end(),
            [](const Entry& a, const Entry& b) { return a.depth != b.depth ? a.depth < b.depth : a.place < b.place; });
    }

    void Rebuild(CanvasPhase phase) {
        Call([phase](CanvasElement& element) { element.Rebuild(phase); });
    }

    // Calls `step` for each element taken by Begin. An exception is logged and affects only that element.
    template<class Step> void Call(Step step) {
        for (Entry& entry : called) {
            if (!entry.component || !entry.component->IsActiveAndEnabled()) continue;
            current = entry.element;
            try {
                step(*entry.element);
            } catch (const std::exception& error) { LogHookFailure(*entry.component, error.what()); }
        }
        current = nullptr;
    }

    const CanvasElement* current = nullptr; // the element being called

private:
    struct Entry {
        Ref<Component> component;
        CanvasElement* element;
        size_t depth; // in the hierarchy
        size_t place; // in the queue
    };
    int half;
    std::vector<Entry> waiting, called;
};

static auto& Pass() {
    struct State {
        CanvasQueue layouts{0}, graphics{1};
        bool isLayout = false, isGraphics = false;
    };
    static auto& state = *new State;
    return state;
}

bool CanvasPass::IsRebuildingLayout() { return Pass().isLayout; }

void CanvasPass::QueueLayout(CanvasElement& element, Component& component) {
    if (!Pass().isGraphics) Pass().layouts.Add(element, component);
}
void CanvasPass::QueueGraphics(CanvasElement& element, Component& component) {
    if (!Pass().isGraphics || Pass().graphics.current != &element) Pass().graphics.Add(element, component);
}

void CanvasPass::Run() {
    auto& pass = Pass();
    if (pass.isLayout || pass.isGraphics) return;
    Canvas::FitScreen();

    if (!pass.layouts.IsEmpty()) {
        const Scoped rebuilding(pass.isLayout, true);
        pass.layouts.Begin();
        for (auto phase : {CanvasPhase::PreLayout, CanvasPhase::Layout, CanvasPhase::PostLayout})
            pass.layouts.Rebuild(phase);
        pass.layouts.Call([](CanvasElement& element) { element.LayoutComplete(); });
    }

    // Building a mesh can make others stale, as when a font's texture grows. Repeat, but only a few times.
    const Scoped rebuilding(pass.isGraphics, true);
    for (int round = 0; round < 3 && !pass.graphics.IsEmpty(); ++round) {
        pass.graphics.Begin();
        pass.graphics.Rebuild(CanvasPhase::PreRender);
        pass.graphics.Call([](CanvasElement& element) { element.GraphicUpdateComplete(); });
    }
}

}
