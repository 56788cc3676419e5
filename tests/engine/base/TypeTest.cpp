/*
 * Checks the run-time type system: lookup by name or hash, creation through the registered type,
 * and As<T>() casts. TYPE declares a class with its base and REGISTER makes it known to
 * TypeInfo::Find. The interfaces are not registered, so casts to them are compared with
 * dynamic_cast or with the value a virtual call returns.
 */
#include "engine/base/Type.h"

#include "engine/base/Fields.h"

#include <doctest/doctest.h>
#include <memory>

using namespace engine;

namespace {
struct IClick {
    virtual ~IClick() = default;
    virtual int Click() = 0;
};
struct IKey {
    virtual ~IKey() = default;
    virtual int Press() { return 2; }
};
class Widget : public Object {
    TYPE(Widget, Object)
    virtual void Draw() = 0;
};
class Knob : public Widget, public IClick, public IKey {
    TYPE(Knob, Widget)
    void Draw() override {}
    int Click() override { return 1; }
};
// IKey is the second base here but the third in Knob, so the two classes need different offsets
// for the same cast.
class Fader : public Widget, public IKey {
    TYPE(Fader, Widget)
    void Draw() override {}
    int Press() override { return 3; }
};
REGISTER(Widget)
REGISTER(Knob)
REGISTER(Fader)
}

TEST_CASE("types: found by name, created, and cast to classes and interfaces") {
    CHECK(TypeInfo::Find("Kno") == nullptr);
    CHECK(TypeInfo::Find("") == nullptr);
    CHECK(TypeInfo::Find("Object") == &Object::type);
    REQUIRE(TypeInfo::Find("Widget"));
    // Widget is abstract, so it can be found by name but has no create function.
    CHECK(!TypeInfo::Find("Widget")->create);
    CHECK(TypeInfo::Find(HashName("Knob")) == &Knob::type);

    std::unique_ptr<Object> knob(TypeInfo::Find("Knob")->create()), fader(Create<Fader>()), plain(Create<Object>());
    CHECK(&knob->Type() == &Knob::type);
    CHECK(Knob::type.IsA(Widget::type));
    CHECK(!Widget::type.IsA(Knob::type));

    // One object with the casts expected to succeed. A press of 0 means that the object has no
    // IKey; Knob inherits 2 and Fader overrides it with 3. The empty Case at the end of the list
    // covers a null object.
    struct Case {
        Object* object;
        bool isWidget, isKnob, isClick;
        int press;
    };
    for (int round = 0; round < 2; ++round) // the second round uses the cached offsets
        for (auto& [object, isWidget, isKnob, isClick, press] : {Case{knob.get(), true, true, true, 2},
                 Case{fader.get(), true, false, false, 3}, Case{plain.get(), false, false, false, 0}, Case{}}) {
            CHECK((As<Widget>(object) != nullptr) == isWidget);
            CHECK((As<Knob>(object) != nullptr) == isKnob);
            CHECK((As<IClick>(object) == dynamic_cast<IClick*>(object)));
            CHECK((As<IClick>(object) != nullptr) == isClick);
            IKey* key = As<IKey>(object);
            CHECK((key ? key->Press() : 0) == press);
            CHECK(As<IKey>(Ref<Object>(object)) == key);
        }
}
