#pragma once

#include "skill/buff/BufferState.h"

namespace morvane {

class World;

// A buff that acts in its owner's next update, because it has begun or ticked. With a function, it moves attributes
// between its owner and its giver, instead of adding to the owner's buff attributes.
struct SpecBuffFunc {
    using Function = void (*)(Actor* actor, const SpecBuffFunc& record);

    Held<BufferState> pBuffer;
    int32_t multiLayer = 0;
    Function m_onFunction = nullptr;

    void Applay(Actor* actor) const {
        if (m_onFunction) m_onFunction(actor, *this);
    }
};

// The owner, or each actor that a team's buff reaches, loses what the giver gains, until the buff ends. Only HP and SP
// themselves are not returned.
struct BuffStealFunc {
    static void Applay(Actor* actor, const SpecBuffFunc& record);
    static void GiveBack(const World* world, BufferState& buff, Actor* owner = nullptr); // no owner: a team's buff
};

// The giver loses the buff's config values and the owner gains its values, for good.
struct BuffAttrTransferFunc {
    static void Applay(Actor* actor, const SpecBuffFunc& record);
};

}
