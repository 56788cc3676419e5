#pragma once

#include "core/Engine.h"
#include "engine/render/Renderer.h"

#include <memory>
#include <span>

namespace morvane {

// Remembers the values that a component overwrites in shared materials, and sets them back on Return: call it in
// OnPooled and OnDestroy. What several components have overwritten is set back by the last of them.
class BorrowedValues {
public:
    BorrowedValues() = default;
    BorrowedValues(const BorrowedValues&) = delete;

    // Call these before each write. `index` selects a material slot, or all if it is negative.
    void Borrow(std::span<const Ref<Renderer>> renders, ShaderId property, int index);
    void Borrow(Material& material, ShaderId property);
    void Return() { m_vLoans.clear(); }

private:
    struct Loan;
    std::vector<std::shared_ptr<Loan>> m_vLoans;
};

}
