#pragma once

namespace morvane {

// An opaque row of the game's tables, for code that only stores it and passes it on. Rows outlive every battle.
struct IContextData {
    virtual ~IContextData() = default;
};

}
