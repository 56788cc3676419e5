#pragma once

#include "engine/ui/text/UIText.h"
#include "ui/widgets/list/ListView.h"

namespace morvane {

// The home screen's list of heroes: fills the items of the ListView on its object, and marks the chosen hero.
class HeroList : public Component {
    TYPE(HeroList, Component)
public:
    uint32_t heroCount = 200;
    Ref<UIText> caption; // describes a hero on a long press

    int Chosen() const { return chosen; } // -1 until the player has tapped a hero

    void Awake() override;

private:
    void Fill(int index, UISerialized* item);
    void Describe(int index) const;
    void Choose(int index);

    Ref<ListView> list;
    int chosen = -1;

    FIELDS(heroCount, caption)
};

}
