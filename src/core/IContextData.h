#pragma once

namespace morvane {

// A row of the game's tables, for those who only keep it and pass it on. Rows outlive every battle.
struct IContextData {
    virtual ~IContextData() = default;
};

}
