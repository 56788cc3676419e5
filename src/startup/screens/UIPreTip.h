#pragma once

#include "core/Engine.h"
#include "engine/scene/Component.h"

namespace morvane {

// A message that blocks start-up, with a button if there is something to be done about it.
class UIPreTip : public Component {
    TYPE(UIPreTip, Component)
public:
    static void InitInstance(UIPreTip* tip); // the one that the static functions speak to
};

}
