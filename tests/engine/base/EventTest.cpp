/*
 * Checks what happens to listener lists when listeners are added, removed, destroyed or throw
 * while a call is under way. Each listener derives from Tracked and is handed over as a raw
 * pointer, so a test can destroy one through its unique_ptr and then expect its entry to be passed
 * over without a Remove. Noters append their letter to a string they share, so one comparison
 * shows both who was called and in what order.
 */
#include "engine/base/Event.h"

#include <doctest/doctest.h>
#include <memory>
#include <stdexcept>
#include <string>

using namespace engine;

namespace {
struct Listener : Tracked {
    std::string heard;
    void Hear(int value) { heard += std::to_string(value); }
};
}

TEST_CASE("events: listeners can be added and destroyed during a call") {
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
            state.brief = nullptr;                         // destroyed before its turn: skipped
            state.event.Add(&state.last, &Listener::Hear); // added during the call: not called yet
        }
    });
    event.Add(brief.get(), &Listener::Hear);
    event.Raise(1);
    CHECK(last.heard == "");
    event.Raise(2);
    CHECK(last.heard == "2");

    event.Remove(&last);
    event.Raise(3);
    CHECK(last.heard == "2");
    CHECK(!event.IsEmpty());
    event.Remove(&first);
    // The entry of brief was not removed by hand, yet it does not count once its owner is gone.
    CHECK(event.IsEmpty());
}

namespace {
struct INote {
    virtual ~INote() = default;
    virtual bool Note(int value) = 0;
};
struct Noter : Tracked, INote {
    // No test sends -1, so by default a Noter never reports a value as handled.
    explicit Noter(std::string& heard, char name, int handled = -1) : heard(heard), name(name), handled(handled) {}
    bool Note(int value) override {
        heard += name;
        return value == handled;
    }
    std::string& heard;
    char name;
    int handled;
};
}

TEST_CASE("listeners: are called in the order added until one returns true") {
    std::string heard;
    Listeners<INote> listeners;
    Noter a(heard, 'a'), b(heard, 'b', 5), c(heard, 'c');
    for (Noter* noter : {&a, &b, &c, &a}) listeners.Add(noter); // adding a again does nothing
    // Call ignores the results: b returns true for 5, and c is still called.
    listeners.Call(&INote::Note, 5);
    CHECK(heard == "abc");
    CHECK(listeners.FirstTrue(&INote::Note, 5));
    CHECK(heard == "abcab");
    CHECK(!listeners.FirstTrue(&INote::Note, 6));

    listeners.Remove(&a);
    CHECK(!listeners.Has(&a));
    heard.clear();
    listeners.Each([&](INote& note) { // a nested call after a removal
        listeners.Remove(&c);
        // c would add its letter here if the nested call still reached it; the outer walk writes
        // nothing itself.
        if (&note == &b) listeners.Call(&INote::Note, 0);
    });
    CHECK(heard == "b");
}

TEST_CASE("events: a listener that throws does not keep the others from being called, and the log names its class") {
    std::string heard;
    Event<> event;
    Listeners<INote> listeners;
    auto brief = std::make_unique<Noter>(heard, 'x');
    Noter last(heard, 'z');
    event.Add(brief.get(), [&brief] {
        // The owner dies inside its own callback, so the class name in the log cannot come from
        // the object after the throw.
        brief = nullptr;
        throw std::runtime_error("dying");
    });
    event.Add(&last, [&last] { last.heard += last.name; });

    struct Thrower : Noter {
        using Noter::Noter;
        bool Note(int) override { throw std::out_of_range("no row"); }
    } thrower(heard, 't');
    listeners.Add(&thrower);
    listeners.Add(&last);

    log::Capture log;
    event.Raise();
    CHECK(heard == "z");
    CHECK(log.Has("Noter failed: dying"));
    // The search goes on past the failure to last, which adds the second z and returns false.
    CHECK(!listeners.FirstTrue(&INote::Note, 1)); // a failed call counts as false
    CHECK(heard == "zz");
    CHECK(log.Has("Thrower failed: no row"));
}

TEST_CASE("events: stay usable after something passes through them that is not an exception") {
    std::string heard;
    Event<> event;
    Noter a(heard, 'a'), b(heard, 'b');
    event.Add(&a, [&event, &a] {
        // Removed before the throw, so the second Raise reaches b alone; the first one ends at the
        // throw, which leaves a single b.
        event.Remove(&a);
        throw 1;
    });
    event.Add(&b, [&b] { b.heard += b.name; });
    CHECK_THROWS(event.Raise());
    event.Raise();
    CHECK(heard == "b");
    event.Clear();
    CHECK(event.IsEmpty());
}

TEST_CASE("keyed listeners: a key is taken until its listener is removed or destroyed") {
    std::string heard;
    KeyedListeners<std::string, INote> listeners;
    Noter a(heard, 'a'), b(heard, 'b', 1), c(heard, 'c');
    auto brief = std::make_unique<Noter>(heard, 'x');
    CHECK(listeners.Add("z", &a));
    CHECK(listeners.Add("brief", brief.get()));
    CHECK(listeners.Add("a", &b));
    CHECK(!listeners.Add("z", &c));
    CHECK(listeners.Find("z") == &a);

    brief = nullptr;
    CHECK(!listeners.Find("brief"));
    CHECK(listeners.Add("brief", &c)); // the key is free again; c is called last
    // The order is that of adding: z, a, brief. Sorted keys would give bca.
    listeners.Each([](INote& note) { note.Note(0); });
    CHECK(heard == "abc");
    CHECK(listeners.FirstTrue([](INote& note) { return note.Note(1); }));
    CHECK(heard == "abcab");

    listeners.Remove("z");
    CHECK(!listeners.Find("z"));
    listeners.Clear();
    CHECK(!listeners.Find("a"));
}

TEST_CASE("callbacks: do nothing once the owner is destroyed") {
    std::string heard;
    auto noter = std::make_unique<Noter>(heard, 'n', 3);
    struct Loud : Noter {
        using Noter::Noter;
        bool IsLoud(int) const { return true; }
    } loud(heard, 'l', 1);
    CHECK(Callback<int>(&loud, &Noter::Note)(1)); // a method of the base class
    CHECK(Callback<int>(&loud, &Loud::IsLoud)(1));
    heard.clear();

    Callback<int> callback(noter.get(), &Noter::Note), none;
    CHECK(callback(3));
    CHECK(!callback(4));
    CHECK(callback.Owner() == noter.get());
    noter = nullptr;
    // 3 is the value it handles, so false can only mean that the owner is gone; the two letters
    // below show that Note did not run.
    CHECK(!callback(3));
    CHECK(!none(3));
    CHECK(heard == "nn");
}
