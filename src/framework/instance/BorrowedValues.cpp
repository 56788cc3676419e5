/*
 * Saves a material's value when a Loan is created and writes it back when the Loan is destroyed.
 * Borrowers of the same material and property share one Loan, because a second one would save the
 * value that the first borrower has already overwritten. A list of weak pointers, common to all
 * borrowers, finds the existing Loan without keeping it alive.
 */
#include "framework/instance/BorrowedValues.h"

#include <algorithm>
#include <optional>

namespace morvane {

// One value of one material, shared by all that overwrite it.
struct BorrowedValues::Loan {
    Ref<Material> material;
    ShaderId property;
    std::optional<ShaderValue> value; // without one, the material takes it from its shader

    Loan(Material& material, ShaderId property) : material(&material), property(property) {
        if (const ShaderValue* own = material.properties.Find(property)) value = *own;
    }
    // A copy would write the value back while others still borrow it.
    Loan(const Loan&) = delete;
    ~Loan() {
        if (!material) return;
        if (value) {
            material->properties.Set(property, *value);
            return;
        }

        // The material had no value of its own, so its set is rebuilt without this property.
        // Values set meanwhile for other properties are kept.
        PropertySet others;
        for (const PropertySet::Entry& entry : material->properties)
            if (entry.id != property) others.Set(entry.id, entry.value);
        material->properties = others;
    }

    bool IsOf(const Material& other, ShaderId id) const { return material.Get() == &other && property == id; }
};

void BorrowedValues::Borrow(Material& material, ShaderId property) {
    static auto& all = *new std::vector<std::weak_ptr<Loan>>;
    if (std::ranges::any_of(m_vLoans, [&](const auto& loan) { return loan->IsOf(material, property); })) return;

    // Must precede the search, which uses the result of lock() without a check.
    std::erase_if(all, [](const auto& loan) { return loan.expired(); });
    const auto known =
        std::ranges::find_if(all, [&](const auto& loan) { return loan.lock()->IsOf(material, property); });
    if (known != all.end()) {
        m_vLoans.push_back(known->lock());
        return;
    }
    m_vLoans.push_back(std::make_shared<Loan>(material, property));
    all.push_back(m_vLoans.back());
}

void BorrowedValues::Borrow(std::span<const Ref<Renderer>> renders, ShaderId property, int index) {
    for (const Ref<Renderer>& render : renders) {
        if (!render) continue;
        const Renderer::Materials& materials = render->SharedMaterials();
        // An index past the last slot borrows nothing: with two materials, index 2 matches neither
        // slot 0 nor slot 1.
        for (size_t slot = 0; slot < materials.size(); ++slot)
            if (materials[slot] && (index < 0 || std::cmp_equal(index, slot))) Borrow(*materials[slot], property);
    }
}

}
