#include "engine/base/Event.h"

#include <doctest/doctest.h>
#include <memory>
#include <string>

using namespace engine;

namespace {
struct Listener : Tracked {
    std::string heard;
    void Hear(int value) { heard += std::to_string(value); }
};
}

TEST_CASE("events: listeners come and go during a call") {
    Event<int> event;
    Listener first, last;
    auto brief = std::make_unique<Listener>();
    struct State {
        Event<int>& event;
        Listener& last;
        std::unique_ptr<Listener>& brief;
    } state{event, last, brief};

    event.Add(&first, [&state](int value) {
        if (value == 1) {
            state.brief = nullptr;                         // dies before its turn: skipped
            state.event.Add(&state.last, &Listener::Hear); // comes late: called in the same pass
        }
    });
    event.Add(brief.get(), &Listener::Hear);
    event.Raise(1);
    CHECK(last.heard == "1");
    event.Remove(&last);
    event.Raise(2);
    CHECK(last.heard == "1");
    CHECK(!event.IsEmpty());
    event.Remove(&first);
    CHECK(event.IsEmpty());
}
