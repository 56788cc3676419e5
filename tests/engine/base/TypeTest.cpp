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
class Button : public Widget, public IClick, public IKey {
    TYPE(Button, Widget)
    void Draw() override {}
    int Click() override { return 1; }
};
class Slider : public Widget, public IKey {
    TYPE(Slider, Widget)
    void Draw() override {}
    int Press() override { return 3; }
};
REGISTER(Widget)
REGISTER(Button)
REGISTER(Slider)
}

TEST_CASE("types: found by name, created, and cast to classes and interfaces") {
    CHECK(TypeInfo::Find("Butto") == nullptr);
    CHECK(TypeInfo::Find("") == nullptr);
    CHECK(TypeInfo::Find("Object") == &Object::type);
    REQUIRE(TypeInfo::Find("Widget"));
    CHECK(!TypeInfo::Find("Widget")->create);
    CHECK(TypeInfo::Find(HashName("Button")) == &Button::type);

    std::unique_ptr<Object> button(TypeInfo::Find("Button")->create()), slider(Create<Slider>()),
        plain(Create<Object>());
    CHECK(&button->Type() == &Button::type);
    CHECK(Button::type.IsA(Widget::type));
    CHECK(!Widget::type.IsA(Button::type));

    struct Case {
        Object* object;
        bool isWidget, isButton, isClick;
        int press;
    };
    for (int round = 0; round < 2; ++round) // the second time from memory
        for (auto& [object, isWidget, isButton, isClick, press] : {Case{button.get(), true, true, true, 2},
                 Case{slider.get(), true, false, false, 3}, Case{plain.get(), false, false, false, 0}, Case{}}) {
            CHECK((As<Widget>(object) != nullptr) == isWidget);
            CHECK((As<Button>(object) != nullptr) == isButton);
            CHECK((As<IClick>(object) == dynamic_cast<IClick*>(object)));
            CHECK((As<IClick>(object) != nullptr) == isClick);
            IKey* key = As<IKey>(object);
            CHECK((key ? key->Press() : 0) == press);
            CHECK(As<IKey>(Ref<Object>(object)) == key);
        }
}
